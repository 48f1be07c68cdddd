import { expect, it } from 'vitest'
import { categoriesIn, countsOf } from './scanFilters'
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
  const categories = categoriesIn(lines, paths.map((path, Id) => ({ Id, name: path, path })))
  const { rows, total } = countsOf({
    lines,
    kinds: categories,
    isOf: (of, { path }) => of.categoryPath.startsWith(path),
    counts: [inStock],
    statusOf: ({ resultValue }) => resultValue,
  })
  expect(rows.map(({ products, last, current }) => [products, last, current])).toEqual([
    [3, 2, 2],
    [1, 1, 0],
    [2, 1, 2],
  ])
  expect(total).toMatchObject({ products: 3, last: 2, current: 2 })
})
