import { formatMoney, formatTime } from '../../database/formats'
import { GetSetting } from '../../database/settings'
import type { PaperPage } from '../../device/paper'
import { Lang } from '../../lang/lang'
import type { Application } from '../payments/payment'
import type { PaymentReceipt } from '../payments/receipt'
import { dashes, linesOf, noticeLines } from './columns'
import { companyLines } from './documentText'
import { html, noHtml, withBreaks } from './html'
import { inCapitals, labelOf, shortDay, writtenDay } from './labels'
import { bold, companyRows, emptyRow, fact, printPage, row, salesRep, signatureRow } from './page'
import type { PrintRules } from './printRules'

export const receiptTitle = (): string => Lang.trans('Payment Receipt')

/** What each invoice got of the money. */
const appliedTo = ({ Id, refNumber, amount }: Application): string =>
  `${Id}${refNumber && ` (${refNumber})`}: ${formatMoney(amount)}`

const balances = ({ prevBalance, amount, balance }: PaymentReceipt): [label: string, value: string][] => [
  [labelOf('Prev-Balance'), formatMoney(prevBalance)],
  [labelOf('Payment'), formatMoney(amount)],
  [labelOf('Balance'), formatMoney(balance)],
]

export function receiptPage(receipt: PaymentReceipt, rules: PrintRules): PaperPage {
  const { account, accountName, wholeAddress, date, type, amount, refNumber, invoices, applications } = receipt
  const applied = applications.map((invoice) => html`<br>&nbsp;&nbsp;&nbsp;&nbsp;${appliedTo(invoice)}`)
  const rows = [
    html`${bold(inCapitals('Payment Receipt'))}<br><br>`,
    fact(labelOf('AccountNo'), account),
    fact(labelOf('Customer'), accountName),
    fact(labelOf('Address'), wholeAddress),
    fact(labelOf('Sales Rep'), salesRep()),
    html`<br>`,
    fact(labelOf('Date1'), writtenDay(date)),
    fact(labelOf('Type'), type),
    fact(labelOf('Amount'), formatMoney(amount)),
    refNumber ? fact(labelOf('Ref Number'), refNumber) : noHtml,
    fact(labelOf('Invoices'), invoices.join(', ')),
    applied.length ? html`<br>${applied}<br><br>` : html`<br>`,
    ...balances(receipt).map(([label, value]) => fact(label, value)),
    receipt.note ? fact(Lang.trans('NOTE'), withBreaks(receipt.note)) : noHtml,
  ]
  const signature = signatureRow(receipt.signature, rules)
  return printPage(receiptTitle(), rules, [...companyRows(rules), row(rows), signature, emptyRow])
}

const VALUE = 36
const SECOND = 45

export function receiptText(receipt: PaymentReceipt): string {
  const {
    account,
    accountName,
    address,
    city,
    state,
    zipCode,
    date,
    type,
    amount,
    refNumber,
    invoices,
    invoiceDates,
    applications,
    note,
  } = receipt
  const fact = ([label, value]: [string, string]): string => label.padEnd(VALUE) + value
  const beside = (left: string, right: string): string => left.padEnd(SECOND) + right
  const toAddress = `${labelOf('Address')} `
  return linesOf([
    ...companyLines(),
    '',
    inCapitals('Payment Receipt'),
    '',
    dashes,
    beside(`${labelOf('Customer')} ${accountName}`, `${labelOf('AccountNo')} ${account}`),
    beside(toAddress + address, `${labelOf('Sales Rep')} ${salesRep()}`),
    beside(`${' '.repeat(toAddress.length)}${city}, ${state} ${zipCode}`, `${labelOf('Date1')} ${shortDay(date)}`),
    beside('', `${labelOf('clock_time')} ${formatTime(new Date())}`),
    dashes,
    fact([labelOf('Type'), type]),
    fact([labelOf('Amount'), formatMoney(amount)]),
    '',
    fact([labelOf('InvoiceNo'), invoices.join(', ')]),
    ...applications.map((invoice) => ' '.repeat(6) + appliedTo(invoice)),
    '',
    fact([labelOf('Invoice_Date'), invoiceDates.map(shortDay).join(', ')]),
    ...(refNumber ? [fact([labelOf('Ref Number'), refNumber])] : []),
    ...balances(receipt).map(fact),
    dashes,
    ...(note ? [`${labelOf('NOTE')} ${note}`, ''] : []),
    ...noticeLines(GetSetting('OrderNotice')),
  ])
}
