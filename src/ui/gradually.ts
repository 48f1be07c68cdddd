import { createComputed, createMemo, createSignal, on, onCleanup, type Accessor } from 'solid-js'

/** About as many rows as a phone's screen has room for. */
const STEP = 12

/**
 * The rows of a new list, a screenful at a time: the first ones are seen, and answer taps, before the others are made.
 * What is only changed, or scrolled already, comes whole, so that nothing moves under the user's eyes.
 */
export function gradually<T>(each: Accessor<readonly T[]>, isScrolled: () => boolean): Accessor<readonly T[]> {
  const [made, setMade] = createSignal(Infinity)
  let frame = 0
  let clock: ReturnType<typeof setTimeout> | undefined
  const stop = (): void => {
    cancelAnimationFrame(frame)
    clearTimeout(clock)
  }
  /** The callback of a frame still comes before its painting. */
  const afterPainting = (next: () => void): void => {
    frame = requestAnimationFrame(() => { clock = setTimeout(next) })
  }
  function makeMore(): void {
    setMade((count) => count + STEP)
    if (made() < each().length) afterPainting(makeMore)
  }
  createComputed(on(each, (rows, before: readonly T[] = []) => {
    stop()
    const isNew = rows.length > STEP && !before.includes(rows[0]) && !isScrolled()
    setMade(isNew ? STEP : Infinity)
    if (isNew) afterPainting(makeMore)
  }))
  onCleanup(stop)
  return createMemo(() => (made() < each().length ? each().slice(0, made()) : each()))
}
