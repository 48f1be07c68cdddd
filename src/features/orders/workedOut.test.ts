/*
 * Takes documents from the first typed code to the office, and compares their amounts at each
 * stop. A case opens a document, carries out its steps and checks the screen against figures that
 * were worked out beforehand. The document is then stored, its sums are read from the database,
 * and it is opened again to show the same. At last run sends it, and the lines that the office
 * received are added up anew.
 */
import { beforeEach, expect, it } from 'vitest'
import '../../commands'
import { formatMoney } from '../../database/formats'
import { handleRequest } from '../../framework/commands'
import { roundMoney } from '../../framework/values'
import { rows } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import { useSampleOffice } from '../../testing/sampleOffice'
import { user } from '../../testing/user'
import { needsApproval } from '../documents/documentTypes'
import { moneyRows } from '../documents/moneyRows'
import { searchBy } from '../products/searchCodes'
import { products } from '../products/state'
import { order } from './document/document'
import { loadLines, openDocument } from './saving/opening'
import { approveDocument, saveDocument, saveWithSpecials } from './saving/saving'
import { totalsOf } from './document/sums'
import { applyDiscount, discountAll, setQuantity } from './lines/lineChanges'
import { settleInvoice } from './lines/lineSpecials'
import { createItemEntry } from './lines/itemEntryModel'
import { lines } from './document/lines'

/** Documents that were worked out by hand, at the sample company's prices and 2.6% VAT. */

const { run, stored } = useSampleOffice(1)
/**
 * Taken by the cases that name no customer.
 */
const CUSTOMER = 106565
/** It has prices of its own, and a template. */
const HOTEL = 131801
/**
 * The values of OrderTypeId that the cases use.
 */
const [ORDER, INVOICE, CREDIT, RMA] = [1, 2, 4, 6]
/**
 * All cases share it, so each one resets it before its first step.
 */
const model = createItemEntry(() => {})

beforeEach(async () => {
  // Prices, templates and returnable items must be on the device before a document is opened. The
  // function below is asked at each search, so it answers for the document that is open then.
  expect(await run('Customers', 'Products', 'CustomerPrice', 'InventoryItem', 'cRMAItem', 'CustomerTemplate')).toEqual([])
  products.documentInHand = () => ({ cAccountId: order.orderReq.cAccountId, OrderTypeId: order.orderReq.OrderTypeId })
})

/** As it is typed, and read on the way. */
async function enter(code: string, quantity: string): Promise<void> {
  // The code comes first, since units and quantity belong to the product that it finds. A "U" at
  // the end isn't typed: "5U" switches to units and then enters 5. A minus sign stays, and makes a
  // return.
  model.typeCode(code)
  if (quantity.endsWith('U')) await model.toggleUnits()
  await model.typeQuantity(quantity.replace('U', ''))
  await model.add()
}

/**
 * Picks a found record instead of typing the code, because the record of an RMA brings the price
 * of its invoice: 48.05, where the credit of the same product above is at 40.85.
 */
async function returnFirst(): Promise<void> {
  const { records } = await handleRequest('searchProducts', { ...products.documentInHand(), filterBy: searchBy.code, filterValue: '10069' })
  model.pick(records[0])
  await model.typeQuantity('1')
  await model.add()
}
/**
 * Gives back a step. The line is looked up only when the step runs, as there are no lines yet when
 * the table of cases is built.
 */
const lower = (quantity: number) => (): Promise<void> => setQuantity(lines.records[0].cItemXrefId, quantity)

const listTemplate = (): Promise<void> => loadLines({ from: 'template', cAccountId: HOTEL })

/** By code, as the scan of a visit has found them lacking. */
const count = (counted: Record<string, number>) => async (): Promise<void> => {
  // Any numbers do, as long as the result points to the visit and the details to the result.
  const [visit, result] = [7, 8]
  await addRows('cActivityResult', [{ cActivityResultId: result, cActivityTypeId: 3, cAccountStartEndTimeId: visit }])
  // Keys that look like whole numbers come in ascending order, whatever order they were written
  // in, so the details are added by rising code.
  for (const [code, miscValue] of Object.entries(counted)) {
    const [[cItemId]] = await rows('SELECT cItemId FROM cItem WHERE code = ?', [code])
    await addRows('cActivityResultDetail', [{ cActivityResultId: result, cItemId, miscValue }])
  }
  await loadLines({ from: 'visit', visit, OrderTypeId: order.orderReq.OrderTypeId })
}

/**
 * Either something to type or something to do; the test tells them apart by whether it is an
 * array.
 */
type Step = [code: string, quantity: string] | (() => unknown)

/**
 * Leaves out lines without a quantity, such as those of a template that nobody filled in, and sums
 * of 0. The cases therefore list only what counts.
 */
const onScreen = (): string[] => [
  ...lines.records.filter(({ qty }) => qty).map(({ qty, total }) => `${qty}: ${formatMoney(total)}`),
  ...moneyRows(totalsOf(), order.orderReq.OrderTypeId).filter(({ amount }) => amount).map(({ label, amount }) => `${label} ${formatMoney(amount)}`),
]

// VAT is taken on what is left after credits and discounts, deposits included. Two with a deposit
// of 7.00 each come to 43.20 + 14.00 = 57.20; 2.6% of that is 1.4872, so 1.49, and the balance is
// 58.69. With a return it is 122.55 - 87.35 = 35.20, which gives 0.92 and 36.12.
it.each<[string, number, Step[], string[], customer?: number]>([
  ['a special', ORDER, [['10069', '3']], ['3: $122.55', 'Total $122.55', 'VAT $3.19', 'Balance $125.74']],
  ['the price for twenty, and for nineteen', ORDER, [['10204', '20'], lower(19)], ['19: $889.20', 'Total $889.20', 'VAT $23.12', 'Balance $912.32']],
  ['a group that counts together', ORDER, [['10141', '6'], ['10181', '5'], saveWithSpecials],
    ['6: $356.59', '5: $227.29', 'Total $583.88', 'VAT $15.18', 'Balance $599.06']],
  ['free goods that shrink', ORDER, [['10131', '10'], saveWithSpecials, lower(5)],
    ['5: $528.50', '1: $0.00', 'Total $528.50', 'VAT $13.74', 'Balance $542.24']],
  ['a part of a case', ORDER, [['10054', '5U']], ['5: $18.79', 'Total $18.79', 'VAT $0.49', 'Balance $19.28']],
  ['a deposit', ORDER, [['10001', '2']], ['2: $57.20', 'Total $43.20', 'Deposit $14.00', 'VAT $1.49', 'Balance $58.69']],
  ['a return, beside what is sold', ORDER, [['10069', '3'], ['10096', '-1']],
    ['3: $122.55', '-1: -$87.35', 'Total $122.55', 'Credit -$87.35', 'VAT $0.92', 'Balance $36.12']],
  ['a credit at today\'s price', CREDIT, [['10069', '1']], ['1: $40.85', 'Total $40.85', 'VAT $1.06', 'Balance $41.91']],
  ['an RMA at its invoice\'s price', RMA, [returnFirst], ['1: $48.05', 'Total $48.05', 'VAT $1.25', 'Balance $49.30']],
  // 4 at 20.10 instead of 22.85, 2 at 56.35 instead of 64.05 with 6.00 each on top, 5 of a dozen at 42.35.
  ['the prices of a template', ORDER, [listTemplate, ['10285', '4'], ['10313', '2'], ['10271', '5U']],
    ['5: $17.65', '4: $80.40', '2: $124.70', 'Total $210.75', 'Deposit $12.00', 'VAT $5.79', 'Balance $228.54'], HOTEL],
  // 116.45 for this customer, and 20 at 37.45: 865.45, of which 86.545 are 10%.
  ['a discount off the document', ORDER, [['10204', '20'], ['10211', '1'], () => applyDiscount(10)],
    ['20: $749.00', '1: $116.45', 'Total $865.45', 'Discount (Order) -$86.55', 'VAT $20.25', 'Balance $799.15'], HOTEL],
  // 6 at 59.432 and 5 at 45.4575, less 2.97 and 2.27 each.
  ['an invoice of a group, with 5% off its lines', INVOICE, [['10141', '6'], ['10181', '5'], settleInvoice, () => discountAll(5)],
    ['6: $338.77', '5: $215.94', 'Total $583.88', 'Discount -$29.17', 'VAT $14.42', 'Balance $569.13'], HOTEL],
  // 3 at 27.90 instead of 31.70, 2 at 40.85 instead of 48.05, 1 at 10.45 instead of 11.90 with 7.00 on top.
  ['an invoice that was counted in a scan', INVOICE, [count({ 10069: 2, 10103: 1, 10175: 3 })],
    ['2: $81.70', '1: $17.45', '3: $83.70', 'Total $175.85', 'Deposit $7.00', 'VAT $4.75', 'Balance $187.60'], HOTEL],
  // 3 at 8.85, and a quarter of a case at 20.10.
  ['a credit of cases and units', CREDIT, [['10185', '3'], ['10285', '6U']],
    ['3: $26.55', '6: $5.03', 'Total $31.58', 'VAT $0.82', 'Balance $32.40'], HOTEL],
])('%s: screen, device and office agree', async (_, OrderTypeId, steps, expected, cAccountId = CUSTOMER) => {
  await openDocument({ OrderTypeId, cAccountId })
  model.reset()
  // One after another, since a step works on the lines that the one before it left.
  for (const step of steps) await (Array.isArray(step) ? enter(...step) : step())
  // Both are compared at once, so that a failure also shows what the user was told.
  expect([user.read, onScreen()]).toEqual([[], expected])

  // Types that need approval are approved instead of merely saved; both ways give the number of
  // the document.
  const OrderReqId = await (needsApproval(OrderTypeId) ? approveDocument() : saveDocument())
  const { totalAmount, taxAmount } = totalsOf()
  expect(await rows('SELECT totalAmount, taxAmount FROM OrderReq WHERE OrderReqId = ?', [OrderReqId])).toEqual([[totalAmount, taxAmount]])
  // Now the lines come from the database, so a price or discount that wasn't stored would change
  // the screen.
  await openDocument({ OrderReqId })
  expect(onScreen()).toEqual(expected)

  expect(await run()).toEqual([])
  // The latest new order is the one that was just sent. Adding 0 in the query below turns a text
  // into a number.
  const received = `FROM received WHERE rowid = (SELECT max(rowid) FROM received WHERE kind = 'newOrder')`
  const [[total, tax, discount]] = stored(`SELECT content ->> 'totalAmount' + 0, content ->> 'taxAmount' + 0, content ->> 'discountAmount' + 0 ${received}`)
  const sent = stored(`SELECT value ->> 'qty', value ->> 'price', value ->> 'discount', value ->> 'miscAmount'
    FROM (SELECT content ${received}), json_each(content, '$.lines')`) as number[][]
  // Rounds the price and the discount of each line on their own before adding them up. A deposit
  // counts only for what is sold, not for a return: 2 at 21.60 with 7.00 each give 43.20 + 14.00 =
  // 57.20.
  const goods = sent.reduce((sum, [qty, price, off, deposit]) =>
    sum + roundMoney(qty * price) - roundMoney(qty * off) + (qty > 0 ? roundMoney(qty * deposit) : 0), 0)
  // The discount on the whole document comes off after the lines. What remains must be the total
  // without its tax; rounding removes the tiny remainders of floating-point sums.
  expect([total, tax, roundMoney(goods - Number(discount))]).toEqual([totalAmount, taxAmount, roundMoney(totalAmount - taxAmount)])
})
