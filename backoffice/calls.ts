import type { Database } from 'node-sqlite3-wasm'
import { config } from '../src/config'
import { employees, isManager } from './funds'
import { BadRequest, type Keys, type Row } from './protocol'
import { storedPhoto } from './uploads/photos'
import type { User } from './users'

/** What the office can tell of the visits that reached it. */

/** The user, and whose work the user may look at. */
export function peopleUnder(db: Database, user: User): Row[] {
  const people = employees(db).map(({ cContactId, firstName, lastName }) => ({ Id: cContactId, name: `${firstName} ${lastName}`.trim() }))
  return people.filter(({ Id }) => isManager(user) || Id === user.cContactId)
}

/** Those of the wanted people whose work the user may look at, for SQL's json_each. */
function allowed(db: Database, user: User, wanted: string): string {
  const known = [user.cContactId, ...peopleUnder(db, user).map(({ Id }) => Id)]
  return JSON.stringify(wanted.split(',').map(Number).filter((id) => known.includes(id)))
}

/** Taken from one day until before another, both as YYYY-MM-DD. */
export const accountPhotos = (db: Database, user: User, [account, start, end, people = '']: string[]): Row[] =>
  db.all(`
    SELECT serverId AS Id, coalesce(nullif(content ->> 'title', ''), content ->> 'nameFile') AS n,
      content ->> 'nameFile' AS fn, content ->> 'fileDate' AS dt, ? AS cn
    FROM received JOIN officeUser USING (userId)
    WHERE kind = 'newFile' AND content ->> 'active' = '1' AND CAST(content ->> 'cAccountId' AS INTEGER) = ?
      AND content ->> 'fileDate' >= ? AND content ->> 'fileDate' < ? AND cContactId IN (SELECT value FROM json_each(?))
    ORDER BY dt DESC, n`, [config.sampleAccount.cAccountId, Number(account), start, end, allowed(db, user, people)]) as Row[]

export function visitPhoto(db: Database, user: User, keys: Keys) {
  const [account, name] = [Number(keys.get('folder')), keys.get('filename') ?? '']
  const isTheirs = keys.get('container') === config.sampleAccount.cAccountId && [0, account].includes(user.cAccountId)
  const photo = isTheirs && storedPhoto(db, account, name)
  if (!photo) throw new BadRequest('No such photo', 404)
  return photo
}
