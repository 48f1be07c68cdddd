/*
 * Runs the route commands through `handleRequest` on a new in-memory database and reads the tables
 * back to see which rows changed. The tests follow `SyncFlag`: 0 on untouched office rows, 1 on
 * rows that wait to be sent, -1 on temporary ones. Negative keys belong to rows made on the
 * device. Each expectation builds on the two routes and four members that are set up before every
 * test.
 */
import { beforeEach, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import '../../testing/keysFromOne'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { TEMPORARY } from './routeData'

/**
 * Rows come as arrays in the order of `columns`. The sorting yields members 1, 2, -3, -4, which
 * the expected lists rely on.
 */
const members = async (columns: string) =>
  (await database.getData(`SELECT ${columns} FROM cRouteXref ORDER BY cRouteId DESC, abs(cRouteXrefId)`)).rows

const member = (cRouteXrefId: number, cRouteId: number, cAccountId: number, SyncFlag = 0) =>
  ({ cRouteXrefId, cRouteId, cAccountId, sortId: Math.abs(cRouteXrefId), active: 1, SyncFlag })

/** Route 1 came from the office and got a customer on the device; route -2 is temporary. */
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  // Customer 13 is inactive but stays a member of route 1, which therefore counts 2 customers and
  // not 3.
  await addRows('cAccount', [11, 12, 13].map((cAccountId) => ({ cContactId: cAccountId, cAccountId, active: Number(cAccountId !== 13) })))
  await addRows('cRoute', [
    { cRouteId: 1, name: 'Monday', sortId: 2, active: 1, SyncFlag: 0 },
    { cRouteId: -2, name: 'Fair', sortId: -1, active: 1, SyncFlag: TEMPORARY },
  ])
  await addRows('cRouteXref', [member(1, 1, 11), member(2, 1, 13), member(-3, 1, 12, 1), member(-4, -2, 11, TEMPORARY)])
})

it('lists the routes in their order with the customers that are still active', async () => {
  expect(await handleRequest('getRoutes')).toEqual([
    { Id: -2, name: 'Fair', miscId: -1, miscId2: 1, code: TEMPORARY },
    { Id: 1, name: 'Monday', miscId: 2, miscId2: 2, code: 0 },
  ])
})

it('marks what the office knows as deleted and drops the rest', async () => {
  await handleRequest('deleteRoute', { cRouteId: 1 })
  await handleRequest('deleteRoute', { cRouteId: -2 })
  // Member -3 is first marked as removed like 1 and 2, then deleted for its negative key, so only
  // the office's two members remain.
  expect((await database.getData('SELECT cRouteId, active, SyncFlag FROM cRoute')).rows).toEqual([[1, 0, 1]])
  expect(await members('cRouteXrefId, active, SyncFlag')).toEqual([[1, 0, 1], [2, 0, 1]])
})

it('adds each customer once, behind the last of the whole route', async () => {
  await handleRequest('addRouteXref', { cRouteId: 1, accountIds: [14, 11, 15, 14], SyncFlag: 1 })
  // 11 is already on the route and the second 14 finds the first one inserted. The highest
  // position was 3, so 14 and 15 get 4 and 5, and the skipped customers use up no key.
  expect((await members('cRouteXrefId, cAccountId, sortId')).filter(([id]) => Number(id) < -4)).toEqual([[-5, 14, 4], [-6, 15, 5]])
})

it('removes customers, and only from this route', async () => {
  await handleRequest('deleteRouteXref', { cRouteId: 1, accountIds: [11, 12] })
  expect(await members('cRouteXrefId, active, SyncFlag')).toEqual([[1, 0, 1], [2, 1, 0], [-4, 1, TEMPORARY]])
})

it('keeps moved customers of a temporary route on the device', async () => {
  await handleRequest('saveRouteXrefSort', { cRouteId: 1, members: [{ cAccountId: 11, sortId: 9 }] })
  await handleRequest('saveRouteXrefSort', { cRouteId: -2, members: [{ cAccountId: 11, sortId: 9 }] })
  // The temporary member keeps -1 when it moves, while member 1 goes from 0 to 1. Members that
  // were not passed stay as they were.
  expect(await members('cRouteXrefId, sortId, SyncFlag')).toEqual([[1, 9, 1], [2, 2, 0], [-3, 3, 1], [-4, 9, TEMPORARY]])
})

it('makes the customers temporary or permanent with their route', async () => {
  const fair = { cRouteId: -2, name: 'Fair', sortId: -1, active: 1 }
  await handleRequest('addRoute', { ...fair, SyncFlag: 1 })
  expect(await members('SyncFlag')).toEqual([[0], [0], [1], [1]])
  await handleRequest('addRoute', { ...fair, SyncFlag: TEMPORARY })
  expect(await members('SyncFlag')).toEqual([[0], [0], [1], [TEMPORARY]])
  await handleRequest('addRoute', { cRouteId: 1, name: 'Monday, early', sortId: 2, active: 1, SyncFlag: 1 })
  // Saving a permanent route only touches members flagged temporary, so the office's members keep
  // 0 and are not sent again.
  expect(await members('SyncFlag')).toEqual([[0], [0], [1], [TEMPORARY]])
})
