/*
 * Checks the pure parts of a page without building one: reading a link from its text, finding a
 * point in an area, and choosing a scale.
 */
import { expect, it } from 'vitest'
import { isInArea, readLink, scaleOf } from './presentationPage'

it.each([
  ["OpenMapLink('12.pdf','Cheese')", { nameFile: '12.pdf', title: 'Cheese' }],
  ['javascript:OpenMapLink("12.pdf", "Anna\'s list");', { nameFile: '12.pdf', title: "Anna's list" }],
  ["OpenMapLink('12.pdf')", { nameFile: '12.pdf', title: 'Unknown File!' }],
  ["OpenMapLink('12.pdf','')", { nameFile: '12.pdf', title: 'Unknown File!' }],
  ["alert('12.pdf')", undefined],
  ['https://elsewhere.example', undefined],
  ["OpenMapLink('')", undefined],
])('the link %s', (action, link) => expect(readLink(action)).toEqual(link))

// The slanted side of both triangles passes x = 24 at height 20, so the point lies in the first
// and outside the second.
it.each([
  ['rect', [10, 10, 50, 40], true],
  ['rect', [50, 40, 10, 10], true],
  ['rect', [30, 10, 50, 40], false],
  ['circle', [20, 20, 5], true],
  ['circle', [30, 20, 5], false],
  ['poly', [0, 0, 40, 0, 0, 50], true],
  ['poly', [40, 50, 40, 0, 0, 50], false],
  ['default', [], true],
])('%s of %j holds the point 20, 20: %s', (shape, coords, isInside) =>
  expect(isInArea([20, 20], shape, coords)).toBe(isInside),
)

// The second page would fit at 0.8, which is not under 0.6 of its width's scale; the third would
// shrink to 0.14 and keeps 1.
it('a page fits as a whole; a long one is read at its full width', () => {
  const place = { width: 1024, height: 700 }
  expect([
    scaleOf({ width: 2048, height: 1400 }, place),
    scaleOf({ width: 1024, height: 875 }, place),
    scaleOf({ width: 1024, height: 5000 }, place),
  ]).toEqual([0.5, 0.8, 1])
})
