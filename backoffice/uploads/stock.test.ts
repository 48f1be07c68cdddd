/*
 * Puts documents into the device's tables, lets a sample office take them in, and reads from the
 * office's ledger how the stock has moved. `send` adds a header with one line and synchronises;
 * `fail` sets a fault and `fail('none')` lifts it, so that a later `run` brings the same document
 * again. `newest` reads the office's side, `seen` what has come down to the device. The counter
 * `id` is shared by the tests and names the document added last, so a number needed after the next
 * `send` has to be kept aside.
 */
import { expect, test } from 'vitest'
import { SaveSetting } from '../../src/database/settings'
import { database } from '../../src/framework/dataAccess'
import { stockMovement } from '../../src/features/documents/stockMovement'
import type { Line } from '../../src/features/documents/types'
import { getAllPOPending, getPOItemsToReceive } from '../../src/features/documentSearch/purchaseOrders'
import { addRows } from '../../src/testing/memoryDatabase'
import { useSampleOffice } from '../../src/testing/sampleOffice'
import { FIRST_VENDOR } from '../company/rows'

const { run, fail, stored, startDevice } = useSampleOffice()
const [MAIN, VAN, ITEM] = [1, 3, 2001]
/**
 * Documents share this time unless a test gives a modifyDateTime. A count then finds nothing
 * recorded after it, because `movedSince` takes only what is strictly later.
 */
const time = '2026-12-22T09:30:00+01:00'

/**
 * Gives [quantity, running stock] of the entry with the highest id, or undefined where the item
 * has no entry in that warehouse.
 */
const newest = (warehouse: number, item = ITEM) => stored(`SELECT quantity, runningQty FROM cInventoryItem
  WHERE cItemId = ${item} AND cWarehouseId = ${warehouse}
  ORDER BY cInventoryItemId DESC LIMIT 1`)[0]?.map(Number)
/**
 * `nextId` gives 1001 at the lowest, so this picks entries that the office has booked. Sorting by
 * warehouse keeps the result independent of the order of booking.
 */
const movedIn = 'SELECT cWarehouseId FROM cInventoryItem WHERE cInventoryItemId > 1000 ORDER BY 1'
const seen = async () => (await database.getData(movedIn)).rows.flat()

let id = 1000
async function send(
  OrderTypeId: number, warehouse: number, qty: number, more: object = {}, ItemStatusId = 1, cWarehouseId = MAIN,
  cItemId = ITEM,
) {
  // Raised before use, so that after the call `id` still names this document for the updates that
  // follow.
  id++
  // Approved by default: cStatusId 2 is what `isApproved` asks for. `more` is spread last so that
  // it can replace any field of the header.
  await addRows('OrderReq', [{
    OrderReqId: id, OrderTypeId, cAccountId: 1001, CompanyName: 'NA', OrderReqDate: time, insertDateTime: time,
    cStatusId: 2, cDistributorId: warehouse, SyncFlag: 100, ...more,
  }])
  await addRows('ItemXref', [{
    ItemXrefId: id, OrderReqId: id, cItemId, ItemStatusId, qty, packSize: 12, cUnitTypeId: 1, cWarehouseId,
    unitPrice: 30,
  }])
  return run()
}

test('approved documents move the stock once, and come back to a device that starts anew', async () => {
  await run('InventoryItem')
  const [[, main], [, van]] = [newest(MAIN), newest(VAN)]
  await fail('dropped')
  expect((await send(12, VAN, 2)).length).toBeGreaterThan(0)
  await fail('none')
  // The office has booked the transfer already and only its answer was lost. When it arrives again
  // its lines equal those kept, so nothing is booked a second time.
  expect(await run()).toEqual([])
  expect([newest(MAIN), newest(VAN)]).toEqual([[-2, main - 2], [2, van + 2]])

  await send(13, VAN, 4)
  await send(10, MAIN, 3)
  await send(2, 0, 5, { SyncFlag: 200 })
  await send(2, 0, 5, { SyncFlag: 200, cStatusId: 0 })
  // The main warehouse goes from main - 2 to main + 1 with the 3 received, then to main - 4 with
  // the 5 sold; the invoice with cStatusId 0 moves nothing. The count of 4 replaces the van's
  // running stock instead of adding to it.
  expect([newest(MAIN), newest(VAN)]).toEqual([[-5, main - 4], [4, 4]])

  // What the user's own device has counted already doesn't come twice; of what it counted after the goods' arrival
  // only the rest is told.
  await run('InventoryItem')
  expect(await seen()).toEqual([VAN, VAN])
  const latest = 'SELECT quantity, runningQty FROM cInventoryItem ORDER BY cInventoryItemId DESC LIMIT 1'
  expect((await database.getData(latest)).rows).toEqual([[0, 4]])
  // Setting the time of the last download back makes the device ask for everything, so its own
  // three entries for the main warehouse (-2, +3 and -5) come as well.
  await SaveSetting('lastInventoryItemSync', '1/1/2010')
  await run('InventoryItem')
  expect(await seen()).toEqual([MAIN, MAIN, MAIN, VAN, VAN])
})

test('a voided invoice leaves the stock as it was, also when it is voided after its answer was lost', async () => {
  await run('InventoryItem')
  const before = newest(MAIN)[1]
  // Void at its first arrival, the invoice has no moving lines and no earlier state to take back.
  await send(2, 0, 5, { SyncFlag: 200, void: 1 })
  expect(newest(MAIN)[1]).toBe(before)
  await fail('dropped')
  await send(2, 0, 5, { SyncFlag: 200 })
  await fail('none')
  expect(newest(MAIN)[1]).toBe(before - 5)
  await database.setData(`UPDATE OrderReq SET void = 1 WHERE OrderReqId = ${id}`)
  await run()
  // The office takes its earlier state back with an entry of +5; the entry of -5 stays in the
  // ledger.
  expect(newest(MAIN)[1]).toBe(before)
})

test('a count that was deleted before its answer came leaves the stock that it found, and what was moved since', async () => {
  await run('InventoryItem')
  const [, van] = newest(VAN)
  await fail('dropped')
  await send(13, VAN, 40)
  const count = id
  await send(12, VAN, 2)
  expect(newest(VAN)[1]).toBe(42)
  await fail('none')
  await database.setData(`UPDATE OrderReq SET void = 1 WHERE OrderReqId = ${count}`)
  await run()
  // Only what the count had added goes: 42 - (40 - van) = van + 2. Going back to the stock before
  // the count would lose the 2 that were transferred since.
  expect(newest(VAN)[1]).toBe(van + 2)
})

test('what was sold after a count stays sold, although the count waits for an older document and arrives last', async () => {
  await run('InventoryItem')
  const at = (hour: string) => ({ modifyDateTime: time.replace('09', hour) })
  // Refuses the next document, the invoice of 09:30, and thereby holds up the count of 10:30,
  // while the invoice of 11:30 gets through.
  await fail('refusedRecord', 'newOrder', String(id + 1))
  await send(2, 0, 3, { SyncFlag: 200, ...at('09') })
  await send(13, MAIN, 40, at('10'))
  await send(2, 0, 2, { SyncFlag: 200, ...at('11') })
  await fail('none')
  expect(await run()).toEqual([])
  // The count books 40, and the 2 sold an hour after it are taken off its running stock. The 3
  // sold before it were gone when it was made, so they don't lower it.
  expect(newest(MAIN)).toEqual([40, 38])
  await database.setData(`UPDATE OrderReq SET void = 1, SyncFlag = 1 WHERE OrderReqId = ${id - 1}`)
  await run()
})

test('7 cases and 6 pieces are one count, which goes again as a whole', async () => {
  await run('InventoryItem')
  const [, van] = newest(VAN)
  // Added for id + 1, the number that `send` is about to use, so the count goes up with both
  // lines. 6 pieces of a pack of 12 are half a case, which makes 7.5; booked one by one, the
  // second count would overwrite the first.
  await addRows('ItemXref', [{
    ItemXrefId: 900, OrderReqId: id + 1, cItemId: ITEM, ItemStatusId: 1, qty: 6, packSize: 12, cUnitTypeId: 2,
    cWarehouseId: MAIN, unitPrice: 30,
  }])
  await fail('dropped')
  await send(13, VAN, 7)
  await fail('none')
  expect(newest(VAN)[1]).toBe(7.5)
  await database.setData(`UPDATE OrderReq SET void = 1 WHERE OrderReqId = ${id}`)
  await run()
  expect(newest(VAN)[1]).toBe(van)
})

test('what comes back on a credit is in stock again, and what is only refunded is not', async () => {
  await run('InventoryItem')
  const [, main] = newest(MAIN)
  await send(4, 0, 3, {}, 4)
  expect(newest(MAIN)[1]).toBe(main)
  // A returned line of a credit adds to the stock whatever its sign, so -3 becomes +3.
  await send(4, 0, -3, {}, 7)
  expect(newest(MAIN)).toEqual([3, main + 3])
})

// Where credits need no approval, goods are in the user's own van at once, and in the warehouse only once they are there.
test.each([[1, 2, 0], [2, 0, 1]])('edition %i hears of what came back into its van, unless it has counted it itself', async (
  edition, cStatusId, heard,
) => {
  await startDevice(edition)
  await run('InventoryItem')
  const [[, main], [, van], before] = [newest(MAIN), newest(VAN), (await seen()).length]
  // Without approval, goods credited to the main warehouse don't count yet; only a warehouse above
  // number 1 gets them at once.
  if (!cStatusId) await send(4, 0, 3, { cStatusId }, 7)
  expect(newest(MAIN)[1]).toBe(main)
  await send(4, 0, 3, { cStatusId }, 7, VAN)
  expect(newest(VAN)).toEqual([3, van + 3])
  await run('InventoryItem')
  // In edition 1 the entry bears the user's id, as their device has counted it. In edition 2 an
  // unapproved credit is booked with madeBy 0, and the device has to be told.
  expect((await seen()).length).toBe(before + heard)
})

test.each([1, 2])('edition %i sells a pack, and the office takes it from the same stock as the device', async (edition) => {
  await startDevice(edition)
  await run('Products', 'InventoryItem')
  const [pack] = (await database.getData('SELECT cItemId, parentId, packSize FROM cItem WHERE parentId > 0'))
    .records<Pick<Line, 'cItemId' | 'parentId' | 'packSize'>>()
  const line = { ...pack, qty: 2, ItemStatusId: 1, cUnitTypeId: 1, cWarehouseId: MAIN }
  const { item, quantity } = stockMovement(line, 2)!
  // Edition 1 keeps packs as the pieces in them, so 2 packs of 6 take 12 from the parent item;
  // edition 2 takes 2 from the pack itself.
  expect([item, quantity]).toEqual(edition === 1 ? [pack.parentId, -12] : [pack.cItemId, -2])
  const before = newest(MAIN, item)?.[1] ?? 0
  await send(2, 0, 2, { SyncFlag: 200 }, 1, MAIN, pack.cItemId)
  expect(newest(MAIN, item)).toEqual([quantity, before + quantity])
})

test('where each price has a reason, what is sold for some time leaves the stock', async () => {
  await startDevice(1, 'usual', { ShowReasonCodes: 'true' })
  await run('InventoryItem')
  const [, main] = newest(MAIN)
  await send(2, 0, 5, { SyncFlag: 200 }, 9)
  expect(newest(MAIN)).toEqual([-5, main - 5])
})

// Only invoices and credits turn a returned quantity positive. Here the sign decides: -2 on the
// transfer brings 2 back to the main warehouse, and -2 on the purchase takes 2 away.
test.each([
  ['a transfer takes back', 12, VAN, 9], ['go back to their vendor', 10, MAIN, 7],
])('goods that %s move on both sides alike, whatever status returns have', async (_, type, named, ItemStatusId) => {
  await run('InventoryItem')
  const [, main] = newest(MAIN)
  const { quantity } = stockMovement({
    cItemId: ITEM, ItemStatusId, qty: -2, cUnitTypeId: 1, packSize: 12, cWarehouseId: MAIN, parentId: 0,
  }, type)!
  await send(type, named, -2, {}, ItemStatusId)
  expect(newest(MAIN)).toEqual([quantity, main + quantity])
})

test('a transfer moves goods when it arrives, and its own device hears of it', async () => {
  await run('InventoryItem')
  const [[, main], [, van]] = [newest(MAIN), newest(VAN)]
  const before = (await seen()).length
  await send(9, VAN, 3, { cStatusId: 0 })
  expect([newest(MAIN), newest(VAN)]).toEqual([[-3, main - 3], [3, van + 3]])
  await run('InventoryItem')
  // Both sides of a transfer are booked with madeBy 0, hence two rows for the device that sent it.
  expect((await seen()).length).toBe(before + 2)
})

test('a transfer that is changed before its answer comes moves what it says at last', async () => {
  await run('InventoryItem')
  const [[, main], [, van]] = [newest(MAIN), newest(VAN)]
  await fail('dropped')
  await send(9, VAN, 3, { cStatusId: 0 })
  await database.setData(`UPDATE ItemXref SET qty = 5 WHERE OrderReqId = ${id}`)
  await run()
  expect([newest(MAIN)[1], newest(VAN)[1]]).toEqual([main - 5, van + 5])
  await fail('none')
  await database.setData(`UPDATE OrderReq SET void = 1 WHERE OrderReqId = ${id}`)
  // The office must take back the 5 that it booked last, not the 1 that the voided document now
  // says; this difference would show a mix-up.
  await database.setData(`UPDATE ItemXref SET qty = 1 WHERE OrderReqId = ${id}`)
  await run()
  expect([newest(MAIN)[1], newest(VAN)[1]]).toEqual([main, van])
})

test('a purchase order waits for what has not come yet, and is gone once all has', async () => {
  await run('InventoryItem')
  const pending = () => getAllPOPending('2026-01-01', '2999-01-01')
  const [order, ...others] = await pending()
  const receive = async (quantityOf: (ordered: number) => number): Promise<void> => {
    const lines = await getPOItemsToReceive(Number(order.OrderReqId))
    id++
    await addRows('OrderReq', [{
      OrderReqId: id, OrderTypeId: 16, cAccountId: FIRST_VENDOR, CompanyName: 'Vendor', OrderReqDate: time, insertDateTime: time,
      cStatusId: 2, cDistributorId: MAIN, SyncFlag: 100,
    }])
    // `misc` ties each received line to its line of the purchase order. Without it the office
    // could not tell which quantity is still to come.
    await addRows('ItemXref', lines.map(({ cItemId, cPOItemXrefId, quantityReceived }) => ({
      OrderReqId: id, cItemId, misc: cPOItemXrefId, ItemStatusId: 1, qty: quantityOf(quantityReceived), packSize: 12,
      cUnitTypeId: 1, cWarehouseId: MAIN,
    })))
    await run()
  }
  const ordered = await getPOItemsToReceive(Number(order.OrderReqId))
  // One of each line arrives, so each remaining quantity falls by 1 and the order stays pending
  // until the second delivery brings the rest.
  await receive(() => 1)
  expect((await getPOItemsToReceive(Number(order.OrderReqId))).map(({ quantityReceived }) => quantityReceived))
    .toEqual(ordered.map(({ quantityReceived }) => quantityReceived - 1))
  await receive((left) => left)
  expect(await pending()).toEqual(others)
})
