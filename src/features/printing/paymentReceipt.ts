import { formatMoney, writeDate } from '../../database/formats'
import { GetSetting } from '../../database/settings'
import type { Application } from '../payments/payment'
import type { PaymentReceipt } from '../payments/receipt'
import { dashes, linesOf, noticeLines } from './columns'
import { writtenDay } from './documentPage'
import { companyLines } from './documentText'
import type { PaperPage } from '../../device/paper'
import { html, withBreaks, type Html } from './html'
import { companyRows, printPage, row, salesRep, signatureRow } from './page'
import type { PrintRules } from './printRules'

export const RECEIPT = 'Payment Receipt'
const TITLE = RECEIPT.toUpperCase()

/** What each invoice got of the money. */
const appliedTo = ({ Id, refNumber, amount }: Application): string => `${Id}${refNumber && ` (${refNumber})`}: ${formatMoney(amount)}`

const balances = ({ prevBalance, amount, balance }: PaymentReceipt): [label: string, value: string][] =>
  [['Prev-Balance:', formatMoney(prevBalance)], ['Payment:', formatMoney(amount)], ['Balance:', formatMoney(balance)]]

export function receiptPage(receipt: PaymentReceipt, rules: PrintRules): PaperPage {
  const { account, accountName, wholeAddress, date, type, amount, refNumber, invoices, applications, note, signature } = receipt
  const fact = ([label, value]: [string, string]): Html => html`<b>${label}</b> ${value}<br>`
  const customer: [string, string][] = [['Account#:', account], ['Customer:', accountName], ['Address:', wholeAddress], ['Sales Rep:', salesRep()]]
  const payment: [string, string][] = [
    ['Date:', writtenDay(date)], ['Type:', type], ['Amount:', formatMoney(amount)],
    ...(refNumber ? [['Ref Number:', refNumber] as [string, string]] : []),
    ['Invoices:', invoices.join(', ')],
  ]
  const applied = applications.map((invoice) => html`<br>&nbsp;&nbsp;&nbsp;&nbsp;${appliedTo(invoice)}`)
  return printPage(RECEIPT, rules, [
    companyRows(rules),
    row(html`<b>${TITLE}</b><br><br>${customer.map(fact)}<br>${payment.map(fact)}<br>${applied.length > 0 && html`${applied}<br><br>`}
${balances(receipt).map(fact)}${note && html`<b>NOTE</b> ${withBreaks(note)}`}`),
    signatureRow(signature, rules),
    row(html`<br><br>`),
  ])
}

const VALUE = 36
const SECOND = 45

export function receiptText(receipt: PaymentReceipt): string {
  const { account, accountName, address, city, state, zipCode, date, type, amount, refNumber, invoices, invoiceDates, applications, note } = receipt
  const fact = ([label, value]: [string, string]): string => label.padEnd(VALUE) + value
  const beside = (left: string, right: string): string => left.padEnd(SECOND) + right
  return linesOf([
    ...companyLines(),
    '',
    TITLE, '',
    dashes,
    beside(`Customer: ${accountName}`, `Account#: ${account}`),
    beside(`Address: ${address}`, `Sales Rep: ${salesRep()}`),
    beside(`${' '.repeat(9)}${city}, ${state} ${zipCode}`, `Date: ${writeDate(date, 'm-d-Y')}`),
    beside('', `Time: ${writeDate(new Date(), 'g:i:s a')}`),
    dashes,
    fact(['Type:', type]),
    fact(['Amount:', formatMoney(amount)]), '',
    fact(['Invoice#:', invoices.join(', ')]),
    ...applications.map((invoice) => ' '.repeat(6) + appliedTo(invoice)), '',
    fact(['Invoice Date:', invoiceDates.map((day) => writeDate(day, 'm-d-Y')).join(', ')]),
    ...(refNumber ? [fact(['Ref Number:', refNumber])] : []),
    ...balances(receipt).map(fact),
    dashes,
    ...(note ? [`NOTE: ${note}`, ''] : []),
    ...noticeLines(GetSetting('OrderNotice')),
  ])
}
