import { createSignal, Show, type JSX } from 'solid-js'
import { appName } from '../framework/environment'
import { Lang } from '../lang/lang'
import { beforeMessage } from './beforeMessage'
import { DoneSaving } from './doneSaving'
import { displayMsg } from './messageBox'

const PATIENCE = 30_000
const MESSAGE_DELAY = 1000

const [busyText, setBusyText] = createSignal<string>()
let clock: ReturnType<typeof setTimeout> | undefined

/** True while the overlay swallows every touch. */
export const running = (): boolean => busyText() !== undefined

export function LoadingDone(): void {
  clearTimeout(clock)
  setBusyText(undefined)
}

beforeMessage(LoadingDone)

/** Shows the overlay; it gives the app back after `timeout`, whatever happened to the step it waits for. */
export function showBusy(text: string, timeout: number, whenTimedOut: () => void): void {
  clearTimeout(clock)
  setBusyText(`${text || Lang.trans('Loading')}…`)
  clock = setTimeout(() => {
    LoadingDone()
    whenTimedOut()
  }, timeout || PATIENCE)
}

export const doneSaving = new DoneSaving(LoadingDone)

export const tellTimeout = (text?: string): void =>
  displayMsg(Lang.trans('Timeout'), text || Lang.trans('gen_msg_106').replace('{}', appName))

/** With `quiet` the time-out only gives the app back: the caller tells the user itself. */
export function Loading(msg = '', timeout = PATIENCE, tmmsg = '', quiet = false): void {
  showBusy(msg, timeout, () => {
    doneSaving.fireEvent('done')
    if (quiet) return
    doneSaving.fireEvent('done')
    LoadingDone()
    setTimeout(() => tellTimeout(tmmsg), MESSAGE_DELAY)
  })
}

export function BusyOverlay(): JSX.Element {
  return (
    <Show when={busyText()}>
      <div id="zorMask" class="busy">
        <div id="loadingDiv" role="status">{busyText()}</div>
      </div>
    </Show>
  )
}
