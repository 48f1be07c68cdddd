import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { recording } from '../../../database/state'
import { setEdition } from '../../../framework/environment'
import { addRows } from '../../../testing/memoryDatabase'
import { ZORRovo } from '../../../framework/zorRovo'
import { book } from '../../../lang/en-US'
import { products } from '../../products/state'
import '../../stock/stockData'
import { addLine } from '../lines/itemEntry'
import { changeLine } from '../lines/lineChanges'
import { lines } from '../document/lines'
import { createOrder, type OrderModel } from '../orderModel'
import { newTypeName, orderTitle } from '../../documents/documentTitle'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { fakeCard, useShell } from '../../../testing/shell'
import { user } from '../../../testing/user'
import { changeHeader, order } from '../document/document'
import { choiceLabel } from '../document/documentChoices'
import { hasAccountTab, isStockDocument, movesGoods, needsApproval, showsDiscount, showsPreviousBalance, showsPrices, thirdTabName } from '../../documents/documentTypes'
import { loadLines } from './opening'
import { approveDocument } from './saving'

const [MAIN, FREE] = [3, 2]
const editAllItems = vi.fn()
let model: OrderModel

beforeEach(async () => {
  await openCompany()
  await set({
    WarehouseId: String(MAIN), Warehouse2Id: String(FREE), UserRoles: '3', CheckInventory: 'true', ShowDiscount: 'true', ShowBalance: 'true',
    KeepInventory: 'true',
  })
  await addRows('cWarehouse', [[MAIN, 'Main'], [FREE, 'FREE-Main'], [4, 'Van']].map(([cWarehouseId, name]) => ({ cWarehouseId, name, active: 1 })))
  await addRows('cAccount', [{ cAccountId: 1001, cContactId: 1001, name: 'A shop', active: 1 }])
  user.says = 'cancel'
  useShell()
  Object.assign(ZORRovo, { Order: fakeCard('Order'), OrderEditList: { editAllItems } })
  model = createOrder()
})
afterEach(async () => {
  setEdition(1)
  await forgetSettings()
})

const all = ['FREE-Main', 'Main', 'Van']
const usual = {
  tab: 'items', account: true, third: 'Misc', label: '', choices: [] as string[], from: '', limit: 0, fixed: false, prices: true, discount: true,
}
const house = {
  ...usual, tab: 'misc', account: false, third: 'Type', label: 'toWarehouse', choices: ['Main', 'Van'], limit: MAIN, fixed: true, discount: false,
}

it.each<[type: number, name: string, how: typeof usual]>([
  [1, 'Order', usual],
  [2, 'Invoice', { ...usual, limit: MAIN, fixed: true }],
  [3, 'Quote', usual],
  [4, 'Credit', usual],
  [5, 'e_Order', { ...usual, label: 'Distributor', choices: ['no_distributor', 'Maker'] }],
  [6, 'RMA', { ...usual, label: 'Reason Code', choices: ['[RMCDL]', '[RMDAT]', '[RMDMG]', '[RMWP]'] }],
  [7, 'Suggested_Order', { ...usual, account: false, label: 'Distributor', choices: ['no_distributor', 'Maker'], discount: false }],
  [8, 'Consignment', usual],
  [9, 'Transfer', { ...house, choices: all, from: 'Main', limit: FREE, prices: false }],
  [10, 'Purchase', { ...usual, limit: -1, fixed: true, discount: false }],
  [11, 'Transfer_Sale', house],
  [12, 'Transfer_Swap', house],
  [13, 'Physical_Inventory', { ...house, choices: all, limit: -2 }],
  [14, 'Transfer_Reimburse', house],
  [15, 'Transfer_Free', { ...house, choices: ['FREE-Main'], from: 'FREE-Main', limit: FREE, prices: false }],
  [16, 'Receive', { ...usual, label: 'Warehouse', choices: ['FREE-Main', 'Main'], limit: -1, fixed: true, discount: false }],
])('type %i, %s, opens, saves, opens again and can be left', async (type, name, how) => {
  await addRows('cAccount', [{ cAccountId: 3000, cContactId: 3000, cContactTypeId: 6, name: 'Maker', active: 1 }])
  const next = vi.fn()
  await model.initOrder({ OrderTypeId: type, cAccountId: 2000 })
  expect(orderTitle(order.orderReq)).toBe(newTypeName(type))
  expect(Object.keys(book(''))).toContain(newTypeName(type))
  expect({
    tab: model.screen.tab, account: hasAccountTab(type), third: thirdTabName(type), label: choiceLabel(type),
    choices: model.screen.choices.map((choice) => (type === 6 ? choice.name.split(' ')[0] : choice.name)), from: model.screen.fromWarehouse,
    limit: products.itemInvFlt, fixed: isStockDocument(type), prices: showsPrices(type), discount: showsDiscount(type),
  }).toEqual(how)
  const isGivenBack = type === 4 || type === 6
  expect([showsPreviousBalance(type), order.selectedAccount?.name]).toEqual([how.discount && !isGivenBack, how.third === 'Type' ? undefined : 'Berg Bakery'])
  model.leave(next)
  expect([next.mock.calls.length, user.read]).toEqual([1, []])

  if (type === 5) changeHeader({ cDistributorId: 3000 })
  if (movesGoods(type)) changeHeader({ cDistributorId: 4 })
  await addLine(product(1), { quantity: 4 })
  expect(recording.isSaved).toBe(false)
  await model.save()
  expect(user.read).toEqual(needsApproval(type) ? ['ord_msg_15'] : [])

  await model.initOrder({ OrderReqId: 1001, OrderTypeId: type })
  expect(orderTitle(order.orderReq)).toBe(`${name}# 1001`)
  changeLine(lines.records[0].cItemXrefId, { qty: 5 })
  model.leave(next)
  await vi.waitFor(() => expect(next).toHaveBeenCalledTimes(2))
  expect(await rows('SELECT OrderTypeId, qty FROM OrderReq JOIN ItemXref USING (OrderReqId)')).toEqual([[type, 5]])

  await approveDocument()
  await model.initOrder({ OrderReqId: 1001, OrderTypeId: type })
  expect(order.bReadOnly).toBe(needsApproval(type))
})

it.each<[what: string, type: number, settings: Record<string, string>, named: number]>([
  ['an invoice', 2, {}, MAIN],
  ['an invoice of a distributor', 2, { OrderDistributorShow: 'true' }, 0],
  ['a credit beside invoices', 4, { CreateInvoices: 'true' }, MAIN],
  ['a credit', 4, {}, 0],
  ['an order', 1, {}, 0],
])('%s tells the office which warehouse its goods are from, if any', async (_, OrderTypeId, settings, named) => {
  await set(settings)
  await model.initOrder({ OrderTypeId, cAccountId: 2000 })
  expect(order.orderReq.cDistributorId).toBe(named)
})

it('counts the warehouse that was asked for, in the list of all lines', async () => {
  const entry = { cInventoryItemId: 9, cItemId: 1, cWarehouseId: 4, cInventoryItemDate: '2020-01-01', quantity: 7, runningQty: 7 }
  await addRows('cInventoryItem', [entry])
  await model.initOrder({ OrderTypeId: 13, warehouse: 4 })
  expect([order.orderReq.cDistributorId, lines.records.map(({ qty }) => qty), editAllItems.mock.calls.length]).toEqual([4, [7], 1])
  // What nobody has counted yet is no count.
  expect(recording.isSaved).toBe(true)
  changeLine(-1, { qty: 0 })
  expect(recording.isSaved).toBe(false)
  await model.save()
  expect(await rows('SELECT cDistributorId, qty FROM OrderReq JOIN ItemXref USING (OrderReqId)')).toEqual([[4, 0]])
})

it('clears what a count has no stock of, but not what is found to be gone', async () => {
  await rows('UPDATE cItem SET inStock = 0 WHERE cItemId = 1')
  await model.initOrder({ OrderTypeId: 13 })
  await loadLines({ from: 'stock' })
  changeLine(-2, { qty: 0 })
  model.clearQty0()
  expect(lines.records.map(({ cItemId, qty }) => [cItemId, qty])).toEqual([[2, 0]])
})

it('counts without prices and in the list of products where stock is all that there is', async () => {
  setEdition(4)
  await model.initOrder({ OrderTypeId: 13 })
  expect([model.screen.tab, thirdTabName(13), showsPrices(13), model.sendText()]).toEqual(['items', 'Misc', false, 'Send'])
})
