/*
 * Checks, with the numbers from 1 to the count as lines, how many pages there are and where each
 * begins and ends; no lines still make one empty page.
 */
import { expect, it } from 'vitest'
import { linesOfPage, pagesOf } from './linePaging'

it.each<[count: number, pages: number[][]]>([
  [0, [[]]],
  [50, [[1, 50]]],
  [51, [[1, 49], [50, 51]]],
  [100, [[1, 49], [50, 99], [100, 100]]],
  [120, [[1, 49], [50, 99], [100, 120]]],
])('%i lines in pages of 50', (count, pages) => {
  const all = Array.from({ length: count }, (_, index) => index + 1)
  expect(pagesOf(count, 50)).toBe(pages.length)
  pages.forEach(([first, last], index) => {
    const shown = linesOfPage(all, index + 1, 50)
    expect([shown[0], shown.at(-1)]).toEqual([first, last])
  })
})
