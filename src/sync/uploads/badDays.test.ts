import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sqlite from 'node-sqlite3-wasm'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { startOffice } from '../../../backoffice/server'
import { config } from '../../config'
import '../../database/generalDataMappings'
import { iZOR } from '../../database/iZOR'
import { SaveSetting } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { addRows } from '../../framework/memoryDatabase'
import type { SqlValue } from '../../framework/sql'
import '../engine'
import { useDevice } from '../fakeOffice'
import { takeLoginRefusal } from '../syncQueue'
import { queueUploads } from './index'

vi.mock('../../device/files', () => ({ readFile: async (path: string) => new Blob([path]) }))

const folder = mkdtempSync(join(tmpdir(), 'office-'))
const dataFile = join(folder, 'office.sqlite')
let office: Awaited<ReturnType<typeof startOffice>>
beforeAll(async () => {
  office = await startOffice({ port: 0, company: 'sample', dataFile, appFolder: folder })
  config.centralService = `${office.url}/zorws/`
})
afterAll(async () => {
  await office.stop()
  rmSync(folder, { recursive: true })
})

const { cAccountId, username, password } = config.sampleAccount
beforeEach(async () => {
  await useDevice()
  await SaveSetting('cAccountId', cAccountId)
  await iZOR.GetConfig()
  await iZOR.Login(username, password)
})

async function run(...downloads: string[]): Promise<string[]> {
  const errors: string[] = []
  if (!downloads.length) await queueUploads()
  for (const key of downloads) iZOR.QueueSync(key)
  await iZOR.StartSync(({ kind, text }) => kind === 'error' && errors.push(text))
  return errors
}

const select = async (query: string): Promise<SqlValue[][]> => (await database.getData(query)).rows
const fail = (kind: string, request = 'all', record = '') =>
  fetch(`${office.url}/office/fault`, { method: 'POST', body: `kind=${kind}&request=${request}&record=${record}` })

let minute = 0
/** Notes of one moment, which tells them from those of other tests. */
async function writeNotes(count: number): Promise<string> {
  const noteDate = `2026-12-22T09:${String(minute++).padStart(2, '0')}:00+01:00`
  await addRows('cNote', Array.from({ length: count }, (_, index) => ({
    cNoteId: -1 - index, cNoteGroupId: 1, cAccountId: 100377, note: `Note ${index}`, cNoteTypeId: 2, noteDate, SyncFlag: 1,
  })))
  return noteDate
}

/** How many the office has of them, by its own ids. */
function received(noteDate: string): number {
  const db = new sqlite.Database(dataFile)
  const row = db.get('SELECT count(*) AS number FROM cNote WHERE noteDate = ?', [noteDate])
  db.close()
  return Number(row?.number)
}

it('the answer is lost after the office has stored everything, and a download brings the copies first', async () => {
  const noteDate = await writeNotes(3)
  await fail('dropped')
  expect(await run()).toHaveLength(3)
  await fail('none')
  expect(await run('Notes')).toEqual([])
  expect(await run()).toEqual([])
  expect(await select(`SELECT count(*), min(cNoteId) > 0, max(SyncFlag) FROM cNote WHERE noteDate = '${noteDate}'`)).toEqual([[3, 1, 0]])
  expect(received(noteDate)).toBe(3)
})

it('one refused record among fifty', async () => {
  const noteDate = await writeNotes(50)
  await fail('refusedRecord', 'syncNote', '-20')
  expect(await run()).toEqual(['Status: Error: -1'])
  expect(await select('SELECT cNoteId FROM cNote WHERE SyncFlag = 1')).toEqual([[-20]])
  await fail('none')
  expect(await run()).toEqual([])
  expect(received(noteDate)).toBe(50)
})

it('the device dies in the middle of the renumbering', async () => {
  await addRows('cRoute', [{ cRouteId: -1, name: 'Half-way', sortId: 1, active: 1, SyncFlag: 1 }])
  await addRows('cRouteXref', [{ cRouteXrefId: -1, cRouteId: -1, cAccountId: 100377, sortId: 1, active: 1, SyncFlag: 1 }])
  await database.setData("CREATE TRIGGER death BEFORE UPDATE ON cRouteXref BEGIN SELECT RAISE(ABORT, 'no power'); END")
  expect(await run()).toHaveLength(1)
  expect(await select('SELECT cRouteId FROM cRoute UNION ALL SELECT cRouteId FROM cRouteXref')).toEqual([[-1], [-1]])
  await database.setData('DROP TRIGGER death')
  expect(await run()).toEqual([])
  const [[cRouteId]] = await select('SELECT cRouteId FROM cRoute')
  expect(await select('SELECT cRouteId, SyncFlag FROM cRouteXref')).toEqual([[cRouteId, 0]])
  await run('Routes')
  expect(await select("SELECT count(*) FROM cRoute WHERE name = 'Half-way'")).toEqual([[1]])
})

it('a photo breaks off half-way', async () => {
  await addRows('cFile', [{ cFileId: -9, cFileTypeId: 3, cAccountId: 100377, nameFile: 'half.jpg', fileDate: '2026-12-22', active: 1, SyncFlag: 1 }])
  await fail('error', 'uploadFile')
  expect(await run()).toHaveLength(1)
  expect(await select('SELECT cFileId, SyncFlag FROM cFile')).toEqual([[-9, 1]])
  await fail('none')
  expect(await run()).toEqual([])
  expect(await select('SELECT cFileId > 0, SyncFlag FROM cFile')).toEqual([[1, 0]])
})

it('the login expires with forty records waiting', async () => {
  const noteDate = await writeNotes(40)
  await iZOR.ChangePassword(username, password, 'changed')
  expect(await run()).toHaveLength(1)
  expect(takeLoginRefusal()).toBe(true)
  expect(received(noteDate)).toBe(0)
  await iZOR.Login(username, 'changed')
  expect(await run()).toEqual([])
  expect(received(noteDate)).toBe(40)
  await iZOR.ChangePassword(username, 'changed', password)
})
