import { formatDate, formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { bGetSetting } from '../../database/settings'
import { device, isBOJ } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import type { CustomerStatement } from './openInvoiceData'

/** What the customer card says of a customer. */

export interface Field {
  /** Names the field's element. */
  id: string
  label: string
  value: string
}

type Row = [id: string, label: string, value: unknown, showsEmpty?: boolean]

const filled = (rows: Row[]): Field[] =>
  rows.flatMap(([id, label, value, showsEmpty]) => {
    const text = String(value ?? '')
    return text || showsEmpty ? { id, label, value: text } : []
  })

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
  return [address, address2, [city, region].filter(Boolean).join(', '), country].filter(Boolean).join('\n')
}

export function contactFields(customer: Contact): Field[] {
  const { customerId, cAccountId, refNumber, contact, terms, phone, fax, email } = customer
  const [ownNumber, reference] = iZOR.showRefNumber() ? ['ZORAccountNo', 'AccountNo'] : ['AccountNo', 'RefNo']
  const hidesNumber = iZOR.showReasonCodes() || bGetSetting('HidecAccountId')
  return filled([
    ['cuaccountno', Lang.trans(ownNumber), hidesNumber ? '' : isBOJ ? customerId : cAccountId],
    ['curefnumber', Lang.trans(reference), iZOR.isKIVCStore() ? '' : refNumber],
    ['cucontact', Lang.trans('Contact'), contact, true],
    ['cuterms', Lang.trans('Terms'), terms],
    ['cuaddress', Lang.trans('Address'), fullAddress(customer), true],
    ['cuphone', Lang.trans('Phone'), phone],
    ['cufax', Lang.trans('Fax'), fax],
    ['cuemail', Lang.trans('email'), email],
  ])
}

const DAY_ONLY = 'yyyy-mm-dd'.length
const visitDate = (date: string): string => formatDate(date, date.length > DAY_ONLY)

export function visitFields({ frequency, frequencyDays, lastVisit, prevVisit }: Contact): Field[] {
  const overdue = Number(frequencyDays) < 0 ? `, Days Over: ${-Number(frequencyDays)}` : ''
  return filled([
    ['cufrequency', Lang.trans('Frequency'), frequency ? `${frequency}${overdue}` : ''],
    ['culastvisit', iZOR.isMorv() ? 'Last Sale' : Lang.trans('Last_Call'), visitDate(lastVisit)],
    ['cuprevvisit', Lang.trans('Prev_Call'), visitDate(prevVisit)],
  ])
}

const MOST_CUSTOM_FIELDS = 12

/** The company's own fields. */
export const customFields = ({ custom }: Contact): Field[] =>
  custom.slice(0, MOST_CUSTOM_FIELDS).map(({ name, value }, index) => ({ id: `cudtmiscfld${index + 1}`, label: name, value }))

/** From here on, a credit line only says that there is no limit. */
const UNLIMITED = 9_999_999

function creditLine({ creditLine: limit }: Contact): string {
  const amount = Number(limit)
  return bGetSetting('ShowBalance') && amount > 0 && amount <= UNLIMITED ? formatMoney(amount) : ''
}

/** Without a statement yet, its amounts are still being read. */
export function statementFields(customer: Contact, statement?: CustomerStatement): Field[] {
  const money = (amount?: number): string => (amount === undefined ? '…' : formatMoney(amount))
  const days = (count: number): string => Lang.trans('XDays').replace('{}', String(count))
  const balance = bGetSetting('ShowBalance') ? formatMoney(customer.balance) : ''
  const aging: Row[] = [
    ['txtcuDTBalCurr', Lang.trans('Current'), money(statement?.Current)],
    ['txtcuDT30days', days(30), money(statement?.Days30)],
    ['txtcuDT60days', days(60), money(statement?.Days60)],
    ['txtcuDT90days', days(90), money(statement?.Days90)],
  ]
  const readsInvoices = iZOR.syncOpenInvoices()
  return filled([
    ...(readsInvoices ? aging : []),
    ['txtcuDTtotalDue', Lang.trans('Balance'), readsInvoices ? money(statement?.TotalDue) : balance],
    ['txtcuDTcreditln', Lang.trans('Credit_Line'), creditLine(customer)],
  ])
}
