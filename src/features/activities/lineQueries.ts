import { activityType, questionType } from '../../database/activityCodes'
import { iZOR } from '../../database/iZOR'
import { isBOJ } from '../../framework/environment'
import { joinSql, raw, sql, type Sql } from '../../framework/sql'
import { UNANSWERED } from './lines'

/** What is joined to the lines of an activity, and the columns that this gives them. */
interface Piece {
  joins?: Sql
  columns: Sql
  /** Which lines belong to the family. */
  condition?: Sql
}

/** Columns that are texts, also where the database holds nothing. */
const texts = (table: string, ...names: string[]): Sql =>
  raw(names.map((name) => `coalesce(${table}.${name}, '') AS ${name}`).join(', '))
const noTexts = (...names: string[]): Sql => raw(names.map((name) => `'' AS ${name}`).join(', '))

/** The office's own lines of an activity. */
const planned: Piece = {
  columns: sql`detail.cActivityDetailId, detail.lineNumber, ${texts('detail', 'details')}, ${noTexts('code')}`,
}

/** What an answer says, beside its value. */
const answerTexts = [
  'miscValue', 'miscValue2', 'resultValueDisplay', 'resultValue2Display', 'auditValue', 'auditValueDisplay',
  'miscValueDisplay',
]

const newLine = raw('-detail.lineNumber AS cActivityResultDetailId, 1 AS resultValueTypeId, detail.cItemId')

const unanswered: Piece = {
  columns: sql`${newLine}, ${UNANSWERED} AS resultValue, ${UNANSWERED} AS resultValue2,
    ${noTexts(...answerTexts)}`,
}

const answered: Piece = {
  columns: sql`answer.cActivityResultDetailId, answer.resultValueTypeId, answer.cItemId, answer.resultValue,
    answer.resultValue2, ${texts('answer', ...answerTexts)}`,
}

/** In ad hoc surveys the user adds the option that is missing. */
const hasNothingToChoose = raw(`legend.cActivityLegendTypeId IN (${questionType.option}, ${questionType.options})
  AND NOT EXISTS (SELECT 1 FROM cActivityLegendXref choice
    WHERE choice.cActivityLegendId = detail.cActivityLegendId AND choice.active = 1)
  AND NOT EXISTS (SELECT 1 FROM cActivity activity
    WHERE activity.cActivityId = detail.cActivityId AND cActivityTypeId = ${activityType.adHoc})`)

/** How each question is answered, and which other one it depends on. */
const legend: Piece = {
  joins: raw('LEFT JOIN cActivityLegend legend ON legend.cActivityLegendId = detail.cActivityLegendId'),
  columns: sql`detail.cActivityLegendId,
    iif(${hasNothingToChoose}, ${questionType.nothingToChoose}, coalesce(legend.cActivityLegendTypeId, 0))
      AS cActivityLegendTypeId,
    coalesce(legend.name, '') AS legendname, nullif(legend.minValue, '') AS minValue,
    nullif(legend.maxValue, '') AS maxValue,
    coalesce(detail.parentId, 0) AS parentId, detail.parentResult, detail.cOperatorId,
    detail.autoFill, detail.autoFillType, ${texts('detail', 'autoFillValue')}`,
}

/** Options are stored by their numbers: what an earlier answer chose, in words. Nothing for other questions. */
export const chosenWords = (answer: string): Sql => {
  const place = `instr(',' || ${answer}.miscValue2H1 || ',', ',' || choice.cActivityLegendXrefId || ',')`
  return raw(`(SELECT group_concat(name) FROM (
    SELECT choice.name FROM cActivityLegendXref choice JOIN cActivityLegend kind USING (cActivityLegendId)
    WHERE choice.cActivityLegendId = detail.cActivityLegendId AND CASE kind.cActivityLegendTypeId
      WHEN ${questionType.option} THEN choice.cActivityLegendXrefId = ${answer}.resultValueH1
      WHEN ${questionType.options} THEN ${place} > 0 END
    ORDER BY ${place}))`)
}

/** What the customer's last three results said. An ad hoc survey has a row for each: the newest one counts. */
const historyOf = (cAccountId: number): Piece => ({
  joins: sql`LEFT JOIN cActivityResultDetailHistory history ON history.cActivityResultDetailHistoryId = (
    SELECT cActivityResultDetailHistoryId FROM cActivityResultDetailHistory earlier
    WHERE earlier.cAccountId = ${cAccountId} AND earlier.cActivityId = detail.cActivityId
      AND earlier.cActivityDetailId = detail.cActivityDetailId
    ORDER BY cActivityResultIdH1 DESC LIMIT 1)`,
  // Of an option 1 an older office tells only the text.
  columns: sql`history.resultValueH1,
    ${texts('history', 'miscValue2H1', 'resultValueDisplayH2', 'resultValueDisplayH3')},
    coalesce(CASE WHEN history.resultValueH1 > 1 THEN ${chosenWords('history')} END, history.resultValueDisplayH1, '')
      AS resultValueDisplayH1`,
})

/** The audit of a question, if it asks anything. Auditors have a usual one for all that were answered before. */
function audit(): Piece {
  const usual = isBOJ
    ? sql`CASE WHEN history.resultValueDisplayH1 = '-1' THEN 0 ELSE ${Number(iZOR.getSurveyAuditId()) || 0} END`
    : raw('0')
  return {
    // One of them: a question that came twice would be stored twice.
    joins: raw(`LEFT JOIN cActivityDetailAuditXref audit ON audit.cActivityDetailAuditXrefId = (
      SELECT min(cActivityDetailAuditXrefId) FROM cActivityDetailAuditXref
      WHERE cActivityDetailId = detail.cActivityDetailId AND active = 1)`),
    columns: sql`coalesce((SELECT asked.cAuditId FROM cAuditQuestion asked
        WHERE asked.cAuditId = coalesce(audit.cAuditId, ${usual}) AND asked.active = 1 LIMIT 1), 0) AS cAuditId,
      audit.cOperatorId AS auditOperatorId, ${texts('audit', 'auditResultValue')}`,
  }
}

/** Which pieces the lines of each family of activities are made of. */
const families = {
  note: (_: number): Piece[] => [],
  survey: (cAccountId: number): Piece[] => [legend, historyOf(cAccountId), audit()],
  /** The questions before a commitment. Its products have a screen of their own. */
  commitment: (cAccountId: number): Piece[] => [
    { ...legend, condition: raw('CAST(coalesce(detail.cItemId, 0) AS INTEGER) = 0') },
    historyOf(cAccountId),
    audit(),
  ],
}
export type LineFamily = keyof typeof families

const columnsOf = (pieces: Piece[]): Sql => joinSql(pieces.map(({ columns }) => columns))
const joinsOf = (pieces: Piece[]): Sql => joinSql(pieces.flatMap(({ joins }) => joins ?? []), ' ')
const conditionsOf = (pieces: Piece[]): Sql =>
  joinSql([raw('TRUE'), ...pieces.flatMap(({ condition }) => condition ?? [])], ' AND ')

export interface LinesWanted {
  family: LineFamily
  cActivityId: number
  /** Whose history the lines show; 0 for none. */
  cAccountId: number
}

const plannedLines = (cActivityId: number, pieces: Piece[]): Sql => sql`
  SELECT DISTINCT ${columnsOf([planned, ...pieces])} FROM cActivityDetail detail ${joinsOf(pieces)}
  WHERE detail.cActivityId = ${cActivityId} AND detail.active = 1 AND ${conditionsOf(pieces)}
  ORDER BY detail.lineNumber`

/** The lines of an activity that nobody has worked on yet. */
export const templateLines = ({ family, cActivityId, cAccountId }: LinesWanted): Sql =>
  plannedLines(cActivityId, [unanswered, ...families[family](cAccountId)])

/** The lines of a result, as they were stored. */
export const savedLines = ({ family, cAccountId }: LinesWanted, cActivityResultId: number): Sql => {
  const pieces = families[family](cAccountId)
  return sql`SELECT ${columnsOf([planned, answered, ...pieces])}
    FROM cActivityResultDetail answer
    JOIN cActivityDetail detail ON detail.cActivityDetailId = answer.cActivityDetailId ${joinsOf(pieces)}
    WHERE answer.cActivityResultId = ${cActivityResultId} AND ${conditionsOf(pieces)} ORDER BY detail.lineNumber`
}

/** Who signs, and what is photographed, belongs to one visit. */
const ofThatVisit = raw(`legend.cActivityLegendTypeId IN (${questionType.signature}, ${questionType.photos})`)

/** An earlier result of the office, taken up again: its answers are the new lines' own. */
export function earlierLines({ cActivityId }: LinesWanted, officeResultId: number): Sql {
  const taken: Piece = {
    joins: sql`JOIN cActivityResultDetailHistory history
      ON history.cActivityDetailId = detail.cActivityDetailId AND history.cActivityResultIdH1 = ${officeResultId}`,
    columns: sql`${newLine},
      iif(${ofThatVisit}, ${UNANSWERED}, coalesce(history.resultValueH1, ${UNANSWERED})) AS resultValue,
      ${UNANSWERED} AS resultValue2,
      coalesce(history.miscValueH1, '') AS miscValue, coalesce(history.miscValue2H1, '') AS miscValue2,
      iif(${ofThatVisit}, '', coalesce(
        ${chosenWords('history')}, nullif(history.miscValue2H1, ''), history.resultValueDisplayH1, ''))
        AS resultValueDisplay,
      ${noTexts('resultValue2Display', 'auditValue', 'auditValueDisplay', 'miscValueDisplay', 'auditResultValue')},
      ${noTexts('miscValue2H1', 'resultValueDisplayH1', 'resultValueDisplayH2', 'resultValueDisplayH3')},
      0 AS cAuditId, NULL AS auditOperatorId, NULL AS resultValueH1`,
  }
  return plannedLines(cActivityId, [legend, taken])
}
