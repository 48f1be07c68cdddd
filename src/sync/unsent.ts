import { database } from '../framework/dataAccess'
import { loadPart } from '../framework/parts'
import { joinSql, raw, sql } from '../framework/sql'
import { keptSettings } from '../shell/keptWork'

/** What users would lose with a wipe: what the office doesn't know yet, and what is kept of unsaved work. */
export async function countUnsent(): Promise<number> {
  const { kinds } = await loadPart(() => import('./uploads/kinds'))
  const missed = Object.values(kinds).filter(({ isExpendable }) => !isExpendable)
  const counts = missed.map(({ table, pending, unfinished = 'false' }) =>
    raw(`(SELECT count(*) FROM ${table} WHERE (${pending}) OR (${unfinished}))`))
  const { rows } = await database.getData(sql`SELECT ${joinSql(counts, ' + ')}`)
  return Number(rows[0][0]) + keptSettings().length
}
