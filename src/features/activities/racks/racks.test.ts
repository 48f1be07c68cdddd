/*
 * Exercises store racks from their setup to their stored scan, through the same commands and
 * functions that the app calls. Each test starts from a new memory database holding one rack of
 * three units with two products, so a first opening gives six lines. The tests share the module
 * state in scan: open fills it from the database, record changes it and saveScan writes it back.
 * Opening again with the saved result shows what really reached the tables.
 */
import { beforeEach, expect, it } from 'vitest'
import '../../../commands'
import { activityStatus, activityType } from '../../../database/activityCodes'
import { createDatabase } from '../../../database/createDatabase'
import { handleRequest } from '../../../framework/commands'
import { database } from '../../../framework/dataAccess'
import '../../../testing/keysFromOne'
import { addRows, useMemoryDatabase } from '../../../testing/memoryDatabase'
import type { ActivityResult } from '../openActivity'
import { allLines, record, scan, setScan, showScan } from '../scans/openScan'
import { isUnsaved, readLines, saveScan } from '../scans/scanSaving'
import { FRONT_END } from './rackData'
import { problemOf } from './rackEntry'
import { lacking, productsOf, statusOfProduct, untagged } from './rackProducts'

const [STORE, VISIT, RACKS, GRID, PLACE] = [2000, 31, 5, 1, 7]
/**
 * Key 0 asks for a new rack. With a quantity of 3, each of its products gets three lines.
 */
const rack = {
  cActivityRackXrefId: 0,
  cActivityId: RACKS,
  cAccountId: STORE,
  cItemRetailRackLocationXrefId: PLACE,
  name: '0',
  quantity: 3,
  cActivityResultId: 0,
}
/**
 * The miscId of -1 is the key that the rack saved in beforeEach receives. The result's own key of
 * 0 makes the first opening start from unanswered lines.
 */
const result = {
  cActivityResultId: 0,
  cAccountId: STORE,
  cActivityId: RACKS,
  cActivityTypeId: activityType.rackAuthorization,
  miscId: -1,
  name: 'Racks',
  SyncFlag: 1,
} as ActivityResult

// The order matters: the tables must exist before rows go in, and the rack is saved last, when the
// place it refers to is there.
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await addRows('cItemRetailLocation', [{ cItemRetailLocationId: FRONT_END, name: 'Front end', active: 1 }])
  await addRows('cItemRetailRack', [{ cItemRetailRackId: 2, name: 'Display', active: 1 }])
  await addRows('cItemRetailRackLocationXref', [
    {
      cItemRetailRackLocationXrefId: PLACE,
      cItemRetailAuthGridId: GRID,
      cItemRetailRackId: 2,
      cItemRetailLocationId: FRONT_END,
      active: 1,
    },
  ])
  await addRows(
    'cItem',
    [1, 2].map((id) => ({ cItemId: id, code: `P${id}`, name: `Product ${id}`, active: 1 })),
  )
  // The col follows the id, and lines are sorted by row and col, so Product 1 comes first. The
  // tests rely on this when they take productsOf apart into first and second.
  await addRows(
    'cItemRetailRackLocationItemXref',
    [1, 2].map((id) => ({
      cItemRetailRackLocationItemXrefId: id,
      cItemRetailRackLocationXrefId: PLACE,
      cItemId: id,
      row: 1,
      col: id,
      active: 1,
    })),
  )
  await handleRequest('saveActivityRackXref', rack)
})

const racks = () =>
  handleRequest('getActivityRackXref', { activities: [RACKS], cAccountId: STORE, cAccountStartEndTimeId: VISIT })
/**
 * The default is a copy made on each call, so changes to an opened result don't leak into the next
 * test. Passing scan.results[0] instead opens what was saved.
 */
async function open(results = [{ ...result }]): Promise<void> {
  const opening = { name: 'Rack', results, cAccountStartEndTimeId: VISIT, chain: 0, isReadOnly: false }
  showScan({ ...opening, isEntry: false }, await readLines(opening))
}
/**
 * One triple for each product: units that lack it, units without a tag, and its status.
 */
const counts = () =>
  productsOf(scan.lines).map((product) => [lacking(product), untagged(product), statusOfProduct(product)])

it('a grid that has a kind of rack twice shows the products of both; a new rack is of the newer', async () => {
  // The same rack at the same location in the same grid, under the next key. The list of racks has
  // to give both keys, the choice for a new rack only the higher one.
  await addRows('cItemRetailRackLocationXref', [{
    cItemRetailRackLocationXrefId: PLACE + 1, cItemRetailAuthGridId: GRID, cItemRetailRackId: 2,
    cItemRetailLocationId: FRONT_END, active: 1,
  }])
  const place = { grid: GRID, location: FRONT_END }
  const shown = await handleRequest('getItemRetailRack', place)
  const offered = await handleRequest('getItemRackLocationXref', place)
  expect([shown, offered].map((racks) => racks.map(({ Id }) => Id))).toEqual([[PLACE, PLACE + 1], [PLACE + 1]])
})

it('a rack with three units has a line of its own for each, and comes back as it was stored', async () => {
  await open()
  expect(new Set(scan.lines.map(({ key }) => key)).size).toBe(6)
  const [first, second] = productsOf(scan.lines)
  // Here some() stops at the first unit that record changes, so one step touches one unit. Three
  // steps mark the three units, the fourth finds none left, and the step back frees one: 2 lack, 1
  // is open, so the product is incomplete.
  for (const step of [1, 1, 1, 1, -1] as const) first.lines.some((line) => record([line], 'lacking', step).length)
  // A missing tag alone doesn't answer the unit: all three stay pending, and so does the product.
  second.lines.some((line) => record([line], 'untagged', 1).length)
  expect(counts()).toEqual([
    [2, 0, activityStatus.incomplete],
    [0, 1, activityStatus.pending],
  ])
  // Two saves at once must not get in each other's way; the opening that follows would show
  // doubled or lost lines in its counts.
  await Promise.all([saveScan(), saveScan()])
  expect(isUnsaved()).toBe(false)
  await open([{ ...scan.results[0] }])
  expect(counts()).toEqual([
    [2, 0, activityStatus.incomplete],
    [0, 1, activityStatus.pending],
  ])
  expect(await racks()).toMatchObject([
    { cActivityRackXrefId: -1, quantity: 3, cActivityStatusId: activityStatus.incomplete },
  ])
})

it('what lacked on entry lacks until somebody says more, whichever product was on show at the end', async () => {
  await open()
  setScan({ isEntry: true })
  const [first, second] = productsOf(scan.lines)
  // During entry the first product lacks on one unit, the second on all three.
  record([first.lines[0]], 'status', { Id: 1, code: 'OS' })
  record(second.lines, 'status', { Id: 1, code: 'OS' })
  setScan({ isEntry: false })
  record([second.lines[0]], 'lacking', -1)
  // Filling in the rest must pass over what lacked on entry. The first product keeps its 1 lacking
  // unit; the second had one of its 3 taken back just before, which leaves 2.
  record(allLines(), 'rest', { status: { Id: 3, code: 'VO' }, misc: 1 })
  expect(productsOf(scan.lines).map(lacking)).toEqual([1, 2])
})

it('a rack more has to be scanned, too, and one less takes along what nobody has recorded', async () => {
  await open()
  const [first, second] = productsOf(scan.lines)
  record(first.lines, 'status', { Id: 3, code: 'VO' })
  // The slice leaves the second product's first unit open; that is the one which has to go when
  // the rack shrinks.
  record(second.lines.slice(1), 'status', { Id: 1, code: 'OS' })
  await saveScan()
  const [{ cActivityResultId }] = scan.results
  // Sets the sync flag of the stored result, saves the rack with another quantity, and returns the
  // rack's status followed by the number of lines of each product.
  async function after(quantity: number, state = 1) {
    await database.setData(`UPDATE cActivityResult SET SyncFlag = ${state}`)
    await handleRequest('saveActivityRackXref', { ...rack, cActivityRackXrefId: -1, quantity, cActivityResultId })
    await open([{ ...scan.results[0] }])
    return [(await racks())[0].cActivityStatusId, ...productsOf(scan.lines).map(({ lines }) => lines.length)]
  }
  const { incomplete, complete } = activityStatus
  // From 3 units to 2: the second product loses its open unit rather than a recorded one, so
  // nothing is pending and the rack turns complete.
  expect(await after(2)).toEqual([complete, 2, 2])
  expect(counts().map(([lacks]) => lacks)).toEqual([0, 2])
  // The two units added to each product are unanswered, which makes the complete rack incomplete
  // again.
  expect(await after(4)).toEqual([incomplete, 4, 4])
  // With a SyncFlag of 0 the stored lines stay as they are, four for each product, although the
  // rack was saved with 1.
  expect(await after(1, 0), 'the office has it').toEqual([incomplete, 4, 4])
})

it("the result of another activity with the same number is not the rack's, and stays when the rack goes", async () => {
  // Both results carry the rack's number in miscId, but 90 belongs to another activity and 50 to
  // another visit. Neither may be shown as this visit's result.
  await addRows('cActivityResult', [
    {
      cActivityResultId: 90,
      cActivityId: 9,
      miscId: -1,
      cAccountId: STORE,
      cAccountStartEndTimeId: VISIT,
      cActivityStatusId: 3,
    },
    {
      cActivityResultId: 50,
      cActivityId: RACKS,
      miscId: -1,
      cAccountId: STORE,
      cAccountStartEndTimeId: 1,
      cActivityStatusId: 3,
    },
  ])
  expect(await racks()).toMatchObject([{ cActivityResultId: 0, cActivityStatusId: activityStatus.pending }])
  await handleRequest('deleteActivityRackXref', { cActivityRackXrefId: -1, cAccountId: STORE })
  // Deleting the rack takes result 50 along, since it is of the same activity, whatever its visit;
  // 90 stays.
  expect((await database.getData('SELECT cActivityResultId FROM cActivityResult')).rows).toEqual([[90]])
  expect((await database.getData('SELECT 1 FROM cActivityRackXref')).rows).toEqual([])
})

it('what the office knows of a rack stays, to tell it that the rack is gone', async () => {
  // Gives the rack a positive number and a cleared flag, as if the office had it.
  await database.setData('UPDATE cActivityRackXref SET cActivityRackXrefId = 812, SyncFlag = 0')
  for (let more = 0; more < 2; more++) await handleRequest('saveActivityRackXref', rack)
  await handleRequest('deleteActivityRackXref', { cActivityRackXrefId: 812, cAccountId: STORE })
  const { rows } = await database.getData(
    'SELECT cActivityRackXrefId, active, SyncFlag FROM cActivityRackXref ORDER BY 1',
  )
  // The two new racks count downwards from -1. The deleted one keeps its row, merely inactive and
  // flagged to be sent again.
  expect(rows).toEqual([
    [-2, 1, 1],
    [-1, 1, 1],
    [812, 0, 1],
  ])
})

// Each case overrides one valid rack: location 1, lane 4, quantity 1. Away from the front end a
// lane is required and 2 is already too many; at the front end the lane may be empty and 100 is
// the highest quantity accepted.
it.each([
  [{ quantity: '' }, 'gen_msg_120'],
  [{ quantity: '0' }, 'gen_msg_120'],
  [{ lane: ' ' }, 'gen_msg_121'],
  [{ size: 0 }, 'gen_msg_122'],
  [{ quantity: '2' }, 'gen_msg_123'],
  [{ location: FRONT_END, lane: '', quantity: '100' }, undefined],
  [{ location: FRONT_END, quantity: '101' }, 'gen_msg_123'],
])('a rack with %o is answered with "%s"', (more, problem) =>
  expect(problemOf({ location: 1, size: PLACE, lane: '4', quantity: '1', ...more })).toBe(problem),
)

it('a product without a barcode stands in the list of its rack like the others', async () => {
  const products = await handleRequest('getItemRetailRackItemXref', PLACE)
  // The items were added without a upcCode, so the list must give an empty string for it and not
  // drop the row.
  expect(products.map(({ name, upcCode }) => [name, upcCode])).toEqual([['Product 1', ''], ['Product 2', '']])
})
