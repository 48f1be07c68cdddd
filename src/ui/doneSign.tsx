import { createSignal, Show, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Icon } from './icons'

/** Where the button stands that has begun what goes on: its user looks there. */
type Place = Pick<JSX.CSSProperties, 'left' | 'top'>

const BESIDE = 9

let pressed: Element | undefined

/** What a menu offers, or a question, belongs to the button that has brought it up. */
export function notePress(control: Element): void {
  if (!control.closest('#popUpOptions, .messageBox')) pressed = control
}

/** Nowhere for a button that shows by itself whether it is done, and for a row, which does so, too. */
function placeOfPress(): Place | undefined {
  if (!pressed?.isConnected || pressed.matches('.doable, .listRow')) return undefined
  const { left, width, top, bottom } = pressed.getBoundingClientRect()
  // Beyond its inner edge, where it covers no caption.
  const across = top < innerHeight / 2 ? bottom + BESIDE : top - BESIDE
  return width ? { left: `${left + width / 2}px`, top: `${across}px` } : undefined
}

const SHOWN_FOR = 1600

const [sign, setSign] = createSignal<Place>()

/** Changes with each screen. */
let screen = {}

/** What stands at the same place on the next screen has nothing to do with it. */
export function leaveSign(): void {
  screen = {}
  pressed = undefined
  setSign()
}

/** For what a press begins: the returned function says for a moment that it worked, unless its user has gone on. */
export function signForPress(): () => void {
  const [place, here] = [placeOfPress(), screen]
  return () => {
    if (screen !== here) return
    setSign(place)
    if (place) setTimeout(() => { if (sign() === place) setSign() }, SHOWN_FOR)
  }
}

export const DoneSign = (): JSX.Element => (
  <div role="status">
    <Show when={sign()} keyed>
      {(place) => (
        <span class="doneSign" style={place} role="img" aria-label={Lang.trans('Done')}>
          <Icon name="check" size={19} />
        </span>
      )}
    </Show>
  </div>
)
