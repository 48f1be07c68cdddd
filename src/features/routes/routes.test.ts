/*
 * Drives the route manager and the route listing without their cards, with the real commands on an
 * in-memory database. `way` and `opened` record where the manager would have led the user. Tests
 * of the listing start from `openRoute`, which opens a route and then loads it, as its card would.
 * Many expectations depend on the page size of 2 and on new rows getting the keys -1, -2 and so
 * on.
 */
import { beforeEach, expect, it } from 'vitest'
import '../../commands'
import { contactType } from '../../database/accountCodes'
import { createDatabase } from '../../database/createDatabase'
import { clearSettings, GetSetting, SaveSetting } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import '../../testing/keysFromOne'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { customerFilter } from '../customers/searchCodes'
import { TEMPORARY } from './routeData'
import { createRouteListing } from './routeListing'
import { createRouteManager, routeType, type OpenRoute } from './routeManager'

let opened: { route: OpenRoute; editing: boolean } | undefined
let way: string[]

/**
 * Resets what was recorded, so each manager starts with an empty `way` and nothing opened.
 */
function routeManager() {
  opened = undefined
  way = []
  return createRouteManager({
    openForm: () => way.push('form'),
    goBack: () => way.push('back'),
    openListing: (route, editing) => { opened = { route, editing } },
  })
}

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  clearSettings()
  await SaveSetting('pagerSize', '2')
  await addRows('cAccount', [1, 2, 3, 4, 5].map((id) => ({
    cContactId: id, cAccountId: id, cContactTypeId: contactType.customer, active: 1, isPrimary: 1, parentId: 0, name: `C${id}`, refNumber: `R-${id}`,
  })))
})

const rows = async (query: string) => (await database.getData(query)).rows

it('makes a first route, which then waits for its customers', async () => {
  const model = routeManager()
  await model.activate()
  // An empty list turns edit mode on by itself, since making a route is all that can be done.
  expect(model.manager.editMode).toBe(true)
  model.newRoute()
  await model.saveRoute()
  // The name is still blank, so `saveRoute` returns before it stores anything or goes back; `way`
  // therefore holds a single 'back' at the end.
  expect(await rows('SELECT * FROM cRoute')).toEqual([])
  model.enter({ name: 'Monday', type: routeType.permanent })
  await model.saveRoute()
  expect(await rows('SELECT * FROM cRoute')).toEqual([[-1, 'Monday', -1, 1, 1]])
  expect([way, opened?.editing, opened?.route.Id]).toEqual([['form', 'back'], true, -1])
})

it('turns the customers of the map into a temporary route behind the others, and into no later one', async () => {
  const model = routeManager()
  model.createNewRoute([3, 1])
  model.enter({ name: 'Fair' })
  await model.saveRoute()
  expect(await rows('SELECT cRouteId, sortId, SyncFlag FROM cRoute')).toEqual([[-1, 200, TEMPORARY]])
  expect(await rows('SELECT cAccountId, sortId, SyncFlag FROM cRouteXref ORDER BY sortId')).toEqual([[3, 1, TEMPORARY], [1, 2, TEMPORARY]])
  // The map already gave the customers, so the listing is not opened to ask for them.
  expect(opened).toBeUndefined()
  model.createNewRoute([4])
  // Starting another route replaces the waiting customer 4 with an empty list; otherwise 4 would
  // end up on route -2.
  model.newRoute()
  model.enter({ name: 'Empty' })
  await model.saveRoute()
  expect(await rows('SELECT count(*) FROM cRouteXref WHERE cRouteId = -2')).toEqual([[0]])
})

it('never saves a second route when the first try failed half-way', async () => {
  const model = routeManager()
  model.createNewRoute([3])
  model.enter({ name: 'Fair' })
  await database.setData('ALTER TABLE cRouteXref RENAME TO gone')
  await expect(model.saveRoute()).rejects.toThrow()
  await database.setData('ALTER TABLE gone RENAME TO cRouteXref')
  await model.saveRoute()
  expect(await rows('SELECT count(*) FROM cRoute')).toEqual([[1]])
})

it('only shows the routes of the office, also once the first ones have come', async () => {
  await SaveSetting('RouteSyncServer', 'true')
  const model = routeManager()
  await model.activate()
  await addRows('cRoute', [{ cRouteId: 7, name: 'Monday', sortId: 1, active: 1, SyncFlag: 0 }])
  // The first load found no routes and turned edit mode on. This one finds a route that may not be
  // edited and turns it off, so the tap opens the listing and not the form.
  await model.activate()
  model.onRouteTap(model.routeStore.records[0])
  expect([way, opened?.route.Id]).toEqual([[], 7])
})

/** Route 7 with all customers; the second is inactive. */
async function openRoute(editing = false) {
  await database.setData('UPDATE cAccount SET active = 0 WHERE cAccountId = 2')
  await addRows('cRouteXref', [1, 2, 3, 4].map((id) => ({ cRouteXrefId: id, cRouteId: 7, cAccountId: id, sortId: id, active: 1, SyncFlag: 0 })))
  const model = createRouteListing()
  model.open({ Id: 7, name: 'Monday', sortId: 1, type: routeType.permanent }, editing)
  await model.activate()
  return model
}
/**
 * Reads the members alone, without their accounts, so the inactive customer 2 shows up here
 * although the listing hides it.
 */
const order = () => rows('SELECT cAccountId FROM cRouteXref WHERE active = 1 ORDER BY sortId').then((found) => found.flat())

it('shows a route in pages and edits it as a whole', async () => {
  await SaveSetting('customerFilter', customerFilter.pending)
  const { custRouteStore, listing, turnPage, startEditing, drop } = await openRoute()
  // Customers 1, 3 and 4 are visible: the first page holds two of them, while `count` tells all
  // three.
  expect([custRouteStore.count, listing.title, listing.count, listing.filter]).toEqual([2, '1 of 2', 3, customerFilter.pending])
  await turnPage(1)
  // Page 1 is the last of two, so this second step is ignored.
  await turnPage(1)
  expect([custRouteStore.count, listing.title]).toEqual([1, '2 of 2'])
  await startEditing()
  expect([custRouteStore.count, listing.filter, GetSetting('customerFilter')]).toEqual([3, customerFilter.off, '0'])
  await drop(custRouteStore.records[2], 0)
  // The listing goes from 1, 3, 4 to 4, 1, 3. These fill places 1, 3 and 4 around the hidden
  // customer 2, who keeps place 2 and is thus the only one whose `SyncFlag` stays 0.
  expect(await order()).toEqual([4, 2, 1, 3])
  expect(await rows('SELECT cAccountId FROM cRouteXref WHERE SyncFlag = 0')).toEqual([[2]])
})

it('whoever comes back from another route finds the page that was left', async () => {
  const { custRouteStore, listing, turnPage, open, lend, activate } = await openRoute()
  await turnPage(1)
  // Has to be taken before the other route is opened, because `open` overwrites the route, filter
  // and page that it remembers.
  const goBack = lend()
  open({ Id: 8, name: 'Fair', sortId: 1, type: routeType.temporary }, true)
  await activate()
  expect([listing.route.name, custRouteStore.count]).toEqual(['Fair', 0])
  goBack()
  await activate()
  const { route, title, count } = listing
  // Coming back to a later page does not renew `count`, so the 3 is the one that `lend` kept.
  expect([route.name, title, count, custRouteStore.records.map(({ cAccountId }) => cAccountId)]).toEqual(['Monday', '2 of 2', 3, [4]])
})

it('puts the customers back when their order could not be stored', async () => {
  const { custRouteStore, drop } = await openRoute(true)
  // Without the table the members cannot be read, so `drop` fails after it has already shown the
  // new order.
  await database.setData('ALTER TABLE cRouteXref RENAME TO gone')
  await expect(drop(custRouteStore.records[0], 1)).rejects.toThrow()
  expect(custRouteStore.records.map(({ cAccountId }) => cAccountId)).toEqual([1, 3, 4])
})

it('adds customers by number or picked, each once, and removes the marked ones', async () => {
  await SaveSetting('EnableRefNumber', 'true')
  const { listing, add, addByNumber, custRouteStore, enterNumber, mark, removeMarked } = await openRoute(true)
  enterNumber('r-5')
  await addByNumber()
  // Nobody is added: 5 has just come in by number, and 2 is still on the route although the
  // listing hides it.
  await add([5, 2, 1])
  expect([await order(), listing.accountNumber]).toEqual([[1, 2, 3, 4, 5], ''])
  enterNumber('nobody')
  await expect(addByNumber()).rejects.toThrow('nobody')
  const [first, second, third] = custRouteStore.records
  // Marking the second customer twice takes the mark off again. Of 1, 3, 4 and 5 only 1 and 4 are
  // removed, and the hidden 2 stays.
  for (const marked of [first, second, third, second]) mark(marked)
  await removeMarked()
  expect([await order(), listing.selectedActs]).toEqual([[2, 3, 5], []])
})
