import { For, Show, type JSX } from 'solid-js'
import { nativeRequests } from '../../device/nativeRequests'
import { scanButton, scanner } from '../../device/scanner'
import { Lang } from '../../lang/lang'
import { Button, FormGroup } from '../../ui'
import { callTimeBtn } from './callTimer'
import './devices.css'

const scanOrStop = (): void => (scanner?.isOn() ? scanner.disable() : scanner?.scan())

/** What the devices add to the toolbar: the clock of a visit, and the scanner. */
export const DeviceButtons = (): JSX.Element => (
  <>
    <Show when={callTimeBtn.isShown}>
      <output id="callTimeBtn" classList={{ red: callTimeBtn.isRed }}>{callTimeBtn.text}</output>
    </Show>
    <Show when={scanButton.isShown}>
      <Button id="scanButton" icon="barcode" look={scanButton.isRed ? 'danger' : 'plain'} label={Lang.trans('Scanner')}
        onPress={scanOrStop} />
    </Show>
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
