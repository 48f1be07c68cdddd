/*
 * Drives the payment pop-up's model as a user would: open it for invoices, for a document or for a
 * stored payment, type, then save, print or delete. Each test checks what the database holds, what
 * the user was told and, where it matters, what the opener gets as its answer. That answer comes
 * only when the pop-up is done, so the helper hands it back as a promise beside the model. Work
 * that was typed but not stored survives in a kept setting, from which a second model can resume.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import '../../commands'
import { GetSetting } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { ZORRovo } from '../../framework/zorRovo'
import { keptSetting } from '../../shell/keptWork'
import { openCompany, rows, set } from '../../testing/company'
import '../../testing/keysFromOne'
import { addRows } from '../../testing/memoryDatabase'
import { user } from '../../testing/user'
import { Refusal } from '../../ui'
import { createPayment } from './paymentModel'
import type { PaymentOpening } from './screens'

/**
 * The invoices are named out of order on purpose: they are paid by ascending number, so 3 gets its
 * money before 5.
 */
const forInvoices: PaymentOpening = { cAccountId: 2000, invoices: [5, 3] }
/**
 * The total has more than two decimals, to show that shares are applied in whole cents: 120.46.
 */
const forDocument: PaymentOpening = { cAccountId: 2000, OrderReqId: 1, totalAmount: 120.456 }
const kept = keptSetting('PaymentEdit')
const payments = (): Promise<unknown[][]> => rows(`SELECT cPaymentId, cPayment.amount, pkId, link.amount
  FROM cPayment JOIN cPaymentXref link USING (cPaymentId) ORDER BY pkId`)

beforeEach(async () => {
  await openCompany()
  // 60.004 is owed as 60.00, so both invoices together need 110.00.
  await addRows('cInvoice', [[3, 60.004], [5, 50]].map(([cInvoiceId, totalAmount]) => (
    { cInvoiceId, totalAmount, cInvoiceTypeId: 1, cAccountId: 2000, void: 0 })))
  // Gold is inactive and is not offered for new payments, but an old payment can still have it.
  await addRows('cPaymentType', [
    { cPaymentTypeId: 1, name: 'Cash', active: 1 }, { cPaymentTypeId: 2, name: 'Gold', active: 0 },
  ])
  await addRows('OrderReq', [{ OrderReqId: 1, OrderTypeId: 1, totalAmount: 120.456, void: 0 }])
})

/** The pop-up as it opens, and what its opener will learn. */
async function open(opening: PaymentOpening) {
  const model = createPayment()
  // Not awaited here, as it would wait for the end of the pop-up. A test that forgets to save or
  // delete must not await it either.
  const answered = model.initPayment(opening)
  await vi.waitFor(() => expect(model.payment.isOpen).toBe(true))
  return { ...model, answered }
}

// The first case lacks both type and amount, and the missing type is what gets reported.
it.each([
  ['without a type', { cPaymentTypeId: 0, amount: '' }, 'gen_msg_89'], ['of nothing', { amount: '0' }, 'gen_msg_75'],
  ['below nothing', { amount: '-5' }, 'gen_msg_75'], ['of no number', { amount: 'abc' }, 'gen_msg_75'],
])('refuses a payment %s, and keeps what was typed', async (_, typed, reason) => {
  const { payment, enter, savePayment } = await open(forInvoices)
  enter({ cPaymentTypeId: 1, refNumber: 'CH-7', ...typed })
  await expect(savePayment()).rejects.toThrow(reason)
  expect(payment).toMatchObject({ isOpen: true, refNumber: 'CH-7', ...typed })
  expect(await payments()).toEqual([])
})

// With an empty list nobody could choose a type, so the check for one must not block the payment,
// neither now nor when it is opened again.
it('takes money without a type where the company has no list of them', async () => {
  await rows('DELETE FROM cPaymentType')
  const { payment, savePayment, hasTypes } = await open(forInvoices)
  await savePayment()
  const again = await open({ cPaymentId: payment.cPaymentId })
  expect([await payments(), hasTypes(), again.hasTypes()]).toEqual([[[-1, 110, 3, 60], [-1, 110, 5, 50]], false, false])
})

it('takes the money once from an impatient user, and answers what was paid', async () => {
  const { payment, enter, savePayment, answered } = await open(forInvoices)
  expect(payment.amount).toBe('110.00')
  enter({ cPaymentTypeId: 1, amount: '70,50' })
  // The second call comes before the first has finished and must not store a second payment. Of
  // 70.50, invoice 3 gets 60 and invoice 5 the remaining 10.50.
  await Promise.all([savePayment(), savePayment()])
  const applications = [{ Id: 3, amount: 60 }, { Id: 5, amount: 10.5 }]
  expect(await answered).toMatchObject({ cPaymentId: -1, amount: 70.5, applications })
  expect(await payments()).toEqual([[-1, 70.5, 3, 60], [-1, 70.5, 5, 10.5]])
})

it('says who pays, before the payment is stored and afterwards', async () => {
  const { payment, enter, savePayment } = await open(forInvoices)
  enter({ cPaymentTypeId: 1 })
  await savePayment()
  // One is opened for a document and has no stored payment yet, the other is read back by its
  // number.
  const others = [await open(forDocument), await open({ cPaymentId: -1 })]
  expect([payment, ...others.map((other) => other.payment)].map(({ accountName }) => accountName))
    .toEqual(['Berg Bakery', 'Berg Bakery', 'Berg Bakery'])
})

it('opens the payment that a document has already, and changes it', async () => {
  const first = await open(forDocument)
  first.enter({ cPaymentTypeId: 1, amount: '150' })
  await first.savePayment()
  // 150 was received but the document needs only 120.46. After the change to 80, which is less
  // than the total, payment, share and document all have 80.
  expect(await payments()).toEqual([[-1, 150, 1, 120.46]])
  const again = await open(forDocument)
  expect(again.payment).toMatchObject({ cPaymentId: -1, amount: '150.00', cPaymentTypeId: 1 })
  again.enter({ amount: '80' })
  await again.savePayment()
  expect([await payments(), await rows('SELECT paymentAmount FROM OrderReq')]).toEqual([[[-1, 80, 1, 80]], [[80]]])
  const last = await open(forDocument)
  await last.deletePayment()
  // Number 0 with nothing applied tells the opener that there is no payment any more.
  expect([await last.answered, await payments()]).toEqual([{ cPaymentId: 0, amount: 0, applications: [] }, []])
})

it('prints what is stored: a printer that fails leaves the payment there, to be printed again', async () => {
  await set({ PinterIpAddress: '10.0.0.7' })
  // Fails once and then works, so the second attempt below must print the payment stored by the
  // first.
  const printPayment = vi.fn().mockRejectedValueOnce(new Refusal('No paper')).mockResolvedValue(undefined)
  Object.assign(ZORRovo, { Print: { printPayment } })
  const model = await open(forInvoices)
  model.enter({ cPaymentTypeId: 1, amount: '70' })
  await model.sign()
  await expect(model.printPayment()).rejects.toThrow('No paper')
  // The payment is stored by now, so the pop-up stays open for another print, but its fields are
  // fixed.
  expect([model.payment.isOpen, model.isFixed()]).toEqual([true, true])
  // A page that goes now must not bring it back as a new payment.
  await model.sign()
  await model.keep()
  expect(GetSetting(kept)).toBe('')
  await model.printPayment()
  expect(await model.answered).toMatchObject({ cPaymentId: -1, amount: 70 })
  // After the payment 40 is still owed, and with the 70 paid that makes 110.
  const receipt = { accountName: 'Berg Bakery', prevBalance: 110, signature: 'data:signature' }
  expect(printPayment).toHaveBeenLastCalledWith(expect.objectContaining(receipt))
  // Two rows are one payment: they are its shares of 60 and 10. Storing it again on the second
  // print would have given four.
  expect(await payments()).toHaveLength(2)
  delete ZORRovo.Print
})

it('brings back what was typed, until the payment has been sent', async () => {
  const first = await open(forDocument)
  first.enter({ cPaymentTypeId: 1, amount: '50' })
  await first.savePayment()
  const { enter, keep } = await open({ cPaymentId: -1 })
  enter({ amount: '5' })
  await keep()
  // A new model stands for the page after a reload: it knows only what was kept.
  const next = createPayment()
  await next.resume()
  expect(next.payment).toMatchObject({ isOpen: true, cPaymentId: -1, amount: '5' })
  // The kept work still names payment -1, which has become 1001. Resuming must refuse, and also
  // drop what was kept, or it would fail again at each start.
  await database.setData('UPDATE cPayment SET cPaymentId = 1001, syncFlag = 0')
  await expect(createPayment().resume()).rejects.toThrow('pay_sent')
  expect(GetSetting(kept)).toBe('')
})

const OLD = 'Old invoices are paid under "Customers", "Open Invoices".'
// The invoices need 110, so 90 of 200 is left, and the document needs 120.46, so 29.54 of 150 is
// left. Saving happens in a resumed model, so what the message is made from must survive the
// closed page, too.
it.each([
  ['of invoices', forInvoices, '200', ['gen_msg_108\n3: $60.00\n5: $50.00\n$90.00 is left over and pays no other invoice.']],
  ['of invoices, but nothing is left', forInvoices, '110', ['gen_msg_108\n3: $60.00\n5: $50.00']],
  ['of a document', forDocument, '150', [`$29.54 is left over and pays no other invoice.\n${OLD}`]],
  ['of a document, but nothing is left', forDocument, '120.46', []],
])('tells what is left of a payment %s, also after a closed page', async (_, opening, amount, told) => {
  const { enter, keep } = await open(opening)
  enter({ cPaymentTypeId: 1, amount })
  await keep()
  const next = createPayment()
  await next.resume()
  await next.savePayment()
  expect(user.read).toEqual(told)
})

// Opened by its number alone, the payment comes without a total from the opener. What is left, 150
// - 120.46 = 29.54, then depends on the document's total that is read along with it.
it.each<[string, PaymentOpening]>([
  ['its document', forDocument], ['the search', { cPaymentId: -1 }],
])('tells what is left of an earlier payment that is raised, opened from %s', async (_, opening) => {
  const first = await open(forDocument)
  first.enter({ cPaymentTypeId: 1, amount: '50' })
  await first.savePayment()
  const again = await open(opening)
  again.enter({ amount: '150' })
  await again.savePayment()
  expect(user.read).toEqual([`$29.54 is left over and pays no other invoice.\n${OLD}`])
})

it('says so when a payment that is taken back has been sent', async () => {
  // A positive number and syncFlag 0 mean that the office has the payment. Its source is a number
  // here, and it has no applications.
  await addRows('cPayment', [{
    cPaymentId: 1001, cPaymentSourceId: 2, cPaymentTypeId: 2, cAccountId: 2000,
    paymentDate: '2026-03-01T09:00:00+01:00', amount: 5, syncFlag: 0,
  }])
  const { payment: shown, title, isFixed, deletePayment } = await open({ cPaymentId: 1001 })
  // The inactive type is added to the choices because this payment has it, otherwise its name
  // could not be shown.
  expect([title(), isFixed(), shown.types.at(-1)]).toEqual(['PaymentNo 1001', true, { value: 2, label: 'Gold' }])
  // Even a fixed payment can be deleted. The message is needed because only this device forgets
  // it, while the office keeps it.
  await deletePayment()
  expect(user.read).toEqual(['gen_msg_90'])
})
