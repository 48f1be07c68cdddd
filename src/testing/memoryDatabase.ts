import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { insert } from '../database/rows'
import type { TableName } from '../database/schema'
import { DBScript, database } from '../framework/dataAccess'
import { Engine } from '../framework/engine'
import type { SqlValue } from '../framework/sql'

/** The database's own commands, which every room may ask for. */
import.meta.glob('../database/*Data.ts', { eager: true })

/** A fresh database in memory, with the engine of the app: what tests and benchmarks run on. */
export async function useMemoryDatabase(): Promise<Engine> {
  const sqlite = await sqlite3InitModule()
  const engine = new Engine(sqlite, new sqlite.oo1.DB(':memory:'))
  database.reopen(async () => async (job) => engine.run(job))
  return engine
}

/** Stores a test's own rows; columns left out stay empty. */
export async function addRows(table: string, rows: Record<string, SqlValue>[]): Promise<void> {
  await new DBScript().addStatements(rows.map((row) => insert(table as TableName, row))).executeSetDataScript()
}
