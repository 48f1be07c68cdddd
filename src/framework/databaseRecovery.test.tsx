/*
 * Recovers real databases in the browser's own storage, through the worker that the app uses. Each
 * test begins with a new database full of 'old' rows, offers it another file, and then asks which
 * rows are there and how much room they take. `run` and `worker` belong to the database opened
 * last; `restart` replaces both, so queries must go through the current `run`.
 */
import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { cdp } from 'vitest/browser'
import type { EngineLink } from './dataAccess'
import { openStoredDatabase, recoverStoredDatabase } from './storedDatabase'

const names: string[] = []
let run: EngineLink
/** Of the open database: ended, it leaves everything as a closed page does. */
let worker: Worker
const RealWorker = Worker

beforeAll(() => {
  // The only way to get hold of the worker, which is created out of reach of the tests: the latest
  // one made is kept.
  globalThis.Worker = new Proxy(RealWorker, { construct: (made, options: [URL]) => (worker = new made(...options)) })
})
afterAll(async () => {
  globalThis.Worker = RealWorker
  // Ends first, because a worker that still holds its files keeps the folder from being removed.
  worker.terminate()
  const folder = await navigator.storage.getDirectory()
  for (const name of names) await folder.removeEntry(name, { recursive: true }).catch(() => {})
})

const tables = ['CREATE TABLE cConfig (name TEXT, parameter TEXT)', 'CREATE TABLE shop (name TEXT)']
const company = "INSERT INTO cConfig VALUES ('cAccountId', '5001')"
/**
 * Each row holds 2004 characters, so a database takes about 4 MB, and two of them, over 8 MB,
 * exceed `LARGEST`.
 */
const ROWS = 2000
/** One of the databases and its journal, but not both databases. */
const LARGEST = 7_000_000

beforeEach(async () => {
  names.push(`recovery-${names.length}-${Date.now()}`)
  run = await openStoredDatabase(names.at(-1)!)
  const rows = Array.from({ length: ROWS }, () => [`old ${'x'.repeat(2000)}`])
  await run({ kind: 'script', statements: [...tables.map((sql) => ({ sql })), { sql: company }, { sql: 'INSERT INTO shop VALUES (?)', rows }] })
})

/** A database file of another page size, as older builds made them. */
async function fileWith(...statements: string[]): Promise<Uint8Array<ArrayBuffer>> {
  const sqlite = await sqlite3InitModule()
  const db = new sqlite.oo1.DB(':memory:')
  // The page size must come before the first table: it is fixed once the database has content.
  db.exec(['PRAGMA page_size = 4096', ...statements].join(';'))
  const content = sqlite.capi.sqlite3_js_db_export(db)
  db.close()
  return content as Uint8Array<ArrayBuffer>
}
const newShops = `WITH RECURSIVE n (i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${ROWS}) INSERT INTO shop SELECT 'new ' || hex(zeroblob(1000)) FROM n`
const recovered = () => fileWith(...tables, company, newShops)

const query = async (sql: string): Promise<unknown[][] | null> => (await run({ kind: 'query', statement: { sql } })).rows
/**
 * One group means that all rows come from the same database; a mixture would give two.
 */
const shops = () => query('SELECT substr(name, 1, 3), count(*) FROM shop GROUP BY 1')
const [old, fresh] = [[['old', ROWS]], [['new', ROWS]]]

/** The room that the database takes on the device. */
async function bytes(): Promise<number> {
  let size = 0
  const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle(names.at(-1)!)
  // The pool stores its files here under names of its own, so only their sizes tell whether a
  // second database is left.
  for await (const file of (await folder.getDirectoryHandle('.opaque')).values()) size += (await (file as FileSystemFileHandle).getFile()).size
  return size
}

async function restart(): Promise<void> {
  worker.terminate()
  run = await openStoredDatabase(names.at(-1)!)
}

it('replaces the whole database; what the old page still records goes nowhere', async () => {
  await recoverStoredDatabase(new Blob([await recovered()]))
  // `run` still leads to the page from before the recovery. Nobody waits, as an answer may never
  // come. Had the row reached the new file, `shops` would also find ['old', 1].
  void run({ kind: 'change', statement: { sql: "INSERT INTO shop VALUES ('old')" } })
  await restart()
  expect(await shops()).toEqual(fresh)
  expect(await query('PRAGMA integrity_check')).toEqual([['ok']])
  expect(await bytes()).toBeLessThan(LARGEST)
})

// Each file fails for a different reason. The web page is padded to 1024 bytes, twice 512, so its
// size passes and its first bytes give it away. Half a database is 500 whole pages of 4096 with a
// proper beginning, so only opening or checking it can tell. The damage leaves size and beginning
// intact. The last two lack the `cConfig` table and the `cAccountId` row.
it.each<[string, () => Promise<BlobPart>]>([
  ['a page of a web site', async () => '<html>Not found</html>'.padEnd(1024)],
  ['half a database', async () => (await recovered()).slice(0, 2_048_000)],
  ['a database with a damaged page', async () => (await recovered()).fill(7, 1_000_000, 1_100_000)],
  ['another app\'s database', () => fileWith('CREATE TABLE song (title TEXT)')],
  ['a database without a company', () => fileWith(...tables)],
])('%s changes nothing, and the app goes on', async (_, content) => {
  await expect(recoverStoredDatabase(new Blob([await content()]))).rejects.toMatchObject({ reason: 'statement' })
  expect(await shops()).toEqual(old)
  await run({ kind: 'change', statement: { sql: "INSERT INTO shop VALUES ('Adler')" } })
  expect(await query("SELECT count(*) FROM shop WHERE name = 'Adler'")).toEqual([[1]])
})

it('says that the device is full, and keeps what was there', async () => {
  const content = new Blob([await recovered()])
  const { origin } = location
  const { usage = 0 } = await navigator.storage.estimate()
  // Leaves 1 MB for a file of about 4 MB, so the import runs out of room on the way.
  await cdp().send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + 1_000_000 })
  await expect(recoverStoredDatabase(content)).rejects.toMatchObject({ reason: 'full' })
  expect(await shops()).toEqual(old)
  // Without a `quotaSize` the override ends.
  await cdp().send('Storage.overrideQuotaForOrigin', { origin })
  await restart()
  expect(await shops()).toEqual(old)
})

it('a page that closes in the middle keeps the old database, and leaves no rubbish', async () => {
  // Not awaited: `restart` ends the worker that would have to answer.
  void recoverStoredDatabase(new Blob([await recovered()]))
  await restart()
  expect(await shops()).toEqual(old)
  expect(await bytes()).toBeLessThan(LARGEST)
})
