import { createSignal, Show, type JSX } from 'solid-js'
import { config } from '../config'
import { iZOR } from '../database/iZOR'
import { GetSetting } from '../database/settings'
import { isAppLocal } from '../device/features'
import { appName, currentbuild, currentver, device, isBOJ, isQEL, isZOR, isZORPlus } from '../framework/environment'
import { Lang, withColon } from '../lang/lang'
import { Button, FormGroup, inParts, Sheet } from '../ui'
import { NativeRequestList } from './devices/DeviceButtons'
import { doRefresh } from './restart'
import { hasChannel, showSendScreen } from './showChat'

/**
 * Shared by the whole module: a second AboutView would open and close together with the first.
 */
const [isOpen, setOpen] = createSignal(false)
export const showInfo = (): void => void setOpen(true)

const tagline = (): string =>
  Lang.trans(isQEL || isBOJ ? 'The shelf, as it is today' : 'Field sales for wholesale distributors')

/** The sample company's users have nobody to call. */
const hasSupport = (): boolean =>
  !((isZOR || isZORPlus) && GetSetting('cAccountId') === config.sampleAccount.cAccountId) &&
    !config.accounts.withoutSupport.includes(GetSetting('cAccountId'))

/**
 * The children are read through `props` inside the markup, so a row follows a value that changes;
 * taking them apart in the parameter list would freeze it.
 */
const Row = (props: { label: string; children: JSX.Element }): JSX.Element =>
  <div class="field detail"><span>{props.label}</span><b>{props.children}</b></div>

/** What support asks for first. */
function DeviceRows(): JSX.Element {
  // The first entry is skipped. Underscores in the version become dots, 17_4_1 reads 17.4.1, and
  // an empty version leaves its row out.
  const [, name, version] = iZOR.getdeviceInfo()
  // Whatever platform isn't 'ios' is named Android here; the rows are shown only where
  // isAppLocal() holds.
  const system = device.platform === 'ios' ? 'iOS' : 'Android'
  return (
    <>
      <Row label={Lang.trans('device_name')}>{name}</Row>
      <Show when={version}><Row label={withColon(system)}>{version.replaceAll('_', '.')}</Row></Show>
      <Row label={Lang.trans('platform_name')}>{system}</Row>
    </>
  )
}

/**
 * The year comes from the clock of the device, when the line is built.
 */
export const Rights = (): JSX.Element => (
  <small>© {new Date().getFullYear()} {config.support.owner}. {Lang.trans('All rights reserved.')}</small>
)

export function AboutView(): JSX.Element {
  // The phone number is a link on phones only, and its spaces are taken out for the dialler: 012
  // 345 becomes tel:012345. The account rows stand outside the test for support, so they show
  // without it too. Company stays blank while iZOR.NewDB() holds.
  const { phone, email, web, merchandisingWeb } = config.support
  return (
    <Sheet id="infoPopup" open={isOpen()} title={Lang.trans('About')} closeLabel={Lang.trans('Done')} full
      onClose={() => setOpen(false)}>
      <div class="stack about">
        <header>
          <img src="icon.svg" width="57" height="57" alt="" />
          <h3>{appName}</h3>
          <i>{tagline()}</i>
          <p>{Lang.trans('Version')} {currentver} ({currentbuild})</p>
          <Show when={iZOR.isNewVersion()}>
            <Button id="btnUpdateZOR" look="action" onPress={() => { setOpen(false); doRefresh() }}>
              {Lang.trans('Update')}
            </Button>
          </Show>
        </header>
        <Show when={hasSupport()}>
          <FormGroup>
            <Row label={Lang.trans('phone_no')}>
              {device.isPhone ? <a href={`tel:${phone.replaceAll(' ', '')}`}>{phone}</a> : phone}
            </Row>
            <Row label={Lang.trans('email')}><a href={`mailto:${email}`}>{inParts(email)}</a></Row>
            <Row label={Lang.label('Web')}>{inParts(isZOR || isZORPlus ? web : merchandisingWeb)}</Row>
          </FormGroup>
        </Show>
        <FormGroup>
          <Row label={Lang.trans('AccountNo')}>{GetSetting('cAccountId')}</Row>
          <Row label={Lang.trans('Company')}>{iZOR.NewDB() ? '' : GetSetting('Company')}</Row>
          <Show when={isAppLocal()}><DeviceRows /></Show>
        </FormGroup>
        <Show when={device.platform === 'ios' && hasChannel()}>
          <Button icon="cloud_bolt" look="action" onPress={() => { setOpen(false); return showSendScreen() }}>
            {Lang.trans('support_connection')}
          </Button>
        </Show>
        <NativeRequestList />
        <Rights />
      </div>
    </Sheet>
  )
}
