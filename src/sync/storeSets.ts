import { DBScript } from '../framework/dataAccess'
import { columnDefinitions } from '../database/schema'
import type { SqlValue } from '../framework/sql'
import type { ResultSet, Row } from './protocol'
import { storedSets, updatedSets, type StoredSet } from './resultSets'

const bindable = (value: unknown): SqlValue => (value === undefined ? null : typeof value === 'boolean' ? Number(value) : (value as SqlValue))

/** The statement and the values of each row, in the order of its columns. */
function toRows({ columns }: StoredSet, rows: Row[]): SqlValue[][] {
  const sources = Object.values(columns)
  return rows.map((row) => sources.map((source) => bindable(typeof source === 'string' ? row[source] : source(row))))
}

/** Which of the values a row can't do without: one such row must not keep the others out. */
function neededValues({ table, columns }: StoredSet): number[] {
  const needed = new Set(columnDefinitions(table).filter(({ type }) => type.includes('NOT NULL')).map(({ name }) => name))
  return Object.keys(columns).flatMap((name, index) => (needed.has(name) ? [index] : []))
}

export interface StoredCount {
  stored: number
  refused: number
}

/** Rows that came again in a refresh run; the others go with the last page. */
const REFRESHED = 'refreshed'
const forgetRefreshed = `DELETE FROM ${REFRESHED} WHERE name = ?`

/**
 * Adds a result set to the script of its page. In a refresh run the rows that are no longer sent leave with the last
 * page: until then the user keeps the old ones.
 */
function addStored(script: DBScript, name: string, set: ResultSet, isRefresh: boolean): StoredCount {
  const target = storedSets[name]
  const names = Object.keys(target.columns)
  const needed = neededValues(target)
  const rows = toRows(target, target.select?.(set.Result) ?? set.Result)
  const accepted = needed.length ? rows.filter((row) => needed.every((index) => row[index] !== null)) : rows
  script.addRows(`INSERT OR REPLACE INTO ${target.table} (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`, accepted)
  if (isRefresh && target.replacedOnRefresh) {
    script.addStatement(`CREATE TEMP TABLE IF NOT EXISTS ${REFRESHED} (name TEXT, id INTEGER, PRIMARY KEY (name, id)) WITHOUT ROWID`)
    if ((set.LastPageNumber ?? 1) <= 1) script.addStatement(forgetRefreshed, [name])
    script.addRows(`INSERT OR REPLACE INTO ${REFRESHED} VALUES (?, ?)`, accepted.map(([id]) => [name, id]))
    if (!set.RemainingRecords) {
      script.addStatement(`DELETE FROM ${target.table} WHERE ${names[0]} > 0 AND ${names[0]} NOT IN (SELECT id FROM ${REFRESHED} WHERE name = ?)`, [name])
      script.addStatement(forgetRefreshed, [name])
    }
  }
  return { stored: accepted.length, refused: rows.length - accepted.length }
}

/** Stores a reply's set in one transaction; a set that nobody knows is left alone. */
export async function storeSet(set: ResultSet, isRefresh: boolean): Promise<StoredCount> {
  const script = new DBScript()
  let count = { stored: set.Result.length, refused: 0 }
  if (Object.hasOwn(storedSets, set.table)) count = addStored(script, set.table, set, isRefresh)
  else if (Object.hasOwn(updatedSets, set.table)) {
    const { update, values } = updatedSets[set.table]
    script.addRows(update, set.Result.map((row) => values(row).map(bindable)))
  } else return { stored: 0, refused: 0 }
  await script.executeSetDataScript()
  return count
}

export const logTextOf = (table: string): string[] | undefined => (storedSets[table] ?? updatedSets[table])?.log
