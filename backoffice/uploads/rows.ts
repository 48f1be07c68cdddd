import type { Database } from 'node-sqlite3-wasm'
import { insertRow } from '../insertRow'
import { partOfCustomer, quoted, resultSets } from '../resultSets'

export type Value = string | number
export type Values = Record<string, Value>

const sets = new Map(Object.values(resultSets).map((set) => [set.table, set]))
const columns = new Map([...sets].map(([table, set]) => [table, Object.values(set.columns)]))

export const columnsOf = (table: string) => columns.get(table)!

/** False for a row that a customer's own user never gets to see. One that isn't there is nobody's. */
export const isOpenTo = (db: Database, cAccountId: number, table: string, id: Value): boolean =>
  !db.get(`SELECT 1 FROM ${table} WHERE ${columnsOf(table)[0]} = ?
    AND (${partOfCustomer(sets.get(table)!, cAccountId)}) IS NOT TRUE`, [id])

/** Changes a row that the downloads carry, or adds it; what isn't named stays as it is. */
export function saveRow(db: Database, table: string, id: number, values: Values, onlyExisting = false) {
  const [key, ...others] = columnsOf(table)
  const named = others.filter((name) => Object.hasOwn(values, name))
  const changed = Date.now()
  const update = `UPDATE ${table} SET ${[...named.map(quoted), 'changed'].map((name) => `${name} = ?`).join(', ')}
    WHERE ${key} = ?`
  if (db.run(update, [...named.map((name) => values[name]), changed, id]).changes || onlyExisting) return
  insertRow(db, table, { [key]: id, ...Object.fromEntries(others.map((name) => [name, values[name] ?? ''])), changed })
}

const FIRST = 1000

/** An id that no record of a kind has, nor ever had, in any of the tables that share their numbers. */
export function nextId(db: Database, kind: string, tables: string[]) {
  const used = tables.map((table) => `SELECT max(${columnsOf(table)[0]}) AS id FROM ${table}`)
  const highest = db.get(`SELECT max(id) AS id
    FROM (${['SELECT max(serverId) AS id FROM received WHERE kind = ?', ...used].join(' UNION ALL ')})`, [kind])
  return Math.max(FIRST, Number(highest?.id)) + 1
}
