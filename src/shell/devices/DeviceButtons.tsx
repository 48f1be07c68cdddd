import { createEffect, createMemo, For, onCleanup, Show, type JSX } from 'solid-js'
import { nativeRequests } from '../../device/nativeRequests'
import { Lang } from '../../lang/lang'
import { Button, FormGroup, Icon } from '../../ui'
import { callTimeBtn } from './callTimer'
import './devices.css'
import { chosenScanner, wantsScans } from './scanner'

/** On screens that want codes: opens the camera, or says that the scanner is on. */
function ScanButton(): JSX.Element {
  const scanner = createMemo(() => (wantsScans() ? chosenScanner() : undefined))
  createEffect(() => {
    const listen = scanner()?.listen
    listen?.(true)
    onCleanup(() => listen?.(false))
  })
  const label = Lang.trans('Scanner')
  return (
    <Show when={scanner()} keyed>
      {({ scan }) => (
        scan
          ? <Button id="scanButton" icon="barcode" label={label} onPress={scan} />
          : <span id="scannerOn" class="button danger iconOnly" role="img" aria-label={label}>
            <Icon name="barcode" />
          </span>
      )}
    </Show>
  )
}

/** What the devices add to the toolbar: the clock of a visit, and the scanner. */
export const DeviceButtons = (): JSX.Element => (
  <>
    <Show when={callTimeBtn.isShown}>
      <output id="callTimeBtn" classList={{ red: callTimeBtn.isRed }}>{callTimeBtn.text}</output>
    </Show>
    <ScanButton />
  </>
)

/** A page whose address names the device that it poses as is being tested. */
const isTested = new URLSearchParams(location.search).has('device')

/** What the app asked of a device that this one doesn't have. */
export const NativeRequestList = (): JSX.Element => (
  <Show when={isTested && nativeRequests.length}>
    <FormGroup>
      <For each={nativeRequests}>
        {({ time, service, action, data }) => (
          <div class="field nativeRequest">
            <span>{time.toLocaleTimeString(Lang.locale())} {service}</span>
            <b>{action}{Object.entries(data ?? {}).map(([name, value]) => `, ${name}: ${value}`)}</b>
          </div>
        )}
      </For>
    </FormGroup>
  </Show>
)
