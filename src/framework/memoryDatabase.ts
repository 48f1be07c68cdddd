import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { database } from './dataAccess'
import { Engine } from './engine'

/** A fresh database in memory, with the engine of the app: what tests and benchmarks run on. */
export async function useMemoryDatabase(): Promise<Engine> {
  const sqlite = await sqlite3InitModule()
  const engine = new Engine(sqlite, new sqlite.oo1.DB(':memory:'))
  database.reopen(async () => async (job) => engine.run(job))
  return engine
}
