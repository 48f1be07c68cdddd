/*
 * Builds the page of a printed document as rows of one table that is four columns wide.
 * documentPage sets their order: company, header, column headings, the rows of each line, footer.
 * Each row has to fill the four columns, by its cells or by their spans, or the columns below no
 * longer line up. The print rules choose between the two headers and decide whether prices have a
 * column, while the form of a line decides which rows it gets.
 */
import { formatDate, formatMoney, formatPrice } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { bGetSetting, GetSetting } from '../../database/settings'
import type { PaperPage } from '../../device/paper'
import { Lang, withColon } from '../../lang/lang'
import { documentType } from '../documents/documentTypes'
import { beforeNumber } from '../documents/documentTitle'
import { html, noHtml, withBreaks, type Content, type Html } from './html'
import { inCapitals, writtenDay } from './labels'
import {
  bold, cell, cells, companyRows, emptyRow, fact, printPage, px, row, salesRep, signatureRow, toRight,
} from './page'
import type { PrintRules } from './printRules'
import { isInternal, type PrintedDocument } from './printedDocument'
import { codeOf, detailsOf, type PrintedLine } from './printedLines'

const { credit, suggestedOrder } = documentType
const NOTICE_IN_ONE_LINE = 60

type Labelled = [label: string, value: string | Html[], isShown?: boolean]
/**
 * A fact without a third entry is shown; only an explicit false takes it out. So a fact may stand
 * in the list with an empty value unless its own condition drops it.
 */
const shown = (facts: Labelled[]): Labelled[] => facts.filter(([, , isShown = true]) => isShown)

/** The address on lines of its own; one that was written in one line is broken at its first comma. */
const addressOf = (address: string): Html[] => withBreaks(/[\r\n]/.test(address) ? address : address.replace(',', '\n'))

/** What is neither named nor numbered has no title. */
const hasTitle = ({ typeName, number }: PrintedDocument): boolean => !!(typeName || number)

/**
 * A table of its own inside one cell, so its two columns don't count among the four of the page.
 */
const factTable = (facts: Labelled[]): Html =>
  html`<table>${shown(facts).map(([label, value]) => cells(cell(bold(label), 1, toRight), cell(value)))}</table>`

function fullHeader(document: PrintedDocument): Html {
  const { customer, typeName, number, date, shipDate, accountNumber, terms, customerPO } = document
  const isMorv = iZOR.isMorv()
  // With isMorv the billing address is labelled and the shipping address follows after an empty
  // row. Otherwise the billing address stands without a label under the customer's name.
  const names = factTable([
    [Lang.label('Customer'), customer.name],
    [isMorv ? Lang.label('Billing') : '', addressOf(customer.billTo)],
    ['', '', isMorv],
    [Lang.label('Ship To'), addressOf(customer.shipTo), isMorv],
  ])
  const facts = factTable([
    [withColon(beforeNumber(typeName)), number, hasTitle(document)],
    [Lang.label('Date1'), formatDate(date)],
    [Lang.label('Ship_Date'), formatDate(shipDate)],
    [Lang.label('AccountNo'), accountNumber],
    [Lang.label('Terms'), terms, !!terms],
    [withColon(customerPO.label), customerPO.value, !!customerPO.value],
    [Lang.label('Sales Rep'), salesRep()],
  ])
  return cells(cell(names, 2), cell(facts, 2))
}

function compactHeader(document: PrintedDocument): Html {
  const { type, customer, typeName, number, date, accountNumber, terms, customerPO, customFields } = document
  // Internal documents show no account number, account name or address.
  const hasCustomer = !isInternal(type)
  const facts = shown([
    [Lang.label('Date1'), writtenDay(date)],
    [Lang.label('AccountNo'), accountNumber, hasCustomer],
    [Lang.label('Credit To'), Lang.trans('DELI DEPARTMENT'), type === credit && iZOR.isTulk()],
    [Lang.label('Account Name'), customer.name, hasCustomer],
    [Lang.label('Address'), customer.billTo, hasCustomer],
    ...customFields.map(({ name, code }): Labelled => [withColon(name), code]),
    [Lang.label('Sales Rep'), GetSetting('username')],
    [Lang.label('Terms'), terms, !!terms],
  ])
  const order = customerPO.value && html`${bold(withColon(customerPO.label))}${customerPO.value}<br>`
  const written = facts.map(([label, value]) => fact(label, value))
  const title = hasTitle(document) && html`${bold(`${withColon(beforeNumber(typeName))} ${number}`)}<br>`
  // The whole header is a single row, so title, facts and order number flow below each other
  // instead of taking columns.
  return row([html`${title}`, ...written, html`${order}`])
}

function headings(type: number, rules: PrintRules): Html {
  // The widths add up to 500 in each layout: 250 + 250 for suggested orders, 50 + 288 + 80 + 82
  // with prices, 50 + 368 + 82 without. A change to one column has to be made up for in another.
  const wide = (pixels: number): string => `width: ${px(pixels, rules)}`
  if (type === suggestedOrder) {
    const upc = html`&nbsp;&nbsp;&nbsp;${inCapitals('UPC_Code')}`
    const product = html`${inCapitals('Vendor')}<br>${inCapitals('Description')}<br>${upc}`
    const code = html`<br><br>${inCapitals('Vendor Code')}`
    return cells(cell(bold(product), 2, wide(250)), cell(bold(code), 2, wide(250)))
  }
  const { showsPriceColumn, showsUpc } = rules
  const name = bold(`${showsUpc ? '[UPC] ' : ''}${Lang.trans('Description')}`)
  // Without a price column the name spans two columns and takes over its width: 288 + 80 = 368.
  // productRows makes the same choice, and the two must agree.
  return cells(
    cell(bold(Lang.trans('Qty')), 1, wide(50)),
    showsPriceColumn ? cell(name, 1, wide(288)) : cell(name, 2, wide(368)),
    showsPriceColumn ? cell(bold(Lang.trans('Price')), 1, `${wide(80)}; ${toRight}`) : noHtml,
    cell(bold(Lang.trans('Total')), 1, `${wide(82)}; ${toRight}`),
  )
}

/**
 * One column for the quantity and three for the rest, which fills the four.
 */
const besideQuantity = (quantity: string, content: Content): Html => cells(cell(quantity), cell(content, 3))

function productRows(line: PrintedLine, rules: PrintRules): Html[] {
  const code = codeOf(line, rules)
  // The space belongs to the code, so a line without one starts right at its name.
  const name = `${code && `${code} `}${line.name}`
  // A short line has neither price nor total.
  if (line.form === 'short') return [besideQuantity(line.quantity, name)]
  if (line.form === 'suggested') {
    return [row(line.name), cells(cell(html`&nbsp;&nbsp;&nbsp;${line.upcCode}`, 2), cell(line.code, 2))]
  }
  const { showsPriceColumn } = rules
  // The percentage stands behind the price, so it disappears along with the price column.
  const percent = line.discountPercent > 0 && html`&nbsp;&nbsp;${line.discountPercent}%`
  const columns = [
    cell(line.quantity),
    cell(name + detailsOf(line, rules, true), showsPriceColumn ? 1 : 2),
    showsPriceColumn ? cell(html`${formatPrice(line.price)}${percent}`, 1, toRight) : noHtml,
    cell(formatMoney(line.total), 1, toRight),
  ]
  return [cells(...columns)]
}

function lineRows(line: PrintedLine, rules: PrintRules): Html[] {
  const { form, discount, msrp } = line
  // On a suggested order a heading takes the full width, as there is no quantity column; elsewhere
  // it starts where the names do.
  const heading = (text: string): Html =>
    form === 'suggested' ? row(bold(text)) : besideQuantity('', bold(html`&nbsp;${text}&nbsp;`))
  const rows = [...line.headings.map(heading), ...productRows(line, rules)]
  // The discount is printed as a negative amount, so 3 appears as -3, to the left of an empty last
  // cell. A discount of 0 adds no row.
  if (form === 'full' && discount) {
    rows.push(cells(cell(''), cell(rules.discountName, 1, toRight), cell(formatMoney(-discount), 1, toRight), cell('')))
  }
  if (form === 'full' && msrp) {
    const profit = html`<span style="margin-left: 30px">${Lang.label('Profit')} ${msrp.profit}%</span>`
    rows.push(besideQuantity('', html`${Lang.label('asked_price')} ${formatPrice(msrp.price)}${profit}`))
  }
  return rows
}

function boxSummary({ type, totals, freeQuantity }: PrintedDocument): Html {
  const { totalQty, totalUnitsQty, totalQtyCred } = totals
  // Purchases have no credit units in the box, nor have credits when isTulk is on.
  const showsCredits = type !== documentType.purchase && !(type === credit && iZOR.isTulk())
  const texts = [
    `${Lang.label('Total Boxes')} ${totalQty}`,
    `${Lang.label('Total Units')} ${totalUnitsQty}`,
    showsCredits ? `${Lang.label('Credit #Units')} ${totalQtyCred}` : '',
    freeQuantity === undefined ? '' : `${Lang.label('Total Free')} ${freeQuantity}`,
  ]
  return html`<div style="border: 1px solid black; display: inline-block">${bold(withBreaks(texts.join('\n')))}</div>`
}

function sums({ amounts }: PrintedDocument): Html {
  const rows = amounts.map(({ label, amount }) =>
    cells(
      cell(bold(withColon(label)), 1, `${toRight}; white-space: nowrap`),
      cell(bold(formatMoney(amount)), 1, `${toRight}; padding-left: 8px`),
    ),
  )
  // The automatic margin pushes the sums to the right edge of their half.
  return html`<table style="margin-left: auto">${rows}</table>`
}

function footerRows(document: PrintedDocument, rules: PrintRules): Html[] {
  const { isFinal, isOnlyThanked, notice, signature } = document
  // This leaves before all else: no sums, no signature, no notice and no word about the document
  // not being final.
  if (isOnlyThanked) return [row(html`<br><br>${bold(Lang.trans('THANK YOU'))}<br><br>`)]
  const boxes = bGetSetting('PrintOrderBoxSummary') && boxSummary(document)
  // The left half is there even without a box summary, which keeps the sums on the right.
  const halves = cells(cell(boxes, 1, 'width: 50%'), cell(sums(document), 1, 'width: 50%'))
  // A notice of 60 characters is still centred, one of 61 starts at the left.
  const alignment = notice.length > NOTICE_IN_ONE_LINE ? 'text-align: left' : 'text-align: center'
  return [
    ...(isFinal ? [] : [emptyRow, row(Lang.trans('THIS IS NOT A FINAL DOCUMENT!'))]),
    emptyRow,
    row(html`<table style="width: 100%">${halves}</table>`),
    signatureRow(signature, rules),
    notice ? row(html`<br><br><i>${withBreaks(notice)}</i>`, alignment) : noHtml,
  ]
}

/**
 * Trimming removes the space that is left when the name or the number is empty: '' and '12' give
 * '12'.
 */
export const titleOf = ({ typeName, number }: PrintedDocument): string => `${typeName} ${number}`.trim()

/** A document for every printer that takes pages. */
export function documentPage(document: PrintedDocument, rules: PrintRules, form?: number): PaperPage {
  const { type, lines, isOnlyThanked } = document
  const heading = isOnlyThanked ? Lang.trans('ITEMS OUT OF STOCK- PLEASE ORDER') : ''
  // Works on a copy, so that the header finds neither name nor number and leaves its title out.
  // The page's own title still comes from the document as it was given.
  const named = isOnlyThanked ? { ...document, typeName: '', number: '' } : document
  return printPage(titleOf(document), rules, [
    ...(isInternal(type) ? [] : companyRows(rules, form, heading)),
    rules.isFullSize ? fullHeader(named) : compactHeader(named),
    emptyRow,
    headings(type, rules),
    ...lines.flatMap((line) => lineRows(line, rules)),
    ...footerRows(document, rules),
  ])
}
