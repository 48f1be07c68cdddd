import { expect, it } from 'vitest'
import '../commands'
import { SaveSetting } from '../database/settings'
import { session } from '../database/state'
import { order } from '../features/orders/document/document'
import { productLimit } from '../features/orders/document/documentChoices'
import { moneyRows } from '../features/documents/moneyRows'
import { openDocument } from '../features/orders/saving/opening'
import { approveDocument, saveDocument } from '../features/orders/saving/saving'
import { totalsOf } from '../features/orders/document/sums'
import { addLine } from '../features/orders/lines/itemEntry'
import { applyDiscount, discountAll } from '../features/orders/lines/lineChanges'
import { lines } from '../features/orders/document/lines'
import { printedDocument } from '../features/printing/printedDocument'
import { printRules } from '../features/printing/printRules'
import { searchBy } from '../features/products/searchCodes'
import { handleRequest } from '../framework/commands'
import { product, rows } from '../testing/company'
import { useSampleOffice } from '../testing/sampleOffice'
import { fullRun, optionsOnOpening, type Options } from './syncPlan'

/** The office changes a setting, and the device is in use. */
const office = useSampleOffice()
const [ORDER, INVOICE, RMA] = [1, 2, 6]
const ITEM = 2001
/** One pays a tax rate of its own, the other has a template, and both owe something. */
const CUSTOMERS = [106565, 131801]

const none = optionsOnOpening(undefined, false)
const nothingTicked = Object.fromEntries(Object.keys(none).map((id) => [id, { shown: true, ticked: false }])) as Options

async function synchronise(isNew = false): Promise<void> {
  const options = isNew ? optionsOnOpening(undefined, true) : nothingTicked
  expect(await office.run(...fullRun(options, isNew))).toEqual([])
}

const stockOf = async (cItemId: number) => (await rows('SELECT inStock FROM cItem WHERE cItemId = ?', [cItemId]))[0][0]

/** What follows from the company's settings: products with their stock and prices, taxes, debts, templates. */
async function seen(): Promise<unknown[]> {
  const all: unknown[] = []
  for (const cAccountId of CUSTOMERS) {
    const { taxRate, balance } = await handleRequest('getCustomerById', { key: cAccountId })
    all.push({ taxRate, balance, template: (await handleRequest('getOrderItemXref', { from: 'template', cAccountId })).length })
    for (const OrderTypeId of [ORDER, INVOICE, RMA]) {
      const search = { filterBy: searchBy.all, filterValue: '', cAccountId, OrderTypeId, itemInvFlt: productLimit(OrderTypeId) }
      const { count, records } = await handleRequest('searchProducts', search)
      all.push([OrderTypeId, count, ...records.map(({ code, price, inStock }) => `${code} ${price} ${inStock}`)])
    }
  }
  return all
}

const switches = ['KeepInventory', 'EnableTax1', 'SyncOpenInvoices', 'CreateRMA', 'OrderShowTemplate']
const all = (value: string) => Object.fromEntries(switches.map((name) => [name, value]))

it.each([1, 7])('in edition %i what is switched on counts once its data are there', async (edition) => {
  await office.startDevice(edition, 'usual', all(''))
  await synchronise(true)
  const before = await seen()
  office.changeSettings(all('true'))
  for (let login = 0; login < 2; login++) await office.logIn()
  expect(await seen()).toEqual(before)

  const stock = await stockOf(ITEM)
  await openDocument({ OrderTypeId: INVOICE, cAccountId: CUSTOMERS[1] })
  await addLine(product(ITEM), { quantity: 2 })
  const OrderReqId = await approveDocument()
  const sums = ({ net, taxAmount, totalAmount } = totalsOf()) => ({ net, taxAmount, totalAmount })
  const sold = sums()
  expect([await stockOf(ITEM), sold]).toEqual([stock, { net: 20, taxAmount: 0, totalAmount: 20 }])

  await office.run()
  await synchronise()
  const after = await seen()
  await openDocument({ OrderReqId })
  expect(sums()).toEqual(sold)
  await office.startDevice(edition, 'usual', all('true'))
  await synchronise(true)
  expect(after).toEqual(await seen())
  expect(after).not.toEqual(before)
})

it('a run that hears of a new setting brings its data, too', async () => {
  await office.startDevice(1, 'usual', { EnableTax1: '' })
  await synchronise(true)
  office.changeSettings({ EnableTax1: 'true' })
  await synchronise()
  expect(await handleRequest('getCustomerById', { key: CUSTOMERS[1] })).toMatchObject({ taxRate: 8.1 })
})

it.each([
  ['OrderShowTemplate', 'cCustomerTemplate'], ['CreateRMA', 'cRMAItem'], ['ShowTaskIcons', 'cTask'],
])('what %s needs comes with the next run after the user has switched it on', async (setting, table) => {
  await office.startDevice(2, 'usual', { [setting]: '', ShowReasonCodes: '' })
  await synchronise(true)
  await SaveSetting(setting, 'true')
  const { chkCustomerTemplate } = optionsOnOpening(undefined, false)
  expect(await office.run(...fullRun({ ...nothingTicked, chkCustomerTemplate }, false))).toEqual([])
  expect(await rows(`SELECT count(*) FROM ${table}`)).not.toEqual([[0]])
})

/** What a document comes to, on the screen and on paper. */
async function sumsOf(OrderReqId: number) {
  await openDocument({ OrderReqId })
  const [totals, { orderReq }] = [totalsOf(), order]
  const open = { orderReq, account: order.selectedAccount ?? {}, lines: lines.copy(), totals, signature: '' }
  const { amounts } = printedDocument(open, { vendorCodes: new Map(), customFields: [] }, printRules())
  const counting = amounts.filter(({ amount }) => amount)
  return {
    screen: moneyRows(totals, ORDER).filter(({ amount }) => amount),
    paper: Object.fromEntries(counting.map(({ name, amount }) => [name, amount])),
  }
}

it('a document keeps its sums, whatever the company no longer does', async () => {
  const does = (value: string) => Object.fromEntries(
    ['AcceptPayments', 'EnableTax1', 'ShowDiscount', 'AllowOrderDiscount'].map((name) => [name, value]))
  await office.startDevice(1, 'usual', { ...does('true'), ShowBalance: '' })
  await synchronise(true)
  await openDocument({ OrderTypeId: ORDER, cAccountId: CUSTOMERS[1] })
  await addLine(product(ITEM, { miscAmount: 1 }), { quantity: 10 })
  discountAll(5)
  applyDiscount(10)
  const OrderReqId = await saveDocument()
  await rows('UPDATE OrderReq SET paymentAmount = 20')
  const before = await sumsOf(OrderReqId)
  // 100.00 for the goods, 10% off 105.00, and 8.1% of 94.50.
  expect(before.paper).toEqual({
    subTotal: 100, discount: -5, orderDiscount: -10.5, deposit: 10, tax: 7.65, total: 102.15, payment: 20, balance: 82.15,
  })
  office.changeSettings(does('false'))
  await office.logIn()
  expect(await sumsOf(OrderReqId)).toEqual(before)
})

it.each([1, 7])('in edition %i the office\'s own figures count again once they have come', async (edition) => {
  // They count credits, too.
  office.stored('UPDATE cAccount SET balance = 77')
  const kept = { KeepInventory: 'true', SyncOpenInvoices: 'true', WarehouseId: '3' }
  const left = { KeepInventory: 'false', SyncOpenInvoices: '', WarehouseId: '9' }
  await office.startDevice(edition, 'usual', kept)
  await synchronise(true)
  const before = await seen()
  office.changeSettings(left)
  await office.logIn()
  expect(await seen()).toEqual(before)
  await synchronise()
  const after = await seen()
  await office.startDevice(edition, 'usual', left)
  await synchronise(true)
  expect(after).toEqual(await seen())
  expect(after).not.toEqual(before)
})

it.each([[1, 'known', '3'], [4, 'known', '3'], [7, 'known', '3'], [7, 'unknown', '9']])(
  'in edition %i the stock is that of another van at once, or when its movements have come: %s', async (edition, van, WarehouseId) => {
    await office.startDevice(edition, 'usual')
    await synchronise(true)
    const before = await seen()
    office.changeSettings({ WarehouseId })
    await office.logIn()
    const atOnce = await seen()
    await synchronise()
    const after = await seen()
    expect(atOnce).toEqual(van === 'known' ? after : before)
    await office.startDevice(edition, 'usual', { WarehouseId })
    await synchronise(true)
    expect(after).toEqual(await seen())
    expect(after).not.toEqual(before)
  })

it.each([
  ['cCustomerPrice', true], ['cItemPriceLevel', true], ['cTaxRate', true], ['InventoryItem', true], ['cChat', false],
])('a new database whose %s did not come is still new: %s', async (request, isStillNew) => {
  await office.startDevice(1, 'usual', { EnableTax1: 'true', KeepInventory: 'true' })
  const run = (): Promise<string[]> => office.run(...fullRun({ ...nothingTicked }, session.syncFlag === -1))
  await office.fail('error', request)
  expect(await run()).toHaveLength(1)
  await office.fail('none')
  expect(session.syncFlag).toBe(isStillNew ? -1 : 1)
  expect(await run()).toEqual([])
  expect(session.syncFlag).toBe(1)
})
