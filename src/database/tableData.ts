import { command, doneVCF, registerCommands } from '../framework/commands'
import { database, DBScript, type QueryResult } from '../framework/dataAccess'
import { isMerchandising } from '../framework/environment'
import { logError } from '../framework/nativeMessages'
import { raw, sql, type Sql, type SqlValue } from '../framework/sql'
import { addDays, localDay } from '../framework/values'
import { signatureOf } from './accountCodes'
import { paymentSource } from './documentCodes'
import { lastSyncKeys, NEVER } from './lastSync'
import { columnsOf, creation, indexCreations, tablesOfEdition, wipedTables } from './schema'
import { clearSettings, GetSetting, rememberSetting, SaveSetting, settingStatements } from './settings'
import { deleteSignatures } from './signatureData'
import { session } from './state'

/** What is done to whole tables: emptied for a new start, cleared of what is old, numbered anew. */

/** The setting that says that the file still holds what was wiped: a closed page may end a wipe anywhere. */
export const HOLDS_WIPED = 'holdsWipedData'

/**
 * What was deleted lies in the file until its place is needed, and the file goes along with a mail to support. An empty
 * database is written anew in no time. The journal keeps old pages, too, unless it is cut.
 */
export async function forgetWiped(): Promise<void> {
  for (const statement of ['PRAGMA journal_size_limit = 0', 'VACUUM', 'PRAGMA journal_size_limit = -1']) {
    await database.setData(statement)
  }
  await SaveSetting(HOLDS_WIPED, false)
}

/**
 * Empties the database for a new start, in one transaction with the marks that make the next
 * synchronisation a full one: a restart in the middle would otherwise find empty tables that only ask for
 * changes. With "1" the settings go too.
 */
async function clearTableDataBCF([flag, kept = {}]: [
  flag: string | number, kept?: Record<string, string>,
]): Promise<void> {
  const withSettings = String(flag) === '1'
  const script = new DBScript()
  for (const table of wipedTables()) script.addStatement(`DROP TABLE IF EXISTS ${table}`)
  for (const table of tablesOfEdition()) script.addStatement(creation(table))
  for (const { statement } of indexCreations()) script.addStatement(statement)
  if (withSettings) script.addStatement('DELETE FROM cConfig')
  const marks: Record<string, string> = {
    ...kept, syncFlag: '-1', [HOLDS_WIPED]: 'true', ...Object.fromEntries(lastSyncKeys.map((key) => [key, NEVER])),
  }
  for (const [name, value] of Object.entries(marks)) script.addStatements(settingStatements({ name, value }))
  await script.executeSetDataScript()
  if (withSettings) clearSettings()
  for (const [name, value] of Object.entries(marks)) rememberSetting(name, value)
  session.syncFlag = -1
  // On a full device the next start tries again.
  await forgetWiped().catch(logError)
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

/** YYYY-MM-DD: of the days before, only what wasn't sent is there. */
export const keptSince = (): string => daysAgo(retentionWeeks() * 7)

/** What has no mark yet has not been sent either. */
const waits = (column: string): Sql => sql`coalesce(${raw(column)}, 1) = 1`
const sent = (column: string): Sql => sql`NOT ${waits(column)}`

function purgeDocuments(script: DBScript): void {
  const cutOff = keptSince()
  // A payment that still waits for its upload names its document, which must be there to be sent with it.
  const documents = sql`SELECT OrderReqId FROM OrderReq
    WHERE OrderReqDate < ${cutOff} AND OrderId IS NOT NULL AND ${sent('SyncFlag')}
    AND OrderReqId NOT IN (
      SELECT link.pkId FROM cPaymentXref link JOIN cPayment USING (cPaymentId)
      WHERE cPaymentSourceId IS NOT ${paymentSource.invoices} AND link.pkId IS NOT NULL
        AND ${waits('cPayment.syncFlag')})`
  const payments = sql`SELECT cPaymentId FROM cPayment WHERE paymentDate < ${cutOff} AND ${sent('syncFlag')}`
  script
    .addStatement(sql`DELETE FROM ItemXref WHERE OrderReqId IN (${documents})`)
    .addStatement(deleteSignatures(signatureOf.document, documents))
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

async function dbCleanUpBCF(): Promise<QueryResult> {
  const script = new DBScript()
  purgeDocuments(script)
  if (isMerchandising()) backUpResults(script)
  return script.executeSetDataScript()
}

/** New rows of the table are numbered from the counter on. */
async function resetTblSeqBCF([table, counter]: [table: string, counter: SqlValue]): Promise<QueryResult> {
  return new DBScript()
    .addStatement(sql`DELETE FROM sqlite_sequence WHERE name = ${table}`)
    .addStatement(sql`INSERT INTO sqlite_sequence (name, seq) VALUES (${table}, ${Number(counter) || 0})`)
    .executeSetDataScript()
}

const tableCommands = registerCommands({
  clearTableData: command([clearTableDataBCF], doneVCF),
  dbCleanUp: command([dbCleanUpBCF], doneVCF),
  resetTblSeq: command([resetTblSeqBCF], doneVCF),
})

declare module '../framework/commands' { interface Commands extends CommandsOf<typeof tableCommands> {} }
