import type { Database } from 'node-sqlite3-wasm'
import { quoted } from './resultSets'

/** Adds a row, each value under its column's name. `REPLACE` lets it take the place of the one with the same key. */
export function insertRow(
  db: Database,
  table: string,
  values: Record<string, string | number | Uint8Array | null>,
  way: 'INSERT' | 'REPLACE' = 'INSERT',
): void {
  const names = Object.keys(values)
  db.run(`${way} INTO ${table} (${names.map(quoted).join(', ')}) VALUES (${names.map(() => '?').join(', ')})`,
    Object.values(values))
}
