import { gpsKinds } from '../../database/accountCodes'
import { activityStatus, activityType, resultFlag } from '../../database/activityCodes'
import { documentStatus, documentType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import { makeRecord, type AccountStartEndTime } from '../../database/models'
import { rememberSetting, settingStatements } from '../../database/settings'
import { slots } from '../../database/state'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { logError } from '../../framework/nativeMessages'
import { list, sql, type Sql, type SqlValue } from '../../framework/sql'
import { GetRamdomNumber } from '../../framework/values'
import { deleteResults } from '../activities/resultData'
import { searchOrdersBCF } from '../documentSearch/documentSearchData'
import { photoDeletion } from '../files/photoData'
import { deletionOf, type DocumentToDelete } from '../orders/saving/deletionData'
import { getActivityCreditsBCF } from '../stock/visitItemsData'
import { deleteFindings } from '../tasks/findingData'
import { taskType } from '../tasks/task'
import { makeActivity, type Activity } from './activity'
import { getAccountActivityBCF, type ListRequest } from './activityListData'

/** "account|group" of the visit that runs, for the button that leads back to it. */
const IN_PROGRESS = 'ActivityInProgress'

/** The customer's open visit of this kind, or else the last one whose results still count or that is on show. */
async function getAccountStartEndTimeIdBCF(
  { cAccountId, cActivityGroupId, shown = 0 }: ListRequest,
  [found]: [QueryResult],
): Promise<QueryResult> {
  const recorded = found.records<Activity>().map((row) => row.cAccountStartEndTimeId)
  const visits = [...new Set([...recorded, shown])].filter((visit) => visit > 0)
  return database.getData(sql`SELECT cAccountStartEndTimeId, TypeId, cAccountId, startDateTime, endDateTime, SyncFlag
    FROM cAccountStartEndTime WHERE cAccountId = ${cAccountId} AND TypeId = ${cActivityGroupId}
      AND (endDateTime IS NULL OR cAccountStartEndTimeId IN (${list(visits)}))
    ORDER BY endDateTime IS NOT NULL, startDateTime DESC LIMIT 1`)
}

export interface FoundVisit {
  activities: Activity[]
  visit?: AccountStartEndTime
}

function getAccountActivityResultsVCF(
  [found, visits]: [QueryResult, QueryResult],
  { cActivityGroupId }: ListRequest,
): FoundVisit {
  const [visit] = visits.records<Record<string, SqlValue>>()
  return {
    activities: found.records<Activity>().map((row) => makeActivity({ ...row, cActivityGroupId })),
    visit: visit && makeRecord('AccountStartEndTime', visit),
  }
}

/** A document that was taken in a visit. */
export interface VisitDocument {
  OrderReqId: number
  OrderTypeId: number
  cStatusId: number
  /** The office's number; nothing until it has answered. */
  OrderId: number
  refNumber: string
}

export interface VisitDocuments {
  documents: VisitDocument[]
  hasPhotos: boolean
  /** The activities of an audit that have found what no task says. */
  findings: string[]
  /** Goods were exchanged on an invoice, and no credit says so yet. */
  lacksCredit: boolean
}

function getActivityOrdersVCF(
  [found, exchanges]: [QueryResult, QueryResult],
): Pick<VisitDocuments, 'documents' | 'lacksCredit'> {
  const [exchange] = exchanges.records<{ exchanged: number; credits: number }>()
  return {
    documents: found.records<VisitDocument>(),
    lacksCredit: !!exchange && exchange.exchanged > 0 && exchange.credits === 0,
  }
}

type Visit = Pick<AccountStartEndTime, 'cAccountStartEndTimeId' | 'cAccountId' | 'TypeId'>

async function run(statements: Sql[]): Promise<void> {
  await new DBScript().addStatements(statements).executeSetDataScript()
}

/** The setting says with the visit itself whether one runs, whenever the page closes. */
async function runWithProgress(statements: Sql[], value: string): Promise<void> {
  await run([...statements, ...settingStatements({ name: IN_PROGRESS, value })])
  rememberSetting(IN_PROGRESS, value)
}

/** After one visit another may still be open, which a closed page has left behind. */
async function runToEnd(visit: number, statements: Sql[]): Promise<void> {
  const {
    rows: [[left] = ['']],
  } = await database.getData(sql`SELECT cAccountId || '|' || TypeId FROM cAccountStartEndTime
    WHERE endDateTime IS NULL AND cAccountStartEndTimeId <> ${visit} ORDER BY startDateTime DESC LIMIT 1`)
  await runWithProgress(statements, String(left))
  slots.showPendingBtn(false)
}

/** Starts a visit, which has no number yet, or ends the one that has. A customer has one open visit of a kind. */
async function saveAccountStartEndTimeIdBCF({
  cAccountStartEndTimeId: visit,
  cAccountId,
  TypeId,
}: Visit): Promise<void> {
  if (visit) {
    return runToEnd(visit, [
      sql`UPDATE cAccountStartEndTime SET endDateTime = ${iZOR.now()}
        WHERE cAccountStartEndTimeId = ${visit} AND endDateTime IS NULL`,
    ])
  }
  const start = sql`INSERT INTO cAccountStartEndTime
      (cAccountStartEndTimeId, TypeId, cAccountId, startDateTime, endDateTime, SyncFlag)
    SELECT ${GetRamdomNumber()}, ${TypeId}, ${cAccountId}, ${iZOR.now()}, NULL, 1
    WHERE NOT EXISTS (SELECT 1 FROM cAccountStartEndTime
      WHERE cAccountId = ${cAccountId} AND TypeId = ${TypeId} AND endDateTime IS NULL)`
  const isOfEarlier = sql`cAccountStartEndTimeId IN (SELECT cAccountStartEndTimeId FROM cAccountStartEndTime
    WHERE cAccountId = ${cAccountId} AND TypeId = ${TypeId} AND endDateTime IS NOT NULL)`
  await runWithProgress([start, ...deleteFindings(isOfEarlier)], `${cAccountId}|${TypeId}`)
  slots.showPendingBtn(true)
}

/** The customer of another visit that is still open: a closed page may have left it behind. */
async function getOtherOpenVisitBCF(
  { cAccountId, TypeId }: Pick<Visit, 'cAccountId' | 'TypeId'>,
): Promise<QueryResult> {
  // A customer who isn't here any more holds nobody back: nobody could end that visit.
  return database.getData(sql`SELECT name FROM cAccountStartEndTime visit JOIN cAccount USING (cAccountId)
    WHERE endDateTime IS NULL AND NOT (visit.cAccountId = ${cAccountId} AND visit.TypeId = ${TypeId})
    ORDER BY startDateTime DESC LIMIT 1`)
}

const getOtherOpenVisitVCF = ([found]: [QueryResult]): string => String(found.rows[0]?.[0] ?? '')

interface DeletedVisit {
  /** An approved invoice has to be voided first: its goods have left the stock. */
  isRefused: boolean
}

interface VisitToDelete {
  cAccountId: number
  /** Without one the customer's results go, of all visits: a new one takes their place. */
  visit?: AccountStartEndTime
}

const isApprovedInvoice = ({ OrderTypeId, cStatusId }: DocumentToDelete): boolean =>
  OrderTypeId === documentType.invoice && cStatusId === documentStatus.approved

/** Ad hoc surveys list what was found at every visit: the next one answers others, and replaces none. */
const isFinding = sql`cActivityTypeId IS ${activityType.adHoc}`
/** A contract has its number from then on. Signed anew before the office has it, it would lose its answers. */
const isSignedHere = sql`(cActivityTypeId IS ${activityType.contract} AND coalesce(miscId, 0) <> 0
  AND coalesce(SyncFlag, 1) <> ${resultFlag.sent})`
/** The customer's results whose place a new visit takes. */
const isReplaced = (cAccountId: number): Sql =>
  sql`cAccountId = ${cAccountId} AND NOT (${isFinding} OR ${isSignedHere})`

/** A visit with all that it recorded, or the customer's results. */
async function deleteActivityBCF({ cAccountId, visit }: VisitToDelete): Promise<DeletedVisit> {
  if (!visit) {
    await run(deleteResults(isReplaced(cAccountId)))
    return { isRefused: false }
  }
  const { cAccountStartEndTimeId: id, startDateTime, endDateTime } = visit
  const isAtOffice = sql`${isFinding} AND SyncFlag IS ${resultFlag.sent}`
  const results = deleteResults(sql`cAccountStartEndTimeId = ${id} AND NOT (${isAtOffice})`)
  const documents = (
    await database.getData(sql`SELECT OrderReqId, OrderTypeId, coalesce(cStatusId, 0) AS cStatusId,
      coalesce(OrderId, 0) AS OrderId
    FROM OrderReq WHERE accountStartEndTimeId = ${id} AND coalesce(void, 0) = 0`)
  ).records<DocumentToDelete>()
  if (documents.some(isApprovedInvoice)) return { isRefused: true }
  const photos = await photoDeletion(id)
  await runToEnd(id, [
    ...(await Promise.all(documents.map(deletionOf))).flat(),
    ...results,
    ...deleteFindings(sql`cAccountStartEndTimeId = ${id}`),
    ...photos.statements,
    sql`DELETE FROM cEmployeeTime WHERE cAccountId = ${cAccountId}
      AND datetime(CheckInDate) BETWEEN datetime(${startDateTime}) AND datetime(${endDateTime || iZOR.now()})`,
    sql`DELETE FROM cGPSData WHERE pkTypeId IN (${gpsKinds.visitStart}, ${gpsKinds.visitEnd}) AND pkId = ${id}`,
    sql`DELETE FROM cAccountStartEndTime WHERE cAccountStartEndTimeId = ${id}`,
  ])
  // A file that stays behind belongs to nothing any more.
  await photos.removeFiles().catch(logError)
  return { isRefused: false }
}

/**
 * What a new visit would replace before the office has it. Audits never go there: the user has seen to one once the
 * customer has a newer task, whatever that says.
 */
async function getUnsentActivitiesBCF(cAccountId: number): Promise<QueryResult> {
  const hasNewerTask = sql`EXISTS (SELECT 1 FROM cTask task
    WHERE task.cAccountId = ${cAccountId} AND task.cTaskTypeId = ${taskType.audit}
      AND datetime(task.insertDateTime) >= datetime(result.endDateTime))`
  return database.getData(sql`SELECT DISTINCT coalesce(activity.name, '') AS name
    FROM (SELECT * FROM cActivityResult WHERE ${isReplaced(cAccountId)}) result
      LEFT JOIN cActivity activity USING (cActivityId)
    WHERE iif(result.cActivityStatusId = ${activityStatus.audit},
        NOT ${hasNewerTask}, coalesce(result.SyncFlag, 1) <> ${resultFlag.sent})
    ORDER BY activity.sortId`)
}

const visitCommands = registerCommands({
  getAccountActivity: command([getAccountActivityBCF, getAccountStartEndTimeIdBCF], getAccountActivityResultsVCF),
  getActivityOrders: command([searchOrdersBCF, getActivityCreditsBCF], getActivityOrdersVCF),
  saveAccountStartEndTimeId: command([saveAccountStartEndTimeIdBCF], doneVCF),
  getOtherOpenVisit: command([getOtherOpenVisitBCF], getOtherOpenVisitVCF),
  getUnsentActivities: command([getUnsentActivitiesBCF], ([found]: [QueryResult]): string[] =>
    found.records<{ name: string }>().map(({ name }) => name)),
  deleteActivity: command([deleteActivityBCF], ([deleted]: [DeletedVisit]): DeletedVisit => deleted),
})
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof visitCommands> {}
}
