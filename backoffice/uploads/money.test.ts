/*
 * Checks that money counts once while documents travel from the device to the office. Each test
 * stores approved documents, reads the report through fundOf, synchronises and reads it again:
 * what was pending moves into the office's funds, so the figures must stay equal. The first test
 * also loses answers and refuses a record on the way, and its steps build on one another, so their
 * order matters.
 */
import { expect, test } from 'vitest'
import '../../src/commands'
import { iZOR } from '../../src/database/iZOR'
import { lineMeaning } from '../../src/features/documents/lineMeaning'
import { createInventoryControl } from '../../src/features/reports/inventoryControl'
import { database } from '../../src/framework/dataAccess'
import { addRows } from '../../src/testing/memoryDatabase'
import { useSampleOffice } from '../../src/testing/sampleOffice'

const { run, fail, stored, startDevice } = useSampleOffice()
const [ITEM, INVOICE, PURCHASE] = [2001, 2, 10]
const [SOLD, EXCHANGED] = [1, 9]
const time = '2026-12-22T09:30:00+01:00'

/** As the device stores an approved document: with its entry in the ledger. */
async function approve(id: number, type: number, line: Record<string, number>): Promise<void> {
  const isPurchase = type === PURCHASE
  // The item must be stored before any document, because its pack size is read here: with 12 in a
  // case, 5 pieces enter the ledger as 5 / 12 of a case.
  const packSize = Number(stored(`SELECT packSize FROM cItem WHERE cItemId = ${ITEM}`)[0][0])
  const cases = line.cUnitTypeId === 2 ? line.qty / packSize : line.qty
  await addRows('OrderReq', [{
    OrderReqId: id, OrderTypeId: type, cAccountId: 1001, CompanyName: 'NA', OrderReqDate: time, insertDateTime: time,
    cStatusId: 2, SyncFlag: type === INVOICE ? 200 : 100,
  }])
  await addRows('ItemXref', [{
    ItemXrefId: id, OrderReqId: id, cItemId: ITEM, ItemStatusId: SOLD, packSize, cUnitTypeId: 1, cWarehouseId: 1,
    discount: 0, ...line,
  }])
  await addRows('cInventoryItem', [{
    cInventoryItemId: id, cItemId: ITEM, cWarehouseId: 1, cInventoryItemDate: time, pkId: id,
    quantity: isPurchase ? cases : -cases, cInventoryItemSourceId: isPurchase ? 1 : 2,
    cInventoryItemAdjustTypeId: lineMeaning(line.ItemStatusId ?? SOLD) === 'exchanged' ? 11 : 10,
  }])
}

const { report, generate } = createInventoryControl()
async function fundOf(label: string): Promise<string | undefined> {
  // Fetches the funds first, so that the report starts from what the office has booked by now.
  await run('GetUserConfig')
  await generate()
  return report.summary.find((line) => line.label.startsWith(label))?.amount
}

test('the inventory report counts the same money before and after the synchronisation', async () => {
  await addRows('cItemGroup', [{ cItemGroupId: 1, name: 'All' }])
  await addRows('cItem', [{ cItemId: ITEM, cItemGroupId: 1, name: 'Butter', listPrice: 30, packSize: 12 }])
  await approve(1001, INVOICE, { qty: 5, unitPrice: 33.35, discount: 0.3 })
  await approve(1002, INVOICE, { qty: 5, unitPrice: 33.35, cUnitTypeId: 2 })
  await approve(1003, PURCHASE, { qty: 1, unitPrice: 20.1 })
  // A piece is worth 33.33 / 12 = 2.7775, so three come to 8.3325; the office books 8.33 of
  // deficit and no cash.
  await approve(1004, INVOICE, { qty: -3, unitPrice: 33.33, cUnitTypeId: 2, ItemStatusId: EXCHANGED })
  const before = [await fundOf('Cash on Hand'), await fundOf('This Week Total Fund')]
  expect(before[0]).not.toBe('$0.00')
  await fail('dropped')
  await run()
  await fail('none')
  // The documents arrive a second time here. bookMoney takes off what it booked for the earlier
  // arrival, so the funds don't change again.
  expect(await run()).toEqual([])
  expect([await fundOf('Cash on Hand'), await fundOf('This Week Total Fund')]).toEqual(before)
  expect(report.totalExchange).toBe(0)
  const held = iZOR.CashOnHand()

  // One invoice is accepted and the answer to another is lost: until that one is told again, the funds wait.
  await approve(1005, INVOICE, { qty: 2, unitPrice: 10 })
  await approve(1006, INVOICE, { qty: 1, unitPrice: 7 })
  const withSales = await fundOf('Cash on Hand')
  await fail('refusedRecord', 'newOrder', '1006')
  await run()
  await fail('dropped', 'newOrder')
  await run()
  await fail('none')
  expect([await fundOf('Cash on Hand'), iZOR.CashOnHand()]).toEqual([withSales, held])

  await database.setData('UPDATE OrderReq SET void = 1, SyncFlag = 1 WHERE OrderReqId = 1001')
  await run()
  await run('GetUserConfig')
  // Invoices 1005 and 1006 brought 20 and 7; voiding 1001 takes back 5 × 33.05 = 165.25, which
  // leaves 138.25 less than held.
  expect(iZOR.CashOnHand()).toBeCloseTo(held + 20 + 7 - 5 * (33.35 - 0.3))
})

test('where each price has a reason, what is sold for some time is paid', async () => {
  await startDevice(1, 'usual', { ShowReasonCodes: 'true' })
  await addRows('cItemGroup', [{ cItemGroupId: 1, name: 'All' }])
  await addRows('cItem', [{ cItemId: ITEM, cItemGroupId: 1, name: 'Butter', listPrice: 30, packSize: 12 }])
  const held = iZOR.CashOnHand()
  await approve(1010, INVOICE, { qty: 2, unitPrice: 10, ItemStatusId: 9 })
  const before = await fundOf('Cash on Hand')
  expect(await run()).toEqual([])
  // Status 9 is an exchange in the first test; here it must bring 2 × 10 = 20 in cash.
  expect([await fundOf('Cash on Hand'), iZOR.CashOnHand()]).toEqual([before, held + 20])
})
