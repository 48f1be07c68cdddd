import { createSignal, onCleanup, onMount, Show, type JSX } from 'solid-js'
import { appName } from '../framework/environment'
import { fill } from '../framework/values'
import { Lang } from '../lang/lang'
import { forgetPresses, runAction } from './action'
import { beforeMessage } from './beforeMessage'
import { Button } from './buttons'
import { DoneSaving } from './doneSaving'
import { tell } from './messageBox'

const PATIENCE = 30_000
const MESSAGE_DELAY = 1000

const [cover, setCover] = createSignal<{ text: string; stop?: () => void }>()
let clock: ReturnType<typeof setTimeout> | undefined

/** True while the overlay swallows every touch. */
export const running = (): boolean => cover() !== undefined

export function LoadingDone(): void {
  clearTimeout(clock)
  setCover(undefined)
}

beforeMessage(LoadingDone)

/**
 * Covers the app until the returned function is called; a later cover stays. With `stop` the user can end what goes on.
 */
export function coverApp(text: string, stop?: () => void): () => void {
  clearTimeout(clock)
  const mine = { text: `${text || Lang.trans('Loading')}…`, stop }
  setCover(mine)
  return () => { if (cover() === mine) LoadingDone() }
}

export const doneSaving = new DoneSaving(LoadingDone)

export const tellTimeout = (text?: string): Promise<void> =>
  tell(Lang.trans('Timeout'), text || fill(Lang.trans('gen_msg_106'), appName))

function releaseNext(): void {
  runAction(() => doneSaving.fireEvent('done'))
  LoadingDone()
}

/** A printer tells how far it is with this word, a separator and a code. */
const PRINTER = 'Zebra'
const SEARCHING = '1'

/** With `quiet` the time-out only gives the app back: the caller tells the user itself. */
export function Loading(msg = '', timeout = PATIENCE, tmmsg = '', quiet = false, stop?: () => void): void {
  // The printer's own end hides the overlay; a time-out that is already counting goes on.
  if (msg.startsWith(PRINTER)) {
    return void setCover({ text: msg.slice(PRINTER.length + 1) === SEARCHING
      ? Lang.trans('Searching Printer…')
      : Lang.trans('Printing…') })
  }
  coverApp(msg, stop)
  clock = setTimeout(() => {
    // Whatever was queued behind the step goes on without its answer, and must not read an older one.
    doneSaving.setValue(undefined)
    forgetPresses()
    releaseNext()
    if (quiet) return
    releaseNext()
    setTimeout(() => tellTimeout(tmmsg), MESSAGE_DELAY)
  }, timeout || PATIENCE)
}

function Cover(): JSX.Element {
  let dialog!: HTMLDialogElement
  onMount(() => {
    // Only a modal element stops touches on an open pop-up. Elsewhere the field in use keeps its focus and keyboard.
    if (document.querySelector(':modal')) dialog.showModal()
    else dialog.setAttribute('open', '')
  })
  onCleanup(() => dialog.close())
  /** Whoever presses Escape or the phone's back button twice is given way to, whatever the page says. */
  const stay = (): void => { if (dialog.isConnected) dialog.showModal() }
  return (
    <dialog ref={dialog} id="zorMask" class="busy" onCancel={(event) => event.preventDefault()} onClose={stay}>
      <div>
        <span id="loadingDiv" role="status">{cover()?.text}</span>
        <Show when={cover()?.stop}>{(stop) => <Button onPress={() => stop()()}>{Lang.trans('Cancel')}</Button>}</Show>
      </div>
    </dialog>
  )
}

export const BusyOverlay = (): JSX.Element => <Show when={running()}><Cover /></Show>
