import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isBOJ } from '../../framework/environment'
import { sql } from '../../framework/sql'
import { kindOf, type Option } from './answerKinds'
import { earlierLines, savedLines, templateLines, type LinesWanted } from './lineQueries'
import { NOT_APPLICABLE, UNANSWERED, type Question } from './lines'

/** What a survey shows and asks, and what it knows from earlier visits. */

interface ResultLines extends LinesWanted {
  /** 0 without a result; below 0 the office's result whose answers are taken up again. */
  cActivityResultId: number
}

async function getActivityResultDetailByIdBCF(wanted: ResultLines): Promise<QueryResult> {
  const { cActivityResultId: result } = wanted
  if (result > 0) return database.getData(savedLines(wanted, result))
  return database.getData(result < 0 && !isBOJ ? earlierLines(wanted, -result) : templateLines(wanted))
}

/** Where nobody answers, "NA" always means ruled out: earlier versions stored an answer beside it. */
const getActivityResultDetailByIdVCF = ([found]: [QueryResult]): Question[] =>
  found.records<Question>().map((line) => (kindOf(line).startsAnswered
    ? { ...line, resultValue: line.resultValueDisplay === NOT_APPLICABLE ? UNANSWERED : 1 }
    : line))

/** Whether a result still waits for the office; nothing when it is gone. */
async function getResultStateBCF(cActivityResultId: number): Promise<QueryResult> {
  return database.getData(
    sql`SELECT coalesce(SyncFlag, 1) FROM cActivityResult WHERE cActivityResultId = ${cActivityResultId}`,
  )
}

/** The options of a question, by name. */
async function getActivityLegendXrefByIdBCF(cActivityLegendId: number): Promise<QueryResult> {
  return database.getData(sql`SELECT cActivityLegendXrefId AS Id, name FROM cActivityLegendXref
    WHERE cActivityLegendId = ${cActivityLegendId} AND active = 1 ORDER BY name`)
}

interface NewOption {
  cActivityLegendId: number
  name: string
}

/** An option that the user misses. It stays on this device; -1 would say that nobody has answered. */
async function saveActivityLegendXrefBCF({ cActivityLegendId, name }: NewOption): Promise<QueryResult> {
  return database.setData(sql`
    INSERT INTO cActivityLegendXref (cActivityLegendXrefId, cActivityLegendId, name, active, SyncFlag)
    SELECT min(coalesce(min(cActivityLegendXrefId), -1), -1) - 1, ${cActivityLegendId}, ${name}, 1, 1
    FROM cActivityLegendXref`)
}

interface CountWanted {
  cAccountStartEndTimeId: number
  cActivityLegendId: number
}

/** How many products the visit has found on the shelf, by the rating under which they were looked for. */
async function getRatingSKUCountBCF({ cAccountStartEndTimeId, cActivityLegendId }: CountWanted): Promise<QueryResult> {
  return database.getData(sql`SELECT count(*) FROM cActivityResult
    JOIN cActivityResultDetail USING (cActivityResultId) JOIN cActivityDetail USING (cActivityDetailId)
    WHERE cAccountStartEndTimeId = ${cAccountStartEndTimeId} AND cActivityLegendId = ${cActivityLegendId}
      AND resultValue IN (2, 4, 5)`)
}

interface AuditQuestion extends Option {
  isDefault: number
}

async function getAuditQuestionsBCF(cAuditId: number): Promise<QueryResult> {
  return database.getData(sql`SELECT cAuditQuestionId AS Id, name, isDefault FROM cAuditQuestion
    WHERE cAuditId = ${cAuditId} AND active = 1 ORDER BY name`)
}

const surveyCommands = registerCommands({
  getActivityResultDetailById: command([getActivityResultDetailByIdBCF], getActivityResultDetailByIdVCF),
  getResultState: command([getResultStateBCF], ([found]: [QueryResult]): number | undefined =>
    found.rows[0] ? Number(found.rows[0][0]) : undefined,
  ),
  getActivityLegendXrefById: command([getActivityLegendXrefByIdBCF], ([found]: [QueryResult]): Option[] =>
    found.records(),
  ),
  saveActivityLegendXref: command([saveActivityLegendXrefBCF], (): void => {}),
  getRatingSKUCount: command([getRatingSKUCountBCF], ([found]: [QueryResult]): number => Number(found.rows[0][0])),
  getAuditQuestions: command([getAuditQuestionsBCF], ([found]: [QueryResult]): AuditQuestion[] => found.records()),
})

declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof surveyCommands> {}
}
