/*
 * Answers questions about what devices have sent in, from photos and recorded answers to the mere
 * start of a visit, by querying the rows of received together with the officeUser who sent them.
 * The lists pass the wanted people through allowed first, so a query sees only the ids that the
 * user may look at. Four of the queries share the calls expression, which narrows received to a
 * period, to people and to an account, and which fixes the meaning of parameters ?1 to ?4. A
 * single photo is guarded differently, by company and account.
 */
import type { Database } from 'node-sqlite3-wasm'
import { fileType } from '../src/device/storedFiles'
import { employees, isManager } from './funds'
import { BadRequest, type Keys, type Row } from './protocol'
import { storedPhoto } from './uploads/photos'
import type { User } from './users'

/** What the office can tell of the visits that reached it. */

/** The user, and whose work the user may look at. */
export function peopleUnder(db: Database, user: User): Row[] {
  const people = employees(db).map(({ cContactId, firstName, lastName }) => ({
    Id: cContactId, name: `${firstName} ${lastName}`.trim(),
  }))
  // A manager gets everybody, anyone else only the entry with their own contact number.
  return people.filter(({ Id }) => isManager(user) || Id === user.cContactId)
}

/** Those of the wanted people whose work the user may look at, for SQL's json_each. */
export function allowed(db: Database, user: User, wanted: string): string {
  // The user's own number is put in front, so users can ask for their own work even if employees
  // does not list them.
  const known = [user.cContactId, ...peopleUnder(db, user).map(({ Id }) => Id)]
  // For a user 7 who is no manager, '7,9' becomes '[7]'. If nothing is left the result is '[]',
  // and the IN of the queries then finds no rows rather than all of them.
  return JSON.stringify(wanted.split(',').map(Number).filter((id) => known.includes(id)))
}

/** Signed contracts come as files, too. */
const isPhoto = `content ->> 'cFileTypeId' = '${fileType.photo}'`

/** Taken from one day until before another, both as YYYY-MM-DD. */
export const accountPhotos = (db: Database, user: User, [account, start, end, people = '']: string[]): Row[] =>
  db.all(`
    SELECT serverId AS Id, coalesce(nullif(content ->> 'title', ''), content ->> 'nameFile') AS n,
      content ->> 'nameFile' AS fn, content ->> 'fileDate' AS dt, ? AS cn
    FROM received JOIN officeUser USING (userId)
    WHERE kind = 'newFile' AND ${isPhoto} AND content ->> 'active' = '1'
    AND CAST(content ->> 'cAccountId' AS INTEGER) = ?
      AND content ->> 'fileDate' >= ? AND content ->> 'fileDate' < ? AND cContactId IN (SELECT value FROM json_each(?))
    ORDER BY dt DESC,
    n`, [user.company.cAccountId, Number(account), start, end, allowed(db, user, people)]) as Row[]

export function visitPhoto(db: Database, user: User, keys: Keys) {
  const [account, name] = [Number(keys.get('folder')), keys.get('filename') ?? '']
  // The container has to be the user's company. A user whose cAccountId is 0 may open any folder
  // of it, others only the folder of their own account.
  const isTheirs = keys.get('container') === user.company.cAccountId && [0, account].includes(user.cAccountId)
  const photo = isTheirs && storedPhoto(db, account, name)
  // A refused folder and a missing photo end in the same 404, so the answer does not tell which it
  // was.
  if (!photo) throw new BadRequest('No such photo', 404)
  return photo
}

/**
 * These four are the numbers by which a caller names a list. PHOTOS has no entry in typesOf,
 * because photos are told by their kind and not by an activity type.
 */
const SURVEYS = 2
const PHOTOS = 4
const RACKS = 5
const COMMITMENTS = 6
/** Which types of activities each list holds. */
const typesOf: Record<number, number[]> = { [SURVEYS]: [2, 4, 7], [RACKS]: [5, 10], [COMMITMENTS]: [6] }
/**
 * For SURVEYS this gives count(*) FILTER (WHERE type IN (2,4,7)), so one pass over an account's
 * rows fills several columns.
 */
const count = (list: number) => `count(*) FILTER (WHERE type IN (${typesOf[list].join()}))`
/**
 * An account can have a row for each contact; the lowest cContactId decides, so that a visit is
 * not multiplied as it would be by a join. The column goes into the SQL as text and must be a
 * fixed expression.
 */
const ofFirst = (column: string) =>
  `(SELECT ${column} FROM cAccount WHERE cAccount.cAccountId = call.cAccountId ORDER BY cContactId LIMIT 1)`

/** What a period's visits of chosen people brought. */
const calls = `WITH call AS (
  SELECT serverId, kind, content, CAST(content ->> 'cAccountId' AS INTEGER) AS cAccountId,
  CAST(content ->> 'cActivityTypeId' AS INTEGER) AS type,
    replace(substr(coalesce(content ->> 'fileDate', content ->> 'startDateTime', content ->> 'insertDateTime'), 1, 16),
    'T', ' ') AS dt
  FROM received JOIN officeUser USING (userId)
  WHERE kind IN ('newFile', 'newActivityResult', 'syncAccountStartTime') AND (kind <> 'newFile' OR ${isPhoto})
  AND dt >= ?1 AND dt < ?2
    AND cContactId IN (SELECT value FROM json_each(?3)) AND ?4 IN (0, CAST(content ->> 'cAccountId' AS INTEGER)))`

/**
 * A visit of which only the start arrived still puts its account on the list, with zeros in the
 * counts.
 */
const accounts = `${calls}
  SELECT cAccountId AS Id, ${ofFirst('name')} AS n, ${ofFirst("address || ', ' || city")} AS ad,
  ${count(SURVEYS)} AS srv,
    count(*) FILTER (WHERE kind = 'newFile') AS pic, ${count(RACKS)} AS auth, ${count(COMMITMENTS)} AS crs
  FROM call GROUP BY cAccountId ORDER BY n`
const photos = `${calls}
  SELECT serverId AS Id, coalesce(nullif(content ->> 'title', ''), content ->> 'nameFile') AS n, '' AS ln, dt,
  content ->> 'nameFile' AS vd
  FROM call WHERE kind = 'newFile' ORDER BY dt`
/**
 * The inner join drops a record whose activity is not in cActivity.
 */
const results = (list: number) => `${calls}
  SELECT serverId AS Id, name AS n, dt, json_array_length(content, '$.lines') AS ct
  FROM call JOIN cActivity ON cActivityId = CAST(content ->> 'cActivityId' AS INTEGER)
  WHERE type IN (${typesOf[list].join()}) ORDER BY dt`
/**
 * The limits on period, people and account hold here too, so the number of a record outside them
 * yields no lines. Left joins keep a line whose question or product is not found. A line with
 * product 0 takes the product of its question, and without a product name the question's details
 * stand in.
 */
const lines = `${calls}
  SELECT line.key AS Id, coalesce(cItem.name, details) AS n, line.value ->> 'resultValueDisplay' AS ln,
  line.value ->> 'resultValueDisplay' AS vd,
    CAST(line.value ->> 'resultValue' AS INTEGER) AS v,
    iif(CAST(line.value ->> 'miscValue' AS INTEGER) > 0, 'Yes', 'No') AS mvd,
    (SELECT substr(dateVal, 1, 10) FROM cActivityDetailMisc AS misc
    WHERE misc.cActivityDetailId = cActivityDetail.cActivityDetailId) AS dt
  FROM call JOIN json_each(content, '$.lines') AS line
    LEFT JOIN cActivityDetail ON cActivityDetailId = CAST(line.value ->> 'cActivityDetailId' AS INTEGER)
    LEFT
    JOIN cItem ON cItem.cItemId = coalesce(nullif(CAST(line.value ->> 'cItemId' AS INTEGER), 0),
    cActivityDetail.cItemId)
  WHERE kind = 'newActivityResult' AND serverId = ?5 ORDER BY line.key`

/** The accounts that were visited, what was recorded at one of them, or the lines of such a record. */
export function receivedCalls(db: Database, user: User, [type, start, end, rep, account, detail]: string[]): Row[] {
  const [list, record] = [Number(type), Number(detail)]
  // The order must match ?1 to ?4 in calls. Account 0 stands for all accounts.
  const period = [start, end, allowed(db, user, rep), Number(account)]
  // A record's number wins over the type, which is not even checked then.
  if (record) return db.all(lines, [...period, record]) as Row[]
  // Without this check, results would fail on a list that typesOf does not have. A type of 0
  // passes and leads to the accounts.
  if (list && list !== PHOTOS && !typesOf[list]) throw new BadRequest('Unknown list')
  return db.all(list === PHOTOS ? photos : list ? results(list) : accounts, period) as Row[]
}
