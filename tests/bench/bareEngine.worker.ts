/*
 * Measures SQLite in a worker without the app's own layers. Each message opens the database,
 * stores rows or runs a query, and is answered with the milliseconds it took. The engine and the
 * database are kept between messages, so "open" has to come first and be answered before the
 * others are sent.
 */
import sqlite3InitModule, { type Database, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'

/** The engine alone: no app around it, its C functions called directly. */
export type BareRequest =
  | { open: string; create: string }
  | { store: { sql: string; rows: (string | number | null)[][] } }
  | { query: string }

let sqlite: Sqlite3Static
let db: Database

async function open(name: string, create: string): Promise<void> {
  sqlite = await sqlite3InitModule()
  const pool = await sqlite.installOpfsSAHPoolVfs({ name, directory: `/${name}` })
  db = new pool.OpfsSAHPoolDb(`/${name}.db`)
  // The page size has to be set before the first table is created. The negative cache size counts
  // in KiB, which makes 32 MiB.
  db.exec(`PRAGMA page_size = 16384; PRAGMA cache_size = -32768; PRAGMA temp_store = MEMORY;
    PRAGMA locking_mode = EXCLUSIVE; ${create}`)
}

function store(sql: string, rows: (string | number | null)[][]): void {
  const c = sqlite.wasm.exports as unknown as Record<string, (...args: number[]) => number>
  const encoder = new TextEncoder()
  const scratch = Number(sqlite.wasm.alloc(1 << 20))
  db.exec('BEGIN')
  const prepared = db.prepare(sql)
  const statement = Number(prepared.pointer)
  for (const row of rows) {
    // Every row writes its texts from the start of the same memory again. The final 0 in the bind
    // call tells SQLite not to copy a text, so the bytes must stay untouched until the step: free
    // moves on by what was written, and the next row begins after the reset.
    let free = scratch
    row.forEach((value, index) => {
      if (typeof value === 'string') {
        // UTF-8 needs at most three bytes for each unit of a JavaScript string.
        const { written } = encoder.encodeInto(value, sqlite.wasm.heap8u().subarray(free, free + value.length * 3))
        c.sqlite3_bind_text(statement, index + 1, free, written, 0)
        free += written
      } else if (typeof value === 'number') c.sqlite3_bind_double(statement, index + 1, value)
      else c.sqlite3_bind_null(statement, index + 1)
    })
    c.sqlite3_step(statement)
    c.sqlite3_reset(statement)
  }
  prepared.finalize()
  db.exec('COMMIT')
}

addEventListener('message', async ({ data }: MessageEvent<BareRequest>) => {
  const start = performance.now()
  if ('open' in data) await open(data.open, data.create)
  else if ('store' in data) store(data.store.sql, data.store.rows)
  else db.exec(data.query, { returnValue: 'resultRows' })
  postMessage(performance.now() - start)
})
