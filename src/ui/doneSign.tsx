import { createSignal, Show, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Icon } from './icons'

/** Where the button stands that has begun what goes on: its user looks there. */
type Place = Pick<JSX.CSSProperties, 'left' | 'top' | 'opacity'>

const BESIDE = 9

let pressed: Element | undefined

/** What a menu offers, or a question, belongs to the button that has brought it up. */
export function notePress(control: Element): void {
  if (!control.closest('#popUpOptions, .messageBox')) pressed = control
}

/** A button with a mark of its own shows by itself that it is done, and so does a row: there it is only said. */
function placeBy(button: Element): Place {
  if (button.matches('.doable, .listRow')) return { opacity: 0 }
  const { left, width, top, bottom } = button.getBoundingClientRect()
  // Beyond its inner edge, where it covers no caption.
  const across = top < innerHeight / 2 ? bottom + BESIDE : top - BESIDE
  return { left: `${left + width / 2}px`, top: `${across}px` }
}

const SHOWN_FOR = 1600

const [sign, setSign] = createSignal<Place>()

/** Changes with each screen. */
let screen = {}
/** Changes with all that is begun: a document that is stored before it is sent hasn't been sent yet. */
let step = {}

/** The way back and the menu stand on the next screen, too, which has nothing to do with it. */
export function leaveSign(): void {
  screen = {}
  pressed = undefined
  setSign()
}

/** What has come in place of a button says by itself that it worked: a pop-up, say, that closes with its save. */
function showBeside(button: Element): void {
  const place = placeBy(button)
  const end = performance.now() + SHOWN_FOR
  function follow(): void {
    if (sign() !== place) return
    if (button.checkVisibility() && performance.now() < end) requestAnimationFrame(follow)
    else setSign()
  }
  setSign()
  const [here, mine] = [screen, step]
  requestAnimationFrame(() => {
    if (screen !== here || step !== mine || !button.checkVisibility()) return
    setSign(place)
    follow()
  })
}

/** For what a press begins: the returned function says for a moment that it worked, if its button is still there. */
export function signForPress(): () => void {
  const [button, here] = [pressed, screen]
  step = {}
  setSign()
  return () => { if (button && screen === here) showBeside(button) }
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
