/*
 * Checks the number of tiles side by side: the digit before the x, less one when upright, at least
 * one, and at most one for each full 10 rem.
 */
import { expect, it } from 'vitest'
import { tileLayout } from './tileLayout'

it.each([
  ['laminate3x3', 64, false, 3],
  ['laminate3x3', 48, true, 2],
  ['laminate2x3', 48, true, 1],
  ['laminate4x8', 64, false, 4],
  ['laminate7x3', 80, false, 7],
  ['Shelf', 64, false, 1],
  // A phone, and a tablet with the largest text.
  ['laminate4x3', 24, true, 2],
  ['laminate4x3', 27, false, 2],
  ['laminate4x3', 9, false, 1],
])('%s on %i rem, upright: %s, has %i tiles side by side', (layout, width, isUpright, across) => {
  expect(tileLayout(layout, width, isUpright).across).toBe(across)
})
