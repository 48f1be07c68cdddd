import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { startOffice } from '../../backoffice/server'
import { config } from '../config'
import '../database/generalDataMappings'
import { iZOR } from '../database/iZOR'
import { GetSetting, SaveSetting } from '../database/settings'
import { database } from '../framework/dataAccess'
import './engine'
import { useDevice } from './fakeOffice'

let folder: string
let office: Awaited<ReturnType<typeof startOffice>>

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'office-'))
  office = await startOffice({ port: 0, company: 'sample', dataFile: join(folder, 'office.db'), appFolder: folder })
  config.centralService = `${office.url}/zorws/`
})
afterAll(async () => {
  await office.stop()
  await rm(folder, { recursive: true })
})

const areas = [
  'Customers', 'Notes', 'cCustomField', 'RefTables', 'Routes', 'cTaxRate', 'SyncOpenInvoices', 'CustomerTemplate', 'Products', 'CustomerPrice',
  'ItemVendor', 'cItemMisc', 'GetUserConfig',
]

async function synchronise(): Promise<string[]> {
  const errors: string[] = []
  areas.forEach((key) => iZOR.QueueSync(key))
  await iZOR.StartSync(({ kind, text }) => kind === 'error' && errors.push(text))
  return errors
}

it('understands every set of the back office, and fetches only changes the second time', async () => {
  await useDevice()
  const { cAccountId, username, password } = config.sampleAccount
  await SaveSetting('cAccountId', cAccountId)
  await iZOR.GetConfig()
  await iZOR.Login(username, password)
  expect(await synchronise()).toEqual([])
  const filled = ['cAccount', 'cCustomFieldValue', 'cCustomFieldOptionValueXref', 'cStatus', 'cWarehouse', 'cRouteXref', 'cTaxRateAccountXref', 'cCustomerGroupAccountXref']
  for (const table of filled) expect((await database.getData(`SELECT count(*) > 0 FROM ${table}`)).rows, table).toEqual([[1]])
  const date = GetSetting('lastCustSync')

  await database.setData('DELETE FROM cAccount')
  expect(await synchronise()).toEqual([])
  expect((await database.getData('SELECT count(*) FROM cAccount')).rows).toEqual([[0]])
  expect(GetSetting('lastCustSync') > date).toBe(true)
})
