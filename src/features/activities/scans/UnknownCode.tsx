import { Show, type JSX } from 'solid-js'
import { scan } from './openScan'
import './scan.css'

/** Says of the last code that no product has it. */
export const UnknownCode = (): JSX.Element => (
  <Show when={scan.unknown}>
    <p class="unknownCode" role="alert">
      {scan.unknown}
    </p>
  </Show>
)
