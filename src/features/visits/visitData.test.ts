/*
 * Runs the visit commands against an in-memory database and checks what they return and which rows
 * they leave. Importing visitData registers the commands, so a test fills tables through addRows,
 * calls handleRequest and then reads the answer, the tables or the ActivityInProgress setting.
 * Some tests pass the answer on to listOf and holdsEnd, which checks the query and the rules of
 * the list together. Many tests change one row at a time and ask again, so their steps depend on
 * the order they stand in. The deleting tests share a fixture of two visits and a second customer,
 * and compare everything that is left.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { activityType } from '../../database/activityCodes'
import { GetSetting, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { setEdition } from '../../framework/environment'
import { addDays, localDay } from '../../framework/values'
import { addRows } from '../../testing/memoryDatabase'
import { useDevice } from '../../testing/office'
import { listOf, noDocuments } from './activityList'
import { holdsEnd } from './rowKinds'
import './visitData'

/**
 * Vitest moves vi.mock above the imports, so its factory can use this function just because
 * vi.hoisted creates it earlier still. An ordinary constant would not exist yet when the factory
 * runs.
 */
const { remove } = vi.hoisted(() => ({ remove: vi.fn(async (_path: string) => {}) }))
// Everything else in the device's file module stays real; remove alone is replaced, so that a test
// can see which path would have been deleted.
vi.mock('../../device/files', async (original) => ({ ...(await original<object>()), remove }))
// The second argument is the edition. Tests that need another one call useDevice again before they
// add rows.
beforeEach(() => useDevice(undefined, 2))

const SHOP = 5
const AUDIT_EDITION = 3
const days = (count: number): string => localDay(addDays(count))
/**
 * The day is local but the time is given in UTC, so at(0) can still lie ahead at the hour the
 * tests run. Use an earlier day where a time must have passed.
 */
const at = (count: number, time = '09:00:00'): string => `${days(count)}T${time}+00:00`
/**
 * Rows come back as arrays of column values in the order of the SELECT, which is why results are
 * compared with nested arrays such as [[1]] or flattened first.
 */
const rows = async (query: string) => (await database.getData(query)).rows
/**
 * An active activity of group 1 that every customer gets and whose results count for seven days.
 * Whatever is in more is spread last and so wins over these defaults.
 */
const activity = (cActivityId: number, cActivityTypeId: number, more = {}) => ({
  cActivityId,
  cActivityTypeId,
  cActivityGroupId: 1,
  frequency: 7,
  name: `Activity ${cActivityId}`,
  required: 1,
  assignToAll: 1,
  sortId: cActivityId,
  active: 1,
  ...more,
})
/**
 * A result of today that has not been sent: a SyncFlag of 1 is still waiting, 0 is at the office.
 * It names no visit and no cycle, so tests that depend on either must add it.
 */
const result = (cActivityResultId: number, cActivityId: number, more = {}) => ({
  cActivityResultId,
  cActivityId,
  cAccountId: SHOP,
  cActivityGroupId: 1,
  cActivityStatusId: 3,
  startDateTime: at(0),
  SyncFlag: 1,
  ...more,
})
/**
 * TypeId is the activity group the visit belongs to, and an endDateTime of null means that it is
 * still open.
 */
const visit = (
  cAccountStartEndTimeId: number,
  TypeId: number,
  start: string,
  endDateTime: string | null,
  more = {},
) => ({ cAccountStartEndTimeId, TypeId, cAccountId: SHOP, startDateTime: start, endDateTime, SyncFlag: 1, ...more })

/**
 * Asks as the main address of the customer, for group 1, unless a test says otherwise.
 */
const list = (more = {}) =>
  handleRequest('getAccountActivity', { cAccountId: SHOP, cActivityGroupId: 1, frequency: 0, isPrimary: true, ...more })
const names = async (more = {}) => (await list(more)).activities.map(({ name }) => name)

describe('what a visit lists', () => {
  // Activity 3 is the one that tells the two addresses apart: it is neither for all nor assigned,
  // so just the other address sees it. Activity 7 lacks an assignment too but is of type 7, and
  // that type needs one at either address. Activity 4 fails on its group and 5 on being inactive.
  it('gives the main address what is assigned to it, and every other one all of the group', async () => {
    await addRows('cActivity', [
      activity(1, 2),
      activity(2, 2, { assignToAll: 0 }),
      activity(3, 2, { assignToAll: 0 }),
      activity(4, 2, { cActivityGroupId: 2 }),
      activity(5, 2, { active: 0 }),
      activity(6, 7, { assignToAll: 0 }),
      activity(7, 7, { assignToAll: 0 }),
    ])
    await addRows('cActivityAccount', [2, 6].map((cActivityId) => ({ cActivityId, cAccountId: SHOP, active: 1 })))
    expect(await names()).toEqual(['Activity 1', 'Activity 2', 'Activity 6'])
    expect(await names({ isPrimary: false })).toEqual(['Activity 1', 'Activity 2', 'Activity 3', 'Activity 6'])
    expect(await names({ cActivityGroupId: 2 })).toEqual(['Activity 4'])
  })

  // Both ends of a cycle count: cycle 1 ends today and cycle 2 begins today, and both are asked
  // for. Cycle 3 ended yesterday and cycle 4 begins tomorrow, so neither appears. Result 31 names
  // cycle 2, so the same activity is still open, with result 0 and status 1, for cycle 1.
  it('asks for a cycle as long as it lasts, and for each by itself', async () => {
    const inDays = (count: number): string => localDay(addDays(count))
    await addRows('cActivity', [activity(1, 2, { frequency: 0 })])
    await addRows('cActivityCycle', [
      { cActivityCycleId: 1, dateFrom: inDays(-9), dateTo: inDays(0), active: 1 },
      { cActivityCycleId: 2, dateFrom: inDays(0), dateTo: inDays(9), active: 1 },
      { cActivityCycleId: 3, dateFrom: inDays(-9), dateTo: inDays(-1), active: 1 },
      { cActivityCycleId: 4, dateFrom: inDays(1), dateTo: inDays(9), active: 1 },
    ])
    await addRows(
      'cActivityCycleXref',
      [1, 2, 3, 4].map((cActivityCycleId) => ({ cActivityId: 1, cActivityCycleId, active: 1 })),
    )
    await addRows('cActivityResult', [result(31, 1, { cActivityCycleId: 2 })])
    expect(
      (await list()).activities.map((row) => [row.cActivityCycleId, row.cActivityResultId, row.cActivityStatusId]),
    ).toEqual([
      [1, 0, 1],
      [2, 31, 3],
    ])
  })

  // Both results are five days old. That is too old for the activity with a frequency of 3, which
  // is asked for again with status 1, but not for the one with 30, which keeps its status 3.
  it('counts a result for as many days as the activity or the customer has', async () => {
    await addRows('cActivity', [activity(1, 2, { frequency: 3 }), activity(2, 2, { frequency: 30 })])
    await addRows('cActivityResult', [
      result(31, 1, { startDateTime: at(-5) }),
      result(32, 2, { startDateTime: at(-5) }),
    ])
    expect((await list()).activities.map(({ cActivityStatusId }) => cActivityStatusId)).toEqual([1, 3])
  })

  // Both results are seven days old and belong to visit 7. By its own frequency of 3 the second
  // would have run out long ago, so it can be there just because the visit is still open.
  it('lets a weekly visit begin anew, and keeps what a visit recorded for as long as it goes on', async () => {
    await addRows('cActivity', [activity(1, 2, { frequency: 0 }), activity(2, 2, { frequency: 3 })])
    await addRows('cActivityCycle', [{ cActivityCycleId: 1, dateFrom: '2000-01-01', dateTo: '2999-01-01', active: 1 }])
    await addRows('cActivityCycleXref', [{ cActivityId: 1, cActivityCycleId: 1, active: 1 }])
    const recorded = { startDateTime: at(-7), cAccountStartEndTimeId: 7, cActivityCycleId: 1 }
    await addRows('cActivityResult', [result(31, 1, recorded), result(32, 2, recorded)])
    await addRows('cAccountStartEndTime', [visit(7, 1, at(-7), null)])
    const weekly = async () => {
      const found = await list({ frequency: 1 })
      return [found.visit?.cAccountStartEndTimeId, ...found.activities.map(({ cActivityResultId }) => cActivityResultId)]
    }
    expect(await weekly()).toEqual([7, 31, 32])
    // The visit now ends an hour after it began, a week ago. Nothing else changes, so the
    // difference in the next answer comes from the end alone.
    await database.setData(`UPDATE cAccountStartEndTime SET endDateTime = '${at(-7, '10:00:00')}'`)
    // With no result left that counts, no recorded visit number reaches the visit query, and an
    // ended visit is found by such a number or by shown. Hence no visit at all.
    expect(await weekly()).toEqual([undefined, 0, 0])
    // The page can still hold on to the ended visit by naming it in shown, which puts 7 into the
    // list of numbers the query accepts.
    expect((await list({ frequency: 1, shown: 7 })).visit?.endDateTime).toBe(at(-7, '10:00:00'))
  })

  // Results 31 and 32 share activity and cycle and differ in status, 3 against 100. They must come
  // out as two rows; merged into one, either the scan or the audit would hide the other.
  it("tells an auditor's own scan from the audit of an earlier one", async () => {
    await useDevice(undefined, 3)
    await addRows('cActivity', [activity(1, 3)])
    await addRows('cActivityCycle', [{ cActivityCycleId: 1, dateFrom: '2000-01-01', dateTo: '2999-01-01', active: 1 }])
    await addRows('cActivityCycleXref', [{ cActivityId: 1, cActivityCycleId: 1, active: 1 }])
    await addRows('cActivityDetail', [{ cActivityDetailId: 11, cActivityId: 1, cItemId: 4, active: 1 }])
    await addRows('cActivityAccount', [{ cActivityId: 1, cAccountId: SHOP, active: -1 }])
    await addRows('cActivityResultScanHistory', [{ cAccountId: SHOP, cItemId: 4, resultValueH1: 2, accountRepIdH1: 1 }])
    await addRows('cActivityResult', [
      result(31, 1, { cActivityCycleId: 1 }),
      result(32, 1, { cActivityCycleId: 1, cActivityStatusId: 100, SyncFlag: 0 }),
    ])
    const { activities, visit } = await list()
    const { rows } = listOf({ activities, visit }, noDocuments, 1)
    expect(
      rows.filter(({ cActivityTypeId }) => cActivityTypeId === 3).map((row) => [row.cActivityResultId, row.cActivityStatusId]),
    ).toEqual([
      [31, 3],
      [32, 100],
    ])
  })

  // Result 31 belongs to activity 9 but carries 4 in miscId, the same number as the rack. Matching
  // on miscId alone would take the rack for done, so the activity has to match as well.
  it('waits for the racks that stand in the store, and for no other result of the same number', async () => {
    const [RACK, CONTRACT] = [4, 9]
    await addRows('cActivity', [activity(1, 5, { required: 0, assignToAll: 0 })])
    await addRows('cActivityCycle', [{ cActivityCycleId: 1, dateFrom: '2000-01-01', dateTo: '2999-01-01', active: 1 }])
    await addRows('cActivityCycleXref', [{ cActivityId: 1, cActivityCycleId: 1, active: 1 }])
    await addRows('cActivityAccount', [{ cActivityId: 1, cAccountId: SHOP, active: 1 }])
    await addRows('cActivityDetail', [{ cActivityDetailId: 11, cActivityId: 1, cItemId: 3, active: 1 }])
    await addRows('cItemRetailRack', [{ cItemRetailRackId: 2, active: 1 }])
    await addRows('cItemRetailLocation', [{ cItemRetailLocationId: 4, active: 1 }])
    await addRows('cItemRetailRackLocationXref', [
      { cItemRetailRackLocationXrefId: 7, cItemRetailRackId: 2, cItemRetailLocationId: 4, active: 1 },
    ])
    await addRows('cActivityRackXref', [{
      cActivityRackXrefId: RACK, cActivityId: 1, cAccountId: SHOP, cItemRetailRackLocationXrefId: 7, quantity: 0, active: 1,
    }])
    await addRows('cActivityResult', [result(31, CONTRACT, { miscId: RACK, cActivityCycleId: 1 })])
    // True as soon as one row of the list keeps the visit from ending.
    const waits = async () => {
      const { rows } = listOf(await list(), noDocuments, 1)
      return rows.some(holdsEnd)
    }
    expect(await waits()).toBe(false)
    await database.setData('UPDATE cActivityRackXref SET quantity = 1')
    expect(await waits(), 'its chain wants nothing there').toBe(false)
    await addRows('cItem', [{ cItemId: 5, active: 1 }])
    await addRows('cItemRetailRackLocationItemXref', [
      { cItemRetailRackLocationItemXrefId: 6, cItemRetailRackLocationXrefId: 7, cItemId: 5, active: 1 },
    ])
    // This is the one state in which the rack counts: a quantity of 1, an item at its location,
    // and rack and grid both active. The steps below switch off one condition and restore it
    // before the next, so each false has a single cause.
    expect(await waits()).toBe(true)
    await database.setData('UPDATE cItemRetailRack SET active = 0')
    expect(await waits(), 'the chain has given it up').toBe(false)
    await database.setData('UPDATE cItemRetailRack SET active = 1')
    await database.setData('UPDATE cActivityDetail SET active = 0')
    expect(await waits(), 'the office has forgotten the grid').toBe(false)
    await database.setData('UPDATE cActivityDetail SET active = 1')
    // Unlike result 31 this one belongs to activity 1 itself, so the rack is done.
    await addRows('cActivityResult', [result(32, 1, { miscId: RACK, cActivityCycleId: 1 })])
    expect(await waits()).toBe(false)
  })

  // Builds up, step by step, what each kind needs before it can be done: a survey needs a
  // question, a scan an active product, a commitment also a vendor, and a custom scan a legend
  // with answers. Activity 4 never gets a rack, so its type 5 stays out throughout.
  it('waits for nothing that nobody can do', async () => {
    const lists = async () => listOf(await list(), noDocuments, 1).rows
    // Without a comparison function toSorted orders numbers as text. That is enough here, where
    // each type has one digit.
    const waiting = async () =>
      (await lists()).filter(holdsEnd).map(({ cActivityTypeId }) => cActivityTypeId).toSorted()
    const [SURVEY, SCAN, RACKS, COMMITMENT, CUSTOM] = [2, 3, 5, 6, 8]
    await addRows('cActivity', [
      activity(1, SURVEY), activity(2, SCAN), activity(3, SCAN), activity(4, RACKS), activity(5, COMMITMENT),
      activity(6, CUSTOM),
    ])
    await addRows('cActivityAccount', [4, 5].map((cActivityId) => ({ cActivityId, cAccountId: SHOP, active: 1 })))
    await addRows('cActivityCycle', [{ cActivityCycleId: 1, dateFrom: '2000-01-01', dateTo: '2999-01-01', active: 1 }])
    await addRows('cActivityCycleXref', [4, 5].map((cActivityId) => ({ cActivityId, cActivityCycleId: 1, active: 1 })))
    expect(await waiting()).toEqual([])
    // Activity 2 gets no detail on purpose: it is the scan that looks for nothing. Activity 6 gets
    // two, one for the product and one for the column whose answers come from legend 8.
    await addRows('cActivityDetail', [
      { cActivityDetailId: 11, cActivityId: 1, cItemId: 0, active: 1 },
      ...[3, 5, 6].map((cActivityId) => ({ cActivityDetailId: 10 * cActivityId, cActivityId, cItemId: 5, active: 1 })),
      { cActivityDetailId: 61, cActivityId: 6, cActivityLegendId: 8, lineNumber: 1, cItemId: 0, active: 1 },
    ])
    await addRows('cActivityLegendXref', [{ cActivityLegendXrefId: 80, cActivityLegendId: 8, name: 'Sold', active: 1 }])
    await addRows('cItem', [{ cItemId: 5, cItemGroupId: 1, manufacturerId: 7, active: 0 }])
    await addRows('cItemGroup', [{ cItemGroupId: 1 }])
    expect(await waiting(), 'the product is gone').toEqual([SURVEY])
    await database.setData('UPDATE cItem SET active = 1')
    expect(await waiting(), 'nobody sells it').toEqual([SURVEY, SCAN, CUSTOM])
    await addRows('cAccount', [{ cAccountId: 90, active: 1 }])
    await addRows('cItemVendor', [{ cItemVendorId: 1, cItemId: 5, cAccountId: 90 }])
    expect(await waiting()).toEqual([SURVEY, SCAN, COMMITMENT, CUSTOM])
    // Activity 3 is the scan with a product, so its result takes type 3 off the list although
    // activity 2 has no result. The empty scan would otherwise hold the visit for good.
    await addRows('cActivityResult', [result(33, 3)])
    expect(await waiting(), 'of two scans the one that looks for something is done').toEqual([SURVEY, COMMITMENT, CUSTOM])
    // Status 2 does not finish the custom scan, so a result alone is not enough to let the visit
    // end.
    await addRows('cActivityResult', [result(36, 6, { cActivityStatusId: 2 })])
    expect(await waiting(), 'a custom scan is half done').toContain(CUSTOM)
    await database.setData('UPDATE cActivityLegendXref SET active = 0')
    expect(await waiting(), 'it has no answers any more').not.toContain(CUSTOM)
  })

  // Entry 1 began yesterday and still runs, so it stays, with status 11. Entry 2 was closed
  // yesterday and drops out, and entry 3 was closed today and shows as done with status 3. The
  // number of the entry stands in cActivityResultId.
  it('keeps a time entry that runs since yesterday, and one of today', async () => {
    await addRows('cEmployeeTimeType', [{ cEmployeeTimeTypeId: 6, name: 'Filling', active: 1 }])
    await addRows(
      'cEmployeeTime',
      [
        [1, at(-1), null],
        [2, at(-1), at(-1, '10:00:00')],
        [3, at(0), at(0, '10:00:00')],
      ].map(([cEmployeeTimeId, CheckInDate, CheckOutDate]) => ({
        cEmployeeTimeId,
        cEmployeeTimeTypeId: 6,
        cAccountId: SHOP,
        CheckInDate,
        CheckOutDate,
        SyncFlag: 0,
      })),
    )
    expect((await list()).activities.map((row) => [row.cActivityResultId, row.cActivityStatusId])).toEqual([
      [1, 11],
      [3, 3],
    ])
  })

  // Contract 2 is an addition to contract 1, through parentId. Until contract 1 is signed the
  // activity appears once; afterwards the signed copies and the addition are listed, with the
  // number of the contract in intVal.
  it('adds to a contract once it is signed, with the latest copy', async () => {
    await addRows('cActivity', [activity(9, 9)])
    await addRows('cActivityAccount', [{ cActivityId: 9, cAccountId: SHOP, active: 1 }])
    await addRows('cContract', [
      { cContractId: 1, cActivityId: 9, parentId: 0, active: 1 },
      { cContractId: 2, cActivityId: 9, parentId: 1, active: 1 },
    ])
    expect(await names()).toEqual(['Activity 9'])
    await addRows('cContractNumber', [{ cContractNumberId: 1, number: 'C-1' }])
    await addRows('cFile', [
      { cFileId: 70, nameFile: 'office.pdf' },
      { cFileId: -1, nameFile: 'here.pdf' },
    ])
    await addRows(
      'cContractFileXref',
      [
        [500, 70],
        [-3, -1],
      ].map(([cContractFileXrefId, cFileId]) => ({
        cContractFileXrefId,
        cFileId,
        cContractId: 1,
        cAccountId: SHOP,
        cContractNumberId: 1,
        active: 1,
      })),
    )
    const contracts = (await list()).activities.map(({ name, intVal, varVal, varVal2 }) => [
      name,
      intVal,
      varVal,
      varVal2,
    ])
    expect(contracts).toHaveLength(3)
    expect(contracts).toContainEqual(['Activity 9: C-1', 1, 'office.pdf', ''])
    // The addition has no file of its own yet, so varVal is '0', and varVal2 names the copy it
    // builds on. Of the two signed copies that is the one with number -3, not 500.
    expect(contracts).toContainEqual(['Activity 9', 2, '0', 'here.pdf'])
  })

  // Rows made on the device have negative numbers that count down, those of the office positive
  // ones that count up. The newest is therefore the lowest negative, or the highest positive if
  // there is none: 500, 501, -3, -4 in that order. The file names fall from 9 to 6, so sorting by
  // name would keep showing 9.pdf.
  it('shows the newest copy of what was added to a contract, whatever it is called', async () => {
    await addRows('cActivity', [activity(9, 9)])
    await addRows('cActivityAccount', [{ cActivityId: 9, cAccountId: SHOP, active: 1 }])
    await addRows('cContract', [
      { cContractId: 1, cActivityId: 9, parentId: 0, active: 1 },
      { cContractId: 2, cActivityId: 9, parentId: 1, active: 1 },
    ])
    await addRows('cContractNumber', [{ cContractNumberId: 1, number: 'C-1' }])
    const shown = async () => (await list()).activities.find(({ intVal }) => intVal === 2)!.varVal
    for (const [cContractFileXrefId, nameFile] of [[500, '9.pdf'], [501, '8.pdf'], [-3, '7.pdf'], [-4, '6.pdf']] as const) {
      await addRows('cFile', [{ cFileId: cContractFileXrefId, nameFile }])
      await addRows('cContractFileXref', [{
        cContractFileXrefId, cFileId: cContractFileXrefId, cContractId: 2, cAccountId: SHOP, cContractNumberId: 1, active: 1,
      }])
      expect(await shown()).toBe(nameFile)
    }
  })

  it.each([3, 5])('works in edition %i as well', async (edition) => {
    await useDevice(undefined, edition)
    await addRows('cActivity', [activity(1, 2)])
    expect(await names()).toContain('Activity 1')
  })
})

describe('which visit is shown', () => {
  // Visit 8 is later and has a result that counts, yet the query sorts open visits first and gives
  // 7. Visit 9 is open as well but has TypeId 2, so it is found for group 2 alone.
  it('takes the open one of the kind before a later one that has ended', async () => {
    await addRows('cActivity', [activity(1, 2)])
    await addRows('cAccountStartEndTime', [
      visit(7, 1, at(-1), null),
      visit(8, 1, at(0), at(0, '10:00:00')),
      visit(9, 2, at(0, '11:00:00'), null),
    ])
    await addRows('cActivityResult', [result(31, 1, { cAccountStartEndTimeId: 8 })])
    expect((await list()).visit?.cAccountStartEndTimeId).toBe(7)
    expect((await list({ cActivityGroupId: 2 })).visit?.cAccountStartEndTimeId).toBe(9)
    // The query asks just whether an end is there, so any text will do. With 7 closed and no
    // result naming it, visit 8 is found through result 31.
    await database.setData("UPDATE cAccountStartEndTime SET endDateTime = 'x' WHERE cAccountStartEndTimeId = 7")
    expect((await list()).visit?.cAccountStartEndTimeId).toBe(8)
  })

  // Each start draws its own random number, so the key would not stop a second row. The condition
  // inside the INSERT does, because check and write are one statement.
  it('starts one visit of a kind, however often it is asked to, and ends it once', async () => {
    const start = { cAccountStartEndTimeId: 0, cAccountId: SHOP, TypeId: 2 }
    await Promise.all([
      handleRequest('saveAccountStartEndTimeId', start),
      handleRequest('saveAccountStartEndTimeId', start),
    ])
    const [[id, ...started]] = await rows(
      'SELECT cAccountStartEndTimeId, TypeId, cAccountId, endDateTime FROM cAccountStartEndTime',
    )
    expect([started, GetSetting('ActivityInProgress')]).toEqual([[2, SHOP, null], `${SHOP}|2`])
    await handleRequest('saveAccountStartEndTimeId', { ...start, cAccountStartEndTimeId: Number(id) })
    expect(await rows('SELECT count(*) FROM cAccountStartEndTime WHERE endDateTime IS NOT NULL')).toEqual([[1]])
    // This also shows that the double start left no second visit open: ending looks for another
    // open one, and would have found it and written 5|2 here.
    expect(GetSetting('ActivityInProgress')).toBe('')
  })

  // Starting sets the button to 5|1. Ending then looks for the latest visit that is still open
  // apart from the one being ended, finds 7 of customer 8 and writes 8|1.
  it('leads back to a visit that was left open before this one', async () => {
    await addRows('cAccountStartEndTime', [visit(7, 1, at(-1), null, { cAccountId: 8 })])
    await handleRequest('saveAccountStartEndTimeId', { cAccountStartEndTimeId: 0, cAccountId: SHOP, TypeId: 1 })
    const cAccountStartEndTimeId = (await list()).visit!.cAccountStartEndTimeId
    await handleRequest('saveAccountStartEndTimeId', { cAccountStartEndTimeId, cAccountId: SHOP, TypeId: 1 })
    expect(GetSetting('ActivityInProgress')).toBe('8|1')
  })
})

describe('deleting', () => {
  const order = (OrderReqId: number, accountStartEndTimeId: number, more = {}) => ({
    OrderReqId,
    OrderTypeId: 1,
    cStatusId: 0,
    cAccountId: SHOP,
    accountStartEndTimeId,
    void: 0,
    SyncFlag: 1,
    ...more,
  })
  /** It began yesterday, so that its times have passed at any hour. */
  const running = visit(7, 1, at(-1), null)
  // Visit 7 is the one to delete and visit 6 an earlier one of the same customer. Nearly every
  // table holds something of both, and result 40 belongs to customer 8, so a condition that is too
  // wide shows up as a missing row.
  beforeEach(async () => {
    await SaveSetting('ActivityInProgress', `${SHOP}|1`)
    await addRows('cAccountStartEndTime', [running, visit(6, 1, at(-2), at(-2, '10:00:00'))])
    await addRows('cActivityResult', [
      result(31, 1, { cAccountStartEndTimeId: 7 }),
      result(30, 1, { cAccountStartEndTimeId: 6 }),
      { ...result(40, 1), cAccountId: 8 },
    ])
    await addRows(
      'cActivityResultDetail',
      [31, 30, 40].map((cActivityResultId) => ({ cActivityResultId })),
    )
    await addRows(
      'cImage',
      [31, 40].map((pkId) => ({ pkTypeId: 2, pkId, image: 'data:' })),
    )
    await addRows('OrderReq', [order(1, 7), order(2, 6), order(3, 0)])
    // Order 3 belongs to no visit and has to survive each deletion.
    await addRows(
      'ItemXref',
      [1, 2, 3].map((OrderReqId) => ({ OrderReqId, qty: 1 })),
    )
    // The visit began at 09:00 UTC. Entry 1 lies before that and stays; entry 2 lies within. Entry
    // 3 reads 08:30 but is 09:30 in UTC, so it goes too; compared as text it would seem too early,
    // which is why the deletion passes both sides through datetime().
    await addRows(
      'cEmployeeTime',
      [
        [at(-1, '08:00:00'), 1],
        [at(-1, '09:30:00'), 2],
        // In a time zone that is behind.
        [`${days(-1)}T08:30:00-01:00`, 3],
      ].map(([CheckInDate, cEmployeeTimeId]) => ({ cEmployeeTimeId, cAccountId: SHOP, CheckInDate })),
    )
    // Two files belong to visit 7: -1 goes with it, while -2, of type 2, is a contract and stays.
    // Both carry the name 7.jpg.
    await addRows(
      'cFile',
      [
        [-1, 3, 7],
        [-2, 2, 7],
        [-3, 3, 6],
      ].map(([cFileId, cFileTypeId, AccountStartEndTimeId]) => ({
        cFileId,
        cFileTypeId,
        AccountStartEndTimeId,
        nameFile: `${AccountStartEndTimeId}.jpg`,
      })),
    )
    // The number 7 appears under two kinds. The row of kind 1 belongs to something else that
    // happens to have the same number, so the kind must be part of the condition.
    await addRows(
      'cGPSData',
      [
        [2, 7],
        [3, 6],
        [1, 7],
      ].map(([pkTypeId, pkId]) => ({ pkTypeId, pkId })),
    )
  })
  // UNION gives a number as long as one of its tables still holds it. A result or an order is
  // therefore missing here just when its details, images or items have gone as well.
  const left = async () => ({
    visits: (await rows('SELECT cAccountStartEndTimeId FROM cAccountStartEndTime ORDER BY 1')).flat(),
    results: (
      await rows(
        `SELECT cActivityResultId FROM cActivityResult UNION SELECT cActivityResultId FROM cActivityResultDetail
          UNION SELECT pkId FROM cImage`,
      )
    ).flat(),
    orders: (await rows('SELECT OrderReqId FROM OrderReq UNION SELECT OrderReqId FROM ItemXref')).flat(),
    times: (await rows('SELECT cEmployeeTimeId FROM cEmployeeTime')).flat(),
    files: (await rows('SELECT cFileId FROM cFile ORDER BY 1')).flat(),
    positions: await rows('SELECT pkTypeId, pkId FROM cGPSData ORDER BY 1'),
  })

  it('a new visit takes the place of results, and of nothing else', async () => {
    const before = await left()
    // These results have no cActivityTypeId. The conditions compare it with IS, which gives false
    // for NULL; with = the whole NOT would become NULL and the rows would stay.
    await handleRequest('deleteActivity', { cAccountId: SHOP })
    expect(await left()).toEqual({ ...before, results: [40] })
  })

  it('a deleted visit takes what it recorded along, and nothing of an earlier one; its contracts stay', async () => {
    await handleRequest('deleteActivity', { cAccountId: SHOP, visit: running as never })
    expect(await left()).toEqual({
      visits: [6],
      results: [30, 40],
      orders: [2, 3],
      times: [1],
      files: [-3, -2],
      positions: [
        [1, 7],
        [3, 6],
      ],
    })
    // One call and not two: the contract file of the same visit must not be removed from the
    // device either.
    expect(remove).toHaveBeenCalledExactlyOnceWith(expect.stringMatching(/\/7\.jpg$/))
    expect(GetSetting('ActivityInProgress')).toBe('')
  })

  // Result 50 is at the office and 51 is not. A new visit replaces neither, so neither is reported
  // as unsent work that would be lost. Deleting the visit takes 51, which nobody else has, and
  // spares 50.
  it('what was found ad hoc outlives the next visit, and once the office has it, a deleted one', async () => {
    const found = { cAccountId: SHOP, cActivityTypeId: activityType.adHoc, cAccountStartEndTimeId: 7 }
    await addRows('cActivityResult', [[50, 0], [51, 1]].map(([cActivityResultId, SyncFlag]) =>
      ({ ...found, cActivityResultId, SyncFlag })))
    await handleRequest('deleteActivity', { cAccountId: SHOP })
    expect((await left()).results).toEqual([40, 50, 51])
    expect(await handleRequest('getUnsentActivities', SHOP)).toEqual([])
    await handleRequest('deleteActivity', { cAccountId: SHOP, visit: running as never })
    expect((await left()).results).toEqual([40, 50])
  })

  // Result 50 is signed, having a number in miscId, and unsent, so it stays. Result 51 is signed
  // but sent, and 52 has no number yet, so a new visit replaces both.
  it('what a customer has signed outlives the next visit until the office has it', async () => {
    const contract = { ...result(0, 9), cActivityTypeId: activityType.contract, cAccountStartEndTimeId: 6 }
    await addRows('cActivityResult', [
      { ...contract, cActivityResultId: 50, miscId: -3 },
      { ...contract, cActivityResultId: 51, miscId: 3, SyncFlag: 0 },
      { ...contract, cActivityResultId: 52, miscId: 0, cActivityId: 8 },
    ])
    await addRows('cActivity', [activity(1, 2), ...[8, 9].map((id) => activity(id, activityType.contract))])
    // The warning names what would be lost: results 30 and 31 share Activity 1 and give one name,
    // and 52 gives Activity 8. Activity 9 is absent because 50 is not replaced and 51 has been
    // sent.
    expect(await handleRequest('getUnsentActivities', SHOP)).toEqual(['Activity 1', 'Activity 8'])
    await handleRequest('deleteActivity', { cAccountId: SHOP })
    expect((await left()).results).toEqual([40, 50])
  })

  it('notes and photos of an audit go with their visit, or once the next one of its kind begins there', async () => {
    setEdition(AUDIT_EDITION)
    await addRows('cAccountStartEndTime', [visit(8, 2, at(-3), at(-3, '10:00:00'))])
    await addRows('cTaskFile', [6, 7, 8].map((cTaskFileId) => ({ cTaskFileId })))
    await addRows('cTaskDetailTmp', [6, 7, 8].map((id) => ({ cAccountStartEndTimeId: id, cTaskFileId: id })))
    // The join counts a finding as kept if both its row and its file are still there.
    const kept = async () => (await rows(`SELECT cAccountStartEndTimeId FROM cTaskDetailTmp
      JOIN cTaskFile USING (cTaskFileId) ORDER BY 1`)).flat()
    await handleRequest('deleteActivity', { cAccountId: SHOP, visit: running as never })
    expect(await kept()).toEqual([6, 8])
    // Starting a visit of type 1 clears the findings of the customer's ended visits of that type,
    // here 6. Visit 8 has ended too but is of type 2, so its findings stay.
    await handleRequest('saveAccountStartEndTimeId', { cAccountStartEndTimeId: 0, cAccountId: SHOP, TypeId: 1 })
    expect(await kept()).toEqual([8])
  })

  // The refusal comes before the first statement runs, so nothing may be half deleted. Once
  // voided, the invoice is no longer among the documents read for the visit: it neither blocks the
  // deletion nor is deleted, and order 4 stays behind.
  it('an approved invoice of the visit has to be voided first', async () => {
    await addRows('OrderReq', [order(4, 7, { OrderTypeId: 2, cStatusId: 2 })])
    const before = await left()
    expect(await handleRequest('deleteActivity', { cAccountId: SHOP, visit: running as never })).toEqual({
      isRefused: true,
    })
    expect(await left()).toEqual(before)
    await database.setData('UPDATE OrderReq SET void = 1 WHERE OrderReqId = 4')
    await handleRequest('deleteActivity', { cAccountId: SHOP, visit: running as never })
    expect((await left()).orders).toEqual([2, 3, 4])
  })
})
