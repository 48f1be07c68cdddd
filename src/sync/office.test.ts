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
import { storedSets } from './resultSets'
import { getItemInventoryHistoryData } from './stockHistory'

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
  'ItemVendor', 'cItemMisc', 'GetUserConfig', 'InventoryItem', 'cRMAItem', 'cItemPriceLevel', 'cItemPromoCal', 'cImageMap', 'cContract', 'cChat', 'cAudit', 'cTask', 'Messages', 'ItemLaminate',
  'Activity', 'ActivityAccount', 'ActivityGrid', 'ActivityHistory', 'ActivityScanHistory', 'ActivityRackXref',
]

async function synchronise(): Promise<string[]> {
  const errors: string[] = []
  areas.forEach((key) => iZOR.QueueSync(key))
  await iZOR.StartSync(({ kind, text }) => kind === 'error' && errors.push(text))
  return errors
}

it("refuses a bar in a value, which would shift the others of an office's procedure", async () => {
  await expect(iZOR.runDBScript('spGetEmployeeLocation', [1, 'a|b'])).rejects.toThrow('err_bar')
})

it('understands every set of the back office, and fetches only changes the second time', async () => {
  await useDevice()
  const { cAccountId, username, password } = config.sampleAccount
  await SaveSetting('cAccountId', cAccountId)
  await iZOR.GetConfig()
  await iZOR.Login(username, password)
  expect(await synchronise()).toEqual([])
  // Files are for phones and tablets, and the history of sales is kept by the warehouse edition only.
  const filled = new Set(Object.values(storedSets).map(({ table }) => table).filter((table) => !/^cFile$|FileXref$|^cItemSalesHistory$/.test(table)))
  const empty = (await Promise.all([...filled].map((table) => database.getData(`SELECT '${table}' FROM (SELECT count(*) AS n FROM ${table}) WHERE n = 0`)))).flatMap(({ rows }) => rows.flat())
  expect(empty).toEqual([])
  expect(await getItemInventoryHistoryData(2001, 1, 7)).toEqual([expect.objectContaining({ name: expect.stringMatching(/^Invoice #R\d+$/), misc: expect.stringMatching(/^-\d/) })])

  const date = GetSetting('lastCustSync')

  await database.setData('DELETE FROM cAccount')
  expect(await synchronise()).toEqual([])
  expect((await database.getData('SELECT count(*) FROM cAccount')).rows).toEqual([[0]])
  expect(GetSetting('lastCustSync') > date).toBe(true)
})
