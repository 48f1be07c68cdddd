/*
 * Turns the order a screen has in hand into plain data for paper, ready for a form to lay out.
 * Header, customer, lines and totals come in together with the vendor codes and custom fields
 * loaded beforehand and the rules read for this print. Small functions choose number, town, notice
 * and amount rows, while printedLines shapes the products. Sums are taken over from the totals,
 * not worked out again, and the incoming order stays unchanged.
 */
import { MAIN_WAREHOUSE } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { isBOJ, isQEL } from '../../framework/environment'
import { roundMoney } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { getOrderTypeName } from '../../lang/typeNames'
import { documentStatus, documentType } from '../documents/documentTypes'
import { ownDiscountName, tellsPreviousBalance, tellsTax } from '../documents/moneyRows'
import type { DocumentHeader, Line, Totals } from '../documents/types'
import type { PrintRules } from './printRules'
import { printedLines, type PrintedLine } from './printedLines'

/** What the order screen has in hand. */
export interface DocumentToPrint {
  orderReq: DocumentHeader
  /** The customer, who may be known here only. */
  account: {
    refNumber?: unknown
    terms?: unknown
    address?: unknown
    city?: unknown
    state?: unknown
    zipCode?: unknown
    /**
     * Used for the label of the tax row alone; the amount itself comes from the totals.
     */
    taxRate?: unknown
  }
  lines: readonly Line[]
  totals: Totals
  /** The drawing as a data URL, empty without one. */
  signature: string
}

interface AmountRow {
  name: 'subTotal' | 'discount' | 'orderDiscount' | 'deposit' | 'prevBalance' | 'tax' | 'total' | 'payment' | 'balance'
  label: string
  amount: number
}

/** A document as it goes on paper, whatever the paper. */
export interface PrintedDocument {
  type: number
  typeName: string
  number: string
  date: string
  shipDate: string
  accountNumber: string
  customer: { name: string; billTo: string; shipTo: string; address: string; town: string }
  terms: string
  customerPO: { label: string; value: string }
  customFields: { name: string; code: string }[]
  lines: PrintedLine[]
  /**
   * An invoice is final once its status is approved; every other type counts as final from the
   * start.
   */
  isFinal: boolean
  /** Nothing but thanks stand below the lines. */
  isOnlyThanked: boolean
  amounts: AmountRow[]
  totals: Totals
  /** `undefined` where nobody gives any. */
  freeQuantity?: number
  memo: string
  notice: string
  signature: string
}

const { credit, invoice, purchase, suggestedOrder } = documentType

/** The company's own documents have neither its address nor a customer. */
export const isInternal = (type: number): boolean => type > purchase

const morvNotice = (): string => [
  Lang.trans('card_notice'),
  Lang.trans('If we are unable to obtain authorization, we will contact you.'),
  '',
  Lang.trans('All returns must have a return authorization number within 10 days of merchandise receipt.'),
].join('\r\n')

/**
 * Purchases are sorted out first, so they go without a notice whatever the company; all other
 * types get the fixed text or the stored setting.
 */
function noticeFor(type: number): string {
  if (type === purchase) return ''
  return iZOR.isMorv() ? morvNotice() : GetSetting('OrderNotice')
}

/** With its rate, unless that has changed since the document was stored. */
function taxLabel({ net, taxAmount }: Totals, taxRate: unknown): string {
  const rate = Number(taxRate) || 0
  // With net 200 and tax 15.40 a rate of 7.7 still fits, so it is printed. If the customer's rate
  // is 8 by now, 16.00 differs from 15.40 and the name stands alone. Without any tax there is
  // nothing to contradict the rate.
  const isOfRate = !taxAmount || roundMoney((net * rate) / 100) === taxAmount
  return isOfRate ? `${iZOR.tax1Name()} ${rate}%` : iZOR.tax1Name()
}

/**
 * Credits have no row of their own. Every other amount that counts has one, also when it has been switched off since.
 */
function amountRows(type: number, totals: Totals, taxRate: unknown, { discountName }: PrintRules): AmountRow[] {
  if (type === suggestedOrder) return []
  const {
    subTotal,
    totalDiscount,
    discountAmount,
    totalMiscAmount,
    prevBalance = 0,
    taxAmount,
    total,
    totalPayment,
    balance,
  } = totals
  // The order here is the order on paper. A row without isShown is always there. The document's
  // own discount is stored as a positive number and turned round, so 5 prints as -5, while
  // totalDiscount is passed on with the sign it has.
  const rows: (AmountRow & { isShown?: boolean })[] = [
    { name: 'subTotal', label: Lang.trans('Subtotal'), amount: subTotal },
    {
      name: 'discount', label: discountName, amount: totalDiscount,
      isShown: iZOR.showDiscount() || totalDiscount !== 0,
    },
    {
      name: 'orderDiscount',
      label: ownDiscountName(type),
      amount: -discountAmount,
      isShown: discountAmount !== 0,
    },
    { name: 'deposit', label: Lang.trans('Deposit'), amount: totalMiscAmount, isShown: totalMiscAmount !== 0 },
    {
      name: 'prevBalance',
      label: Lang.trans('Prev-Balance'),
      amount: prevBalance,
      isShown: tellsPreviousBalance(totals, type),
    },
    {
      name: 'tax',
      label: taxLabel(totals, taxRate),
      amount: taxAmount,
      isShown: tellsTax(totals),
    },
    { name: 'total', label: Lang.trans('Total'), amount: total },
    { name: 'payment', label: Lang.trans('Payment'), amount: totalPayment, isShown: type !== credit },
    { name: 'balance', label: Lang.trans('Balance'), amount: balance, isShown: type !== credit },
  ]
  // The default applies to a missing flag only; false takes the row out.
  return rows.filter(({ isShown = true }) => isShown)
}

function townOf({ city, state, zipCode }: DocumentToPrint['account']): string {
  const region = `${String(state ?? '')}${String(zipCode ?? '')}`
  // The comma appears as soon as one of the parts is known; a customer without any gets no line
  // with a lone comma.
  return city || region ? `${String(city ?? '')},${region}` : ''
}

/** Where cards are taken, the reference number is the card's. */
function numberOf({ OrderTypeId: type, OrderReqId, refNumber }: DocumentHeader): string {
  // Invoices and credits go by their reference number, suggested orders only for some companies.
  // An invoice with id 51 and reference A-1 prints A-1; a purchase with the same values prints 51.
  const isNumbered = type === invoice || type === credit || (type === suggestedOrder && iZOR.isTulk())
  return isNumbered && !iZOR.isMorv() ? refNumber : String(OrderReqId)
}

export interface LoadedForPrint {
  /** How the vendor of a suggested order names the items, by their ids. */
  vendorCodes: ReadonlyMap<number, string>
  customFields: PrintedDocument['customFields']
}

export function printedDocument(
  document: DocumentToPrint,
  { vendorCodes, customFields }: LoadedForPrint,
  rules: PrintRules,
): PrintedDocument {
  const { orderReq, account, totals, signature } = document
  const {
    OrderTypeId: type,
    OrderReqDate,
    ShipDate,
    CompanyName,
    BillTo,
    ShipTo,
    CustomerPO,
    cStatusId,
    cAccountId,
    Memo,
  } = orderReq
  // Customers known here only may lack any of these fields, and null must not be printed as a
  // word.
  const text = (name: keyof typeof account): string => String(account[name] ?? '')
  // Copies, because the screen goes on using its own lines. With || an empty vendor code falls
  // back to the line's code as well, not just a missing one.
  const lines = document.lines.map((line) => ({ ...line, code: vendorCodes.get(line.cItemId) || line.code }))
  return {
    type,
    typeName: getOrderTypeName(type),
    number: numberOf(orderReq),
    date: OrderReqDate,
    shipDate: ShipDate,
    accountNumber: iZOR.showRefNumber() ? text('refNumber') : String(cAccountId),
    customer: { name: CompanyName, billTo: BillTo, shipTo: ShipTo, address: text('address'), town: townOf(account) },
    terms: text('terms'),
    customerPO: { label: iZOR.getCustomerPOLabel(Lang.trans('Cust_PO')), value: String(CustomerPO ?? '') },
    customFields,
    lines: printedLines(lines, type, rules),
    isFinal: type !== invoice || cStatusId === documentStatus.approved,
    isOnlyThanked: type === suggestedOrder && iZOR.isTulk(),
    amounts: amountRows(type, totals, account.taxRate, rules),
    totals,
    freeQuantity: (isQEL || isBOJ) && iZOR.getWarehouse2Id() > MAIN_WAREHOUSE ? totals.totalQtyFree : undefined,
    memo: String(Memo ?? ''),
    notice: noticeFor(type),
    signature,
  }
}
