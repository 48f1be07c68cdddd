import { contactType, noteType } from '../../database/accountCodes'
import { formatPhone } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import {
  enteredColumns, NEW_ACCOUNT, newCustomer, newNumberOf, temporaryId, type CustomerEntry, type NewCustomerEntry,
} from '../../database/newAccounts'
import { selected, update } from '../../database/rows'
import type { ColumnOf } from '../../database/schema'
import { bGetSetting, GetSetting } from '../../database/settings'
import { today } from '../../database/validToday'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isBOJ } from '../../framework/environment'
import { sql, type Sql, type SqlValue } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import { warning } from '../../ui/failures'
import { fieldValues, valuesIn } from '../customFields/customFieldData'
import { fieldsOf } from '../customFields/fieldCodes'

/** One account: found by its number, entered on a document, changed, and removed again with its document. */

/** What every customer screen reads of an account. */
export interface CustomerRow {
  cContactId: number
  cAccountId: number
  name: string | null
  phone: string | null
  fax: string | null
  lastVisit: string | null
  prevVisit: string | null
  tax1Exempt: number | null
  tax2Exempt: number | null
  custom: string
  totalRecords?: number
  [column: string]: SqlValue | undefined
}

function taxRate(): Sql {
  if (!bGetSetting('EnableTax1')) return sql`0`
  const usual = Number(GetSetting('TaxRate')) || 0
  return sql`coalesce((SELECT max(taxRate) FROM cTaxRateAccountXref link JOIN cTaxRate USING (cTaxRateId)
    WHERE link.active = 1 AND cTaxRate.active = 1 AND link.cAccountId = cAccount.cAccountId), ${usual})`
}

/** Whole days, whatever the hour of the visit was. */
const daysToNextVisit = sql`julianday(substr(lastVisit, 1, 10)) + 7 * nullif(frequency, '') - julianday(${today})`

const accountRep = (): Sql => sql`SELECT ${Lang.trans('Account Rep')}, rep.contact, 0 FROM cAccount rep
  WHERE rep.cContactId = cAccount.accountRepId AND rep.cContactTypeId = ${contactType.salesRep}
    AND cAccount.cContactTypeId = ${contactType.customer}`

const status = (): Sql => sql`SELECT ${Lang.trans('Status')}, name, 0 FROM cStatus
  WHERE cStatusId = cAccount.cStatusId AND cAccount.cContactTypeId = ${contactType.customer}`

const customValues = (): Sql => fieldValues(fieldsOf.accounts, sql`cAccount.cAccountId`, [
  ...(isBOJ ? [accountRep()] : []), ...(bGetSetting('ShowStatusFilter') ? [status()] : []),
])

/** What no column of the account holds. A search adds place and distance. */
type WorkedOut = Exclude<keyof Contact, ColumnOf<'cAccount'> | 'sortId' | 'distance'>

/** Lists leave the next visit out unless the company plans by it. */
export function accountColumns(withNextVisit = bGetSetting('ShowCustomerFreq')): Sql {
  const workedOut: Record<WorkedOut, Sql> = {
    notes: sql`(SELECT group_concat(note, char(10) ORDER BY noteDate DESC, cNoteId DESC) FROM cNote
      WHERE cNoteTypeId = ${noteType.office} AND cNote.cAccountId = cAccount.cAccountId AND note <> '')`,
    taxRate: taxRate(),
    frequencyDays: withNextVisit ? daysToNextVisit : sql`''`,
    custom: customValues(),
  }
  return sql`cAccount.*, ${selected(workedOut)}`
}

export const toContact = (row: CustomerRow): Contact => ({
  ...row,
  name: row.name || 'NA',
  phone: formatPhone(row.phone),
  fax: formatPhone(row.fax),
  lastVisit: row.lastVisit ?? '',
  prevVisit: row.prevVisit ?? '',
  tax1Exempt: Number(row.tax1Exempt === 1),
  tax2Exempt: Number(row.tax2Exempt === 1),
  custom: valuesIn(row.custom),
})

interface CustomerKey {
  /** The account's id, or what the user typed as its number. */
  key: string | number
  /** 0 finds the account only while it is inactive, `any` in any case. */
  active?: 0 | 1 | 'any'
  /** The key was typed: under reference numbers it is one of those. */
  isSearch?: boolean
}

async function getCustomerByIdBCF({ key, active = 1, isSearch = false }: CustomerKey): Promise<QueryResult> {
  const isKey = isSearch && iZOR.showRefNumber()
    ? sql`refNumber = ${key} COLLATE NOCASE`
    : sql`cAccountId = ${Math.trunc(Number(key)) || 0}`
  const isWanted = active === 'any' ? sql`TRUE` : sql`active = ${active}`
  return database.getData(sql`SELECT ${accountColumns(true)}, 1 AS sortId, -1 AS distance FROM cAccount
    WHERE ${isWanted} AND ${isKey} ORDER BY coalesce(active, 1) DESC, rowid`)
}

/** The account as it stands in the database: an empty name stays one. Nothing when there is no such account. */
function getCustomerDetailsVCF([found]: [QueryResult], { isSearch }: CustomerKey): Contact | undefined {
  // A new customer's numbers are those of a document, until the office has given the account its own.
  const row = found.records<CustomerRow>().find((one) => !isSearch || !newNumberOf(one))
  return row && { ...toContact(row), name: row.name ?? '', notes: row.notes ?? '' }
}

/** An unknown number ends the caller's work: nothing after its `await` runs. */
function getCustomerByIdResultVCF(results: [QueryResult], asked: CustomerKey): Contact {
  const account = getCustomerDetailsVCF(results, asked)
  if (!account) throw warning(`${Lang.trans('AccountNo')} ${asked.key} ${Lang.trans('not_found')}`)
  return account
}

async function saveNewCustomerBCF(entry: NewCustomerEntry): Promise<QueryResult> {
  return database.setData(newCustomer(entry))
}

/** A customer whose document is still there stays. */
async function deleteNewCustomerBCF({ misc2Id }: { misc2Id: number }): Promise<QueryResult> {
  return database.setData(sql`DELETE FROM cAccount WHERE cAccountId = ${temporaryId(misc2Id)}
    AND NOT EXISTS (SELECT 1 FROM OrderReq WHERE cAccountId = ${NEW_ACCOUNT} AND misc2Id = ${misc2Id})`)
}

/** Changes every contact of the account; they go to the office with its next document. */
async function updateCustomerBCF(change: CustomerEntry & { cAccountId: number }): Promise<QueryResult> {
  const row = { ...enteredColumns(change), syncFlag: 1 }
  return database.setData(update('cAccount', row, sql`cAccountId = ${change.cAccountId}`))
}

const customerCommands = registerCommands({
  getCustomerById: command([getCustomerByIdBCF], getCustomerByIdResultVCF),
  getCustomerDetails: command([getCustomerByIdBCF], getCustomerDetailsVCF),
  saveNewCustomer: command([saveNewCustomerBCF], doneVCF),
  updateCustomer: command([updateCustomerBCF], doneVCF),
  deleteNewCustomer: command([deleteNewCustomerBCF], doneVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof customerCommands> {} }
