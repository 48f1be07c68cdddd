/*
 * Runs `recover` and `liveFile` on a map of file names and bytes, so that a recovery can end at a
 * chosen step and its remains can be examined. `poolOf` plays the browser's file pool over that
 * map. Two pools over the same map are the page that broke off and the next start.
 */
import sqlite3InitModule, { type Database, type SAHPoolUtil, type Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { beforeAll, expect, it } from 'vitest'
import { liveFile, recover } from './databaseRecovery'

let sqlite: Sqlite3Static
beforeAll(async () => void (sqlite = await sqlite3InitModule()))

type Files = Map<string, Uint8Array>

/**
 * The `cAccountId` row is there because `check` refuses a database without it; `shop` tells the
 * old one from the new.
 */
function fileWith(shop: string): Uint8Array<ArrayBuffer> {
  const db = new sqlite.oo1.DB(':memory:')
  db.exec(`CREATE TABLE cConfig (name, parameter); INSERT INTO cConfig VALUES ('cAccountId', '5001'); CREATE TABLE shop AS SELECT '${shop}' AS name`)
  const content = sqlite.capi.sqlite3_js_db_export(db) as Uint8Array<ArrayBuffer>
  db.close()
  return content
}

/**
 * Works on a copy in the engine's memory, freed on close, so the bytes in the map stay as they
 * are.
 */
function open(content: Uint8Array): Database {
  const { wasm, capi, oo1 } = sqlite
  const db = new oo1.DB(':memory:')
  const size = content.byteLength
  capi.sqlite3_deserialize(db.pointer!, 'main', wasm.allocFromTypedArray(content), size, size, capi.SQLITE_DESERIALIZE_FREEONCLOSE)
  return db
}

/** The browser's files, for a page that ends after some steps: nothing that it still does happens. */
function poolOf(files: Files, steps = Infinity): SAHPoolUtil {
  const step = (): void => {
    // The count stays below zero, so after the first failure the clean-up in `recover` fails too.
    if (--steps < 0) throw new Error('The page is gone')
  }
  return {
    getFileNames: () => [...files.keys()],
    async importDb(name: string, next: () => Promise<Uint8Array | undefined>) {
      const parts: Uint8Array[] = []
      for (let part = await next(); part; part = await next()) parts.push((step(), part))
      step()
      files.set(name, new Uint8Array(await new Blob(parts as BlobPart[]).arrayBuffer()))
    },
    unlink: (name: string) => (step(), files.delete(name)),
    // No arrow function, because `recover` calls it with `new`.
    OpfsSAHPoolDb: function (name: string) {
      step()
      return open(files.get(name)!)
    },
  } as unknown as SAHPoolUtil
}

it('broken off after any step, leaves the whole old database or the whole new one, and the next start clears the rest', async () => {
  const [old, recovered] = [fileWith('old'), fileWith('new')]
  const found: unknown[] = []
  // If the content arrives in one part, a recovery takes four steps: take the part, store the
  // file, open it, delete the old one. Limits 0 to 3 then find 'old', and 4 finds 'new'.
  for (let steps = 0; !found.includes('new'); steps += 1) {
    const files: Files = new Map([['/rovo.db', old], ['/rovo.db-journal', new Uint8Array()]])
    await recover(poolOf(files, steps), 'rovo', open(old), new Blob([recovered])).catch(() => {})
    const live = liveFile(poolOf(files), 'rovo')
    expect([...files.keys()].filter((name) => name !== `${live}-journal`)).toEqual([live])
    const db = open(files.get(live)!)
    found.push(db.selectValue('SELECT name FROM shop'))
    db.close()
  }
  expect(found.length).toBeGreaterThan(4)
  expect(new Set(found.slice(0, -1))).toEqual(new Set(['old']))
})

it('a device can be recovered again and again', async () => {
  const files: Files = new Map([['/rovo.db', fileWith('0')]])
  // Eleven rounds bring the number to two digits: /rovo.9.db is followed by /rovo.10.db.
  for (let time = 1; time <= 11; time += 1) {
    const pool = poolOf(files)
    await recover(pool, 'rovo', open(files.get(liveFile(pool, 'rovo'))!), new Blob([fileWith(String(time))]))
  }
  expect([...files.keys()]).toEqual(['/rovo.11.db'])
})
