/*
 * Prints the receipt of a payment in two forms: as a page of markup and as text in columns. Both
 * take the same receipt and share the balances, the sales rep and the wording of applied invoices.
 * The page borrows its head and frame from the printed pages, the text its company head from
 * documentText.
 */
import { formatMoney, formatTime } from '../../database/formats'
import { GetSetting } from '../../database/settings'
import type { PaperPage } from '../../device/paper'
import { Lang } from '../../lang/lang'
import type { PaymentReceipt } from '../payments/receipt'
import { appliedTo } from '../payments/tellPaid'
import { dashes, linesOf, noticeLines } from './columns'
import { companyLines } from './documentText'
import { html, noHtml, withBreaks } from './html'
import { inCapitals, shortDay, writtenDay } from './labels'
import { bold, companyRows, emptyRow, fact, printPage, row, salesRep, signatureRow } from './page'
import type { PrintRules } from './printRules'

export const receiptTitle = (): string => Lang.trans('Payment Receipt')

/**
 * Pairs rather than finished rows, because each form sets them with its own `fact`: before 50,
 * paid 50, left 0.
 */
const balances = ({ prevBalance, amount, balance }: PaymentReceipt): [label: string, value: string][] => [
  [Lang.label('Prev-Balance'), formatMoney(prevBalance)],
  [Lang.label('Payment'), formatMoney(amount)],
  [Lang.label('Balance'), formatMoney(balance)],
]

export function receiptPage(receipt: PaymentReceipt, rules: PrintRules): PaperPage {
  const { account, accountName, wholeAddress, date, type, amount, refNumber, invoices, applications } = receipt
  const applied = applications.map((invoice) => html`<br>&nbsp;&nbsp;&nbsp;&nbsp;${appliedTo(invoice)}`)
  // These are pieces of a single table cell, not table rows, so each brings its own line break. A
  // missing number or note becomes noHtml and leaves no blank line.
  const rows = [
    html`${bold(inCapitals('Payment Receipt'))}<br><br>`,
    fact(Lang.label('AccountNo'), account),
    fact(Lang.label('Customer'), accountName),
    fact(Lang.label('Address'), wholeAddress),
    fact(Lang.label('Sales Rep'), salesRep()),
    html`<br>`,
    fact(Lang.label('Date1'), writtenDay(date)),
    fact(Lang.label('Type'), type),
    fact(Lang.label('Amount'), formatMoney(amount)),
    refNumber ? fact(Lang.label('Ref Number'), refNumber) : noHtml,
    fact(Lang.label('Invoices'), invoices.join(', ')),
    applied.length ? html`<br>${applied}<br><br>` : html`<br>`,
    ...balances(receipt).map(([label, value]) => fact(label, value)),
    receipt.note ? fact(Lang.trans('NOTE'), withBreaks(receipt.note)) : noHtml,
  ]
  const signature = signatureRow(receipt.signature, rules)
  // Without a signature its row is empty markup, so it can stand in the list regardless.
  return printPage(receiptTitle(), rules, [...companyRows(rules), row(rows), signature, emptyRow])
}

/**
 * Values start behind 36 characters, and the right half of the upper rows behind 45.
 */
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
  // Hides the imported `fact`, which makes markup, within this function.
  const fact = ([label, value]: [string, string]): string => label.padEnd(VALUE) + value
  // The blank is added before the padding, so a left side of 45 characters or more still stands
  // apart and pushes the right one along instead of being cut.
  const beside = (left: string, right: string): string => `${left} `.padEnd(SECOND) + right
  const toAddress = `${Lang.label('Address')} `
  // Its length also indents the city, which thus stands under the street in any language.
  return linesOf([
    ...companyLines(),
    '',
    inCapitals('Payment Receipt'),
    '',
    dashes,
    beside(`${Lang.label('Customer')} ${accountName}`, `${Lang.label('AccountNo')} ${account}`),
    beside(toAddress + address, `${Lang.label('Sales Rep')} ${salesRep()}`),
    beside(`${' '.repeat(toAddress.length)}${city}, ${state} ${zipCode}`, `${Lang.label('Date1')} ${shortDay(date)}`),
    beside('', `${Lang.label('clock_time')} ${formatTime(new Date())}`),
    dashes,
    fact([Lang.label('Type'), type]),
    fact([Lang.label('Amount'), formatMoney(amount)]),
    '',
    fact([Lang.label('InvoiceNo'), invoices.join(', ')]),
    ...applications.map((invoice) => ' '.repeat(6) + appliedTo(invoice)),
    '',
    fact([Lang.label('Invoice_Date'), invoiceDates.map(shortDay).join(', ')]),
    ...(refNumber ? [fact([Lang.label('Ref Number'), refNumber])] : []),
    ...balances(receipt).map(fact),
    dashes,
    ...(note ? [`${Lang.label('NOTE')} ${note}`, ''] : []),
    ...noticeLines(GetSetting('OrderNotice')),
  ])
}
