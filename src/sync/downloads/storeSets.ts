import { columnDefinitions, columnsOf, type TableName } from '../../database/schema'
import { DBScript } from '../../framework/dataAccess'
import { bindable, type SqlValue } from '../../framework/sql'
import type { ResultSet, Row } from '../protocol'
import { storedSets, updatedSets } from './resultSets'
import { REFRESHED, refreshedKeys, type Replaced, type StoredSet, type UpdatedSet } from './setForm'

/** The values of each row, in the order of its columns. */
function toRows({ columns }: StoredSet, rows: Row[]): SqlValue[][] {
  const sources = Object.values(columns)
  return rows.map((row) => sources.map((source) => bindable(typeof source === 'string' ? row[source] : source(row))))
}

/** Which of the values a row can't do without: one such row must not keep the others out. */
function neededValues({ table, columns }: StoredSet): number[] {
  const needed =
    new Set(columnDefinitions(table).filter(({ type }) => type.includes('NOT NULL')).map(({ name }) => name))
  return Object.keys(columns).flatMap((name, index) => (needed.has(name) ? [index] : []))
}

const isKey = (value: SqlValue): boolean => value !== null && value !== '' && Number.isSafeInteger(Number(value))

const marksUnsent = (table: TableName): boolean => columnsOf(table).some((name) => name.toLowerCase() === 'syncflag')

const isUnsent = 'SyncFlag = 1'

/**
 * Replaces a row whole, but for what the office doesn't know yet. `INSERT OR REPLACE` would take nearly twice as long,
 * also for new rows.
 */
function insertion({ table, columns, keeps = marksUnsent(table) ? isUnsent : [] }: StoredSet): string {
  const names = Object.keys(columns)
  const [rows, own]: [string, readonly string[]] = typeof keeps === 'string' ? [keeps, []] : ['false', keeps]
  const changes = columnsOf(table).map((name) => {
    const received = names.includes(name) ? `excluded.${name}` : 'NULL'
    return `${name} = ${own.includes(name) ? `iif(${isUnsent}, ${name}, ${received})` : received}`
  })
  return `INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})
    ON CONFLICT (${names[0]}) DO UPDATE SET ${changes.join(', ')} WHERE (${rows}) IS NOT TRUE`
}

export interface StoredCount {
  stored: number
  refused: number
  firstAccount?: SqlValue
}

const forgetRefreshed = `DELETE FROM ${REFRESHED} WHERE name = ?`

/** Until the last page is stored the user keeps the old rows, and for good those that wait for their upload. */
function replaceOldRows(
  script: DBScript,
  set: ResultSet,
  { target: { table, columns }, keys, condition }: { target: StoredSet; keys: SqlValue[]; condition: string },
): void {
  const [key] = Object.keys(columns)
  // No temporary table: a database that is opened anew between two pages would have forgotten the first.
  script.addStatement(
    `CREATE TABLE IF NOT EXISTS ${REFRESHED} (name TEXT, id INTEGER, PRIMARY KEY (name, id)) WITHOUT ROWID`,
  )
  if ((set.LastPageNumber ?? 1) <= 1) script.addStatement(forgetRefreshed, [set.table])
  script.addRows(`INSERT OR REPLACE INTO ${REFRESHED} VALUES (?, ?)`, keys.map((id) => [set.table, id]))
  if (Number(set.RemainingRecords) > 0) return
  const isSent = marksUnsent(table) ? ' AND coalesce(SyncFlag, 0) <> 1' : ''
  script.addStatement(`DELETE FROM ${table} WHERE ${key} > 0${isSent} AND (${condition})
    AND ${key} NOT IN (${refreshedKeys(set.table)})`)
  script.addStatement(forgetRefreshed, [set.table])
}

function oldRows({ replacedOnRefresh, replacedByAccount }: StoredSet, replaced: Replaced): string | undefined {
  if (Array.isArray(replaced)) {
    return replacedByAccount && `cAccountId IN (${replaced.join(', ')}) AND ${replacedByAccount}`
  }
  return replaced === 'all' && replacedOnRefresh ? String(replacedOnRefresh) : undefined
}

function addStored(script: DBScript, set: ResultSet, selected: Row[], replaced: Replaced): StoredCount {
  const target = storedSets[set.table]
  const needed = neededValues(target)
  const rows = toRows(target, selected)
  const accepted = rows.filter((row) => isKey(row[0]) && needed.every((index) => row[index] !== null))
  script.addRows(insertion(target), accepted)
  const condition = oldRows(target, replaced)
  if (condition) replaceOldRows(script, set, { target, condition, keys: rows.map(([key]) => key).filter(isKey) })
  target.after?.(script, { set, selected, replaced })
  const account = set.table === 'cAccount'
    ? accepted[0]?.[Object.keys(target.columns).indexOf('cAccountId')]
    : undefined
  return { stored: accepted.length, refused: rows.length - accepted.length, firstAccount: account }
}

/** Stores a reply's set in one transaction; a set that nobody knows is left alone. */
export async function storeSet(set: ResultSet, replaced: Replaced): Promise<StoredCount> {
  const target = Object.hasOwn(storedSets, set.table) ? storedSets[set.table] : undefined
  const selected = await target?.select?.(set, replaced)
  const script = new DBScript()
  let count: StoredCount = { stored: set.Result.length, refused: 0 }
  if (target) count = addStored(script, set, selected ?? set.Result, replaced)
  else if (Object.hasOwn(updatedSets, set.table)) {
    const { update, values } = updatedSets[set.table]
    script.addRows(update, set.Result.map((row) => values.map((name) => bindable(row[name]))))
  } else return { stored: 0, refused: 0 }
  await script.executeSetDataScript()
  return count
}

/** What is known of a set by its name: its line in the log, and the area whose date it moves. */
export const knownSet = (table: string): StoredSet | UpdatedSet | undefined =>
  Object.hasOwn(storedSets, table)
    ? storedSets[table]
    : Object.hasOwn(updatedSets, table) ? updatedSets[table] : undefined
