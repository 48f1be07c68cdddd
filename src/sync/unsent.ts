import { database } from '../framework/dataAccess'
import { joinSql, raw, sql } from '../framework/sql'
import { kinds } from './uploads/kinds'

/** What the device has recorded and the office doesn't know yet: all that a wipe would lose. */
export async function countUnsent(): Promise<number> {
  const counts = Object.values(kinds).map(({ table, pending, unfinished = 'false' }) =>
    raw(`(SELECT count(*) FROM ${table} WHERE (${pending}) OR (${unfinished}))`))
  const { rows } = await database.getData(sql`SELECT ${joinSql(counts, ' + ')}`)
  return Number(rows[0][0])
}
