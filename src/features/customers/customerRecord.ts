import { iZOR } from '../../database/iZOR'
import { enteredColumns, NEW_ACCOUNT, newCustomer, temporaryId, type CustomerEntry, type NewCustomerEntry } from '../../database/newAccounts'
import { database, type QueryResult } from '../../framework/dataAccess'
import { joinSql, raw, sql, type Sql } from '../../framework/sql'
import { customerColumns } from './customerData'

/** One account: found by its number, entered on a document, changed, and removed again with its document. */

export interface CustomerKey {
  /** The account's id, or what the user typed as its number. */
  key: string | number
  /** 0 finds the account only while it is inactive. */
  active?: number
  /** The key was typed: under reference numbers it is one of those. */
  isSearch?: boolean
}

export async function getCustomerByIdBCF({ key, active = 1, isSearch = false }: CustomerKey): Promise<QueryResult> {
  const isKey = isSearch && iZOR.showRefNumber() ? sql`refNumber = ${key} COLLATE NOCASE` : sql`cAccountId = ${Math.trunc(Number(key)) || 0}`
  return database.getData(sql`SELECT ${customerColumns(true)}, 1 AS sortId, -1 AS distance FROM cAccount
    WHERE active = ${active} AND ${isKey} ORDER BY rowid`)
}

export async function saveNewCustomerBCF(entry: NewCustomerEntry): Promise<QueryResult> {
  return database.setData(newCustomer(entry))
}

interface NewCustomerKey {
  misc2Id: number
}

/** A customer whose document is still there stays. */
export async function deleteNewCustomerBCF({ misc2Id }: NewCustomerKey): Promise<QueryResult> {
  return database.setData(sql`DELETE FROM cAccount WHERE cAccountId = ${temporaryId(misc2Id)}
    AND NOT EXISTS (SELECT 1 FROM OrderReq WHERE cAccountId = ${NEW_ACCOUNT} AND misc2Id = ${misc2Id})`)
}

interface CustomerChange extends CustomerEntry {
  cAccountId: number
}

/** Changes every contact of the account; they go to the office with its next document. */
export async function updateCustomerBCF(change: CustomerChange): Promise<QueryResult> {
  const columns = { ...enteredColumns(change), syncFlag: 1 }
  const assignments: Sql[] = Object.entries(columns).map(([column, value]) => sql`${raw(column)} = ${value}`)
  return database.setData(sql`UPDATE cAccount SET ${joinSql(assignments)} WHERE cAccountId = ${change.cAccountId}`)
}
