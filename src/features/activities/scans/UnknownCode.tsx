import { Show, type JSX } from 'solid-js'
import { scan } from './openScan'
import './scan.css'

/** Why the last barcode has marked nothing. */
export const UnknownCode = (): JSX.Element => (
  <Show when={scan.unknown}>
    <p class="unknownCode" role="alert">
      {scan.unknown}
    </p>
  </Show>
)
