/*
 * Follows the number of rows that `gradually` gives as its list is replaced, shortened or
 * scrolled.
 */
import { createRoot, createSignal } from 'solid-js'
import { afterEach, expect, it, vi } from 'vitest'
import { gradually } from './gradually'

afterEach(() => vi.unstubAllGlobals())

it('gives the first rows of a new list at once and soon all, and never shortens one that is read or changed', async () => {
  // Timers stand in for frames, so the steps run without a screen.
  vi.stubGlobal('requestAnimationFrame', (next: () => void) => setTimeout(next))
  vi.stubGlobal('cancelAnimationFrame', clearTimeout)
  const listFrom = (first: number): number[] => Array.from({ length: 30 }, (_, index) => first + index)
  const [all, setAll] = createSignal(listFrom(0))
  let isScrolled = false
  const { rows, dispose } = createRoot((end) => ({ rows: gradually(all, () => isScrolled), dispose: end }))
  const countAfter = (list: number[]): number => {
    setAll(list)
    return rows().length
  }
  expect(rows()).toEqual(listFrom(0).slice(0, 12))
  await vi.waitFor(() => expect(rows()).toEqual(listFrom(0)))
  // The list now begins with 1, which the former one held, so it counts as changed and comes
  // whole. One from 100 shares no first row and starts with 12.
  expect(countAfter(all().slice(1))).toBe(29)
  expect(countAfter(listFrom(100))).toBe(12)
  isScrolled = true
  expect(countAfter(listFrom(200))).toBe(30)
  dispose()
})
