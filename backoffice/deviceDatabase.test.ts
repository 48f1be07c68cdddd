/*
 * Tries the download of a recovery database against a real office. One office, started on a
 * temporary folder, serves all the tests, and the folder goes once it has stopped. The first test
 * opens the unpacked file as SQLite, the others expect a 404.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sqlite from 'node-sqlite3-wasm'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { unzip } from '../src/device/zip'
import { startOffice } from './server'

const folder = mkdtempSync(join(tmpdir(), 'office-'))
let office: Awaited<ReturnType<typeof startOffice>>
beforeAll(async () => {
  const dataFile = join(folder, 'office.sqlite')
  // Port 0 lets the system choose a free one, so the address is read from office.url.
  office = await startOffice({ port: 0, company: 'sample', dataFile, appFolder: folder })
})
afterAll(async () => {
  await office.stop()
  rmSync(folder, { recursive: true })
})

const ask = (query: string) => fetch(`${office.url}/zorws/downloadfile.aspx?${query}`)

it('hands out an employee\'s database, as their device would hold it', async () => {
  const content = await unzip(await (await ask('type=dbfile&filename=ZORRovo_demo.zip')).blob())
  const file = join(folder, 'device.sqlite')
  writeFileSync(file, Buffer.from(await content.arrayBuffer()))
  const db = new sqlite.Database(file)
  const user = db.all("SELECT parameter FROM cConfig WHERE name IN ('username', 'cAccountId') ORDER BY name")
  // Sorted by name, cAccountId comes before username.
  expect(user).toEqual([{ parameter: '4711' }, { parameter: 'demo' }])
  expect(db.get(`SELECT count(*) > 100 AS many, count(DISTINCT cAccountId) = count(*) AS once, max(syncFlag) AS unsent
    FROM cAccount`)).toEqual({ many: 1, once: 1, unsent: 0 })
  // Counting a column leaves out NULL, so the two counts agree only if the key was filled from the
  // office's column, whatever its name there.
  const keys = db.get('SELECT count(*) > 0 AS some, count(cWarehouseId) = count(*) AS haveKeys FROM cWarehouse')
  expect(keys).toEqual({ some: 1, haveKeys: 1 })
  db.close()
})

it.each([
  'type=dbfile&filename=ZORRovo_nobody', 'type=dbfile&filename=ZORRovo_customer',
  'type=dbfile&filename=../office.sqlite', 'filename=ZORRovo_demo',
])(
  'has no file for %s', async (query) => expect((await ask(query)).status).toBe(404),
)
