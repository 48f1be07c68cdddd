const GAP = 12

function scrollerOf(element: HTMLElement): HTMLElement | null {
  const parent = element.parentElement
  return !parent || /auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent)
}

/**
 * Scrolls a field out from under the keypad, and gives the end of its list the room for it.
 * The answer takes the room away.
 */
export function clearOfKeypad(field: HTMLElement, keypad: HTMLElement): () => void {
  const scroller = scrollerOf(field)
  const { top } = keypad.getBoundingClientRect()
  if (!scroller || field.getBoundingClientRect().bottom + GAP <= top) return () => {}
  const room = Math.max(scroller.getBoundingClientRect().bottom - top, 0) + GAP
  const own = scroller.style.paddingBottom
  scroller.style.paddingBottom = `calc(${getComputedStyle(scroller).paddingBottom} + ${room}px)`
  scroller.scrollBy({ top: field.getBoundingClientRect().bottom + GAP - top })
  return () => { scroller.style.paddingBottom = own }
}
