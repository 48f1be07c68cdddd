import { DOUBLE_TAP } from '../framework/pause'

/** How far, in pixels, the second tap lies from the first one at most. */
const REACH = 40

/** No button is narrower. */
const WIDTH = 44
/** What a finger presses. */
export const CONTROLS = 'button, a, label'
/** What changes as a whole within a screen, such as one question after the other, says itself what it shows. */
const LAYERS = 'dialog, [popover], .card, [data-layer]'

export function layerOf(target: Element): unknown {
  const layer = target.closest<HTMLElement>(LAYERS)
  return layer?.dataset.layer || layer
}

/** What a control says, but for its count, which may change with each tap. */
const nameOf = (control: Element | null): string =>
  (control?.ariaLabel ?? control?.textContent ?? '').replaceAll(/\d/g, '')

/** What lies under a finger, as it is at that moment. */
function look(target: Element) {
  const control = target.closest(CONTROLS)
  const { left = 0, top = 0 } = control?.getBoundingClientRect() ?? {}
  return { layer: layerOf(target), control, name: nameOf(control), left, top }
}

type Sight = ReturnType<typeof look>

const isSamePlace = (one: Sight, other: Sight): boolean =>
  Math.hypot(one.left - other.left, one.top - other.top) < WIDTH / 2

/** A button that says something else is another one. So is one that has come where another was. */
function isMeant(first: Sight, second: Sight): boolean {
  if (first.layer !== second.layer) return false
  // A list may have made its row anew.
  if (first.control === second.control || isSamePlace(first, second)) return first.name === second.name
  const now = first.control ? look(first.control) : first
  return now.name === first.name && isSamePlace(first, now)
}

/**
 * A double tap is one tap. Its second half falls on whatever has come up or away under the finger
 * meanwhile: on the "Yes" of a question that nobody has read, on the button behind a message, or on the one that now
 * asks whether to delete. Quick taps on what stays as it is all count.
 */
export function dropEchoes(): void {
  let last: { time: number; x: number; y: number; sight?: Sight } = { time: -DOUBLE_TAP, x: 0, y: 0 }
  let isEcho = false
  let isTouch = false
  document.addEventListener('pointerdown', (event) => {
    const { pointerType, timeStamp: time, clientX: x, clientY: y, target } = event
    const sight = look(target as Element)
    isTouch = pointerType === 'touch'
    const isSecond = time - last.time < DOUBLE_TAP && Math.hypot(x - last.x, y - last.y) < REACH
    isEcho = isSecond && !isMeant(last.sight!, sight)
    // However often somebody taps, all of it is meant for what was there first.
    last = { time, x, y, sight: isEcho ? last.sight : sight }
    if (!isEcho || !isTouch) return
    // Keys and the signature pad don't wait for the click; and the field that has come up keeps the focus.
    event.preventDefault()
    event.stopPropagation()
  }, true)
  document.addEventListener('click', (event) => {
    // Browsers count the clicks of a mouse themselves. Those of a key have no number.
    if (!isEcho || event.detail < (isTouch ? 1 : 2)) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }, true)
}
