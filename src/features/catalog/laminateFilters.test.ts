/*
 * Checks how the tiles of a scan are ordered or left out by each filter, that an order leaves them
 * alone, and which filters are offered in which edition.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { setEdition } from '../../framework/environment'
import { openCompany } from '../../testing/company'
import { laminateFilter, type Tile } from './laminateData'
import { arrangeTiles, sheetFilters } from './laminateFilters'
import type { SheetScan } from './screens'

beforeEach(openCompany)
afterEach(() => setEdition(1))

/**
 * Each tile also carries its own standing, which the scan below simply hands back. Tiles 3 and 4
 * share a pos, so ranking must keep them in the order given.
 */
const tiles = [
  { cItemId: 1, pos: 2, isOpen: false, isInStock: true },
  { cItemId: 2, pos: 3, isOpen: true, isInStock: false },
  { cItemId: 3, pos: 1, isOpen: false, isInStock: false },
  { cItemId: 4, pos: 1, isOpen: true, isInStock: false },
] as unknown as Tile[]
const scan = { standing: (tile: unknown) => tile } as unknown as SheetScan

it.each([
  [laminateFilter.off, [2, 4, 1, 3]],
  [laminateFilter.ranking, [3, 4, 1, 2]],
  [laminateFilter.outOfStock, [2, 3, 4]],
  [laminateFilter.inStock, [1, 2, 3, 4]],
])('a scan with filter %i shows %o', (filter, expected) => {
  // Without a filter the open tiles 2 and 4 move to the front. The stock filter leaves all four,
  // since the database has already done that narrowing.
  expect(arrangeTiles(tiles, filter, scan).map(({ cItemId }) => cItemId)).toEqual(expected)
  expect(arrangeTiles(tiles, filter), 'an order keeps them where they stand').toEqual(tiles)
})

it('only merchandisers in a scan are asked for what is out of stock', () => {
  const offers = (isScan: boolean): boolean => sheetFilters(isScan).some(({ Id }) => Id === laminateFilter.outOfStock)
  expect(offers(true)).toBe(false)
  setEdition(2)
  expect([offers(true), offers(false)]).toEqual([true, false])
})
