/*
 * Plays through what the sample office holds of an order that is deleted on the device around the
 * time of its upload. Orders are written straight into the tables, sent with a run against an
 * office that can be told to fail, and deleted by command. What counts is whether the office had
 * taken the order: then it has to learn of the deletion, otherwise nothing may remain on the
 * device.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { handleRequest } from '../../../framework/commands'
import { database } from '../../../framework/dataAccess'
import { addRows } from '../../../testing/memoryDatabase'
import { useSampleOffice } from '../../../testing/sampleOffice'
import { countPending } from '../../../sync/uploads'
import '../lines/lineData'
import './deletionData'
import './savingData'

const { run, fail, stored } = useSampleOffice()
// Before its customers are there, a device sends no orders.
beforeEach(() => run('Customers'))

async function writeOrder(OrderReqId: number): Promise<void> {
  const made = '2026-12-22T09:30:00+01:00'
  await addRows('OrderReq', [{ OrderReqId, OrderTypeId: 1, cAccountId: 100377, OrderReqDate: made, insertDateTime: made, void: 0, SyncFlag: 100 }])
  await addRows('ItemXref', [{ OrderReqId, cItemId: 2001, ItemStatusId: 1, qty: 1, cUnitTypeId: 1, unitPrice: 30 }])
}
const deleteOrder = (OrderReqId: number) => handleRequest('deleteOrderReq', { OrderReqId, OrderTypeId: 1, cStatusId: 0, OrderId: 0 })
const atOffice = (OrderReqId: number) => stored(`SELECT content ->> 'void' FROM received WHERE kind = 'newOrder' AND deviceId = ${OrderReqId}`)
/**
 * One list covers both tables, so an empty one proves that neither the head nor a line was left
 * behind.
 */
const left = async () => (await database.getData('SELECT OrderReqId, void FROM OrderReq UNION ALL SELECT OrderReqId, qty FROM ItemXref')).rows

it('an order that is deleted after its answer was lost is void at the office too', async () => {
  await writeOrder(7001)
  await fail('dropped')
  // The run reports one failure although the office has kept the order: the device can't know that
  // it arrived.
  expect(await run()).toHaveLength(1)
  expect(atOffice(7001)).toEqual([['0']])
  await deleteOrder(7001)
  expect(await countPending()).toBe(1)
  await fail('none')
  expect(await run()).toEqual([])
  expect(atOffice(7001)).toEqual([['1']])
  expect(await countPending()).toBe(0)
})

it('an order that is deleted in the moment before it leaves never reaches the office', async () => {
  await writeOrder(7004)
  const write = database.setData.bind(database)
  // The deletion slips in before the first write of the run. The replacement serves one call, so
  // later ones reach the database directly.
  const note = vi.spyOn(database, 'setData').mockImplementationOnce(async (statement) => {
    await deleteOrder(7004)
    return write(statement)
  })
  expect(await run()).toEqual([])
  note.mockRestore()
  expect([atOffice(7004), await left()]).toEqual([[], []])
})

it('an order that never left, or that the office refused, is gone once it is deleted', async () => {
  await writeOrder(7002)
  vi.stubGlobal('navigator', { onLine: false })
  vi.stubGlobal('fetch', async () => { throw new TypeError('Failed to fetch') })
  expect(await run()).toHaveLength(1)
  vi.unstubAllGlobals()
  await deleteOrder(7002)
  expect(await left()).toEqual([])
  // A refusal is a clear answer, unlike a lost one: the office has nothing to make void.
  await writeOrder(7003)
  await fail('refusedRecord', 'newOrder', '7003')
  expect(await run()).toHaveLength(1)
  await fail('none')
  await deleteOrder(7003)
  expect(await left()).toEqual([])
})
