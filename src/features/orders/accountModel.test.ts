/*
 * Checks what becomes of an open document when its account is entered, picked or replaced: its
 * addresses, prices, order history and the records of new customers. Before each test a company is
 * set up and a document opened. The tests then drive the account model, which works on the shared
 * order and lines, and read the outcome there or, after saveDocument, from the tables. New
 * customers share the account number 999 on the document and are told apart by misc2Id.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { accountIdOf } from '../../database/newAccounts'
import { handleRequest } from '../../framework/commands'
import { setEdition } from '../../framework/environment'
import { addRows } from '../../testing/memoryDatabase'
import { customers } from '../customers/state'
import { changeHeader, order, setOrder } from './document/document'
import { openDocument } from './saving/opening'
import { saveDocument } from './saving/saving'
import { totalsOf } from './document/sums'
import { addLine } from './lines/itemEntry'
import { setQuantity } from './lines/lineChanges'
import { lines } from './document/lines'
import { forgetSettings, openCompany, product, rows, set } from '../../testing/company'
import { user } from '../../testing/user'
import { setNewCustomer } from './customer/account'
import { createAccountModel } from './accountModel'

const screen: Parameters<typeof createAccountModel>[0] = { ask: (work) => work(), pickFrom: async () => {}, showItems: (fill) => fill() }
const model = createAccountModel(screen)

beforeEach(async () => {
  await openCompany()
  await openDocument({ OrderTypeId: 1 })
})
afterEach(async () => {
  setEdition(1)
  await forgetSettings()
})

it('puts an account on the document by its number, and nothing for a number that means none', async () => {
  for (const none of ['', '0', '999', '1001']) await model.enterAccount(none)
  expect(order.orderReq.cAccountId).toBe(0)
  await expect(model.enterAccount('77')).rejects.toThrow('77')
  await model.enterAccount(' 2000 ')
  expect(order.orderReq).toMatchObject({ cAccountId: 2000, CompanyName: 'Berg Bakery', ShipTo: 'Hof 3\rChur, GR 7000' })
})

it('delivers to a new customer at the address that was entered, without a country that nobody was asked for', async () => {
  await set({ CreateNewAccounts: 'true' })
  await model.enterAccount('999')
  setNewCustomer({ ...order.newCustomer!, address: 'Hof 3', city: 'Chur', state: 'GR', zipCode: '7000' })
  expect([order.orderReq.ShipTo, order.orderReq.BillTo]).toEqual(['Hof 3\rChur, GR 7000', 'Hof 3\rChur, GR 7000'])
})

it('sends no copy to the new customer whose place a known one takes', async () => {
  await set({ CreateNewAccounts: 'true' })
  await model.enterAccount('999')
  setNewCustomer({ ...order.newCustomer!, email: 'ida@kiosk.example' })
  await model.enterAccount('2000')
  expect(order.orderReq).toMatchObject({ cAccountId: 2000, email: '' })
})

/** What happens after the first order of a new customer is stored. */
const afterFirst: Record<string, [steps: () => Promise<unknown>, ordersOf: string[], known: string[]]> = {
  'another new one is entered on their next order': [async () => {
    await orderAgain()
    await enterNew('Second')
  }, ['First', 'Second'], ['First', 'Second']],
  'another new one takes over one of their orders': [async () => {
    await orderAgain()
    await saveDocument()
    await enterNew('Second')
  }, ['First', 'Second'], ['First', 'Second']],
  'another new one takes over their only order': [() => enterNew('Second'), ['Second'], ['Second']],
  'a known one takes over their order, and they order again': [async () => {
    // Has to be read before account 2000 goes on the document, since it is worked out from the
    // order's current header.
    const key = accountIdOf(order.orderReq)
    await model.enterAccount('2000')
    await saveDocument()
    await openDocument({ OrderTypeId: 1, cAccountId: key })
    await addLine(product(1), { quantity: 1 })
  }, ['Berg Bakery', 'First'], ['First']],
}
async function enterNew(name: string): Promise<void> {
  await model.enterAccount('999')
  setNewCustomer({ ...order.newCustomer!, name, contact: 'Ida', address: 'Weg 1', city: 'Chur' })
}
async function orderAgain(): Promise<void> {
  // Taken before openDocument starts another order. Passing misc2Id on is what makes the next
  // document belong to the same new customer rather than to another one.
  const { newCustomer, orderReq: { misc2Id } } = order
  await openDocument({ OrderTypeId: 1 })
  setNewCustomer({ ...newCustomer! }, misc2Id)
  await addLine(product(1), { quantity: 1 })
}

it.each(Object.entries(afterFirst))('each new customer keeps their own orders when %s', async (_, [steps, orders, known]) => {
  await set({ CreateNewAccounts: 'true' })
  await enterNew('First')
  await addLine(product(1), { quantity: 1 })
  changeHeader({ sign: 'data:,First' })
  await saveDocument()
  await steps()
  // The signature 'data:,First' was given for the first order. Neither a further document nor a
  // change of customer on the same one may carry it along.
  expect(order.orderReq).toMatchObject({ cAccountId: 999, sign: '' })
  await saveDocument()
  const names = async (query: string) => (await rows(query)).flat()
  // Rebuilds a new customer's own key from the shared 999: with misc2Id 1234 the text '9991234'
  // becomes the number 9991234, which is looked up in cAccount. Other orders join on cAccountId as
  // it is.
  expect(await names(`SELECT name FROM OrderReq JOIN cAccount ON cAccount.cAccountId = iif(OrderReq.cAccountId = 999,
    CAST('999' || misc2Id AS INTEGER), OrderReq.cAccountId) ORDER BY OrderReqId`)).toEqual(orders)
  // Leaves out the known accounts 2000 and 2001. Where 'Second' takes over the only order of
  // 'First', the record of 'First' has to be gone as well.
  expect(await names('SELECT name FROM cAccount WHERE cAccountId > 2001 ORDER BY name')).toEqual(known)
})

it('keeps an address that was typed for the copy while the new customer is entered', async () => {
  await set({ CreateNewAccounts: 'true' })
  await model.enterAccount('999')
  changeHeader({ email: 'buyer@kiosk.example' })
  setNewCustomer({ ...order.newCustomer!, name: 'Ida', email: 'ida@kiosk.example' })
  expect(order.orderReq).toMatchObject({ CompanyName: 'Ida', email: 'buyer@kiosk.example' })
})

it('takes the customer who was picked as they are now, however old the list is', async () => {
  // Fetched before the tax settings change and handed over as the selection in pickFrom, so this
  // row is out of date. The expected tax, 8.1 percent of 100, calls for the customer to be read
  // again after picking.
  const listed = await handleRequest('getCustomerById', { key: 2000 })
  await set({ EnableTax1: 'true', TaxRate: '8.1' })
  const picking = createAccountModel({
    ask: (work) => work(), showItems: (fill) => fill(),
    pickFrom: async (_name, _title, picked) => {
      customers.selectedAccount = listed
      await picked()
    },
  })
  await picking.chooseCustomer()
  await addLine(product(1), { quantity: 1, price: 100 })
  expect(totalsOf().taxAmount).toBe(8.1)
})

it('keeps the prices of a signed document whose customer is picked once more', async () => {
  await model.enterAccount('2000')
  await addLine(product(1), { quantity: 1 })
  // The line was priced at 10 before this. Entering the same account again leaves that price
  // alone; a different account makes the line take its price anew, which gives 12.
  await rows('UPDATE cItem SET listPrice = 12')
  await model.enterAccount('2000')
  expect(lines.records.map(({ price }) => price)).toEqual([10])
  await model.enterAccount('2001')
  expect(lines.records.map(({ price }) => price)).toEqual([12])
})

it('finds reference numbers however they are written', async () => {
  await set({ EnableRefNumber: 'true' })
  await addRows('cAccount', [{ cAccountId: 2003, cContactId: 2003, cContactTypeId: 1, name: 'Quay', refNumber: 'AB-7', active: 1 }])
  await model.enterAccount('ab-7')
  expect(order.orderReq.cAccountId).toBe(2003)
})

it('never takes a document\'s number for that of its new customer', async () => {
  await set({ EnableRefNumber: 'true' })
  // The reference number 1001 below equals this order's number, and the customer's key is 999
  // followed by the order's misc2Id 1234. Entering 1001 must not find that customer, whether the
  // order still exists or has been deleted.
  await addRows('OrderReq', [{ OrderReqId: 1001, OrderTypeId: 1, cAccountId: 999, misc2Id: 1234 }])
  await addRows('cAccount', [{ cAccountId: 9_991_234, cContactId: 9_991_234, name: 'New Kiosk', refNumber: '1001', active: 1 }])
  await expect(model.enterAccount('1001')).rejects.toThrow('not_found')
  await rows('DELETE FROM OrderReq')
  await expect(model.enterAccount('1001'), 'their order went to somebody else').rejects.toThrow('not_found')
  expect(order.orderReq.cAccountId).toBe(0)
})

it.each([[2002, 'Berg Station'], [2000, 'Berg Bakery']])('delivers to the shop of the chain that is chosen, with all that was entered: %i', async (shop, name) => {
  await set({ ShowParentAccountsOnly: 'true' })
  await addRows('cAccount', [{ cAccountId: 2002, cContactId: 2002, cContactTypeId: 1, name: 'Berg Station', parentId: 1900, active: 1 }])
  await model.enterAccount('2001')
  await addLine(product(1), { quantity: 3 })
  // Entering 2000 lets the user choose a shop of the chain, and this is the answer given. It
  // decides the account even where it differs from the number entered, while the line with
  // quantity 3 stays.
  user.picks = shop
  await model.enterAccount('2000')
  expect([order.orderReq.cAccountId, order.orderReq.CompanyName, lines.records.map(({ qty }) => qty)]).toEqual([shop, name, [3]])
})

it('shows what this customer had before, and nothing of the last one', async () => {
  setEdition(5)
  await set({ OrderShowTemplate: 'true' })
  const had = { QtyH1: 12, QtyH2: 6, HistDate1: '2026-01-05', HistDate2: '2026-01-01', LastPrice: 9, CurrentPrice: 9, cUnitTypeId: 1, active: 1 }
  // QtyH1 comes after the spread and overrides the 12, so qty1 tells whose history a line shows.
  // Account 2000 has products 1 and 2 in its template, account 2001 just product 2.
  await addRows('cCustomerTemplate', [[2000, 1], [2000, 2], [2001, 2]].map(([cAccountId, cItemId]) => ({ ...had, cAccountId, cItemId, QtyH1: cAccountId })))
  await model.enterAccount('2000')
  for (const { cItemXrefId } of lines.records) await setQuantity(cItemXrefId, 3)
  const history = () => lines.records.map(({ cItemId, qty, qty1, H1, lastprice }) => [cItemId, qty, qty1, H1, lastprice])
  expect(history()).toEqual([[1, 3, 2000, '2026-01-05', 9], [2, 3, 2000, '2026-01-05', 9]])
  await model.enterAccount('2001')
  // Product 1 isn't in the template of 2001: its line loses the history and moves to the end, but
  // keeps the quantity that was entered.
  expect(history()).toEqual([[2, 3, 2001, '2026-01-05', 9], [1, 3, '', '', '']])
  // A stored document gets no other template.
  await saveDocument()
  await model.enterAccount('2000')
  expect(history()).toEqual([[2, 3, '', '', ''], [1, 3, '', '', '']])
})

it('keeps the account of a document that belongs to a store visit, and of no other one', async () => {
  setEdition(2)
  await set({ ActivityInProgress: '2000|1' })
  await model.enterAccount('2001')
  expect(order.orderReq.cAccountId).toBe(2001)
  // From here the document belongs to a store visit. Until now its account could be changed
  // although ActivityInProgress names 2000; after this, entering 2000 leaves 2001 in place without
  // an error.
  setOrder('orderReq', { accountStartEndTimeId: 7 })
  await model.enterAccount('2000')
  expect(order.orderReq.cAccountId).toBe(2001)
})

it('saves the order of another new customer, although its user has waited for no answer', async () => {
  await set({ CreateNewAccounts: 'true' })
  await enterNew('First')
  await addLine(product(1), { quantity: 1 })
  await saveDocument()
  // Starts the work but returns a promise that never settles, so whatever awaits ask doesn't go
  // on. Saving must still turn the one stored order over to 'Second' without adding another row.
  const tooLate = createAccountModel({ ...screen, ask: (work) => new Promise(() => void work()) })
  void tooLate.enterAccount('999')
  setNewCustomer({ ...order.newCustomer!, name: 'Second', contact: 'Ida', address: 'Weg 1', city: 'Chur' })
  await saveDocument()
  expect(await rows('SELECT CompanyName FROM OrderReq')).toEqual([['Second']])
})
