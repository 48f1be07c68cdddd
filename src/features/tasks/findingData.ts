import { questionType } from '../../database/activityCodes'
import { iZOR } from '../../database/iZOR'
import type { AccountStartEndTime } from '../../database/models'
import { insert } from '../../database/rows'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { isBOJ } from '../../framework/environment'
import { raw, sql, type Sql } from '../../framework/sql'
import { makeLine, taskType, type TaskLine } from './task'

/**
 * What an audit finds during a visit: the questions that its answers raise, and the notes and photos that wait with the
 * answers, by visit, question and option, until a task takes them over. Whoever notes or photographs something has
 * found something, too: it raises the usual question of its audit. What an auditor says of earlier answers is a result
 * of its own (`isAudit`), which never goes to the office.
 */

/** A question's answer, or with its number one of the options chosen there. */
export interface Finding {
  cAccountStartEndTimeId: number
  cActivityDetailId: number
  resultValue: number
}

const noteOf = ({ cAccountStartEndTimeId: visit, cActivityDetailId, resultValue }: Finding): Sql =>
  sql`cAccountStartEndTimeId = ${visit} AND cActivityDetailId = ${cActivityDetailId} AND resultValue = ${resultValue}
    AND cTaskFileId IS NULL AND cTaskDetailId IS NULL`

async function saveFindingNoteBCF({ note, ...finding }: Finding & { note: string }): Promise<QueryResult> {
  const script = new DBScript().addStatement(sql`DELETE FROM cTaskDetailTmp WHERE ${noteOf(finding)}`)
  if (note) {
    script.addStatement(insert('cTaskDetailTmp', { ...finding, note, insertDateTime: iZOR.now() }))
  }
  return script.executeSetDataScript()
}

async function getFindingNoteBCF(finding: Finding): Promise<QueryResult> {
  return database.getData(sql`SELECT note FROM cTaskDetailTmp WHERE ${noteOf(finding)}`)
}

/** Notes and photos go with what they were about; `chosen` says which. Only audits have any. */
export const deleteFindings = (chosen: Sql): Sql[] => !isBOJ ? [] : [
  sql`DELETE FROM cTaskFile WHERE cTaskFileId IN (SELECT cTaskFileId FROM cTaskDetailTmp WHERE ${chosen})
    AND cTaskFileId NOT IN (SELECT cTaskFileId FROM cTaskDetailFileXref WHERE cTaskFileId IS NOT NULL)`,
  sql`DELETE FROM cTaskDetailTmp WHERE ${chosen}`,
]

const question = raw(`question.cAuditQuestionId AS refId, coalesce(question.name, '') AS questionName,
  coalesce(question.code, '') AS questionCode`)

/** A product without a name is known by its code. */
const named = raw("coalesce(nullif(detail.details, ''), answer.code, '')")
const parentName = raw("iif(parent.details <> '', parent.details || ': ', '')")

/** Each question of the audit that an answer has raised; of several options each by itself. */
const raised = (visit: number) => sql`
  SELECT result.cActivityTypeId, answer.cActivityDetailId, coalesce(chosen.value, 0) AS resultValue, ${question},
    '' AS note, coalesce(option.name, ${parentName} || ${named}) AS name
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

/** Notes and photos of answers that have raised nothing. */
const noted = (): Sql => sql`
  SELECT activity.cActivityTypeId, kept.cActivityDetailId, kept.resultValue, ${question}, '' AS note,
    coalesce(option.name, ${parentName} || detail.details) AS name
  FROM kept JOIN cActivityDetail detail USING (cActivityDetailId) JOIN cActivity activity USING (cActivityId)
    LEFT JOIN cActivityDetail parent ON parent.cActivityDetailId = detail.parentId
    LEFT JOIN cActivityLegendXref option ON option.cActivityLegendXrefId = kept.resultValue
    JOIN cAuditQuestion question ON question.cAuditQuestionId = (
      SELECT cAuditQuestionId FROM cAuditQuestion usual WHERE usual.active = 1 AND usual.cAuditId = coalesce(
        (SELECT cAuditId FROM cActivityDetailAuditXref link WHERE link.active = 1
          AND link.cActivityDetailId = detail.cActivityDetailId ORDER BY cActivityDetailAuditXrefId LIMIT 1),
        ${Number(iZOR.getSurveyAuditId()) || 0})
      ORDER BY usual.isDefault DESC, usual.name LIMIT 1)
  WHERE (kept.cActivityDetailId, kept.resultValue) NOT IN (SELECT cActivityDetailId, resultValue FROM raised)`

type AuditVisit = Pick<AccountStartEndTime, 'cAccountStartEndTimeId' | 'cAccountId' | 'startDateTime'>

/**
 * What a visit has found waits until a task's line says so that isn't older than its last note or photo. A line that
 * doesn't know its finding, such as one of an earlier version, tells by its name. After a lost answer the office's copy
 * of a line stands here, too: its `refId` is the number that the line has here.
 */
function findings({ cAccountStartEndTimeId: visit, cAccountId, startDateTime }: AuditVisit): Sql {
  return sql`WITH kept AS (
      SELECT cActivityDetailId, resultValue, max(note) AS note, count(cTaskFile.cTaskFileId) AS hasPhotos,
        max(datetime(waiting.insertDateTime)) AS since
      FROM cTaskDetailTmp waiting LEFT JOIN cTaskFile USING (cTaskFileId)
      WHERE waiting.cAccountStartEndTimeId = ${visit} AND cTaskDetailId IS NULL
      GROUP BY cActivityDetailId, resultValue),
    raised AS (${raised(visit)} UNION ${differing(visit)}), found AS (SELECT * FROM raised UNION ${noted()}),
    said AS MATERIALIZED (
      SELECT line.name, line.questionName, datetime(line.insertDateTime) AS time, cActivityDetailId, resultValue
      FROM cTask task JOIN cTaskDetail line USING (cTaskId)
        LEFT JOIN cTaskDetailTmp taken ON taken.cTaskDetailId IN (line.cTaskDetailId, -line.refId)
      WHERE task.cAccountId = ${cAccountId} AND task.cTaskTypeId = ${taskType.audit}
        AND time >= datetime(${startDateTime}))
    SELECT refId, questionName, questionCode, name, ${visit} AS cAccountStartEndTimeId, cActivityDetailId, resultValue,
      coalesce(nullif(found.note, ''), kept.note, '') AS note, coalesce(hasPhotos, 0) AS hasPhotos
    FROM found LEFT JOIN kept USING (cActivityDetailId, resultValue)
    WHERE NOT EXISTS (SELECT 1 FROM said WHERE said.questionName = found.questionName
      AND iif(said.cActivityDetailId IS NULL, said.name = found.name,
        (said.cActivityDetailId, said.resultValue) = (found.cActivityDetailId, found.resultValue))
      AND time >= coalesce(since, ''))
    ORDER BY cActivityTypeId, questionName, name`
}

async function getFindingsBCF(visit: AuditVisit): Promise<QueryResult> {
  return database.getData(findings(visit))
}

/** The activities that have found something: without a task the office never hears of it. */
async function getFoundActivitiesBCF(visit: AuditVisit): Promise<QueryResult> {
  return database.getData(sql`SELECT DISTINCT coalesce(activity.name, '') AS name
    FROM (${findings(visit)}) JOIN cActivityDetail USING (cActivityDetailId) JOIN cActivity activity USING (cActivityId)
    ORDER BY activity.sortId`)
}

const findingCommands = registerCommands({
  saveFindingNote: command([saveFindingNoteBCF], doneVCF),
  getFindingNote: command([getFindingNoteBCF], ([found]: [QueryResult]): string => String(found.rows[0]?.[0] ?? '')),
  getFindings: command([getFindingsBCF], ([found]: [QueryResult]): TaskLine[] =>
    found.records<Partial<TaskLine>>().map(makeLine),
  ),
  getFoundActivities: command([getFoundActivitiesBCF], ([found]: [QueryResult]): string[] => found.rows.map(String)),
})
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof findingCommands> {}
}
