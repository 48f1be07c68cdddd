import { signatureOf } from '../../database/accountCodes'
import { activityStatus } from '../../database/activityCodes'
import { insert, pick, rowsOf, update, upsert } from '../../database/rows'
import { columnsOf } from '../../database/schema'
import { deleteSignatures, signatureId, storeSignature } from '../../database/signatureData'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { joinSql, sql, type Sql } from '../../framework/sql'
import { forgetKept } from '../../shell/keptWork'
import { DRAWN, type StoredLine } from './lines'
import type { ActivityResult } from './openActivity'

/** What is stored here is to be sent: the office has no number for it yet. */
const resultColumns = columnsOf('cActivityResult').filter((name) => name !== 'officeResultId')

type LineKey = 'cActivityResultDetailId' | 'cActivityResultId'
const lineColumns = columnsOf('cActivityResultDetail').filter((name): name is Exclude<typeof name, LineKey> =>
  name !== 'cActivityResultDetailId' && name !== 'cActivityResultId')

function storeLine(result: number, line: StoredLine): Sql {
  const { cActivityResultDetailId: key } = line
  const row = { cActivityResultId: result, ...pick(line, lineColumns) }
  return key > 0
    ? update('cActivityResultDetail', row, sql`cActivityResultDetailId = ${key}`)
    : insert('cActivityResultDetail', { cActivityResultDetailId: null, ...row })
}

/** The answer that stands for the signature gets the picture's number. */
export const signResult = (result: number, drawing?: string): Sql[] => [
  ...storeSignature(signatureOf.result, result, drawing),
  ...(drawing
    ? [sql`UPDATE cActivityResultDetail SET resultValue = ${signatureId(signatureOf.result, result)}
        WHERE cActivityResultId = ${result} AND resultValue = ${DRAWN}`]
    : []),
]

export interface ResultToSave {
  activity: ActivityResult
  lines: StoredLine[]
  /** What was drawn since the last save, as a data URL; empty when it was taken back. */
  signature?: string
}

/** Result, answers and signature belong in one transaction. Who shows them reads the new keys afterwards. */
export function storeResult({ activity, lines, signature }: ResultToSave): Sql[] {
  const { cActivityResultId: result } = activity
  return [
    upsert('cActivityResult', pick(activity, resultColumns)),
    ...lines.map((line) => storeLine(result, line)),
    ...signResult(result, signature),
    forgetKept('ActivityDetail'),
  ]
}

async function saveActivityDetailBCF(saved: ResultToSave): Promise<QueryResult> {
  return new DBScript().addStatements(storeResult(saved)).executeSetDataScript()
}

interface WholeResult {
  activity: ActivityResult
  lines: StoredLine[]
}

/**
 * Stores results with lines that are written anew each time, thousands of them, and what belongs to them. False once
 * the office has one of the results: nothing is stored then.
 */
export async function replaceResults(results: WholeResult[], more: Sql[]): Promise<boolean> {
  const ids = sql`cActivityResultId IN (${joinSql(results.map(({ activity }) => sql`${activity.cActivityResultId}`))})`
  // An audit never goes there.
  const atOffice = sql`SELECT 1 FROM cActivityResult
    WHERE ${ids} AND SyncFlag = 0 AND cActivityStatusId <> ${activityStatus.audit}`
  const sent = await database.getData(atOffice)
  if (sent.rows.length) return false
  const script = new DBScript()
    .onlyIf(sql`NOT EXISTS (${atOffice})`)
    .addStatement(sql`DELETE FROM cActivityResultDetail WHERE ${ids}`)
    .addRows(...rowsOf('INSERT OR REPLACE', 'cActivityResult', resultColumns, results.map(({ activity }) => activity)))
    .addRows(...rowsOf('INSERT', 'cActivityResultDetail', ['cActivityResultId', ...lineColumns],
      results.flatMap(({ activity: { cActivityResultId }, lines }) =>
        lines.map((line) => ({ cActivityResultId, ...pick(line, lineColumns) })))))
  script.addStatements(more)
  await script.executeSetDataScript()
  return true
}

async function saveScansBCF(scans: WholeResult[]): Promise<boolean> {
  return replaceResults(scans, [forgetKept('ActivityScanDetail')])
}

/** Results with all that hangs on them; `chosen` says which. */
export const deleteResults = (chosen: Sql): Sql[] => {
  const results = sql`SELECT cActivityResultId FROM cActivityResult WHERE (${chosen})`
  return [
    deleteSignatures(signatureOf.result, results),
    sql`DELETE FROM cActivityResultDetail WHERE cActivityResultId IN (${results})`,
    sql`DELETE FROM cActivityResultMisc WHERE cActivityResultId IN (${results})`,
    // The customer still gets the recap of a commitment that the office has.
    sql`DELETE FROM cActivityRecap WHERE cActivityResultId IN (${results} AND coalesce(SyncFlag, 1) <> 0)`,
    sql`DELETE FROM cActivityResult WHERE ${chosen}`,
  ]
}

async function deleteActivityDetailBCF({ activity }: { activity: ActivityResult }): Promise<QueryResult> {
  return new DBScript().addStatements(deleteResults(sql`cActivityResultId = ${activity.cActivityResultId}`))
    .executeSetDataScript()
}

const resultCommands = registerCommands({
  saveActivityDetail: command([saveActivityDetailBCF], doneVCF),
  saveScans: command([saveScansBCF], ([isStored]: [boolean]): boolean => isStored),
  deleteActivityDetail: command([deleteActivityDetailBCF], doneVCF),
})
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof resultCommands> {}
}
