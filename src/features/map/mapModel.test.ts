/*
 * Drives the map model without drawing anything: customers go in, and the markers, the list, the
 * trip and the chosen accounts are read back. Each test starts with a fresh database in memory,
 * cleared settings and a fetch that is answered by the function below, while the position of the
 * device is fixed. Functions put onto iZOR are not taken back between tests, so a test that needs
 * certain answers sets its own.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import '../../commands'
import { createDatabase } from '../../database/createDatabase'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { clearSettings } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { createMap, type MapModel } from './mapModel'
import { colourOf, getMapRadius, positionOf, type Waypoint } from './waypoints'

// Vitest lifts this above the imports, so the model already gets the fixed position; the rest of
// the module stays real.
vi.mock('../../shell/devices/gps', async (original) => (
  { ...await original<object>(), getGeo: async () => ({ latitude: 47.3, longitude: 8.7 }) }))

/** What the map services were asked; addresses in "Nowhere" are unknown to them. */
const asked: string[] = []
const FOUND = { latitude: 47.2, longitude: 8.6 }

/**
 * Travel time counts the first coordinate alone, the longitude: from 8 to 8.2 takes 200. Trips are
 * therefore laid out along one latitude.
 */
const seconds = (from: string, to: string): number => Math.abs(Number(from.split(',')[0]) - Number(to.split(',')[0])) * 1000

/**
 * Plays all the services, told apart by their path: address search, table of durations, and
 * otherwise the route.
 */
function answer(address: string): unknown {
  const url = new URL(address)
  if (url.pathname.endsWith('/search')) {
    const text = url.searchParams.get('q')!
    asked.push(text)
    // An unknown address is an empty list and not an error. Coordinates come as text, so the code
    // under test has to turn them into numbers.
    return text.includes('Nowhere') ? [] : [{ lat: String(FOUND.latitude), lon: String(FOUND.longitude) }]
  }
  const points = url.pathname.split('/').at(-1)!.split(';')
  // Rows are origins and columns destinations: longitudes 8 and 8.1 give 0 and 100, then 100 and
  // 0.
  if (url.pathname.includes('/table/')) return { code: 'Ok', durations: points.map((from) => points.map((to) => seconds(from, to))) }
  // Cutting off the first point shifts the index, so points[index] is the stop before this one.
  // Four points make three legs.
  const legs = points.slice(1).map((to, index) => ({ duration: seconds(points[index], to), distance: 1000, steps: [] }))
  // The line repeats the points that were asked for, which lets a test count the stops by its
  // length.
  return { code: 'Ok', routes: [{ legs, geometry: { coordinates: points.map((point) => point.split(',').map(Number)) } }] }
}

/**
 * Serves as a database row and as the base of a customer. The old lastVisit keeps it out of
 * searches for recent visits unless a test overrides it.
 */
const row = (cAccountId: number, latitude: number | null, longitude: number | null, city = 'Zug') => ({
  cContactId: cAccountId, cAccountId, cContactTypeId: 1, active: 1, isPrimary: 1, parentId: 0, name: `Shop ${cAccountId}`, address: 'Marktgasse 5',
  city, state: 'ZG', latitude, longitude, lastVisit: '2020-01-01',
})
const customer = (...given: Parameters<typeof row>): Contact =>
  ({ ...row(...given), phone: '', fax: '', prevVisit: '', tax1Exempt: 0, tax2Exempt: 0, custom: [] })

/**
 * Values come in the order of the selected columns, so a row can be compared as a plain array.
 */
const stored = async (): Promise<unknown[]> =>
  (await database.getData('SELECT pkTypeId, pkId, latitude, longitude, SyncFlag FROM cGPSData')).records()
    .map((point) => Object.values(point as object))

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  clearSettings()
  // Emptied in place, since answer writes to this very array.
  asked.length = 0
  vi.stubGlobal('fetch', async (address: string) => Response.json(answer(address)))
})

it('looks up only those who have no position, keeps what it finds, and numbers everyone in their order', async () => {
  const model = createMap()
  const second = customer(2, null, null)
  // Accounts 1 and 4 have positions, 2 can be found by its address, and 3 is in the place that the
  // service doesn't know.
  await model.mapCustomers([customer(1, -33.9, -70.7), second, customer(3, null, null, 'Nowhere'), customer(4, 47.3, 8.5)])
  expect(asked).toEqual(['Marktgasse 5, Zug ZG', 'Marktgasse 5, Nowhere ZG'])
  expect(model.markers().map(({ label }) => label)).toEqual(['[1] Shop 1', '[2] Shop 2', '[4] Shop 4'])
  expect(await stored()).toEqual([[6, 2, FOUND.latitude, FOUND.longitude, 1]])
  // The position is written to the record itself, so the caller's object and the row in the list
  // both have it.
  expect([second, model.map.curoute[1]]).toEqual([expect.objectContaining(FOUND), expect.objectContaining(FOUND)])
  expect(model.map.wanted).toHaveLength(3)
})

it('takes an employee\'s position for no customer, and no account twice onto a new route', async () => {
  // Mia is seen at 47.5 while with account 1, whose own latitude is 47.3 and has to stay so. The
  // second sighting has no customer, and its account becomes 0.
  const seen = { cImpGPSDataId: 1, userId: 9, username: 'Mia', gpsDate: '2020-01-01', latitude: 47.5, longitude: 8.7 }
  Object.assign(iZOR, {
    LoggedIn: () => true,
    runDBScript: async () => [{ ...seen, cAccountId: 1, name: 'Shop 1' }, { ...seen, cImpGPSDataId: 2, cAccountId: null, name: null }],
  })
  const model = createMap()
  await model.mapCustomers([customer(1, 47.3, 8.5), customer(2, 47.4, 8.5)])
  await model.mapEmployees()
  expect(model.markers().map(({ kind }) => kind)).toEqual(['customer', 'customer', 'employee', 'employee'])
  expect([await stored(), model.map.curoute[0].latitude]).toEqual([[], 47.3])
  // Account 1 is listed twice, as a customer and through Mia, but is returned once; the 0 is left
  // out.
  expect(model.chosenAccounts()).toEqual([1, 2])
  model.toggleChosen(model.map.curoute[1])
  expect(model.chosenAccounts()).toEqual([2])
})

// Along the road the accounts lie in the order 1, 3, 2, 4, each 100 apart. With 3 as the end, 1,
// 2, 4, 3 takes 200 + 100 + 200 and 1, 4, 2, 3 takes 300 + 100 + 100; both make 500, and the
// expectation accepts the former.
it.each([
  ['there and back', true, undefined, [1, 3, 2, 4]],
  ['to the last one', false, undefined, [1, 3, 2, 4]],
  ['to a chosen end', false, 3, [1, 2, 4, 3]],
])('solves a trip %s', async (_, isRound, end, order) => {
  const model = createMap()
  await model.mapCustomers([customer(1, 47, 8), customer(2, 47, 8.2), customer(3, 47, 8.1), customer(4, 47, 8.3)])
  // Without a chosen end nothing matches, because every marker here has an account, and setEnd
  // isn't called.
  const chosen = model.markers().find(({ record }) => record?.cAccountId === end)
  if (chosen) model.setEnd('end', chosen)
  await model.directions(isRound)
  const visited = model.markers().map(({ record }) => record!.cAccountId)
  // Back and forth on one road, either way round is as short.
  expect([visited, [visited[0], ...visited.slice(1).toReversed()]]).toContainEqual(order)
  // Four stops need three legs and four points; the way back adds one of each.
  expect([model.map.trip?.legs.length, model.map.line.length]).toEqual(isRound ? [4, 5] : [3, 4])
  // A new route made of the list keeps the order of the trip.
  expect(model.chosenAccounts()).toEqual(visited)
})

it('goes from A to Z even when one place was chosen as both', async () => {
  const model = createMap()
  await model.mapCustomers([customer(1, 47, 8), customer(2, 47, 8.1), customer(3, 47, 8.2)])
  const [, , last] = model.markers()
  // One marker as both ends leaves no way between them, so the trip runs from the first customer
  // to the last, as if nothing had been chosen.
  model.setEnd('start', last)
  model.setEnd('end', last)
  await model.directions(false)
  expect(model.markers().map(({ record }) => record!.cAccountId)).toEqual([1, 2, 3])
})

it('forgets who was chosen in the list with their row', async () => {
  const model = createMap()
  const [first, second] = [customer(1, 47, 8), customer(2, 47, 8.1)]
  await model.mapCustomers([first, second])
  model.toggleChosen(first)
  // Takes the row off the list. Had its mark survived, account 1 would still count as chosen;
  // instead nobody is chosen, and the rest of the list is returned.
  model.toggleListed(first)
  expect(model.chosenAccounts()).toEqual([2])
})

it('has everyone who is marked in the address book once on its list and among its markers', async () => {
  const [first, second, third] = [customer(1, 47, 8), customer(2, 47, 8.1), customer(3, 47, 8.2)]
  const model = createMap()
  await model.mapCustomers([first, second])
  expect(model.listedAccounts(), 'marked when the book is opened').toEqual([1, 2])
  // The third joins, the first leaves, and the second leaves and comes back, now behind the third:
  // 3, 2.
  for (const tapped of [third, first, second, second]) model.toggleListed(tapped)
  await model.addListed()
  // Coming back from the book a second time must not double the markers.
  await model.addListed()
  const onMap = model.markers().map(({ record }) => record!.cAccountId)
  expect([model.listedAccounts(), onMap.toSorted()]).toEqual([[3, 2], [2, 3]])
})

it('solves no more than 30 points', async () => {
  const model = createMap()
  const many = Array.from({ length: 31 }, (_, index) => customer(index + 1, 47 + index / 100, 8.5))
  await model.mapCustomers(many)
  void model.directions(true)
  expect(model.map.trip).toBeUndefined()
  // Without the first there are exactly 30, the largest number that is still solved.
  await model.mapCustomers(many.slice(1))
  await model.directions(true)
  expect(model.map.trip?.order).toHaveLength(30)
})

it('finds the customers around, nearest first, and only those visited lately when asked', async () => {
  // Account 3 is a whole degree away, about 69 miles. The radius for the view below is about 6.3
  // miles, so the other three, at most 0.03 degrees or 2 miles off, are found.
  await addRows('cAccount', [row(1, 47.02, 8.5), row(2, 47.01, 8.5), row(3, 46, 8.5), { ...row(4, 47.03, 8.5), lastVisit: new Date().toISOString() }])
  const model = createMap()
  // The search takes its centre and radius from the last view reported, so the map has to have
  // moved first.
  model.moved({ centre: { latitude: 47, longitude: 8.5 }, northEast: { latitude: 47.1, longitude: 8.6 } })
  await model.setAutoSearchButton()
  expect(model.map.curoute.map(({ cAccountId }) => cAccountId)).toEqual([2, 1, 4])
  await model.chooseLastVisit('1')
  expect(model.map.curoute.map(({ cAccountId }) => cAccountId)).toEqual([4])
  model.press(model.markers()[0])
  expect(model.map.isSearchCustomers).toBe(false)
})

// The count is what must remain of that kind at the end. The address book case has 3: two found by
// the search and one added.
it.each<[string, (model: MapModel) => Promise<void>, kind: Waypoint['kind'], count: number]>([
  ['a solved trip', (model) => model.directions(true), 'customer', 2],
  ['customers of the address book', async (model) => {
    // Lies outside the searched radius, so a further search around the user would not find it.
    model.toggleListed(customer(3, 46, 8.5))
    await model.addListed()
  }, 'customer', 3],
  ['employees', (model) => model.mapEmployees(), 'employee', 1],
  ['the current location', (model) => model.getCurrentLocation(), 'here', 1],
  ['an address', async (model) => {
    model.enterAddress('Zug')
    await model.searchAddress()
  }, 'address', 1],
])('%s comes into view and stays, though the search around the user was on', async (_, askFor, kind, count) => {
  // Only the timers are faked; promises and the database go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  Object.assign(iZOR, {
    LoggedIn: () => true,
    runDBScript: async () => [{ cImpGPSDataId: 1, userId: 9, username: 'Mia', latitude: 47.5, longitude: 8.7 }],
  })
  await addRows('cAccount', [row(1, 47.02, 8.5), row(2, 47.01, 8.5)])
  const model = createMap()
  const around = { centre: { latitude: 47, longitude: 8.5 }, northEast: { latitude: 47.1, longitude: 8.6 } }
  model.moved(around)
  await model.setAutoSearchButton()
  // Moving while the search is on may leave another search waiting, and the request below has to
  // win over it.
  model.moved(around)
  const asked = askFor(model)
  // Time runs before the request is awaited, as a request that waits for a faked timer would never
  // end otherwise.
  await vi.advanceTimersByTimeAsync(5000)
  await asked
  const shown = () => model.markers().filter((marker) => marker.kind === kind)
  expect(model.map.wanted).toEqual(expect.arrayContaining(shown().map(({ place }) => place)))
  // A later move must not start the search again, so the count stays and the switch is still off.
  model.moved(around)
  await vi.advanceTimersByTimeAsync(5000)
  expect([shown().length, model.map.isSearchCustomers]).toEqual([count, false])
})

it('what was asked for on a slow line comes, although the map was still gliding under the search around the user', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const seen = { cImpGPSDataId: 1, userId: 9, username: 'Mia', latitude: 47.5, longitude: 8.7 }
  // The answer takes 8 seconds, far longer than the half second after which the map reports its
  // move.
  Object.assign(iZOR, { LoggedIn: () => true, runDBScript: () => new Promise((come) => setTimeout(() => come([seen]), 8000)) })
  const model = createMap()
  const around = { centre: { latitude: 47, longitude: 8.5 }, northEast: { latitude: 47.1, longitude: 8.6 } }
  model.moved(around)
  await model.setAutoSearchButton()
  void model.mapEmployees()
  await vi.advanceTimersByTimeAsync(500)
  model.moved(around)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(model.markers().map(({ kind }) => kind)).toEqual(['employee'])
})

it('measures its radius as three quarters of the way to the corner', () => {
  // Miles become degrees by way of the earth's radius, 3963 miles, and 57.2958 degrees to a
  // radian: about 0.029. The corner is 2 miles due north, and three quarters of that are 1.5.
  const twoMilesNorth = (2 / 3963) * 57.2958
  const view = { centre: { latitude: 47, longitude: 8 }, northEast: { latitude: 47 + twoMilesNorth, longitude: 8 } }
  expect(getMapRadius(view)).toBeCloseTo(1.5, 3)
  // A view without extent must give 0; NaN from rounding would fail here.
  expect(getMapRadius({ centre: view.centre, northEast: view.centre })).toBeCloseTo(0)
})

// The sign decides: days left are green, days over yellow and later red. Note that null is green,
// while 0, an empty text and undefined are black.
it.each([[3, 'green'], [-3, 'yellow'], [-7, 'red'], [0, 'black'], ['', 'black'], [null, 'green'], [undefined, 'black']])(
  'a visit due in %s days is %s', (frequencyDays, colour) => {
    expect(colourOf({ ...customer(1, 1, 1), frequencyDays })).toBe(colour)
  })

// Numbers may come as text. A pair of zeros, a missing half or a latitude beyond 90 is no
// position.
it.each([[-33.9, -70.7, true], ['47.1', '8.5', true], [0, 0, false], [47, null, false], ['', '', false], [200, 8, false]])(
  'position %s, %s is one: %s', (latitude, longitude, isPlace) => expect(Boolean(positionOf({ latitude, longitude }))).toBe(isPlace))
