/*
 * Runs the payment commands against a fresh in-memory company and reads the tables afterwards.
 * What a payment changes is spread over its own row, its applications and the invoices or the
 * document, so the tests compare these together after storing, changing and deleting. Invoice 3
 * and document 3 share their number on purpose: a statement that forgets to look at the payment's
 * source would touch the wrong one.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { paymentSource } from '../../database/documentCodes'
import { database } from '../../framework/dataAccess'
import { handleRequest } from '../../framework/commands'
import { openCompany, rows } from '../../testing/company'
import '../../testing/keysFromOne'
import { addRows } from '../../testing/memoryDatabase'
import type { Application, Payment } from './payment'
import './paymentData'
import { receiptOf } from './receipt'

const payment: Payment = {
  cPaymentId: 0, cPaymentSourceId: paymentSource.invoices, cPaymentTypeId: 2, cAccountId: 2000,
  paymentDate: '2026-03-01T09:00:00+01:00',
  amount: 100, refNumber: 'CH-7', note: '',
}
const paying = (...shares: [id: number, amount: number][]): Application[] =>
  shares.map(([Id, amount]) => ({ Id, refNumber: '', amount }))
/**
 * The default shares, 60 and 40, use up the default amount of 100. Pass both when one changes,
 * since saving doesn't compare them.
 */
const pay = (more: Partial<Payment> = {}, applications = paying([3, 60], [5, 40])): Promise<number> =>
  handleRequest('savePayment', { payment: { ...payment, ...more }, applications })
const paidOnInvoices = async (): Promise<unknown[]> =>
  (await rows('SELECT paymentAmount FROM cInvoice ORDER BY cInvoiceId')).flat()
const count = (): Promise<unknown[][]> =>
  rows('SELECT (SELECT count(*) FROM cPayment), (SELECT count(*) FROM cPaymentXref)')
const paidOnDocument = async (): Promise<unknown> => (await rows('SELECT paymentAmount FROM OrderReq'))[0][0]

beforeEach(async () => {
  await openCompany()
  const invoice = { cInvoiceTypeId: 1, cAccountId: 2000, void: 0, cInvoiceDate: '2026-02-01' }
  // Invoice 3 has never been paid and holds null, which must count as 0 in sums. Invoice 5 starts
  // at 50.1, so that additions meet a fraction.
  await addRows('cInvoice', [
    { ...invoice, cInvoiceId: 3, refNumber: 'R-3', totalAmount: 60, paymentAmount: null },
    { ...invoice, cInvoiceId: 5, refNumber: 'R-5', totalAmount: 150, paymentAmount: 50.1 },
  ])
  await addRows('cPaymentType', [{ cPaymentTypeId: 2, name: 'Cheque', active: 1 }])
  await addRows('OrderReq', [{ OrderReqId: 3, OrderTypeId: 1, totalAmount: 80, void: 0 }])
})

describe('a payment on invoices', () => {
  it('is stored with its applications, in the order in which the invoices are paid', async () => {
    // New payments count downwards from -1, so the newest has the lowest number. Positive numbers
    // are for those that the office has.
    expect([await pay(), await pay({ amount: 10 }, paying([5, 10]))]).toEqual([-1, -2])
    const columns = 'cPaymentXrefId, cPaymentId, pkId, amount, syncFlag'
    expect(await rows(`SELECT ${columns} FROM cPaymentXref ORDER BY cPaymentXrefId DESC`))
      .toEqual([[-1, -1, 3, 60, 1], [-2, -1, 5, 40, 1], [-3, -2, 5, 10, 1]])
    // Invoice 5 gets both payments: 50.1 + 40 + 10 = 100.1.
    expect(await paidOnInvoices()).toEqual([60, 100.1])
    expect(await paidOnDocument()).toBeNull()
  })

  it('leaves nothing behind when a part of it fails', async () => {
    // The payment and its applications are inserted before the invoices are updated, so this
    // breaks the last statement, and the two inserts must be undone with it.
    await database.setData('ALTER TABLE cInvoice RENAME COLUMN paymentAmount TO missing')
    await expect(pay()).rejects.toThrow('paymentAmount')
    expect(await count()).toEqual([[0, 0]])
  })

  // A payment that only waits is subtracted again: 60 - 60 = 0 and 90.1 - 40 = 50.1. One that may
  // have arrived leaves the invoices as they are, until a download tells what the office has.
  it.each([
    ['waits', '', 'no', [0, 50.1]],
    ['was sent and never answered', 'UPDATE cPayment SET mayHaveArrived = 1', 'maybe', [60, 90.1]],
  ])('that %s is taken back', async (_, before, isInOffice, paid) => {
    await pay()
    if (before) await database.setData(before)
    expect(await handleRequest('deletePaymentById', { cPaymentId: -1 })).toMatchObject({ isInOffice })
    expect(await paidOnInvoices()).toEqual(paid)
    expect(await count()).toEqual([[0, 0]])
  })

  it('tells that it was sent while it was on the screen', async () => {
    await pay()
    // What a synchronisation does to a payment that has been taken: it gets the office's number
    // and is no longer marked as unsent. The number -1 on the screen then finds nothing, and both
    // commands refuse.
    await database.setData('UPDATE cPayment SET cPaymentId = 1001, syncFlag = 0')
    await expect(handleRequest('deletePaymentById', { cPaymentId: -1 })).rejects.toThrow('pay_sent')
    await expect(pay({ cPaymentId: -1, amount: 5 })).rejects.toThrow('pay_sent')
    expect(await rows('SELECT amount FROM cPayment')).toEqual([[100]])
  })

  // Invoice 3 is settled and invoice 5 still needs 150 - 90.1 = 59.9. With the 100 just paid,
  // 159.9 was owed before.
  it('has a receipt that knows its customer and its invoices, whoever was picked last', async () => {
    const cPaymentId = await pay()
    expect(receiptOf(await handleRequest('getPaymentById', { cPaymentId }), 'data:drawing')).toMatchObject({
      account: '2000', accountName: 'Berg Bakery', wholeAddress: 'Hof 3, Chur, GR 7000', type: 'Cheque', invoices: ['3', '5'],
      invoiceDates: ['2026-02-01', '2026-02-01'],
      applications: [{ Id: 3, refNumber: 'R-3', amount: 60 }, { Id: 5, refNumber: 'R-5', amount: 40 }],
      prevBalance: 159.9, amount: 100, balance: 59.9, signature: 'data:drawing',
    })
  })
})

describe('a payment of a document', () => {
  const source = { cPaymentSourceId: paymentSource.openDocument }

  // The document shows the 150 received, though only 80 were applied to it. A later change writes
  // the new amount to the payment, its application and the document alike. Deleting leaves 0, not
  // the null from before.
  it('writes on the document all that was received, with each change', async () => {
    const cPaymentId = await pay({ ...source, amount: 150 }, paying([3, 80]))
    expect([await paidOnDocument(), await paidOnInvoices()]).toEqual([150, [null, 50.1]])
    await pay({ ...source, cPaymentId, amount: 70 })
    expect([await paidOnDocument(), await rows('SELECT pkId, amount FROM cPaymentXref')]).toEqual([70, [[3, 70]]])
    await handleRequest('deletePaymentById', { cPaymentId })
    expect(await paidOnDocument()).toBe(0)
  })

  // The first payment, -1, went to invoice 3 and must not be taken for one of document 3. The
  // second is -2.
  it('is found by its document, not by an invoice with the same number', async () => {
    await pay()
    expect(await handleRequest('getPaymentByPkSource', { OrderReqId: 3 })).toBe(0)
    await pay(source, paying([3, 80]))
    expect(await handleRequest('getPaymentByPkSource', { OrderReqId: 3 })).toBe(-2)
  })
  // While the document still has the placeholder account 999, the payment keeps the account it was
  // given, 9994321. Once the document has a real one, such as 100500, that one wins over what the
  // screen knew.
  it.each([['waits for one', 999, 9994321], ['got one while the payment was on the screen', 100500, 100500]])(
    'goes to the account of its document, whose new customer %s', async (_, cAccountId, expected) => {
      await database.setData('UPDATE OrderReq SET misc2Id = 4321, cAccountId = ?', [cAccountId])
      await pay({ ...source, cAccountId: 9994321 }, paying([3, 80]))
      expect(await rows('SELECT cAccountId FROM cPayment')).toEqual([[expected]])
    })
})
