/*
 * Loads lines through the same command as the app and compares them with rows laid down in an
 * in-memory database. The hook before each test opens a company with a small catalogue, and tests
 * add templates, vendors or invoices to it, so an expected number often rests on both. The visit
 * tests share a second hook with a scan and a rack. Edition and settings are put back after each
 * test, because some cases change what a suggestion costs.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { handleRequest } from '../../../framework/commands'
import { database } from '../../../framework/dataAccess'
import { setEdition } from '../../../framework/environment'
import { addRows } from '../../../testing/memoryDatabase'
import type { Line } from '../../documents/types'
import { forgetSettings, openCompany, set } from '../../../testing/company'
import type { LineSource } from './lineData'

const load = (source: LineSource): Promise<Line[]> => handleRequest('getOrderItemXref', source)
const found = async (source: LineSource) => (await load(source)).map(({ cItemId, code, qty, price, misc }) => [cItemId, code, qty, price, misc])

beforeEach(async () => {
  await openCompany()
  // Runs before item 3 is added, which therefore keeps its code S1 while the others become P1 and
  // P2.
  await database.setData(`UPDATE cItem SET code = 'P' || cItemId`)
  // A child of item 1 without `inventory`: a template can bring it, but the sources that ask for
  // `inventory = 1` leave it out, even when it is listed by its id.
  await addRows('cItem', [{ cItemId: 3, cItemGroupId: 1, name: 'Single of 1', code: 'S1', parentId: 1, listPrice: 2, packSize: 1, active: 1 }])
  await addRows('cItemVendor', [{ cItemId: 1, cAccountId: 2001, vendorCode: 'V1', price: 7, active: 1 }])
  // At 0.01 the vendor doesn't count as selling item 2, so it is missing from both the vendor's
  // lines and the count of the whole stock.
  await addRows('cItemVendor', [{ cItemId: 2, cAccountId: 2001, vendorCode: 'V2', price: 0.01, active: 1 }])
})
afterEach(async () => {
  setEdition(1)
  await forgetSettings()
})

describe('lines of a new document', () => {
  it('come from the customer\'s template without quantities', async () => {
    // Item 2 goes in first, yet the lines follow the items' own order, and their temporary ids
    // count down from -1 in it. The inactive row brings nothing, and the empty price of the last
    // one falls back to the list price, 2.
    await addRows('cCustomerTemplate', [
      { cAccountId: 2000, cItemId: 2, CurrentPrice: 8.456, QtyH1: 4, HistDate1: '2026-01-05T00:00:00', cUnitTypeId: 1, active: 1 },
      { cAccountId: 2000, cItemId: 1, CurrentPrice: 9, cUnitTypeId: 2, active: 1 },
      { cAccountId: 2000, cItemId: 3, CurrentPrice: 9, cUnitTypeId: 2, active: 0 },
      { cAccountId: 2000, cItemId: 3, CurrentPrice: '', active: 1 },
    ])
    // The price keeps its third decimal, dates lose their time, and a missing date becomes an
    // empty text.
    expect(await load({ from: 'template', cAccountId: 2000 })).toMatchObject([
      { cItemXrefId: -1, itemlinenumber: 1, cItemId: 1, qty: 0, price: 9, cUnitTypeId: 2, H1: '', H2: '' },
      { cItemXrefId: -2, itemlinenumber: 2, cItemId: 2, qty: 0, price: 8.456, origPrice: 8.456, qty1: 4, H1: '2026-01-05', total: 0 },
      { cItemXrefId: -3, itemlinenumber: 3, cItemId: 3, qty: 0, price: 2, cUnitTypeId: 1, total: 0 },
    ])
  })

  // Counts start from the stock of 100 and keep it in `misc`, while the other sources start from
  // 0. A warehouse sets no condition on vendors, so item 2 is counted there.
  it.each<[string, LineSource, unknown[]]>([
    ['everything that vendors sell, to be counted', { from: 'stock' }, [[1, 'P1', 100, 10, 100]]],
    ['the stock of a warehouse', { from: 'warehouse', cWarehouseId: 1 }, [[1, 'P1', 100, 10, 100], [2, 'P2', 100, 10, 100]]],
    ['listed items', { from: 'items', items: [2, 3] }, [[2, 'P2', 0, 10, '']]],
    ['what a vendor sells', { from: 'vendor', cAccountId: 2001 }, [[1, 'P1', 0, 7, '']]],
  ])('come from %s', async (_, source, lines) => expect(await found(source)).toEqual(lines))

  it('hold an item once that a vendor knows under two codes, and none that the vendor has given up', async () => {
    await database.setData('DELETE FROM cItemVendor')
    // Rank 1 stands between the others, so taking the first or the last row would give 8 or 9
    // instead of 7. The inactive row of rank 0 would win if it weren't filtered out before
    // grouping.
    await addRows('cItemVendor', [[1, 8, 2, 1], [1, 7, 1, 1], [1, 9, 3, 1], [1, 6, 0, 0], [2, 5, 1, 0]].map(
      ([cItemId, price, rank, active]) => ({ cItemId, cAccountId: 2001, price, rank, active })))
    expect(await found({ from: 'vendor', cAccountId: 2001 })).toEqual([[1, 'P1', 0, 7, '']])
  })

  /** What is found otherwise than expected moves the stock. */
  it.each([[-3, 0, -3], [105 + 5 / 6, 105.8333, 105.8333]])('start a count of a stock of %f at %f', async (stock, qty, expected) => {
    // A stock of -3 is counted from 0 while `misc` keeps -3. 105 + 5 / 6 is rounded to 105.8333 in
    // both, so an untouched line shows no difference.
    await database.setData('UPDATE cItem SET inStock = ?', [stock])
    expect(await found({ from: 'stock' })).toEqual([[1, 'P1', qty, 10, expected]])
  })
})

it.each<[string, LineSource]>([
  ['a template', { from: 'template', cAccountId: 2000 }], ['a vendor', { from: 'vendor', cAccountId: 2001 }],
])('lines of %s bear the deposit that a typed product has', async (_, source) => {
  // Neither the template nor the vendor row holds a deposit; both queries have to take it from the
  // item.
  await database.setData('UPDATE cItem SET miscAmount = 0.5')
  await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, CurrentPrice: 9, cUnitTypeId: 1, active: 1 }])
  expect(await load(source)).toMatchObject([{ cItemId: 1, miscAmount: 0.5 }])
})

describe('lines from a store visit', () => {
  beforeEach(async () => {
    await addRows('cActivityResult', [{ cActivityResultId: 1, cAccountStartEndTimeId: 7, cActivityId: 5, cActivityTypeId: 3, miscId: 4 }])
    // The first detail is a scan of item 1. The second belongs to a rack: its 31 is the id of a
    // place below, as the result's `miscId` 4 is that of the rack's link to activity 5.
    await addRows('cActivityResultDetail', [
      { cActivityResultId: 1, cItemId: 1, resultValue: 1, miscValue: 5 },
      { cActivityResultId: 1, cActivityDetailId: 31, cItemId: 2, resultValue: 0, miscValue: 0 },
    ])
    await addRows('cActivityRackXref', [{ cActivityRackXrefId: 4, cActivityId: 5, cItemRetailRackLocationXrefId: 6, cAccountId: 2000, active: 1 }])
    await addRows('cItemRetailRackLocationXref', [{ cItemRetailRackLocationXrefId: 6, cItemRetailRackId: 10 }])
    await addRows('cItemRetailRackLocationItemXref', [
      { cItemRetailRackLocationItemXrefId: 31, cItemRetailRackLocationXrefId: 6, cItemId: 2, chainCode: 'C2', deptCode: 'D', price: 3, row: 1, col: 2, active: 1 }])
    await addRows('cItemChainCode', [{ cAccountId: 1900, cItemId: 1, code: 'C1', vendorName: 'Vendor', price: 4, active: 1 }])
  })
  const suggestion: LineSource = { from: 'suggestion', visit: 7, chain: 1900 }

  it('have the counted quantity, for the items that the scanned one is sold as', async () => {
    // Item 1 was scanned, but the line is for its child, item 3, at that item's list price of 2.
    // The quantity is the scan's `miscValue`, 5.
    expect(await found({ from: 'visit', visit: 7, OrderTypeId: 2 })).toEqual([[3, 'S1', 5, 2, '']])
  })
  // The visit counted 5, so invoices of 3 and 1 leave 1, and 18 single pieces leave a whole 3.
  // Returns and other types of document take nothing off.
  it.each<[string, needed: number | undefined, lines: object[], document?: object]>([
    ['all of it', undefined, [{ qty: 5 }]],
    ['a part of it', 2, [{ qty: 3 }]],
    ['a part in two invoices', 1, [{ qty: 3 }, { qty: 1 }]],
    ['single pieces, which the next one brings no case for', 3, [{ cItemId: 1, qty: 18, cUnitTypeId: 2 }]],
    ['what comes back', 5, [{ qty: -2, ItemStatusId: 9 }]],
    ['it in another kind of document', 5, [{ qty: 5 }], { OrderTypeId: 1 }],
  ])('leave out what the visit\'s invoices have: %s', async (_, needed, taken, document) => {
    // Document and line share an index, so each line gets a document of its own. What a case gives
    // is spread last and replaces the defaults.
    await addRows('OrderReq', taken.map((_line, index) =>
      ({ OrderReqId: 8 + index, OrderTypeId: 2, accountStartEndTimeId: 7, void: 0, ...document })))
    await addRows('ItemXref', taken.map((line, index) =>
      ({ ItemXrefId: 1 + index, OrderReqId: 8 + index, cItemId: 3, cUnitTypeId: 1, ItemStatusId: 1, ...line })))
    expect((await load({ from: 'visit', visit: 7, OrderTypeId: 2 })).map(({ qty }) => qty)).toEqual(needed ? [needed] : [])
  })
  it('have a rack\'s places and what lacks there', async () => {
    await addRows('cCustomerTemplate', [
      { cAccountId: 2000, cItemId: 2, QtyH1: 1956, QtyH2: 8, HistDate1: '2026-01-05T00:00:00', HistDate2: '2025-12-01', LastPrice: 2, active: 1 }])
    expect(await load({ from: 'racks', visit: 7, cAccountId: 2000 })).toMatchObject([{
      cItemId: 2, code: 'C2', qty: 0, price: 3, itemlinenumber: 13, deptCode: 'D',
      qty1: 1956, qty2: 8, H1: '2026-01-05', H2: '2025-12-01', lastprice: 2,
    }])
  })
  it('have a product once that lacks at one of its two places, at its list price where the grid has none', async () => {
    // This place has neither a price nor a chain code, so its line falls back to the item's list
    // price of 10 and its code P2.
    await addRows('cItemRetailRackLocationItemXref', [
      { cItemRetailRackLocationItemXrefId: 32, cItemRetailRackLocationXrefId: 6, cItemId: 2, deptCode: 'E', price: 0, row: 1, col: 3, active: 1 }])
    await addRows('cActivityResultDetail', [{ cActivityResultId: 1, cActivityDetailId: 32, cItemId: 2, resultValue: 1, miscValue: 1 }])
    expect(await found({ from: 'racks', visit: 7, cAccountId: 2000 })).toEqual([[2, 'C2', 0, 3, 10], [2, 'P2', 1, 10, 10]])
    // The scanned item has no department and is dropped here. The missing piece stays with place E
    // and isn't repeated at D.
    expect((await load(suggestion)).flatMap(({ deptCode, qty }) => (deptCode ? [[deptCode, qty]] : []))).toEqual([['D', 0], ['E', 1]])
  })
  it('suggest what lacks, from racks and scans', async () => {
    // A suggestion asks for 1 of the scanned item, not the 5 of `miscValue`, and takes the rack's
    // item at its list price of 10 instead of the place's 3.
    expect(await found(suggestion)).toEqual([[3, 'C1', 1, 2, 'Vendor'], [2, 'C2', 0, 10, 1]])
    expect((await load(suggestion)).map(({ deptCode, H1 }) => [deptCode, H1])).toEqual([['', ''], ['D', '']])
    // What another activity means by the number is no rack.
    await database.setData('UPDATE cActivityResult SET cActivityId = 9')
    // With activity 9 the result no longer matches the rack's link, which names activity 5, so
    // only the scan is left.
    expect(await found(suggestion)).toEqual([[3, 'C1', 1, 2, 'Vendor']])
    await database.setData("UPDATE cItemChainCode SET code = '', vendorName = NULL")
    expect(await found(suggestion), 'neither the chain nor a vendor has a code for it').toEqual([[3, 'S1', 1, 2, 'N/A']])
  })
  it('suggest at the price of the chain or the best vendor, as the company works, what two scans miss once', async () => {
    await addRows('cActivityResult', [{ cActivityResultId: 2, cAccountStartEndTimeId: 7, cActivityId: 6, cActivityTypeId: 3 }])
    // A second scan of item 1 in the same visit: the suggestion still has one line for it, with
    // quantity 1.
    await addRows('cActivityResultDetail', [{ cActivityResultId: 2, cItemId: 1, resultValue: 1, miscValue: 2 }])
    expect((await found(suggestion))[0]).toEqual([3, 'C1', 1, 2, 'Vendor'])
    expect(await found(suggestion)).toHaveLength(2)
    await set({ cAccountId: '1187' })
    // Under this setting the scanned item itself is suggested at the chain's price of 4, and the
    // rack's line is gone.
    expect(await found(suggestion)).toEqual([[1, 'C1', 1, 4, 'Vendor']])
    setEdition(5)
    // Item 1 now has its vendor's code and price, 7. Item 2, known to the vendor only at 0.01,
    // keeps its own code and list price.
    expect(await found(suggestion)).toEqual([[1, 'V1', 1, 7, ''], [2, 'P2', 1, 10, 1]])
    expect(await found({ ...suggestion, items: [2] })).toEqual([[2, 'P2', 1, 10, 1]])
  })
})
