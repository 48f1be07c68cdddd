import { CONTROLS, layerOf } from './doubleTap'
import { followPlaces, hasCome } from './rowPlaces'

/** So long, in milliseconds, a finger is on its way to what it has seen. */
const ON_ITS_WAY = 500

const FIELDS = 'input, select, textarea'

/**
 * What can be pressed at a place, or the ground where there is nothing. Events can't tell: of a thumb that comes down
 * between two buttons, browsers say that it did on one of them, and then that it has pressed the other.
 */
function controlAt(x: number, y: number): Element {
  const there = document.elementFromPoint(x, y) ?? document.body
  return there.closest(CONTROLS) ?? there.closest(`${FIELDS}, li`) ?? there.closest('dialog, [popover], .card') ?? there
}

const says = (control: Element): string => control.ariaLabel ?? control.textContent

/** Where a finger has come down, and on what. */
interface Touch {
  x: number
  y: number
  control: Element
  layer: unknown
  isLate: boolean
}

function isMeant({ x, y, control, layer, isLate }: Touch): boolean {
  if (isLate) return false
  const now = controlAt(x, y)
  if (now === control) return true
  // Its row may have been made anew.
  return !control.isConnected && layerOf(now) === layer && says(now) === says(control)
}

/**
 * A tap counts as long as what lies under the finger is what was there when it came down, and nothing has come between
 * since it set out: a scan, an answer or free goods may have moved a list, or somebody else asks a question. Any other
 * tap does nothing. The mouse and keys hit what they are on.
 */
export function dropStrayTaps(): void {
  followPlaces()
  let touch: Touch | undefined
  function drop(event: Event): void {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  document.addEventListener('pointerdown', (event) => {
    const { pointerType, timeStamp, clientX: x, clientY: y } = event
    touch = undefined
    if (pointerType === 'mouse') return
    const control = controlAt(x, y)
    touch = { x, y, control, layer: layerOf(control), isLate: hasCome(control, timeStamp - ON_ITS_WAY) }
    if (touch.isLate) drop(event)
  }, true)
  document.addEventListener('pointercancel', () => { touch = undefined }, true)
  function judge(event: MouseEvent): void {
    if (!touch || !event.detail) return
    const isStray = !isMeant(touch)
    // A label's click is followed by that of its field.
    if (event.type === 'click') touch = undefined
    if (isStray) drop(event)
  }
  // After a touch, browsers play a mouse: it would move the focus.
  for (const type of ['mousedown', 'click'] as const) document.addEventListener(type, judge, true)
}
