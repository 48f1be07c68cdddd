/*
 * Runs the inventory control commands on a database in memory and compares stock, funds and deals
 * with figures worked out by hand. Importing `inventoryControlData` registers the commands that
 * `handleRequest` then finds by name. Each test adds documents, their lines and ledger entries
 * through the three builders, whose defaults describe an approved document that the funds don't
 * hold yet. Stock comes from the entries and money from the document lines, so a test may fill one
 * without the other.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { config } from '../../config'
import { createDatabase } from '../../database/createDatabase'
import { clearSettings, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import './inventoryControlData'
import { getActivityCreditsBCF } from './visitItemsData'

/**
 * These have to agree with the codes in `documentType` and `documentStatus`, since the queries
 * filter by those.
 */
const [INVOICE, CREDIT, PURCHASE] = [2, 4, 10]
const [OPEN, APPROVED] = [1, 2]
/**
 * Dates are compared as text: '2026-03-09T10:00:00' sorts before this one and counts, while
 * '2026-03-10T00:00:01' sorts after it and doesn't.
 */
const endDate = '2026-03-10'
/**
 * Gives entries rising ids, which separate those of the same time. It starts again at 0 before
 * each test.
 */
let key = 0

/** One entry of the ledger, and how it came about. */
const entry = (cItemId: number, source: number, quantity: number, more: object = {}) => ({
  cInventoryItemId: ++key, cItemId, cInventoryItemSourceId: source, cInventoryItemAdjustTypeId: source === 2 ? 10 : 12, pkId: 0,
  quantity, runningQty: quantity, cWarehouseId: 1, cInventoryItemDate: '2026-03-09T10:00:00+00:00', ...more,
})
/**
 * `isInFunds` is left out and so null, which makes the document pending. `more` comes last and
 * overrides any default.
 */
const document = (OrderReqId: number, OrderTypeId: number, more: object = {}) =>
  ({
    OrderReqId, OrderTypeId, OrderReqDate: '2026-03-09T10:00:00+00:00', insertDateTime: '2026-03-09T10:00:00+00:00', cStatusId: APPROVED,
    SyncFlag: 1, void: 0, accountStartEndTimeId: 7, ...more,
  })
/**
 * One case holds 12 pieces and costs 12, so a piece costs 1 unless `more` says otherwise.
 */
const line = (ItemXrefId: number, OrderReqId: number, cItemId: number, qty: number, more: object = {}) =>
  ({
    ItemXrefId, OrderReqId, cItemId, qty, ItemStatusId: 1, name: `Line ${cItemId}`, unitPrice: 12, discount: 0, packSize: 12, cUnitTypeId: 1,
    misc: '', ...more,
  })

beforeEach(async () => {
  await useMemoryDatabase()
  clearSettings()
  await createDatabase()
  await SaveSetting('ShowInventory', 'true')
  key = 0
  await addRows('cItemGroup', [{ cItemGroupId: 1, name: 'Drinks' }])
  // The list price of 5 values the stock in most tests, because it stands in when no purchase
  // price is known.
  await addRows('cItem', ['Ale', 'Beer', 'Cider'].map((name, index) =>
    ({ cItemId: index + 1, name, code: name, cItemGroupId: 1, packSize: 12, listPrice: 5, parentId: 0 })))
})
// Puts the real clock and time zone back, which one of the tests replaces.
afterEach(() => {
  vi.unstubAllEnvs()
  vi.useRealTimers()
  clearSettings()
})

it('tells how stock came about, and what it is worth', async () => {
  // Only documents 1 and 2 count towards the funds: 3 is in them already, 4 waits for approval, 5
  // is void and 6 was saved after the end date.
  await addRows('OrderReq', [
    document(1, PURCHASE), document(2, INVOICE, { discountAmount: 3 }), document(3, INVOICE, { SyncFlag: 0, OrderId: 99, isInFunds: 1 }),
    document(4, INVOICE, { cStatusId: OPEN }), document(5, INVOICE, { void: 1 }), document(6, INVOICE, { insertDateTime: '2026-03-10T00:00:01+00:00' }),
  ])
  // 48 pieces are 4 cases: 4 × 8 = 32, less a discount of 4 × 1, leaves 28.
  const sold = line(11, 2, 1, 48, { cUnitTypeId: 2, unitPrice: 8, discount: 1 })
  await addRows('ItemXref', [line(10, 1, 1, 10, { unitPrice: 6 }), sold, line(12, 3, 1, 1), line(13, 2, 2, 6, { ItemStatusId: 9 })])
  // Damaged goods that come back are no stock, but their money is gone.
  await addRows('ItemXref', [line(14, 2, 3, -1, { ItemStatusId: 4 }), ...[4, 5, 6].map((other) => line(10 + 10 * other, other, 3, 1))])
  // Ale: 10 bought less 4 and 1 sold leaves 5. Beer: 20 at the start less half a case exchanged
  // leaves 19.5; its transfer with the opening key isn't counted a second time. Cider: 1.1 + 2.2 -
  // 3.3 - 2 leaves -2.
  await addRows('cInventoryItem', [
    entry(1, 1, 10, { pkId: 10 }), entry(1, 2, -4, { pkId: 11 }), entry(1, 2, -1, { pkId: 12 }),
    entry(3, 1, 1.1), entry(3, 1, 2.2), entry(3, 3, -3.3),
    // On the end date itself, and elsewhere.
    entry(1, 1, 100, { cInventoryItemDate: '2026-03-10T00:00:01+00:00' }), entry(1, 1, 100, { cWarehouseId: 2 }),
    entry(2, 0, 20, { pkId: 1 }), entry(2, 3, 20, { pkId: 1 }), entry(2, 2, -0.5, { pkId: 13, cInventoryItemAdjustTypeId: 11 }),
    entry(3, 3, -2),
  ])
  const control = await handleRequest('getInventoryControl', { endDate, cWarehouseId: 1 })
  // Ale is valued at its purchase price of 6, the others at the list price of 5. Cider's negative
  // stock lowers the total: 30 + 97.5 - 10 = 117.5.
  expect(control).toMatchObject({ totalSales: 28 - 12 - 3, totalPurchase: 60, inventoryValue: 5 * 6 + 19.5 * 5 - 2 * 5 })
  expect(control.items).toMatchObject([
    { name: 'Ale', startQty: 0, purchasedQty: 10, totalQty: 10, salesQty: 5, endingQty: 5, price: 6, purchaseAmount: '$6.00', totalAmount: '$30.00' },
    { name: 'Beer', startQty: 20, purchasedQty: '', exchangeQty: '[6U]', movedQty: 0, endingQty: '19[6U]', price: 5 },
    { name: 'Cider', purchasedQty: 3.3, totalQty: 3.3 },
  ])
})

it('adds of a count only what it found otherwise, and leaves out no entry of the device', async () => {
  const ofCount = { cInventoryItemAdjustTypeId: 1 }
  // The opening stock lies days before the count, so the count has something to differ from.
  const opening = (cItemId: number) => entry(cItemId, 0, 206, { pkId: 1, cInventoryItemDate: '2026-03-01' })
  const later = { cInventoryItemDate: '2026-03-09T11:00:00+00:00' }
  // The id of -1 keeps Ale's count from passing for an opening entry, although its `pkId` is 1.
  // Beer's last two entries share one time, so the later one has to win for the stock to be -4.
  await addRows('cInventoryItem', [
    opening(1), { ...entry(1, 3, 200, { ...ofCount, pkId: 1 }), cInventoryItemId: -1 },
    // Goods that the office has booked before that count, of which it then tells what was left.
    entry(1, 3, 5, { ...later, runningQty: 211 }), entry(1, 3, 0, { ...ofCount, ...later, runningQty: 200 }),
    // The office's own, followed by what went out.
    opening(2), entry(2, 3, 0, ofCount), entry(2, 3, -4, { runningQty: -4 }),
    // Nobody has told how much there was before.
    entry(3, 3, 7, ofCount),
  ])
  const { items, inventoryValue } = await handleRequest('getInventoryControl', { endDate, cWarehouseId: 1 })
  // Once an item was counted, the newest `runningQty` is its stock, and the movement is whatever
  // the rest doesn't explain: 200 - 206 = -6 for Ale, and -4 - 206 = -210 for Beer. The quantities
  // of the counts aren't added up.
  expect(items.map(({ name, movedQty, endingQty }) => [name, movedQty, endingQty])).toEqual([['Ale', -6, 200], ['Beer', -210, -4], ['Cider', 7, 7]])
  expect(inventoryValue).toBe((200 - 4 + 7) * 5)
})

it('shows stock below 0 where goods were sold that nobody had counted in, and more that came back than was sold', async () => {
  await addRows('cInventoryItem', [
    entry(1, 2, -2.5), entry(2, 0, -6, { pkId: 1 }), entry(2, 1, 10), entry(3, 2, 4),
  ])
  const { items } = await handleRequest('getInventoryControl', { endDate, cWarehouseId: 1 })
  // Ale sold 2.5 cases from nothing, worth -2.5 × 5. Beer climbs from -6 to 4 by a purchase of 10.
  // Cider's positive sale entry is a return, so its sales show as -4.
  expect(items.map(({ startQty, salesQty, endingQty, totalAmount }) => [startQty, salesQty, endingQty, totalAmount])).toEqual([
    [0, '2[6U]', '-2[6U]', '-$12.50'], [-6, 0, 4, '$20.00'], [0, -4, 4, '$20.00'],
  ])
})

it('begins with what was loaded just before a van drove into an earlier time zone', async () => {
  vi.stubEnv('TZ', 'America/Chicago')
  // The clock reads 07:10 in Chicago, which is 12:10 UTC, while the entry's 07:40 is 11:40 UTC.
  // Compared as text the entry would lie in the future, and the start would be 0. Only `Date` is
  // faked, so real timers keep running.
  vi.useFakeTimers({ now: new Date('2026-03-09T07:10:00-05:00'), toFake: ['Date'] })
  await addRows('cInventoryItem', [entry(1, 0, 60, { pkId: 1, cInventoryItemDate: '2026-03-09T07:40:00-04:00' })])
  const { items } = await handleRequest('getInventoryControl', { endDate, cWarehouseId: 1 })
  expect(items.map(({ startQty }) => startQty)).toEqual([60])
})

it('shows stock that was below 0 already when the period began, as its total counts it', async () => {
  // Beer has nothing but zeros and stays off the list. Ale's -4 is shown, in line with the -4 × 5
  // in the total.
  await addRows('cInventoryItem', [entry(1, 0, -4, { pkId: 1 }), entry(2, 0, 0, { pkId: 1 })])
  const { items, inventoryValue } = await handleRequest('getInventoryControl', { endDate, cWarehouseId: 1 })
  expect([items.map(({ name, endingQty }) => [name, endingQty]), inventoryValue]).toEqual([[['Ale', -4]], -20])
})

it('lists deals and exchanged pieces that the office is yet to pay for', async () => {
  await addRows('cItemSpecial', [
    { cItemSpecialId: 5, cItemId: 1, name: 'Spring', cCalculationTypeId: 6 }, { cItemSpecialId: 6, cItemId: 1, name: 'Other', cCalculationTypeId: 1 },
    { cItemSpecialId: 7, cItemId: 3, name: 'Winter', cCalculationTypeId: 6 },
  ])
  const sent = { SyncFlag: 0, OrderId: 99, isInFunds: 1 }
  // Document 2 was sent, but the funds don't hold it yet, so it still counts. Documents 3 and 4
  // have to stay out.
  await addRows('OrderReq', [document(1, INVOICE), document(2, INVOICE, { ...sent, isInFunds: null }), document(3, INVOICE, sent), document(4, INVOICE, { cStatusId: OPEN })])
  const deal = { misc: '5', discount: 1.5, isDiscountPicked: 1 }
  await addRows('ItemXref', [
    line(1, 1, 1, 2, deal), line(2, 2, 1, 4, { ...deal, cUnitTypeId: 2 }), line(3, 3, 1, 50, deal), line(4, 1, 1, 50, { ...deal, misc: '6' }),
    line(5, 1, 2, -6, { ItemStatusId: 9, cUnitTypeId: 2, unitPrice: 10 }),
    line(7, 4, 1, 50, deal), line(8, 1, 1, -6, { ...deal, ItemStatusId: 9 }),
    // Half a cent more than a dollar, which computers hold as a little less.
    line(6, 1, 3, 6, { ...deal, misc: '7', discount: 2.01, cUnitTypeId: 2 }),
  ])
  // Winter is 0.5 × 2.01 = 1.005, rounded up to 1.01. An exchanged piece costs 10 / 12 = 0.8333,
  // and 6 of them give 4.9998, shown as 5.00. The heading appears only because there are
  // exchanges.
  expect(await handleRequest('getInventoryControlDeals', { endDate })).toEqual({
    totalDeals: 4.51, totalExchange: 5,
    deals: [
      { name: 'Spring', totalQty: 2.3333, price: '$1.50', totalAmount: '$3.50' },
      { name: 'Winter', totalQty: 0.5, price: '$2.01', totalAmount: '$1.01' }, { name: 'EXCHANGE PRODUCT' },
      { name: 'Line 2', totalQty: 6, price: '$0.8333', totalAmount: '$5.00' },
    ],
  })
  // The documents are of 10 o'clock on that day, which sorts after the bare date, so nothing is
  // left and the heading goes too.
  expect(await handleRequest('getInventoryControlDeals', { endDate: '2026-03-09' })).toEqual({ deals: [], totalDeals: 0, totalExchange: 0 })
})

it.each<[string, settings: Record<string, string>, isDiscountPicked: number | null, isDeal: boolean]>([
  ['was typed', { ShowDiscountLevels: 'true' }, 0, false],
  ['was picked', {}, 1, true],
  ['nobody knows how it came about', {}, null, false],
  ['could only be picked', { ShowDiscountLevels: 'true' }, null, true],
  ['was picked as a percentage', { ShowDiscountLevels: 'true', cAccountId: config.orderAccounts.showDiscount5_50[0] }, 1, false],
])('a discount beside the number of a deal, of which %s', async (_, settings, isDiscountPicked, isDeal) => {
  // A null in `isDiscountPicked` is decided by `ShowDiscountLevels`, so the settings have to be in
  // place before the command runs.
  for (const [name, value] of Object.entries(settings)) await SaveSetting(name, value)
  await addRows('cItemSpecial', [{ cItemSpecialId: 30, cItemId: 1, name: 'Spring', cCalculationTypeId: 6 }])
  await addRows('OrderReq', [document(1, INVOICE)])
  await addRows('ItemXref', [line(1, 1, 1, 2, { misc: '30', discount: 2, isDiscountPicked })])
  // 2 cases at a discount of 2 make 4 where the line counts as a deal.
  expect(await handleRequest('getInventoryControlDeals', { endDate })).toMatchObject({ totalDeals: isDeal ? 4 : 0 })
})

it('reckons goods by weight as they are billed: stock, sales, deals and exchanges', async () => {
  await SaveSetting('MultiplyQtyByWeight', 'true')
  // A weight of 0 has to count as 1: Beer and Cider are billed by the case as before.
  await database.setData("UPDATE cItem SET unitWeight = iif(name = 'Ale', 1.5, 0)")
  await addRows('cItemSpecial', [{ cItemSpecialId: 5, cItemId: 1, name: 'Spring', cCalculationTypeId: 6 }])
  await addRows('OrderReq', [document(1, INVOICE)])
  await addRows('ItemXref', [
    line(1, 1, 1, 2, { misc: '5', discount: 2, isDiscountPicked: 1 }), line(2, 1, 2, 1), line(3, 1, 1, -6, { ItemStatusId: 9, cUnitTypeId: 2 }),
  ])
  await addRows('cInventoryItem', [
    entry(1, 0, 10, { pkId: 1 }), entry(2, 0, 10, { pkId: 1 }), entry(1, 2, -2, { pkId: 1 }), entry(2, 2, -1, { pkId: 2 }),
  ])
  // Sales: 2 cases of Ale at 12 less 2, times 1.5, are 30, and Beer adds 12. Stock: 8 cases of Ale
  // and 9 of Beer at the list price of 5, Ale again times 1.5, are 60 + 45.
  expect(await handleRequest('getInventoryControl', { endDate, cWarehouseId: 1 }))
    .toMatchObject({ totalSales: 2 * 1.5 * 10 + 12, inventoryValue: 8 * 5 * 1.5 + 9 * 5 })
  // The weight applies to exchanged pieces as well: 6 pieces at 12 / 12 = 1, times 1.5, are 9.
  expect(await handleRequest('getInventoryControlDeals', { endDate })).toMatchObject({ totalDeals: 2 * 1.5 * 2, totalExchange: 6 * 1.5 })
})

it('knows what a visit sold, and whether exchanged goods were credited', async () => {
  const credits = async () => (await getActivityCreditsBCF({ filterValue: '7' })).rows
  await addRows('OrderReq', [document(1, INVOICE), document(2, INVOICE, { void: 1 }), document(3, INVOICE, { accountStartEndTimeId: 8 })])
  await addRows('ItemXref', [line(1, 1, 1, 1.1), line(6, 1, 1, 2.2), line(2, 2, 1, 3), line(3, 3, 1, 3), line(4, 1, 1, 0)])
  // Without an exchanged line there is no row at all, whatever was sold.
  expect(await credits()).toEqual([])
  await addRows('ItemXref', [line(5, 1, 2, -6, { ItemStatusId: 9, cUnitTypeId: 2 })])
  expect(await credits()).toEqual([[1, 0]])
  // Even a void credit changes the second value from 0 to 1.
  await addRows('OrderReq', [document(4, CREDIT, { void: 1 })])
  expect(await credits()).toEqual([[1, 1]])
  const same = { parentId: 0, creditCount: 1 }
  // 1.1 + 2.2 has to come out as 3.3 without the remainder of binary fractions. The 6 pieces given
  // in exchange are -0.5 of a case in `qty`, but stay pieces in `qtyDisp`.
  expect(await handleRequest('getInvoiceActivityItems', { visit: 7, OrderTypeId: INVOICE })).toEqual([
    { ...same, cItemId: 1, qty: 3.3, qtyDisp: '3.3', cUnitTypeId: 1, ItemStatusId: 1 },
    { ...same, cItemId: 2, qty: -0.5, qtyDisp: '-6U', cUnitTypeId: 2, ItemStatusId: 9 },
  ])
})
