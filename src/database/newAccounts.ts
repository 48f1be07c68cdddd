import type { Sql, SqlValue } from '../framework/sql'
import { iZOR } from './iZOR'
import { upsert } from './rows'

/** Customers that are entered on a document, until the office has given them an account. */

const typedColumns = [
  'name', 'contact', 'address', 'address2', 'city', 'state', 'zipCode', 'country', 'phone', 'fax', 'email',
] as const

/** What the user enters of a customer. */
export interface CustomerEntry extends Record<(typeof typedColumns)[number], string> {
  /** The billing block of companies that ask for one. */
  miscText?: string
}

export const entryColumns: (keyof CustomerEntry)[] = [...typedColumns, 'miscText']

export interface NewCustomerEntry extends CustomerEntry {
  /** The document that the customer was entered on, and its number for a new account. */
  OrderReqId: number | string | Sql
  misc2Id: number
  terms?: string
}

/** Documents for a new account carry this id until the office has given the account its own. */
export const NEW_ACCOUNT = 999

/** New customers are numbered from here on. */
export const FIRST_NUMBER = 1000

export const temporaryId = (misc2Id: number | string): number => Number(`${NEW_ACCOUNT}${misc2Id}`)

/** The number that a new customer got here, read from their account; 0 for customers whom the office knows. */
export function newNumberOf({ cAccountId, cContactId }: { cAccountId: number; cContactId: number }): number {
  const number = Number(String(cAccountId).slice(String(NEW_ACCOUNT).length))
  const isNew = cAccountId === cContactId && number >= FIRST_NUMBER && cAccountId === temporaryId(number)
  return isNew ? number : 0
}

/**
 * Whose a document is; its payments are stored under this account. A new customer has one once a document is stored.
 */
export const accountIdOf = ({ cAccountId, misc2Id }: { cAccountId: number; misc2Id: number }): number =>
  cAccountId === NEW_ACCOUNT && misc2Id ? temporaryId(misc2Id) : cAccountId

const digits = (phone: string): string => phone.replace(/\D/g, '')

/** Only companies that sell abroad enter a country and an address for the bill. */
export function enteredColumns(entry: CustomerEntry): Record<keyof CustomerEntry, SqlValue> {
  const { name, contact, address, address2, city, state, zipCode, country, phone, fax, email, miscText = '' } = entry
  const sellsAbroad = iZOR.isMorv()
  return {
    name, contact, address, address2, city, state, zipCode, email, phone: digits(phone), fax: digits(fax),
    country: sellsAbroad ? country : 'US',
    miscText: sellsAbroad ? miscText : '',
  }
}

/** Saved again with its document, the customer takes its own place. */
export function newCustomer(entry: NewCustomerEntry): Sql {
  const id = temporaryId(entry.misc2Id)
  return upsert('cAccount', {
    ...enteredColumns(entry),
    cContactId: id, cAccountId: id, refNumber: entry.OrderReqId, terms: iZOR.isMorv() ? (entry.terms ?? '') : '',
    creditLine: '', parentId: 0, cStatusId: 1, isPrimary: 1, balance: 0, active: 1,
  })
}
