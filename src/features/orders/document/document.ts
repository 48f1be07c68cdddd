import { createStore, unwrap } from 'solid-js/store'
import { iZOR } from '../../../database/iZOR'
import { makeRecord, type Contact } from '../../../database/models'
import { NEW_ACCOUNT } from '../../../database/newAccounts'
import { bGetSetting, GetSetting } from '../../../database/settings'
import { recording } from '../../../database/state'
import { handleRequest } from '../../../framework/commands'
import { isBOJ, isQEL } from '../../../framework/environment'
import { roundMoney } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { warning } from '../../../ui/failures'
import {
  documentStatus, documentType, documentTypes, isStockDocument, showsPreviousBalance, showsPrices,
} from '../../documents/documentTypes'
import { lineRules } from '../../documents/lineRules'
import { discountOf, documentTotals, type TotalRules } from '../../documents/totals'
import type { DocumentHeader, Line, NewCustomer, OpenOrder, Totals } from '../../documents/types'
import { billingOf, billingOfAccount, withBilling } from '../customer/billingBlock'
import { lines } from '../lines/lines'
import { deliveryDay } from './deliveryDay'
import { choiceLabel } from './documentChoices'

export const headerOf = (values: Record<string, unknown>): DocumentHeader => {
  const amount = (name: string): number => Number(values[name]) || 0
  return {
    ...makeRecord('OrderReq', values),
    paymentAmount: amount('paymentAmount'),
    taxAmount: amount('taxAmount'),
    discountAmount: amount('discountAmount'),
    totalAmount: amount('totalAmount'),
  }
}

export const emptyOrder = (OrderTypeId: number = documentType.order): OpenOrder => ({
  // 0 would say that it was printed.
  orderReq: headerOf({ OrderTypeId, toPrint: 1 }),
  selectedAccount: null,
  newCustomer: null,
  accountEdit: null,
  prevBalance: 0,
  bReadOnly: false,
  isChanged: false,
  signed: { sign: '', goods: '' },
  toldSums: {},
  keptCard: '',
  sendsMail: false,
  proposed: { day: '', OrderReqDate: '', ShipDate: '' },
})

export const [order, setOrder] = createStore<OpenOrder>(emptyOrder())

/** What the open document is. */
export const openType = (): number => order.orderReq.OrderTypeId
export const typeIs = (...types: number[]): boolean => types.includes(openType())
export const isFor = (party: 'customer' | 'vendor' | 'house'): boolean => documentTypes[openType()].party === party
export const hasPrices = (): boolean => showsPrices(openType())

/** Counts the user's changes: it tells whether somebody has gone on since. */
export const revision = { current: 0 }

/** The user would lose something with the screen. */
export const isUnsaved = (): boolean =>
  !order.bReadOnly && (!recording.isSaved || (order.isChanged && order.orderReq.OrderReqId > 0))

/**
 * Something isn't stored yet. `asks`: leaving asks the user; otherwise it is stored without a word, if the document has
 * a place in the database already.
 */
export function touch(asks = true): void {
  revision.current++
  setOrder({ isChanged: true })
  if (asks || !order.orderReq.OrderReqId) iZOR.orderInProgress(true)
}

const goodsToSign = (): string => `${order.orderReq.discountAmount}\n${lines.content}`

/** The customer signs for what the document says now, and for what it comes to, also if it isn't stored yet. */
export function noteSigned(): void {
  const { orderReq } = order
  setOrder({ signed: { sign: orderReq.sign, goods: goodsToSign() } })
  if (orderReq.sign) noteSums({ ...orderReq, ...totalsOf() }, lines.records)
}

/** Whoever takes back a slip of the finger has a signed document again, though the customer may be gone. */
export function followSignature(): void {
  const { sign, goods } = order.signed
  if (sign && goods === goodsToSign()) setOrder('orderReq', { sign })
}

/** It was changed after it was signed, and the user hasn't said yet that it may go without. */
export const hasLostSignature = (): boolean => !order.bReadOnly && !order.orderReq.sign && order.signed.sign !== ''

export function forgetSignature(): void {
  setOrder('orderReq', { sign: '' })
  noteSigned()
}

/** The user has changed goods, prices or a discount. What the app works out again by itself takes no signature away. */
export function touchGoods(asks = true): void {
  setOrder('orderReq', { sign: '' })
  followSignature()
  touch(asks)
}

/** A new document that only says whom it is for can't be saved yet, and holds nothing that its user would miss. */
function touchAccount(hasEntry = false): void {
  if (hasEntry || order.orderReq.OrderReqId) touch()
  else revision.current++
}

/** Accepted by the office, or approved where approving moves stock: it stands as it is. */
export const isFixed = ({ OrderId, OrderTypeId, cStatusId }: DocumentHeader): boolean =>
  OrderId > 0 || (isStockDocument(OrderTypeId) && cStatusId === documentStatus.approved)

/** Head fields that the user types or picks. */
export function changeHeader(values: Partial<DocumentHeader>): void {
  if (order.bReadOnly) return
  setOrder('orderReq', values)
  for (const name of ['OrderReqDate', 'ShipDate'] as const) if (name in values) setOrder('proposed', { [name]: '' })
  touch()
}

export function setSendsMail(sendsMail: boolean): void {
  if (order.bReadOnly) return
  setOrder({ sendsMail })
  touch()
}

/** Whom the document is for; the house needs no name. */
export const customerName = (): string =>
  (isFor('house') ? '' : order.orderReq.CompanyName)

/** An address as documents carry it. */
export function composedAddress({
  address, address2, city, state, zipCode, country,
}: Partial<Contact | NewCustomer>): string {
  const second = address2 ? `${address2}\r` : ''
  return `${address ?? ''}\r${second}${city ?? ''}, ${state ?? ''} ${zipCode ?? ''}${country ? `\r${country}` : ''}`
}

/**
 * Without open invoices the card says what the customer owes. It may count this document as well, once the office has
 * got it: then nobody knows what is owed besides.
 */
const balanceOfCard = ({ balance }: Contact): number | undefined =>
  (order.orderReq.OrderId > 0 ? undefined : Number(balance) || 0)

/** What the customer owes besides this document, which the office may have billed already. */
async function showBalance(account: Contact): Promise<void> {
  const { cAccountId } = order.orderReq
  if (!showsPreviousBalance(openType()) || cAccountId <= NEW_ACCOUNT) return
  if (!iZOR.syncOpenInvoices()) return setOrder({ prevBalance: balanceOfCard(account) })
  const { totalDue, invoices } = await handleRequest('getOpenInvoicesByAccount', { cAccountId })
  const own = invoices.find(({ cInvoiceId }) => cInvoiceId === order.orderReq.InvoiceId)
  const owed = own ? own.totalAmount - (own.paymentAmount ?? 0) : 0
  // Another customer may have been chosen meanwhile.
  if (order.orderReq.cAccountId === cAccountId) setOrder({ prevBalance: roundMoney(totalDue - owed) })
}

/** The account's data without touching the document: for one that is opened. */
export async function showAccount(account: Contact): Promise<void> {
  setOrder({ selectedAccount: account, prevBalance: 0 })
  await showBalance(account)
}

/** A card pays for the customer who gave it, and only under terms that ask for one. */
export function takeCardOff(): void {
  if (!iZOR.isMorv() || order.bReadOnly) return
  setOrder({ keptCard: '' })
  setOrder(
    'orderReq', choiceLabel(openType()) ? { refNumber: '' } : { refNumber: '', cDistributorId: 0 },
  )
}

const isOnHold = ({ cStatusId }: Contact): boolean => {
  const status = GetSetting('CreditHoldStatusValue')
  return !!status && String(cStatusId) === status
}

/** What the last customer has given, and had before, says nothing about the next one. */
function leaveCustomer(): void {
  takeCardOff()
  forgetSignature()
  if (isFor('customer')) lines.forgetHistory()
}

/**
 * Where a customer gets the copy. The last one's address must not get this one's document;
 * one that the user typed stays.
 */
function copyAddress(own: unknown): string {
  const { email } = order.orderReq
  const isTyped = email !== String((order.newCustomer ?? order.selectedAccount)?.email ?? '')
  return isTyped ? email : String(own ?? '')
}

/**
 * Puts the document in the customer's name. A stored one keeps what it was written with,
 * unless it goes to somebody else.
 */
export async function setAccount(account: Contact): Promise<void> {
  if (order.bReadOnly) return
  if (isOnHold(account)) throw warning(Lang.trans('This Customers has a Credit Hold!'))
  const email = copyAddress(account.email)
  const { cAccountId, cContactId, name, contact } = account
  const isOther = cAccountId !== order.orderReq.cAccountId
  if (isOther) leaveCustomer()
  setOrder('orderReq', { cAccountId, cContactId })
  setOrder({ newCustomer: null, accountEdit: null })
  const ShipDate = deliveryDay(account)
  if (ShipDate) {
    setOrder('orderReq', { ShipDate })
    setOrder('proposed', { ShipDate: '' })
  }
  if (isOther || !order.orderReq.OrderReqId) {
    const address = composedAddress(account)
    const BillTo = iZOR.isMorv() ? composedAddress(billingOfAccount(account)) : address
    setOrder('orderReq', { CompanyName: name, ContactName: String(contact ?? ''), BillTo, ShipTo: address, email })
  }
  touchAccount()
  await showAccount(account)
}

/** A customer without an account yet, entered on the document; `null` takes it off again. */
export function setNewCustomer(entered: NewCustomer | null): void {
  if (order.bReadOnly) return
  const newCustomer = entered && iZOR.isMorv() ? withBilling(entered) : entered
  const { name = '', contact = '', fax = '' } = newCustomer ?? {}
  const email = copyAddress(newCustomer?.email)
  // Only companies that sell abroad ask for the country; for the others the account's is a mere default.
  const country = iZOR.isMorv() ? newCustomer?.country : ''
  const address = newCustomer ? composedAddress({ ...newCustomer, country }) : ''
  const BillTo = newCustomer && iZOR.isMorv() ? composedAddress(billingOf(newCustomer.miscText)) : address
  const account = newCustomer ? NEW_ACCOUNT : 0
  if (account !== order.orderReq.cAccountId) leaveCustomer()
  setOrder({ newCustomer, selectedAccount: null, accountEdit: null, prevBalance: 0 })
  setOrder('orderReq', {
    cAccountId: account, cContactId: account, CompanyName: name, ContactName: contact, ShipTo: address, BillTo, email,
    fax,
  })
  touchAccount(!!(name || contact || newCustomer?.address || newCustomer?.phone))
}

/** What was paid counts, also where no payments are taken any more. */
function paymentOf({ OrderTypeId, paymentAmount }: DocumentHeader): TotalRules['payment'] {
  const isPaidOnDelivery = OrderTypeId === documentType.invoice && (isQEL || isBOJ) && !bGetSetting('AcceptPayments')
  return isPaidOnDelivery ? 'all' : paymentAmount
}

const summedFields = [
  'cItemId', 'ItemStatusId', 'qty', 'cUnitTypeId', 'packSize', 'price', 'discount', 'miscAmount',
] as const

/**
 * Customer, discount, goods and prices: all that a document's sums are made of, but for the taxes of the day. Whoever
 * adds the lines up watches them already: to do so twice would make each tap slower on a long order.
 */
function summedUp({ cAccountId, discountAmount }: DocumentHeader, counted: Line[]): string {
  const sold = unwrap(counted).filter(({ qty }) => qty)
  const goods = sold.map((line) => summedFields.map((field) => line[field]).join(' '))
  return [cAccountId, discountAmount, ...goods.toSorted()].join('\n')
}

/** Neither a note nor a signature changes them, nor does the office with a new tax. */
export function noteSums(header: DocumentHeader, stored: Line[]): void {
  const { taxAmount, totalAmount } = header
  setOrder('toldSums', { [summedUp(header, stored)]: { taxAmount, totalAmount } })
}

function totalRules(counted = lines.records): TotalRules {
  const { orderReq, selectedAccount, newCustomer, prevBalance } = order
  const isTaxed = iZOR.enableTax1() && selectedAccount?.tax1Exempt !== 1
  // A new customer pays the company's usual tax, as its account will.
  const taxRate = Number(newCustomer ? iZOR.taxRate() : selectedAccount?.taxRate) || 0
  return {
    ...lineRules(),
    OrderTypeId: orderReq.OrderTypeId,
    taxRate: isTaxed ? taxRate : 0,
    discountAmount: orderReq.discountAmount,
    freeWarehouse: iZOR.getWarehouse2Id(),
    prevBalance,
    payment: paymentOf(orderReq),
    stored: order.toldSums[summedUp(orderReq, counted)],
  }
}

/** The open document's totals; a view that shows them follows every change. */
export const totalsOf = (counted = lines.records): Totals => documentTotals(counted, totalRules(counted))

/** Fixed as an amount: later lines don't change it. 0 takes a discount back. */
export function applyDiscount(percent: number): void {
  if (order.bReadOnly || !(percent >= 0)) return
  setOrder('orderReq', { discountAmount: discountOf(lines.records, totalRules(), percent) })
  touchGoods(false)
}
