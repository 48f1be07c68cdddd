const GAP = 12

const scrolls = (element: Element): boolean => /auto|scroll/.test(getComputedStyle(element).overflowY)

export function scrollerOf(element: Element): HTMLElement | null {
  const parent = element.parentElement
  return !parent || scrolls(parent) ? parent : scrollerOf(parent)
}

/** The list that the keypad lies on, whatever it types into. */
function scrollerBeneath(keypad: HTMLElement): HTMLElement | undefined {
  const { left, top, width } = keypad.getBoundingClientRect()
  return document.elementsFromPoint(left + width / 2, top + 1)
    .find((element): element is HTMLElement => !keypad.contains(element) && scrolls(element))
}

/** With what it keeps clear around it, such as a heading that stays above the rows. */
function heightOf(typedFor: HTMLElement): number {
  const { scrollMarginTop, scrollMarginBottom } = getComputedStyle(typedFor)
  return typedFor.offsetHeight + Number.parseFloat(scrollMarginTop) + Number.parseFloat(scrollMarginBottom)
}

/**
 * Ends what scrolls above the keypad, so that all of it can be seen. Where that leaves nothing, on a phone's side, what
 * is typed for stays at the top, beside the keypad. The answer takes the room away.
 */
function makeRoom(scroller: HTMLElement, top: number, typedFor?: HTMLElement): () => void {
  const { bottom, height } = scroller.getBoundingClientRect()
  const most = Math.max(height - (typedFor ? heightOf(typedFor) : 0), 0)
  const room = Math.min(Math.max(bottom - top, 0) + GAP, most)
  const { paddingBottom, scrollPaddingBottom } = scroller.style
  scroller.style.paddingBottom = `calc(${getComputedStyle(scroller).paddingBottom} + ${room}px)`
  scroller.style.scrollPaddingBottom = `${room}px`
  return () => Object.assign(scroller.style, { paddingBottom, scrollPaddingBottom })
}

const isUnder = (keypad: DOMRect, { left, right, bottom }: DOMRect, gap = 0): boolean =>
  left < keypad.right && right > keypad.left && bottom + gap > keypad.top

/** What can't be scrolled above the keypad has it at its left or, where that has no room, as far right as it goes. */
function stepAside(keypad: HTMLElement, typedFor: HTMLElement): void {
  const [pad, place] = [keypad, typedFor].map((element) => element.getBoundingClientRect())
  if (!isUnder(pad, place)) return
  const covered = pad.right - place.left
  const step = covered < pad.left ? -covered : Math.max(0, Math.min(place.right - pad.left, pad.left - GAP))
  keypad.style.translate = `${step}px`
}

/** A sheet with a keypad stands above it, with all its buttons, as above the keyboard of a phone. */
function liftSheet(sheet: HTMLElement, typedFor: HTMLElement | undefined, top: number): () => void {
  sheet.style.setProperty('--below', `${Math.max(innerHeight - top, 0)}px`)
  typedFor?.scrollIntoView({ block: 'nearest' })
  return () => sheet.style.removeProperty('--below')
}

/** With a field its whole line is shown, which names the product, unless there is too little room above the keypad. */
function shownFor(typedFor: HTMLElement, top: number): HTMLElement {
  const line = typedFor instanceof HTMLInputElement ? typedFor.closest('li') : null
  const room = line ? top - (scrollerOf(line)?.getBoundingClientRect().top ?? 0) : 0
  return line && heightOf(line) + GAP <= room ? line : typedFor
}

/** Neither above its list nor beneath a heading. */
function isTopSeen(element: HTMLElement): boolean {
  const { left, top } = element.getBoundingClientRect()
  return element.contains(document.elementFromPoint(left + GAP, top + GAP / 2))
}

/** Scrolls what the keypad types for out from under it. The answer puts everything back. */
export function clearOfKeypad(typedFor: HTMLElement | undefined, keypad: HTMLElement): () => void {
  const place = keypad.getBoundingClientRect()
  const { top } = place
  const sheet = keypad.closest('dialog')
  if (sheet) return liftSheet(sheet, typedFor, top)
  const wanted = typedFor && shownFor(typedFor, top)
  // A page that has changed its height may have left it above. What is seen stays where it is.
  if (wanted && !isTopSeen(wanted)) wanted.scrollIntoView({ block: 'nearest' })
  const covered = wanted && isUnder(place, wanted.getBoundingClientRect(), GAP) ? scrollerOf(wanted) : null
  const scrollers = new Set([covered, scrollerBeneath(keypad)].filter((scroller) => !!scroller))
  const endings = [...scrollers].map((scroller) => makeRoom(scroller, top, wanted))
  if (covered) wanted!.scrollIntoView({ block: 'nearest' })
  if (typedFor) stepAside(keypad, typedFor)
  return () => {
    keypad.style.translate = ''
    for (const end of endings) end()
  }
}
