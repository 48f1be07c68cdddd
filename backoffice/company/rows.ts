import type { Database } from 'node-sqlite3-wasm'
import { quoted, resultSets } from '../resultSets'

export type Value = string | number
export type Account = Record<string, Value>
/** Rows by table: each a list of values in the order of the table's columns, or only the columns that have one. */
export type Rows = Record<string, (Value[] | Record<string, Value>)[]>

/** Devices take accounts up to 1001 for placeholders, which have no prices of their own. */
export const FIRST_VENDOR = 1601

const DAY = 86_400_000

/** The same numbers at every start, so that everybody's sample company is the same one. */
export function seeded(seed: number) {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296
  }
}

/** The working day that lies so many days back, or ahead when negative. */
export function workday(daysAgo: number) {
  const date = new Date(Date.now() - Math.round(daysAgo) * DAY)
  const weekend = { 6: 1, 0: 2 }[date.getUTCDay()] ?? 0
  return new Date(date.getTime() - weekend * DAY).toISOString().slice(0, 10)
}

/** A day that may be any day of the week. */
export const day = (daysAgo: number) => new Date(Date.now() - daysAgo * DAY).toISOString().slice(0, 10)

/** Rows numbered from 1 in the table's key. */
export const numbered = (rows: Value[][]) => rows.map((row, index) => [index + 1, ...row])

/** What the fillers draw from: the same numbers for each at every start, whatever the others take. */
export function dice(seed: number) {
  const random = seeded(seed)
  const choose = (from: number, count: number) => from + Math.floor(random() * count)
  return {
    random,
    choose,
    pick: <T>(list: readonly T[]) => list[choose(0, list.length)],
    some: <T>(list: readonly T[], share: number) => list.filter(() => random() < share),
  }
}

export function addRows(db: Database, table: string, rows: Rows[string]) {
  const { columns } = Object.values(resultSets).find((set) => set.table === table)!
  const names = [...Object.values(columns), 'changed']
  const insert = db.prepare(`INSERT INTO ${table} (${names.map(quoted).join(', ')})
    VALUES (${names.map(() => '?').join(', ')})`)
  const changed = Date.now()
  try {
    for (const row of rows) {
      const values = Array.isArray(row) ? row : Object.values(columns).map((name) => row[name] ?? '')
      // The engine would complain of "changed", whichever column was forgotten.
      if (values.length !== names.length - 1) throw new Error(`${table} has other columns than this row: ${values}`)
      insert.run([...values, changed])
    }
  } finally {
    insert.finalize()
  }
}
