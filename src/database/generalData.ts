import { database, DBScript, type QueryResult } from '../framework/dataAccess'
import { isMerchandising } from '../framework/environment'
import { raw, sql, type Sql, type SqlValue } from '../framework/sql'
import { addDays, localDay } from '../framework/values'
import { gpsKinds, signatureOf } from './accountCodes'
import { iZOR } from './iZOR'
import { columnsOf, creation, indexCreations, tablesOfEdition, wipedTables } from './schema'
import { clearSettings, GetSetting, rememberSetting, settingStatements } from './settings'
import { session } from './state'

/** An area that was never synchronised: its next download is a full one. */
export const NEVER = '1/1/2010'

/** The areas whose last synchronisation is remembered, each in a setting of its own. */
export const lastSyncKeys = [
  'lastActivityAccountSync', 'lastActivityGridSync', 'lastActivityHistorySync', 'lastActivityRackSync',
  'lastActivityScanHistorySync', 'lastActivitySync', 'lastAuditSync', 'lastCatalogSync', 'lastChatSync',
  'lastContractSync', 'lastCustSync', 'lastCustTemplateSync', 'lastCustomFieldSync', 'lastFileSync', 'lastImageMapSync',
  'lastInventoryItemSync', 'lastInvoiceSync', 'lastItemLaminateSync', 'lastItemMiscSync', 'lastItemPriceLevelSync',
  'lastItemPromoCalSync', 'lastItemSalesHistory', 'lastItemSync', 'lastItemVendorSync', 'lastMessageSync',
  'lastNoteSync', 'lastPriceSync', 'lastRMAItemSync', 'lastRefTableSync', 'lastRouteSync', 'lastTaskSync',
  'lastTaxRateSync',
] as const
export type LastSync = (typeof lastSyncKeys)[number]

/**
 * Empties the database for a new start, in one transaction with the marks that make the next
 * synchronisation a full one: a restart in the middle would otherwise find empty tables that only ask for
 * changes. With "1" the settings go too.
 */
export async function clearTableDataBCF([flag, kept = {}]: [
  flag: string | number, kept?: Record<string, string>,
]): Promise<void> {
  const withSettings = String(flag) === '1'
  const script = new DBScript()
  for (const table of wipedTables()) script.addStatement(`DROP TABLE IF EXISTS ${table}`)
  for (const table of tablesOfEdition()) script.addStatement(creation(table))
  for (const { statement } of indexCreations()) script.addStatement(statement)
  if (withSettings) script.addStatement('DELETE FROM cConfig')
  const marks: Record<string, string> = {
    ...kept, syncFlag: '-1', ...Object.fromEntries(lastSyncKeys.map((key) => [key, NEVER])),
  }
  for (const [name, value] of Object.entries(marks)) script.addStatements(settingStatements({ name, value }))
  await script.executeSetDataScript()
  if (withSettings) clearSettings()
  for (const [name, value] of Object.entries(marks)) rememberSetting(name, value)
  session.syncFlag = -1
}

/** A longer time would reach back beyond the dates that compare as text. */
const LONGEST_RETENTION = 5200

/** Weeks that sent documents are kept. A setting that makes no sense must not delete them all. */
export function retentionWeeks(): number {
  const setting = GetSetting('orderRetention').trim()
  const weeks = Number(setting)
  return setting && weeks >= 0 ? Math.min(weeks, LONGEST_RETENTION) : 12
}

/** As the office told it last: with the device's clock a year ahead, what was sent today would seem old. */
function today(): Date {
  const told = lastSyncKeys.map((key) => Date.parse(GetSetting(key))).filter((time) => time > Date.parse(NEVER))
  return told.length ? new Date(Math.max(...told)) : new Date()
}

const daysAgo = (days: number): string => localDay(addDays(-days, today()))

/** What has no mark yet has not been sent either. */
const waits = (column: string): Sql => sql`coalesce(${raw(column)}, 1) = 1`
const sent = (column: string): Sql => sql`NOT ${waits(column)}`

function purgeDocuments(script: DBScript): void {
  const cutOff = daysAgo(retentionWeeks() * 7)
  // A payment that still waits for its upload names its document, which must be there to be sent with it.
  const documents = sql`SELECT OrderReqId FROM OrderReq
    WHERE OrderReqDate < ${cutOff} AND OrderId IS NOT NULL AND ${sent('SyncFlag')}
    AND OrderReqId NOT IN (
      SELECT link.pkId FROM cPaymentXref link JOIN cPayment USING (cPaymentId)
      WHERE cPaymentSourceId IS NOT 2 AND link.pkId IS NOT NULL AND ${waits('cPayment.syncFlag')})`
  const payments = sql`SELECT cPaymentId FROM cPayment WHERE paymentDate < ${cutOff} AND ${sent('syncFlag')}`
  script
    .addStatement(sql`DELETE FROM ItemXref WHERE OrderReqId IN (${documents})`)
    .addStatement(sql`DELETE FROM cImage WHERE pkTypeId = ${signatureOf.document} AND pkId IN (${documents})`)
    .addStatement(sql`DELETE FROM OrderReq WHERE OrderReqId IN (${documents})`)
    .addStatement(sql`DELETE FROM cPaymentXref WHERE cPaymentId IN (${payments})`)
    .addStatement(sql`DELETE FROM cPayment WHERE cPaymentId IN (${payments})`)
}

/** Sent results stay two days, then live in the backup tables until they are a month old. */
function backUpResults(script: DBScript): void {
  const old = sql`SELECT cActivityResultId FROM cActivityResult WHERE SyncFlag = 0 AND startDateTime < ${daysAgo(2)}`
  const expired = sql`SELECT cActivityResultId FROM cActivityResultBak
    WHERE SyncFlag = 0 AND startDateTime < ${daysAgo(30)}`
  for (const table of ['cActivityResultDetail', 'cActivityResult'] as const) {
    const columns = raw(columnsOf(table).join(', '))
    script.addStatement(sql`INSERT OR REPLACE INTO ${raw(`${table}Bak`)} (${columns}) SELECT ${columns}
      FROM ${raw(table)} WHERE cActivityResultId IN (${old})`)
  }
  script
    .addStatement(sql`DELETE FROM cActivityResultDetail WHERE cActivityResultId IN (${old})`)
    .addStatement(sql`DELETE FROM cActivityResult WHERE cActivityResultId IN (${old})`)
    .addStatement(sql`DELETE FROM cActivityResultDetailBak WHERE cActivityResultId IN (${expired})`)
    .addStatement(sql`DELETE FROM cActivityResultBak WHERE cActivityResultId IN (${expired})`)
}

export async function dbCleanUpBCF(): Promise<QueryResult> {
  const script = new DBScript()
  purgeDocuments(script)
  if (isMerchandising()) backUpResults(script)
  return script.executeSetDataScript()
}

type GPSPoint = [
  pkTypeId: number, pkId: number, latitude: number, longitude: number, insertDateTime: string, SyncFlag: number,
]

export async function saveGPSDataBCF(
  [pkTypeId, pkId, latitude, longitude, time, SyncFlag]: GPSPoint,
): Promise<QueryResult> {
  const script = new DBScript().addStatement(sql`INSERT INTO cGPSData (pkTypeId, pkId, latitude, longitude,
    insertDateTime, SyncFlag)
    VALUES (${pkTypeId}, ${pkId}, ${latitude}, ${longitude}, ${time}, ${SyncFlag})`)
  if (pkTypeId === gpsKinds.customer) {
    script.addStatement(sql`UPDATE cAccount SET latitude = ${latitude}, longitude = ${longitude}
      WHERE cAccountId = ${pkId}`)
  }
  return script.executeSetDataScript()
}

/**
 * A row for a position that the device is still looking for: it follows its record when that
 * takes the office's id meanwhile.
 */
export async function openGPSDataBCF([pkTypeId, pkId]: [pkTypeId: number, pkId: number]): Promise<QueryResult> {
  return database.setData(sql`INSERT INTO cGPSData (pkTypeId, pkId, SyncFlag) VALUES (${pkTypeId}, ${pkId}, 1)`)
}

type FoundPosition = Pick<GeolocationCoordinates, 'latitude' | 'longitude'>

/** Without a position the row goes. */
export async function closeGPSDataBCF([cGPSDataId, found]: [
  cGPSDataId: number, found?: FoundPosition,
]): Promise<QueryResult> {
  if (!found) return database.setData(sql`DELETE FROM cGPSData WHERE cGPSDataId = ${cGPSDataId}`)
  return database.setData(sql`UPDATE cGPSData SET latitude = ${found.latitude}, longitude = ${found.longitude},
    insertDateTime = ${iZOR.now()}
    WHERE cGPSDataId = ${cGPSDataId}`)
}

type ImageOwner = [pkId: number, pkTypeId: number]

export async function getImageByPkIdBCF([pkId, pkTypeId]: ImageOwner): Promise<QueryResult> {
  return database.getData(sql`SELECT cImageId, pkTypeId, pkId, image, SyncFlag FROM cImage
    WHERE pkId = ${pkId} AND pkTypeId = ${pkTypeId}`)
}

interface Signature {
  /** As a data URL; empty when nobody has signed anew. */
  drawing: string
  /** The one that it replaces, 0 for none. */
  cImageId: number
  pkId: number | Sql
  pkTypeId: number
}

/** The statement that stores a new signature, for the transaction of its record; nothing when there is none. */
export function getImageSql({ drawing, cImageId, pkId, pkTypeId }: Signature): Sql | undefined {
  if (!drawing) return undefined
  if (cImageId > 0) return sql`UPDATE cImage SET image = ${drawing}, SyncFlag = 1, insertDateTime = ${iZOR.now()}
    WHERE cImageId = ${cImageId}`
  return sql`INSERT INTO cImage (pkTypeId, pkId, image, SyncFlag, insertDateTime)
    VALUES (${pkTypeId}, ${pkId}, ${drawing}, 1, ${iZOR.now()})`
}

export async function searchContactseMailsBCF(): Promise<QueryResult> {
  return database.getData("SELECT name, email, contact FROM cAccount WHERE email <> ''")
}

/** New rows of the table are numbered from the counter on. */
export async function resetTblSeqBCF([table, counter]: [table: string, counter: SqlValue]): Promise<QueryResult> {
  return new DBScript()
    .addStatement(sql`DELETE FROM sqlite_sequence WHERE name = ${table}`)
    .addStatement(sql`INSERT INTO sqlite_sequence (name, seq) VALUES (${table}, ${Number(counter) || 0})`)
    .executeSetDataScript()
}
