import { resultFlag } from '../../database/activityCodes'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { raw, sql, type Sql } from '../../framework/sql'
import { shownAnswer } from './answerKinds'
import { chosenWords } from './lineQueries'
import type { ActivityResult } from './openActivity'

/** What ad hoc surveys were answered with: here, and at earlier visits whose answers can be taken up again. */

interface AdHocWanted {
  cActivityId: number
  cAccountId: number
  /** The chain whose other stores are listed, too; 0 or less for none. */
  chainId: number
}

/** Of an earlier result the number is below 0: only the office has it. The store may be a sister of the visited one. */
type ResultValues = Pick<
  ActivityResult,
  | 'cActivityResultId'
  | 'cAccountId'
  | 'cImpActivityResultId'
  | 'miscId'
  | 'startDateTime'
  | 'endDateTime'
  | 'modifyDateTime'
  | 'insertDateTime'
  | 'SyncFlag'
>

export interface AdHocEntry extends ResultValues {
  /** The answer to the first question. */
  name: string
  answers: { question: string; answer: string }[]
}

const legendType = raw(`coalesce((
  SELECT cActivityLegendTypeId FROM cActivityLegend WHERE cActivityLegendId = detail.cActivityLegendId), 0)`)

const ofStores = (table: string, { cAccountId, chainId }: AdHocWanted): Sql => {
  const account = raw(`${table}.cAccountId`)
  const sisters =
    chainId > 0 ? sql` OR ${account} IN (SELECT cAccountId FROM cAccount WHERE parentId = ${chainId})` : raw('')
  return sql`(${account} = ${cAccountId}${sisters})`
}

/** What was taken up again isn't offered a second time. */
const earlierResults = (wanted: AdHocWanted): Sql => sql`
  SELECT -cActivityResultIdH1 AS cActivityResultId, earlier.cAccountId, 0 AS cImpActivityResultId,
    cActivityResultIdH1 AS miscId,
    '' AS startDateTime, '' AS endDateTime, '' AS modifyDateTime, '' AS insertDateTime, 1 AS SyncFlag,
    detail.lineNumber AS lineNumber, ${legendType} AS cActivityLegendTypeId, coalesce(detail.details, '') AS question,
    coalesce(${chosenWords('earlier')}, nullif(earlier.miscValue2H1, ''), earlier.resultValueDisplayH1, '') AS answer
  FROM cActivityResultDetailHistory earlier JOIN cActivityDetail detail USING (cActivityDetailId)
  WHERE detail.cActivityId = ${wanted.cActivityId} AND ${ofStores('earlier', wanted)} AND cActivityResultIdH1 > 0
    AND NOT EXISTS (
      SELECT 1 FROM cActivityResult again
      WHERE again.miscId = cActivityResultIdH1 AND again.cActivityId = detail.cActivityId
        AND (again.cAccountId = earlier.cAccountId OR again.SyncFlag <> ${resultFlag.removed}))`

/** What was sent stands in the history, from which it can be taken up again. */
const isElsewhere = raw(`(
  EXISTS (SELECT 1 FROM cActivityResultDetailHistory sent WHERE sent.cAccountId = result.cAccountId
    AND sent.cActivityId = result.cActivityId AND sent.cActivityResultIdH1 = result.officeResultId)
  OR EXISTS (SELECT 1 FROM cActivityResult again
    WHERE again.cActivityId = result.cActivityId AND again.miscId = result.officeResultId))`)

const ownResults = (wanted: AdHocWanted): Sql => sql`
  SELECT result.cActivityResultId, result.cAccountId, coalesce(cImpActivityResultId, 0), coalesce(miscId, 0),
    coalesce(startDateTime, ''), coalesce(endDateTime, ''), coalesce(modifyDateTime, ''), coalesce(insertDateTime, ''),
    coalesce(SyncFlag, 1), detail.lineNumber, ${legendType}, coalesce(detail.details, ''),
    coalesce(answer.resultValueDisplay, '')
  FROM cActivityResult result
  JOIN cActivityResultDetail answer USING (cActivityResultId) JOIN cActivityDetail detail USING (cActivityDetailId)
  WHERE result.cActivityId = ${wanted.cActivityId} AND ${ofStores('result', wanted)}
    AND coalesce(SyncFlag, 1) <> ${resultFlag.removed} AND NOT ${isElsewhere}`

async function getActivityAdHockBCF(wanted: AdHocWanted): Promise<QueryResult> {
  return database.getData(
    sql`${earlierResults(wanted)} UNION ${ownResults(wanted)} ORDER BY cActivityResultId, lineNumber`,
  )
}

interface Row extends ResultValues {
  lineNumber: number
  cActivityLegendTypeId: number
  question: string
  answer: string
}

/** An entry is known by its first answer: without one it isn't listed. */
function getActivityAdHockVCF([found]: [QueryResult]): AdHocEntry[] {
  const results = new Map<number, Row[]>()
  for (const row of found.records<Row>()) {
    results.set(row.cActivityResultId, [...(results.get(row.cActivityResultId) ?? []), row])
  }
  const groups = [...results.values()]
  const hasMore = groups.some(({ length }) => length > 1)
  return groups
    .filter(([first, second]) => first.answer !== '' && (second || !hasMore))
    .map((lines) => {
      const [first, ...others] = lines
      const { lineNumber: _line, cActivityLegendTypeId: _type, question: _question, answer: name, ...result } = first
      return {
        ...result,
        name,
        answers: others.map((line) => ({ question: line.question, answer: shownAnswer(line, line.answer) })),
      }
    })
}

/** An earlier result that the user has removed. */
async function deleteActivityHistoryByIdBCF(officeResultId: number): Promise<QueryResult> {
  return database.setData(sql`DELETE FROM cActivityResultDetailHistory WHERE cActivityResultIdH1 = ${officeResultId}`)
}

const adHocCommands = registerCommands({
  getActivityAdHock: command([getActivityAdHockBCF], getActivityAdHockVCF),
  deleteActivityHistoryById: command([deleteActivityHistoryByIdBCF], (): void => {}),
})

declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof adHocCommands> {}
}
