import { questionType } from '../../database/activityCodes'
import { iZOR } from '../../database/iZOR'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { raw, sql, type Sql } from '../../framework/sql'
import { makeLine, taskType, type TaskLine } from './task'

/**
 * What an audit finds during a visit: notes and photos wait with the answers, by question and option, until a task
 * takes them over. What an auditor says of earlier answers is a result of its own (`isAudit`), which never goes to the
 * office.
 */

/** A question's answer, or with its number one of the options chosen there. */
export interface Finding {
  cActivityDetailId: number
  resultValue: number
}

async function saveFindingNoteBCF({
  cActivityDetailId,
  resultValue,
  note,
}: Finding & { note: string }): Promise<QueryResult> {
  const own = sql`cActivityDetailId = ${cActivityDetailId} AND resultValue = ${resultValue} AND cTaskFileId IS NULL`
  return new DBScript()
    .addStatement(sql`DELETE FROM cTaskDetailTmp WHERE ${own}`)
    .addStatement(
      sql`INSERT INTO cTaskDetailTmp (cActivityDetailId, resultValue, note, insertDateTime)
      SELECT ${cActivityDetailId}, ${resultValue}, ${note}, ${iZOR.now()} WHERE ${note} <> ''`,
    )
    .executeSetDataScript()
}

async function getFindingNoteBCF({ cActivityDetailId, resultValue }: Finding): Promise<QueryResult> {
  return database.getData(sql`SELECT note FROM cTaskDetailTmp
    WHERE cActivityDetailId = ${cActivityDetailId} AND resultValue = ${resultValue} AND cTaskFileId IS NULL`)
}

/**
 * What an audit finds has its task once the customer has a newer one, whether that was sent or not. Notes stay here
 * after that.
 */
export const hasTask = (cAccountId: number, found: string): Sql => sql`EXISTS (SELECT 1 FROM cTask task
  WHERE task.cAccountId = ${cAccountId} AND task.cTaskTypeId = ${taskType.audit}
    AND datetime(task.insertDateTime) >= datetime(${raw(found)}))`

/** The activities whose notes and photos have no task: the next visit begins without them. */
async function getLooseFindingsBCF(cAccountId: number): Promise<QueryResult> {
  return database.getData(sql`SELECT DISTINCT coalesce(activity.name, '') AS name
    FROM cTaskDetailTmp kept LEFT JOIN cActivityDetail USING (cActivityDetailId)
      LEFT JOIN cActivity activity USING (cActivityId)
    WHERE NOT ${hasTask(cAccountId, 'kept.insertDateTime')} ORDER BY activity.sortId`)
}

/** A visit begins without the notes and photos that no task has taken over. */
async function deleteFindingsBCF(): Promise<QueryResult> {
  return new DBScript()
    .addStatement(
      sql`DELETE FROM cTaskFile WHERE cTaskFileId IN (SELECT cTaskFileId FROM cTaskDetailTmp)
      AND cTaskFileId NOT IN (SELECT cTaskFileId FROM cTaskDetailFileXref WHERE cTaskFileId IS NOT NULL)`,
    )
    .addStatement(sql`DELETE FROM cTaskDetailTmp`)
    .executeSetDataScript()
}

const question = raw('question.cAuditQuestionId AS refId, question.name AS questionName, question.code AS questionCode')

/** A product without a name is known by its code. */
const named = raw("coalesce(nullif(detail.details, ''), answer.code, '')")

/** Each question of the audit that an answer has raised; of several options each by itself. */
const raised = (visit: number) => sql`
  SELECT result.cActivityTypeId, answer.cActivityDetailId, coalesce(chosen.value, 0) AS resultValue, ${question},
  '' AS note,
    coalesce(option.name, iif(parent.details <> '', parent.details || ': ', '') || ${named}) AS name
  FROM cActivityResult result JOIN cActivityResultDetail answer USING (cActivityResultId)
    JOIN cActivityDetail detail ON detail.cActivityDetailId = answer.cActivityDetailId
    LEFT JOIN cActivityDetail parent ON parent.cActivityDetailId = detail.parentId
    LEFT JOIN cActivityLegend legend ON legend.cActivityLegendId = detail.cActivityLegendId
    JOIN json_each('[' || answer.auditValue || ']') asked
    JOIN cAuditQuestion question ON question.cAuditQuestionId = asked.value
    LEFT JOIN json_each(iif(legend.cActivityLegendTypeId = ${questionType.options}, '[' || answer.miscValue2 || ']',
    '[]')) chosen
    LEFT JOIN cActivityLegendXref option ON option.cActivityLegendXrefId = chosen.value
  WHERE result.cAccountStartEndTimeId = ${visit} AND answer.auditValue <> ''`

/** Products that a representative has seen otherwise than the auditor. */
const differing = (visit: number) => sql`
  SELECT result.cActivityTypeId, answer.cActivityDetailId, 0 AS resultValue, ${question},
    '(Status Difference) HIST: ' || history.resultValueDisplayH1 || ' - AUDIT: ' || answer.resultValueDisplay AS note,
    ${named} AS name
  FROM cActivityResult result JOIN cActivityResultDetail answer USING (cActivityResultId)
    JOIN cActivityDetail detail ON detail.cActivityDetailId = answer.cActivityDetailId
    JOIN cActivityResultScanHistory history ON history.cAccountId = result.cAccountId
    AND history.cItemId = answer.cItemId
    JOIN cAuditQuestion question ON question.cAuditQuestionId = ${Number(iZOR.getScanStatusQuestionId()) || 0}
  WHERE result.cAccountStartEndTimeId = ${visit} AND result.SyncFlag = 0
  AND answer.resultValueDisplay NOT IN ('', history.resultValueDisplayH1)`

async function getFindingsBCF(cAccountStartEndTimeId: number): Promise<QueryResult> {
  return database.getData(sql`
    WITH found AS (${raised(cAccountStartEndTimeId)} UNION ${differing(cAccountStartEndTimeId)}),
      kept AS (SELECT cActivityDetailId, resultValue, max(note) AS note, count(cTaskFile.cTaskFileId) AS hasPhotos
        FROM cTaskDetailTmp LEFT JOIN cTaskFile USING (cTaskFileId) GROUP BY cActivityDetailId, resultValue)
    SELECT refId, coalesce(questionName, '') AS questionName, coalesce(questionCode, '') AS questionCode, name,
    cActivityDetailId, resultValue,
      coalesce(nullif(found.note, ''), kept.note, '') AS note, coalesce(hasPhotos, 0) AS hasPhotos
    FROM found LEFT JOIN kept USING (cActivityDetailId, resultValue) ORDER BY cActivityTypeId, questionName, name`)
}

const findingCommands = registerCommands({
  saveFindingNote: command([saveFindingNoteBCF], doneVCF),
  getFindingNote: command([getFindingNoteBCF], ([found]: [QueryResult]): string => String(found.rows[0]?.[0] ?? '')),
  deleteFindings: command([deleteFindingsBCF], doneVCF),
  getLooseFindings: command([getLooseFindingsBCF], ([found]: [QueryResult]): string[] => found.rows.map(String)),
  getFindings: command([getFindingsBCF], ([found]: [QueryResult]): TaskLine[] =>
    found.records<Partial<TaskLine>>().map(makeLine),
  ),
})
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof findingCommands> {}
}
