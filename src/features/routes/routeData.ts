import type { General } from '../../database/models'
import { ownKey } from '../../database/ownKey'
import { pick, upsert } from '../../database/rows'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { DBScript, database, type QueryResult } from '../../framework/dataAccess'
import { list, sql, type Sql } from '../../framework/sql'

/** `SyncFlag` of a route that stays on this device, and of its members. */
export const TEMPORARY = -1
export const WAITING = 1

const isKept = sql`active = 1 AND SyncFlag IS NOT ${TEMPORARY}`

/** What the office knows stays until the office has learnt that it is gone. */
const markRemoved = (members: Sql): Sql =>
  sql`UPDATE cRouteXref SET active = 0, SyncFlag = ${WAITING} WHERE ${members} AND ${isKept}`
const dropLocal = (members: Sql): Sql =>
  sql`DELETE FROM cRouteXref WHERE ${members} AND (cRouteXrefId < 0 OR SyncFlag = ${TEMPORARY})`

export interface Route extends Pick<General, 'Id' | 'name'> {
  /** Its place among the routes. */
  miscId: number
  /** How many customers it has. */
  miscId2: number
  /** -1 marks a temporary route. */
  code: number
}

/** Routes in their order, each with the number of its customers who are still active. */
async function getRoutesBCF(): Promise<QueryResult> {
  return database.getData(sql`
    SELECT cRouteId AS Id, name, sortId AS miscId, SyncFlag AS code,
      (SELECT count(DISTINCT link.cAccountId) FROM cRouteXref link JOIN cAccount USING (cAccountId)
        WHERE link.cRouteId = cRoute.cRouteId AND link.active = 1 AND cAccount.active = 1) AS miscId2
    FROM cRoute WHERE active = 1 ORDER BY sortId, name`)
}

const getRoutesResultsVCF = ([routes]: [QueryResult]): Route[] => routes.records()

interface SavedRoute {
  /** 0 for a new route. */
  cRouteId: number
  name: string
  sortId: number
  active: number
  SyncFlag: number
}

/**
 * Its members become temporary or permanent with it; otherwise those of a route made permanent would never be sent.
 * Gives the route's id.
 */
async function addRouteBCF(route: SavedRoute): Promise<QueryResult> {
  const { cRouteId, SyncFlag } = route
  const isTemporary = SyncFlag === TEMPORARY
  return new DBScript()
    .addStatement(sql`UPDATE cRouteXref SET SyncFlag = ${isTemporary ? TEMPORARY : WAITING}
      WHERE cRouteId = ${cRouteId} AND SyncFlag = ${isTemporary ? WAITING : TEMPORARY}`)
    .addStatement(upsert('cRoute', {
      ...pick(route, ['name', 'sortId', 'active', 'SyncFlag']), cRouteId: cRouteId || ownKey('cRoute'),
    }))
    .executeSetDataScript()
}

async function deleteRouteBCF({ cRouteId }: Pick<SavedRoute, 'cRouteId'>): Promise<QueryResult> {
  const route = sql`cRouteId = ${cRouteId}`
  return new DBScript()
    .addStatement(sql`UPDATE cRoute SET active = 0, SyncFlag = ${WAITING} WHERE ${route} AND ${isKept}`)
    .addStatement(sql`DELETE FROM cRoute WHERE ${route} AND SyncFlag = ${TEMPORARY}`)
    .addStatement(markRemoved(route))
    .addStatement(dropLocal(route))
    .executeSetDataScript()
}

interface AddedMembers {
  cRouteId: number
  accountIds: number[]
  /** `TEMPORARY` for a temporary route. */
  SyncFlag: number
}

/** Adds each customer once, behind the last one of the whole route. */
async function addRouteXrefBCF({ cRouteId, accountIds, SyncFlag }: AddedMembers): Promise<QueryResult> {
  const script = new DBScript()
  for (const cAccountId of accountIds) {
    script.addStatement(sql`INSERT INTO cRouteXref (cRouteXrefId, cRouteId, cAccountId, sortId, active, SyncFlag)
      SELECT
        ${ownKey('cRouteXref')}, ${cRouteId}, ${cAccountId},
        (SELECT coalesce(max(sortId), 0) + 1 FROM cRouteXref WHERE cRouteId = ${cRouteId} AND active = 1), 1,
        ${SyncFlag}
      WHERE NOT EXISTS (SELECT 1 FROM cRouteXref WHERE cRouteId = ${cRouteId} AND cAccountId = ${cAccountId}
      AND active = 1)`)
  }
  return script.executeSetDataScript()
}

interface RemovedMembers {
  cRouteId: number
  accountIds: number[]
}

async function deleteRouteXrefBCF({ cRouteId, accountIds }: RemovedMembers): Promise<QueryResult> {
  const members = sql`cRouteId = ${cRouteId} AND cAccountId IN (${list(accountIds)})`
  return new DBScript().addStatement(markRemoved(members)).addStatement(dropLocal(members)).executeSetDataScript()
}

export interface Member {
  cAccountId: number
  sortId: number
}

/** Everybody on the route in its order, also customers whom the lists hide. */
async function getRouteMembersBCF({ cRouteId }: Pick<SavedRoute, 'cRouteId'>): Promise<QueryResult> {
  return database.getData(sql`SELECT cAccountId, min(sortId) AS sortId FROM cRouteXref
    WHERE cRouteId = ${cRouteId} AND active = 1 GROUP BY cAccountId
    ORDER BY sortId, (SELECT min(account.rowid) FROM cAccount account
    WHERE account.cAccountId = cRouteXref.cAccountId)`)
}

const getRouteMembersVCF = ([members]: [QueryResult]): Member[] => members.records()

interface SortedMembers {
  cRouteId: number
  members: Member[]
}

async function saveRouteXrefSortBCF({ cRouteId, members }: SortedMembers): Promise<QueryResult> {
  return new DBScript()
    .addRows(
      `UPDATE cRouteXref SET sortId = ?, SyncFlag = iif(SyncFlag = ${TEMPORARY}, ${TEMPORARY}, ${WAITING})
        WHERE cRouteId = ? AND cAccountId = ? AND active = 1`,
      members.map(({ cAccountId, sortId }) => [sortId, cRouteId, cAccountId]),
    )
    .executeSetDataScript()
}

const routeCommands = registerCommands({
  getRoutes: command([getRoutesBCF], getRoutesResultsVCF),
  addRoute: command([addRouteBCF], ([saved]: [QueryResult], { cRouteId }: SavedRoute): number =>
    saved.insertedID ?? cRouteId),
  deleteRoute: command([deleteRouteBCF], doneVCF),
  addRouteXref: command([addRouteXrefBCF], doneVCF),
  deleteRouteXref: command([deleteRouteXrefBCF], doneVCF),
  getRouteMembers: command([getRouteMembersBCF], getRouteMembersVCF),
  saveRouteXrefSort: command([saveRouteXrefSortBCF], doneVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof routeCommands> {} }
