/*
 * Checks in which order documents reach the office when a count is among them: a count must come
 * behind what moved the stock before it. Documents are written straight into the device's tables,
 * sent by a full run or by one of three other ways, and then looked up in the sample office's list
 * of what it received. Faults set with fail decide whether the office refuses a record or its
 * answer gets lost, and they have to be lifted before a run can succeed.
 */
import { beforeEach, expect, it } from 'vitest'
import '../../../commands'
import { handleRequest } from '../../../framework/commands'
import { database } from '../../../framework/dataAccess'
import { sql } from '../../../framework/sql'
import { ZORRovo } from '../../../framework/zorRovo'
import { createSync } from '../../../sync/syncModel'
import { addRows } from '../../../testing/memoryDatabase'
import { useSampleOffice } from '../../../testing/sampleOffice'
import { fakeCard, useShell } from '../../../testing/shell'
import '../../../testing/user'
import { replaceLedger } from '../../stock/ledgerReset'
import { createOrder } from '../orderModel'
import { openDocument } from './opening'

const { run, fail, stored } = useSampleOffice()
// Before its customers are there, a device sends no orders.
beforeEach(() => run('Customers'))

/**
 * Adds a document with one line, made at half past the given hour. A cStatusId of 0 leaves it
 * unapproved.
 */
async function approve(OrderReqId: number, OrderTypeId: number, hour: string, cStatusId = 2, zone = '+01:00'): Promise<void> {
  const made = hour && `2026-12-22T${hour}:30:00${zone}`
  await addRows('OrderReq', [{ OrderReqId, OrderTypeId, cStatusId, cAccountId: 1001, OrderReqDate: made, insertDateTime: made, void: 0, SyncFlag: 100 }])
  await addRows('ItemXref', [{ OrderReqId, cItemId: 2001, ItemStatusId: 1, qty: 1, cUnitTypeId: 1, unitPrice: 30 }])
}
const before = (OrderReqId: number) => handleRequest('getMovedBefore', { OrderReqId })
/**
 * Reads by rowid, so in the order of arrival. Both ends are left out: arrived(7010) covers 7011 to
 * 7019, which keeps the documents of other tests away.
 */
const arrived = (first: number) =>
  stored(`SELECT deviceId FROM received WHERE kind = 'newOrder' AND deviceId > ${first} AND deviceId < ${first + 10} ORDER BY rowid`).flat()

it('a count follows what has moved the stock before it, and waits for what fails', async () => {
  // The count was begun before the invoice, and approved behind it.
  await approve(7011, 13, '11')
  await approve(7012, 2, '10')
  await approve(7013, 16, '09')
  await approve(7014, 2, '12')
  // Nobody approves a transfer.
  await approve(7015, 9, '08', 0)
  // A credit that somebody has still to approve goes up later, whatever it says.
  await approve(7016, 4, '08', 0)
  // Sorted by when they were made: 08:30, 09:30, 10:30. The invoice 7014 of 12:30 is later than
  // the count, and the unapproved credit 7016 doesn't count.
  expect(await before(7011)).toEqual([7015, 7013, 7012])
  await fail('refusedRecord', 'newOrder', '7013')
  expect(await run()).toEqual([expect.stringContaining('Error'), 'ordReqNo: 7011: count_waits'])
  await fail('none')
  expect(await run()).toEqual([])
  // The first run brought 7015, 7012 and 7014, as a refusal holds back the count alone. The second
  // brought 7013 and then the count.
  expect(arrived(7010)).toEqual([7015, 7012, 7014, 7013, 7011])
})

it('a count in an earlier time zone follows what was sold before it, and what nobody has dated', async () => {
  await approve(7051, 2, '10')
  // This is 10:30 UTC, while 7051 is 09:30 and 7053 is 11:30. Compared as text, 7051 would wrongly
  // fall behind the count.
  await approve(7052, 13, '10', 2, '+00:00')
  await approve(7053, 2, '10', 2, '-01:00')
  await approve(7054, 2, '')
  expect(await before(7052)).toEqual([7054, 7051])
})

// With "dropped" the office has stored the first document though its answer never came. With
// "notJson" it has stored nothing.
it.each([
  { first: 7021, fault: 'dropped', stored: [7021] },
  { first: 7061, fault: 'notJson', stored: [] },
])('what comes after a count waits with it for a lost answer ($fault), and goes once the office refuses the first one', async ({ first, fault, stored: before }) => {
  const [count, after] = [first + 1, first + 2]
  await approve(first, 2, '09')
  await approve(count, 13, '10')
  await approve(after, 2, '11')
  await fail(fault, 'newOrder')
  const waits = [count, after].map((id) => `ordReqNo: ${id}: count_waits`)
  expect(await run()).toEqual([expect.anything(), ...waits])
  await fail('refusedRecord', 'newOrder', String(first))
  // A refusal is a clear answer, so the later invoice may go. The count still waits, because the
  // first document is still to be sent.
  expect(await run()).toEqual([expect.stringContaining('Error'), waits[0]])
  expect(arrived(first - 1)).toEqual([...before, after])
  await fail('none')
  expect(await run()).toEqual([])
})

const waysToSend: Record<string, (OrderReqId: number) => Promise<void>> = {
  async 'from its screen'(OrderReqId) {
    useShell()
    ZORRovo.Order = fakeCard('Order') as unknown as typeof ZORRovo.Order
    await openDocument({ OrderReqId })
    await createOrder().sendOrder()
  },
  async 'picked under "Pending"'(OrderReqId) {
    const model = createSync()
    model.activate()
    // The list of pending documents is filled some time after activate, and picking needs it.
    await expect.poll(() => model.sync.pending).not.toEqual([])
    model.showTab('Pending')
    model.pick(model.sync.pending.find(({ Id }) => Id === OrderReqId)!)
    await model.SyncronizeData()
  },
  async 'before the stock ledger comes anew, because its answer was lost'(OrderReqId) {
    await database.setData(sql`UPDATE OrderReq SET mayHaveArrived = 1 WHERE OrderReqId = ${OrderReqId}`)
    await replaceLedger(() => {})
  },
}

it.each(Object.entries(waysToSend))('a document that is sent at once, %s, has the counts before it go first', async (_, send) => {
  // Each way gets its own 20 numbers, from 7100, 7120 and 7140, so that arrived sees one way only.
  const first = 7100 + 20 * Object.values(waysToSend).indexOf(send)
  const [transfer, count, invoice, order, lateCount] = [1, 2, 3, 4, 5].map((place) => first + place)
  await approve(transfer, 9, '09', 0)
  await approve(count, 13, '10')
  await approve(invoice, 2, '11')
  await approve(order, 1, '12', 0)
  await approve(lateCount, 13, '13')
  await send(order)
  // A plain order goes alone, although a transfer and a count are older.
  expect(arrived(first)).toEqual([order])
  await send(invoice)
  // The invoice pulls the count of 10:30 along, and that pulls the transfer of 09:30. The count of
  // 13:30 is later and stays.
  expect(arrived(first)).toEqual([order, transfer, count, invoice])
  // A count that the office doesn't want holds nothing back.
  await approve(first + 6, 15, '14')
  await fail('refusedRecord', 'newOrder', String(lateCount))
  await send(first + 6)
  expect(arrived(first)).toEqual([order, transfer, count, invoice, first + 6])
  await fail('none')
})
