/*
 * Lays a document out as rows of text in fixed columns, for a printer that takes text. The
 * company's head, the customer's block, the products and the footer are each built as a list of
 * rows, and documentText puts them in order between dashes. A product first becomes texts, then
 * one or two rows in columns. The amounts of the footer share their rows with box counts, which
 * are handed out from a list as the rows are built. Settings and translations are read during each
 * call, so nothing here is kept between two documents.
 */
import { formatMoney, formatPrice, formatTime } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { bGetSetting } from '../../database/settings'
import { wrapString } from '../../framework/values'
import { Lang, type Phrase, withColon } from '../../lang/lang'
import { companyOf } from '../documents/company'
import { documentType } from '../documents/documentTypes'
import { beforeNumber } from '../documents/documentTitle'
import { centred, dashes, endingAt, labelled, linesOf, noticeLines } from './columns'
import { inCapitals, shortDay } from './labels'
import { salesRep } from './page'
import type { PrintRules } from './printRules'
import { isInternal, type PrintedDocument } from './printedDocument'
import { codeOf, detailsOf, type PrintedLine } from './printedLines'

const { credit, invoice } = documentType
/**
 * The colon goes on after the capitals, in the manner of the language: "CUSTOMER:" in English,
 * "CLIENT :" in French.
 */
const capitals = (phrase: Phrase): string => withColon(inCapitals(phrase))
const NAME = 34
/**
 * Prices and totals are set by their last character, so "$24.00" fills columns 51 to 56. The
 * titles above the products use the price column too.
 */
const PRICE_END = 56
const TOTAL_END = 68

/**
 * The payment receipt prints this head as well, and passes no form.
 */
export function companyLines(form?: number): string[] {
  const { name, address, phone, extraLines } = companyOf(form, ' ')
  return [name, ...address, ...phone, ...extraLines].map(centred)
}

function headerLines(document: PrintedDocument): string[] {
  const { type, typeName, number, customer, accountNumber, terms, customerPO, date, customFields } = document
  // A name of up to 34 characters stays whole and leaves `second` undefined, which is how the rows
  // below know that nothing was wrapped. Only two parts are taken; a third would not be printed.
  const [first, second] = customer.name.length > NAME ? wrapString(customer.name, NAME) : [customer.name]
  const isWrapped = second !== undefined
  const [toCustomer, toAddress] = [`${capitals('Customer')} `, `${capitals('Address')} `]
  // The row with the document's number holds the last part of the name. A wrapped name therefore
  // puts its first part on a row above, and the rest is indented by the length of the label to
  // stand under it.
  const customerLine = isWrapped ? ' '.repeat(toCustomer.length) + second : toCustomer + first
  const address = toAddress + customer.address
  const town = ' '.repeat(toAddress.length) + customer.town
  // A fact without a third value is shown. Hidden ones are filtered out before the index is
  // counted, so the town stands beside the first fact that is left: the terms, or without them the
  // next one. The sales rep is never hidden, so the town always finds a row.
  const facts: [label: string, value: string, isShown?: boolean][] = [
    [capitals('Terms'), terms, !!terms],
    [capitals('Customer PO'), customerPO.value, !!customerPO.value],
    [capitals('Sales Rep'), salesRep()],
    [capitals('Date1'), shortDay(date)],
    [capitals('clock_time'), formatTime(date), type === invoice],
    ...customFields.map(({ name, code }): [string, string] => [name, code]),
  ]
  return [
    '',
    ...(type === credit && iZOR.isTulk() ? [`${capitals('Credit To')} ${Lang.trans('DELI DEPARTMENT')}`] : []),
    ...(isWrapped ? [toCustomer + first] : []),
    labelled(customerLine, withColon(beforeNumber(typeName)), number, TOTAL_END),
    isInternal(type) ? address : labelled(address, capitals('AccountNo'), accountNumber),
    ...facts
      .filter(([, , isShown = true]) => isShown)
      .map(([label, value], index) => labelled(index ? '' : town, label, value)),
  ]
}

interface ItemLine {
  quantity?: string
  description: string
  price?: string
  total?: string
}

/** A long description goes on below; what is still too long is left out. */
function itemLines(
  { quantity = '', description, price = '', total = '' }: ItemLine,
  { showsCases }: PrintRules,
): string[] {
  // Both pairs add up to 48, so descriptions end at the same column with or without cases, ahead
  // of the price. The titles in documentText pad the quantity by the same 12 or 8 and must change
  // along with these.
  const [room, width] = showsCases ? [12, 36] : [8, 40]
  const [first, second] = description.length > width ? wrapString(description, width) : [description]
  const line = endingAt(endingAt(quantity.padEnd(room) + first, PRICE_END, price), TOTAL_END, total)
  return second === undefined ? [line] : [line, ' '.repeat(room) + second]
}

/**
 * Number drops the zeros that toFixed leaves: 3 pieces in packs of 12 give [0.25], and 24 give
 * [2], not [2.00].
 */
const inCases = ({ qty, packSize }: PrintedLine): string => `[${Number((qty / packSize).toFixed(2))}]`

function productLine(line: PrintedLine, rules: PrintRules): ItemLine {
  const { form, name, code, upcCode, quantity, price, total, discountPercent } = line
  if (form === 'short') return { quantity, description: (rules.showsUpc ? `[${upcCode}]` : codeOf(line, rules)) + name }
  // Here the price and total columns hold codes, not money: a row can end in 761 and V-1.
  if (form === 'suggested') return { description: name + upcCode, price: upcCode, total: code }
  // An empty code brings no blank with it, so the name then starts right at its column.
  const prefix = codeOf(line, rules)
  return {
    quantity: quantity + (rules.showsCases ? inCases(line) : ''),
    description: `${prefix && `${prefix} `}${name}${detailsOf(line, rules)}`,
    price: formatPrice(price) + (discountPercent > 0 ? `  ${discountPercent}%` : ''),
    total: formatMoney(total),
  }
}

/**
 * Discount and shop price get rows of their own below the product, in the full form only, and a
 * discount of 0 gets none. The headings skip itemLines and are printed as they come, neither
 * wrapped nor put in columns.
 */
function lineLines(line: PrintedLine, rules: PrintRules): string[] {
  const { form, headings, discount, msrp } = line
  const isPriced = form === 'full'
  const items = [
    productLine(line, rules),
    ...(isPriced && discount ? [{ description: rules.discountName, price: formatMoney(-discount) }] : []),
    ...(isPriced && msrp ? [{
      description: `${Lang.label('asked_price')} ${formatPrice(msrp.price)}`,
      total: `${Lang.label('Profit')} ${msrp.profit}%`,
    }] : []),
  ]
  return [...headings, ...items.flatMap((item) => itemLines(item, rules))]
}

/**
 * The order counts, since amountLines takes these from the front. A free quantity of 0 is printed;
 * only an undefined one is left out.
 */
function boxTexts({ totals, freeQuantity }: PrintedDocument): string[] {
  if (!bGetSetting('PrintOrderBoxSummary')) return []
  const { totalQty, totalUnitsQty, totalQtyCred } = totals
  const credits = bGetSetting('AllowUnitCredit') ? 'Credit #Units' : '# of Credits'
  return [
    `${Lang.label('Total Boxes')}${totalQty}`,
    ...(bGetSetting('InvoiceShowTotalUnits') ? [`${Lang.label('Total Units')} ${totalUnitsQty}`] : []),
    `${Lang.label(credits)} ${totalQtyCred}`,
    ...(freeQuantity === undefined ? [] : [`${Lang.label('Total Free')} ${freeQuantity}`]),
  ]
}

/** Beside these amounts a free place takes the next of the texts; behind those two the next one is due at once. */
const takesNext = ['prevBalance', 'tax', 'total', 'payment']
/**
 * With four box texts and the amounts subtotal, total, payment and balance, each amount gets one:
 * the second is handed on from the subtotal to the total, the payment takes the third, and the
 * fourth is handed on to the balance.
 */
const handsOn = ['subTotal', 'payment']

function amountLines(document: PrintedDocument): string[] {
  const texts = boxTexts(document)
  // Each call removes a text from the list, so the amounts must be gone through once and in order.
  // When the texts run out the places stay blank; texts that find no amount are not printed.
  const next = (): string => texts.shift() ?? ''
  let left = document.amounts.length ? next() : ''
  return document.amounts.map(({ name, label, amount }) => {
    if (!left && takesNext.includes(name)) left = next()
    const line = labelled(left, withColon(name === 'discount' ? Lang.trans('Discount') : label), formatMoney(amount))
    left = handsOn.includes(name) ? next() : ''
    return line
  })
}

function footerLines(document: PrintedDocument): string[] {
  const { isFinal, isOnlyThanked, memo, notice } = document
  // Such a document ends here, without amounts, notes or notice.
  if (isOnlyThanked) return [Lang.trans('THANK YOU!')]
  return [
    ...(isFinal ? [] : [Lang.trans('THIS IS NOT A FINAL DOCUMENT!')]),
    ...amountLines(document),
    dashes,
    ...(memo ? [`${Lang.label('Notes')}   ${memo}`, ''] : []),
    ...noticeLines(notice),
  ]
}

/** A document for the printer that takes text. */
export function documentText(document: PrintedDocument, rules: PrintRules, form?: number): string {
  const { showsCases, showsUpc } = rules
  const quantity = Lang.trans('Qty') + (showsCases ? Lang.trans('[CASES]') : '')
  const columns = endingAt(
    quantity.padEnd(showsCases ? 12 : 8) + (showsUpc ? '[UPC] ' : '') + Lang.trans('Description'),
    PRICE_END,
    Lang.trans('Price'),
  )
  // Internal documents carry no company head, but headerLines still names their customer.
  return linesOf([
    ...(isInternal(document.type) ? [] : companyLines(form)),
    ...headerLines(document),
    dashes,
    endingAt(columns, 69, Lang.trans('Total')),
    dashes,
    ...document.lines.flatMap((line) => lineLines(line, rules)),
    dashes,
    ...footerLines(document),
  ])
}
