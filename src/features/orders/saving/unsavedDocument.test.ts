/*
 * Plays a page that goes away while a document is still unsaved, and the next page that finds it
 * again. A test takes an order, has keepUnsaved write a copy into the setting named by
 * keptSetting, and calls restart, which empties what was in memory and reads the settings anew.
 * reopenUnsaved then lays the copy on the screen, over the stored document if there is one. The
 * checks look at the screen, the rows of the database or the text of the setting, where an empty
 * text means that nothing is kept.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { iZOR } from '../../../database/iZOR'
import { GetSetting } from '../../../database/settings'
import { handleRequest } from '../../../framework/commands'
import { keptSetting } from '../../../shell/keptWork'
import '../../../sync/syncMembers'
import { wipe } from '../../../sync/syncSetup'
import { createAccountModel } from '../accountModel'
import { addLine } from '../lines/itemEntry'
import { changeLine, setQuantity } from '../lines/lineChanges'
import { lines } from '../document/lines'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { addRows } from '../../../testing/memoryDatabase'
import { changeHeader, emptyOrder, hasLostSignature, order, setOrder } from '../document/document'
import { noteSigned } from '../document/signature'
import { openDocument } from './opening'
import { deleteDocument, saveChanges, saveDocument } from './saving'
import { isKept, keepUnsaved, reopenUnsaved } from './unsavedDocument'

/**
 * One key serves the whole run, so what was encrypted before a restart can still be decrypted
 * after it.
 */
const key = crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
// Vitest moves this call above the imports. The key is therefore read only when secretKey() is
// called, not while the factory runs.
vi.mock('../../../device/secretKey', () => ({ secretKey: () => key }))

const setting = keptSetting('Order')
/**
 * Its surroundings do nothing but pass the work on: a question is answered by doing the work, and
 * nothing is picked from a list.
 */
const account = createAccountModel({ ask: (work) => work(), pickFrom: async () => {}, showItems: (fill) => fill() })

beforeEach(openCompany)
afterEach(forgetSettings)

/** The page goes away, and another one reads the database. */
async function restart(): Promise<void> {
  setOrder(emptyOrder())
  lines.clear()
  // Cleared as well, so that a document in progress after the restart can only be due to
  // reopenUnsaved.
  iZOR.orderInProgress(false)
  await handleRequest('loadConfigValues')
}

/**
 * Leaves the document unstored: 3 of product 1 for customer 2000, with a memo.
 */
async function takeOrder(): Promise<void> {
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  await addLine(product(1), { quantity: 3 })
  changeHeader({ Memo: 'Back door' })
}

const shown = () => [order.orderReq.CompanyName, order.orderReq.Memo, lines.records.map(({ cItemId, qty }) => [cItemId, qty])]
/**
 * One row for each line, with the number of its document. A document that was stored twice would
 * show up under a second OrderReqId.
 */
const stored = () => rows('SELECT h.OrderReqId, Memo, cItemId, qty FROM OrderReq h JOIN ItemXref USING (OrderReqId) ORDER BY ItemXrefId')

it('brings back a new document that the page took along, and stores it once', async () => {
  await takeOrder()
  expect(isKept()).toBe(false)
  await keepUnsaved()
  expect(isKept()).toBe(true)
  await restart()
  await reopenUnsaved()
  expect(shown()).toEqual(['Berg Bakery', 'Back door', [[1, 3]]])
  expect(iZOR.orderInProgress()).toBe(true)

  await addLine(product(2), { quantity: 1 })
  await saveDocument()
  await restart()
  expect(GetSetting(setting)).toBe('')
  expect(await stored()).toEqual([[1001, 'Back door', 1, 3], [1001, 'Back door', 2, 1]])
})

it('brings back what was changed on a stored document, and who signed it', async () => {
  await takeOrder()
  await saveDocument()
  changeLine(lines.records[0].cItemXrefId, { qty: 7 })
  setOrder('orderReq', { sign: 'data:signature' })
  changeHeader({ Memo: 'Front door' })
  await keepUnsaved()
  // Written behind the page's back, after the copy was made. The copy still has the old amount, so
  // the 20 can only come from the stored document that is read again on the way back.
  await rows('UPDATE OrderReq SET paymentAmount = 20')
  await restart()
  await reopenUnsaved()
  expect(order.orderReq.paymentAmount, 'a payment that was taken since').toBe(20)
  await saveDocument()
  expect(await stored()).toEqual([[1001, 'Front door', 1, 7]])
  expect(await rows('SELECT pkId, image FROM cImage')).toEqual([[1001, 'data:signature']])
})

const always = { startDate: '2020-01-01', endDate: '2999-01-01' }
/** Another customer pays 7 for the product, and whoever takes ten pays 9. */
async function openWithOffers(): Promise<void> {
  await set({ AutoApplySpecials: 'true' })
  await addRows('cItemSpecial', [
    { cItemSpecialId: 1, cItemSpecialGroupId: 3, cItemId: 1, cCalculationTypeId: 4, amount: 10, miscAmount: 9, active: 1, ...always },
  ])
  await addRows('cCustomerPrice', [{ cAccountId: 2001, cItemId: 1, newPrice: 7, ...always }])
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  await addLine(product(1, { inSpecial: 1 }), { quantity: 1 })
}

// The price starts at 10. Ten pieces bring it to 9 and customer 2001 to 7, so a copy made too
// early would show the new quantity or customer beside the 10.
it.each<[string, change: () => Promise<unknown>, qty: number, price: number]>([
  ['quantity', () => setQuantity(-1, 10), 10, 9],
  ['customer', () => account.enterAccount('2001'), 1, 7],
])('brings back another %s with its own prices, though they were still looked up when the page went', async (_, change, qty, price) => {
  await openWithOffers()
  const changed = change()
  // Gives way one microtask at a time until the new quantity or customer is on the document, and
  // goes on from there without waiting for the change to finish. A line that isn't stored yet has
  // a negative number, here -1.
  while (lines.find(-1)!.qty === 1 && order.orderReq.cAccountId === 2000) await Promise.resolve()
  await keepUnsaved()
  await changed
  expect(isKept()).toBe(true)
  await restart()
  await reopenUnsaved()
  expect(lines.records.map((line) => [line.qty, line.price])).toEqual([[qty, price]])
})

it('copies no quantity without its price, whenever it is changed meanwhile', async () => {
  await openWithOffers()
  // Each round lets one more microtask pass before the quantity changes, so the change meets the
  // copy at another point. Even rounds set 10 and odd ones 1, so there is a real change each time.
  // A copy with 10 pieces at 10 would be torn.
  for (let moment = 0; moment < 10; moment++) {
    const kept = keepUnsaved()
    for (let passed = 0; passed < moment; passed++) await Promise.resolve()
    await Promise.all([kept, setQuantity(-1, moment % 2 ? 1 : 10)])
    const { qty, price } = JSON.parse(GetSetting(setting)).lines[0]
    expect([[1, 10], [10, 9]]).toContainEqual([qty, price])
  }
})

it('still knows that a document has lost its signature, though it was stored on the way', async () => {
  await takeOrder()
  setOrder('orderReq', { sign: 'data:signature' })
  noteSigned()
  await saveDocument()
  changeLine(lines.records[0].cItemXrefId, { qty: 7 })
  await keepUnsaved()
  await saveChanges()
  // Copied once more after the storing, so the lost signature has to outlast saveChanges too.
  await keepUnsaved()
  await restart()
  await reopenUnsaved()
  expect(hasLostSignature()).toBe(true)
})

it('leaves a document as the office took it', async () => {
  await takeOrder()
  await saveDocument()
  changeHeader({ Memo: 'Front door' })
  await keepUnsaved()
  // A document with an OrderId comes back read-only, and show leaves before it lays the copy over
  // it. That is why the memo is the stored one, and why the next keepUnsaved empties the setting.
  await rows('UPDATE OrderReq SET OrderId = 5000')
  await restart()
  await reopenUnsaved()
  expect(order).toMatchObject({ bReadOnly: true, orderReq: { Memo: 'Back door' } })
  await keepUnsaved()
  expect(GetSetting(setting)).toBe('')
})

it('forgets a document that its user gave up', async () => {
  await takeOrder()
  await keepUnsaved()
  iZOR.orderInProgress(false)
  // Has to take back the copy made just before. The check comes after a restart, so emptying it in
  // memory alone wouldn't do.
  await keepUnsaved()
  await restart()
  expect(GetSetting(setting)).toBe('')
})

it('never writes down a card number', async () => {
  await set({ cAccountId: '1102' })
  await takeOrder()
  changeHeader({ refNumber: '4111111111111111' })
  await keepUnsaved()
  // Makes sure that there is a copy at all; an empty setting would hold no card number either.
  expect(GetSetting(setting)).toContain('Berg Bakery')
  expect(GetSetting(setting)).not.toContain('41111')
})

it('adds to a stored document that came back, each line on its own', async () => {
  await takeOrder()
  await saveDocument()
  await openDocument({ OrderReqId: 1001 })
  await addLine(product(2), { quantity: 1 })
  await keepUnsaved()
  await restart()
  await reopenUnsaved()
  // The line of product 2 came back with a number from before the restart. This one needs a number
  // of its own, or the change to 6 would reach the other line.
  const { cItemXrefId } = await addLine(product(1), { quantity: 5 })
  changeLine(cItemXrefId, { qty: 6 })
  await saveDocument()
  expect(await stored()).toEqual([[1001, 'Back door', 1, 3], [1001, 'Back door', 2, 1], [1001, 'Back door', 1, 6]])
})

it.each<[string, () => Promise<unknown>]>([
  ['is stored', saveDocument],
  ['is deleted', deleteDocument],
  ['is wiped with the data of its user', () => wipe()],
])('does not bring back a document that %s right before the page goes away', async (_, end) => {
  await takeOrder()
  await saveDocument()
  changeHeader({ Memo: 'Front door' })
  await keepUnsaved()
  // No keepUnsaved follows, so the ending itself has to remove the copy.
  await end()
  await restart()
  expect(GetSetting(setting)).toBe('')
})

it('leaves alone what an earlier page kept and nobody has seen again', async () => {
  // Nothing was reopened on this page, so an empty screen is no reason to clear what is kept.
  await handleRequest('saveSetting', ['{"order":{}}', setting])
  await restart()
  await keepUnsaved()
  expect(GetSetting(setting)).toBe('{"order":{}}')
})
