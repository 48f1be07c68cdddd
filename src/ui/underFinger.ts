import { CONTROLS, layerOf } from './doubleTap'
import { followPlaces, stoodBefore } from './rowPlaces'

/** So long, in milliseconds, a finger is on its way to what it has seen. */
const ON_ITS_WAY = 500

const FIELDS = 'input, select, textarea'

/** What a tap is for; where there is nothing to press, the ground on which it falls. */
const controlAt = (target: Element): Element =>
  target.closest(CONTROLS) ?? target.closest(`${FIELDS}, li`) ?? target.closest('dialog, [popover], .card') ?? target

const says = (control: Element): string => control.ariaLabel ?? control.textContent

/** True for what has come where another row was. One that was made anew says just the same. */
function hasCome(control: Element, since: number, row: Element | null = control.closest('li')): boolean {
  const before = row && stoodBefore(row, since)
  if (!before) return false
  const there = [before, ...before.querySelectorAll(`${CONTROLS}, ${FIELDS}`)]
  const isSame = !before.isConnected && there.some((other) => says(other) === says(control))
  return !isSame || hasCome(control, since, before)
}

/** A finger on a control. */
interface Touch {
  control: Element
  layer: unknown
  time: number
  isLate: boolean
}

function isMeant({ control, layer, time }: Touch, target: Element): boolean {
  const now = controlAt(target)
  if (now === control) return true
  if (layerOf(target) !== layer) return false
  if (!control.isConnected) return says(now) === says(control)
  // Browsers help a finger that has come down beside a control.
  return !control.matches(`${CONTROLS}, ${FIELDS}`) && !hasCome(now, time)
}

/**
 * A tap is for what the finger came down on, and for what was there when it set out: a scan, an answer or free goods
 * may have moved a list meanwhile. Any other tap does nothing. The mouse and keys hit what they are on.
 */
export function dropStrayTaps(): void {
  followPlaces()
  let touch: Touch | undefined
  function drop(event: Event): void {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  document.addEventListener('pointerdown', (event) => {
    const { pointerType, timeStamp: time } = event
    const target = event.target as Element
    const control = controlAt(target)
    const isLate = hasCome(control, time - ON_ITS_WAY)
    touch = pointerType === 'mouse' ? undefined : { control, layer: layerOf(target), time, isLate }
    if (touch?.isLate) drop(event)
  }, true)
  document.addEventListener('pointercancel', () => { touch = undefined }, true)
  function judge(event: MouseEvent): void {
    if (!touch || !event.detail) return
    const isStray = touch.isLate || !isMeant(touch, event.target as Element)
    // A label's click is followed by that of its field.
    if (event.type === 'click') touch = undefined
    if (isStray) drop(event)
  }
  // After a touch, browsers play a mouse: it would move the focus.
  for (const type of ['mousedown', 'click'] as const) document.addEventListener(type, judge, true)
}
