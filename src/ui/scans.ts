import { createScanReader, LONGEST_PAUSE, PAUSE } from '../device/scanReader'
import { playScan } from '../device/sounds'
import { runAction } from './action'
import type { Card } from './card'
import { createTypedField, isField, takesText, type TypedField } from './typedField'
import { endTyping } from './typedNumber'

/** `scanNext` opens the camera for the next code, if this one came from there. */
export type TakeCode = (code: string, scanNext: () => void) => unknown
/** "refused" sounds the error. */
export type Scans = TakeCode | 'refused'

let cardOnShow = (): Card | undefined => undefined

/** Sheets that take codes themselves. */
const takers = new WeakMap<Element, TakeCode>()
export const takeScans = (sheet: Element, take: TakeCode): unknown => takers.set(sheet, take)

/** Whoever reads a message or has a list to choose from goes on scanning for the screen beneath. */
const COVERS = 'dialog:modal:not(.messageBox, .busy, .light)'
const coveringSheet = (): Element | undefined => [...document.querySelectorAll(COVERS)].at(-1)

/** Whose turn it is follows from what is on the screen. */
function scansNow(sheet = coveringSheet()): Scans | undefined {
  const scans = cardOnShow()?.scans?.()
  return sheet ? (takers.get(sheet) ?? (scans && 'refused')) : scans
}

function give(code: string, scans: Scans | undefined, scanNext = (): void => {}): void {
  if (scans === 'refused') return playScan(true)
  if (!scans) return
  endTyping()
  runAction(() => scans(code, scanNext))
}

/** A code that no key has typed. */
export const takeCode = (code: string, scanNext?: () => void): void => give(code, scansNow(), scanNext)

/** Text goes where the cursor is, unless the screen wants codes; over that one, a question may still ask for a text. */
function isText(target: Element, sheet: Element | undefined, scans: Scans | undefined): boolean {
  const dialog = target.closest('dialog:modal')
  return takesText(target) && (typeof scans !== 'function' || (!!dialog && dialog !== sheet))
}

/**
 * Hears scanners that type like a keyboard, whatever the settings say. Each code goes to the screen that wants it, or
 * is text in a text field; nothing else is ever typed, chosen or pressed by one.
 */
export function hearScanners(current: () => Card | undefined): void {
  cardOnShow = current
  const reader = createScanReader()
  const fields = new Map<EventTarget, TypedField>()
  let scans: Scans | 'text' | undefined
  /** What is typed outside a field comes from a scanner, however short and slow it is. */
  let nobodyTypes = false
  let isCounted = false
  /** Known of a scanner from its first code on. */
  let endsWithNothing = false
  let clock: ReturnType<typeof setTimeout> | undefined
  let last = 0
  /** Some scanners end a code with two keys, or late: until then they press nothing. */
  let quietUntil = -Infinity

  const isTooFast = (): boolean => reader.isTooFastForPeople(scans ? 'wanted' : 'unwanted', isCounted)
  const longestPause = (): number => (nobodyTypes && !(endsWithNothing && isTooFast()) ? LONGEST_PAUSE : PAUSE)

  /** What was typed ends here. True when it was a code, and no text. */
  function settle(hasEnd = false): boolean {
    clearTimeout(clock)
    const isCode = isTooFast() || (nobodyTypes && hasEnd)
    const code = reader.finish()
    const typedInto = [...fields.values()]
    fields.clear()
    if (!code || !isCode || scans === 'text') {
      for (const field of typedInto) field.tell()
      return false
    }
    for (const field of typedInto) field.putBack()
    quietUntil = last + 2 * PAUSE
    // A tap in between may have led elsewhere.
    give(code, scansNow())
    return true
  }

  /** Some scanners end a code with nothing. A page that was busy may hear its clock before the keys of meanwhile. */
  function settleAfterPause(): void {
    clearTimeout(clock)
    const pause = longestPause()
    const due = performance.now() + pause
    clock = setTimeout(() => {
      if (performance.now() - due > PAUSE) settleAfterPause()
      else if (settle()) endsWithNothing = true
    }, pause)
  }

  function begin(target: Element): void {
    settle()
    const sheet = coveringSheet()
    const wanted = scansNow(sheet)
    scans = isText(target, sheet, wanted) ? 'text' : wanted
    isCounted = !!wanted && target.matches('[data-number]')
    // Whoever has no scanner in hand may look for a choice by its first letters.
    nobodyTypes = !isField(target) || (target instanceof HTMLSelectElement && typeof wanted === 'function')
  }

  function end(event: KeyboardEvent): void {
    const pause = event.timeStamp - last
    last = event.timeStamp
    if (settle(true)) quietUntil = last + 2 * Math.max(PAUSE, pause)
    else if (last > quietUntil) return
    endsWithNothing = false
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  function hear(event: KeyboardEvent): void {
    const { key, timeStamp } = event
    if (key === 'Enter' || key === 'Tab') return end(event)
    if (key.length !== 1 || event.repeat || event.ctrlKey || event.altKey || event.metaKey) return
    // A button that was tapped has no focus in Safari: the page itself hears the keys.
    const target = event.target instanceof Element ? event.target : document.body
    const goesOn = reader.goesOn(timeStamp, longestPause())
    if (key === ' ' && !isField(target)) {
      // A person presses a button with it. Within a code it would do so as soon as the key is released.
      if (!goesOn) return
      event.preventDefault()
    }
    if (!goesOn) begin(target)
    if (scans !== 'text' && isField(target) && !fields.has(target)) fields.set(target, createTypedField(target))
    last = timeStamp
    quietUntil = -Infinity
    reader.add(key, timeStamp)
    settleAfterPause()
  }

  const hold = (event: Event): void => fields.get(event.target!)?.hold(event)
  for (const type of ['input', 'change']) addEventListener(type, hold, { capture: true })
  // What is tapped next finds what was typed before it. The other hand may tap while a scanner is still typing.
  const settleBeforeTap = ({ timeStamp }: Event): void => {
    if (!nobodyTypes || !reader.goesOn(timeStamp)) settle()
  }
  addEventListener('pointerdown', settleBeforeTap, { capture: true })
  addEventListener('keydown', hear, { capture: true })
}
