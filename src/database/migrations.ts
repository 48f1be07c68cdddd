import { config } from '../config'
import { database, DBScript } from '../framework/dataAccess'
import { currentbuild, device, isQEL } from '../framework/environment'
import { raw, sql, type Sql } from '../framework/sql'
import { createDbIndexes, hasColumn, hasThisLayout, noteThisLayout, storedColumns } from './createDatabase'
import { iZOR } from './iZOR'
import { NEVER, type LastSync } from './lastSync'
import { rebuildContractLinks, rebuildTasks } from './rebuildTables'
import { columnDefinitions, creation, tablesOfEdition, type TableName } from './schema'
import { GetSetting, rememberSetting, SaveSetting, settingsCount, settingStatements } from './settings'

/**
 * What a database of an older build needs. Its missing tables and columns are added by themselves, and what the office
 * knows of them comes with the next synchronisation. So a change needs a step here only
 * - where the columns are filled by a download without an `area`: `reset` asks for it in full,
 * - where a table's keys or types change: it is made anew, with its indexes (`rebuildTables.ts`),
 * - where the rows that are there need more than `fills` gives them.
 */

type Action = () => Promise<unknown>

/** The next synchronisation downloads these areas in full. */
const reset = (...keys: string[]): Action => () => Promise.all(keys.map((key) => SaveSetting(key, NEVER)))

const run = (...statements: (Sql | string)[]): Action => async () => {
  await new DBScript().addStatements(statements).executeSetDataScript()
}

/** What a column that an older build didn't have holds for the rows that are there. */
const fills: Partial<Record<TableName, Record<string, string>>> = {
  cItemGroup: { parentId: '0', active: '1', OrgChartPathLabel: 'name' },
  cItem: { tax1Exempt: '1', tax2Exempt: '1', unitWeight: '1', priceLock: '0' },
  cEmployeeTime: { cAccountId: '1001' },
  cEmployeeTimeType: { cEmployeeTimeTypeGroupId: '1' },
  cCustomerTemplate: { cUnitTypeId: '1' },
  cAccount: { cStatusId: '1', balance: '0', address2: "''", country: "''", customerId: 'cAccountId' },
  cItemRetailAuthGrid: { cAccountId: '0' },
  OrderReq: { isInFunds: 'OrderId > 0', sendsMail: 'SyncFlag IN (110, 210)' },
  ItemXref: { origPrice: 'unitPrice', parentId: '0' },
  // Until then START left only those of the visit that it began.
  cTaskDetailTmp: {
    cAccountStartEndTimeId:
      '(SELECT cAccountStartEndTimeId FROM cAccountStartEndTime ORDER BY startDateTime DESC LIMIT 1)',
  },
}

/** The data areas whose downloads fill these columns; the ground knows no downloads. */
export type AreasFilling = (table: TableName, columns: string[]) => Promise<LastSync[]>

/**
 * Adds every table that is missing, and every column that a stored one lacks, with its fill, table by table, and the
 * indexes that need them. What the office knows of them comes with the next synchronisation: it sends their areas in
 * full.
 */
export async function completeTables(areasFilling: AreasFilling): Promise<void> {
  if (await hasThisLayout()) return
  const stored = await storedColumns()
  for (const table of tablesOfEdition()) {
    const missing = columnDefinitions(table).filter(({ name }) => !hasColumn(stored, table, name))
    if (!missing.length) continue
    const script = new DBScript()
    if (!stored.has(table)) script.addStatement(creation(table))
    else for (const { name, type } of missing) {
      // A column can't be added as a key, nor without a value where it must have one.
      script.addStatement(
        `ALTER TABLE ${table} ADD ${name} ${type.replace(/ (NOT NULL|UNIQUE|PRIMARY KEY|AUTOINCREMENT)/g, '')}`,
      )
    }
    for (const { name } of missing) {
      const fill = fills[table]?.[name]
      if (fill) script.addStatement(`UPDATE ${table} SET ${name} = ${fill} WHERE ${name} IS NULL`)
    }
    const areas = await areasFilling(table, missing.map(({ name }) => name))
    for (const area of areas) script.addStatements(settingStatements({ name: area, value: NEVER }))
    await script.executeSetDataScript()
    for (const area of areas) rememberSetting(area, NEVER)
  }
  await createDbIndexes()
  await noteThisLayout()
}

const fillDates = (table: TableName): Sql[] =>
  [['startDate', '2010-01-01'], ['endDate', '2100-01-01']].map(
    ([column, day]) =>
      sql`UPDATE ${raw(table)} SET ${raw(column)} = ${day} WHERE ${raw(column)} IS NULL OR ${raw(column)} = '<null>'`,
  )

/** Of several rows of one name the greatest value in text order stays. */
const mergeSettings = run(
  'CREATE TABLE IF NOT EXISTS cConfigTmp (name VARCHAR(20) PRIMARY KEY, parameter VARCHAR(60))',
  `INSERT OR REPLACE INTO cConfigTmp (name, parameter)
    SELECT name, max(parameter) FROM cConfig GROUP BY name HAVING count(*) > 1`,
  'DELETE FROM cConfig WHERE name IN (SELECT name FROM cConfigTmp)',
  'INSERT INTO cConfig (name, parameter) SELECT name, parameter FROM cConfigTmp',
  'DROP TABLE cConfigTmp',
)

/**
 * A row stood for one rack; now it says how many of a kind stand at a place of the store, and the newest of them does
 * so. A rack whose kind or place is unknown stays by itself.
 */
const countRacks = run(`
  UPDATE cActivityRackXref SET SyncFlag = 1, active = found.turn = 1, quantity = iif(found.turn = 1, found.racks, 1)
  FROM (
    SELECT cActivityRackXrefId AS id, count(*) OVER alike AS racks, row_number() OVER (alike
    ORDER BY cActivityRackXrefId DESC) AS turn
    FROM cActivityRackXref store LEFT JOIN (
      SELECT cItemRetailRackLocationXrefId, cItemRetailRackId AS kind, cItemRetailLocationId AS place
      FROM cItemRetailRackLocationXref JOIN cItemRetailRack USING (cItemRetailRackId)
      JOIN cItemRetailLocation USING (cItemRetailLocationId)) USING (cItemRetailRackLocationXrefId)
    WHERE store.active = 1 AND store.quantity IS NULL
    WINDOW alike AS (PARTITION BY cAccountId, kind, place, iif(kind IS NULL, cActivityRackXrefId, 0))) found
  WHERE found.id = cActivityRackXrefId`)

/** Rack scans of one client that the office had lost go up again. */
const resendRackScans: Action = async () => {
  if (!iZOR.isKIVGrocery()) return
  await database.setData(sql`UPDATE cActivityResult SET cImpActivityResultId = NULL, SyncFlag = 1
    WHERE cActivityTypeId = 5 AND cActivityStatusId = 3 AND endDateTime <= ${'2013-07-31T12:30:41-04:00'}`)
}

const scanPageSize: Action = async () => {
  if (!isQEL) return
  await SaveSetting('pagerSizeScan', GetSetting('pagerSize'))
  if (iZOR.checkAllItemsDups()) await SaveSetting('pagerSize', '50')
}

/**
 * The marker of a step that runs once per database: it stands above every build so far, so it would run at each start.
 */
const PROMOTIONS_RENEWED = 'promoCalRenewed'

const renewPromotions: Action = async () => {
  if (GetSetting(PROMOTIONS_RENEWED)) return
  const marks = { lastItemPromoCalSync: NEVER, [PROMOTIONS_RENEWED]: 'true' }
  const statements = Object.entries(marks).flatMap(([name, value]) => settingStatements({ name, value }))
  await run('DELETE FROM cItemPromoCal', ...statements)()
  for (const [name, value] of Object.entries(marks)) rememberSetting(name, value)
}

/**
 * What a database of an older build needs besides its missing columns, by the build that brought the change. Steps
 * above the running build run at every start.
 */
const steps: [build: number, ...actions: Action[]][] = [
  [99, countRacks],
  [181, reset('lastChatSync')],
  [192, () => SaveSetting('lastItemSync', '1/1/2003')],
  [196, run(...(['cCustomerGroupPrice', 'cCustomerPrice', 'cItemSpecial'] as const).flatMap(fillDates))],
  [199, reset('lastItemSalesHistory')],
  [201, reset('lastItemPriceLevelSync')],
  [202, reset('lastRMAItemSync'), mergeSettings],
  [205, reset('lastItemMiscSync')],
  [206, reset('lastImageMapSync')],
  [215, reset('lastItemVendorSync'), resendRackScans],
  [221, reset('lastRefTableSync')],
  [222, reset('lastContractSync')],
  [225, reset('lastCustomFieldSync')],
  [229, reset('lastActivityGridSync')],
  [233, rebuildContractLinks],
  [255, run(
    "UPDATE cAccount SET address2 = '' WHERE address2 IS NULL",
    "UPDATE cAccount SET country = '' WHERE country IS NULL",
  )],
  [282, rebuildTasks, reset('lastTaskSync'), scanPageSize],
  [334, async () => { if (iZOR.isKIVCStore()) await SaveSetting('Company', config.kivCStoreName) }],
  [359, renewPromotions],
  [366, reset('lastActivitySync')],
  [380, run('DROP INDEX IF EXISTS IX_cItem')],
  [382, run('UPDATE cActivityDetail SET autoFill = 0 WHERE autoFill IS NULL')],
  [383, run('DROP INDEX IF EXISTS cInventoryItem_cItemId_cWarehouseId_cInventoryItemDate')],
]

const defaults: Record<string, string> = {
  DateFormat: 'Y-m-d',
  WebService: config.centralService,
  orderRetention: '4',
  ClickSoundEnable: 'true',
  ScannerNumberVoice: 'true',
}

/** A new database starts with these, whatever its settings hold already. */
async function firstRun(): Promise<void> {
  // The page has begun in the device's own language.
  const lang = globalThis.localStorage?.getItem('lang') ?? 'English'
  const settings = {
    lang, customerFilter: '0', ClickSoundEnable: 'false', AutoSaveActivities: 'true', [PROMOTIONS_RENEWED]: 'true',
  }
  for (const [key, value] of Object.entries(settings)) await SaveSetting(key, value)
  if (device.platform === 'android') await SaveSetting('KeyPadEnabled', 'false')
}

/** Brings a database that an older build made, and its settings, to what this build expects. */
export async function checkDbVersion(areasFilling: AreasFilling): Promise<void> {
  if (!settingsCount()) return
  const version = GetSetting('version')
  for (const [key, value] of Object.entries(defaults)) if (!GetSetting(key)) await SaveSetting(key, value)
  if (!version) await firstRun()
  const storedBuild = Number(version || currentbuild)
  // Steps read and fill columns that only newer tables have.
  await completeTables(areasFilling)
  for (const [build, ...actions] of steps) {
    if (!(storedBuild < build)) continue
    for (const action of actions) await action()
  }
  await SaveSetting('version', currentbuild)
}
