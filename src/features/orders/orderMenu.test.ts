/*
 * Checks which entries the order menu offers for a document and what happens when they are
 * pressed. Each test stores or opens a document through a real order model, presses entries by
 * their text and then looks at the order and lines stores, the database rows and the messages
 * gathered in user.read. Settings are changed before the menu is asked, since they decide what it
 * offers. The answers that a user would give are set in advance through user.says and user.types.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { iZOR } from '../../database/iZOR'
import { recording } from '../../database/state'
import { addRows } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import '../notes/noteData'
import '../stock/stockData'
import { shell } from '../../shell/state'
import { notePopUp } from '../../ui'
import { setNewCustomer } from './customer/account'
import { changeHeader, order, setOrder } from './document/document'
import { approveDocument, saveDocument } from './saving/saving'
import { noteSigned } from './document/signature'
import { addLine } from './lines/itemEntry'
import { lines } from './document/lines'
import { createOrderMenu } from './orderMenu'
import { createOrder, type OrderModel } from './orderModel'
import { forgetSettings, openCompany, product, rows, set } from '../../testing/company'
import { fakeCard, useShell } from '../../testing/shell'
import { user } from '../../testing/user'

let model: OrderModel
beforeEach(async () => {
  await openCompany()
  await set({ CreateInvoices: 'true', AllowOrderDiscount: 'true', OrderDiscountName: 'Bonus', KeepInventory: 'true' })
  user.types = '10'
  // Notes are not shown but gathered with the other messages, so that a test can read them and
  // none waits for a click.
  vi.spyOn(notePopUp, 'show').mockImplementation(async (_, text) => void user.read.push(text))
  useShell()
  Object.assign(ZORRovo, { Order: fakeCard('Order') })
  model = createOrder()
})
afterEach(forgetSettings)

/**
 * The menu is built anew for each call, so its entries reflect the document and the settings of
 * that moment.
 */
const texts = (): string[] => createOrderMenu(model).entries().map(({ name }) => name)
/**
 * An entry that is not offered makes this throw, so pressing one also proves that it is there.
 * What press returns is handed on, so that a test can await it.
 */
const press = (text: string): unknown => createOrderMenu(model).entries().find(({ name }) => name === text)!.press()

/**
 * Leaves the document open after storing it, with two pieces of item 1 for account 2000 and the
 * total tab in front. In an empty test database it gets the id 1001, which later tests use to open
 * it again.
 */
async function store(type: number, isApproved = false): Promise<void> {
  await model.initOrder({ OrderTypeId: type, cAccountId: 2000 })
  await addLine(product(1), { quantity: 2 })
  await (isApproved ? approveDocument() : saveDocument())
  model.showTab('total')
}

// The lists are compared in full, so an additional entry or another order fails as well. 'Bonus'
// is the name given to the discount in the settings above.
it.each<[string, number, boolean, string[]]>([
  ['an order', 1, false, ['Save', 'Edit_All', 'New_Ord', 'NewCredit', 'Copy', 'Apply_Spe', 'Bonus', 'Delete']],
  ['a quote', 3, false, ['Save', 'Edit_All', 'New_Quote', 'NewCredit', 'Convert to Order', 'Copy', 'Delete']],
  ['an approved invoice', 2, true, ['New_Inv', 'NewCredit', 'Copy', 'Void']],
  ['an approved credit', 4, true, ['Edit_All', 'New_Cred', 'Copy', 'Void']],
  ['an approved purchase', 10, true, ['Edit_All', 'New_Purchase', 'NewCredit', 'Copy', 'Delete']],
])('offers what can be done with %s', async (_, type, isApproved, expected) => {
  await store(type, isApproved)
  expect(texts()).toEqual(expected)
})

it("offers no credit to a customer's own user", async () => {
  await store(1)
  shell.isPLOV = true
  expect(texts()).not.toContain('NewCredit')
  // The shell's state is shared by the tests, so the flag is set back for those that follow.
  shell.isPLOV = false
})

it('turns a quote into an order, where orders are taken, and leaves the quote as it is', async () => {
  await store(3)
  await set({ EnableOrders: 'false' })
  expect(texts()).not.toContain('Convert to Order')
  await set({ EnableOrders: 'true' })
  await press('Convert to Order')
  // An id of 0 means that the order is open but not stored; only the save below writes it beside
  // the quote.
  expect(order.orderReq).toMatchObject({ OrderReqId: 0, OrderTypeId: 1, cAccountId: 2000 })
  await model.save()
  expect(await rows('SELECT OrderTypeId, qty FROM OrderReq JOIN ItemXref USING (OrderReqId) ORDER BY OrderReqId')).toEqual([[3, 2], [1, 2]])
})

it.each(['Copy', 'Convert to Order'])('"%s" takes along what was changed and scanned last, which stays with the document as well', async (entry) => {
  await store(3)
  model.entry.pick(product(2), 'scan')
  // The second product is only picked and typed here and is no line yet. The entry has to finish
  // it before it copies, or the 4 would be missing from both documents.
  model.entry.typeQuantity('4')
  await press(entry)
  const content = (): unknown[] => lines.records.map(({ cItemId, qty }) => [cItemId, qty])
  expect([order.orderReq.OrderReqId, content()]).toEqual([0, [[1, 2], [2, 4]]])
  await model.initOrder({ OrderReqId: 1001 })
  expect(content()).toEqual([[1, 2], [2, 4]])
})

it('moves what was purchased on, out of the main warehouse', async () => {
  await store(10, true)
  await rows('UPDATE OrderReq SET OrderId = 7')
  // Opened again so that the document in memory has the OrderId just written to the database. The
  // approved purchase in the table above has none and is not offered this entry.
  await model.initOrder({ OrderReqId: 1001 })
  await press('Transfer Purchase')
  changeHeader({ cDistributorId: 3 })
  await approveDocument()
  // The purchase remains, and the transfer is a second document, of type 14 and under account 1001
  // instead of 2000.
  expect(await rows('SELECT OrderTypeId, cAccountId FROM OrderReq')).toEqual([[10, 2000], [14, 1001]])
  expect(await rows('SELECT inStock FROM cItem WHERE cItemId = 1')).toEqual([[100]])
})

it('opens another document with the number of the customer at hand', async () => {
  await store(1)
  await press('New_Ord')
  await vi.waitFor(() => expect(model.screen.accountNumber).toBe('2000'))
  // Only the number is filled in on the account tab. The customer is not chosen yet, so the
  // document's account is still 0.
  expect([order.orderReq.OrderReqId, order.orderReq.cAccountId, model.screen.tab]).toEqual([0, 0, 'account'])
  // Opening a document in the ordinary way must not bring the number along from the one before.
  await model.initOrder({ OrderTypeId: 1 })
  expect(model.screen.accountNumber).toBe('')
})

// The last case repeats 'Delete' with a visit that has ended: the document that follows then
// belongs to visit 0, that is to none.
it.each([['Copy', 7], ['New_Ord', 7], ['NewCredit', 7], ['Delete', 7], ['Delete', 0]])(
  'what follows "%s" belongs to visit %i, as that is open or not', async (entry, visit) => {
    await addRows('cAccountStartEndTime', [
      { cAccountStartEndTimeId: 7, cAccountId: 2000, startDateTime: '2026-03-01T08:00', endDateTime: visit ? null : '2026-03-01T09:00' }])
    await model.openInVisit(() => {}, { OrderReqId: 0, OrderTypeId: 1, cAccountId: 2000, cAccountStartEndTimeId: 7, chain: 0 })
    await addLine(product(1), { quantity: 2 })
    await saveDocument()
    await press(entry)
    // Waits because the new document may open only after the press has returned.
    await vi.waitFor(() => expect(order.orderReq).toMatchObject({ OrderReqId: 0, cAccountId: 2000 }))
    expect(Number(order.orderReq.accountStartEndTimeId)).toBe(visit)
  })

it('tells whoever deletes a document of the payment that goes with it', async () => {
  await store(2)
  setOrder('orderReq', { paymentAmount: 12.5 })
  // Refusing is enough here, as the payment has to be named in the question itself, before
  // anything is deleted.
  user.says = 'no'
  await press('Delete')
  expect(user.read).toEqual([expect.stringContaining('$12.50')])
})

it('leaves an empty document where one was deleted, also for a user who must clock in first', async () => {
  await store(2, true)
  Object.assign(ZORRovo, { TimeSheetClockIn: { show: vi.fn() } })
  // Switched on only after the document is stored, so that it affects just the empty document
  // which opens after 'Void'.
  await set({ ClockInRequired: 'true' })
  expect(iZOR.clockInRequired()).toBe(true)
  await press('Void')
  // The row stays in the database and is only marked as void.
  expect(await rows('SELECT void FROM OrderReq')).toEqual([[1]])
  // Nothing of the old document may remain: no id, no lines, and no change still waiting to be
  // saved.
  expect([order.orderReq.OrderReqId, lines.count, recording.isSaved]).toEqual([0, 0, true])
})

it('lists what should be in the warehouse that is counted, once', async () => {
  const editAllItems = vi.fn()
  Object.assign(ZORRovo, { OrderEditList: { editAllItems } })
  // Only warehouse 3 has such a row, with 7 of item 2. Loading warehouse 1 gives 100 of both items
  // instead.
  const stock = { cInventoryItemId: 9, cItemId: 2, cWarehouseId: 3, cInventoryItemDate: '2020-01-01', quantity: 7, runningQty: 7 }
  await addRows('cInventoryItem', [stock])
  const loaded = async (cDistributorId: number): Promise<number[][]> => {
    await model.initOrder({ OrderTypeId: 13 })
    changeHeader({ cDistributorId })
    await press('Load_inv')
    return lines.records.map(({ cItemId, qty }) => [cItemId, qty])
  }
  // The calls run one after the other, as each is awaited inside the array, so warehouse 3 is the
  // one still open for the press below.
  expect([await loaded(1), await loaded(3)]).toEqual([[[1, 100], [2, 100]], [[2, 7]]])
  await press('Load_inv')
  // The third press only shows a message: the editor was opened twice, once for each warehouse,
  // and not again for goods that are already listed.
  expect([user.read, editAllItems.mock.calls.length]).toEqual([['ord_msg_6'], 2])
})

it("shows the office's note on a customer whose account says nothing", async () => {
  await set({ cAccountId: '1102' })
  await addRows('cNote', [{ cNoteId: 1, cNoteTypeId: 1, cAccountId: 2000, note: 'Deliver at the back door', SyncFlag: 0, noteDate: '2026-01-01' }])
  await model.initOrder({ OrderTypeId: 1, cAccountId: 2000 })
  await press('Customer Notes')
  expect(user.read).toEqual(['Deliver at the back door'])
})

it.each(['New Cust-Order', 'Copy', 'Convert to Order', 'NewCredit'])(
  '"%s" opens another document for a customer whom the office does not know yet', async (entry) => {
    await model.initOrder({ OrderTypeId: 3 })
    model.startNewCustomer()
    setNewCustomer({ ...order.newCustomer!, name: 'Kiosk', contact: 'Eva', address: 'Weg 1', city: 'Chur' })
    await addLine(product(1), { quantity: 1 })
    await saveDocument()
    await press(entry)
    await vi.waitFor(() => expect(order.orderReq).toMatchObject({ OrderReqId: 0, CompanyName: 'Kiosk', cAccountId: 999 }))
    expect(order.newCustomer).toMatchObject({ contact: 'Eva', address: 'Weg 1' })
    // The new document is not stored yet, so there is one row. Its misc2Id equals that of the open
    // document: both refer to the same new customer, who is not created a second time.
    expect(await rows('SELECT misc2Id FROM OrderReq')).toEqual([[order.orderReq.misc2Id]])
  })

it('opens a credit without a customer after a new one who was given up', async () => {
  await model.initOrder({ OrderTypeId: 1 })
  model.startNewCustomer()
  setNewCustomer({ ...order.newCustomer!, name: 'Kiosk' })
  // The customer has a name but no address, and the user answers no to the one message that
  // follows. The credit must then open with account 0 and without the customer who was given up.
  user.says = 'no'
  await press('NewCredit')
  await vi.waitFor(() => expect(order.orderReq).toMatchObject({ OrderTypeId: 4, cAccountId: 0 }))
  expect(user.read).toEqual(['ord_msg_11'])
})

it('takes a discount from 0 to 100 percent, off the document or off its lines', async () => {
  await set({ ShowDiscount: 'true' })
  await store(1)
  user.types = '150'
  await press('Bonus')
  // 150 percent is refused with a message and the discount stays at 0, instead of being cut to
  // 100.
  expect([user.read.at(-1), order.orderReq.discountAmount]).toEqual(['Please enter a valid percentage!', 0])
  user.types = '15'
  await press('Bonus')
  await press('Discount_All')
  // 15 percent of 20, for two pieces at 10.
  expect(order.orderReq.discountAmount).toBe(3)
  // On the line the 15 percent are 1.5 a piece, which makes two pieces 17. The 3 already taken off
  // the document still count, so the total is 14.
  expect(await rows('SELECT discount, totalAmount FROM ItemXref JOIN OrderReq USING (OrderReqId)')).toEqual([[1.5, 14]])
})

it.each([
  ['Bonus', 'whose total nobody has seen yet', false], ['Discount_All', 'whose total nobody has seen yet', false],
  ['Bonus', 'that was signed before its offer began', true], ['Discount_All', 'that was signed before its offer began', true],
])('"%s" takes a tenth of its final prices off an invoice %s', async (entry, _, isSigned) => {
  await set({ ShowDiscount: 'true' })
  await model.initOrder({ OrderTypeId: 2, cAccountId: 2000 })
  await addLine(product(1), { quantity: 10 })
  if (isSigned) {
    changeHeader({ sign: 'data:signature' })
    noteSigned()
    await saveDocument()
  }
  // The offer is added only after the invoice has been signed and stored, so the signed total
  // cannot contain it.
  await addRows('cItemSpecial', [{
    cItemSpecialId: 1, cItemSpecialGroupId: 1, cItemId: 1, cCalculationTypeId: 4, amount: 10, miscAmount: 9, startDate: '2020-01-01',
    endDate: '2999-01-01', active: 1,
  }])
  await press(entry)
  await saveDocument()
  // Ten pieces cost 100 without the offer. 81 is 90 less a tenth, so the offer has lowered the
  // prices before the discount is taken. The new total also clears the signature, which was given
  // for another amount.
  expect([order.orderReq.totalAmount, order.orderReq.sign]).toEqual([81, ''])
})

it('says that the office has an order, also when a save that still runs is the first to learn it', async () => {
  await store(1)
  changeHeader({ Memo: 'Back door' })
  // Changes the stored row behind the back of the open document, which still believes that the
  // office does not have the order.
  await rows('UPDATE OrderReq SET OrderId = 77, SyncFlag = 0')
  // Deliberately not awaited, so that 'Delete' is pressed while the save still runs. The catch
  // keeps a failing save from ending the test as an unhandled rejection.
  const saved = saveDocument().catch(() => {})
  user.says = 'no'
  await press('Delete')
  await saved
  expect(user.read.at(-1)).toContain('ord_only_here')
})
