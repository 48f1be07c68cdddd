import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { DBScript, database } from '../framework/dataAccess'
import { Engine } from '../framework/engine'
import { joinSql, raw, sql, type SqlValue } from '../framework/sql'

/** A fresh database in memory, with the engine of the app: what tests and benchmarks run on. */
export async function useMemoryDatabase(): Promise<Engine> {
  const sqlite = await sqlite3InitModule()
  const engine = new Engine(sqlite, new sqlite.oo1.DB(':memory:'))
  database.reopen(async () => async (job) => engine.run(job))
  return engine
}

/** Stores a test's own rows; columns left out stay empty. */
export async function addRows(table: string, rows: Record<string, SqlValue>[]): Promise<void> {
  const script = new DBScript()
  for (const row of rows) {
    const values = Object.values(row).map((value) => sql`${value}`)
    script.addStatement(sql`INSERT INTO ${raw(table)} (${raw(Object.keys(row).join(', '))})
      VALUES (${joinSql(values)})`)
  }
  await script.executeSetDataScript()
}
