import { onCleanup } from 'solid-js'

/** The rows of a list that are on the screen, and where. */
type Places = Map<Element, DOMRect>

/** All lists of the page, and what was last seen of those on the screen. */
const lists = new Set<Element>()
let seen = new Map<Element, Places>()
/** Rows that have come where another one stood. */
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

/** Whether a list still holds anything of what was seen of it, if only made anew. */
function isSameList(last: Places, now: Places): boolean {
  const rows = [...last.keys()]
  if (rows.some((row) => row.isConnected)) return true
  const texts = new Set([...now.keys()].map((row) => row.textContent))
  return rows.some((row) => texts.has(row.textContent))
}

/** How long, in milliseconds, a list that was pushed still rolls from one step to the next. */
const ROLLING = 500
/** In pixels: a finger that moves further drags. */
const STEADY = 15

/** Until then whatever moves is the finger's own doing. */
let pushedUntil = 0
let isWaiting = false

/**
 * Notes which rows have changed places since the last look, unless the user has moved them. A list that holds nothing
 * of what it held is a new one, for which its user has waited: another folder or page, or what was searched for.
 */
function look(): void {
  isWaiting = false
  const time = performance.now()
  const shown = [...lists].filter((list) => list.checkVisibility())
  const now = new Map(shown.map((list) => [list, rowsInSight(list)]))
  for (const [list, places] of time < pushedUntil ? [] : now) {
    const last = seen.get(list)
    if (!last || !isSameList(last, places)) continue
    for (const [row, place] of places) {
      const before = stoodAt(last, place)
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

/** What stood where this row is now, if that has changed since. */
export function stoodBefore(row: Element, since: number): Element | undefined {
  const arrival = arrivals.get(row)
  return arrival && arrival.time > since ? arrival.before : undefined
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
