/*
 * Draws the settings for sharing the screen with support, from a model that does the actual work.
 * The choices are offered in the units the model needs, and a change goes straight into its store
 * through choose or toggle. Where no pictures can be taken, only the two buttons remain.
 */
import { Show, type JSX } from 'solid-js'
import { device } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { Button, FormGroup, renderOver, SelectField, Sheet, SwitchField, type Option } from '../../ui'
import { canShare, createScreenSharing, type ScreenSharingModel } from './screenSharing'
import type { ScreenSharing } from './screens'

/**
 * Index 0 gives the value 0.1 with the label "1 - Lowest", index 4 gives 0.5 with plain "5", and
 * index 9 gives 1 with "10 - Highest".
 */
const qualities: Option[] = Array.from({ length: 10 }, (_, index) => {
  const label = { 1: Lang.trans('1 - Lowest'), 10: Lang.trans('10 - Highest') }[index + 1] ?? String(index + 1)
  return { value: (index + 1) / 10, label }
})
/**
 * The model takes a fraction: 75 becomes 0.75, shown as "75%".
 */
const sizes: Option[] = [100, 90, 80, 75, 60, 50].map((percent) => ({ value: percent / 100, label: `${percent}%` }))
/**
 * Shown in seconds, kept in milliseconds for setTimeout: 5 becomes 5000, the model's default. It
 * is the wait before the next picture while another is still on its way.
 */
const intervals: Option[] = [
  2, 4, 5, 10, 15, 30,
].map((seconds) => ({ value: seconds * 1000, label: `${seconds} ${Lang.trans('Seconds')}` }))

const SharingView = ({ model }: { model: ScreenSharingModel }): JSX.Element => {
  // The first button calls hide and only closes the sheet, so a sharing that runs goes on.
  // Disconnect asks the user first, then ends it and tells the agent.
  const { sharing, choose, toggle, hide, disconnect } = model
  return (
    <Sheet id="SendScreenConfig" title={Lang.trans('support_connection')} open={sharing.isShown} onClose={hide}>
      <Show when={canShare()}>
        <FormGroup title={Lang.trans('Connection Settings')}>
          <SelectField id="supportSessRes" label={Lang.trans('Quality')} options={qualities}
            value={sharing.supportSessRes} onChange={(value) => choose('supportSessRes', value)} />
          <Show when={!device.isPhone}>
            <SelectField id="supportSessSize" label={Lang.trans('Size')} options={sizes} value={sharing.supportSessSize}
              onChange={(value) => choose('supportSessSize', value)} />
          </Show>
          <SelectField id="supportSessFreq" label={Lang.trans('Refresh')} options={intervals}
            value={sharing.supportSessFreq} onChange={(value) => choose('supportSessFreq', value)} />
          <SwitchField id="tgSkelvo" label={Lang.trans('Skelvo')} checked={sharing.isOn} onChange={toggle} />
        </FormGroup>
      </Show>
      <footer class="sheetButtons">
        <Button look="action" onPress={hide}>{Lang.trans('Cancel')}</Button>
        <Button look="danger" onPress={disconnect}>{Lang.trans('Disconnect')}</Button>
      </footer>
    </Sheet>
  )
}

/** Builds the settings of the shared screen, over whatever screen is there. */
export function frmSupportTools(): ScreenSharing {
  const model = createScreenSharing()
  renderOver(() => <SharingView model={model} />)
  return model
}
