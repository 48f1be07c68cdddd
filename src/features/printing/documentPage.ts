import { formatDate, formatMoney, formatPrice } from '../../database/formats'
import { bGetSetting, GetSetting } from '../../database/settings'
import { setISO8601 } from '../../framework/utilities'
import { iZOR } from '../../database/iZOR'
import { documentType } from '../documents/documentTypes'
import type { PaperPage } from '../../device/paper'
import { html, noHtml, withBreaks, type Html } from './html'
import { companyRows, emptyRow, printPage, px, row, salesRep, signatureRow } from './page'
import { isInternal, type PrintedDocument } from './printedDocument'
import { codeOf, detailsOf, type PrintedLine } from './printedLines'
import type { PrintRules } from './printRules'

const { credit, suggestedOrder } = documentType
const NOTICE_IN_ONE_LINE = 60
const toRight = 'text-align: right'

type Labelled = [label: string, value: string | Html[], isShown?: boolean]
const shown = (facts: Labelled[]): Labelled[] => facts.filter(([, , isShown = true]) => isShown)

/** "Sat Dec 19 2026" */
export const writtenDay = (date: string): string => setISO8601(date).toDateString()

/** The address on lines of its own; one that was written in one line is broken at its first comma. */
const addressOf = (address: string): Html[] => withBreaks(/[\r\n]/.test(address) ? address : address.replace(',', '\n'))

const factTable = (facts: Labelled[]): Html => html`<table>${shown(facts).map(([label, value]) =>
  html`<tr><td style="${toRight}"><b>${label}</b></td><td>${value}</td></tr>`)}</table>`

function fullHeader(document: PrintedDocument): Html {
  const { customer, typeName, number, date, shipDate, accountNumber, terms, customerPO } = document
  const isMorv = iZOR.isMorv()
  const names = factTable([
    ['Customer:', customer.name],
    [isMorv ? 'Billing:' : '', addressOf(customer.billTo)],
    ['', '', isMorv],
    ['Ship To:', addressOf(customer.shipTo), isMorv],
  ])
  const facts = factTable([
    [`${typeName}#:`, number],
    ['Date:', formatDate(date)],
    ['Ship Date:', formatDate(shipDate)],
    ['Account#:', accountNumber],
    ['Terms:', terms, !!terms],
    [`${customerPO.label}:`, customerPO.value, !!customerPO.value],
    ['Sales Rep:', salesRep()],
  ])
  return html`<tr><td colspan="2">${names}</td><td colspan="2">${facts}</td></tr>`
}

function compactHeader(document: PrintedDocument): Html {
  const { type, customer, typeName, number, date, accountNumber, terms, customerPO, customFields } = document
  const hasCustomer = !isInternal(type)
  const facts = shown([
    ['Date:', writtenDay(date)],
    ['Account#:', accountNumber, hasCustomer],
    ['Credit To:', 'DELI DEPARTMENT', type === credit && iZOR.isTulk()],
    ['Account Name:', customer.name, hasCustomer],
    ['Address:', customer.billTo, hasCustomer],
    ...customFields.map(({ name, code }): Labelled => [`${name}:`, code]),
    ['Sales Rep:', GetSetting('username')],
    ['Terms:', terms, !!terms],
  ])
  const order = customerPO.value && html`<b>${customerPO.label}:</b>${customerPO.value}<br>`
  return row(html`<b>${typeName}#: ${number}</b><br>${facts.map(([label, value]) => html`<b>${label}</b> ${value}<br>`)}${order}`)
}

function headings(type: number, rules: PrintRules): Html {
  const width = (pixels: number): string => `width: ${px(pixels, rules)}`
  if (type === suggestedOrder) {
    return html`<tr><td colspan="2" style="${width(250)}"><b>VENDOR<br>DESCRIPTION<br>&nbsp;&nbsp;&nbsp;UPC CODE</b></td>
<td colspan="2" style="${width(250)}"><b><br><br>VENDOR CODE</b></td></tr>`
  }
  const { showsPriceColumn, showsUpc } = rules
  return html`<tr><td style="${width(50)}"><b>Qty</b></td>
<td colspan="${showsPriceColumn ? 1 : 2}" style="${width(showsPriceColumn ? 288 : 368)}"><b>${showsUpc && '[UPC] '}Description</b></td>
${showsPriceColumn && html`<td style="${width(80)}; ${toRight}"><b>Price</b></td>`}<td style="${width(82)}; ${toRight}"><b>Total</b></td></tr>`
}

const besideQuantity = (quantity: string, content: Html): Html => html`<tr><td>${quantity}</td><td colspan="3">${content}</td></tr>`

function productRow(line: PrintedLine, rules: PrintRules): Html {
  const code = codeOf(line, rules)
  const name = `${code && `${code} `}${line.name}`
  if (line.form === 'short') return besideQuantity(line.quantity, html`${name}`)
  if (line.form === 'suggested') {
    return html`${row(html`${line.name}`)}<tr><td colspan="2">&nbsp;&nbsp;&nbsp;${line.upcCode}</td><td colspan="2">${line.code}</td></tr>`
  }
  const { showsPriceColumn, showsWeight } = rules
  const percent = line.discountPercent > 0 && html`&nbsp;&nbsp;${line.discountPercent}%`
  return html`<tr><td>${showsWeight ? line.misc : line.quantity}</td>
<td colspan="${showsPriceColumn ? 1 : 2}">${name}${detailsOf(line, rules, true)}</td>
${showsPriceColumn && html`<td style="${toRight}">${formatPrice(line.price)}${percent}</td>`}<td style="${toRight}">${formatMoney(line.total)}</td></tr>`
}

function lineRows(line: PrintedLine, rules: PrintRules): Html {
  const { form, discount, msrp } = line
  const isPriced = form === 'full'
  const heading = (text: string): Html => (form === 'suggested' ? row(html`<b>${text}</b>`) : besideQuantity('', html`<b>&nbsp;${text}&nbsp;</b>`))
  return html`${line.headings.map(heading)}${productRow(line, rules)}
${isPriced && discount !== 0 && html`<tr><td></td><td style="${toRight}">${rules.discountName}</td><td style="${toRight}">${formatMoney(-discount)}</td><td></td></tr>`}
${isPriced && msrp && besideQuantity('', html`MSRP: ${formatPrice(msrp.price)}<span style="margin-left: 30px">Profit: ${msrp.profit}%</span>`)}`
}

function boxSummary({ type, totals, freeQuantity }: PrintedDocument): Html {
  const { totalQty, totalUnitsQty, totalQtyCred } = totals
  const showsCredits = type !== documentType.purchase && !(type === credit && iZOR.isTulk())
  return html`<div style="border: 1px solid black; display: inline-block"><b>Total Boxes: ${totalQty}<br>Total Units: ${totalUnitsQty}<br>
${showsCredits && `Credit #Units: ${totalQtyCred}`}<br>${freeQuantity !== undefined && `Total Free: ${freeQuantity}`}</b></div>`
}

function footer(document: PrintedDocument, rules: PrintRules): Html {
  const { isFinal, isOnlyThanked, amounts, notice, signature } = document
  if (isOnlyThanked) return row(html`<br><br><b>THANK YOU</b><br><br>`)
  const boxes = bGetSetting('PrintOrderBoxSummary') && boxSummary(document)
  const sums = amounts.map(({ label, amount }) => html`<tr><td style="${toRight}"><b>${label}:</b></td><td style="${toRight}; padding-left: 8px"><b>${formatMoney(amount)}</b></td></tr>`)
  const alignment = notice.length > NOTICE_IN_ONE_LINE ? 'left' : 'center'
  return html`${isFinal ? noHtml : html`${emptyRow}${row(html`THIS IS NOT A FINAL DOCUMENT!`)}`}${emptyRow}
${row(html`<table style="width: 100%"><tr><td style="width: 50%">${boxes}</td><td style="width: 50%"><table style="margin-left: auto">${sums}</table></td></tr></table>`)}
${signatureRow(signature, rules)}${notice && row(html`<br><br><i>${withBreaks(notice)}</i>`, `text-align: ${alignment}`)}`
}

export const titleOf = ({ typeName, number }: PrintedDocument): string => `${typeName} ${number}`.trim()

/** A document for every printer that takes pages. */
export function documentPage(document: PrintedDocument, rules: PrintRules, form?: number): PaperPage {
  const { type, lines, isOnlyThanked } = document
  const named = isOnlyThanked ? { ...document, typeName: '', number: '' } : document
  return printPage(titleOf(document), rules, [
    isInternal(type) ? noHtml : companyRows(rules, form, isOnlyThanked ? 'ITEMS OUT OF STOCK- PLEASE ORDER' : ''),
    rules.isFullSize ? fullHeader(named) : compactHeader(named),
    emptyRow,
    headings(type, rules),
    ...lines.map((line) => lineRows(line, rules)),
    footer(document, rules),
  ])
}
