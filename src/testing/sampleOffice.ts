import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sqlite from 'node-sqlite3-wasm'
import { afterAll, beforeAll, beforeEach } from 'vitest'
import { companies, type CompanyName, type Settings } from '../../backoffice/companies'
import { startOffice } from '../../backoffice/server'
import { config } from '../config'
import { iZOR } from '../database/iZOR'
import { SaveSetting } from '../database/settings'
import '../sync/syncMembers'
import { useDevice } from './office'
import { queueUploads } from '../sync/uploads'

/**
 * The real back office for the tests of a file; each starts with a new device whose user is logged in. The company is
 * one of `backoffice/companies.ts`, and may have further settings: `(1, 'van', { ShowProfit: 'true' })`.
 */
export function useSampleOffice(edition?: number, company?: CompanyName, settings?: Settings) {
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

  const logIn = async (): Promise<unknown> => iZOR.Login(config.sampleAccount.username, config.sampleAccount.password)
  let played: [company: CompanyName, further: Settings]
  async function startDevice(edition?: number, company: CompanyName = 'usual', further: Settings = {}): Promise<void> {
    played = [company, { ...further }]
    office.changeSettings(...played)
    await useDevice(undefined, edition)
    await SaveSetting('cAccountId', companies[company].cAccountId)
    await iZOR.GetConfig()
    await logIn()
  }
  beforeEach(() => startDevice(edition, company, settings))

  return {
    /** For a test that wants a device of another edition or company than the others. */
    startDevice,
    /** The office has other settings for the company now; the device hears of them with its next login. */
    changeSettings(changed: Settings): void {
      Object.assign(played[1], changed)
      office.changeSettings(...played)
    },
    logIn,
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
