import { createSignal, Show, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Icon } from './icons'

/** Where the button stands that has begun what goes on: its user looks there. */
type Place = Pick<JSX.CSSProperties, 'left' | 'top'>

const BESIDE = 9

let pressed: Element | undefined

/** What a menu offers, or a question, belongs to the button that has brought it up. */
export function notePress(button: Element): void {
  if (!button.closest('#popUpOptions, .messageBox')) pressed = button
}

/** Nowhere for a button that shows by itself whether it is done. */
export function placeOfPress(): Place | undefined {
  if (!pressed?.isConnected || pressed.matches('.doable')) return undefined
  const { left, width, top, bottom } = pressed.getBoundingClientRect()
  // Beyond its inner edge, where it covers no caption.
  const across = top < innerHeight / 2 ? bottom + BESIDE : top - BESIDE
  return width ? { left: `${left + width / 2}px`, top: `${across}px` } : undefined
}

const SHOWN_FOR = 1600

const [sign, setSign] = createSignal<Place>()

/** Says for a moment that it worked, whatever has come on the screen since. */
export function showDone(place?: Place): void {
  setSign(place)
  if (place) setTimeout(() => { if (sign() === place) setSign() }, SHOWN_FOR)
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
