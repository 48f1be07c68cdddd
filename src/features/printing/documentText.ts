import { formatMoney, formatPrice, writeDate } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { bGetSetting } from '../../database/settings'
import { wrapString } from '../../framework/values'
import { documentType } from '../documents/documentTypes'
import { centred, dashes, endingAt, labelled, linesOf, noticeLines } from './columns'
import { companyOf } from './company'
import { salesRep } from './page'
import type { PrintRules } from './printRules'
import { isInternal, type PrintedDocument } from './printedDocument'
import { codeOf, detailsOf, type PrintedLine } from './printedLines'

const { credit, invoice } = documentType
const NAME = 34
const PRICE_END = 56
const TOTAL_END = 68

export function companyLines(form?: number): string[] {
  const { name, address, phone, extraLines } = companyOf(form, ' ')
  return [name, ...address, ...phone, ...extraLines].map(centred)
}

function headerLines(document: PrintedDocument): string[] {
  const { type, typeName, number, customer, accountNumber, terms, customerPO, date, customFields } = document
  const [first, second] = customer.name.length > NAME ? wrapString(customer.name, NAME) : [customer.name]
  const isWrapped = second !== undefined
  const address = `ADDRESS: ${customer.address}`
  const facts: [label: string, value: string, isShown?: boolean][] = [
    ['TERMS:', terms, !!terms],
    ['CUSTOMER PO:', customerPO.value, !!customerPO.value],
    ['SALES REP:', salesRep()],
    ['DATE:', writeDate(date, 'm-d-Y')],
    ['TIME:', writeDate(date, 'g:i:s a'), type === invoice],
    ...customFields.map(({ name, code }): [string, string] => [name, code]),
  ]
  return [
    '',
    ...(type === credit && iZOR.isTulk() ? ['CREDIT TO: DELI DEPARTMENT'] : []),
    ...(isWrapped ? [`CUSTOMER: ${first}`] : []),
    labelled(isWrapped ? ' '.repeat(10) + second : `CUSTOMER: ${first}`, `${typeName}#:`, number, TOTAL_END),
    isInternal(type) ? address : labelled(address, 'ACCOUNT#:', accountNumber),
    ...facts
      .filter(([, , isShown = true]) => isShown)
      .map(([label, value], index) => labelled(index ? '' : ' '.repeat(9) + customer.town, label, value)),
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
  const [room, width] = showsCases ? [12, 36] : [8, 40]
  const [first, second] = description.length > width ? wrapString(description, width) : [description]
  const line = endingAt(endingAt(quantity.padEnd(room) + first, PRICE_END, price), TOTAL_END, total)
  return second === undefined ? [line] : [line, ' '.repeat(room) + second]
}

const inCases = ({ qty, packSize }: PrintedLine): string => `[${Number((qty / packSize).toFixed(2))}]`

function productLine(line: PrintedLine, rules: PrintRules): ItemLine {
  const { form, name, code, upcCode, misc, quantity, price, total, discountPercent } = line
  if (form === 'short') return { quantity, description: (rules.showsUpc ? `[${upcCode}]` : codeOf(line, rules)) + name }
  if (form === 'suggested') return { description: name + upcCode, price: upcCode, total: code }
  const prefix = codeOf(line, rules)
  return {
    quantity: (rules.showsWeight ? misc : quantity) + (rules.showsCases ? inCases(line) : ''),
    description: `${prefix && `${prefix} `}${name}${detailsOf(line, rules)}`,
    price: formatPrice(price) + (discountPercent > 0 ? `  ${discountPercent}%` : ''),
    total: formatMoney(total),
  }
}

function lineLines(line: PrintedLine, rules: PrintRules): string[] {
  const { form, headings, discount, msrp } = line
  const isPriced = form === 'full'
  const items = [
    productLine(line, rules),
    ...(isPriced && discount ? [{ description: rules.discountName, price: formatMoney(-discount) }] : []),
    ...(isPriced && msrp
      ? [{ description: `MSRP: ${formatPrice(msrp.price)}`, total: `Profit: ${msrp.profit}%` }]
      : []),
  ]
  return [...headings, ...items.flatMap((item) => itemLines(item, rules))]
}

function boxTexts({ totals, freeQuantity }: PrintedDocument): string[] {
  if (!bGetSetting('PrintOrderBoxSummary')) return []
  const { totalQty, totalUnitsQty, totalQtyCred } = totals
  return [
    `Total Boxes:${totalQty}`,
    ...(bGetSetting('InvoiceShowTotalUnits') ? [`Total Units: ${totalUnitsQty}`] : []),
    `${bGetSetting('AllowUnitCredit') ? 'Credit #Units' : '# of Credits'}: ${totalQtyCred}`,
    ...(freeQuantity === undefined ? [] : [`Total Free: ${freeQuantity}`]),
  ]
}

/** Beside these amounts a free place takes the next of the texts; behind those two the next one is due at once. */
const takesNext = ['prevBalance', 'tax', 'total', 'payment']
const handsOn = ['subTotal', 'payment']

function amountLines(document: PrintedDocument): string[] {
  const texts = boxTexts(document)
  const next = (): string => texts.shift() ?? ''
  let left = document.amounts.length ? next() : ''
  return document.amounts.map(({ name, label, amount }) => {
    if (!left && takesNext.includes(name)) left = next()
    const line = labelled(left, `${name === 'discount' ? 'Discount' : label}:`, formatMoney(amount))
    left = handsOn.includes(name) ? next() : ''
    return line
  })
}

function footerLines(document: PrintedDocument): string[] {
  const { isFinal, isOnlyThanked, memo, notice } = document
  if (isOnlyThanked) return ['THANK YOU!']
  return [
    ...(isFinal ? [] : ['THIS IS NOT A FINAL DOCUMENT!']),
    ...amountLines(document),
    dashes,
    ...(memo ? [`Notes:   ${memo}`, ''] : []),
    ...noticeLines(notice),
  ]
}

/** A document for the printer that takes text. */
export function documentText(document: PrintedDocument, rules: PrintRules, form?: number): string {
  const { showsCases, showsUpc } = rules
  const columns = endingAt(
    `Qty${showsCases ? '[CASES]' : ''}`.padEnd(showsCases ? 12 : 8) + `${showsUpc ? '[UPC] ' : ''}Description`,
    PRICE_END,
    'Price',
  )
  return linesOf([
    ...(isInternal(document.type) ? [] : companyLines(form)),
    ...headerLines(document),
    dashes,
    endingAt(columns, 69, 'Total'),
    dashes,
    ...document.lines.flatMap((line) => lineLines(line, rules)),
    dashes,
    ...footerLines(document),
  ])
}
