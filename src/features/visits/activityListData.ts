import { activityStatus, activityType } from '../../database/activityCodes'
import { GetSetting } from '../../database/settings'
import { daysAgo, holdsToday } from '../../database/validToday'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isBOJ, isQEL } from '../../framework/environment'
import { joinSql, raw, sql, type Sql } from '../../framework/sql'
import { hasAnswers, hasProducts } from '../activities/scans/scanQueries'
import { contracts } from './contractRows'
import { auditTask, openTasks, timeEntries } from './otherRows'
import { all, rowsFor, withoutResult, type Columns, type Rows } from './rowColumns'

/** Whose list it is, and for which kind of visit. */
export interface ListRequest {
  cAccountId: number
  cActivityGroupId: number
  /**
   * Days for which a result counts; 0 takes the company's usual number. It is the customer's number of weeks from one
   * visit to the next: the results must be out of the way by then, or the next visit couldn't just start.
   */
  frequency: number
  /** The customer's main address does what was assigned to it; every other one does all that the group has. */
  isPrimary: boolean
  /** The visit on show. It may have recorded nothing that this list knows it by. */
  shown?: number
}

/** The group of the visits that are about promotions only. */
const PROMOTIONS = 2

const currentCycles = sql`SELECT cActivityCycleId FROM cActivityCycle
  WHERE active = 1 AND ${holdsToday('dateFrom', 'dateTo')}`
const inCycle = sql`JOIN cActivityCycleXref cycle ON cycle.cActivityId = activity.cActivityId AND cycle.active = 1
  AND cycle.cActivityCycleId IN (${currentCycles})`
const [onceACycle, inTurn] = [raw('activity.frequency = 0'), raw('activity.frequency <> 0')]
const sameCycle = raw('result.cActivityCycleId = cycle.cActivityCycleId')
/** A visit that goes on keeps its results, however long ago it began: they would be asked for, and stored, again. */
const isOfOpenVisit = raw(`result.cAccountStartEndTimeId IN (
  SELECT cAccountStartEndTimeId FROM cAccountStartEndTime WHERE endDateTime IS NULL)`)
const isOfTurn = sql`(result.startDateTime >= ${daysAgo(raw('activity.frequency'))} OR ${isOfOpenVisit})`

const isOf = (...types: number[]): Sql => raw(`activity.cActivityTypeId IN (${types.join(', ')})`)
/** What customers can get without having been named. */
const isGeneral = isOf(
  activityType.note,
  activityType.survey,
  activityType.productScan,
  activityType.optionalSurvey,
  activityType.customScan,
  activityType.rackScan,
)

interface Conditions {
  /** A result of an earlier visit does for as long as its days last. */
  isRecent: Sql
  sameGroup: Sql
  ofGroup: Sql
  /** A visit for promotions shows its own activities only; every other one those of all groups. */
  ofPromotions: Sql
}

function conditionsOf({ cActivityGroupId: group, frequency }: ListRequest): Conditions {
  const days = frequency || Number(GetSetting('SalesRepFrequency')) || 4
  const ofGroup = sql`activity.cActivityGroupId = ${group}`
  return {
    isRecent: sql`(result.startDateTime >= ${daysAgo(days)} OR ${isOfOpenVisit})`,
    sameGroup: sql`result.cActivityGroupId = ${group}`,
    ofGroup,
    ofPromotions: group === PROMOTIONS ? ofGroup : raw('TRUE'),
  }
}

const line = raw('FROM cActivityDetail line WHERE line.cActivityId = activity.cActivityId AND line.active = 1')
/** A commitment has questions before it, or something that somebody sells. */
const canCommit = sql`EXISTS (SELECT 1 ${line} AND (CAST(coalesce(line.cItemId, 0) AS INTEGER) = 0 OR EXISTS (
  SELECT 1 FROM cItemVendor sold JOIN cItem USING (cItemId) JOIN cAccount USING (cAccountId)
  WHERE sold.cItemId = line.cItemId AND cItem.active = 1)))`
const lacksAnswers = sql`(${isOf(activityType.customScan)} AND NOT ${hasAnswers})`
const canBeDone = sql`(NOT ${lacksAnswers} AND (
  result.cActivityResultId > 0 OR CASE WHEN ${isOf(activityType.note)} THEN TRUE
  WHEN ${isOf(activityType.productScan, activityType.customScan, activityType.rackScan)} THEN ${hasProducts}
  WHEN ${isOf(activityType.commitment)} THEN ${canCommit} ELSE EXISTS (SELECT 1 ${line}) END))`
/** What nobody can do would hold a visit open for ever. */
const required = sql`iif(${canBeDone}, activity.required, 0)`
/** Of several product scans those without a product don't count. */
const status = sql`CASE WHEN ${lacksAnswers} AND result.cActivityStatusId = ${activityStatus.incomplete}
  THEN ${activityStatus.notStarted} ELSE coalesce(result.cActivityStatusId, iif(
    ${isOf(activityType.productScan)} AND NOT ${hasProducts}, ${activityStatus.notStarted}, ${activityStatus.pending}))
  END`

function planned(
  { row, activities, result, isAssigned }: Rows,
  { isRecent, sameGroup, ofGroup }: Conditions,
  isPrimary: boolean,
): Sql[] {
  const isGiven = isPrimary ? sql`(activity.assignToAll = 1 OR ${isAssigned})` : raw('TRUE')
  const condition = all(isGeneral, ofGroup, isGiven)
  const columns: Columns = { required, cActivityStatusId: status }
  return [
    row(columns, activities(all(condition, onceACycle), sql`${inCycle} ${result(isRecent, sameCycle, sameGroup)}`)),
    row({ ...columns, cActivityCycleId: '0' }, activities(all(condition, inTurn), result(isOfTurn, sameGroup))),
  ]
}

/** They can be answered any number of times, so none of the results stands in the row. */
function adHocSurveys({ row, activities, isAssigned }: Rows, { ofGroup }: Conditions): Sql[] {
  const columns: Columns = { ...withoutResult, cActivityStatusId: String(activityStatus.notStarted), SyncFlag: '1' }
  const condition = all(isOf(activityType.adHoc), ofGroup, isAssigned)
  return [
    row(columns, activities(all(condition, onceACycle), inCycle)),
    row({ ...columns, cActivityCycleId: '0' }, activities(all(condition, inTurn))),
  ]
}

const commitments = (
  { row, activities, result, isAssigned }: Rows,
  { isRecent, sameGroup, ofPromotions }: Conditions,
): Sql =>
  row(
    {
      required,
      miscId: 'coalesce(extra.cActivityResultId, 0)',
      intVal: 'extra.intVal',
      intVal2: 'extra.intVal2',
      varVal: 'extra.varVal',
      varVal2: 'extra.varVal2',
      memo: 'extra.memo',
    },
    activities(
      all(isOf(activityType.commitment), ofPromotions, isAssigned),
      sql`${inCycle} ${result(isRecent, sameCycle, sameGroup)}
        LEFT JOIN cActivityResultMisc extra ON extra.cActivityResultId = result.cActivityResultId`,
    ),
  )

/** Nobody can scan a rack without its grid, or one that the chain has given up, or on which it wants nothing. */
const isWanted = raw(`EXISTS (SELECT 1 ${line.text} AND line.cItemId > 0) AND rack.cItemRetailRackLocationXrefId IN (
  SELECT cItemRetailRackLocationXrefId FROM cItemRetailRackLocationXref place
  JOIN cItemRetailRack kind USING (cItemRetailRackId) JOIN cItemRetailLocation location USING (cItemRetailLocationId)
  JOIN cItemRetailRackLocationItemXref position USING (cItemRetailRackLocationXrefId) JOIN cItem item USING (cItemId)
  WHERE place.active = 1 AND kind.active = 1 AND location.active = 1 AND position.active = 1 AND item.active = 1)`)

/** A rack belongs to the activity that it was recorded for: nobody could scan it in another. */
const racks = ({ account, row, activities, result, isAssigned }: Rows, { isRecent, ofGroup }: Conditions): Sql => row(
  { miscId: 'rack.cActivityRackXrefId' },
  activities(all(isOf(activityType.rackAuthorization), ofGroup, isAssigned), sql`${inCycle}
    LEFT JOIN cActivityRackXref rack ON rack.cAccountId = ${account} AND rack.cActivityId = activity.cActivityId
      AND rack.active = 1 AND rack.quantity <> 0 AND ${isWanted}
    ${result(isRecent, sameCycle, raw('result.miscId = rack.cActivityRackXrefId'))}`),
)

/** Auditors check what was found before. */
function earlierAnswers(
  { account, row, activities, audit }: Rows,
  { isRecent, sameGroup, ofPromotions }: Conditions,
): Sql {
  const lines = raw('cActivityDetail line WHERE line.cActivityId = activity.cActivityId AND line.active = 1')
  const wasAnswered = sql`EXISTS (SELECT 1 FROM cActivityResultDetailHistory earlier
    WHERE earlier.cAccountId = ${account} AND earlier.cActivityId = activity.cActivityId)`
  const wasScanned = sql`(${isOf(activityType.productScan)} AND EXISTS (SELECT 1 FROM cActivityAccount assigned
      WHERE assigned.cActivityId = activity.cActivityId AND assigned.cAccountId = ${account} AND assigned.active = -1)
    AND EXISTS (SELECT 1 FROM ${lines} AND line.cItemId IN (
      SELECT cItemId FROM cActivityResultScanHistory WHERE cAccountId = ${account})))`
  return row(
    {
      cActivityStatusId: String(activityStatus.audit),
      endDateTime: 'NULL',
      cImpActivityResultId: 'NULL',
      miscId: '0',
      startDateTime: 'NULL',
      modifyDateTime: 'NULL',
      insertDateTime: 'NULL',
      SyncFlag: '0',
      required: '0',
      sortId: 'activity.sortId + 100000',
    },
    activities(
      sql`EXISTS (SELECT 1 FROM ${lines}) AND ${ofPromotions} AND (${wasAnswered} OR ${wasScanned})`,
      sql`${inCycle} ${audit(isRecent, sameCycle, sameGroup)}`,
    ),
  )
}

/** All that a visit finds in the database, in one query. */
export async function getAccountActivityBCF(request: ListRequest): Promise<QueryResult> {
  const rows = rowsFor(request.cAccountId)
  const conditions = conditionsOf(request)
  const sources = [
    ...planned(rows, conditions, request.isPrimary),
    ...adHocSurveys(rows, conditions),
    commitments(rows, conditions),
    racks(rows, conditions),
    timeEntries(rows),
    ...contracts(rows, conditions.isRecent),
    ...(isBOJ ? [earlierAnswers(rows, conditions), auditTask(rows)] : []),
    ...(isQEL ? [openTasks(rows)] : []),
  ]
  return database.getData(sql`${joinSql(sources, ' UNION ')} ORDER BY sortId, cActivityTypeId`)
}
