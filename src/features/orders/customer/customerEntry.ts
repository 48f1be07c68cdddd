import { iZOR } from '../../../database/iZOR'
import type { Contact } from '../../../database/models'
import { enteredColumns } from '../../../database/newAccounts'
import { handleRequest } from '../../../framework/commands'
import { Lang } from '../../../lang/lang'
import { askYesNo, runAction } from '../../../ui'
import type { NewCustomer } from '../../documents/types'
import { order, setOrder } from '../document/document'
import { composedAddress, setNewCustomer, showAccount } from './account'
import { billingOf, billingOfAccount, billingText, countryOf, HOME, withBilling } from './billingBlock'
import { entryOf } from './entry'

/**
 * The details of a customer as they are typed: of a new one on the document, or of a known one that the user corrects.
 */

export const customerInHand = (): NewCustomer | null =>
  order.newCustomer ?? (order.accountEdit?.isOpen ? order.accountEdit.customer : null)

/** A document that is fixed keeps its new customer; a known one isn't part of it. */
export const isEntryLocked = (): boolean => !!order.newCustomer && order.bReadOnly

/** A state of one country is none of another's. */
export const withCountry = (entry: { country: string }, country: string): { country: string; state?: string } =>
  (entry.country === HOME) === (country === HOME) ? { country } : { country, state: '' }

export function enterCustomer(values: Partial<NewCustomer>): void {
  const customer = customerInHand()
  if (!customer) return
  const entered = { ...customer, ...values }
  if (order.newCustomer) setNewCustomer(entered)
  else setOrder({ accountEdit: { customer: withBilling(entered), isOpen: true } })
}

const knownEntry = (account: Contact): NewCustomer => ({
  ...entryOf(account), country: countryOf(String(account.country ?? '')),
  miscText: billingText(billingOfAccount(account), account.email),
})

const isSame = (one: NewCustomer, other: NewCustomer): boolean =>
  JSON.stringify(enteredColumns(one)) === JSON.stringify(enteredColumns(other))

async function saveEdit(account: Contact, customer: NewCustomer): Promise<void> {
  await handleRequest('updateCustomer', { ...customer, cAccountId: account.cAccountId })
  iZOR.RefreshCustList(true)
  if (order.selectedAccount?.cAccountId !== account.cAccountId) return
  setOrder({ accountEdit: { customer, isOpen: false } })
  const stored = await handleRequest('getCustomerDetails', { key: account.cAccountId })
  if (stored && order.selectedAccount?.cAccountId === account.cAccountId) await showAccount(stored)
}

/**
 * Opens a known customer's details for correction, or ends it: what was changed is stored if the user says so, and goes
 * to the office with the next document. The open document keeps the names and addresses that it was written with.
 */
export async function editCustomer(): Promise<void> {
  const { selectedAccount: account, accountEdit } = order
  if (!account) return
  const before = knownEntry(account)
  if (!accountEdit?.isOpen) return void setOrder({ accountEdit: { customer: before, isOpen: true } })
  const customer = { ...accountEdit.customer }
  if (isSame(customer, before)) return void setOrder({ accountEdit: null })
  // Putting the question aside leaves the details open.
  const answer = await askYesNo('harmless', Lang.trans('Info'), Lang.trans('Save Changes?'))
  if (answer === 'yes') await saveEdit(account, customer)
  else if (answer === 'no') setOrder({ accountEdit: null })
}

/** Documents carry addresses with carriage returns. */
export const asLines = (address: string): string => address.replaceAll('\r', '\n')

/** What the document says of its customer. Right after a correction it is what the user has just typed. */
export function shownCustomer(): { name: string; contact: string; ShipTo: string; BillTo: string } {
  const { orderReq: { CompanyName, ContactName, ShipTo, BillTo }, accountEdit } = order
  if (!accountEdit) return { name: CompanyName, contact: ContactName, ShipTo, BillTo }
  const { name, contact, miscText } = accountEdit.customer
  return { name, contact, ShipTo: composedAddress(accountEdit.customer), BillTo: composedAddress(billingOf(miscText)) }
}

/** Whoever turns to something else without ending the correction is asked about it. */
export function endEdit(): void {
  if (order.accountEdit?.isOpen) runAction(editCustomer)
}
