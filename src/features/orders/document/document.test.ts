/*
 * Takes documents through opening, changes of customer, new lines and saving in a test company,
 * and checks the numbers, sums and customer data that come out. The steps share the order store:
 * openDocument has to fill it before lines, payments or another customer are set, and the results
 * are read from it or through totalsOf. Some tests leave a promise pending on purpose, to see what
 * the store says in the meantime.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { handleRequest } from '../../../framework/commands'
import { setEdition } from '../../../framework/environment'
import { addRows } from '../../../testing/memoryDatabase'
import { setAccount, setNewCustomer } from '../customer/account'
import { addLine } from '../lines/itemEntry'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { moneyRows } from '../../documents/moneyRows'
import { order, setOrder } from './document'
import { openDocument } from '../saving/opening'
import { saveDocument } from '../saving/saving'
import { totalsOf } from './sums'

beforeEach(openCompany)
afterEach(async () => {
  vi.unstubAllGlobals()
  await forgetSettings()
})

it('numbers what a user writes in several databases of a device in one row, and what others write in another', async () => {
  // This map stands in for localStorage and is created once, outside the loop, so it outlasts each
  // call of openCompany. The numbering can go on from one database to the next only through what
  // is kept here.
  const notes = new Map<string, string>()
  vi.stubGlobal('localStorage', { getItem: (key: string) => notes.get(key) ?? null, setItem: (key: string, value: string) => notes.set(key, value) })
  const numbers: number[] = []
  for (const userId of ['7', '7', '8', '7']) {
    await openCompany()
    await set({ cAccountId: '5001', userId })
    for (let document = 0; document < 2; document++) {
      const announced = await handleRequest('getNewInvoiceNumber')
      await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
      await addLine(product(1), { quantity: 1 })
      await saveDocument()
      expect(String(order.orderReq.OrderReqId)).toBe(announced)
      numbers.push(order.orderReq.OrderReqId)
    }
  }
  // User 7 goes on from 1002 to 1003 in the second database, user 8 starts a row of its own at
  // 1001, and user 7 then continues at 1005.
  expect(numbers).toEqual([1001, 1002, 1003, 1004, 1001, 1002, 1005, 1006])
})

// The highest number known decides, and the document gets the one after it: 2500 told against a
// counter of 1004 gives 2501, against a counter of 2600 it gives 2601. With nothing known the row
// starts at 1001.
it.each([
  ['nothing', '', {}, 1001],
  ["the last one of the user's other device", '2500', { counter: 1004 }, 2501],
  ['the last one of this device, of which the office has not heard', '2500', { counter: 2600 }, 2601],
  ['the stored ones where the counter is missing', '', { stored: 3000 }, 3001],
])('numbers documents on from %s', async (_, told, { counter, stored }: { counter?: number; stored?: number }, next) => {
  await set({ OrderCustomReqNumberLastId: told })
  if (stored) await addRows('OrderReq', [{ OrderReqId: stored }])
  // This has to follow the insert above, because SQLite notes the highest id in sqlite_sequence by
  // itself when a row is added.
  await rows('DELETE FROM sqlite_sequence')
  if (counter) await rows("INSERT INTO sqlite_sequence VALUES ('OrderReq', ?)", [counter])
  await openDocument({ OrderTypeId: 2, cAccountId: 2000 })
  expect(order.orderReq.refNumber).toBe(String(next))
  await addLine(product(1), { quantity: 1 })
  await saveDocument()
  expect(order.orderReq).toMatchObject({ OrderReqId: next, refNumber: String(next) })
})

it('shows what this customer owes, and not the one before', async () => {
  await set({ ShowBalance: 'true', SyncOpenInvoices: 'true' })
  await addRows('cInvoice', [{ cAccountId: 2000, cInvoiceTypeId: 1, totalAmount: 80, paymentAmount: 30, void: 0 }])
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  // The invoice leaves 80 - 30 = 50 open. The document has no lines yet, so its own amount is 0
  // and the total is the old debt alone.
  expect(totalsOf()).toMatchObject({ prevBalance: 50, total: 50, totalAmount: 0 })
  const account = order.selectedAccount!
  // Not awaited at first: the former customer's debt has to be gone at once, not only when the new
  // one has been looked up.
  const other = setAccount({ ...account, cAccountId: 2001 })
  expect(totalsOf().prevBalance).toBe(0)
  await other
  expect(totalsOf().prevBalance).toBe(0)
  // The debt is known when the user has gone on to somebody new.
  const late = setAccount(account)
  setNewCustomer(null)
  await late
  expect(totalsOf().prevBalance).toBe(0)
})

it('without open invoices tells the balance of the card, until the office has the document', async () => {
  await set({ ShowBalance: 'true' })
  await rows('UPDATE cAccount SET balance = 50 WHERE cAccountId = 2000')
  // A function, because the rows have to be worked out anew after each step.
  const told = () => moneyRows(totalsOf(), order.orderReq.OrderTypeId).filter(({ label }) => label === 'Prev-Balance').map(({ amount }) => amount)
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  await addLine(product(1), { quantity: 1 })
  const OrderReqId = await saveDocument()
  // The old balance of 50 and one product at 10 make 60.
  expect([told(), totalsOf().balance]).toEqual([[50], 60])
  // An OrderId above 0 means that the office has accepted the document. From then on the row for
  // the old balance is left out, and only the document's own 10 remain.
  await rows('UPDATE OrderReq SET OrderId = 77')
  await openDocument({ OrderReqId })
  expect([told(), totalsOf().balance]).toEqual([[], 10])
})

// Ten products at 10 make 100. In edition 2 without payments the whole sum counts as paid and the
// balance is 0; in the other two cases only the 20 entered count, which leaves 80.
it.each([[1, '', 20], [2, '', 100], [2, 'true', 20]])('counts what was paid: edition %i, taking payments "%s"', async (edition, AcceptPayments, paid) => {
  setEdition(edition)
  await set({ AcceptPayments })
  await openDocument({ OrderTypeId: 2, cAccountId: 2000 })
  await addLine(product(1), { quantity: 10 })
  setOrder('orderReq', { paymentAmount: 20 })
  expect(totalsOf()).toMatchObject({ totalPayment: paid, balance: 100 - paid })
  setEdition(1)
})

it('delivers a stored document to the customer whom it goes to in the end', async () => {
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  await addLine(product(1), { quantity: 1 })
  const berg = order.selectedAccount!
  await saveDocument()
  // The same cAccountId, so the address already written on the document stays. Only another id, as
  // in the next call, brings in a new name and address.
  await setAccount({ ...berg, address: 'Moved 9' })
  expect(order.orderReq.ShipTo, 'as it was written').toContain('Hof 3')
  await setAccount({ ...berg, cAccountId: 2001, name: 'Other', address: 'Weg 1' })
  expect(order.orderReq).toMatchObject({ cAccountId: 2001, CompanyName: 'Other', ShipTo: 'Weg 1\rChur, GR 7000' })
})

it('names a customer by its own data, and none that is on hold', async () => {
  await set({ CreditHoldStatusValue: '5' })
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  const account = order.selectedAccount!
  await setAccount({ ...account, email: 'anna@berg.example' })
  await setAccount({ ...account, cAccountId: 2001, email: 'other@example.com' })
  expect(order.orderReq).toMatchObject({ cAccountId: 2001, email: 'other@example.com', ShipTo: 'Hof 3\rChur, GR 7000' })
  // Status 5 is the one set above as credit hold. The refusal must come before the document is
  // touched, so it still names customer 2001 afterwards.
  await expect(setAccount({ ...account, cStatusId: 5 })).rejects.toThrow('Credit Hold')
  expect(order.orderReq.cAccountId).toBe(2001)
})
