/*
 * Tries out a physical count of a van that the user can't sign for alone: sending it asks for
 * another login, and goes on once a manager has given one. The fake checkUser answers for whoever
 * logs in, askManager turns that answer into a memo and a contact number, and the tests read the
 * outcome from the open order, the messages and the database. Before each test a new model opens a
 * count of the van, so the tests share no document.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { addRows } from '../../../testing/memoryDatabase'
import { ZORRovo } from '../../../framework/zorRovo'
import '../../stock/stockData'
import type { CheckedUser } from '../../../sync/login/login'
import { changeLine } from '../lines/lineChanges'
import { lines } from '../document/lines'
import { createOrder, type OrderModel } from '../orderModel'
import { forgetSettings, openCompany, rows, set } from '../../../testing/company'
import { fakeCard, useShell } from '../../../testing/shell'
import { user } from '../../../testing/user'
import { changeHeader, order } from '../document/document'

const checkUser = vi.fn(async (): Promise<CheckedUser | false> => false)
const VAN = 3
/**
 * Entries that the device posts get ids below 0, so the seeded entry 9 stays out, and an empty
 * list means that nothing was posted.
 */
const stockOfVan = async () => (await rows(`SELECT quantity, runningQty FROM cInventoryItem WHERE cWarehouseId = ${VAN} AND cInventoryItemId < 0`))
let model: OrderModel

beforeEach(async () => {
  await openCompany()
  await set({ KeepInventory: 'true', UserRoles: '2', WarehouseId: '1', Warehouse2Id: '2' })
  await addRows('cWarehouse', [[1, 'Main'], [2, 'FREE-Main'], [VAN, 'Van'], [4, 'Other van']].map(([cWarehouseId, name]) => ({ cWarehouseId, name, active: 1 })))
  await addRows('cInventoryItem', [{ cInventoryItemId: 9, cItemId: 1, cWarehouseId: VAN, cInventoryItemDate: '2020-01-01', quantity: 7, runningQty: 7 }])
  useShell()
  Object.assign(ZORRovo, { Order: fakeCard('Order'), OrderEditList: { editAllItems: () => {} }, Login: { checkUser } })
  model = createOrder()
  await model.initOrder({ OrderTypeId: 13, warehouse: VAN })
})
afterEach(forgetSettings)

it('shows whoever counts a van which one it is', () => {
  expect([order.orderReq.cDistributorId, model.screen.choices.map(({ name }) => name)]).toEqual([VAN, ['FREE-Main', 'Main', 'Van']])
})

it.each([[9, 4], [11, 3]])('lets everybody send goods of type %i to others', async (OrderTypeId, warehouses) => {
  await model.initOrder({ OrderTypeId })
  expect(model.screen.choices.length).toBe(warehouses)
})

it('moves stock once a manager has logged in for it, and says who', async () => {
  changeLine(lines.records[0].cItemXrefId, { qty: 5 })
  changeHeader({ Memo: 'Two broken' })
  await model.sendOrder()
  expect([user.read, order.orderReq.cStatusId, await stockOfVan()]).toEqual([[], 0, []])

  const driver = { userName: 'driver', UserRoles: '2', userId: 5, cContactId: 50 }
  // The answers are used up in turn: the driver's role brings gen_msg_49 and makes askManager ask
  // again, then the manager's roles are accepted.
  checkUser.mockResolvedValueOnce(driver).mockResolvedValueOnce({ ...driver, userName: 'manager', UserRoles: '7,3', cContactId: 60 })
  await model.sendOrder()
  expect(user.read).toEqual(['gen_msg_49', 'gen_msg_48 Van?'])
  const memo = 'Approved_By: manager\nTwo broken'
  expect(await rows('SELECT cStatusId, misc2Id, Memo FROM OrderReq')).toEqual([[2, 60, memo]])
  // The entry of a count holds the 5 that were found, not the difference of -2 from the 7 before
  // it.
  expect([await stockOfVan(), order.orderReq.Memo, order.bReadOnly, order.isChanged]).toEqual([[[5, 5]], memo, true, false])
})
