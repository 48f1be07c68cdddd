/*
 * Checks the counting and barcode search of the scan filters on hand-made lines that carry only
 * the fields under test. The first test sends lines through categoriesIn and hands the groups it
 * keeps to countsOf; the second runs one product list through scannedLine with different codes and
 * categories.
 */
import { expect, it } from 'vitest'
import { categoriesIn, countsOf, scannedLine } from './scanFilters'
import { statusId, type ScanLine } from './scanLine'

const line = (categoryPath: string, resultValueH1: number, resultValue: number) =>
  ({ categoryPath, resultValueH1, resultValue }) as ScanLine

it('a product counts in its group and in the one above, and once in the total', () => {
  const { inStock, outOfStock } = statusId
  const lines = [
    line('Dairy / Cheese', inStock, outOfStock),
    line('Dairy / Milk', outOfStock, inStock),
    line('Dairy / Milk', inStock, inStock),
  ]
  const paths = ['Dairy', 'Dairy / Cheese', 'Dairy / Milk', 'Drinks']
  // Drinks is dropped here, as no line's path starts with it, so three rows are expected below.
  const categories = categoriesIn(lines, paths.map((path, Id) => ({ Id, name: path, path })))
  const { rows, total } = countsOf({
    lines,
    kinds: categories,
    isOf: (of, { path }) => of.categoryPath.startsWith(path),
    counts: [inStock],
  })
  // Dairy takes in all three lines: the first and third were in stock last time, the second and
  // third are now.
  expect(rows.map(({ products, last, current }) => [products, last, current])).toEqual([
    [3, 2, 2],
    [1, 1, 0],
    [2, 1, 2],
  ])
  expect(total).toMatchObject({ products: 3, last: 2, current: 2 })
})

it.each([
  ['the first that has it', '1', '', 'Milk'],
  ['the next, once something was said of the first', '2', '', 'Biscuits'],
  ['the first again, once all are done', '3', '', 'Beer'],
  ['that of the category', '1', 'Drinks', 'Juice'],
  ['nothing, where the category has none', '2', 'Drinks', undefined],
  ['nothing, where no product has it', '4', '', undefined],
])('a barcode finds %s', (_, code, categoryPath, expected) => {
  const product = (details: string, upcCode: string, path: string, resultValue2: number = statusId.pending) =>
    ({ details, upcCode, categoryPath: path, resultValue: statusId.inStock, resultValue2 }) as ScanLine
  const { inStock } = statusId
  // Code 2 passes over Cheese, which has an entry status, while code 3 finds nothing pending and
  // falls back to Beer.
  const lines = [
    product('Milk', '1', 'Dairy'), product('Juice', '1', 'Drinks'),
    product('Cheese', '2', 'Dairy', inStock), product('Biscuits', '2', 'Bakery'),
    product('Beer', '3', 'Drinks', inStock), product('Wine', '3', 'Drinks', inStock),
  ]
  // With isEntry the pending check reads resultValue2; resultValue is in stock on every line and
  // would make code 2 stop at Cheese.
  expect(scannedLine(lines, code, { categoryPath, isEntry: true })?.details).toBe(expected)
})
