/*
 * Plays through payments that are taken back after something went wrong on the way to the office,
 * and checks which amount the invoice or document shows afterwards. The first two tests download
 * customers and open invoices from a sample office, store a payment of 40, upset the exchange,
 * delete the payment through its pop-up and then run a synchronisation. The last one writes its
 * rows straight into the database and needs no run, because the deletion itself corrects a
 * document.
 */
import { expect, it } from 'vitest'
import '../../commands'
import { paymentSource } from '../../database/documentCodes'
import { handleRequest } from '../../framework/commands'
import { fullRun, optionsOnOpening, type Options } from '../../sync/syncPlan'
import { rows } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import { speak } from '../../testing/language'
import { useSampleOffice } from '../../testing/sampleOffice'
import { user } from '../../testing/user'
import { createPayment } from './paymentModel'

const office = useSampleOffice(1, 'usual', { SyncOpenInvoices: 'true' })
const made = '2026-12-22T09:30:00+01:00'
const paymentDate = made

/**
 * Each option is shown but unticked, so that a run built from it has only what happens without the
 * user's choice.
 */
const none = Object.fromEntries(
  Object.keys(optionsOnOpening(undefined, false)).map((id) => [id, { shown: true, ticked: false }]),
) as Options

async function deletePayment(cPaymentId: number): Promise<void> {
  const { initPayment, payment, deletePayment } = createPayment()
  // Not awaited: this promise settles only when the pop-up is done, and the deletion below is what
  // ends it. Polling for isOpen makes sure that the payment has been loaded first.
  void initPayment({ cPaymentId })
  await expect.poll(() => payment.isOpen).toBe(true)
  await deletePayment()
}

// Both faults look the same from here: no answer came, so the deletion can't know whether the 40
// counts. Only the next run tells: the invoice ends at its earlier amount plus 40, or at the
// earlier amount alone.
it.each([
  ['has it after all', 'dropped', 40],
  ['never got it', 'error', 0],
])('after a payment without an answer is deleted, its invoice is owed as the office says, which %s', async (_, fault, paid) => {
  expect(await office.run('Customers', 'SyncOpenInvoices')).toEqual([])
  const [[Id, cAccountId, before]] = await rows(`SELECT cInvoiceId, cAccountId, coalesce(paymentAmount, 0) FROM cInvoice
    WHERE totalAmount > coalesce(paymentAmount, 0) + 100 ORDER BY cInvoiceId LIMIT 1`) as number[][]
  const payment = { cPaymentId: 0, cPaymentSourceId: paymentSource.invoices, cPaymentTypeId: 1, cAccountId, paymentDate, amount: 40, refNumber: '', note: '' }
  const cPaymentId = await handleRequest('savePayment', { payment, applications: [{ Id, refNumber: '', amount: 40 }] })
  await office.fail(fault, 'newPayment')
  expect(await office.run()).toHaveLength(1)
  await office.fail('none')
  await deletePayment(cPaymentId)
  expect(user.read).toEqual(['pay_unknown'])
  expect(await office.run(...fullRun(none, false))).toEqual([])
  expect(await rows('SELECT paymentAmount FROM cInvoice WHERE cInvoiceId = ?', [Id])).toEqual([[before + paid]])
  // The invoices came anew although this run doesn't ask for them by name: the deletion had set
  // lastInvoiceSync back to NEVER.
  expect(fullRun(none, false)).not.toContain('SyncOpenInvoices')
})

// The deletion takes its own 40 off the invoice again, which alone would show it as unpaid. The
// next run must bring the office's figure, the full total.
it('what somebody else has collected while a payment waited is not collected again once it is taken back', async () => {
  expect(await office.run('Customers', 'SyncOpenInvoices')).toEqual([])
  const [[Id, cAccountId, due]] = await rows(`SELECT cInvoiceId, cAccountId, totalAmount FROM cInvoice
    WHERE coalesce(paymentAmount, 0) = 0 AND totalAmount > 100 ORDER BY cInvoiceId LIMIT 1`) as number[][]
  const payment = { cPaymentId: 0, cPaymentSourceId: paymentSource.invoices, cPaymentTypeId: 1, cAccountId, paymentDate, amount: 40, refNumber: '', note: '' }
  const cPaymentId = await handleRequest('savePayment', { payment, applications: [{ Id, refNumber: '', amount: 40 }] })
  office.stored(`UPDATE cInvoice SET paymentAmount = totalAmount, changed = ${Date.now()} WHERE cInvoiceId = ${Id}`)
  await office.run('SyncOpenInvoices')
  await deletePayment(cPaymentId)
  expect(await office.run(...fullRun(none, false))).toEqual([])
  expect(await rows('SELECT paymentAmount FROM cInvoice WHERE cInvoiceId = ?', [Id])).toEqual([[due]])
})

it('names the order whose payment nobody knows of, and takes it off', async () => {
  await addRows('OrderReq', [{ OrderReqId: 7001, OrderTypeId: 1, OrderId: 9001, cAccountId: 100377, OrderReqDate: made, totalAmount: 50, paymentAmount: 50, void: 0, SyncFlag: 0 }])
  // A negative number with mayHaveArrived = 1 is a payment that was sent and got no answer.
  await addRows('cPayment', [{ cPaymentId: -1, cPaymentSourceId: paymentSource.openDocument, cPaymentTypeId: 1, cAccountId: 100377, paymentDate, amount: 50, syncFlag: 1, mayHaveArrived: 1 }])
  await addRows('cPaymentXref', [{ cPaymentXrefId: -1, cPaymentId: -1, pkId: 7001, amount: 50, syncFlag: 1 }])
  await speak('English')
  await deletePayment(-1)
  expect(user.read).toEqual([expect.stringMatching(/ask there about Order# 9001: \$50\.00\.$/)])
  expect(await rows('SELECT paymentAmount FROM OrderReq')).toEqual([[0]])
})
