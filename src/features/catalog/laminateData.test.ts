/*
 * Runs the two commands for product sheets against a test database and checks which sheets are
 * offered and what their tiles say. Each test starts from the same three sheets and changes only
 * the settings, edition or rows it is about. Edition 1 is the usual one; tests that need
 * merchandisers or scans switch to 2, and afterEach switches back.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { handleRequest } from '../../framework/commands'
import { setEdition } from '../../framework/environment'
import { forgetSettings, openCompany, rows, set } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import { laminateFilter, type ScannedProduct } from './laminateData'

// Products 1 and 2 come with the company; 3 is the single piece below 1, and 4 is no longer
// active. Sheet 1 has 1, 2 and 4 in that order, sheet 2 has only 2, and sheet 3 has only 4. The
// rows of sheet 1 are added out of order, so that the right order can only come from the query.
beforeEach(async () => {
  await openCompany()
  await set({ ShowInventory: 'true' })
  await addRows('cItem', [
    {
      cItemId: 3,
      cItemGroupId: 1,
      name: 'Single piece',
      parentId: 1,
      listPrice: 1,
      packSize: 1,
      inStock: 5,
      msrp: 2,
      active: 1,
    },
    { cItemId: 4, cItemGroupId: 1, name: 'Gone', active: 0 },
  ])
  // With parentId 0 neither product counts as a piece of another, so 3 is the only piece. The
  // minimum of 9 lies between the prices 7 and 10 that a later test expects.
  await rows('UPDATE cItem SET parentId = 0, minPrice = 9 WHERE cItemId < 3')
  await addRows('cItemLaminateType', [{ cItemLaminateTypeId: 1, name: 'laminate3x3' }])
  await addRows(
    'cItemLaminate',
    [
      [1, 'Second', 2],
      [2, 'First', 1],
      [3, 'Empty', 0],
    ].map(([cItemLaminateId, name, sortId]) => ({ cItemLaminateId, cItemLaminateTypeId: 1, name, sortId, active: 1 })),
  )
  await addRows(
    'cItemLaminateXref',
    [
      [1, 2, 1, 2],
      [1, 1, 1, 1],
      [1, 4, 1, 3],
      [2, 2, 1, 1],
      [3, 4, 1, 1],
    ].map(([cItemLaminateId, cItemId, row, pos], index) => ({
      cItemLaminateXrefId: index + 1,
      cItemLaminateId,
      cItemId,
      row,
      pos,
      active: 1,
    })),
  )
  await addRows('cItemLaminateConfig', [
    { cItemLaminateConfigId: 1, name: 'ShowPrice', defaultValue: 'true' },
    { cItemLaminateConfigId: 2, name: 'ShowUM', defaultValue: 'false' },
  ])
  // Sheet 1 overrules the default of ShowPrice, while ShowUM keeps its own. Both end up false, but
  // by different ways.
  await addRows('cItemLaminateConfigXref', [
    { cItemLaminateConfigXrefId: 1, cItemLaminateId: 1, cItemLaminateConfigId: 1, parameter: 'false', active: 1 },
  ])
})
afterEach(async () => {
  setEdition(1)
  await forgetSettings()
})

const sheet = (filter: number = laminateFilter.off) =>
  handleRequest('getItemLaminate', { cItemLaminateId: 1, cAccountId: 2000, filter })

// Empty has the lowest sortId and would come first, but its one product is inactive, so it is left
// out.
it("offers the sheets that have something to sell, in the company's order", async () => {
  expect((await handleRequest('getItemLaminateByActivities', {})).map(({ name }) => name)).toEqual(['First', 'Second'])
})

// Activity and product have to match as a pair. Sheet 1 belongs to activity 5 and has product 1,
// so it is offered. Sheet 2 has product 2, but that is looked for by activity 6, to which the
// sheet doesn't belong.
it('a scan has sheets of its own, with what it looks for', async () => {
  setEdition(2)
  const scan = { cActivityId: 5, cItemId: 1 }
  await addRows('cItemLaminateActivityXref', [
    { cItemLaminateActivityXref: 1, cItemLaminateId: 1, cActivityId: 5, active: 1 },
    { cItemLaminateActivityXref: 2, cItemLaminateId: 2, cActivityId: 5, active: 1 },
  ])
  const offered = (scanned: ScannedProduct[]) => handleRequest('getItemLaminateByActivities', { scanned })
  expect((await offered([scan, { cActivityId: 6, cItemId: 2 }])).map(({ name }) => name)).toEqual(['Second'])
  const { tiles } = await handleRequest('getItemLaminate', {
    cItemLaminateId: 1,
    cAccountId: 2000,
    filter: laminateFilter.off,
    scanned: [scan],
  })
  // The id is that of the product itself, yet the stock of 5 is that of its piece, product 3.
  expect(tiles.map(({ cItemId, inStock }) => [cItemId, inStock]), 'the product, not its single piece').toEqual([[1, 5]])
})

// No sheet is tied to an activity here, and Second is still found: when ordering, the product
// alone decides. The tile's id is now piece 3, while onShelf still names product 1.
it('who orders what a scan has found gets all sheets that have some of it, and the single piece', async () => {
  setEdition(2)
  const wanted = { scanned: [{ cActivityId: 5, cItemId: 1 }], isOrdered: true }
  expect((await handleRequest('getItemLaminateByActivities', wanted)).map(({ name }) => name)).toEqual(['Second'])
  const found = { cItemLaminateId: 1, cAccountId: 2000, filter: laminateFilter.off, ...wanted }
  const { tiles } = await handleRequest('getItemLaminate', found)
  expect(tiles.map(({ cItemId, onShelf }) => [cItemId, onShelf])).toEqual([[3, 1]])
})

// Product 1 costs this customer 7, which is below its minimum of 9, so it can't be had for less.
// Product 2 costs 10, so its minimum counts. The msrp of 2 comes from the piece below product 1.
it("shows each product in its place, at the customer's price", async () => {
  await set({ AutoApplySpecials: 'true' })
  await addRows('cCustomerPrice', [
    { cItemId: 1, cAccountId: 2000, newPrice: 7, startDate: '2020-01-01', endDate: '2090-01-01' },
  ])
  const { layout, tiles, parameters } = await sheet()
  expect([layout, parameters]).toEqual(['laminate3x3', { ShowPrice: false, ShowUM: false }])
  expect(tiles.map(({ cItemId, price, hasMinimum, msrp }) => [cItemId, price, hasMinimum, msrp])).toEqual([
    [1, 7, false, 2],
    [2, 10, true, null],
  ])
})

// Only product 2 is changed: it runs out, becomes new and gets a special. So the stock filter
// leaves product 1, and the other two leave product 2.
it('narrows to what is in stock, on sale or new', async () => {
  await rows('UPDATE cItem SET inStock = 0 WHERE cItemId = 2')
  await rows('UPDATE cItem SET isNew = 1 WHERE cItemId = 2')
  await addRows('cItemSpecial', [{ cItemId: 2, active: 1, startDate: '2020-01-01', endDate: '2090-01-01' }])
  const found = await Promise.all(
    [laminateFilter.inStock, laminateFilter.onSale, laminateFilter.isNew].map(async (filter) =>
      (await sheet(filter)).tiles.map(({ cItemId }) => cItemId),
    ),
  )
  expect(found).toEqual([[1], [2], [2]])
})

// Product 2 has no stock of its own and takes that of product 1 above it. The 100 are shown in its
// packs of 12: 8 full ones and 4 units, as 8 * 12 + 4 = 100.
it('a pack and its pieces are both in stock where the pieces are', async () => {
  await set({ KeepInventory: 'true' })
  await rows('UPDATE cItem SET parentId = 1, inStock = 0 WHERE cItemId = 2')
  const { tiles } = await sheet(laminateFilter.inStock)
  expect(tiles.map(({ cItemId, inStock }) => [cItemId, inStock])).toEqual([[1, 100], [2, '8[4U]']])
})

// A vendor's price has to be above 0.1, so the one for product 1 is passed over and its piece's
// list price of 1 is used. Product 2 has no piece below it: it is ordered as itself, at the
// vendor's 4.
it("merchandisers order the single piece below a product, at its vendor's price", async () => {
  setEdition(2)
  await addRows('cItemVendor', [
    { cItemVendorId: 1, cItemId: 2, cAccountId: 2001, price: 4, active: 1 },
    { cItemVendorId: 2, cItemId: 1, cAccountId: 2001, price: 0.1, active: 1 },
  ])
  expect(
    (await sheet()).tiles.map(({ cItemId, price, packSize, inStock }) => [cItemId, price, packSize, inStock]),
  ).toEqual([
    [3, 1, 1, 5],
    [2, 4, 12, 100],
  ])
})
