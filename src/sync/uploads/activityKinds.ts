/*
 * Tells the upload chain how rack links, activity results with their answers, and the recap mails
 * of commitments reach the office. Conditions in SQL choose the rows, and the fields are read as
 * one JSON text, which is compared with the row again before an answer is applied. The statements
 * of alsoChanges run in the same transaction as the confirmation, ahead of it. The kinds depend on
 * each other: a result is held back while its miscId is the negative id of a rack link, and a
 * recap while its result is still waiting.
 */
import { signatureOf } from '../../database/accountCodes'
import { activityStatus, activityType, resultFlag } from '../../database/activityCodes'
import { iZOR } from '../../database/iZOR'
import { deleteSignatures } from '../../database/signatureData'
import { isMerchandising } from '../../framework/environment'
import { raw, sql, type Sql, type SqlValue } from '../../framework/sql'
import { Lang, type Phrase } from '../../lang/lang'
import { columns, leftOut, orMinusOne, uploadKind, waiting, type Answer, type Sent, type Values } from './uploadKind'

/**
 * A link under a negative id counts as pending whatever its SyncFlag says. If link -4 is answered
 * with 812, the row becomes 812, and so does miscId -4 in the results of the same activity and
 * account, which ends their wait.
 */
const rackLink = uploadKind({
  title: 'Activity_Rack', isNumbered: true, announced: true, done: 'Sent', table: 'cActivityRackXref',
  key: 'cActivityRackXrefId', isKept: isMerchandising, pending: `${waiting} OR cActivityRackXrefId < 0`,
  request: 'newActivityRackXref', form: { root: 'DatasetRackXref' }, seconds: 30, minutes: 2,
  fields: {
    ...columns(
      'cActivityRackXrefId', 'cActivityId', 'cItemRetailRackLocationXrefId', 'cAccountId', 'name', 'active', 'quantity',
      'SyncFlag',
    ),
  },
  // The number means other things in the results of other activities.
  references: [['cActivityResult', 'miscId', `EXISTS (SELECT 1 FROM cActivityRackXref AS link
    WHERE link.cActivityId = cActivityResult.cActivityId AND link.cAccountId = cActivityResult.cAccountId)`]],
})

const typeNames: Record<number, Phrase> = {
  [activityType.note]: 'Message', [activityType.survey]: 'Survey', [activityType.productScan]: 'Product_Scan',
  [activityType.optionalSurvey]: 'Photo Survey', [activityType.rackAuthorization]: 'Auth Scan',
  [activityType.commitment]: 'Commitment Survey', [activityType.adHoc]: 'Survey', [activityType.contract]: 'Contract',
}

/**
 * A code without a phrase above is shown as it stands.
 */
const typeName = (type: SqlValue): string =>
  (typeNames[Number(type)] ? Lang.trans(typeNames[Number(type)]) : String(type ?? ''))

const kept = ['resultValue', 'miscValue', 'miscValue2', 'resultValueDisplay']
/**
 * group(2) gives cActivityResultIdH2, resultValueH2 and so on, so the result's id moves along with
 * its values.
 */
const group = (n: number): string[] => ['cActivityResultId', ...kept].map((column) => `${column}H${n}`)

/**
 * The last three answers to each line of an activity move back by one, and this result's come first. After a lost
 * answer a download may have brought them already. Of a custom scan the third place holds what the office has worked
 * out, and stays.
 */
function rotateHistory({ id, row }: Sent, arId: Answer[string]): Sql[] {
  // Only lines that this result answers move. One is passed over when its first place already has
  // arId while the result has no office number yet, as a download after a lost answer leaves it.
  // Without the coalesce an empty first place would make the comparison null, and a line with no
  // history so far would be left out.
  const lines = sql`cAccountId = ${row.cAccountId} AND cActivityId = ${row.cActivityId}
    AND cActivityDetailId IN (SELECT cActivityDetailId FROM cActivityResultDetail WHERE cActivityResultId = ${id})
    AND NOT (coalesce(cActivityResultIdH1 = ${arId}, false)
      AND EXISTS (SELECT 1 FROM cActivityResult WHERE cActivityResultId = ${id}
      AND coalesce(cImpActivityResultId, 0) <= 0))`
  const move = (to: number, from: number) =>
    raw(group(to).map((column, index) => `${column} = ${group(from)[index]}`).join(', '))
  // If a result answers a line more than once, the answer with the lowest id counts.
  const answer = (column: string) => sql`${raw(column)}H1 = (
    SELECT ${raw(column)} FROM cActivityResultDetail AS answer
    WHERE answer.cActivityResultId = ${id} AND answer.cActivityDetailId = cActivityResultDetailHistory.cActivityDetailId
    ORDER BY cActivityResultDetailId LIMIT 1)`
  const [value, misc, misc2, display] = kept.map(answer)
  const isCustomScan = row.cActivityTypeId === activityType.customScan
  // The oldest place is filled first, or a newer answer would overwrite one that hasn't moved yet.
  // With results 7, 6, 5 in the places and 8 coming in, they end as 8, 7, 6, for a custom scan as
  // 8, 7, 5. The first place changes last also because the choice of lines looks at it.
  return [
    ...(isCustomScan ? [] : [sql`UPDATE cActivityResultDetailHistory SET ${move(3, 2)} WHERE ${lines}`]),
    sql`UPDATE cActivityResultDetailHistory SET ${move(2, 1)} WHERE ${lines}`,
    sql`UPDATE cActivityResultDetailHistory SET ${value}, ${misc}, ${misc2}, ${display}, cActivityResultIdH1 = ${arId}
      WHERE ${lines}`,
  ]
}

/** With their answers and signatures. */
function removeResults(chosen: Sql): Sql[] {
  const results = sql`SELECT cActivityResultId FROM cActivityResult WHERE ${chosen}`
  // The results go last: the statements before look up their ids in cActivityResult, and would
  // find none once the rows are gone.
  return [
    deleteSignatures(signatureOf.result, results),
    sql`DELETE FROM cActivityResultDetail WHERE cActivityResultId IN (${results})`,
    sql`DELETE FROM cActivityResult WHERE ${chosen}`,
  ]
}

/**
 * Only for this type does removeTakenUp match miscId with officeResultId; in a contract, for one,
 * the same column points to a contract number.
 */
const isAdHoc = ({ row }: Sent): boolean => row.cActivityTypeId === activityType.adHoc
/** An ad hoc survey that needn't stay here once the office has it. */
const leaves = (sent: Sent): boolean => isAdHoc(sent) && sent.row.syncFlag === resultFlag.removed
/** Once it is sent, the earlier one that it has taken up stands in no list any more. */
const removeTakenUp = (sent: Sent): Sql[] => (isAdHoc(sent) && Number(sent.row.miscId) > 0
  ? removeResults(sql`officeResultId = ${sent.row.miscId}`)
  : [])

/**
 * Null without a signature. It is part of the text that is compared after the answer, so a
 * signature changed meanwhile makes the result go up again.
 */
const sign = `(SELECT image FROM cImage WHERE pkTypeId = ${signatureOf.result} AND pkId = cActivityResultId)`
/**
 * json() keeps the inner object an object; as plain text it would stand in the row as one quoted
 * string. Without a row in cActivityResultMisc it is null.
 */
const extraValues = `json((
  SELECT json_object('intVal', ${orMinusOne('intVal')}, 'intVal2', ${orMinusOne('intVal2')}, 'varVal', varVal,
    'varVal2', ${orMinusOne('varVal2')}, 'memo', ${orMinusOne('memo')})
  FROM cActivityResultMisc WHERE cActivityResultMisc.cActivityResultId = cActivityResult.cActivityResultId))`
/** A number of 0 says as little as an empty text; a text that says "0" is an answer. */
const emptyIsMinusOne = (column: string): string =>
  `CASE WHEN ${column} = '' OR (typeof(${column}) <> 'text' AND ${column} = 0) THEN -1 ELSE ${column} END`

/**
 * Ready are completed results with at least one answer whose visit has ended. A negative miscId
 * holds one back only as long as the contract number or rack link with that id exists here. The
 * result keeps its own id, and the office's numbers go into columns of their own. With equal start
 * times abs() puts -3 after -2, and the history is moved in that same order.
 */
const result = uploadKind({
  title: 'ActivityReNo', announced: true, done: 'Sent', table: 'cActivityResult', key: 'cActivityResultId',
  keepsId: true, isKept: isMerchandising,
  // The last one sent holds the newest answers.
  order: 'startDateTime, abs(cActivityResultId)',
  pending: `cActivityStatusId = ${activityStatus.complete} AND (${waiting} OR cImpActivityResultId <= 0)
    AND EXISTS (SELECT 1 FROM cActivityResultDetail AS answer
    WHERE answer.cActivityResultId = cActivityResult.cActivityResultId)
    AND EXISTS (SELECT 1 FROM cAccountStartEndTime AS visit
      WHERE visit.cAccountStartEndTimeId = cActivityResult.cAccountStartEndTimeId AND visit.endDateTime IS NOT NULL)`,
  unfinished: `${waiting} OR SyncFlag = 2`,
  waits: `miscId < 0 AND CASE cActivityTypeId WHEN ${activityType.contract}
    THEN EXISTS (SELECT 1 FROM cContractNumber WHERE cContractNumberId = cActivityResult.miscId)
    ELSE EXISTS (SELECT 1 FROM cActivityRackXref WHERE cActivityRackXrefId = cActivityResult.miscId) END`,
  listing: {
    TypeId: 2, type: 'cActivityTypeId', typeName,
    Company: '(SELECT name FROM cAccount WHERE cAccount.cAccountId = cActivityResult.cAccountId)', name2: 'name',
    date: 'startDateTime',
  },
  request: 'newActivityResult', form: { root: 'DatasetActivityResult' }, minutes: 3,
  fields: {
    ...columns(
      'cActivityResultId', 'cAccountId', 'cActivityId', 'cActivityTypeId', 'cActivityStatusId', 'cActivityCycleId',
      'cAccountStartEndTimeId', 'miscId', 'startDateTime', 'endDateTime', 'modifyDateTime', 'insertDateTime',
      'syncFlag',
    ),
    sign, extra: extraValues, ...leftOut('cActivityGroupId', 'name', 'cImpActivityResultId', 'officeResultId'),
  },
  lines: {
    table: 'cActivityResultDetail', key: 'cActivityResultId', record: 'DatasetActivityResultDetail',
    noneReason: 'gen_msg_30',
    fields: {
      ...columns(
        'cActivityResultDetailId', 'cActivityResultId', 'cActivityDetailId', 'resultValueTypeId', 'cItemId',
        'resultValue',
      ),
      miscValue: emptyIsMinusOne('miscValue'), miscValue2: emptyIsMinusOne('miscValue2'),
      ...columns('resultValueDisplay', 'resultValue2'),
      ...leftOut('resultValue2Display', 'code', 'auditValue', 'auditValueDisplay', 'miscValueDisplay'),
    },
  },
  // Lays the values of extra flat beside the others, as the XML gets one node for each field; null
  // adds nothing. Only the posted copy changes: alsoChanges and the comparison still work with the
  // row as it was read.
  shape: ({ extra, ...row }) => ({ ...row, ...(extra as unknown as Values | null) }),
  // rotateHistory comes before the update, as it reads cImpActivityResultId to see whether the
  // result was confirmed earlier. A survey that leaves moves no history, and the SyncFlag update
  // that follows finds no row.
  alsoChanges: (sent, { iId, arId }) => [
    ...(leaves(sent)
      ? removeResults(sql`cActivityResultId = ${sent.id}`)
      : [
          ...rotateHistory(sent, arId),
          sql`UPDATE cActivityResult SET cImpActivityResultId = ${iId}, officeResultId = ${arId},
            modifyDateTime = ${iZOR.now()} WHERE cActivityResultId = ${sent.id}`,
        ]),
    ...removeTakenUp(sent),
  ],
  tells: (_, { iId }) => [{ text: `${Lang.label('zor_cen_actno')} ${iId}` }],
})

/** A customer hears of a commitment once the office has it. */
const recap = uploadKind({
  title: 'gen_msg_104', table: 'cActivityRecap', key: 'cActivityResultId', keepsId: true, isKept: isMerchandising,
  pending: `NOT EXISTS (SELECT 1 FROM cActivityResult AS result
    WHERE result.cActivityResultId = cActivityRecap.cActivityResultId AND ${waiting})`,
  request: 'sendEmail', form: 'mail', minutes: 6, fields: { ...columns('cActivityResultId', 'recipients', 'page') },
  // isSent plays no part here: once the answer is accepted the recap goes, so a failed mail isn't
  // tried again.
  alsoChanges: ({ id }) => [sql`DELETE FROM cActivityRecap WHERE cActivityResultId = ${id}`],
  tells: (_, { isSent, msg }) =>
    isSent === 1
      ? [{ text: Lang.trans('gen_msg_97') }]
      : [{ text: `${Lang.label('gen_msg_98')} ${msg}`, isError: true }],
})

export const activityKinds = { rackLink, result, recap }
