import { iZOR } from '../../database/iZOR'
import { roundMoney } from '../../framework/values'
import { invoiceName, type Application } from './payment'
import type { FoundPayment } from './paymentData'

/** What the customer gets for a payment on invoices, however it is laid out. */
export interface PaymentReceipt {
  /** The number by which the company knows the customer. */
  account: string
  accountName: string
  /** Street, city, state and postcode. */
  wholeAddress: string
  address: string
  city: string
  state: string
  zipCode: string
  /** When it was paid. */
  date: string
  type: string
  amount: number
  /** The invoices' numbers, as the company writes them. */
  invoices: string[]
  invoiceDates: string[]
  applications: Application[]
  refNumber: string
  note: string
  /** What these invoices needed before. */
  prevBalance: number
  balance: number
  /** The drawing as a data URL, empty without one. */
  signature: string
}

export function receiptOf({ payment, applications }: FoundPayment, signature = ''): PaymentReceipt {
  const { cAccountId, accountRefNumber, accountName, address, city, state, zipCode, amount } = payment
  const place = [address, city, state].filter(Boolean).join(', ')
  const prevBalance = roundMoney(applications.reduce((sum, invoice) => sum + invoice.balance + invoice.amount, 0))
  return {
    account: String((iZOR.showRefNumber() && accountRefNumber) || cAccountId),
    accountName: accountName ?? '',
    wholeAddress: `${place} ${zipCode ?? ''}`.trim(),
    address: address ?? '',
    city: city ?? '',
    state: state ?? '',
    zipCode: zipCode ?? '',
    date: payment.paymentDate,
    type: payment.typeName ?? '',
    amount,
    invoices: applications.map(invoiceName),
    invoiceDates: applications.map(({ cInvoiceDate }) => cInvoiceDate ?? ''),
    applications: applications.map(({ Id, refNumber, amount: share }) => ({ Id, refNumber, amount: share })),
    refNumber: payment.refNumber,
    note: payment.note,
    prevBalance,
    balance: roundMoney(prevBalance - amount),
    signature,
  }
}
