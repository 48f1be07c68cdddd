import type { Database, SAHPoolUtil } from '@sqlite.org/sqlite-wasm'
import { DatabaseFailure } from './engine'

const TITLE = 'SQLite format 3\0'

const refuse = (reason: string): never => {
  throw new DatabaseFailure(reason)
}

const fileName = (name: string, number: number): string => `/${name}${number ? `.${number}` : ''}.db`
const numberOf = (file: string): number => Number(/\.(\d+)\.db$/.exec(file)?.[1] ?? 0)

/**
 * The file with the lowest number is the live database. A recovered one lies beside it under the next
 * number, until the old file is deleted: one step that happens or doesn't. Whatever else is there, a
 * recovery that broke off has left behind.
 */
export function liveFile(pool: SAHPoolUtil, name: string): string {
  const files = pool.getFileNames()
  const numbers = files.filter((file) => file.endsWith('.db')).map(numberOf)
  const live = fileName(name, numbers.length ? Math.min(...numbers) : 0)
  // Its journal begins with its name.
  for (const file of files) if (!file.startsWith(live)) pool.unlink(file)
  return live
}

async function bring(pool: SAHPoolUtil, name: string, file: Blob): Promise<void> {
  if ((await file.slice(0, TITLE.length).text()) !== TITLE || file.size % 512) refuse('The file is no database')
  const reader = file.stream().getReader()
  try {
    await pool.importDb(name, async () => (await reader.read()).value)
  } catch (failure) {
    // The browser's files can't say that they may not grow.
    throw new DatabaseFailure(String(failure), 'full')
  }
}

/** Whole, and the database of a user whose company is known: without it the app would begin its set-up. */
function check(incoming: Database): void {
  const problem = incoming.selectValue('PRAGMA integrity_check(1)')
  if (problem !== 'ok') refuse(`The database is damaged: ${String(problem)}`)
  if (!incoming.selectValue("SELECT parameter FROM cConfig WHERE name = 'cAccountId' COLLATE NOCASE")) {
    refuse('The database names no company')
  }
}

/**
 * Puts another database in the place of the live one, which is closed and deleted once the new one has proved sound.
 */
export async function recover(pool: SAHPoolUtil, name: string, live: Database, file: Blob): Promise<void> {
  const old = liveFile(pool, name)
  const incoming = fileName(name, numberOf(old) + 1)
  try {
    await bring(pool, incoming, file)
    const db = new pool.OpfsSAHPoolDb(incoming)
    try {
      check(db)
    } finally {
      db.close()
    }
  } catch (failure) {
    pool.unlink(incoming)
    throw failure
  }
  live.close()
  pool.unlink(old)
}
