/*
 * Takes the Sync screen's model from `createSync` through whole runs and checks what the office
 * was asked for, what log and messages say, and what the database then holds. A test prepares the
 * device, gives `useOffice` a function that answers the requests, activates the model and awaits
 * `SyncronizeData`. The array from `useOffice` fills while a run goes on, so tests can look at it
 * halfway. The jobs and the members of `iZOR` come from imports made for their side effects, and
 * `beforeEach` needs the latter for its spy.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { NEVER } from '../database/lastSync'
import { iZOR } from '../database/iZOR'
import { GetSetting, SaveSetting } from '../database/settings'
import { session } from '../database/state'
import '../commands'
import { database } from '../framework/dataAccess'
import { setEdition } from '../framework/environment'
import { pause } from '../framework/pause'
import { addRows } from '../testing/memoryDatabase'
import { ZORRovo } from '../framework/zorRovo'
import './allJobs'
import './syncMembers'
import { turningTheClock } from '../testing/clock'
import { document, silence, useDevice, useOffice } from '../testing/office'
import { user } from '../testing/user'
import { running } from '../ui'
import type * as Busy from '../ui/busy'
import { createSync } from './syncModel'
import { fullRun, isDue, optionsOnOpening } from './syncPlan'
import { addJob, QueueSync, StartSync } from './syncQueue'
import { syncRun } from './syncRun'

/** What covers the app has a button that ends the run. */
const cover = vi.hoisted(() => ({ pressCancel: (): void => {}, comes: (): void => {} }))
// Vitest lifts this call above the imports, so the factory can only rely on a `cover` that
// `vi.hoisted` has made before. The real cover still comes up; the wrapper just keeps hold of its
// stop function.
vi.mock('../ui/busy', async (original) => {
  const busy = await original<typeof Busy>()
  return { ...busy, coverApp(text: string, stop?: () => void) {
    const uncover = busy.coverApp(text, stop)
    if (stop) {
      // Kept before `comes` is called: a test may press the button from there, and must reach the
      // stop function of this very cover.
      cover.pressCancel = stop
      cover.comes()
    }
    return uncover
  } }
})

beforeEach(async () => {
  await useDevice()
  vi.spyOn(iZOR, 'LoggedIn').mockReturnValue(true)
})
// Without this a stubbed `navigator` would keep the next tests offline. It undoes only stubs and
// spies: a test that changes `cover.comes` has to set it back itself.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/**
 * Replies whose set has another name than the table asked for; `customers` uses the table's own
 * name for the rest.
 */
const firstSet: Record<string, string> = { RefTables: 'cStatus', cChat: 'cChatContact' }
/**
 * The tables in the order of the requests, repeats included. Requests without a table drop out:
 * `cNote`, none, `cNote` gives two entries.
 */
const asked = (requests: Record<string, string>[]) => requests.flatMap(({ table }) => table ?? [])
const customers = ({ table }: Record<string, string>) =>
  document(firstSet[table] ?? table, table === 'cAccount' ? [{ cId: 1, aId: 1, co: 'Adler', a: 1 }] : [])
/**
 * A login set with id 0 in place of the data: the run takes it as a refused login, whichever table
 * was asked for.
 */
const refusal = JSON.stringify({ ResultSet: { Login: [{ id: 0, status: 'Login expired' }] } })
const errors = ({ sync }: ReturnType<typeof createSync>) => sync.log.filter(({ kind }) => kind === 'error').map(({ text }) => text)

// The two unticked boxes change nothing, because `fullRun` adds customers and products to any run
// of a new database. `restart` is called once, at the end: `lastsyncstatus` was still empty when
// `SyncDone` looked at it.
it('the first run brings everything, whatever is ticked, and offers to start afresh', async () => {
  const requests = useOffice(customers)
  const restart = vi.fn()
  const model = createSync(restart)
  model.activate()
  model.tick('chkCustomers', false)
  model.tick('chkProducts', false)
  await model.SyncronizeData()
  // This is the order of the lists in `fullRun`: customers up to `cChat`, then documents, then
  // products, and messages after them. Keys that this edition doesn't fetch are missing.
  expect(asked(requests)).toEqual([
    'cAccount', 'cNote', 'cCustomField', 'RefTables', 'cRoute', 'cChat', 'cFiles', 'cItem', 'cCustomerPrice', 'cItemPriceLevel', 'cItemMisc', 'cMessage',
  ])
  expect((await database.getData('SELECT name FROM cAccount')).rows).toEqual([['Adler']])
  expect([model.sync.isNewDB, model.sync.tab, errors(model), restart.mock.calls.length]).toEqual([false, 'Log', [], 1])
  // Of each area the log keeps its name and its end, however many sets and pages it had.
  expect(model.sync.log.slice(0, 5).map(({ text }) => text)).toEqual(['sync_Start', 'Customers', 'Done', 'Notes', 'Done'])
})

// A new database takes all product downloads, so the edition alone decides here. The count can't
// exceed 1, since `fullRun` removes duplicates.
it.each([[1, 0], [2, 1], [3, 1], [4, 1], [5, 1], [6, 1], [7, 0]])('edition %i asks for vendor codes %i times', (edition, times) => {
  setEdition(edition)
  expect(fullRun(optionsOnOpening(undefined, true), true).filter((key) => key === 'ItemVendor')).toHaveLength(times)
  setEdition(1)
})

it('without a network no run begins, the choices stay, and whoever comes from a visit hears of it once', async () => {
  const requests = useOffice(customers)
  vi.stubGlobal('navigator', { onLine: false })
  const model = createSync()
  model.activate()
  // The menu has led here.
  await model.startByItself()
  expect(user.read).toEqual([])
  model.showTab('Options')
  // Ends at `isConnected`, before the log is emptied or the tab changed, so the message is the
  // only trace it leaves.
  await model.SyncronizeData()
  expect([user.read, requests, model.sync.tab, model.sync.log]).toEqual([['gen_msg_36'], [], 'Options', []])
})

// `LoggedIn` says false throughout, so the answer of `showLogin` decides: false ends the call
// before any request, true lets it go on to the downloads.
it('whoever has only started the app logs in before the run', async () => {
  const requests = useOffice(customers)
  vi.spyOn(iZOR, 'LoggedIn').mockReturnValue(false)
  const showLogin = vi.fn(async () => false)
  Object.assign(ZORRovo, { Login: { showLogin } })
  const model = createSync(() => {})
  model.activate()
  await model.SyncronizeData()
  expect([showLogin.mock.calls.length, requests]).toEqual([1, []])
  showLogin.mockResolvedValue(true)
  await model.SyncronizeData()
  expect(asked(requests)).toContain('cAccount')
})

it('a run with a failed step says so, once, and the log shows where', async () => {
  useOffice((fields) => (fields.table === 'cRoute' ? '<html>' : customers(fields)))
  const model = createSync()
  model.activate()
  await model.SyncronizeData()
  expect(user.read).toEqual(['syncImpErr'])
  expect(errors(model)).toHaveLength(1)
  model.activate()
  // Must follow `activate`, which unticks the log each time. With the log on show the failure
  // becomes a last red line instead of a second message, hence `user.read` stays at 1.
  model.tick('chkSyncLog', true)
  await model.SyncronizeData()
  expect(user.read).toHaveLength(1)
  expect(errors(model).at(-1)).toBe('syncError')
})

/**
 * Sends one character and never closes the stream, so there is a response but its body never ends.
 * Each call makes a new one, as a body can be read only once.
 */
const halting = () => new Response(new ReadableStream({ start: (reply) => reply.enqueue(new TextEncoder().encode('{')) }))
it.each<[string, () => Response | Promise<never>, number]>([
  ['does not answer', () => silence, 3],
  // Each is asked for twice.
  ['begins its answers, and then halts', halting, 6],
])('an office that %s ends the run, which says so and asks for nothing more', async (_, answer, times) => {
  // Only downloads are left hanging; a request without a table gets its empty answer at once.
  // Three downloads are tried in both cases: 3 × 1 = 3 requests, or 3 × 2 = 6 with the repeats.
  const requests = useOffice(({ table }) => (table ? answer() : ''))
  const model = createSync(() => {})
  model.activate()
  // The waiting happens on a turned clock, so the test needn't sit through the time limits. The
  // message is `whyEnded`, which `SyncDone` prefers to the general `syncImpErr`.
  await turningTheClock(() => model.SyncronizeData())
  expect([asked(requests).length, user.read]).toEqual([times, ['office_silent']])
})

it('whoever closes the log of a run sees at once how it goes on, and can end it', async () => {
  let answer = (): void => {}
  // A promise calls its function at once, so `answer` is the real resolver before the first
  // request. Until the test calls it, the office keeps the run waiting.
  const answered = new Promise<void>((resolve) => (answer = resolve))
  useOffice((fields) => answered.then(() => customers(fields)))
  const model = createSync(() => {})
  model.activate()
  model.tick('chkSyncLog', true)
  const run = model.SyncronizeData()
  await vi.waitFor(() => expect(model.sync.log.at(-1)?.text).toContain('Customers'))
  expect(running()).toBe(false)
  // While the log was on show no cover came up. `closeLog` makes up for it with the latest header
  // or progress line, without waiting for the next one.
  model.closeLog()
  expect(running()).toBe(true)
  answer()
  await run
})

it('whoever stops a run on a bad line has the app back at once, and the last answer counts when it comes', async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  // The note still has to be sent, and uploads go first, so the one request made before the button
  // is pressed is this upload.
  await addRows('cNote', [{ cNoteId: -1, cAccountId: 1, note: 'Gate 4', SyncFlag: 1 }])
  let answer = (): void => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  const requests = useOffice(() => answered.then(() => document('cNote', [{ Id: -1, iId: 870 }])))
  const model = createSync(() => {})
  model.activate()
  const run = model.SyncronizeData()
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  cover.pressCancel()
  // The cover goes at once, but `isRunning` holds until the pending answer is in, which keeps a
  // second run from starting meanwhile.
  expect([running(), model.sync.isRunning]).toEqual([false, true])
  answer()
  await run
  // The late reply still turns the note's id from -1 into 870. No download follows, and `SyncDone`
  // shows no message to someone who stopped the run.
  expect([errors(model), requests.length, user.read]).toEqual([['sync_stopped'], 1, []])
  expect((await database.getData('SELECT cNoteId FROM cNote')).rows).toEqual([[870]])
})

it('a video that takes ten minutes leaves the app covered, and "Cancel" there', async () => {
  let minutesLeft = 10
  // Takes the place of the `files` job that a full run queues. It calls `heard` after each minute,
  // so the run has a sign of life throughout.
  addJob('files', async () => {
    for (; minutesLeft; minutesLeft--) {
      await pause(60_000)
      syncRun.heard()
    }
  }, 5)
  useOffice(customers)
  const model = createSync(() => {})
  model.activate()
  await turningTheClock(async () => {
    const run = model.SyncronizeData()
    // The loop ends when `minutesLeft` is 1, that is after nine minutes on the turned clock, with
    // the job still at work.
    while (minutesLeft > 1) await pause(10_000)
    expect(running()).toBe(true)
    cover.pressCancel()
    await run
  })
  expect(errors(model)).toEqual(['sync_stopped'])
})

it('whoever stops a run before it has begun has stopped it', async () => {
  const requests = useOffice(customers)
  const model = createSync(() => {})
  model.activate()
  // Presses the button as soon as the cover appears, which is at the `sync_Start` line, before
  // anything is queued. `runAll` therefore calls `stopSync` again after `StartSync`.
  cover.comes = () => cover.pressCancel()
  await model.SyncronizeData()
  cover.comes = () => {}
  expect([requests, errors(model), model.sync.log.at(-1)?.kind]).toEqual([[], ['sync_stopped'], 'error'])
})

it('merchandisers get the racks once, if need be with the second run, and of the history each time what is new', async () => {
  await useDevice(undefined, 2)
  const [racks, history] = ['cActivityRackXref', 'cActivityResultDetailHistory']
  const model = createSync(() => {})
  model.activate()
  // Hides the outer `asked`: it makes a whole run and tells which of the two kinds were requested,
  // each once and in fixed order, however many requests there were.
  const asked = async (fails: boolean): Promise<string[]> => {
    const requests = useOffice((fields) => (fails && [racks, history].includes(fields.table) ? '<html>' : customers(fields)))
    await model.SyncronizeData()
    // Changes alone would leave out the racks that stood there from the beginning.
    expect(requests.every(({ table, SyncFlag }) => table !== racks || SyncFlag === '-1')).toBe(true)
    return [racks, history].filter((kind) => requests.some(({ table }) => table === kind))
  }
  // The failed first run leaves both without a download time, so the second asks for both again.
  // After that the racks have come and drop out, while the history is asked for in every run.
  expect([await asked(true), await asked(false), await asked(false)]).toEqual([[racks, history], [racks, history], [history]])

  await SaveSetting('lastActivityHistorySync', NEVER)
  model.activate()
  expect(await asked(false), 'after a failed "Re-Download Call History"').toEqual([history])

  // The refresh makes the racks due again. As its run fails, the next one repeats both, and the
  // one after that is back to the history alone.
  model.activate()
  model.tick('chksyncReset', true)
  const refreshed = [await asked(true)]
  for (const _ of [1, 2]) {
    model.activate()
    refreshed.push(await asked(false))
  }
  expect(refreshed, 'a refresh that breaks off').toEqual([[racks, history], [racks, history], [history]])
})

it('a refresh asks for everything again, and a second run is refused while one goes on', async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  await SaveSetting('lastsyncstatus', '1')
  let answer = (): void => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  const requests = useOffice((fields) => answered.then(() => customers(fields)))
  const model = createSync()
  model.activate()
  model.tick('chksyncReset', true)
  const run = model.SyncronizeData()
  await vi.waitFor(() => expect(requests.length).toBeGreaterThan(0))
  // Refused before the log is emptied, so the run that goes on keeps its lines. Activating the
  // screen meanwhile only brings up the log and leaves the choices alone.
  await expect(model.SyncronizeData()).rejects.toThrow('sync_running')
  model.activate()
  expect(model.sync.tab).toBe('Log')
  answer()
  await run
  // Requests that carry no `SyncFlag` pass by the default; those that do must ask for everything.
  expect(requests.every(({ SyncFlag = '-1' }) => SyncFlag === '-1')).toBe(true)
  expect([asked(requests).length, GetSetting('syncFlag'), user.read]).toEqual([12, '1', ['sync_Done']])
})

it('a refresh that failed goes on with the next full run, whatever was sent in between', async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  await addRows('cCustomerPrice', [{ cCustomerPriceId: 9, cItemId: 1, cAccountId: 1 }])
  const prices = async () => (await database.getData('SELECT count(*) FROM cCustomerPrice')).rows.flat()
  useOffice((fields) => (fields.table === 'cCustomerPrice' ? '<html>' : customers(fields)))
  const model = createSync(() => {})
  model.activate()
  // Makes no difference: during a refresh `fullRun` takes the products whatever is ticked, so the
  // prices are asked for, and fail.
  model.tick('chkProducts', false)
  model.tick('chksyncReset', true)
  await model.SyncronizeData()
  // A run that succeeds in between must not count as the end of the refresh. The old price goes
  // only when the next full run gets an empty set of prices.
  expect(await StartSync()).toBe(true)
  useOffice(customers)
  await model.SyncronizeData()
  expect([await prices(), GetSetting('isDBRefresh')]).toEqual([[0], 'false'])
})

it('a run that a visit starts leaves catalog and documents out, and the next one brings them', async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  await SaveSetting('SyncProductCatalog', 'true')
  const requests = useOffice(customers)
  const model = createSync(() => {})
  model.activate()
  const files = () => asked(requests).filter((kind) => ['cFile', 'cFiles'].includes(kind))
  // Unticks documents and catalog for this run only: `SyncDone` works out the options afresh, so
  // the next run has both again, documents (`cFiles`) before catalog (`cFile`).
  await model.startByItself()
  expect([asked(requests).length > 3, files()]).toEqual([true, []])
  await model.SyncronizeData()
  expect(files()).toEqual(['cFiles', 'cFile'])
})

it('a refusal that nobody asked about does not start the next run over', async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  useOffice(() => refusal)
  QueueSync('Notes')
  expect([await StartSync(), session.password]).toEqual([false, ''])
  const requests = useOffice(customers)
  const model = createSync(() => {})
  model.activate()
  await model.SyncronizeData()
  // Had the earlier refusal still counted, `SyncronizeData` would have logged in after its run and
  // started over, with `cNote` asked for twice.
  expect(asked(requests).filter((kind) => kind === 'cNote')).toHaveLength(1)
})

it('offers no refresh while a document may hold a new customer', async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  await addRows('OrderReq', [{ OrderReqId: 1001, OrderTypeId: 1, SyncFlag: 1 }])
  const model = createSync()
  model.activate()
  // `activate` doesn't wait for the pending records, and `isShown` depends on them.
  await vi.waitFor(() => expect(model.sync.pending).toHaveLength(1))
  expect(model.isShown('chksyncReset')).toBe(true)
  await SaveSetting('CreateNewAccounts', 'true')
  expect(model.isShown('chksyncReset')).toBe(false)
})

it('warns of the first documents, which may be many', async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  const model = createSync()
  model.activate()
  await model.tick('chkSyncFiles', true)
  expect(user.read).toEqual([])
  await SaveSetting('lastFileSync', NEVER)
  await model.tick('chkSyncFiles', true)
  expect(user.read).toEqual(['sync_msg_2'])
})

it('sends only the picked records from the Pending tab, and everything when none is picked', async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  const payment = { cPaymentSourceId: 2, cAccountId: 5, paymentDate: '2024-05-02', amount: 12, syncFlag: 1 }
  await addRows('cPayment', [{ cPaymentId: -1, ...payment }, { cPaymentId: -2, ...payment }])
  await addRows('cPaymentXref', [-1, -2].map((id) => ({ cPaymentXrefId: id, cPaymentId: id, pkId: 7, amount: 12, syncFlag: 1 })))
  // The failing upload keeps both payments pending, so the pick survives `loadPending`, which
  // drops only picks whose record has gone.
  const requests = useOffice((fields) => (fields.table === 'newPayment' ? new Response('', { status: 500 }) : customers(fields)))
  const model = createSync()
  model.activate()
  await vi.waitFor(() => expect(model.sync.pending).toHaveLength(2))
  model.showTab('Pending')
  model.pick(model.sync.pending[1])
  await model.SyncronizeData()
  expect(requests).toHaveLength(1)
  expect([model.sync.pending.length, model.sync.picked.length, user.read]).toEqual([2, 1, ['syncImpErr']])

  // Picking works as a toggle: the second time empties the selection, and the same button then
  // makes a full run.
  model.pick(model.sync.pending[1])
  model.showTab('Pending')
  await model.SyncronizeData()
  expect(requests.length).toBeGreaterThan(3)
})

it('names the customers whose visits are still open: nothing of them was sent', async () => {
  await useDevice('2024-04-01T00:00:00+02:00')
  await SaveSetting('lastsyncstatus', '1')
  await addRows('cAccount', [{ cAccountId: 5, cContactId: 5, name: 'Berg' }])
  await addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId: 31, cAccountId: 5, startDateTime: iZOR.now(), SyncFlag: 1 }])
  useOffice(customers)
  const model = createSync(() => {})
  model.activate()
  await model.SyncronizeData()
  expect(user.read).toEqual(['sync_Done\n\nVisits that are still open, and not sent:\nBerg'])
  // An end time closes the visit. The names are read again after each run, before the message, so
  // this one no longer mentions Berg.
  await database.setData('UPDATE cAccountStartEndTime SET endDateTime = startDateTime, SyncFlag = 0')
  await model.SyncronizeData()
  expect(user.read.at(-1)).toBe('sync_Done')
})

it('a login that expires during the downloads is one red line; the user logs in, and everything comes', async () => {
  let isExpired = true
  // The assignment yields false and its negation true: logging in ends the expiry and reports
  // success in one go.
  Object.assign(ZORRovo, { Login: { showLogin: async () => !(isExpired = false) } })
  const requests = useOffice((fields) => (isExpired && fields.table === 'cNote' ? refusal : customers(fields)))
  const model = createSync(() => {})
  model.activate()
  await model.SyncronizeData()
  // The refused `cNote` ends the first run there; after the login everything starts again from
  // `cAccount`, with an emptied log.
  expect(asked(requests).slice(0, 4)).toEqual(['cAccount', 'cNote', 'cAccount', 'cNote'])
  expect([errors(model), asked(requests).at(-1)]).toEqual([[], 'cMessage'])
})

it('downloads are ticked again on another day, also a week later', async () => {
  // Month 3 is April. The 1st was a Monday too, so comparing weekdays alone would wrongly find
  // nothing due.
  const monday = new Date(2024, 3, 8, 9)
  const last = ['2024-04-08T07:00:00Z', '2024-04-01T07:00:00Z', '2024-04-07T07:00:00Z', NEVER, '']
  expect(last.map((time) => isDue(time, monday))).toEqual([false, true, true, true, true])
  const now = new Date().toISOString()
  await SaveSetting('lastCustSync', now)
  await SaveSetting('lastItemSync', '')
  const options = optionsOnOpening(undefined, false)
  expect([options.chkCustomers.ticked, options.chkProducts.ticked, options.chksyncReset.shown]).toEqual([false, true, true])
})
