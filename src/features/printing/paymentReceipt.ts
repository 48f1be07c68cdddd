import { formatMoney, writeDate } from '../../database/formats'
import { GetSetting } from '../../database/settings'
import type { PaperPage } from '../../device/paper'
import type { Application } from '../payments/payment'
import type { PaymentReceipt } from '../payments/receipt'
import { dashes, linesOf, noticeLines } from './columns'
import { writtenDay } from './documentPage'
import { companyLines } from './documentText'
import { html, noHtml, withBreaks } from './html'
import { bold, companyRows, emptyRow, fact, printPage, row, salesRep, signatureRow } from './page'
import type { PrintRules } from './printRules'

export const RECEIPT = 'Payment Receipt'
const TITLE = RECEIPT.toUpperCase()

/** What each invoice got of the money. */
const appliedTo = ({ Id, refNumber, amount }: Application): string =>
  `${Id}${refNumber && ` (${refNumber})`}: ${formatMoney(amount)}`

const balances = ({ prevBalance, amount, balance }: PaymentReceipt): [label: string, value: string][] => [
  ['Prev-Balance:', formatMoney(prevBalance)],
  ['Payment:', formatMoney(amount)],
  ['Balance:', formatMoney(balance)],
]

export function receiptPage(receipt: PaymentReceipt, rules: PrintRules): PaperPage {
  const { account, accountName, wholeAddress, date, type, amount, refNumber, invoices, applications } = receipt
  const applied = applications.map((invoice) => html`<br>&nbsp;&nbsp;&nbsp;&nbsp;${appliedTo(invoice)}`)
  const rows = [
    html`${bold(TITLE)}<br><br>`,
    fact('Account#:', account),
    fact('Customer:', accountName),
    fact('Address:', wholeAddress),
    fact('Sales Rep:', salesRep()),
    html`<br>`,
    fact('Date:', writtenDay(date)),
    fact('Type:', type),
    fact('Amount:', formatMoney(amount)),
    refNumber ? fact('Ref Number:', refNumber) : noHtml,
    fact('Invoices:', invoices.join(', ')),
    applied.length ? html`<br>${applied}<br><br>` : html`<br>`,
    ...balances(receipt).map(([label, value]) => fact(label, value)),
    receipt.note ? fact('NOTE', withBreaks(receipt.note)) : noHtml,
  ]
  return printPage(RECEIPT, rules, [...companyRows(rules), row(rows), signatureRow(receipt.signature, rules), emptyRow])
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
  return linesOf([
    ...companyLines(),
    '',
    TITLE,
    '',
    dashes,
    beside(`Customer: ${accountName}`, `Account#: ${account}`),
    beside(`Address: ${address}`, `Sales Rep: ${salesRep()}`),
    beside(`${' '.repeat(9)}${city}, ${state} ${zipCode}`, `Date: ${writeDate(date, 'm-d-Y')}`),
    beside('', `Time: ${writeDate(new Date(), 'g:i:s a')}`),
    dashes,
    fact(['Type:', type]),
    fact(['Amount:', formatMoney(amount)]),
    '',
    fact(['Invoice#:', invoices.join(', ')]),
    ...applications.map((invoice) => ' '.repeat(6) + appliedTo(invoice)),
    '',
    fact(['Invoice Date:', invoiceDates.map((day) => writeDate(day, 'm-d-Y')).join(', ')]),
    ...(refNumber ? [fact(['Ref Number:', refNumber])] : []),
    ...balances(receipt).map(fact),
    dashes,
    ...(note ? [`NOTE: ${note}`, ''] : []),
    ...noticeLines(GetSetting('OrderNotice')),
  ])
}
