/*
 * Sends product searches and look-ups through handleRequest to a database in memory, and checks
 * which products come back, in what order, at which price and with what stock. Before each test
 * the database is set up anew and the settings are cleared, so a test adds just the rows and
 * settings that it needs. Edition, clock and time zone belong to the whole process and are put
 * back after each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { config } from '../../config'
import { createDatabase } from '../../database/createDatabase'
import { inHand } from '../../database/models'
import { clearSettings, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { setEdition } from '../../framework/environment'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import type { SqlValue } from '../../framework/sql'
import './productData'
import type { ProductSearch } from './productRequest'
import { productFilter, searchBy } from './searchCodes'

const [ZOR, QEL, YUT, KUD] = [1, 2, 4, 7]
const [CREDIT, E_ORDER, RMA, TRANSFER] = [4, 5, 6, 9]
const [CUSTOMER, VENDOR, CHAIN] = [2000, 3000, 4000]

const item = (id: number, name: string, more: Record<string, SqlValue> = {}): Record<string, SqlValue> => ({
  cItemId: id, name, code: `C${id}`, cItemGroupId: 1, packSize: 12, listPrice: 10, inStock: 5, parentId: 0, active: 1, inventory: 1, ...more,
})
const search = (more: Partial<ProductSearch> = {}) => handleRequest('searchProducts', { filterBy: searchBy.all, filterValue: '', ...more })
/**
 * Keeps the order of the answer, so each list of ids below checks the sorting as well.
 */
const found = async (more: Partial<ProductSearch>) => (await search(more)).records.map(({ cItemId }) => cItemId)
const set = async (settings: Record<string, string>): Promise<void> => {
  for (const [key, value] of Object.entries(settings)) await SaveSetting(key, value)
}

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  clearSettings()
  await SaveSetting('ShowInventory', 'true')
  await addRows('cItemGroup', [{ cItemGroupId: 1, name: 'Drinks', active: 1 }, { cItemGroupId: 2, name: 'Food', active: 1 }])
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.useRealTimers()
  setEdition(ZOR)
})

describe('a product search', () => {
  beforeEach(() => addRows('cItemSpecial', [{ cItemSpecialId: 1, cItemId: 1, active: 1, startDate: '2000-01-01', endDate: '2999-12-31' }]))
  // Products 5, 6 and 7 are left out of an ordinary search: one is inactive, one is a price level,
  // one names a group without a row. Of the rest, Bread, Oat and Red have no `sortId` and come by
  // name, before Ale with its 1.
  beforeEach(() => addRows('cItem', [
    item(1, 'Red Table Wine', { upcCode: '761', imageName: 'wine.jpg', cItemRatingId: 3, cItemMisc1Id: 7 }),
    item(2, 'Oat a b c d biscuits', { code: 'c10', cItemGroupId: 2, inStock: 100, isNew: 1 }),
    item(3, 'Bread', { code: 'C10', inStock: 0, imageName: '', cItemMisc1Id: 7 }),
    item(4, 'Ale', { sortId: 1, inStock: 50, parentId: 1 }),
    item(5, 'Gone', { active: 0 }),
    item(6, 'Level', { isPriceLevel: 1 }),
    item(7, 'Without a group', { cItemGroupId: 9 }),
  ]))

  // Three blanks of a search may stand for other words, a fourth only for itself: 'oat a b c
  // biscuits' would need 'c biscuits' in the name, which has 'c d biscuits'. The values in the
  // last case lie 4,000,000 and 1,000,000 below the 3 and the 7 that product 1 has in
  // `cItemRatingId` and `cItemMisc1Id`; product 3 has only the 7 and stays out.
  it.each<[string, Partial<ProductSearch>, number[]]>([
    ['everything, what has no place of its own first', {}, [3, 2, 1, 4]],
    ['words with others between them', { filterValue: 'red wine' }, [1]],
    ['a code or a name', { filterValue: 'c1' }, [3, 2, 1]],
    ['a fourth blank as it stands', { filterValue: 'oat a b c d' }, [2]],
    ['nothing behind a fourth blank that stands for more', { filterValue: 'oat a b c biscuits' }, []],
    ['a group', { filterBy: searchBy.category, filterValue: '2' }, [2]],
    ['what a code begins with', { filterBy: searchBy.code, filterValue: 'c1' }, [3, 2, 1]],
    ['a whole code in either case', { filterBy: searchBy.code, filterValue: 'c10', isExactCode: true }, [3, 2]],
    ['a name only', { filterBy: searchBy.name, filterValue: 'c10' }, []],
    ['a barcode', { filterBy: searchBy.upc, filterValue: '761' }, [1]],
    ['in stock', { prodFilter: productFilter.inStock }, [2, 1, 4]],
    ['50 or more', { prodFilter: productFilter.over50 }, [2, 4]],
    ['out of stock', { prodFilter: productFilter.outOfStock }, [3]],
    ['with a photo', { prodFilter: productFilter.withPhoto }, [1]],
    ['on sale', { prodFilter: productFilter.onSale }, [1]],
    ['new', { prodFilter: productFilter.isNew }, [2]],
    ['inactive', { prodFilter: productFilter.inactive }, [5]],
    ['what has both of two attributes', { prodFilter: productFilter.custom, customPrFilter: [
      { table: 'cCustomFieldOption', Id: '-4', value: 3 - 4_000_000 }, { table: 'cCustomFieldOption', Id: '-1', value: 7 - 1_000_000 },
    ] }, [1]],
  ])('finds %s', async (_, params, ids) => expect(await found(params)).toEqual(ids))

  it('applies all fields of a custom filter together, and tells their values', async () => {
    await addRows('cCustomField', [{ cCustomFieldId: 5, cTableId: 3, name: 'Shelf', active: 1 }])
    await addRows('cCustomFieldValue', [1, 2].map((pkId) => ({ cCustomFieldValueId: pkId, cCustomFieldId: 5, pkId, value: 'Top' })))
    // Products 1 and 2 both have Top, but the link of 2 to option value 8 is inactive, so the two
    // filters together leave 1.
    await addRows('cCustomFieldOptionValueXref', [[1, 1], [2, 0]].map(([pkId, active]) =>
      ({ cCustomFieldOptionValueXrefId: pkId, cCustomFieldOptionValueId: 8, pkId, active })))
    await addRows('cItemRating', [{ cItemRatingId: 3, name: 'Bestseller' }])
    const { records } = await search({ prodFilter: productFilter.custom, customPrFilter: [
      { table: 'cCustomField', Id: '5', value: 'Top' }, { table: 'cCustomFieldOption', Id: '4', value: '8' },
    ] })
    expect(records.map(({ cItemId, custom }) => [cItemId, custom?.map(({ name, value }) => `${name}: ${value}`)]))
      .toEqual([[1, ['Rating: Bestseller', 'Shelf: Top']]])
  })

  it('is ordered as the company wishes, by known columns only', async () => {
    await set({ OrderPrintSortField: 'itemGroup, 1; DROP TABLE cItem, code' })
    // The piece between the commas that is no known column is passed over. What remains sorts
    // Drinks by code, C1 before C10, then Food; Ale is in Drinks too, but its `sortId` still puts
    // it last.
    expect(await found({})).toEqual([1, 3, 2, 4])
  })

  it('a credit also lists inactive products when the company takes those back', async () => {
    await set({ CreditAllowOnInactive: 'true' })
    // For a credit the inactive filter doesn't narrow the list: product 5 joins the ordinary ones,
    // in its place by name.
    expect(await found({ OrderTypeId: CREDIT, prodFilter: productFilter.inactive })).toEqual([3, 5, 2, 1, 4])
    // As a setting, `cAccountId` is the company itself; in a search it is whose prices apply. This
    // company searches credits like orders, so product 5 is gone again although
    // CreditAllowOnInactive is still on.
    await set({ cAccountId: config.accounts.creditSearchAsOrder[0] })
    expect(await found({ OrderTypeId: CREDIT })).toEqual([3, 2, 1, 4])
    await set({ cAccountId: config.accounts.creditParentItemsOnly[0] })
    expect(await found({ OrderTypeId: CREDIT })).toEqual([3, 5, 2, 1])
  })
})

it.each([[100, '1 of 1'], [101, '1 of 2'], [200, '1 of 2']])('%i products fill pages of 100: %s', async (count, title) => {
  await set({ pagerSize: '100' })
  await addRows('cItem', Array.from({ length: count }, (_, index) => item(index + 1, 'Ale')))
  // A category isn't typed text, so pageSizeOf gives the full 100. A page that is exactly full
  // opens no further one: 100 products make one page, 101 make two.
  expect(await search({ filterBy: searchBy.category, filterValue: 1 })).toMatchObject({ title, count, records: { length: 100 } })
  expect((await search({ filterBy: searchBy.name, filterValue: 'al' })).records).toHaveLength(50)
  // Page 1 is the second, counted from 0. The given total is taken over without counting, so even
  // 100 products say '2 of 2', and `count` is then what this page holds: 0, 1 or 100.
  expect(await search({ itemCurrPage: 1, itemTotalPages: 2 })).toMatchObject({ title: '2 of 2', count: count - 100 })
})

describe('the price', () => {
  const always = { startDate: '2000-01-01', endDate: '2999-12-31' }
  // Each source of a price has its own number, so the result tells which one won: list 10,
  // customer 5, group 4, return 1, chain 6, vendor 2.
  beforeEach(async () => {
    await addRows('cItem', [item(1, 'Ale')])
    await addRows('cAccount', [
      { cAccountId: CUSTOMER, parentId: CHAIN, active: 1 }, { cAccountId: VENDOR, active: 1 }, { cAccountId: 3001, active: 0 },
    ])
    await addRows('cRMAItem', [{ cAccountId: CUSTOMER, cItemId: 1, invoiceId: 7, price: 1, invoiceDate: '2026-05-01', active: 1 }])
    // Where a vendor's price applies, 2 has to win over the 0.01 beside it and over the 99 of
    // account 3001, which is inactive.
    await addRows('cItemVendor', [[VENDOR, 2], [VENDOR, 0.01], [3001, 99]].map(([cAccountId, price]) =>
      ({ cAccountId, price, cItemId: 1, active: 1 })))
    // The 0.5 would undercut the 5, but it has no end date and must not win.
    await addRows('cCustomerPrice', [
      { cAccountId: CUSTOMER, cItemId: 1, newPrice: 5, ...always }, { cAccountId: CUSTOMER, cItemId: 1, newPrice: 0.5, startDate: '2000-01-01' },
    ])
    await addRows('cCustomerGroupAccountXref', [{ cCustomerGroupId: 8, cAccountId: CUSTOMER }, { cCustomerGroupId: 8, cAccountId: 2001 }])
    await addRows('cCustomerGroupPrice', [{ cCustomerGroupId: 8, cItemId: 1, newPrice: 4, ...always }])
    await addRows('cItemChainCode', [{ cAccountId: CHAIN, cItemId: 1, price: 6, active: 1 }])
  })
  const special = { AutoApplySpecials: 'true' }
  const tulk = { cAccountId: config.accounts.tulk[0] }
  const noVendors = { cAccountId: config.accounts.skipVendorPricing[0] }

  // CUSTOMER in warehouse 1 gets the vendor's 2, but the same search for a transfer gets the
  // list's 10, because readRequest sets the warehouse to 0 for transfers and returns.
  it.each<[string, number, Record<string, string>, Partial<ProductSearch>, number | undefined]>([
    ['list', ZOR, special, {}, 10],
    ['list, specials not being applied', ZOR, {}, { cAccountId: CUSTOMER }, 10],
    ["customer's, though the group pays less", ZOR, special, { cAccountId: CUSTOMER }, 5],
    ["group's", ZOR, special, { cAccountId: 2001 }, 4],
    ['list, the house being no customer', ZOR, special, { cAccountId: 1001 }, 10],
    ['returned', ZOR, special, { cAccountId: CUSTOMER, OrderTypeId: RMA, itemInvFlt: 3 }, 1],
    ["vendor's of a purchase", QEL, special, { cAccountId: VENDOR, itemInvFlt: -1 }, 2],
    ['none, this vendor not selling it', QEL, special, { cAccountId: CUSTOMER, itemInvFlt: -1 }, undefined],
    ["best vendor's, that is still one", QEL, {}, { cAccountId: CUSTOMER, itemInvFlt: 1 }, 2],
    ['list, vendors\' prices never coming to deliverers', KUD, {}, { cAccountId: CUSTOMER, itemInvFlt: 2 }, 10],
    ['list, no stock being kept', QEL, { KeepInventory: '' }, { cAccountId: CUSTOMER, itemInvFlt: 2 }, 10],
    ["customer's and not the vendor's", QEL, special, { cAccountId: CUSTOMER, itemInvFlt: 1 }, 5],
    ['list, vendors not counting for this company', QEL, noVendors, { cAccountId: CUSTOMER, itemInvFlt: 1 }, 10],
    ["vendor's for the house in a further warehouse", QEL, {}, { cAccountId: 1001, itemInvFlt: 2 }, 2],
    ['list for the house in the main warehouse', QEL, {}, { cAccountId: 1001, itemInvFlt: 1 }, 10],
    ['list in a count', YUT, {}, { cAccountId: CUSTOMER, itemInvFlt: -2 }, 10],
    ['list in a transfer', QEL, {}, { cAccountId: CUSTOMER, itemInvFlt: 1, OrderTypeId: TRANSFER }, 10],
    ["chosen vendor's", ZOR, {}, { cAccountId: 1001, OrderTypeId: E_ORDER, selectedDistId: VENDOR }, 2],
    ["chain's", QEL, { ...special, ...tulk }, { cAccountId: CUSTOMER, OrderTypeId: CREDIT }, 6],
    ['list, the chain having none', QEL, { ...special, ...tulk }, { cAccountId: 2001, OrderTypeId: CREDIT }, 10],
  ])('is the %s', async (_, edition, settings, params, price) => {
    setEdition(edition)
    await set({ KeepInventory: 'true', ...settings })
    await addRows('cInventoryItem', [1, 2].map((cWarehouseId) => ({ cInventoryItemId: cWarehouseId, cItemId: 1, cWarehouseId })))
    // Emptied so that a price left by an earlier case can't stand in for this one, above all where
    // undefined is expected.
    inHand.selectedItem = {}
    const product = await handleRequest('getItemByCode', { filterBy: searchBy.code, filterValue: 'c1', isExactCode: true, ...params })
    expect(product?.price).toBe(price)
    expect(inHand.selectedItem.price).toBe(price)
  })

  it('only groups with prices list products, when the company says so', async () => {
    await set({ ShowCustomerGroupItemsOnly: 'true' })
    await addRows('cItem', [item(2, 'Beer')])
    expect(await found({ cAccountId: CUSTOMER })).toEqual([1])
    expect(await found({})).toEqual([1, 2])
  })

  it('goes below the least price when it was agreed so', async () => {
    await set(special)
    await addRows('cItem', [item(2, 'Beer', { minPrice: 9 })])
    await addRows('cCustomerPrice', [{ cAccountId: CUSTOMER, cItemId: 2, newPrice: 8, ...always }])
    const { records } = await search({ cAccountId: CUSTOMER })
    // An agreed 8 below the least price of 9 brings that limit down to 8. A list tells prices as
    // text, while the look-ups above give numbers.
    expect(records.map(({ price, minPrice }) => [price, minPrice])).toEqual([['$5.00', null], ['$8.00', 8]])
  })
})

it('a return lists an item once for each invoice', async () => {
  await addRows('cItem', [item(1, 'Ale', { isPriceLevel: 1 }), item(2, 'Never bought')])
  // Invoice 8 has two lines for the item, at 4 and at 2, which come back as one record with the 4.
  // Product 1 is a price level, which an ordinary search leaves out, yet it can be returned.
  await addRows('cRMAItem', [[7, 3, '2026-05-01T00:00:00'], [8, 4, '2026-06-01T00:00:00'], [8, 2, '2026-06-01T00:00:00']]
    .map(([invoiceId, price, invoiceDate]) => ({ cAccountId: CUSTOMER, cItemId: 1, invoiceId, price, invoiceDate, active: 1 })))
  const { records, count } = await search({ cAccountId: CUSTOMER, OrderTypeId: RMA })
  expect(records.map(({ category, note, price }) => [category, note, price])).toEqual([
    ['INV#: 8, DATE: 2026-06-01', 8, '$4.00'], ['INV#: 7, DATE: 2026-05-01', 7, '$3.00'],
  ])
  expect(count).toBe(2)
})

it('a warehouse lists what its ledger knows, at its running stock', async () => {
  await set({ KeepInventory: 'true' })
  await addRows('cItem', [item(1, 'Case'), item(2, 'Bottle', { parentId: 1 }), item(3, 'Elsewhere'), item(4, 'Unknown')])
  const entry = (cInventoryItemId: number, cItemId: number, cWarehouseId: number, cInventoryItemDate: string, runningQty: number) =>
    ({ cInventoryItemId, cItemId, cWarehouseId, cInventoryItemDate, runningQty })
  // Of the movements up to now the latest counts. Two share a time, and there -2 goes before -1,
  // so the Case has 30; the 99 lies in the future.
  await addRows('cInventoryItem', [
    entry(9, 1, 1, '2026-01-01T10:00:00', 50), entry(-1, 1, 1, '2026-01-02T10:00:00', 40), entry(-2, 1, 1, '2026-01-02T10:00:00', 30),
    entry(10, 1, 1, '2999-01-01T10:00:00', 99), entry(11, 3, 2, '2026-01-01T10:00:00', 7),
  ])
  const stock = async (itemInvFlt?: number) => (await search({ itemInvFlt })).records.map(({ name, inStock }) => [name, inStock])
  // No warehouse is given, so readRequest takes the usual one. The Bottle has no movements and is
  // reckoned from its parent: 30 in packs of 12 are 2 with 6 left over. Unknown has no movements
  // either, nor a parent, and is missing.
  expect(await stock()).toEqual([['Bottle', '2[6U]'], ['Case', 30]])
  expect(await stock(2)).toEqual([['Elsewhere', 7]])
  // A transfer has warehouse 0, so stock comes from `inStock` instead of the movements. Only the
  // Case gets some, and the filter must let the Bottle through by the 30 of its parent.
  await database.setData('UPDATE cItem SET inStock = iif(cItemId = 1, 30, 0)')
  const moved = await search({ OrderTypeId: TRANSFER, prodFilter: productFilter.inStock })
  expect(moved.records.map(({ name, inStock }) => [name, inStock])).toEqual([['Bottle', '2[6U]'], ['Case', 30]])
})

it('a van has what was loaded just before it drove into an earlier time zone', async () => {
  vi.stubEnv('TZ', 'America/Chicago')
  vi.useFakeTimers({ now: new Date('2026-01-05T07:10:00-06:00'), toFake: ['Date'] })
  await set({ KeepInventory: 'true' })
  await addRows('cItem', [item(1, 'Ale')])
  // Compared as instants, 07:40 at -05:00 is 06:40 here and half an hour past, though its clock
  // time looks later than 07:10. The 07:20 at -06:00 is ten minutes ahead, so its 99 doesn't count
  // yet.
  await addRows('cInventoryItem', [['07:40:00-05:00', 60], ['07:20:00-06:00', 99]].map(([time, runningQty], index) =>
    ({ cInventoryItemId: index + 1, cItemId: 1, cWarehouseId: 1, cInventoryItemDate: `2026-01-05T${time}`, runningQty })))
  expect((await search({})).records.map(({ inStock }) => inStock)).toEqual([60])
})

it.each([
  ['the order edition that keeps stock', ZOR, 'true', [[1, 2, 3, 4, 5], [1, 3, 4], [1, 3], [6, 7]]],
  ['the order edition that keeps none', ZOR, '', [[1, 3, 5], [1, 3], [1, 3], [2, 4, 6, 7]]],
  ['another edition', QEL, 'true', [[1, 3, 5], [1, 3], [1, 3], [2, 4, 6, 7]]],
])('a stock filter counts packs by what their parent holds only in %s', async (_, edition, KeepInventory, expected) => {
  setEdition(edition)
  await set({ KeepInventory })
  const pack = { inStock: 0, packSize: 12 }
  // D is a pack of A: 600 / 12 = 50 reaches the 50 but not the 100. B gets half a pack from E, 6 /
  // 12, which still counts as in stock. Where packs go by their own `inStock` of 0, B, D and G are
  // all out of stock.
  await addRows('cItem', [
    item(1, 'A', { inStock: 600 }), item(2, 'B', { ...pack, parentId: 5 }), item(3, 'C', { inStock: 1200 }), item(4, 'D', { ...pack, parentId: 1 }),
    item(5, 'E', { inStock: 6 }), item(6, 'F', { inStock: 0 }), item(7, 'G', { ...pack, parentId: 6 }),
  ])
  await addRows('cInventoryItem', [1, 3, 5, 6].map((cItemId) => ({ cInventoryItemId: cItemId, cItemId, cWarehouseId: 1 })))
  const { inStock, over50, over100, outOfStock } = productFilter
  expect(await Promise.all([inStock, over50, over100, outOfStock].map((prodFilter) => found({ prodFilter })))).toEqual(expected)
})

it('a look-up without a find leaves the current product alone', async () => {
  await addRows('cItem', [item(1, 'Ale'), item(2, 'Gone', { active: 0 })])
  await handleRequest('getProductById', { cItemId: 1 })
  expect(inHand.selectedItem).toMatchObject({ cItemId: 1, name: 'Ale', price: 10, category: 'Drinks' })
  expect(await handleRequest('getProductById', { cItemId: 2 })).toBeUndefined()
  expect(await handleRequest('getItemByCode', { filterBy: searchBy.upc, filterValue: '0' })).toBeUndefined()
  // An inactive product and an unknown barcode both came back empty, and neither may clear what
  // the first look-up put there.
  expect(inHand.selectedItem.cItemId).toBe(1)
})

it.each([
  ['036000291452', [1]],
  ['0036000291452', [1]],
  ['0614141000036', [2]],
  ['614141000036', [2]],
  // Both are a company's own.
  ['0200000000004', [3]],
  ['200000000004', [4]],
  // Whoever stores it anew in another form may keep the old product.
  ['012345678905', [6]],
])('the American barcode %s finds its product, with or without a 0 before it', async (filterValue, ids) => {
  // Product 5 holds the last case's barcode exactly as typed but is inactive; 6 holds it with a 0
  // before it and has to be found. Products 3 and 4 differ by just that 0 and must stay apart.
  const codes = ['036000291452', '0614141000036', '0200000000004', '200000000004', '012345678905', '0012345678905']
  await addRows('cItem', codes.map((upcCode, index) => item(index + 1, `Product ${index}`, { upcCode, active: Number(index !== 4) })))
  expect(await found({ filterBy: searchBy.upc, filterValue })).toEqual(ids)
  // A distributor's packs are found by the barcode of their product.
  await addRows('cItem', ids.map((parentId) => item(9, 'Pack', { parentId })))
  await addRows('cItemVendor', [{ cItemVendorId: 1, cItemId: 9, cAccountId: VENDOR, active: 1 }])
  // The pack has no barcode of its own and is reached through `parentId`. The product itself isn't
  // among what this vendor sells, so 9 comes alone.
  expect(await found({ filterBy: searchBy.upc, filterValue, OrderTypeId: E_ORDER, selectedDistId: VENDOR })).toEqual([9])
})
