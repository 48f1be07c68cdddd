/*
 * Reads, stores and deletes the racks that a store has for its activities, together with what a
 * visit found on them. A result belongs to a rack when its miscId holds the rack's key and its
 * activity is the same. Changing a rack also fits the lines of its result to the new quantity, and
 * deleting one takes its results along. Changed racks get SyncFlag 1.
 */
import { activityStatus } from '../../../database/activityCodes'
import { ownKey } from '../../../database/ownKey'
import { insert } from '../../../database/rows'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, DBScript, type QueryResult } from '../../../framework/dataAccess'
import { isBOJ } from '../../../framework/environment'
import { list, sql, type Sql } from '../../../framework/sql'
import { UNANSWERED } from '../lines'
import type { ActivityResult } from '../openActivity'
import { deleteResults } from '../resultData'
import { choicesVCF } from './gridData'

/** The racks of a store. */

/** The only place of a store with several racks of a kind. */
export const FRONT_END = 4
/** What stands there has no lane. */
export const NO_LANE = '0'

/** A store's rack, with its result in a visit. */
export interface StoreRack extends Pick<
  ActivityResult,
  'cActivityResultId' | 'cActivityStatusId' | 'cImpActivityResultId' | 'startDateTime' | 'insertDateTime' | 'SyncFlag'
> {
  /**
   * Below 0 while the office does not know the rack; deleting relies on that.
   */
  cActivityRackXrefId: number
  cActivityId: number
  cItemRetailLocationId: number
  /**
   * Stands for a kind of rack at a location within a grid, not for this one rack of the store.
   */
  cItemRetailRackLocationXrefId: number
  /** Its lane or aisle. */
  name: string
  /**
   * The kind of rack, where `name` tells one of its kind from another.
   */
  rack: string
  rackLocation: string
  quantity: number
}

interface RacksWanted {
  activities: number[]
  cAccountId: number
  /**
   * The visit whose results are joined; a result from another visit does not show.
   */
  cAccountStartEndTimeId: number
}

/**
 * Racks without a result in this visit stay in the list through the LEFT JOIN and get defaults:
 * result 0, status 1 and SyncFlag 1. That SyncFlag matters, since a rack with 0 opens read-only.
 */
async function getActivityRackXrefBCF({
  activities,
  cAccountId,
  cAccountStartEndTimeId,
}: RacksWanted): Promise<QueryResult> {
  // The results of other activities may be about something else of the same number.
  return database.getData(sql`
    SELECT store.cActivityRackXrefId, store.cActivityId, store.name, cItemRetailLocationId,
    cItemRetailRackLocationXrefId,
      rack.name AS rack, location.name AS rackLocation, coalesce(store.quantity, 0) AS quantity,
      coalesce(result.cActivityResultId, 0) AS cActivityResultId,
      coalesce(result.cActivityStatusId, 1) AS cActivityStatusId,
      coalesce(result.cImpActivityResultId, 0) AS cImpActivityResultId,
      coalesce(result.startDateTime, '') AS startDateTime,
      coalesce(result.insertDateTime, '') AS insertDateTime, coalesce(result.SyncFlag, 1) AS SyncFlag
    FROM cActivityRackXref store JOIN cItemRetailRackLocationXref place USING (cItemRetailRackLocationXrefId)
    JOIN cItemRetailRack rack USING (cItemRetailRackId) JOIN cItemRetailLocation location USING (cItemRetailLocationId)
    LEFT JOIN cActivityResult result ON result.miscId = store.cActivityRackXrefId
      AND result.cActivityId = store.cActivityId
      AND result.cAccountStartEndTimeId = ${cAccountStartEndTimeId}
    WHERE store.active = 1 AND place.active = 1 AND rack.active = 1 AND location.active = 1
      AND store.cActivityId IN (${list(activities)}) AND store.cAccountId = ${cAccountId}
    ORDER BY location.name, store.name`)
}

/** The racks that an account has, as lists of lines are narrowed by them. */
async function getActivityRackXrefByaIdBCF(cAccountId: number): Promise<QueryResult> {
  // Here the Id is the kind of rack and not its place, so an account with the same kind in three
  // places gets one entry.
  return database.getData(sql`SELECT DISTINCT rack.cItemRetailRackId AS Id, rack.name FROM cActivityRackXref store
    JOIN cItemRetailRackLocationXref place USING (cItemRetailRackLocationXrefId)
      JOIN cItemRetailRack rack USING (cItemRetailRackId)
    WHERE store.active = 1 AND place.active = 1 AND rack.active = 1 AND store.cAccountId = ${cAccountId}`)
}

interface RackToSave {
  /** 0 for a new one. */
  cActivityRackXrefId: number
  cActivityId: number
  cAccountId: number
  cItemRetailRackLocationXrefId: number
  name: string
  /**
   * Expected to be a whole number of at least 1, which the editor checks before it saves.
   */
  quantity: number
  /** What the open visit has found there; 0 for nothing. */
  cActivityResultId: number
}

/**
 * There are more racks of a kind than were scanned, or fewer: each has a line for every product. Lines that nobody has
 * recorded go first. What the office has stays.
 */
function fitResult({ cActivityResultId, quantity }: RackToSave): Sql[] {
  // A subquery and not the plain key: for a result that is missing or has another SyncFlag it
  // gives null, a comparison with null matches nothing, and so none of the statements below
  // changes a line.
  const result = sql`(SELECT cActivityResultId FROM cActivityResult
    WHERE cActivityResultId = ${cActivityResultId} AND SyncFlag = 1)`
  // Starts with the table name and brings its own WHERE, so it can only follow a FROM directly.
  const lines = sql`cActivityResultDetail WHERE cActivityResultId = ${result}`
  const { pending, incomplete, complete } = activityStatus
  // The sum counts the unanswered lines. Of 6 lines, 0 unanswered makes the result complete, 6
  // leaves it pending, and 1 to 5 make it incomplete.
  const status = sql`UPDATE cActivityResult SET cActivityStatusId = (
      SELECT CASE sum(resultValue = ${UNANSWERED}) WHEN 0 THEN ${complete} WHEN count(*) THEN ${pending}
        ELSE ${incomplete} END FROM ${lines})
    WHERE cActivityResultId = ${result}`
  // Lines are numbered per product with the answered ones first, and numbers above the quantity
  // go. With 5 lines, 2 of them unanswered, a quantity of 4 removes one unanswered line; a
  // quantity of 2 removes both and one answered. Then the missing numbers are added: 2 lines and a
  // quantity of 4 give units 3 and 4, copied from a line of that product, so one has to be left.
  // The status comes last because it counts the lines that result.
  return [
    sql`DELETE FROM cActivityResultDetail WHERE cActivityResultDetailId IN (
      SELECT cActivityResultDetailId FROM (
        SELECT cActivityResultDetailId, row_number() OVER (
          PARTITION BY cActivityDetailId ORDER BY resultValue = ${UNANSWERED}, cActivityResultDetailId) AS unit
        FROM ${lines})
      WHERE unit > ${quantity})`,
    sql`INSERT INTO cActivityResultDetail (cActivityResultId, cActivityDetailId, resultValueTypeId, cItemId, code,
        resultValue, resultValue2, miscValue, miscValue2, resultValueDisplay, resultValue2Display, auditValue,
        auditValueDisplay)
      WITH RECURSIVE rack(unit) AS (SELECT 1 UNION ALL SELECT unit + 1 FROM rack WHERE unit < ${quantity})
      SELECT cActivityResultId, cActivityDetailId, resultValueTypeId, cItemId, code, ${UNANSWERED}, ${UNANSWERED},
        '', '', '', '', '', ''
      FROM (SELECT *, count(*) AS units FROM ${lines} GROUP BY cActivityDetailId) JOIN rack ON unit > units`,
    // Auditors are never asked for the rest.
    ...(isBOJ ? [] : [status]),
  ]
}

async function saveActivityRackXrefBCF(rack: RackToSave): Promise<QueryResult> {
  const {
    cActivityRackXrefId: id,
    cActivityId,
    cAccountId,
    cItemRetailRackLocationXrefId: place,
    name,
    quantity,
  } = rack
  // Only 0 means a new rack; a negative key is a stored one too.
  if (id) {
    // The place is not written, so a stored rack keeps its kind and location whatever the caller
    // sends. Rack and lines are changed by one script.
    const script = new DBScript()
      .addStatement(sql`UPDATE cActivityRackXref SET name = ${name}, quantity = ${quantity}, SyncFlag = 1
        WHERE cActivityRackXrefId = ${id}`)
    script.addStatements(fitResult(rack))
    return script.executeSetDataScript()
  }
  // A new rack has no result yet, so there are no lines to fit.
  return database.setData(insert('cActivityRackXref', {
    cActivityRackXrefId: ownKey('cActivityRackXref'), cActivityId, cItemRetailRackLocationXrefId: place, cAccountId,
    name, quantity, active: 1, SyncFlag: 1,
  }))
}

interface RackToDelete {
  cActivityRackXrefId: number
  cAccountId: number
}

/** With all its results. What the office knows of a rack stays, to tell the office that it is gone. */
async function deleteActivityRackXrefBCF({ cActivityRackXrefId: id, cAccountId }: RackToDelete): Promise<QueryResult> {
  const isThis = sql`cActivityRackXrefId = ${id}`
  // The activity is looked up because a miscId of the same number may mean something else in
  // another activity.
  const ofRack: Sql = sql`cAccountId = ${cAccountId} AND miscId = ${id}
    AND cActivityId = (SELECT cActivityId FROM cActivityRackXref WHERE ${isThis})`
  // The results have to go first, since their condition reads the activity from the rack's row.
  // Then every rack is marked inactive, and a row with a negative key is removed altogether: rack
  // -3 disappears, while rack 12 stays with active 0 and SyncFlag 1.
  return new DBScript()
    .addStatements(deleteResults(ofRack))
    .addStatement(sql`UPDATE cActivityRackXref SET active = 0, SyncFlag = 1 WHERE ${isThis}`)
    .addStatement(sql`DELETE FROM cActivityRackXref WHERE ${isThis} AND cActivityRackXrefId < 0`)
    .executeSetDataScript()
}

const rackCommands = registerCommands({
  getActivityRackXref: command([getActivityRackXrefBCF], ([found]: [QueryResult]): StoreRack[] => found.records()),
  getActivityRackXrefByaId: command([getActivityRackXrefByaIdBCF], choicesVCF),
  saveActivityRackXref: command([saveActivityRackXrefBCF], doneVCF),
  deleteActivityRackXref: command([deleteActivityRackXrefBCF], doneVCF),
})

declare module '../../../framework/commands' {
  interface Commands extends CommandsOf<typeof rackCommands> {}
}
