/*
 * Checks how a long list of order lines is cut into pages, sorted and shortened, and what changing
 * a line's unit does to its quantity. Every test starts from an open document of customer 2000,
 * because adding a line reads the head of the open document. Settings changed by a test are
 * dropped after it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createEditAll } from './editAll'
import { addLine } from './itemEntry'
import { changeUnit, unitName } from './lineEditing'
import { linesOfPage, pagesOf } from './linePaging'
import { lines } from './lines'
import { openDocument } from './opening'
import { forgetSettings, openCompany, product, set } from './testCompany'

beforeEach(async () => {
  await openCompany()
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
})
afterEach(forgetSettings)

// Each row gives a count, then the first and last line of each page. For no lines there is still
// one page, whose ends are both undefined, as are those of `[]`.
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

it('sorts all lines, not only the page on show, and stays on a page that exists', async () => {
  await set({ pagerSize: '2' })
  const { paging, deleteLine } = createEditAll()
  for (const id of [10, 9, 1]) await addLine(product(id), { quantity: id })
  // With two to a page the first holds P10 alone, so this step lands on P9 and P1.
  paging.turnPage(1)
  expect(paging.rows().map(({ code }) => code)).toEqual(['P9', 'P1'])
  lines.sort((a, b) => a.qty - b.qty)
  expect(paging.rows().map(({ code }) => code)).toEqual(['P9', 'P10'])
  // Two lines are left, which fit one page, so the second page is gone.
  await deleteLine(paging.rows()[0])
  expect([paging.page(), paging.rows().length]).toEqual([1, 2])
  const { cItemXrefId } = await addLine(product(5), { quantity: 1 })
  paging.showLine(cItemXrefId)
  expect(paging.rows().at(-1)?.code).toBe('P5')
})

it('makes a line of units that are not in the order yet one unit', async () => {
  await set({ AllowUnitSale: 'true' })
  const line = await addLine(product(1), { quantity: 0 })
  changeUnit(line, 2)
  // 0.83 is the case price of 10 divided by 12, in cents.
  expect(lines.records[0]).toMatchObject({ cUnitTypeId: 2, qty: 1, total: 0.83 })
  expect(unitName(lines.records[0])).toBe('EA')
  // The copy says 5, but the line in the store must keep its 1.
  changeUnit({ ...lines.records[0], qty: 5 }, 2)
  expect(lines.records[0].qty).toBe(1)
})
