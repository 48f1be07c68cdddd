/*
 * Checks what printing does to a document and which print entries the order menu offers. The print
 * card is replaced by a mock, so the tests see what it is handed, while documents go through the
 * real model into the test database. A changed document is stored before it reaches the printer;
 * an approved one is printed without another save.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ZORRovo } from '../../../framework/zorRovo'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { fakeCard, useShell } from '../../../testing/shell'
import { addLine } from '../lines/itemEntry'
import { createOrderMenu } from '../orderMenu'
import { createOrder, type OrderModel } from '../orderModel'
import { order } from '../document/document'
import { approveDocument } from './saving'

const printDocument = vi.fn(async () => {})
let model: OrderModel
beforeEach(async () => {
  await openCompany()
  await set({ CreateInvoices: 'true', PinterIpAddress: '10.0.0.1' })
  useShell()
  Object.assign(ZORRovo, { Order: fakeCard('Order'), Print: { printDocument } })
  // The mock is shared by all tests here, and some count its calls.
  printDocument.mockClear()
  model = createOrder()
})
afterEach(forgetSettings)

const entries = () =>
  createOrderMenu(model)
    .entries()
    .filter(({ name }) => /^(Preview|Print )/.test(name))
/**
 * A stored 1 means still to be printed, and 0 printed.
 */
const stored = () => rows('SELECT toPrint, qty FROM OrderReq JOIN ItemXref USING (OrderReqId)')

it('what is printed is stored first, and marked', async () => {
  await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
  await addLine(product(1), { quantity: 2 })
  await entries()[0].press()
  // The mark travels with the save that printing sets off, so head and line are there in one step.
  expect(await stored()).toEqual([[0, 2]])
  expect(printDocument).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ account: expect.objectContaining({ city: 'Chur' }) as object }),
    undefined,
  )
})

it('a document that can not be stored is not printed', async () => {
  // Neither a customer nor a product is entered, so the save rejects and the print card is not
  // reached.
  await model.initOrder({ OrderTypeId: 1 })
  await expect(entries()[0].press()).rejects.toThrow()
  expect(printDocument).not.toHaveBeenCalled()
})

it('an approved invoice prints as it stands', async () => {
  await model.initOrder({ OrderTypeId: 2, cAccountId: 2000 })
  await addLine(product(1), { quantity: 2 })
  await approveDocument()
  expect(order.bReadOnly).toBe(true)
  await model.printOrder()
  expect(printDocument).toHaveBeenCalledOnce()
  // The screen marks it as printed, but a read-only document isn't written again: the 1 from
  // approval stays in the table.
  expect(await stored()).toEqual([[1, 2]])
})

it.each([
  ['any company', {}, 1, ['Preview']],
  ['one with a form of its own', { cAccountId: '1445' }, 1, ['Preview', 'Print Direct']],
  [
    'Tulk, for the credits of its suppliers',
    { cAccountId: '1187' },
    4,
    [
      'Preview',
      'Print Alder Dairy',
      'Print Brisk Beverages',
      'Print Corn & Crust',
      'Print Dunmore Deli',
      'Print Elm Farm Eggs',
      'Print Fjord Fish',
    ],
  ],
  ['nobody without a printer', { cAccountId: '1445', PinterIpAddress: '' }, 1, []],
])('the menu offers what there is to print for %s', async (_, settings, OrderTypeId, expected) => {
  await set(settings)
  await model.initOrder({ OrderTypeId, cAccountId: 2000 })
  // The names are compared as a whole list, so an additional entry or another order fails as well.
  expect(entries().map(({ name }) => name)).toEqual(expected)
  await set({ cAccountId: '' })
})
