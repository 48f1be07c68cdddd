import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { formatMoney } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import type { Product } from '../../../database/models'
import { addRows } from '../../../testing/memoryDatabase'
import { ZORRovo } from '../../../framework/zorRovo'
import '../../stock/stockData'
import type { LogLine } from '../../../sync/syncRun'
import { addLine } from '../lines/itemEntry'
import { changeLine } from '../lines/lineChanges'
import { createOrder, type OrderModel } from '../orderModel'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { fakeCard, useShell } from '../../../testing/shell'
import { user } from '../../../testing/user'
import { order, setOrder } from '../document/document'
import { openDocument } from './opening'
import { totalsOf } from '../document/sums'

/**
 * Hoisted because vi.mock moves above the imports, and its factory could not reach an ordinary
 * constant of this module.
 */
const refused = vi.hoisted(() => [] as boolean[])
// Popping uses the refusal up, so one pushed flag leads to one login and the repeated send is not
// refused again.
vi.mock('../../../sync/syncQueue', () => ({ takeLoginRefusal: () => !!refused.pop() }))

const showLogin = vi.fn(async () => true)
/**
 * By default a run ends well but gives no OrderId. sendOrderReq goes by that number and not by the
 * result, so a test that expects a send to succeed has to queue accepted for the run.
 */
const StartSync = vi.fn(async (_: (line: LogLine) => void) => true)
/**
 * Plays the office taking documents. There is no WHERE, so all stored documents get the same
 * numbers; InvoiceId 9 is what the billing test at the end matches.
 */
const accepted = async (): Promise<boolean> => {
  await rows('UPDATE OrderReq SET OrderId = 77, InvoiceId = 9, SyncFlag = 0')
  return true
}
let model: OrderModel

beforeEach(async () => {
  await openCompany()
  useShell()
  Object.assign(ZORRovo, { Order: fakeCard('Order'), Login: { showLogin } })
  // QueueSync is a new mock for each test, so its calls can be compared as a whole list.
  Object.assign(iZOR, { StartSync, QueueSync: vi.fn(), LoggedIn: () => true })
  model = createOrder()
})
afterEach(async () => {
  vi.unstubAllGlobals()
  await forgetSettings()
})

/**
 * Leaves the document open and unsaved. Ten of product 1 come to 100, which the totals in the
 * tests below build on.
 */
async function write(type: number): Promise<void> {
  await openDocument({ OrderTypeId: type, cAccountId: 2000 })
  await addLine(product(1), { quantity: 10 })
}

it('has the customer sign the total that is sent, with all that the invoice has earned', async () => {
  user.looksAt = () => totalsOf().totalAmount
  await set({ OrderSignatureRequired: 'true' })
  await addRows('cItemSpecial', [{ cItemSpecialId: 1, cItemId: 1, cItemSpecialGroupId: 1, cCalculationTypeId: 4, amount: 10, miscAmount: 8,
    startDate: '2020-01-01', endDate: '2999-01-01', active: 1 }])
  await write(2)
  // The special isn't in the total yet: it is settled on approval, which brings 100 down to 80.
  expect(totalsOf().totalAmount).toBe(100)
  // Settling comes before the signature check, so the total is already 80 when this refusal asks
  // for a signature.
  await expect(model.sendOrder()).rejects.toMatchObject({ problem: { needsSignature: true } })
  await model.sendOrder()
  expect(await rows('SELECT cStatusId, totalAmount FROM OrderReq')).toEqual([[2, 80]])
  await set({ OrderSignatureRequired: '' })
  await write(2)
  await model.sendOrder()
  expect(user.saw).toEqual([80, 80, 80])
})

it('tells whoever approves an invoice that was paid before goods were left out what is left of the payment', async () => {
  await openDocument({ OrderTypeId: 2, cAccountId: 2000 })
  const { cItemXrefId } = await addLine(product(1), { quantity: 3 })
  // Paid for three pieces, say 30. With one piece left the total is 10, so 20 is left over, twice
  // the new total.
  setOrder('orderReq', { paymentAmount: totalsOf().totalAmount })
  changeLine(cItemXrefId, { qty: 1 })
  // The answer stops the approval, but the question with the rest of the payment has been read by
  // then.
  user.says = 'no'
  await model.btnSave()
  expect(user.read).toEqual([expect.stringContaining(`${formatMoney(2 * totalsOf().totalAmount)} is left over`)])
})

describe('an invoice that takes more than there is', () => {
  const checked = { KeepInventory: 'true', ShowInventory: 'true', CheckInventory: 'true' }
  const [QUESTION, CASES, UNITS] = ['No changes allowed after Saving invoice! Continue Invoice Approval?', 1, 2]
  /** A case and a half of the first product in a van that has one and a half, and packs of it. */
  async function load(): Promise<void> {
    // The required signature serves as a marker: stock is checked first, so a refusal that asks
    // for a signature shows that no goods were missing.
    await set({ ...checked, OrderSignatureRequired: 'true' })
    await rows('UPDATE cInventoryItem SET runningQty = 18 WHERE cItemId = 1')
    await rows('UPDATE cItem SET packSize = 1 WHERE cItemId = 1')
    await openDocument({ OrderTypeId: 2, cAccountId: 2000 })
  }
  const piece = product(1, { packSize: 1 })
  // The parent makes packs draw on the pieces of product 1: one case of them takes 12 of the 18.
  const pack = product(2, { packSize: 12, parentId: 1 })

  // For example, a case of packs and 7 pieces take 12 + 7 = 19 of 18. The pack's line comes first
  // and sets the case size, so this reads 1[7U] against 1[6U]. Returned goods are no taking and
  // are skipped.
  it.each<[string, [product: Product, quantity: number, unit: number][], string]>([
    ['all that there is', [[piece, 6, CASES], [pack, 1, CASES]], ''],
    ['more on two lines', [[piece, 10, CASES], [piece, 9, CASES]], 'Product 1: 19\u00a0/\u00a018'],
    ['more with its packs', [[pack, 1, CASES], [piece, 7, CASES]], 'Product 2 + Product 1: 1[7U]\u00a0/\u00a01[6U]'],
    ['a piece more', [[pack, 19, UNITS]], 'Product 2: 1[7U]\u00a0/\u00a01[6U]'],
    ['nothing but what comes back', [[piece, -50, CASES]], ''],
  ])('%s', async (_, taken, missing) => {
    await load()
    for (const [one, quantity, cUnitTypeId] of taken) {
      const { cItemXrefId } = await addLine(one, { quantity })
      changeLine(cItemXrefId, { cUnitTypeId })
    }
    const isShort = missing !== ''
    const told = `Insufficient inventory (needed / available):\n${missing}`
    await set({ ForceStockCheck: 'true' })
    await expect(model.btnSave()).rejects.toMatchObject({
      problem: isShort ? { message: told, tab: 'items' } : { needsSignature: true },
    })
    // Without the forced check the same shortage only stands above the approval question, and the
    // invoice can still be approved.
    await set({ ForceStockCheck: '', OrderSignatureRequired: '' })
    await model.btnSave()
    expect(user.read).toEqual([isShort ? `${told}\n\n${QUESTION}` : QUESTION])
    expect(order.orderReq.cStatusId).toBe(2)
  })

  // With a pack size of 1 amounts are written as plain numbers. 3.6 exceeds 3.4 by 0.2, well over
  // the hundredth that counts as missing. Who may not see the stock gets a dash, but is told of
  // the shortage all the same.
  it.each([[3.2, 'true', ''], [3.6, 'true', '3.6\u00a0/\u00a03.4'], [500, '', '500\u00a0/\u00a0–']])(
    'by weight, and whoever may not see the stock: %d', async (quantity, ShowInventory, missing) => {
      await load()
      await set({ ShowInventory, OrderSignatureRequired: '' })
      await rows('UPDATE cInventoryItem SET runningQty = 3.4 WHERE cItemId = 1')
      await addLine(piece, { quantity })
      await model.btnSave()
      const told = missing && `Insufficient inventory (needed / available):\nProduct 1: ${missing}\n\n`
      expect(user.read).toEqual([told + QUESTION])
    })

  it('but not of a service, which has no stock', async () => {
    await load()
    await set({ ForceStockCheck: 'true', OrderSignatureRequired: '' })
    // With inventory 0 and no stock row the query yields NULL, which is read as unlimited, so even
    // the forced check lets it pass.
    await addRows('cItem', [{ cItemId: 9, cItemGroupId: 1, name: 'Delivery', inventory: 0, active: 1 }])
    await addLine(product(9, { packSize: 1 }), { quantity: 1 })
    await model.btnSave()
    expect(user.read).toEqual([QUESTION])
  })

  it('is the user\'s own affair where no stock is checked', async () => {
    await load()
    await addLine(piece, { quantity: 500 })
    // CheckInventory decides first: without it no shortage is looked for, and the forced check has
    // nothing to refuse.
    await set({ CheckInventory: '', OrderSignatureRequired: '', ForceStockCheck: 'true' })
    await model.btnSave()
    expect(user.read).toEqual([QUESTION])
  })
})

it('says what a new customer lacks before the invoice is fixed', async () => {
  await openDocument({ OrderTypeId: 2 })
  model.startNewCustomer()
  await addLine(product(1), { quantity: 1 })
  await model.btnSave()
  // What is lacking is only told here, so the approval question follows and the invoice ends up
  // read-only.
  expect([user.read, order.bReadOnly]).toEqual([['ord_msg_12', expect.stringContaining('Approval?')], true])
})

describe('sending an order', () => {
  it('stores it first, and leaves it open until the office has it', async () => {
    await write(1)
    StartSync.mockImplementationOnce(async (writeLine) => {
      writeLine({ kind: 'error', text: 'Credit line exceeded' })
      return false
    })
    await expect(model.sendOrder()).rejects.toThrow('Credit line exceeded')
    expect([order.bReadOnly, order.orderReq.OrderReqId]).toEqual([false, 1001])
    // The failed send has stored the line under id 1. Changing it makes the next send save again
    // before it uploads.
    changeLine(1, { qty: 4 })
    StartSync.mockImplementationOnce(accepted)
    await model.sendOrder()
    expect([order.bReadOnly, await rows('SELECT qty FROM ItemXref')]).toEqual([true, [[4]]])
  })

  it('says that an order without a connection is safe, and what helps', async () => {
    await write(1)
    StartSync.mockImplementationOnce(async (writeLine) => {
      // Both lines are marked as unreached, so they become the same message, and the set of
      // problems keeps it once.
      for (const text of ['Error (0)', 'Timed_out']) writeLine({ kind: 'error', text, isUnreached: true })
      return false
    })
    await expect(model.sendOrder()).rejects.toThrow(/^gen_msg_36\nsync_waits$/)

    vi.stubGlobal('navigator', { onLine: false })
    // Logged out as well, to show that the missing connection is noticed before anybody is asked
    // to log in.
    Object.assign(iZOR, { LoggedIn: () => false })
    await expect(model.sendOrder()).rejects.toThrow(/^gen_msg_36\nsync_waits$/)
    expect(showLogin).not.toHaveBeenCalled()
  })

  it('goes on once a user whom the office refused has logged in again', async () => {
    await write(1)
    refused.push(true)
    // The first run fails without an error line; the pushed refusal then leads to the login, and
    // the second run delivers.
    StartSync.mockResolvedValueOnce(false).mockImplementationOnce(accepted)
    await model.sendOrder()
    expect([showLogin.mock.calls.length, order.orderReq.OrderId]).toEqual([1, 77])
  })
})

it('sends what has moved the stock before a count together with it', async () => {
  const approved = { cStatusId: 2, cAccountId: 1001, void: 0, SyncFlag: 100 }
  await addRows('OrderReq', [
    { ...approved, OrderReqId: 1001, OrderTypeId: 2, insertDateTime: '2026-12-22T09:30:00+01:00' },
    { ...approved, OrderReqId: 1002, OrderTypeId: 13, insertDateTime: '2026-12-22T10:30:00+01:00' },
  ])
  // Already approved, so sendOrder goes straight to sending. The invoice from an hour earlier must
  // be queued ahead of the count.
  await openDocument({ OrderReqId: 1002 })
  StartSync.mockImplementationOnce(accepted)
  await model.sendOrder()
  expect(vi.mocked(iZOR.QueueSync).mock.calls).toEqual([['Order', 1001], ['Order', 1002]])
})

it('takes payments for stored documents only', async () => {
  await write(1)
  await model.takePayment()
  expect(user.read).toEqual(['Please save New_Ord before adding payment!'])
})

it('stores an invoice for its payment: its own button would approve it', async () => {
  const initPayment = vi.fn(async () => ({ cPaymentId: -1, amount: 100, applications: [] }))
  Object.assign(ZORRovo, { PaymentEdit: { initPayment } })
  await write(2)
  await model.takePayment()
  expect(initPayment).toHaveBeenCalledWith({ OrderReqId: 1001, cAccountId: 2000, totalAmount: 100 })
  // Status 0 shows that it was stored without approval, and the empty list that no question was
  // asked.
  expect([user.read, order.orderReq.cStatusId, order.orderReq.paymentAmount]).toEqual([[], 0, 100])
  // The setup before each test doesn't replace this screen, so it would stay for the tests that
  // follow.
  delete ZORRovo.PaymentEdit
})

it('has a new customer pay what is stored, under the number that the customer has until the office gives one', async () => {
  await set({ AcceptPayments: 'true' })
  const initPayment = vi.fn(async () => ({ cPaymentId: -1, amount: 50, applications: [] }))
  Object.assign(ZORRovo, { PaymentEdit: { initPayment } })
  await openDocument({ OrderTypeId: 1 })
  model.startNewCustomer()
  await addLine(product(1), { quantity: 10 })
  await model.save()
  // Not saved here: takePayment has to store the change first, so the payment screen gets 120 and
  // not 100. With 50 paid, 70 remains.
  changeLine(1, { qty: 12 })
  await model.takePayment()
  const [[misc2Id, totalAmount]] = await rows('SELECT misc2Id, totalAmount FROM OrderReq')
  expect(initPayment).toHaveBeenCalledWith({ OrderReqId: 1001, cAccountId: Number(`999${misc2Id}`), totalAmount })
  expect([totalAmount, totalsOf().balance, order.isChanged]).toEqual([120, 70, false])
  delete ZORRovo.PaymentEdit
})

it('counts an invoice that the office has billed once, not as an old debt too', async () => {
  await set({ ShowBalance: 'true', SyncOpenInvoices: 'true' })
  await write(2)
  await model.btnSave()
  StartSync.mockImplementationOnce(accepted)
  const open = { cAccountId: 2000, cInvoiceTypeId: 1, void: 0 }
  // Invoice 9 is the open document itself, as accepted numbers it; only invoice 8 is older debt.
  // So the balance is 100 + 30 = 130, not 230.
  await addRows('cInvoice', [[9, 100], [8, 30]].map(([cInvoiceId, totalAmount]) => ({ ...open, cInvoiceId, totalAmount })))
  await model.sendOrder()
  expect(totalsOf()).toMatchObject({ prevBalance: 30, balance: 130 })
})
