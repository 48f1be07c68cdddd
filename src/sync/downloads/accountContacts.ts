import { contactType } from '../../database/accountCodes'
import { database } from '../../framework/dataAccess'
import type { ResultSet, Row } from '../protocol'
import { refreshedKeys, type Replaced } from './setForm'

/** Vendors, representatives and distributors are known without a town; customers aren't. */
const WITHOUT_TOWN: number[] = [contactType.vendor, contactType.salesRep, contactType.distributor]

const typeOf = (row: Row): number => Number(row.ctId || contactType.customer)
const isActive = ({ a }: Row): boolean => a === undefined || Number(a) !== 0

/**
 * Which contact stands for each of these accounts: on the device or, in a refresh that replaces
 * them all, in its earlier pages.
 */
async function standingContacts(
  { table, Result, LastPageNumber = 1 }: ResultSet, replaced: Replaced,
): Promise<Map<number, number>> {
  if (replaced === 'all' && LastPageNumber <= 1) return new Map()
  const accounts = JSON.stringify([...new Set(Result.map(({ aId }) => Number(aId)))])
  const { rows } = await database.getData(`SELECT cAccountId, cContactId FROM cAccount
    WHERE cAccountId IN (SELECT value FROM json_each(?)) AND cContactTypeId <> ${contactType.salesRep}
    AND (coalesce(active, 1) <> 0 OR syncFlag = 1)
    ${replaced === 'all' ? `AND cContactId IN (${refreshedKeys(table)})` : ''}`, [accounts])
  return new Map(rows.map(([account, contact]) => [Number(account), Number(contact)]))
}

/** The row that stands for an account: its known contact's, or the first active one's in the place of one that went. */
function standingRows(rows: Row[], known?: number): (Row | undefined)[] {
  const knownRow = rows.find(({ cId }) => Number(cId) === known)
  if (known === undefined) return [rows.find(isActive) ?? rows[0]]
  return knownRow && !isActive(knownRow) ? [knownRow, rows.find(isActive)] : [knownRow]
}

/** One row for each account, whose other contacts may come pages or days later; of representatives all contacts. */
export async function selectAccounts(set: ResultSet, replaced: Replaced): Promise<Row[]> {
  const known = await standingContacts(set, replaced)
  const rows = set.Result.filter((row) => row.city !== '' || WITHOUT_TOWN.includes(typeOf(row)))
  const accounts = new Map<number, Row[]>()
  for (const row of rows.filter((each) => typeOf(each) !== contactType.salesRep)) {
    const contacts = accounts.get(Number(row.aId))
    if (contacts) contacts.push(row)
    else accounts.set(Number(row.aId), [row])
  }
  const standing = new Set([...accounts].flatMap(([account, contacts]) => standingRows(contacts, known.get(account))))
  return rows.filter((row) => typeOf(row) === contactType.salesRep || standing.has(row))
}

/** Where another contact has taken an inactive one's place, the account would be listed twice. */
export const removeReplaced = `DELETE FROM cAccount
  WHERE active = 0 AND cContactTypeId <> ${contactType.salesRep} AND EXISTS (
    SELECT 1 FROM cAccount AS other
    WHERE other.cAccountId = cAccount.cAccountId AND other.cContactTypeId <> ${contactType.salesRep}
      AND other.active = 1)`
