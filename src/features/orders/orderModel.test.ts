/*
 * Plays whole user flows on an order model against a test company and fake screens: taking orders,
 * leaving them, signing, visits, and opening one document over another. The model works on
 * imported shared state, so a test calls the model and then reads `order`, `lines`, `recording` or
 * the stored rows. `user.says` is the answer given to questions, and `user.read` collects the keys
 * of the messages that appeared, in order. Lists hand their choice back through
 * `shell.callbackfn`, which the tests call in place of a tap. Where a promise is not awaited, the
 * order of the steps is itself what is tested.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createCustomerList } from '../customers/customerList'
import { customers } from '../customers/state'
import type { Contact } from '../../database/models'
import { iZOR } from '../../database/iZOR'
import { recording } from '../../database/state'
import { handleRequest } from '../../framework/commands'
import { addRows } from '../../testing/memoryDatabase'
import { buildOnFirstUse, ZORRovo } from '../../framework/zorRovo'
import '../products/productData'
import { shell } from '../../shell/state'
import '../stock/stockData'
import { changeHeader, order } from './document/document'
import { saveDocument } from './saving/saving'
import { keepUnsaved } from './saving/unsavedDocument'
import { addLine } from './lines/itemEntry'
import { changeLine, setQuantity } from './lines/lineChanges'
import { lines } from './document/lines'
import { createOrderMenu } from './orderMenu'
import { createOrder, type OrderModel } from './orderModel'
import { orderTitle } from '../documents/documentTitle'
import { forgetSettings, openCompany, product, rows, set } from '../../testing/company'
import { fakeCard, useShell } from '../../testing/shell'
import { user } from '../../testing/user'
import { showFailure } from '../../ui'

/**
 * Built anew before each test, after the company and the cards that it works with are in place.
 */
let model: OrderModel
let screen: ReturnType<typeof useShell>
beforeEach(async () => {
  await openCompany()
  screen = useShell()
  // `screen.shown()` gives the name that a fake card was made with, so the names here are those
  // that the expectations compare.
  ZORRovo.Order = fakeCard('Order') as unknown as typeof ZORRovo.Order
  for (const name of ['Products', 'Customers']) buildOnFirstUse({ [name]: async () => fakeCard(name) })
  // Editing all lines has to bring up a card of its own: the template test tells by the name
  // OrderEditList that opening a document went there.
  const editList = fakeCard('OrderEditList')
  buildOnFirstUse({ OrderEditList: async () => ({ ...editList, editAllItems: () => ZORRovo.Main!.switchCards(editList) }) })
  model = createOrder()
})
afterEach(forgetSettings)

/**
 * Takes the way of someone who types: `add` has to find the product by its code, since nothing was
 * picked. A code that isn't found therefore fails here and not earlier.
 */
async function enter(code: string, quantity: string): Promise<void> {
  model.entry.typeCode(code)
  model.entry.typeQuantity(quantity)
  await model.entry.add()
}
/**
 * Pairs of code and quantity in the order of the lines, so a comparison also fails when a line
 * stands in the wrong place.
 */
const quantities = (): [string, number][] => lines.records.map(({ code, qty }) => [code, qty])

it('takes an order: customer, product, quantity, save', async () => {
  await model.isNewOrder('NewOrder')
  expect([order.orderReq.OrderTypeId, model.screen.tab, screen.shown()]).toEqual([1, 'account', 'Order'])
  await model.chooseCustomer()
  expect(screen.shown()).toBe('Customers')
  // Does what the customer list does on a tap: the choice is put into the shared state first, and
  // then the callback reads it from there. The other way round, it would find no customer.
  customers.selectedAccount = (await handleRequest('getCustomerDetails', { key: 2000 })) as Contact
  await shell.callbackfn!()
  expect([screen.shown(), model.screen.tab, order.orderReq.CompanyName]).toEqual(['Order', 'items', 'Berg Bakery'])

  await model.showSearchProducts()
  // Lists write prices as money.
  await shell.callbackfn!({ ...product(1), price: '$1,010.00' })
  // The callback has to be gone after one use, or a later choice from a list would land in this
  // entry. The focus on the quantity lets the user type on at once.
  expect([screen.shown(), shell.callbackfn, model.entry.entry.focus.field]).toEqual(['Order', null, 'quantity'])
  model.entry.typeQuantity('2')
  // The money text has to become the number 1010 first: 2 × 1010 = 2020.
  expect(model.entry.preview.total()).toBe(2020)
  // The second tap finds nothing to add.
  await Promise.all([model.entry.add(), model.entry.add()])
  expect(lines.records.map(({ qty, total }) => [qty, total])).toEqual([[2, 2020]])

  await model.btnSave()
  expect(await rows('SELECT CompanyName, totalAmount FROM OrderReq')).toEqual([['Berg Bakery', 2020]])
})

it('shows the items, which take scans, before the usual lines are loaded, and leaves whoever taps another tab there', async () => {
  await set({ OrderShowTemplate: 'true' })
  await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, cUnitTypeId: 1, active: 1 }])
  await model.isNewOrder('NewOrder')
  const entered = model.enterAccount('2000')
  const seen: string[] = []
  // Gives way for one microtask at a time and notes the tab as soon as the customer is on the
  // document. The last tab noted is thus the one shown just before the first line appeared. The
  // loop ends when a line arrives, so without the template row above it would not end.
  while (!lines.count) {
    if (order.orderReq.cAccountId) seen.push(model.screen.tab)
    await Promise.resolve()
  }
  // The switch comes while `enterAccount` is still running. What remains of the loading must not
  // pull the user back to the items.
  model.showTab('misc')
  await entered
  expect([seen.at(-1), model.screen.tab]).toEqual(['items', 'misc'])
})

it('says why a customer picked from the list is not on the document', async () => {
  // The setting names the status that counts as a credit hold, and the update gives that status to
  // each customer, so the one picked below is refused.
  await set({ CreditHoldStatusValue: '5' })
  await rows('UPDATE cAccount SET cStatusId = 5')
  await model.initOrder({ OrderTypeId: 1 })
  await model.chooseCustomer()
  const customer = (await handleRequest('getCustomerDetails', { key: 2000 })) as Contact
  // The refusal has to reach the list's own tap as a rejection, with the order back on the screen
  // and its customer still 0.
  await expect(createCustomerList().custListTap(customer)).rejects.toThrow('Credit Hold')
  expect([screen.shown(), order.orderReq.cAccountId]).toEqual(['Order', 0])
})

it('whoever comes back from another document finds the one that was left, also under the number that it has got since', async () => {
  // Number, customer, owner and lines together, so that a document counts as the same one only if
  // all four agree.
  const shown = (): unknown[] => [order.orderReq.OrderReqId, order.orderReq.cAccountId, model.record.whose!(), quantities()]
  await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
  await model.entry.pick(product(1))
  await model.entry.add()
  // Lent before the first save, when the document has no number yet. The way back must still find
  // it after `saveDocument` has made it 1001.
  const goBack = model.record.lend()
  await saveDocument()
  const left = shown()
  expect(left).toEqual([1001, 2000, 2000, [['P1', 1]]])
  await goBack()
  expect(shown(), 'no other one was opened').toEqual(left)

  await model.initOrder({ OrderTypeId: 1, cAccountId: 2001 })
  // The second document is unsaved and empty. It has to come back with number 0 and its own
  // customer, although 1001 was opened in between.
  const goToNew = model.record.lend()
  await goBack()
  expect(shown()).toEqual(left)
  await goToNew()
  expect(shown()).toEqual([0, 2001, 2001, []])
})

describe('entering products', () => {
  beforeEach(async () => {
    // Gives codes that can be told from the ids: product 1 becomes A1 with the barcode 7601,
    // product 2 becomes A2 with 7602.
    await rows("UPDATE cItem SET code = 'A' || cItemId, upcCode = '760' || cItemId")
    await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
  })

  it('looks up typed codes, and keeps what it could not add', async () => {
    // Typed in small letters, while the product has A1: the lookup must not depend on the case.
    await enter('a1', '3')
    await enter('zz', '4')
    expect([quantities(), user.read]).toEqual([[['A1', 3]], ['gen_msg_2']])
    expect(model.entry.entry).toMatchObject({ code: 'zz', quantity: '4' })
    // The product exists but has no quantity, which brings a message of its own and not the one
    // for an unknown code.
    await enter('a2', '')
    expect(user.read[1]).toBe('ord_msg_2')
  })

  it('asks before a product stands twice, but fills the empty line of a template', async () => {
    await enter('A1', '3')
    user.says = 'no'
    await enter('A1', '1')
    expect([quantities(), user.read]).toEqual([[['A1', 3]], ['ord_msg_3']])
    // At quantity 0 the line still stands, like one from a template. Entering 5 fills it, and the
    // count of messages stays at 1 because nothing is asked.
    changeLine(lines.records[0].cItemXrefId, { qty: 0 })
    await enter('A1', '5')
    expect([quantities(), user.read.length]).toEqual([[['A1', 5]], 1])
  })

  it('adds scanned products, one after the other', async () => {
    // Without the setting a scan fills just the entry, so the quantity can still be typed before
    // the product is added.
    await model.entry.scanned('7602')
    model.entry.typeQuantity('4')
    await model.entry.add()
    expect(quantities()).toEqual([['A2', 4]])
    await set({ UPCAutoAddOne: 'true' })
    // The four scans start together and must be worked off in turn, or two of the same product
    // could overwrite each other. A2 goes from 4 to 5, A1 gets 1 + 1 = 2, and the unknown code
    // adds nothing and doesn't stop the one after it.
    await Promise.all(['7601', '7601', 'unknown', '7602'].map((code) => model.entry.scanned(code)))
    expect(quantities()).toEqual([['A2', 5], ['A1', 2]])
  })
})

it('a scanned product is on the order before another one is looked for', async () => {
  await rows("UPDATE cItem SET upcCode = '760' || cItemId")
  await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
  // The scan is left waiting in the entry. The search is about to replace that entry with product
  // 2, so product 1 has to become a line first.
  await model.entry.scanned('7601')
  await model.showSearchProducts()
  await shell.callbackfn!(product(2))
  expect([lines.records.map(({ cItemId }) => cItemId), model.entry.entry.product?.cItemId]).toEqual([[1], 2])
})

it('leads back to where a document was opened over, unless the document is refused', async () => {
  const leadBack = vi.fn()
  Object.assign(ZORRovo, { TimeSheetClockIn: { show: vi.fn() } })
  // The calls of `leadBack` add up over both rounds, so the refused one must come first: 0 calls
  // after it, 1 after the round that opens the order. The stub above gives the refusal a clock-in
  // screen to show.
  for (const [required, steps] of [['true', 0], ['false', 1]] as const) {
    await set({ ClockInRequired: required })
    await model.openOver(leadBack, { OrderTypeId: 1, cAccountId: 2000 })
    expect([screen.shown(), leadBack.mock.calls.length]).toEqual([steps ? 'Order' : undefined, steps])
  }
})

it('shows what this customer pays before the product is added', async () => {
  await set({ AutoApplySpecials: 'true' })
  // The wide range of dates keeps the special valid on whatever day the test runs.
  await addRows('cItemSpecial', [{ cItemSpecialId: 1, cItemId: 1, cCalculationTypeId: 1, amount: 8, startDate: '2020-01-01', endDate: '2090-01-01', active: 1 }])
  await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
  model.entry.pick(product(1, { inSpecial: 1 }))
  await model.entry.typeQuantity('3')
  // The preview has to agree with the line that is added afterwards: 3 × 8 = 24 in both places.
  expect([model.entry.preview.price(), model.entry.preview.total()]).toEqual([8, 24])
  await model.entry.add()
  expect(lines.records.map(({ price, total }) => [price, total])).toEqual([[8, 24]])
})

describe('leaving a document', () => {
  // Stands for whatever comes after the document. The number of its calls tells whether the user
  // was let go.
  const next = vi.fn()
  // `mockClear` returns the mock, and Vitest runs a function that a `beforeEach` returns as its
  // clean-up. Without `void`, `next` would be called once more after each test.
  beforeEach(() => void next.mockClear())
  // A refusal to leave is a rejection. Showing it as a failure, as the screen would, puts its
  // message into `user.read`.
  const leave = (): Promise<void> => model.leave(next).catch(showFailure)
  // The number of stored lines and the sum of their quantities. With nothing stored this is [0,
  // null], since SQL gives null for a sum over no rows.
  const stored = async (): Promise<unknown> => (await rows('SELECT count(*), sum(qty) FROM OrderReq JOIN ItemXref USING (OrderReqId)'))[0]

  it('asks about what is not stored, and stays without an answer', async () => {
    await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
    // A customer alone is no order yet.
    await leave()
    expect([next.mock.calls.length, user.read]).toEqual([1, []])
    await model.entry.pick(product(1))
    model.entry.typeQuantity('2')
    await model.entry.add()
    user.says = 'cancel'
    await leave()
    // The 1 is still the call from above: cancel adds none, and the document stays unsaved.
    expect([next.mock.calls.length, recording.isSaved]).toEqual([1, false])
    expect(user.read).toEqual(['ord_msg_11'])
    user.says = 'yes'
    await leave()
    expect(next).toHaveBeenCalledTimes(2)
    expect(await stored()).toEqual([1, 2])

    // What changes on a stored document is stored without a question.
    changeLine(lines.records[0].cItemXrefId, { qty: 7 })
    // The new quantity 7 is stored on the way out. The two messages are those from the cancel and
    // the yes before, so no third one came.
    await leave()
    expect(next).toHaveBeenCalledTimes(3)
    expect([await stored(), user.read.length]).toEqual([[1, 7], 2])
  })

  it('drops what the user gives up, and stays on a document that cannot be saved', async () => {
    await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
    // A memo makes the document worth keeping, but without a line it can't be saved. Leaving
    // therefore fails and shows the items, where the line is wanted.
    changeHeader({ Memo: 'Ring twice' })
    await leave()
    expect(user.read).toContain('ord_msg_9')
    expect([next.mock.calls.length, model.screen.tab]).toEqual([0, 'items'])
    user.says = 'no'
    await leave()
    expect(next).toHaveBeenCalledOnce()
    expect([recording.isSaved, await stored()]).toEqual([true, [0, null]])
  })

  it('asks about quantities that were filled into a template', async () => {
    await set({ OrderShowTemplate: 'true' })
    await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, CurrentPrice: 9, cUnitTypeId: 1, active: 1 }])
    await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
    // The template's line has no quantity yet, so there is nothing to ask about although a line is
    // there.
    await leave()
    expect([screen.shown(), quantities().length, next.mock.calls.length]).toEqual(['OrderEditList', 1, 1])
    model.clearQty0()
    await leave()
    expect([quantities().length, next.mock.calls.length]).toEqual([0, 2])
    await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
    // The same line with a quantity is something the user entered: now the question comes, and
    // cancel keeps the calls at 2.
    changeLine(lines.records[0].cItemXrefId, { qty: 3 })
    user.says = 'cancel'
    await leave()
    expect([next.mock.calls.length, user.read]).toEqual([2, ['ord_msg_11']])
  })

  it('waits for a save that runs, and then has nothing to ask', async () => {
    await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
    model.entry.pick(product(1))
    await model.entry.typeQuantity('2')
    await model.entry.add()
    // Not awaited, so that both calls of `leave` meet a save in progress. They have to wait for
    // it, and together they may go on to `next` just once.
    const saved = model.save()
    void leave()
    void leave()
    expect(next).not.toHaveBeenCalled()
    await saved
    await vi.waitFor(() => expect(next).toHaveBeenCalledOnce())
    expect([await stored(), user.read, next.mock.calls.length]).toEqual([[1, 2], [], 1])
  })

  it('takes along what was scanned last, without its Enter', async () => {
    await rows("UPDATE cItem SET upcCode = '760' || cItemId")
    await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
    await model.entry.scanned('7601')
    await model.save()
    // Still in the entry and not among the lines when the user leaves. It must be added before the
    // document is stored, which the second row with quantity 1 shows.
    await model.entry.scanned('7602')
    await leave()
    expect([next.mock.calls.length, user.read, await rows('SELECT cItemId, qty FROM ItemXref')])
      .toEqual([1, ['ord_msg_11'], [[1, 1], [2, 1]]])
  })

  it('does not hold whoever emptied a stored document: the second time it asks', async () => {
    await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
    model.entry.pick(product(1))
    await model.entry.typeQuantity('2')
    await model.entry.add()
    await model.save()
    // Without a quantity on its one line the document can't be saved, while the stored one still
    // has 2. The first attempt to leave says so; the second asks, and "no" gives up the change and
    // not the stored order.
    changeLine(lines.records[0].cItemXrefId, { qty: 0 })
    await leave()
    expect([user.read, recording.isSaved]).toEqual([['ord_msg_9'], false])
    user.says = 'no'
    await leave()
    expect(next).toHaveBeenCalledOnce()
    expect([user.read[1], await stored()]).toEqual(['ord_msg_11', [1, 2]])
    // Without a login nobody gets to the Sync screen: the order is still there, as it is stored.
    expect(lines.records[0].qty).toBe(2)
  })
})

describe('a document that was changed after it was signed', () => {
  const [ORDER, INVOICE, QUESTION] = [1, 2, 'ord_unsigned']
  async function changeSigned(OrderTypeId: number): Promise<void> {
    await model.initOrder({ OrderTypeId, cAccountId: 2000 })
    await addLine(product(1), { quantity: 2 })
    await model.sign()
    // `sign` may resolve before the signature is on the document. A change made earlier would not
    // be one to a signed document.
    await vi.waitFor(() => expect(order.orderReq.sign).not.toBe(''))
    await setQuantity(lines.records[0].cItemXrefId, 3)
  }

  it('asks before it is saved without a signature, once', async () => {
    await changeSigned(ORDER)
    await model.save()
    // The first save has taken the signature off after asking, so the second has no signature left
    // to ask about.
    await model.save()
    expect([user.read, order.orderReq]).toMatchObject([[QUESTION], { sign: '', OrderReqId: 1001 }])
  })

  it('can be signed again instead, also by whoever leaves what was stored on the way', async () => {
    await changeSigned(ORDER)
    // Stores the change without a question, which leaves it to `leave` to ask. The answer "no"
    // then means signing again: the user stays on the total tab, and can go once the new signature
    // is there.
    await saveDocument()
    user.says = 'no'
    const next = vi.fn()
    await model.leave(next).catch(showFailure)
    await vi.waitFor(() => expect(order.orderReq.sign).not.toBe(''))
    expect([user.read, next.mock.calls, model.screen.tab]).toEqual([[QUESTION], [], 'total'])
    await model.leave(next)
    expect(next).toHaveBeenCalledOnce()
  })

  it('is not sent unasked either', async () => {
    await changeSigned(ORDER)
    await saveDocument()
    user.says = 'no'
    // Everything is stored already, so this shows that sending asks by itself and doesn't rely on
    // a save to do it.
    await model.sendOrder().catch(showFailure)
    expect(user.read).toEqual([QUESTION])
  })

  it('is an invoice that nobody could sign once it is approved', async () => {
    await changeSigned(INVOICE)
    user.says = 'no'
    // Saving with the button would approve the invoice. After "no" its status has to stay 0, so
    // that it can still be signed.
    await model.btnSave().catch(showFailure)
    expect([user.read[0], order.orderReq.cStatusId]).toEqual([QUESTION, 0])
  })

  it('has lost its signature also for whoever gives up only what was added after the change', async () => {
    await model.initOrder({ OrderTypeId: INVOICE, cAccountId: 2000 })
    await addLine(product(1), { quantity: 2 })
    await model.sign()
    await vi.waitFor(() => expect(order.orderReq.sign).not.toBe(''))
    await saveDocument()
    await setQuantity(lines.records[0].cItemXrefId, 3)
    await saveDocument()
    await addLine(product(2), { quantity: 1 })
    // Answers both questions. The first "no" drops product 2, which leaves one line; the changed
    // quantity 3 was stored before and stays, so the question about the signature still follows,
    // and the second "no" keeps the user here.
    user.says = 'no'
    const next = vi.fn()
    await model.leave(next).catch(showFailure)
    expect([user.read, next.mock.calls.length, lines.count]).toEqual([['ord_msg_11', QUESTION], 0, 1])
  })

  it.each(['', 'true'])('is an invoice that is left: its user hears of both, once (required: "%s")', async (required) => {
    await set({ OrderSignatureRequired: required })
    await changeSigned(INVOICE)
    const next = vi.fn()
    await model.leave(next)
    // Leaving again must go through without another message: three messages in all, but two calls
    // of `next`.
    await model.leave(next)
    expect([user.read, next.mock.calls.length]).toEqual([['ord_msg_11', QUESTION, 'ord_msg_15'], 2])
  })
})

// The later a number in the order own number, `OrderId`, `refNumber`, the more it counts: 57 gives
// way to 9, and 9 to INV1045. Each row is spread over the defaults, so it names just what differs
// from them.
it.each([
  [{ OrderReqId: 0, OrderTypeId: 2 }, 'New_Inv'],
  [{ OrderReqId: 57, OrderTypeId: 1 }, 'Order# 57'],
  [{ OrderReqId: 57, OrderTypeId: 1, OrderId: 9 }, 'Order# 9'],
  [{ OrderReqId: 57, OrderTypeId: 2, OrderId: 9, refNumber: 'INV1045' }, 'Invoice# INV1045'],
])('titles a document', (head, title) => expect(orderTitle({ OrderId: 0, refNumber: '', ...head })).toBe(title))

it('an order of a visit begins with what was counted there, and not with what has its tag', async () => {
  const [VISIT, PRODUCT_SCAN] = [7, 3]
  await addRows('cActivityResult', [
    { cActivityResultId: 1, cActivityTypeId: PRODUCT_SCAN, cAccountStartEndTimeId: VISIT },
  ])
  await addRows('cActivityResultDetail', [
    { cActivityResultDetailId: 1, cActivityResultId: 1, cItemId: 1, miscValue: 1 },
  ])
  const begun = []
  // The same visit is opened twice. With the setting the order begins with the counted quantity 1,
  // without it with no line at all.
  for (const ShowActivityScanQty of ['true', 'false']) {
    await set({ ShowActivityScanQty })
    const document = { OrderReqId: 0, OrderTypeId: 1, cAccountId: 2000, cAccountStartEndTimeId: VISIT, chain: 0 }
    await model.openInVisit(() => {}, { ...document, scanned: 'shelf' })
    begun.push(quantities().map(([, quantity]) => quantity))
  }
  expect(begun).toEqual([[1], []])
})

it('the same products cost the same, typed or counted in a visit; a suggestion names the vendor\'s price', async () => {
  // The type of a suggestion and the visit share the number 7 by chance; they have nothing to do
  // with each other.
  const [ORDER, INVOICE, SUGGESTED, VISIT] = [1, 2, 7, 7]
  const always = { startDate: '2020-01-01', endDate: '2999-01-01' }
  await set({ AutoApplySpecials: 'true', ShowActivityScanQty: 'true' })
  // Has to run before product 3 is added, which would otherwise lose its own `miscAmount` of 0.1
  // to the 0.5 given here.
  await rows('UPDATE cItem SET code = cItemId, miscAmount = 0.5')
  // What was scanned is sold as a single piece.
  await addRows('cItem', [{ cItemId: 3, cItemGroupId: 1, code: '3', parentId: 2, listPrice: 2, miscAmount: 0.1, packSize: 1, active: 1 }])
  await addRows('cItemVendor', [1, 3].map((cItemId) => ({ cItemId, cAccountId: 2001, price: 21.25, active: 1 })))
  await addRows('cCustomerPrice', [{ cAccountId: 2000, cItemId: 1, newPrice: 8, ...always }])
  await addRows('cItemSpecial', [{ cItemId: 3, cCalculationTypeId: 4, amount: 5, miscAmount: 1.5, active: 1, ...always }])
  await addRows('cActivityResult', [{ cActivityResultId: 1, cActivityTypeId: 3, cAccountStartEndTimeId: VISIT }])
  // The visit counts product 2, while product 3, whose `parentId` is 2, is what was typed. The
  // lines agree only if the count of 2 is sold as 3.
  await addRows('cActivityResultDetail', [1, 2].map((cItemId) => ({ cActivityResultId: 1, cItemId, miscValue: 6 })))

  const costs = () => lines.records.map(({ cItemId, qty, price, miscAmount, total }) => [cItemId, qty, price, miscAmount, total])
  for (const OrderTypeId of [ORDER, INVOICE]) {
    await model.initOrder({ OrderTypeId, cAccountId: 2000 })
    for (const code of ['1', '3']) await enter(code, '6')
    const typed = costs()
    // The `miscAmount` is added to the price of each piece: 6 × (8 + 0.5) = 51 for product 1 at
    // the customer's price, and 6 × (1.5 + 0.1) = 9.6 for product 3 on special.
    expect(typed).toEqual([[1, 6, 8, 0.5, 51], [3, 6, 1.5, 0.1, 9.6]])
    await model.openInVisit(() => {}, {
      OrderReqId: 0, OrderTypeId, cAccountId: 2000, cAccountStartEndTimeId: VISIT, chain: 0, scanned: 'shelf',
    })
    expect(costs()).toEqual(typed)
  }
  await model.openInVisit(() => {}, {
    OrderReqId: 0, OrderTypeId: SUGGESTED, cAccountId: 2000, cAccountStartEndTimeId: VISIT, chain: 0, scanned: 'shelf',
  })
  // A changed quantity prices the lines again. The suggestion must keep its own prices then, and
  // not fall back to the customer's 8 or the special's 1.5.
  for (const { cItemXrefId } of lines.records) await setQuantity(cItemXrefId, 7)
  expect(costs().map(([item, qty, price]) => [item, qty, price])).toEqual([[1, 7, 10], [3, 7, 21.25]])
})

it('a document belongs to the visit that it was opened in, and the next one to none', async () => {
  const visit = { OrderReqId: 0, OrderTypeId: 1, cAccountId: 2000, cAccountStartEndTimeId: 7, chain: 0 }
  await model.openInVisit(() => {}, visit)
  await addLine(product(1), { quantity: 2 })
  await model.btnSave()
  // Opened without a visit right after one that had it. Its stored visit must be null, or the 7
  // would have been carried over.
  await model.initOrder({ OrderTypeId: 1, cAccountId: 2001 })
  await addLine(product(1), { quantity: 3 })
  await model.btnSave()
  expect(await rows('SELECT cAccountId, accountStartEndTimeId FROM OrderReq ORDER BY cAccountId')).toEqual([[2000, 7], [2001, null]])
})

it('a document that the page took along leads back to its visit, also to a new customer', async () => {
  const cAccountId = 9991234
  await addRows('cAccount', [{ cAccountId, cContactId: cAccountId, name: 'New', active: 1 }])
  const visit = { cAccountId, cActivityGroupId: 1 }
  const returnFromDocument = vi.fn(async () => ({ title: 'Activities', goBack: () => {} }))
  buildOnFirstUse({ Activity: async () => ({ ...fakeCard('Activity'), returnFromDocument }) })
  // Customer and activity group, joined by a bar: the same two values that the way back has to
  // hand to the activities as an object.
  iZOR.activityInProgress(`${cAccountId}|1`)
  await model.openInVisit(() => {}, { OrderReqId: 0, OrderTypeId: 1, cAccountId, cAccountStartEndTimeId: 7, chain: 0 })
  await addLine(product(1), { quantity: 2 })
  await saveDocument()
  changeHeader({ Memo: 'Back door' })
  // Keeps the memo that was changed after the save, as when the page goes away. `resume` then has
  // to restore the document and also call the way back to its visit.
  await keepUnsaved()
  await model.resume()
  expect(returnFromDocument.mock.calls).toEqual([[visit]])
})

it('another document asks for the one in hand, whatever is on the screen; the same one comes back as it was', async () => {
  const { openOver } = model.openers
  await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
  model.entry.pick(product(1))
  model.entry.typeQuantity('2')
  await model.entry.add()
  // The order is no longer on the screen, yet it is still the document in hand and not stored.
  ZORRovo.Main!.switchCards(fakeCard('Map'))
  const other = { OrderTypeId: 1, cAccountId: 2001 }
  user.says = 'cancel'
  // Not awaited, since after cancel the opening need not come to an end. The test waits for the
  // question instead.
  void openOver(() => {}, other)
  await vi.waitFor(() => expect(user.read).toHaveLength(1))
  expect([order.orderReq.cAccountId, lines.count, screen.shown()]).toEqual([2000, 1, 'Map'])
  user.says = 'yes'
  await openOver(() => {}, other)
  expect([order.orderReq.cAccountId, await rows('SELECT cAccountId FROM OrderReq')]).toEqual([2001, [[2000]]])

  const [[OrderReqId]] = await rows('SELECT OrderReqId FROM OrderReq') as [[number]]
  await openOver(() => {}, { OrderReqId })
  // Left unsaved on purpose: if opening the same document read it from the database again, the 7
  // would be lost, and if it counted as another one, a question would appear.
  await setQuantity(lines.records[0].cItemXrefId, 7)
  user.read = []
  await openOver(() => {}, { OrderReqId })
  expect([user.read, quantities()[0][1]]).toEqual([[], 7])
})

it('a document that "Yes" can\'t store is there to be mended, and the way back leads past what lay over it', async () => {
  ZORRovo.Main!.switchCards(fakeCard('Home'))
  const leadHome = (): void => ZORRovo.Main!.showBackButton('', () => ZORRovo.Main!.switchCards(fakeCard('Home')))
  await model.openOver(leadHome, { OrderTypeId: 1 })
  changeHeader({ Memo: 'Ring first' })
  // Lays a second way back over the first, leading to the order. Once the failed opening has
  // brought the order up again, that step would lead from the order to itself, so going back must
  // reach Home directly.
  ZORRovo.Main!.showBackButton('', () => ZORRovo.Main!.switchCards(ZORRovo.Order))
  ZORRovo.Main!.switchCards(fakeCard('Map'))
  const opening = model.openers.openOver(() => {}, { OrderTypeId: 1, cAccountId: 2001 })
  // The memo without a customer or a line can't be stored, so the opening is given up as a whole
  // and the first document stays.
  await expect(opening).rejects.toThrow()
  expect([order.orderReq.Memo, screen.shown(), model.screen.tab]).toEqual(['Ring first', 'Order', 'items'])
  screen.back()
  expect(screen.shown()).toBe('Home')
})

it('whoever has to clock in first is told so before they give up a document', async () => {
  buildOnFirstUse({ TimeSheetClockIn: async () => ({ show: () => {} }) })
  await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
  changeHeader({ Memo: 'Ring first' })
  // Set after the document is open, because the requirement would have refused that one too.
  await set({ ClockInRequired: 'true' })
  // If the question about unsaved changes came first, this answer would throw the memo away. The
  // memo being there at the end shows that it wasn't asked.
  user.says = 'no'
  void model.openers.openOver(() => {}, { OrderTypeId: 1, cAccountId: 2001 })
  // The entry is found only if the menu shows it, so the refusal comes on the press and not by
  // hiding the entry.
  await createOrderMenu(model).entries().find(({ name }) => name === 'New_Ord')!.press()
  expect([await model.openers.isMenuRefused('NewOrder'), order.orderReq.Memo]).toEqual([true, 'Ring first'])
  // Three ways lead to a new document here, and the set ignores how often the message came. What
  // counts is that no other one did.
  expect(new Set(user.read)).toEqual(new Set(['gen_msg_52']))
})
