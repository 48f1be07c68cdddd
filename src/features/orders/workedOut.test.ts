import { beforeEach, expect, it } from 'vitest'
import '../../commands'
import { formatMoney } from '../../database/formats'
import { handleRequest } from '../../framework/commands'
import { rows } from '../../testing/company'
import { useSampleOffice } from '../../testing/sampleOffice'
import { user } from '../../testing/user'
import { moneyRows } from '../documents/moneyRows'
import { searchBy } from '../products/searchCodes'
import { products } from '../products/state'
import { order, totalsOf } from './document/document'
import { openDocument } from './document/opening'
import { saveDocument, saveWithSpecials } from './document/saving'
import { setQuantity } from './lines/lineChanges'
import { createItemEntry } from './lines/itemEntryModel'
import { lines } from './lines/lines'

/** Documents that were worked out by hand, at the sample company's prices and 2.6% VAT. */

const { run, stored } = useSampleOffice(1)
const CUSTOMER = 106565
const [ORDER, CREDIT, RMA] = [1, 4, 6]
const model = createItemEntry(() => {})

beforeEach(async () => {
  expect(await run('Customers', 'Products', 'CustomerPrice', 'InventoryItem', 'cRMAItem')).toEqual([])
  products.documentInHand = () => ({ cAccountId: CUSTOMER, OrderTypeId: order.orderReq.OrderTypeId })
})

/** As it is typed, and read on the way. */
async function enter(code: string, quantity: string): Promise<void> {
  model.typeCode(code)
  if (quantity.endsWith('U')) await model.toggleUnits()
  await model.typeQuantity(quantity.replace('U', ''))
  await model.add()
}

async function returnFirst(): Promise<void> {
  const { records } = await handleRequest('searchProducts', { ...products.documentInHand(), filterBy: searchBy.code, filterValue: '10069' })
  model.pick(records[0])
  await model.typeQuantity('1')
  await model.add()
}
const lower = (quantity: number) => (): Promise<void> => setQuantity(lines.records[0].cItemXrefId, quantity)

type Step = [code: string, quantity: string] | (() => unknown)

const onScreen = (): string[] => [
  ...lines.records.map(({ qty, total }) => `${qty}: ${formatMoney(total)}`),
  ...moneyRows(totalsOf(), order.orderReq.OrderTypeId).filter(({ amount }) => amount).map(({ label, amount }) => `${label} ${formatMoney(amount)}`),
]

it.each<[string, number, Step[], string[]]>([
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
])('%s: screen, device and office agree', async (_, OrderTypeId, steps, expected) => {
  await openDocument({ OrderTypeId, cAccountId: CUSTOMER })
  model.reset()
  for (const step of steps) await (Array.isArray(step) ? enter(...step) : step())
  expect([user.read, onScreen()]).toEqual([[], expected])

  const OrderReqId = await saveDocument()
  const { totalAmount, taxAmount } = totalsOf()
  expect(await rows('SELECT totalAmount, taxAmount FROM OrderReq WHERE OrderReqId = ?', [OrderReqId])).toEqual([[totalAmount, taxAmount]])
  await openDocument({ OrderReqId })
  expect(onScreen()).toEqual(expected)

  expect(await run()).toEqual([])
  const [[total, tax, goods]] = stored(`SELECT content ->> 'totalAmount' + 0, content ->> 'taxAmount' + 0,
    (SELECT sum(round(value ->> 'qty' * (value ->> 'price' + iif(value ->> 'qty' > 0, value ->> 'miscAmount', 0)), 2)) FROM json_each(content, '$.lines'))
    FROM received WHERE kind = 'newOrder' ORDER BY rowid DESC LIMIT 1`)
  expect([total, tax, Number(goods).toFixed(2)]).toEqual([totalAmount, taxAmount, (totalAmount - taxAmount).toFixed(2)])
})
