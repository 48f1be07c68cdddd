import { contactType } from '../../database/accountCodes'
import { database, type DBScript } from '../../framework/dataAccess'
import type { ResultSet, Row } from '../protocol'
import { refreshedKeys, type Replaced, type Stored } from './setForm'

/**
 * An account is one row, whichever of its contacts stands for it. The others wait in `cAccountContact`, as the office
 * sent them, until theirs is given up. Whoever takes its place stands for the same account: what is the account's own,
 * such as `isPrimary`, goes with it.
 */

/** Vendors, representatives and distributors are known without a town; customers aren't. */
const WITHOUT_TOWN: number[] = [contactType.vendor, contactType.salesRep, contactType.distributor]

const typeOf = (row: Row): number => Number(row.ctId || contactType.customer)
const isActive = ({ a }: Row): boolean => a === undefined || Number(a) !== 0
const isComplete = (row: Row): boolean => row.city !== '' || WITHOUT_TOWN.includes(typeOf(row))
const beginsAnew = ({ LastPageNumber = 1 }: ResultSet, replaced: Replaced): boolean =>
  replaced === 'all' && LastPageNumber <= 1

/**
 * Which contact stands for each of these accounts: on the device or, in a refresh that replaces
 * them all, in its earlier pages.
 */
async function standingContacts(set: ResultSet, replaced: Replaced): Promise<Map<number, number>> {
  if (beginsAnew(set, replaced)) return new Map()
  const { table, Result } = set
  const accounts = JSON.stringify([...new Set(Result.map(({ aId }) => Number(aId)))])
  const { rows } = await database.getData(`SELECT cAccountId, cContactId FROM cAccount
    WHERE cAccountId IN (SELECT value FROM json_each(?)) AND cContactTypeId <> ${contactType.salesRep}
    AND (coalesce(active, 1) <> 0 OR syncFlag = 1)
    ${replaced === 'all' ? `AND cContactId IN (${refreshedKeys(table)})` : ''}`, [accounts])
  return new Map(rows.map(([account, contact]) => [Number(account), Number(contact)]))
}

/**
 * The other contacts of the accounts whose own may go, as the office sent them once. When somebody was there last, and
 * what is owed, is the account's and has just come with the one that goes.
 */
async function otherContacts({ Result }: ResultSet): Promise<Row[]> {
  const gone = new Map(Result.filter((row) => !isActive(row)).map((row) => [Number(row.aId), row]))
  if (!gone.size) return []
  const come = Result.map(({ cId }) => Number(cId))
  const { rows } = await database.getData(`SELECT cAccountId, contact FROM cAccountContact
    WHERE cAccountId IN (SELECT value FROM json_each(?)) AND cContactId NOT IN (SELECT value FROM json_each(?))
    ORDER BY cContactId`, [JSON.stringify([...gone.keys()]), JSON.stringify(come)])
  return rows.map(([account, contact]) => {
    const { h1, h2, bl } = gone.get(Number(account))!
    return { ...JSON.parse(String(contact)), h1, h2, bl }
  })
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
  const others = beginsAnew(set, replaced) ? [] : await otherContacts(set)
  const rows = [...set.Result.filter(isComplete), ...others]
  const accounts = new Map<number, Row[]>()
  for (const row of rows.filter((each) => typeOf(each) !== contactType.salesRep)) {
    const contacts = accounts.get(Number(row.aId))
    if (contacts) contacts.push(row)
    else accounts.set(Number(row.aId), [row])
  }
  const standing = new Set([...accounts].flatMap(([account, contacts]) => standingRows(contacts, known.get(account))))
  return rows.filter((row) => typeOf(row) === contactType.salesRep || standing.has(row))
}

/** Of representatives nobody asks. */
const isOwn = (row: Row): boolean => Number(row.isP) === 1 && typeOf(row) !== contactType.salesRep

/** Most are already: what stays as it is costs nothing. */
const becomeOwn = 'UPDATE cAccount SET isPrimary = 1 WHERE isPrimary IS NOT 1 AND cAccountId IN'

/** Whoever is being visited stays until the visit has ended. */
export const isNotVisited = `NOT EXISTS (SELECT 1 FROM cAccountStartEndTime AS visit
  WHERE visit.cAccountId = cAccount.cAccountId AND endDateTime IS NULL)`

/** The office has joined them with another account, which has all of their contacts by now. */
const removeJoined = `DELETE FROM cAccount
  WHERE cContactTypeId <> ${contactType.salesRep} AND coalesce(syncFlag, 0) <> 1 AND ${isNotVisited}
    AND cContactId IN (SELECT cContactId FROM cAccountContact)
    AND NOT EXISTS (SELECT 1 FROM cAccountContact AS other WHERE other.cAccountId = cAccount.cAccountId)`

/**
 * Whoever could stand for an account one day is kept where no list shows them. That it is one of the user's own is
 * known of the account, whichever of its contacts says so.
 */
export function keepOthers(script: DBScript, { set, selected, replaced }: Stored): void {
  if (beginsAnew(set, replaced)) script.addStatement('DELETE FROM cAccountContact')
  script.addStatement('DELETE FROM cAccountContact WHERE cContactId IN (SELECT value FROM json_each(?))',
    [JSON.stringify([...new Set([...set.Result, ...selected].map(({ cId }) => Number(cId)))])])
  const standing = new Set(selected)
  const others = set.Result.filter((row) => !standing.has(row) && isActive(row) && isComplete(row) && Number(row.cId))
  script.addRows('INSERT OR REPLACE INTO cAccountContact (cContactId, cAccountId, contact) VALUES (?, ?, ?)',
    others.map((row) => [Number(row.cId), Number(row.aId), JSON.stringify(row)]))
  const accounts = (rows: Row[]): string => JSON.stringify([...new Set(rows.map(({ aId }) => Number(aId)))])
  script.addStatement(`${becomeOwn} (SELECT value FROM json_each(?) UNION SELECT cAccountId FROM cAccountContact
    WHERE cAccountId IN (SELECT value FROM json_each(?)) AND CAST(contact ->> 'isP' AS INTEGER) = 1)`,
    [accounts(set.Result.filter((row) => !standing.has(row) && isOwn(row))), accounts(set.Result)])
  script.addStatement(removeJoined)
}

/** Whoever takes an inactive one's place stands for the same account: it stays one of the user's own. */
export const passOnPrimary = `${becomeOwn} (
  SELECT cAccountId FROM cAccount WHERE active = 0 AND isPrimary = 1 AND cContactTypeId <> ${contactType.salesRep})
  AND active = 1`

/** Where another contact has taken an inactive one's place, the account would be listed twice. */
export const removeReplaced = `DELETE FROM cAccount
  WHERE active = 0 AND cContactTypeId <> ${contactType.salesRep} AND EXISTS (
    SELECT 1 FROM cAccount AS other
    WHERE other.cAccountId = cAccount.cAccountId AND other.cContactTypeId <> ${contactType.salesRep}
      AND other.active = 1)`
