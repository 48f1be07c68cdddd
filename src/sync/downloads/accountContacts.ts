import { contactType } from '../../database/accountCodes'
import { database, type DBScript } from '../../framework/dataAccess'
import type { ResultSet, Row } from '../protocol'
import { refreshedKeys, type Replaced, type Stored } from './setForm'

/**
 * An account is there as long as one of its contacts is, and is one row, whichever of them stands for it. The others
 * wait in `cAccountContact`, as the office sent them, until theirs is given up or comes under another account. Whoever
 * takes its place stands for the same account: what is the account's own, such as `isPrimary`, goes with it.
 */

/** Vendors, representatives and distributors are known without a town; customers aren't. */
const WITHOUT_TOWN: number[] = [contactType.vendor, contactType.salesRep, contactType.distributor]

const typeOf = (row: Row): number => Number(row.ctId || contactType.customer)
const isActive = ({ a }: Row): boolean => a === undefined || Number(a) !== 0
const isComplete = (row: Row): boolean => row.city !== '' || WITHOUT_TOWN.includes(typeOf(row))
const beginsAnew = ({ LastPageNumber = 1 }: ResultSet, replaced: Replaced): boolean =>
  replaced === 'all' && LastPageNumber <= 1

const hasUnsent = `cAccount.cAccountId IN (
  SELECT cAccountId FROM OrderReq WHERE OrderId IS NULL AND cAccountId IS NOT NULL)`

/** The user's changes of an account are about to travel with a document. */
const isCorrected = `(syncFlag = 1 AND ${hasUnsent})`

/**
 * Nobody takes its row from an account that is being visited, or that a document needs for its taxes: until the visit
 * has ended, and the document is sent.
 */
export const isHeld = `(${hasUnsent} OR EXISTS (SELECT 1 FROM cAccountStartEndTime AS visit
  WHERE visit.cAccountId = cAccount.cAccountId AND endDateTime IS NULL))`

const stands = `cContactTypeId <> ${contactType.salesRep} AND (coalesce(active, 1) <> 0 OR ${isCorrected})`

interface Standing {
  account: number
  contact: number
  isCorrected: boolean
  isHeld: boolean
  /** It waits for another account. */
  hasLeft: boolean
  /** When somebody was there last, and what is owed: the account's, whichever contact it came with. */
  news: Row
}

/**
 * The contacts on the device that a reply has to do with. Of a refresh that replaces them all, those of its earlier
 * pages count, and those that it has to leave.
 */
async function standingContacts(set: ResultSet, replaced: Replaced): Promise<Standing[]> {
  const { table, Result } = set
  const [accounts, contacts] = [Result.map(({ aId }) => Number(aId)), Result.map(({ cId }) => Number(cId))]
  const isNew = beginsAnew(set, replaced) ? 'false' : `cContactId IN (${refreshedKeys(table)})`
  const { rows } = await database.getData(`
    SELECT cAccountId, cContactId, ${isCorrected}, ${isHeld}, cContactId IN (SELECT cContactId FROM cAccountContact),
      lastVisit, prevVisit, balance
    FROM cAccount WHERE ${stands} ${replaced === 'all' ? `AND (${isNew} OR ${isHeld})` : ''}
      AND (cAccountId IN (SELECT value FROM json_each(?)) OR cContactId IN (
        SELECT value FROM json_each(?) UNION ALL SELECT cContactId FROM cAccountContact))`,
    [JSON.stringify(accounts), JSON.stringify(contacts)])
  return rows.map(([account, contact, corrected, held, left, h1, h2, bl]) => ({
    account: Number(account), contact: Number(contact), isCorrected: !!corrected, isHeld: !!held, hasLeft: !!left,
    news: { h1, h2, bl } as Row,
  }))
}

/** Whether a contact goes on standing for its account, after what the office says of it now. */
function stays({ account, isCorrected, isHeld, hasLeft }: Standing, now?: Row): boolean {
  if (now && Number(now.aId) === account) return isActive(now) || isCorrected
  return isHeld || !(now || hasLeft)
}

/** Who waits for accounts that nobody stands for any more, as the office sent them once. */
async function waitingContacts(left: Standing[], come: Map<number, Row>): Promise<Row[]> {
  const { rows } = await database.getData(`SELECT cAccountId, contact FROM cAccountContact AS waiting
    WHERE cContactId NOT IN (SELECT value FROM json_each(?)) AND (
      cAccountId IN (SELECT value FROM json_each(?))
      OR NOT EXISTS (SELECT 1 FROM cAccount WHERE cAccount.cAccountId = waiting.cAccountId AND ${stands}))
    ORDER BY cContactId`, [JSON.stringify([...come.keys()]), JSON.stringify(left.map(({ account }) => account))])
  const newsOf = new Map(left.map(({ account, contact, news }) => {
    const now = come.get(contact)
    return [account, now && Number(now.aId) === account ? { h1: now.h1, h2: now.h2, bl: now.bl } : news]
  }))
  return rows.map(([account, contact]) => ({ ...JSON.parse(String(contact)), ...newsOf.get(Number(account)) }))
}

/** One row for each account, whose other contacts may come pages or days later; of representatives all contacts. */
export async function selectAccounts(set: ResultSet, replaced: Replaced): Promise<Row[]> {
  const complete = set.Result.filter(isComplete)
  const come = new Map(complete.map((row) => [Number(row.cId), row]))
  const known = await standingContacts(set, replaced)
  const [staying, left] = [true, false].map((wanted) =>
    known.filter((each) => stays(each, come.get(each.contact)) === wanted))
  const rows = [...complete, ...(beginsAnew(set, replaced) ? [] : await waitingContacts(left, come))]

  const accountOf = new Map(known.map(({ account, contact }) => [contact, account]))
  const isHeldBack = new Set(staying.map(({ contact }) => contact))
  // Who stays though the office has given them up, stays as they are.
  const isRenewed = (row: Row): boolean =>
    accountOf.get(Number(row.cId)) === Number(row.aId) && (isActive(row) || !isHeldBack.has(Number(row.cId)))
  const selected = new Set(rows.filter((row) => typeOf(row) === contactType.salesRep || isRenewed(row)))
  const hasContact = new Set(staying.map(({ account }) => account))
  const others = rows.filter((row) => !selected.has(row) && !isHeldBack.has(Number(row.cId)))
  for (const row of [...others.filter(isActive), ...others.filter((each) => !isActive(each))]) {
    if (!hasContact.has(Number(row.aId))) selected.add(row)
    hasContact.add(Number(row.aId))
  }
  return rows.filter((row) => selected.has(row))
}

/** Of representatives nobody asks. */
const isOwn = (row: Row): boolean => Number(row.isP) === 1 && typeOf(row) !== contactType.salesRep

/** Most are already: what stays as it is costs nothing. */
const becomeOwn = 'UPDATE cAccount SET isPrimary = 1 WHERE isPrimary IS NOT 1 AND cAccountId IN'

/** Whose contact waits for another account has given its place to the next one, or was joined with that account. */
const removeLeft = `DELETE FROM cAccount WHERE cContactTypeId <> ${contactType.salesRep} AND NOT ${isHeld}
  AND cContactId IN (SELECT cContactId FROM cAccountContact)`

/**
 * Whoever could stand for an account one day is kept where no list shows them. That it is one of the user's own is
 * known of the account, whichever of its contacts says so.
 */
function keepOthers(script: DBScript, { set, selected, replaced }: Stored): void {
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
    [accounts(set.Result.filter((row) => !standing.has(row) && isOwn(row))), accounts([...set.Result, ...selected])])
  script.addStatement(removeLeft)
}

/** Whoever takes an inactive one's place stands for the same account: it stays one of the user's own. */
const passOnPrimary = `${becomeOwn} (
  SELECT cAccountId FROM cAccount WHERE active = 0 AND isPrimary = 1 AND cContactTypeId <> ${contactType.salesRep})
  AND active = 1`

/** Where another contact has taken an inactive one's place, the account would be listed twice. */
const removeReplaced = `DELETE FROM cAccount
  WHERE active = 0 AND cContactTypeId <> ${contactType.salesRep} AND EXISTS (
    SELECT 1 FROM cAccount AS other
    WHERE other.cAccountId = cAccount.cAccountId AND other.cContactTypeId <> ${contactType.salesRep}
      AND other.active = 1)`

export function settleContacts(script: DBScript, stored: Stored): void {
  script.addStatements([passOnPrimary, removeReplaced])
  keepOthers(script, stored)
}
