import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sqlite from 'node-sqlite3-wasm'
import { afterAll, beforeAll, beforeEach } from 'vitest'
import { startOffice } from '../../backoffice/server'
import { config } from '../config'
import { iZOR } from '../database/iZOR'
import { SaveSetting } from '../database/settings'
import '../sync/syncMembers'
import { useDevice } from './office'
import { queueUploads } from '../sync/uploads'

/** The real back office for the tests of a file; each starts with a new device whose user is logged in. */
export function useSampleOffice(edition?: number) {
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

  async function startDevice(edition?: number): Promise<void> {
    const { cAccountId, username, password } = config.sampleAccount
    await useDevice(undefined, edition)
    await SaveSetting('cAccountId', cAccountId)
    await iZOR.GetConfig()
    await iZOR.Login(username, password)
  }
  beforeEach(() => startDevice(edition))

  return {
    /** For a test that wants a device of another edition than the others. */
    startDevice,
    /** What a run says in red: one that uploads everything, or one of these downloads. */
    async run(...downloads: string[]): Promise<string[]> {
      const errors: string[] = []
      if (!downloads.length) await queueUploads()
      for (const key of downloads) iZOR.QueueSync(key)
      await iZOR.StartSync(({ kind, text }) => kind === 'error' && errors.push(text))
      return errors
    },
    /** Switches a failure on, or all off with "none". */
    fail: (kind: string, request = 'all', record = '') =>
      fetch(`${office.url}/office/fault`, { method: 'POST', body: `kind=${kind}&request=${request}&record=${record}` }),
    /** What the office has stored. */
    stored(query: string): unknown[][] {
      const db = new sqlite.Database(dataFile)
      const rows = db.all(query).map((row) => Object.values(row))
      db.close()
      return rows
    },
  }
}
