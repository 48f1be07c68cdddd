/*
 * Runs the picking, loading and truck models against a sample office whose tables are read and
 * changed through SQL. A typical test opens a work, counts its lines, lets a request fail or a
 * colleague step in, and then compares the office's rows with the locks kept in the setting
 * `warehouseLocks`. Two faults recur: with 'error' the office stores nothing, with 'dropped' it
 * stores the request but the answer is lost. Several tests first set their documents to a known
 * state, so they don't depend on what ran before.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { session } from '../../database/state'
import { handleRequest } from '../../framework/commands'
import { DBScript } from '../../framework/dataAccess'
import { HttpFailure } from '../../framework/http'
import { ZORRovo } from '../../framework/zorRovo'
import { endKept } from '../../shell/keptWork'
import { leaveWork } from '../../shell/unsavedWork'
import { saveSettings } from '../../sync/saveSettings'
import { countUnsent } from '../../sync/unsent'
import { fakeCard, useShell } from '../../testing/shell'
import { useSampleOffice } from '../../testing/sampleOffice'
import { user } from '../../testing/user'
import type { TakeCode } from '../../ui/scans'
import { createLoadParameters } from './loadParameters'
import { createLoading } from './loading'
import { lock, releaseUnused, unlock } from './locks'
import { documentKind, sendEach, setStatus } from './office'
import { createPicking } from './picking'
import { createTruckSummary } from './truckSummary'
import '../../commands'
import './pickedLinesData'

const office = useSampleOffice(4)
let shell: ReturnType<typeof useShell>
beforeEach(async () => {
  // Ends a fault that an earlier test may have left switched on.
  await office.fail('none')
  shell = useShell()
  Object.assign(ZORRovo.Main!, { clearBackButton: () => {} })
  // The models switch between these cards, and `shell.shown()` tells which one is in front.
  for (const id of ['PickingList', 'PickingListEdit', 'LoadTruckSummary', 'LoadTruck', 'LoadTruckEdit'] as const) Object.assign(ZORRovo, { [id]: fakeCard(id) })
  await SaveSetting('EnableScannerBT', 'false')
})

/**
 * Gives the pair of status and holder, such as [3, 2] for an order that user 2 is picking. A
 * holder of 0 means nobody.
 */
const statusOf = (kind: number, id: number) => office.stored(`SELECT status, holder FROM warehouseDocument WHERE kind = ${kind} AND id = ${id}`)[0]
/**
 * Ordered by line id, so the counts can be compared one by one with lines sorted by `lineId`.
 */
const countedOf = (kind: number, id: number) =>
  office.stored(`SELECT qtySent FROM warehouseLine WHERE kind = ${kind} AND documentId = ${id} ORDER BY id`).map(([count]) => count)
/**
 * These are the statuses of orders (kind 1). Those of invoices (kind 2) stand below as plain
 * numbers: 1 is ready, 4 loading, 5 loaded and 6 dispatched.
 */
const [OPEN, FULFILLED, PICKING] = [1, 2, 3]
const me = () => Number(GetSetting('userId'))

/**
 * Searches first, so `pick` can choose from rows that the office has really sent.
 */
async function openPicking() {
  const model = createPicking()
  await model.startSearch()
  return {
    ...model,
    async pick(...ids: number[]) {
      // Without this, an order still chosen from an earlier pick would be taken away by `toggle`
      // instead of added.
      model.orders.clear()
      ids.forEach(model.orders.toggle)
      await model.open(false)
    },
  }
}

// The rows are put in by hand, so 502 can be chosen although user 2 already holds it in the
// office.
it('a pick takes all orders or none, and what others hold is named', async () => {
  office.stored('UPDATE warehouseDocument SET status = 3, holder = 2 WHERE kind = 1 AND id = 502')
  const model = createPicking()
  model.orders.load([501, 502].map((id) => ({ id, cAccountId: 1, accountName: '', truckName: '', shipToAddress: '', cOrderDate: '', shipDate: '', numberOfItems: 1, totalQuantity: 1 })))
  ;[501, 502].forEach(model.orders.toggle)
  await model.open(false)
  expect(user.read).toEqual(['The Order(s) [502] is being modified by another user.'])
  // 501 must not stay locked because of 502. Giving it back may still be under way when `open`
  // returns, hence the wait.
  await vi.waitFor(() => expect([statusOf(1, 501), statusOf(1, 502)]).toEqual([[OPEN, 0], [PICKING, 2]]))
  expect(model.work.work.isRunning).toBe(false)
})

// `open(true)` shows the order although a colleague has it; only `take` finds that out. It then
// has to undo the step to the card as well, or the back button would lead to a card without work.
it('whoever looks at an order first, and finds it taken, is back at the list with no step left', async () => {
  office.stored('UPDATE warehouseDocument SET status = 3, holder = 2 WHERE kind = 1 AND id = 513')
  const { orders, open, work } = createPicking()
  orders.load([{ id: 513, cAccountId: 1, accountName: '', truckName: '', shipToAddress: '', cOrderDate: '', shipDate: '', numberOfItems: 1, totalQuantity: 1 }])
  orders.toggle(513)
  await open(true)
  expect(shell.shown()).toBe('PickingListEdit')
  await work.take()
  expect([shell.shown(), ZORRovo.Main!.hasOpener()]).toEqual(['PickingList', false])
})

// The office stores the same user as holder for both devices, so the holder alone can't tell them
// apart. What gives the other device away is that the status has changed since this one read its
// list.
it('what another device of the same user has begun since the list was read is named like a colleague\'s, and stays theirs', async () => {
  const picking = await openPicking()
  const loading = createLoading()
  loading.openTruck({ cTruckId: 0, name: '', day: '' })
  await loading.refreshInvoices()
  // Has to follow both searches: the lists must still show the documents as free. Calling
  // `setStatus` directly plays the other device.
  for (const [kind, id, status] of [[documentKind.order, 507, 3], [documentKind.invoice, 20401, 4]] as const) await setStatus(kind, [id], status)
  await picking.pick(507)
  loading.invoices.toggle(20401)
  await loading.open(false)
  expect([picking.work.work.isRunning, loading.work.work.isRunning, user.read]).toEqual([false, false, [
    'The Order(s) [507] is being modified by another user.',
    "Could not update invoices '20401'.  Status Changed please reselect again!",
  ]])
  expect([statusOf(1, 507), statusOf(2, 20401)]).toEqual([[PICKING, me()], [4, me()]])

  // Once the list has been read again it shows the invoice as being loaded by this user, and then
  // the load may be taken over.
  await loading.refreshInvoices()
  loading.invoices.toggle(20401)
  await loading.open(false)
  expect(loading.work.work.isRunning).toBe(true)
  await loading.work.end()
  // The documents are given back by hand, the order with 0 and the invoice with its former status
  // 1, because other tests use them too.
  for (const [kind, id] of [[documentKind.order, 507], [documentKind.invoice, 20401]] as const) await setStatus(kind, [id], kind === documentKind.order ? 0 : 1)
})

// The lock did reach the office, though `pick` fails. The device therefore has to remember a lock
// before it knows the outcome, or nobody would give the order back.
it('an order whose lock got no answer is given back as soon as the office answers', async () => {
  const { pick } = await openPicking()
  await office.fail('dropped', 'spUpdateProcessStatus')
  await expect(pick(503)).rejects.toThrow()
  await vi.waitFor(() => expect(statusOf(1, 503)).toEqual([PICKING, me()]))
  await office.fail('none')
  // An empty list means that nothing of this user's is left locked.
  expect(await releaseUnused()).toEqual([])
  expect(statusOf(1, 503)).toEqual([OPEN, 0])
})

// Both ways to search have to give back what is still locked before they read the rows. In the
// other order 504 would be free but missing from the list.
it.each(['startSearch', 'startSearchAgain'] as const)('an order that was given up offline is in the next list again: %s', async (read) => {
  const model = await openPicking()
  await model.pick(504)
  // With every request refused, leaving ends the pick on the device, while the order stays locked
  // in the office.
  await office.fail('error')
  leaveWork(() => {})
  await vi.waitFor(() => expect(user.read.at(-1)).toBe('still_locked'))
  await office.fail('none')
  expect([statusOf(1, 504), model.work.work.isRunning]).toEqual([[PICKING, me()], false])
  await model[read]()
  expect([statusOf(1, 504), model.orders.list.rows.some(({ id }) => id === 504)]).toEqual([[OPEN, 0], true])
})

// The lock is taken without a model, as if left over from a page that is gone.
it('an order that was still locked when the page closed is given back by the next page, whatever its user does', async () => {
  await lock(documentKind.order, [{ id: 509, before: 0 }])
  await office.fail('error', 'spUpdateProcessStatus')
  // In these tests `unlock` resolves to undefined even while the office refuses; the lock stays on
  // record for later.
  expect(await unlock(documentKind.order)).toBe(undefined)
  await office.fail('none')
  // Creating the model is enough to start the release. Nothing is returned to wait for, so the
  // test polls the office.
  createPicking()
  await vi.waitFor(() => expect(statusOf(1, 509)).toEqual([OPEN, 0]))
})

// In the office user 2 holds both orders, but the device's records name user 2 for 510 and user 99
// for 511. A lock is given back in the name of its record, so 510 becomes free, while 511 stays
// with its holder and its record is kept.
it('an order that the last user of the device had locked is free for the next one', async () => {
  const manager = 2
  office.stored(`UPDATE warehouseDocument SET status = ${PICKING}, holder = ${manager} WHERE kind = 1 AND id IN (510, 511)`)
  const lockOf = (id: number, userId: number) => ({ kind: 1, id, before: 0, userId: String(userId), company: GetSetting('cAccountId') })
  await SaveSetting('warehouseLocks', JSON.stringify([lockOf(510, manager), lockOf(511, 99)]))
  // The result is empty although the record of 511 remains, so an empty list doesn't mean that
  // `warehouseLocks` is empty.
  expect(await releaseUnused()).toEqual([])
  expect([statusOf(1, 510), statusOf(1, 511)]).toEqual([[OPEN, 0], [PICKING, manager]])
  expect(JSON.parse(GetSetting('warehouseLocks'))).toMatchObject([{ id: 511 }])
})

it('who leaves an order that the office does not take back reads so before anything else is shown', async () => {
  const { pick } = await openPicking()
  await pick(514)
  await office.fail('error', 'spUpdateProcessStatus')
  // Returns the message that is the latest at the moment of the call. That proves the order of
  // events: a message shown after leaving would not be in the returned value.
  const left = vi.fn(() => user.read.at(-1))
  leaveWork(left)
  await vi.waitFor(() => expect(left).toHaveReturnedWith('still_locked'))
  // Frees the order again, so the lock doesn't outlive the test.
  await office.fail('none')
  expect(await releaseUnused()).toEqual([])
})

// The lock comes before the lines are read. When the lines fail, the lock has to be undone, or the
// order would be held by a pick that never began.
it('without its lines an order is not picked, and not kept from others', async () => {
  const { pick, work } = await openPicking()
  await office.fail('error', 'getWarehouseOrdersItems')
  await expect(pick(504)).rejects.toThrow()
  expect(work.work.isRunning).toBe(false)
  await vi.waitFor(() => expect(statusOf(1, 504)).toEqual([OPEN, 0]))
})

// Follows one order from the pick to its staging location, with a fault at both places where the
// office stores something.
it('picked goods arrive once, although the first answer was lost, and the orders with their place', async () => {
  const { pick, work, fulfill, staging } = await openPicking()
  await pick(505)
  // A pick that is running counts as one piece of unsent work, even before anything is counted.
  expect([shell.shown(), await countUnsent()]).toEqual(['PickingListEdit', 1])
  work.counting.list.lines.forEach((line) => work.counting.count(line, 1))
  // The office fulfils the order here, but the device reads an error and has to send it again.
  await office.fail('dropped', 'fufillOrder')
  await fulfill()
  expect(user.read.at(-1)).toBe('Error fulfilling order please try again!')
  await office.fail('none')
  // One more is counted between the two attempts, so the second sends other quantities than the
  // first. The office has to end up with the newer ones.
  work.counting.count(work.counting.list.lines[0], 1)
  await fulfill()
  const expected = work.counting.copy().sort((a, b) => a.lineId - b.lineId).map(({ qtySent }) => qtySent)
  expect(countedOf(1, 505)).toEqual(expected)
  // Order 505 becomes invoice 20505. Had the second attempt added its lines once more, this list
  // would be twice as long as `expected`.
  expect(office.stored('SELECT quantity FROM warehouseLine WHERE kind = 2 AND documentId = 20505 ORDER BY id').flat()).toEqual(expected)

  await vi.waitFor(() => expect(staging.staging.locations).toHaveLength(4))
  // No place has been chosen yet, so this save warns and sends nothing.
  await staging.save()
  expect(user.read.at(-1)).toBe('There is a pending order without staging location.')
  await staging.choose(505, 3)
  await office.fail('error', 'spAddWarehouseLocationOrderXref')
  await staging.save()
  // After a failed save the panel stays open, and the chosen place is kept for the next try.
  expect([staging.staging.isOpen, staging.staging.hasFailed]).toEqual([true, true])
  await office.fail('none')
  await staging.save()
  expect(staging.staging.isOpen).toBe(false)
  // The place is stored both at the order and at the invoice made from it.
  expect(office.stored('SELECT cWarehouseLocationId FROM warehouseDocument WHERE id IN (505, 20505)')).toEqual([[3], [3]])
  expect([statusOf(1, 505)[0], GetSetting('pickingOrders'), await countUnsent()]).toEqual([FULFILLED, '', 0])
})

/** The page closes, and the next one shows its work again. */
async function reload<Model extends { work: { ids(): number[]; end(): Promise<void>; resume(): Promise<void> } }>({ work }: Model, next: () => Model): Promise<Model> {
  // Finds which of the two works is kept. One of them has to be running, or there is no name to
  // read.
  const name = ['unsaved.PickingList', 'unsaved.LoadTruckSummary'].find(GetSetting)!
  const copy = GetSetting(name)
  // Setting and lines are copied before `end` and put back after it, so the next page finds what a
  // closed page leaves, whatever ending the work removes.
  const lines = await handleRequest('getLocalOrderItemXref', { orders: work.ids() })
  await work.end()
  await SaveSetting(name, copy)
  await handleRequest('saveOrderItemXref', { lines })
  ZORRovo.Main!.switchCards(undefined, '')
  const shown = next()
  await shown.work.resume()
  return shown
}

// After the lost answer the order is fulfilled in the office, so giving up the pick would leave it
// without a place. Leaving has to lead to the staging question instead.
it('a pick that the office has taken is no longer given up: its orders want their place, as soon as it answers', async () => {
  const before = await openPicking()
  await before.pick(506)
  before.work.counting.list.lines.forEach((line) => before.work.counting.count(line, 1))
  await office.fail('dropped', 'fufillOrder')
  await before.fulfill()
  const { work, staging } = await reload<Pick<ReturnType<typeof createPicking>, 'work' | 'staging'>>(before, createPicking)
  const left = vi.fn()
  user.read = []
  // Now no request gets an answer, so the device can't find out whether the pick was taken.
  await office.fail('dropped')
  leaveWork(left)
  await vi.waitFor(() => expect(user.read).toHaveLength(2))
  // Two messages are read, the work goes on, and neither the way out nor the staging question has
  // opened.
  expect([left.mock.calls.length, work.work.isRunning, staging.staging.isOpen]).toEqual([0, true, false])
  await office.fail('none')
  leaveWork(left)
  await vi.waitFor(() => expect(staging.staging.locations).toHaveLength(4))
  // The office answers now and shows that the pick was taken. `left` still hasn't been called: the
  // user gets the question for order 506 instead.
  expect([user.read.at(-1), left.mock.calls.length, staging.orders().map(({ id }) => id)])
    .toEqual(['Picking not Saved! Cancel and Exit without Saving?', 0, [506]])
  await staging.choose(506, 2)
  await staging.save()
  expect(office.stored('SELECT status, cWarehouseLocationId FROM warehouseDocument WHERE id = 506')).toEqual([[FULFILLED, 2]])
  expect([work.work.isRunning, GetSetting('warehouseLocks')]).toEqual([false, '[]'])
})

it('after a closed page a pick goes on at the line where its picker stood', async () => {
  const before = await openPicking()
  await before.pick(507)
  const { lineId } = before.work.counting.list.lines[1]
  before.work.counting.count(before.work.counting.list.lines[1], 1)
  // Stores the state of the work, with the current line in it, before the page closes.
  await before.work.know({})
  const { work } = await reload<Pick<ReturnType<typeof createPicking>, 'work'>>(before, createPicking)
  expect(work.counting.list.current).toBe(lineId)
  await work.end()
  await unlock(documentKind.order)
})

// The first line is counted up to its quantity and the second not at all. Answering no leads to
// the second, since the first has nothing left to pick.
it('whoever would rather not fulfil yet is shown a line that is still to be picked', async () => {
  const { pick, work, fulfill } = await openPicking()
  await pick(507)
  const [first, second] = work.counting.list.lines
  for (let count = 0; count < first.quantity; count++) work.counting.count(first, 1)
  user.says = 'no'
  await fulfill()
  expect([user.read.at(-1), work.counting.list.current]).toEqual(['Not all products where picked! Continue?', second.lineId])
  await work.end()
  await unlock(documentKind.order)
})

// With 'error' the office has taken nothing. That is the difference from a lost answer: here the
// pick may end at once and the order goes back to open.
it('a pick that never reached the office is given up, and its order is free again', async () => {
  const { pick, work, fulfill } = await openPicking()
  await pick(512)
  work.counting.list.lines.forEach((line) => work.counting.count(line, 1))
  await office.fail('error', 'fufillOrder')
  await fulfill()
  const left = vi.fn()
  leaveWork(left)
  await vi.waitFor(() => expect(left).toHaveBeenCalled())
  expect([statusOf(1, 512), GetSetting('warehouseLocks')]).toEqual([[OPEN, 0], '[]'])
})

// The second value is the user who takes 511 in between, with 0 for nobody. The third says whether
// the answer for 510 is lost as well.
it.each([
  ['is still fulfilled', 0, false],
  ['and that a colleague has taken since stays theirs, and keeps no other one back,', 2, false],
  ['and that a colleague has taken since stays theirs, also without an answer for the other one,', 2, true],
])('an order that another device of the same user has left %s', async (_, colleague, isDropped) => {
  // The three runs use the same orders, so status, counts and the invoices of an earlier run are
  // cleared first.
  office.stored('UPDATE warehouseDocument SET status = 1, holder = 0 WHERE kind = 1 AND id IN (510, 511)')
  office.stored('UPDATE warehouseLine SET qtySent = 0 WHERE kind = 1 AND documentId IN (510, 511)')
  office.stored('DELETE FROM warehouseDocument WHERE id IN (20510, 20511)')
  const { pick, work, fulfill, staging } = await openPicking()
  await pick(510, 511)
  work.counting.list.lines.forEach((line) => work.counting.count(line, 1))
  // Plays the other device: both orders are free in the office, while the pick goes on here.
  expect(await setStatus(documentKind.order, [510, 511], 0)).toEqual([])
  if (colleague) office.stored(`UPDATE warehouseDocument SET status = 3, holder = ${colleague} WHERE kind = 1 AND id = 511`)
  if (isDropped) {
    const online = globalThis.fetch
    const line = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, how) => {
      const answer = await online(address, how)
      // The request has already reached the office when this throws, so 510 is fulfilled and just
      // the answer is missing. Requests that also name 511 pass, so the fault hits 510 when it is
      // sent alone.
      if (String(address).includes('orderIds=510') && !String(address).includes('511')) throw new TypeError('Failed to fetch')
      return answer
    })
    await fulfill()
    line.mockRestore()
    // Without an answer the staging question must not open yet, although the office has fulfilled
    // 510. Leaving makes the device ask again, and then it opens.
    expect([statusOf(1, 510)[0], staging.staging.isOpen]).toEqual([FULFILLED, false])
    leaveWork(() => {})
  } else await fulfill()
  await vi.waitFor(() => expect(staging.staging.locations).toHaveLength(4))
  // With a colleague at 511, that order keeps status 3, its holder and a count of 0. Without one,
  // both are fulfilled with 1 on their first line.
  expect([statusOf(1, 510)[0], countedOf(1, 510)[0], statusOf(1, 511), countedOf(1, 511)[0]])
    .toEqual([FULFILLED, 1, colleague ? [PICKING, colleague] : [FULFILLED, me()], colleague ? 0 : 1])
  // Just the orders that this pick has fulfilled are asked for a place.
  expect(staging.orders().map(({ id }) => id)).toEqual(colleague ? [510] : [510, 511])
  if (colleague && !isDropped) expect(user.read.at(-1)).toBe('The Order(s) [511] is being modified by another user.')
  await work.end()
  await unlock(documentKind.order)
  expect(GetSetting('warehouseLocks')).toBe('[]')
})

it('whoever is not logged in is asked to, also by a button that reads a list anew, and the office nothing before', async () => {
  const summary = createTruckSummary(createLoading())
  const showLogin = vi.fn(async () => false)
  Object.assign(ZORRovo, { Login: { showLogin } })
  iZOR.LoggedIn(false)
  const asked = vi.spyOn(globalThis, 'fetch')
  // None of the four is awaited. What counts is that each asks for the login, which is refused,
  // and that no request goes out.
  for (const press of [createPicking().startSearch, createPicking().openForm, createLoading().refreshInvoices, summary.reset]) void press()
  await vi.waitFor(() => expect(showLogin).toHaveBeenCalledTimes(4))
  expect(asked).not.toHaveBeenCalled()
  asked.mockRestore()
})

it('a search that narrows the list of orders says so, also when the list is shown again', async () => {
  const showSecondButton = vi.fn()
  Object.assign(ZORRovo.Main!, { showSecondButton })
  const { enter, startSearch, startSearchAgain, reset } = createPicking()
  // The third argument of the button is its badge. The latest call is read each time, since every
  // search sets the button anew.
  const badge = () => showSecondButton.mock.lastCall![2] as string
  await startSearchAgain()
  expect(badge()).toBe('')
  enter({ order: '507' })
  await startSearch()
  // A second search without new input must keep the badge, because the narrowing still holds.
  await startSearchAgain()
  expect(badge()).toBe('ON')
  await reset()
  expect(badge()).toBe('')
})

// The form is left with 507 typed in but cancelled. If the next search used it, one row at most
// would match instead of all.
it('a cancelled search filters nothing', async () => {
  const { openForm, enter, cancelForm, startSearch, orders } = await openPicking()
  const all = orders.list.rows.length
  await openForm()
  enter({ order: '507' })
  cancelForm()
  await startSearch()
  expect(orders.list.rows).toHaveLength(all)
})

// A missing reply stops the sending after 4 of 20 items, so the user doesn't wait for 20 time
// limits. A refusal says nothing about the other items, so all 20 are tried. Either way the 20
// unsent items are returned, including those never tried.
it.each([
  ['a silent office is given up after the first few', new HttpFailure('No reply in time'), 4],
  ['a refusal keeps nothing else from being sent', new Error('Refused'), 20],
])('%s, and all that is missing comes back', async (_, failure, attempts) => {
  const send = vi.fn(() => Promise.reject(failure))
  expect(await sendEach(Array.from({ length: 20 }, (_, index) => index), send)).toHaveLength(20)
  expect(send).toHaveBeenCalledTimes(attempts)
})

/** From a list that was read before anything was loaded. */
async function openLoading(ids: number[]) {
  const model = createLoading()
  // Status 1 is what the device believes, whatever the office holds by then. Tests use this to
  // open a load from an outdated list.
  const rows = ids.map((id) => ({ id, cTruckId: 1, cAccountId: 1, accountName: '', shipToAddress: '', shipDate: '', totalUnits: 1, totalWeight: 1, totalStops: 1, status: 1, statusName: '', location: '' }))
  model.invoices.load(rows)
  ids.forEach(model.invoices.toggle)
  await model.open(false)
  return model
}

it('a load stays until every line is stored, and sends again only what is missing', async () => {
  const { work, finish } = await openLoading([20401])
  work.counting.list.lines.forEach((line) => work.counting.count(line, 1))
  const online = globalThis.fetch
  const sent: string[] = []
  const line = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, how) => {
    const body = String(how?.body)
    // `push` returns the new length, so just the first line's request is answered with 500 and
    // never reaches the office. The later ones are noted and passed on.
    if (body.includes('spUpdateInvoiceItemXrefQtySent') && sent.push(body) === 1) return new Response('', { status: 500 })
    return online(address, how)
  })
  await finish()
  expect(user.read.at(-1)).toMatch(/^lines_missing/)
  // One refused line doesn't stop the others: with five lines, five requests have gone out.
  expect([work.work.isRunning, sent.length]).toEqual([true, work.counting.list.lines.length])
  await finish()
  line.mockRestore()
  // Everything after the first round is the one request that failed, word for word. With five
  // lines that makes six requests in all, not ten.
  expect([work.work.isRunning, sent.slice(work.counting.list.lines.length)]).toEqual([false, [sent[0]]])
  expect(countedOf(2, 20401)).toEqual(work.counting.list.lines.map(() => 1))
  expect(statusOf(2, 20401)).toEqual([5, 0])
})

// Giving up has to restore the counts from before the load, and only at invoices that are still
// this user's to change.
it.each([
  ['were refused', 'error', false],
  ['arrived without an answer', 'dropped', false],
  ['arrived without an answer, and whose page closed then,', 'dropped', true],
])('a load whose lines %s leaves invoices as it found them when it is given up, and those of a colleague alone', async (_, fault, hasClosed) => {
  // Starting from 2 rather than 0 shows that counts are restored and not simply cleared.
  office.stored('UPDATE warehouseLine SET qtySent = 2 WHERE kind = 2 AND documentId IN (20407, 20408)')
  office.stored('UPDATE warehouseDocument SET status = 1, holder = 0 WHERE kind = 2 AND id IN (20407, 20408)')
  const before = await openLoading([20407, 20408])
  before.work.counting.list.lines.forEach((line) => before.work.counting.count(line, 1))
  // A colleague takes 20408 after it was opened here and before it is finished.
  office.stored('UPDATE warehouseDocument SET holder = 2 WHERE kind = 2 AND id = 20408')
  await office.fail(fault, 'spUpdateInvoiceItemXrefQtySent')
  await before.finish()
  office.stored('UPDATE warehouseDocument SET status = 5, holder = 0 WHERE kind = 2 AND id = 20408')
  // The invoice is marked as loaded before its lines are sent, so it has status 5 even when they
  // are refused. The count 2 + 1 = 3 is in the office only if the lines arrived.
  expect([statusOf(2, 20407), countedOf(2, 20407).includes(3)]).toEqual([[5, 0], fault === 'dropped'])
  if (hasClosed) await reload(before, createLoading)
  const left = vi.fn()
  leaveWork(left)
  await vi.waitFor(() => expect(left).toHaveBeenCalled())
  // The invoice of this user is ready again, the colleague's stays loaded, and no lock is left.
  expect([statusOf(2, 20407), statusOf(2, 20408), GetSetting('warehouseLocks')]).toEqual([[1, 0], [5, 0], '[]'])
  expect(new Set([...countedOf(2, 20407), ...countedOf(2, 20408)])).toEqual(new Set([2]))
})

// The new count has reached the office, but the device doesn't know it. Freeing the invoice before
// that count is undone would hand a wrong number to the next loader.
it('a load is given up only once its counts are taken back', async () => {
  const { work, finish } = await openLoading([20409])
  work.counting.count(work.counting.list.lines[0], 1)
  await office.fail('dropped', 'spUpdateInvoiceItemXrefQtySent')
  await finish()
  // The request that would take the count back is now refused, so the load has to stay.
  await office.fail('error', 'spUpdateInvoiceItemXrefQtySent')
  const left = vi.fn()
  leaveWork(left)
  await vi.waitFor(() => expect(user.read.at(-1)).toMatch(/^lines_missing.*answer_first$/s))
  expect([work.work.isRunning, left.mock.calls.length]).toEqual([true, 0])
  await office.fail('none')
  leaveWork(left)
  await vi.waitFor(() => expect(left).toHaveBeenCalled())
  // Once the office answers, the count is back at 0 and the invoice is ready.
  expect([statusOf(2, 20409), new Set(countedOf(2, 20409))]).toEqual([[1, 0], new Set([0])])
})

it('a load whose answer was lost is given up only once the office answers', async () => {
  const before = await openLoading([20409])
  before.work.counting.list.lines.forEach((line) => before.work.counting.count(line, 1))
  await office.fail('dropped', 'spUpdateProcessStatus')
  // The status has arrived, but `finish` throws and the lines are not sent.
  await expect(before.finish()).rejects.toThrow()
  expect(statusOf(2, 20409)).toEqual([5, 0])
  const { work } = await reload(before, createLoading)
  const left = vi.fn()
  user.read = []
  await office.fail('error')
  leaveWork(left)
  await vi.waitFor(() => expect(user.read).toHaveLength(2))
  // While the office refuses, the resumed load neither ends nor lets its user go.
  expect([work.work.isRunning, left.mock.calls.length]).toEqual([true, 0])
  await office.fail('none')
  leaveWork(left)
  await vi.waitFor(() => expect(left).toHaveBeenCalled())
  expect([statusOf(2, 20409), GetSetting('warehouseLocks')]).toEqual([[1, 0], '[]'])
})

// When another user takes over the device, nobody is left to press a button. The load has to be
// undone by `endKept`, with or without its page.
it.each([
  ['whose answer was lost', 'its device is', 'spUpdateProcessStatus', false],
  ['whose answer was lost', 'its device, whose page closed before, is', 'spUpdateProcessStatus', true],
  ['whose lines got no answer', 'its device is', 'spUpdateInvoiceItemXrefQtySent', false],
  ['whose lines got no answer', 'its device, whose page closed before, is', 'spUpdateInvoiceItemXrefQtySent', true],
])('a load %s is free for others, with its first counts, once %s another user\'s', async (_, __, request, hasClosed) => {
  // The runs with a closed page use an invoice of their own.
  const id = hasClosed ? 20406 : 20402
  office.stored(`UPDATE warehouseDocument SET status = 1, holder = 0 WHERE kind = 2 AND id = ${id}`)
  office.stored(`UPDATE warehouseLine SET qtySent = 2 WHERE kind = 2 AND documentId = ${id}`)
  const before = await openLoading([id])
  before.work.counting.count(before.work.counting.list.lines[0], 1)
  await office.fail('dropped', request)
  await before.finish().catch(() => {})
  await office.fail('none')
  // If the status got no answer, the lines were never sent and the counts are still 2. If the
  // lines got none, the counted one is at 2 + 1 = 3.
  expect([statusOf(2, id), countedOf(2, id).includes(3)]).toEqual([[5, 0], request === 'spUpdateInvoiceItemXrefQtySent'])
  const { work } = hasClosed ? await reload(before, createLoading) : before
  const { loginData } = session
  // A page that has just been opened holds no login yet, so the load has to be given back without
  // it.
  if (hasClosed) session.loginData = ''
  // Timers are held back, so whatever `endKept` puts off runs at a chosen moment, after the login
  // data is back in place.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await endKept((settings) => saveSettings(settings))
  session.loginData = loginData
  vi.runOnlyPendingTimers()
  vi.useRealTimers()
  await vi.waitFor(() => expect([statusOf(2, id), GetSetting('warehouseLocks')]).toEqual([[1, 0], '[]']))
  // Both ways end at the first count of 2, whether or not a 3 had arrived.
  expect(new Set(countedOf(2, id))).toEqual(new Set([2]))
  office.stored(`UPDATE warehouseLine SET qtySent = 0 WHERE kind = 2 AND documentId = ${id}`)
  await work.end()
})

/** Both invoices are counted and sent, and their loader hears nothing of it. Then a colleague has loaded the second. */
async function loadUnheard(request: string, theirs: number) {
  office.stored('UPDATE warehouseDocument SET status = 1, holder = 0 WHERE kind = 2 AND id IN (20406, 20408)')
  office.stored('UPDATE warehouseLine SET qtySent = 0 WHERE kind = 2 AND documentId IN (20406, 20408)')
  const { work, finish } = await openLoading([20406, 20408])
  work.counting.list.lines.forEach((line) => work.counting.count(line, 1))
  await office.fail('dropped', request)
  await finish().catch(() => {})
  await office.fail('none')
  // Written straight into the table: the colleague's counts replace whatever the first loader had
  // sent, while the invoice stays loaded.
  office.stored(`UPDATE warehouseLine SET qtySent = ${theirs} WHERE kind = 2 AND documentId = 20408`)
  return finish
}

// In the last case the colleague's count of 1 equals the first loader's own. The numbers alone
// can't tell then whose load it is, and the invoice still has to stay loaded.
it.each([
  ['the answer was lost', 'spUpdateProcessStatus', 7],
  ['its lines got no answer', 'spUpdateInvoiceItemXrefQtySent', 7],
  ['its lines got no answer, with the same counts,', 'spUpdateInvoiceItemXrefQtySent', 1],
])('an invoice that a colleague has loaded since %s stays loaded, with their counts, when its first loader gives up', async (_, request, theirs) => {
  await loadUnheard(request, theirs)
  const left = vi.fn()
  leaveWork(left)
  await vi.waitFor(() => expect(left).toHaveBeenCalled())
  // 20406 is undone, with status 1 and counts of 0. 20408 keeps status 5 and the colleague's
  // counts, and its lock is dropped without touching it.
  expect([statusOf(2, 20406), new Set(countedOf(2, 20406)), statusOf(2, 20408), new Set(countedOf(2, 20408)), GetSetting('warehouseLocks')])
    .toEqual([[1, 0], new Set([0]), [5, 0], new Set([theirs]), '[]'])
})

// Sending again must complete 20406 with its count of 1 and pass over 20408, where a 7 would
// otherwise become a 1.
it.each(['spUpdateProcessStatus', 'spUpdateInvoiceItemXrefQtySent'])('a colleague\'s counts stay when a load that got no answer to %s is sent again, and its loader reads whose they aren\'t', async (request) => {
  const finish = await loadUnheard(request, 7)
  await finish()
  expect([statusOf(2, 20406), new Set(countedOf(2, 20406)), statusOf(2, 20408), new Set(countedOf(2, 20408)), GetSetting('warehouseLocks')])
    .toEqual([[5, 0], new Set([1]), [5, 0], new Set([7]), '[]'])
  expect(user.read.at(-1)).toBe("Could not update invoices '20408'.  Status Changed please reselect again!")
})

it('an invoice that another device of the same user has left is still loaded', async () => {
  office.stored('UPDATE warehouseDocument SET status = 1, holder = 0 WHERE kind = 2 AND id = 20401')
  const { work, finish } = await openLoading([20401])
  work.counting.list.lines.forEach((line) => work.counting.count(line, 1))
  // Given back by the other device, the invoice is free but nobody else has taken it, so this load
  // may still complete it.
  expect(await setStatus(documentKind.invoice, [20401], 1)).toEqual([])
  await finish()
  expect([statusOf(2, 20401), new Set(countedOf(2, 20401))]).toEqual([[5, 0], new Set(work.counting.list.lines.map(({ qtySent }) => qtySent))])
})

// `openLoading` never calls `openTruck`, so no truck is known here. A scanned count makes `finish`
// open the confirmation and stop there, with the load still running.
it('whoever loads with a scanner says at which truck, though none was chosen', async () => {
  const { work, finish, confirmation, closeConfirmation } = await openLoading([20405])
  const scan = work.scans() as TakeCode
  scan(work.counting.list.lines[0].upcCode, () => {})
  await finish()
  expect([confirmation.isOpen, work.work.isRunning]).toEqual([true, true])
  closeConfirmation()
  await work.end()
  await unlock(documentKind.invoice)
})

// Both invoices are dispatched by others during the load. The difference is whether this load had
// already marked them as loaded.
it.each([
  ['before its load was complete is named, and its quantities are left alone', false, 20403, 20404],
  ['after it was loaded has its quantities, although the answer was lost', true, 20405, 20409],
])('an invoice that left %s', async (_, wasLoaded, gone, other) => {
  const { work, finish } = await openLoading([gone, other])
  work.counting.list.lines.forEach((line) => work.counting.count(line, 1))
  if (wasLoaded) {
    await office.fail('dropped', 'spUpdateProcessStatus')
    // Both invoices have status 5 now, but their lines haven't been sent.
    await expect(finish()).rejects.toThrow()
    expect(work.work.isRunning).toBe(true)
    await office.fail('none')
  }
  office.stored(`UPDATE warehouseDocument SET status = 6, holder = 0 WHERE kind = 2 AND id = ${gone}`)
  await finish()
  expect(user.read.at(-1)).toBe(wasLoaded ? 'Not all products where loaded! Continue?' : `Could not update invoices '${gone}'.  Status Changed please reselect again!`)
  expect([statusOf(2, gone), statusOf(2, other)]).toEqual([[6, 0], [5, 0]])
  // An invoice that left too early keeps its count of 0. One that left after it was loaded still
  // gets its count of 1, as it went with these goods. Its status 6 is kept either way, and the
  // other invoice is completed.
  expect([new Set(countedOf(2, gone)), new Set(countedOf(2, other))]).toEqual([new Set([wasLoaded ? 1 : 0]), new Set([1])])
})

it('an invoice that a colleague has loaded meanwhile is still loaded after a load that was given up', async () => {
  // The list says ready, but the office has the invoice as loaded. The lock has to remember what
  // the office had, so giving it back leads to 5 and not to 1.
  office.stored('UPDATE warehouseDocument SET status = 5 WHERE kind = 2 AND id = 20402')
  const { work } = await openLoading([20402])
  expect(statusOf(2, 20402)).toEqual([4, me()])
  await work.end()
  await unlock(documentKind.invoice)
  expect(statusOf(2, 20402)).toEqual([5, 0])
})

it('what the office had taken when the page closed stays loaded, and its load is completed by the next page', async () => {
  const before = await openLoading([20402])
  before.work.counting.list.lines.forEach((line) => before.work.counting.count(line, 1))
  await office.fail('error', 'spUpdateInvoiceItemXrefQtySent')
  await before.finish()
  await office.fail('none')
  const { work, finish } = await reload<Pick<ReturnType<typeof createLoading>, 'work' | 'finish'>>(before, createLoading)
  // The lock belongs to a load that has been resumed, so it doesn't count as unused, and the
  // invoice isn't set back to ready.
  expect([await releaseUnused(), statusOf(2, 20402)]).toEqual([[], [5, 0]])
  await finish()
  expect([statusOf(2, 20402), GetSetting('warehouseLocks')]).toEqual([[5, 0], '[]'])
  expect(countedOf(2, 20402)).toEqual(work.counting.list.lines.map(() => 1))
})

// Three scans 900 ms apart make 2700 ms without a longer pause. If each scan put the storing off
// anew, nothing would be stored until the picker rests.
it('what is counted without a pause is stored on the way', async () => {
  const { pick, work } = await openPicking()
  await pick(508)
  // Just the timeouts are faked, so requests and the database go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  for (let scan = 0; scan < 3; scan++) {
    work.counting.count(work.counting.list.lines[0], 1)
    vi.advanceTimersByTime(900)
  }
  // Fake timers that are still pending never fire after this, so the storing must have begun
  // during the scans.
  vi.useRealTimers()
  const stored = async () => (await handleRequest('getLocalOrderItemXref', { orders: [508] }))[0].qtySent
  await vi.waitFor(async () => expect(await stored()).toBe(3))
  await work.end()
})

it('codes count again once a late answer has come', async () => {
  const { pick, work } = await openPicking()
  await pick(507)
  let answer = (): void => {}
  // The time limit of 1 ms is over long before `answer` is called, so the request has timed out
  // but isn't settled.
  void work.send(() => new Promise<void>((done) => { answer = done }), { timeout: 1 })
  await new Promise((resolve) => { setTimeout(resolve, 50) })
  // While the answer is open, a scanned code is refused: a count made now might be missing from
  // what the office is storing.
  expect(work.scans()).toBe('refused')
  answer()
  await vi.waitFor(() => expect(work.scans()).toBeTypeOf('function'))
  await work.end()
})

// Two things overlap: a slow attempt to store the first counts, which fails after 500 ms, and a
// fulfilment that already has newer counts.
it('counts that the device could not store go to the office all the same, and the newest of them', async () => {
  const { pick, work, fulfill } = await openPicking()
  await pick(504)
  const countAll = (): void => work.counting.list.lines.forEach((line) => work.counting.count(line, 1))
  countAll()
  // Just the first call fails; later ones use the real method.
  const save = vi.spyOn(DBScript.prototype, 'executeSetDataScript').mockImplementationOnce(async () => {
    await new Promise((resolve) => setTimeout(resolve, 500))
    throw new Error('The disk is full')
  })
  const first = work.saveLines().catch(() => {})
  // The second counting has to begin while the first attempt is under way, so its counts can't be
  // part of it.
  await vi.waitFor(() => expect(save).toHaveBeenCalled())
  countAll()
  await Promise.all([first, fulfill()])
  save.mockRestore()
  // Every line was counted twice, so the office must have 2. A 1 would mean that the older counts
  // were sent.
  expect(new Set(countedOf(1, 504))).toEqual(new Set([2]))
})

// The three invoices stand for the three cases: one being loaded by a colleague, one loaded and
// one ready.
it('a truck leaves with what is planned for it, once its user has read what is not loaded', async () => {
  const [day, truck] = ['2030-01-02', 3]
  office.stored(`UPDATE warehouseDocument SET status = 1, shipDate = '${day}', cTruckId = ${truck} WHERE kind = 2 AND id IN (20406, 20408, 20409)`)
  office.stored('UPDATE warehouseDocument SET status = 4, holder = 2 WHERE kind = 2 AND id = 20406')
  office.stored('UPDATE warehouseDocument SET status = 5 WHERE kind = 2 AND id = 20408')
  const { summary, enter, choose, dispatch } = createTruckSummary(createLoading())
  await enter({ fromDate: day, toDate: day, truck })
  choose(summary.rows[0])
  user.says = 'no'
  await dispatch()
  const statuses = () => [20406, 20408, 20409].map((id) => statusOf(2, id)[0])
  // The question names 20406 and 20409 but not 20408, which is loaded. After a no, the statuses
  // are as before.
  expect([user.read, statuses()]).toEqual([['Do you want dispatch the selected truck?\n\nnot_loaded:\n20406: Loading\n20409: Ready'], [4, 5, 1]])
  user.says = 'yes'
  await office.fail('error', 'spUpdateProcessStatus')
  await expect(dispatch()).rejects.toThrow(/^not_stored/)
  await office.fail('none')
  // The truck isn't chosen again: the failed attempt has kept the choice. In the end the invoice
  // that a colleague holds has left as well.
  await dispatch()
  expect(statuses()).toEqual([6, 6, 6])
})

it('whoever plans invoices anew reads which of them are being loaded or have left, and moves none that a colleague has moved', async () => {
  const [today, ids] = ['2030-02-01', [20406, 20408, 20409]]
  office.stored(`UPDATE warehouseDocument SET status = 1, holder = 0, shipDate = '${today}', cTruckId = 3 WHERE kind = 2 AND id IN (${ids.join()})`)
  const loading = createLoading()
  const { form, open, save, enter } = createLoadParameters(loading)
  const choose = async (...chosen: number[]): Promise<void> => {
    // `choose` reads the list anew first, so each change made after it is one that the device
    // hasn't seen.
    await loading.refreshInvoices()
    chosen.forEach(loading.invoices.toggle)
  }
  loading.openTruck({ cTruckId: 3, name: '', day: today })
  await choose(...ids)
  office.stored('UPDATE warehouseDocument SET status = 4, holder = 2 WHERE kind = 2 AND id = 20406')
  office.stored('UPDATE warehouseDocument SET status = 6 WHERE kind = 2 AND id = 20408')
  user.says = 'no'
  await open()
  // The list still shows all three as ready; the statuses in the question come from the office. A
  // no keeps the form closed.
  expect([user.read, form.isOpen]).toEqual([['loading_begun\n\n20406: Loading\n20408: Dispatched'], false])

  await choose(20409, 20408)
  // The invoice has moved to another truck since the list was read. Here the user gets no
  // question, just a refusal, as the plan they saw no longer holds.
  office.stored('UPDATE warehouseDocument SET cTruckId = 2 WHERE kind = 2 AND id = 20409')
  await open()
  expect([user.read.at(-1), form.isOpen]).toEqual(["Could not update invoices '20409'.  Status Changed please reselect again!", false])

  await choose(20406, 20408)
  // A change of the stop doesn't stand in the way of new planning, but it has to survive it.
  office.stored('UPDATE warehouseDocument SET stop = 7 WHERE kind = 2 AND id = 20406')
  user.says = 'yes'
  await open()
  enter({ shipDate: '2030-02-02' })
  await save()
  // The two planned invoices have the new date, and 20406 keeps the colleague's stop 7. 20409
  // wasn't chosen and stays at its old date.
  expect(office.stored('SELECT shipDate, stop = 7 FROM warehouseDocument WHERE kind = 2 AND id IN (20406, 20408, 20409) ORDER BY id')).toEqual([['2030-02-02', 1], ['2030-02-02', 0], [today, 0]])
})
