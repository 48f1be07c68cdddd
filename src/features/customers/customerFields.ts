/*
 * Turns a customer record into the labelled texts of its card: contact data, visits, custom fields
 * and balance. Except for the custom fields, each group builds rows of raw values and passes them
 * through filled, which makes strings of them and leaves out empty ones, so a value hides its row
 * by becoming an empty string. Settings and the edition decide what is hidden and which label a
 * number gets.
 */
import { formatDate, formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { bGetSetting } from '../../database/settings'
import { device, isBOJ } from '../../framework/environment'
import { fill } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import type { CustomerStatement } from './openInvoiceData'

/** What the customer card says of a customer. */

export interface Field {
  /** Names the field's element. */
  id: string
  label: string
  value: string
}

interface Row {
  id: string
  label: string
  /**
   * Null, undefined and an empty string count as empty, but a zero becomes the text 0 and keeps
   * its row.
   */
  value: unknown
  /** Everything else is left out while it is empty. */
  showsEmpty?: boolean
}

const filled = (rows: Row[]): Field[] =>
  rows
    .filter(({ value, showsEmpty }) => showsEmpty || String(value ?? ''))
    .map(({ id, label, value }) => ({ id, label, value: String(value ?? '') }))

/** The number that users know an account by. */
export const accountNumber = ({ refNumber, customerId, cAccountId }: Contact): Contact['refNumber'] =>
  iZOR.showRefNumber() ? refNumber : isBOJ ? customerId : cAccountId

export const accountTitle = (customer: Contact): string =>
  `${device.isPhone ? '#' : Lang.trans('AccountNo')} ${accountNumber(customer) ?? ''}`

/** The address on one line, as lists show it. */
export const addressLine = ({ address, city, state, zipCode }: Contact): string =>
  [address, city, [state, zipCode].filter(Boolean).join(' ')].filter(Boolean).join(', ')

function fullAddress({ address, address2, city, state, zipCode, country }: Contact): string {
  const region = [state, zipCode].filter(Boolean).join(' ')
  // Empty parts go before joining, so no stray comma or blank line remains: Quai 1, Vevey, VD and
  // 1800 give Quai 1, a line break, then Vevey, VD 1800.
  return [address, address2, [city, region].filter(Boolean).join(', '), country].filter(Boolean).join('\n')
}

export function contactFields(customer: Contact): Field[] {
  const { customerId, cAccountId, refNumber, contact, terms, phone, fax, email } = customer
  // Where reference numbers are shown, they take over the label AccountNo, and the account's own
  // number is called ZORAccountNo instead.
  const [ownNumber, reference]: Phrase[] = iZOR.showRefNumber() ? ['ZORAccountNo', 'AccountNo'] : ['AccountNo', 'RefNo']
  const hidesNumber = iZOR.showReasonCodes() || bGetSetting('HidecAccountId')
  return filled([
    { id: 'cuaccountno', label: Lang.trans(ownNumber), value: hidesNumber ? '' : isBOJ ? customerId : cAccountId },
    { id: 'curefnumber', label: Lang.trans(reference), value: iZOR.isKIVCStore() ? '' : refNumber },
    { id: 'cucontact', label: Lang.trans('Contact'), value: contact, showsEmpty: true },
    { id: 'cuterms', label: Lang.trans('Terms'), value: terms },
    { id: 'cuaddress', label: Lang.trans('Address'), value: fullAddress(customer), showsEmpty: true },
    { id: 'cuphone', label: Lang.trans('Phone'), value: phone },
    { id: 'cufax', label: Lang.trans('Fax'), value: fax },
    { id: 'cuemail', label: Lang.trans('email'), value: email },
  ])
}

/** Some offices write a mere day with midnight behind it. */
const hasTime = (date: string): boolean => /T(?!00:00:00)/.test(date)
/**
 * T09:30:00 counts as a time; T00:00:00 and a value without a T don't.
 */
const visitDate = (date: string): string => formatDate(date, hasTime(date))

export function visitFields({ frequency, frequencyDays, lastVisit, prevVisit }: Contact): Field[] {
  // Overdue days are below zero: -3 with a frequency of 4 gives "4, Days Over: 3". Missing days
  // become NaN or 0 and add nothing.
  const overdue = Number(frequencyDays) < 0 ? `, ${Lang.label('Days Over')} ${-Number(frequencyDays)}` : ''
  return filled([
    { id: 'cufrequency', label: Lang.trans('Frequency'), value: frequency ? `${frequency}${overdue}` : '' },
    {
      id: 'culastvisit', label: iZOR.isMorv() ? Lang.trans('Last Sale') : Lang.trans('Last_Call'),
      value: visitDate(lastVisit),
    },
    { id: 'cuprevvisit', label: Lang.trans('Prev_Call'), value: visitDate(prevVisit) },
  ])
}

/**
 * Further fields are dropped without notice: of 14, the first twelve stay, with the ids
 * cudtmiscfld1 to cudtmiscfld12.
 */
const MOST_CUSTOM_FIELDS = 12

/** The company's own fields. */
export const customFields = ({ custom }: Contact): Field[] =>
  custom
    .slice(0, MOST_CUSTOM_FIELDS)
    .map(({ name, value }, index) => ({ id: `cudtmiscfld${index + 1}`, label: name, value }))

/** From here on, a credit line only says that there is no limit. */
const UNLIMITED = 9_999_999

function creditLine({ creditLine: limit }: Contact): string {
  const amount = Number(limit)
  // Shows 5,000 and 9,999,999 but not 10,000,000. A missing limit becomes NaN or 0, which isn't
  // above zero, and the empty text then leaves out the row.
  return bGetSetting('ShowBalance') && amount > 0 && amount <= UNLIMITED ? formatMoney(amount) : ''
}

/** The field of what the customer owes altogether. */
export const BALANCE = 'txtcuDTtotalDue'

/** Without a statement yet, its amounts are still being read. */
export function statementFields(customer: Contact, statement?: CustomerStatement): Field[] {
  // Compares with undefined, so that an amount of 0 is still shown as money. The ellipsis isn't
  // empty, so the rows keep their place while the statement is being read.
  const money = (amount?: number): string => (amount === undefined ? '…' : formatMoney(amount))
  const days = (count: number): string => fill(Lang.trans('XDays'), count)
  const balance = bGetSetting('ShowBalance') ? formatMoney(customer.balance) : ''
  const aging: Row[] = [
    { id: 'txtcuDTBalCurr', label: Lang.trans('Current'), value: money(statement?.Current) },
    { id: 'txtcuDT30days', label: days(30), value: money(statement?.Days30) },
    { id: 'txtcuDT60days', label: days(60), value: money(statement?.Days60) },
    { id: 'txtcuDT90days', label: days(90), value: money(statement?.Days90) },
  ]
  const readsInvoices = iZOR.syncOpenInvoices()
  // With invoices on the device, the sum comes from them, whatever ShowBalance says. Otherwise it
  // is the customer's balance, and with that setting off the row disappears.
  const due = readsInvoices ? money(statement?.TotalDue) : balance
  return filled([
    ...(readsInvoices ? aging : []),
    { id: BALANCE, label: Lang.trans('Balance'), value: due },
    { id: 'txtcuDTcreditln', label: Lang.trans('Credit_Line'), value: creditLine(customer) },
  ])
}
