import { onCleanup } from 'solid-js'
import { topLayer } from './interruptions'

/** The rows of a list that are on the screen, and where. */
type Places = Map<Element, DOMRect>

/** All lists of the page, and what was last seen of those on the screen. */
const lists = new Set<Element>()
let seen = new Map<Element, Places>()
/** What has come where something else stood. */
const arrivals = new WeakMap<Element, { time: number; before: Element }>()

/** Of thousands only a few are looked at. */
function rowsInSight({ children }: Element): Places {
  let [first, end] = [0, children.length]
  while (first < end) {
    const middle = (first + end) >> 1
    if (children[middle].getBoundingClientRect().bottom > 0) end = middle
    else first = middle + 1
  }
  const places: Places = new Map()
  for (let row: Element | null = children[first]; row; row = row.nextElementSibling) {
    const place = row.getBoundingClientRect()
    if (place.top > innerHeight) break
    places.set(row, place)
  }
  return places
}

/** What stood where the middle of a row is now. */
function stoodAt(places: Places, { left, top, width, height }: DOMRect): Element | undefined {
  const [x, y] = [left + width / 2, top + height / 2]
  return [...places].find(([, old]) => old.left <= x && x < old.right && old.top <= y && y < old.bottom)?.[0]
}

/** How long, in milliseconds, a list that was pushed still rolls from one step to the next. */
const ROLLING = 500
/** In pixels: a finger that moves further drags. */
const STEADY = 15

/** Until then whatever moves is the finger's own doing. */
let pushedUntil = 0
let isWaiting = false

/**
 * Notes which rows have changed places since the last look, unless the user has moved them. No finger is on its way to
 * a list beneath a sheet: whoever has chosen a filter there waits for what it leaves.
 */
function look(): void {
  isWaiting = false
  const time = performance.now()
  const layer = topLayer()
  const shown = [...lists].filter((list) => list.checkVisibility() && (!layer || layer.contains(list)))
  const now = new Map(shown.map((list) => [list, rowsInSight(list)]))
  for (const [list, places] of time < pushedUntil ? [] : now) {
    const last = seen.get(list)
    for (const [row, place] of last ? places : []) {
      const before = stoodAt(last!, place)
      if (before && before !== row) arrivals.set(row, { time, before })
    }
  }
  seen = now
}

let observer: ResizeObserver | undefined
/** Tells of sizes when the browser has just laid out the page: then it costs nothing to look. */
const sizes = (): ResizeObserver => (observer ??= new ResizeObserver(look))

function lookSoon(): void {
  isWaiting = true
  // What is observed anew is told of with the next frame.
  sizes().unobserve(document.body)
  sizes().observe(document.body)
}

/** For the `ref` of a list: its rows are known by their places. */
export function knowPlaces(list: Element): void {
  sizes().observe(list)
  lists.add(list)
  onCleanup(() => {
    sizes().unobserve(list)
    lists.delete(list)
  })
}

/** For a question of somebody else: it comes between a finger and what that has seen. */
export const comeBetween = (box: Element): void =>
  void arrivals.set(box, { time: performance.now(), before: document.body })

/**
 * True for what has come where something else stood that is still on the page. What takes the place of rows that are
 * gone is what its user has waited for: what was searched for, another folder or page, or the next one to delete.
 */
export function hasCome(control: Element, since: number): boolean {
  const arrival = arrivals.get(control.closest('li, dialog') ?? control)
  return !!arrival && arrival.time > since && arrival.before.isConnected
}

/** Follows the rows of all lists on the screen. */
export function followPlaces(): void {
  new MutationObserver(lookSoon).observe(document.body, {
    childList: true, subtree: true, attributes: true, attributeFilter: ['hidden'],
  })
  const on = <Type extends keyof DocumentEventMap>(type: Type, hear: (event: DocumentEventMap[Type]) => void): void =>
    document.addEventListener(type, hear, { capture: true, passive: true })
  const push = (): void => { pushedUntil = performance.now() + ROLLING }
  on('scroll', () => {
    if (performance.now() < pushedUntil) push()
    lookSoon()
  })
  let start = { x: 0, y: 0 }
  on('pointerdown', ({ clientX: x, clientY: y }) => { start = { x, y } })
  on('pointerup', ({ clientX, clientY }) => { if (Math.hypot(clientX - start.x, clientY - start.y) > STEADY) push() })
  // The browser scrolls from here on, until the finger lifts.
  on('pointercancel', () => { pushedUntil = Infinity })
  for (const end of ['touchend', 'touchcancel'] as const) on(end, () => { if (pushedUntil === Infinity) push() })
  // What comes under the finger may not be painted yet.
  for (const tap of ['pointerdown', 'mousedown', 'click'] as const) on(tap, () => { if (isWaiting) look() })
}
