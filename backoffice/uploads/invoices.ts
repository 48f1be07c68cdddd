import { day } from '../company/rows'
import type { Fields } from './content'
import { nextId, saveRow, type Value } from './rows'
import { INVOICE, typeOf } from './stock'
import { textOf, type Content, type Upload } from './upload'

/** What customers owe, as every device hears of it: the invoices that devices make, and what is paid. */

const [ORDINARY, OPEN] = [1, 1]
const dayOf = (time?: string | null): string => /^\d{4}-\d\d-\d\d/.exec(time ?? '')?.[0] ?? ''

/** "30 days net"; who pays cash does so on the day. */
const daysToPay = ({ db }: Upload, cAccountId: Value): number =>
  Number.parseInt(String(db.get('SELECT terms FROM cAccount WHERE cAccountId = ?', [cAccountId])?.terms), 10) || 0

/** Gives an invoice its number, by which the customer owes it; 0 for every other document. */
export function billInvoice(upload: Upload, cAccountId: Value): number {
  const { db, record, answered } = upload
  if (typeOf(record) !== INVOICE) return 0
  const known = Number(answered?.iId)
  const id = known || nextId(db, '', ['cInvoice'])
  const cInvoiceDate = dayOf(record.OrderReqDate) || day(0)
  const due = new Date(cInvoiceDate)
  due.setUTCDate(due.getUTCDate() + daysToPay(upload, cAccountId))
  saveRow(db, 'cInvoice', id, {
    cInvoiceTypeId: ORDINARY, cInvoiceStatusId: OPEN, cAccountId, cInvoiceDate, dueDate: dayOf(due.toISOString()),
    shipDate: dayOf(record.ShipDate), refNumber: textOf(record.refNumber), memo: textOf(record.Memo),
    taxAmount: Number(record.taxAmount), discountAmount: Number(record.discountAmount),
    totalAmount: Number(record.totalAmount), void: Number(record.void === '1'), ...(!known && { paymentAmount: 0 }),
  })
  return id
}

const OF_INVOICES = '2'

/** What was paid with a document was paid on its invoice, where it is one. */
const invoiceOf = ({ db }: Upload, { cPaymentSourceId }: Fields, { pkId, cOrderId }: Fields): number =>
  (cPaymentSourceId === OF_INVOICES
    ? Number(pkId)
    : Number(db.get("SELECT answer ->> 'iId' AS iId FROM received WHERE kind = 'newOrder' AND serverId = ?", [
      Number(cOrderId),
    ])?.iId))

/** What is paid on an invoice isn't owed any more, on no device. */
export function payInvoices(upload: Upload): void {
  const { db, record, lines, before } = upload
  const pay = (payment: Fields, paid: Fields[], sign: number): void => {
    for (const line of paid) {
      db.run(`UPDATE cInvoice SET paymentAmount = round(paymentAmount + ?, 2), changed = ?
        WHERE cInvoiceId = ? AND cAccountId = ?`,
        [sign * Number(line.amount), Date.now(), invoiceOf(upload, payment, line), Number(payment.cAccountId)])
    }
  }
  if (before) pay(before as Fields, (before as Content).lines ?? [], -1)
  pay(record, lines, 1)
}
