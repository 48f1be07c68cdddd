import { iZOR } from '../../../database/iZOR'
import type { Contact } from '../../../database/models'
import { NEW_ACCOUNT, newNumberOf } from '../../../database/newAccounts'
import { GetSetting } from '../../../database/settings'
import { handleRequest } from '../../../framework/commands'
import { roundMoney } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { warning } from '../../../ui/failures'
import { showsPreviousBalance } from '../../documents/documentTypes'
import type { NewCustomer } from '../../documents/types'
import { deliveryDay } from '../document/deliveryDay'
import { isFor, openType, order, revision, setOrder, touch } from '../document/document'
import { choiceLabel } from '../document/documentChoices'
import { forgetSignature } from '../document/signature'
import { lines } from '../document/lines'
import { billingOf, billingOfAccount, withBilling } from './billingBlock'
import { entryOf } from './entry'

/** Whom the open document is for. */

/** A new document that only says whom it is for can't be saved yet, and holds nothing that its user would miss. */
function touchAccount(hasEntry = false): void {
  if (hasEntry || order.orderReq.OrderReqId) touch()
  else revision.current++
}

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
 * unless it goes to somebody else. Whom the office doesn't know yet, the document brings along.
 */
export async function setAccount(account: Contact): Promise<void> {
  if (order.bReadOnly) return
  const newNumber = newNumberOf(account)
  if (newNumber) return setNewCustomer(entryOf(account), newNumber)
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

/**
 * A customer without an account yet, entered on the document; `null` takes it off again. Whoever has documents already
 * has a number.
 */
export function setNewCustomer(entered: NewCustomer | null, misc2Id = order.orderReq.misc2Id): void {
  if (order.bReadOnly) return
  const newCustomer = entered && iZOR.isMorv() ? withBilling(entered) : entered
  const { name = '', contact = '', fax = '' } = newCustomer ?? {}
  const email = copyAddress(newCustomer?.email)
  // Only companies that sell abroad ask for the country; for the others the account's is a mere default.
  const country = iZOR.isMorv() ? newCustomer?.country : ''
  const address = newCustomer ? composedAddress({ ...newCustomer, country }) : ''
  const BillTo = newCustomer && iZOR.isMorv() ? composedAddress(billingOf(newCustomer.miscText)) : address
  const account = newCustomer ? NEW_ACCOUNT : 0
  if (account !== order.orderReq.cAccountId || misc2Id !== order.orderReq.misc2Id) leaveCustomer()
  setOrder({ newCustomer, selectedAccount: null, accountEdit: null, prevBalance: 0 })
  setOrder('orderReq', {
    cAccountId: account, cContactId: account, misc2Id, CompanyName: name, ContactName: contact, ShipTo: address,
    BillTo, email, fax,
  })
  touchAccount(!!(name || contact || newCustomer?.address || newCustomer?.phone))
}
