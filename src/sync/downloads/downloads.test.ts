/*
 * Runs whole downloads against a pretended office and checks what is left on the device: rows in
 * the tables, the date kept for each area, and the error lines of the log. A test prepares the
 * device, installs an answering function with `useOffice`, and lets `synchronise` or
 * `getCustomerHistory` do a run. The database and the settings live on between the runs of one
 * test, so later steps build on what earlier ones stored, and their order matters. A replaced
 * office counts from the next request on. The accounts come first, then stock and prices, and the
 * history at the end.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { config } from '../../config'
import { NEVER } from '../../database/lastSync'
import { iZOR, stampOf } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { isOnSpecial } from '../../database/validToday'
import { database } from '../../framework/dataAccess'
import { setEdition } from '../../framework/environment'
import { pause } from '../../framework/pause'
import { sql } from '../../framework/sql'
import { localDay } from '../../framework/values'
import { turningTheClock } from '../../testing/clock'
import { addRows } from '../../testing/memoryDatabase'
import { ZORRovo } from '../../framework/zorRovo'
import '../syncMembers'
import { stopSync } from '../syncQueue'
import { document, silence, useDevice, useOffice } from '../../testing/office'
import type { LogLine } from '../syncRun'

/**
 * The date that the areas carry on a device prepared with it. A failed or partial download must
 * leave exactly this value behind.
 */
const BEFORE = '2024-04-01T00:00:00+02:00'
/**
 * The office's time in the first page of `customersIn`. Tests whose replies name no time of their
 * own expect it, too, as the date kept after a complete download.
 */
const FIRST_PAGE = '2024-05-01T08:00:00+02:00'

// The promise is handed back to Vitest, which waits for it, so no test begins on a device that is
// half prepared.
beforeEach(() => useDevice())
// Undoes what single tests change around them. A stubbed `TZ`, for one, would shift the times of
// every test that follows.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
  vi.useRealTimers()
})

/**
 * Queues all the keys before the run starts, so that they are jobs of one run, and hands back its
 * result with the texts of the error lines alone. Other kinds of lines are dropped; a test that
 * needs them calls `StartSync` itself.
 */
async function synchronise(...keys: string[]) {
  const log: LogLine[] = []
  keys.forEach((key) => iZOR.QueueSync(key))
  const succeeded = await iZOR.StartSync((line) => log.push(line))
  return { succeeded, errors: log.filter(({ kind }) => kind === 'error').map(({ text }) => text) }
}

/**
 * The smallest customer row the tests need. Contact and account share the id unless `more` says
 * otherwise; it is spread last and so overrides any default, as in `customer(5, { cId: 1, aId: 9
 * })`.
 */
const customer = (id: number, more: object = {}) => ({ cId: id, aId: id, co: `Customer ${id}`, city: 'Chur', a: 1, ...more })
/**
 * The first value of each row. A query with several columns loses the others here, which is why
 * some tests read `rows` themselves.
 */
const column = async (select: string) => (await database.getData(select)).rows.map(([value]) => value)
const storedCustomers = () => column('SELECT cAccountId FROM cAccount ORDER BY 1')

/** An office whose customers come in pages of these ids. */
const customersIn = (pages: number[][]) => ({ table, currentPage }: Record<string, string>) => {
  // Request fields arrive as text and pages count from 1, hence the conversion here and the `page
  // - 1` below.
  const page = Number(currentPage)
  // Any table but the customers gets an empty document under its own name, so other queued jobs
  // succeed without storing a row.
  const rows = table === 'cAccount' ? pages[page - 1].map((id) => customer(id)) : []
  // What is left counts the ids behind this page: for `[[1, 2], [3, 4], [5]]` it is 3, then 1,
  // then 0, which ends the paging. Later pages carry a later time, so a test can tell which one
  // was kept.
  return document(table, rows, {
    LastPageNumber: page, RemainingRecords: pages.slice(page).flat().length, serverTime: page === 1 ? FIRST_PAGE : '2024-05-01T09:00:00+02:00',
  })
}

it('fetches every page with the same date, and remembers the time of the first', async () => {
  const requests = useOffice(customersIn([[1, 2], [3, 4], [5]]))
  expect(await synchronise('Customers')).toEqual({ succeeded: true, errors: [] })
  expect(await storedCustomers()).toEqual([1, 2, 3, 4, 5])
  // Had the date moved after each page, the second request would name the time of the first reply
  // and the office would leave out customers that are still to come.
  expect(requests.map(({ currentPage, lastSync, pw }) => [currentPage, lastSync, pw])).toEqual(['1', '2', '3'].map((page) => [page, NEVER, '1234']))
  // Keeping 08:00 and not the 09:00 of the later pages means that a change made at the office
  // while the pages were on their way is asked for next time.
  expect([GetSetting('lastCustSync'), GetSetting('syncFlag'), iZOR.NewDB()]).toEqual([FIRST_PAGE, '1', false])
  // Asking clears the mark: the first call reports that the list has changed, the second one no
  // longer does.
  expect([iZOR.RefreshCustList(), iZOR.RefreshCustList()]).toEqual([true, false])
})

/** Each time the second page is asked for, the line is lost for so many seconds. */
async function synchroniseAcrossDrops(seconds: number[], ...keys: string[]) {
  const office = customersIn([[1, 2], [3, 4], [5]])
  // A copy, because `shift` below uses the list up.
  const drops = [...seconds]
  let back = 0
  const requests = useOffice((fields) => {
    // A drop begins when page 2 is asked for while the line is up. With `[25, 25]` the first
    // request starts 25 seconds of failure, the first one for page 2 after them starts 25 more,
    // and the next finds the list empty: `back` becomes the present moment, which is not before
    // itself, and the office answers.
    if (fields.currentPage === '2' && Date.now() >= back) back = Date.now() + (drops.shift() ?? 0) * 1000
    return Date.now() < back ? new TypeError('Failed to fetch') : office(fields)
  })
  // Retries ask for the same page several times; the set below folds them into one entry, so the
  // result tells which pages were reached and not how often.
  const result = await turningTheClock(() => synchronise(...keys))
  // Without a table somebody looks whether the line is back.
  return { ...result, pages: [...new Set(requests.filter(({ table }) => table).map(({ table, currentPage }) => `${table} ${currentPage}`))] }
}

// Vitest spreads each inner array into arguments, and the rest parameter gathers them again. Both
// cases lose 50 seconds in all, once in one piece and once in two.
it.each([[50], [25, 25]])('drops of less than a minute in all cost their own time only: %i s', async (...seconds) => {
  expect(await synchroniseAcrossDrops(seconds, 'Customers')).toEqual({
    succeeded: true, errors: [], pages: ['cAccount 1', 'cAccount 2', 'cAccount 3'],
  })
  expect([await storedCustomers(), GetSetting('lastCustSync')]).toEqual([[1, 2, 3, 4, 5], FIRST_PAGE])
})

it('a line that stays lost ends the run with one word, and the next one asks from the old date', async () => {
  // 70 seconds are more than the run puts up with. Three jobs were queued, yet there is a single
  // error, and neither RefTables nor Notes was asked for.
  expect(await synchroniseAcrossDrops([70], 'Customers', 'RefTables', 'Notes')).toEqual({
    succeeded: false, errors: ['Status: connection_lost'], pages: ['cAccount 1', 'cAccount 2'],
  })
  // The first page stays stored although the date does not move. That does no harm, since the next
  // run asks from the old date and receives the same rows again.
  expect([await storedCustomers(), GetSetting('lastCustSync'), iZOR.NewDB()]).toEqual([[1, 2], NEVER, true])
  useOffice(customersIn([[1, 2], [3, 4]]))
  expect((await synchronise('Customers')).succeeded).toBe(true)
  expect([await storedCustomers(), GetSetting('lastCustSync')]).toEqual([[1, 2, 3, 4], FIRST_PAGE])
})

it('a line that only seems to be back is waited for no longer', async () => {
  let isFirst = true
  // The first request fails at once and everything after it, the look whether the line is back
  // included, gets `silence`. Waiting for those answers with the full time-out would exceed the
  // limit checked below.
  useOffice(() => {
    const answer = isFirst ? new TypeError('Failed to fetch') : silence
    isFirst = false
    return answer
  })
  // The span is measured with `Date.now()` inside the turned clock, so it counts simulated time
  // and the test itself does not take that long.
  const time = await turningTheClock(async () => {
    const begun = Date.now()
    expect((await synchronise('Customers', 'Notes')).errors).toEqual(['Status: connection_lost'])
    return Date.now() - begun
  })
  expect(time).toBeLessThan(80_000)
})

it.each([
  ['a reply that halts for a minute is asked for again: its line is dead', [1000, 0]],
  ['an office that always pauses in the middle of its reply has the whole time-out with the last try', [100, 100]],
])('%s', async (_, pauses) => {
  const text = customersIn([[1, 2]])({ table: 'cAccount', currentPage: '1' })
  // Sends the first 50 characters, waits, then sends the rest. The response is returned while
  // `send` is still running, so its head and beginning arrive at once and the halt falls into the
  // body.
  function halting(seconds: number): Response {
    const { readable, writable } = new TextEncoderStream()
    const reply = writable.getWriter()
    async function send(): Promise<void> {
      await reply.write(text.slice(0, 50))
      await pause(seconds * 1000)
      await reply.write(text.slice(50))
      await reply.close()
    }
    // Nobody takes the rest of a reply that was called off.
    send().catch(() => {})
    return new Response(readable)
  }
  const asked: number[] = []
  // `push` returns the new length, so the first request takes `pauses[0]` and the second
  // `pauses[1]`, while the time of each is noted. A request without a table is the look at the
  // line and is answered at once.
  useOffice(({ table }) => (table ? halting(pauses[asked.push(Date.now()) - 1]) : ''))
  expect((await turningTheClock(() => synchronise('Customers'))).errors).toEqual([])
  // Rounded to tens of seconds, 6 means that the second request left about a minute after the
  // first. With `[100, 100]` the second reply halts for longer than that minute and is still
  // accepted, so the last try must be given more time than the one before it.
  expect([await storedCustomers(), asked.length, Math.round((asked[1] - asked[0]) / 10_000)]).toEqual([[1, 2], 2, 6])
})

it('says how much of a large area has come', async () => {
  // One letter is one byte here, so the name alone makes up the 1.2 MB that the log line shows.
  useOffice(() => document('cStatus', [{ Id: 1, n: 'x'.repeat(1_200_000) }]))
  iZOR.QueueSync('RefTables')
  const log: string[] = []
  await iZOR.StartSync(({ text }) => log.push(text))
  expect(log).toContain('refTables: Downloading 1.2 MB…')
})

it('asks for the next page while one is stored, and stores nothing more once the user has stopped the run', async () => {
  const office = customersIn([[1], [2], [3]])
  const storedWhenAsked: unknown[] = []
  useOffice(async (fields) => {
    // The stop comes while page 2 is being asked for, with page 1 received but not yet stored.
    if (fields.currentPage === '2') stopSync()
    storedWhenAsked.push(await storedCustomers())
    return office(fields)
  })
  expect((await synchronise('Customers')).errors).toEqual(['sync_stopped'])
  // Two entries, both empty: the second page was asked for before the first was in the table, and
  // a third was never asked for. Storing page 1 was still finished, page 2 was thrown away, and
  // the date stays so that the next run fetches everything.
  expect(storedWhenAsked).toEqual([[], []])
  expect([await storedCustomers(), GetSetting('lastCustSync')]).toEqual([[1], NEVER])
})

it.each([
  ['an HTTP failure', new Response('', { status: 500 }), 'Status: Error (500)'],
  ['an empty reply', '', 'RefTables Sync Error: The reply is no JSON document'],
  ['a page of text', '<html>', 'RefTables Sync Error: The reply is no JSON document'],
  ['another kind of answer', document('cWeather', [{ Id: 1 }]), 'RefTables Sync Error: The reply holds other data: cWeather'],
  ['the answer to another question', document('cRoute', []), 'RefTables Sync Error: The reply holds other data: cRoute'],
])('says what went wrong and does the next job after %s', async (_, answer, error) => {
  // With a date already in place, the test can tell an area that kept its date (RefTables) from
  // one that moved on (Customers).
  await useDevice(BEFORE)
  useOffice(({ table }) => (table === 'RefTables' ? answer : customersIn([[7]])({ table, currentPage: '1' })))
  expect(await synchronise('RefTables', 'Customers')).toEqual({ succeeded: false, errors: [error] })
  expect([await storedCustomers(), GetSetting('lastRefTableSync'), GetSetting('lastCustSync')]).toEqual([[7], BEFORE, FIRST_PAGE])
})

it('does not ask for ever when pages stay empty', async () => {
  // The reply claims five more rows but brings none. Going on would ask for page after page
  // without getting nearer to the end, so the run gives up after one request.
  const requests = useOffice(() => document('cAccount', [], { RemainingRecords: 5 }))
  expect((await synchronise('Customers')).errors).toEqual([expect.stringContaining('Page 1 is empty')])
  expect([requests.length, GetSetting('lastCustSync')]).toEqual([1, NEVER])
})

it('gives up on an office that never answers', async () => {
  useOffice(() => silence)
  expect(await turningTheClock(() => synchronise('Customers'))).toEqual({
    succeeded: false, errors: ['Status: Timed_out'],
  })
})

it('names and notes may hold the sign that parts the documents of a reply', async () => {
  // The note has the sign at its start, in its middle and at its end, once right before something
  // that looks like JSON, and the second name looks like the start of a document. Neither cutting
  // at each sign nor looking for a brace behind it would give these texts back whole.
  const note = '^|Gate 4^|{"code": 7}^|'
  const names = document('cStatus', [{ Id: 1, n: note }, { Id: 2, n: '{"ResultSet"' }])
  useOffice(() => [names, document('cWarehouse', [{ Id: 2, c: note, a: 1 }])].join('^|'))
  expect((await synchronise('RefTables')).errors).toEqual([])
  expect(await column('SELECT name FROM cStatus')).toEqual([note, '{"ResultSet"'])
  expect(await column('SELECT Code FROM cWarehouse')).toEqual([note])
})

it('an empty login in a reply refuses nobody, an id of 0 does', async () => {
  // Puts the given login entries into an otherwise harmless reply. The test for a refusal must be
  // whether an entry is there, as an id of 0 counts as false in a condition.
  const withLogin = (Login: object[]) => useOffice(() => document('cStatus', [], { Login } as object))
  withLogin([])
  expect((await synchronise('RefTables')).errors).toEqual([])
  withLogin([{ id: 0, status: 'Locked' }])
  expect((await synchronise('RefTables')).errors).toEqual(['Status: Locked'])
})

it('stores what it can read of a reply, and asks for all of it again', async () => {
  const [first, last] = [document('cStatus', [{ Id: 1, n: 'Open' }]), document('cWarehouse', [{ Id: 2, c: 'ZH', a: 1 }])]
  // The middle document breaks off inside a text that holds the sign itself. The reader has to
  // find its way back to the document behind it, and still report the area as failed so that its
  // date stays.
  useOffice(() => [first, '{"ResultSet":{"n":"a^|b', last].join('^|'))
  expect((await synchronise('RefTables')).succeeded).toBe(false)
  expect([await column('SELECT name FROM cStatus'), await column('SELECT Code FROM cWarehouse')]).toEqual([['Open'], ['ZH']])
  expect(GetSetting('lastRefTableSync')).toBe(NEVER)
})

it('leaves out a row without a key and keeps the others', async () => {
  // One row has no key and one has a key that is no number. Unlike a document that can't be read,
  // such rows don't hold the date back: asking again would bring the same rows, so the error is
  // logged and the area counts as fetched.
  useOffice(() => document('cStatus', [{ n: 'No key' }, { Id: 'x', n: 'No number' }, { Id: 3, n: 'Good' }]))
  expect((await synchronise('RefTables')).errors).toEqual(['cStatus: sync_refused'])
  expect([await column('SELECT name FROM cStatus'), GetSetting('lastRefTableSync')]).toEqual([['Good'], FIRST_PAGE])
})

it('keeps the old rows of a refresh until the last page is stored, across a failed run', async () => {
  await useDevice(BEFORE)
  // Four old rows with different fates: 1 comes again, 9 is gone at the office, 10 waits for its
  // upload, and 11 has a visit without an end.
  await addRows('cAccount', [{ cContactId: 1, cAccountId: 1 }, { cContactId: 9, cAccountId: 9 }, { cContactId: 10, cAccountId: 10, syncFlag: 1 }, { cContactId: 11, cAccountId: 11 }])
  await addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId: 7, cAccountId: 11, endDateTime: null }])
  await iZOR.resetDB()
  const office = customersIn([[1, 2], [3]])
  useOffice((fields) => (fields.currentPage === '2' ? new Response('', { status: 500 }) : office(fields)))
  await synchronise('Customers')
  // The second page failed, so 9 is still there beside the new 2. Old rows may go only when the
  // whole set has arrived, or a lost line would leave the user without customers.
  expect(await storedCustomers()).toEqual([1, 2, 9, 10, 11])
  const requests = useOffice(office)
  await synchronise('Customers')
  // The failed run has not used up the refresh: the next one starts again at the first page with
  // the flag -1 and no date.
  expect(requests[0]).toMatchObject({ SyncFlag: '-1', lastSync: NEVER })
  expect(await storedCustomers(), 'what was edited, and who is being visited, stays').toEqual([1, 2, 3, 10, 11])
})

it('a refresh keeps the old rows while it can\'t read all of the new ones', async () => {
  await useDevice(BEFORE)
  await addRows('cAccount', [{ cContactId: 9, cAccountId: 9 }])
  await iZOR.resetDB()
  // The broken document in front might have held customers, too. So customer 1 is stored, but 9
  // can't be taken for deleted.
  useOffice(() => `{"ResultSet":^|${document('cAccount', [customer(1)])}`)
  await synchronise('Customers')
  expect(await storedCustomers()).toEqual([1, 9])
})

it('moves no date for a reply that is not all there is', async () => {
  await useDevice(BEFORE)
  useOffice(() => document('cAccount', [customer(1)], { noReset: 1 }))
  await synchronise('Customers')
  expect([await storedCustomers(), GetSetting('lastCustSync')]).toEqual([[1], BEFORE])
})

// One zone lies behind UTC and one ahead of it. The movements are 20 to 50 minutes apart, so a
// time read in the wrong zone would be hours off and change their order.
it.each(['America/New_York', 'Asia/Kolkata'])("puts the office's movements of stock and the device's own in their true order in %s", async (zone) => {
  vi.stubEnv('TZ', zone)
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000)
  const receive = async (Id: number, minutes: number, rqty: number) => {
    useOffice(() => document('InventoryItem', [{ Id, iId: 1, wId: 1, d: minutesAgo(minutes).toISOString(), qty: 5, rqty }]))
    await synchronise('InventoryItem')
    return (await column('SELECT inStock FROM cItem'))[0]
  }
  await SaveSetting('KeepInventory', 'true')
  await addRows('cItem', [{ cItemId: 1 }])
  await addRows('cInventoryItem', [{ cInventoryItemId: -1, cItemId: 1, cWarehouseId: 1, cInventoryItemDate: stampOf(minutesAgo(30)), quantity: -10, runningQty: 90 }])
  // The office's first movement, 60 minutes old, gives 100; the device's own -10 of 30 minutes ago
  // follows it, which makes 90. The second one, 10 minutes old, is the latest of all, and its 95
  // already includes what went before.
  expect([await receive(1, 60, 100), await receive(2, 10, 95)]).toEqual([90, 95])
})

it('overwrites nothing that waits for its upload', async () => {
  // `2 - id` gives account 1 the flag 1, which protects it, and account 2 the flag 0, so the
  // office's name replaces the edited one.
  await addRows('cAccount', [1, 2].map((id) => ({ cContactId: id, cAccountId: id, name: 'Edited', syncFlag: 2 - id })))
  // For notes both 1 and -1 mean that something is still to be sent. Only the third, with 0, may
  // be overwritten.
  await addRows('cNote', [1, -1, 0].map((SyncFlag, index) => ({ cNoteId: index + 1, note: 'Mine', SyncFlag })))
  useOffice(({ table }) => (table === 'cNote' ? document('cNote', [1, 2, 3].map((Id) => ({ Id, n: 'Theirs' }))) : customersIn([[1, 2]])({ table, currentPage: '1' })))
  await synchronise('Customers', 'Notes')
  expect(await column('SELECT name FROM cAccount ORDER BY cAccountId')).toEqual(['Edited', 'Customer 2'])
  expect(await column('SELECT note FROM cNote ORDER BY cNoteId')).toEqual(['Mine', 'Mine', 'Theirs'])
})

it('a correction whose document was deleted waits for the next one, and holds up nothing else', async () => {
  await addRows('cAccount', [{ cContactId: 1, cAccountId: 1, name: 'Edited', phone: '555', balance: 10, active: 1, syncFlag: 1 }])
  const receive = async (more: object) => {
    useOffice(() => document('cAccount', [customer(1, { co: 'Theirs', bl: 25, sId: 7, ...more })]))
    await synchronise('Customers')
    return (await database.getData('SELECT name, phone, balance, cStatusId, active, syncFlag FROM cAccount')).rows
  }
  // The edited name and the phone stay, while balance and status are taken from the office
  // although the row waits for its upload. The flag stays 1, so the edit is still sent.
  expect(await receive({})).toEqual([['Edited', '555', 25, 7, 1, 1]])
  expect(await receive({ a: 0 })).toEqual([['Edited', '555', 25, 7, 0, 1]])
})

it('stores one contact of each account with a town, and every representative', async () => {
  // Account 5 comes with four contacts. Contact 1 has an empty town, 2 is the one that is kept, 3
  // is one too many, and 4 stays because of its `ctId`, as does 5 in spite of its empty town. An
  // undefined town drops out of the JSON, and a row without that field is kept, unlike contact 1.
  const rows = [
    customer(1, { aId: 5, city: '' }), customer(2, { aId: 5 }), customer(3, { aId: 5 }), customer(4, { aId: 5, ctId: 3 }),
    customer(5, { aId: 6, city: '', ctId: 6 }), customer(6, { aId: 7, city: undefined, cuId: 0, h1: '' }),
  ]
  useOffice(() => document('cAccount', rows))
  await SaveSetting('UserRoles', '2,7')
  await synchronise('Customers')
  expect(await column('SELECT cContactId FROM cAccount ORDER BY 1')).toEqual([2, 4, 5, 6])
  const { rows: [last] } = await database.getData('SELECT customerId, cContactTypeId, isPrimary, tax1Exempt, lastVisit, balance FROM cAccount WHERE cContactId = 6')
  // What the reply leaves out or empties gets a default: the customer id falls back to the
  // account's 7, and the empty date becomes null.
  expect(last).toEqual([7, 1, 1, 1, null, 0])
  expect(GetSetting('CustomerAccountId')).toBe('5')
})

it("an account stays one row when further contacts come on later pages, later days, or in the first one's place", async () => {
  const pages = (...contacts: object[][]) => ({ currentPage }: Record<string, string>) => {
    const LastPageNumber = Number(currentPage)
    return document('cAccount', contacts[LastPageNumber - 1], { LastPageNumber, RemainingRecords: contacts.length - LastPageNumber })
  }
  const [first, second, other] = [customer(1, { aId: 5 }), customer(2, { aId: 5 }), customer(3)]
  const contactsAfter = async (...contacts: object[][]) => {
    useOffice(pages(...contacts))
    await synchronise('Customers')
    return column('SELECT cContactId FROM cAccount ORDER BY 1')
  }
  // The contact that came first holds the place. Contact 2 on the next page, and again alone in a
  // later run, doesn't push it out or add a second row.
  expect(await contactsAfter([first, other], [second])).toEqual([1, 3])
  expect(await contactsAfter([{ ...second, ph: '081' }])).toEqual([1, 3])
  expect(await contactsAfter([{ ...first, a: 0 }, second])).toEqual([2, 3])
  await iZOR.resetDB()
  expect(await contactsAfter([first, other], [second])).toEqual([1, 3])
  // Only the first one's end is news.
  expect(await contactsAfter([{ ...first, a: 0, h1: '2026-05-01' }])).toEqual([2, 3])
  expect(await column('SELECT lastVisit FROM cAccount WHERE cContactId = 2')).toEqual(['2026-05-01'])
  // With nobody left to take over, the row stays under contact 2. When contact 1 comes back, it
  // takes that place again.
  expect(await contactsAfter([{ ...second, a: 0 }]), 'nobody is left').toEqual([2, 3])
  expect(await contactsAfter([first])).toEqual([1, 3])
})

/**
 * Contact 2 comes with `isP: 0` throughout. If the row shows 1 afterwards, it can only have taken
 * it over from the lost contact 1.
 */
const [PRIMARY, OTHER, LOST] = [{ cId: 1, isP: 1 }, { cId: 2, isP: 0 }, { cId: 1, isP: 1, a: 0 }]
it.each<[string, ...object[][]]>([
  ['on another day', [PRIMARY, OTHER], [LOST]],
  ['in the same reply', [PRIMARY], [LOST, OTHER]],
  ['on a new device', [LOST, OTHER]],
  ['long after them', [LOST], [OTHER]],
])("who takes a lost contact's place %s stands for one of the user's own customers, too", async (_, ...replies) => {
  await useDevice(undefined, 2)
  const receive = async (contacts: object[]) => {
    useOffice(() => document('cAccount', contacts.map((contact) => customer(5, contact))))
    await synchronise('Customers')
    return (await database.getData('SELECT cContactId, isPrimary FROM cAccount')).rows
  }
  // All replies but the last only prepare the state; the check is made on what the last one
  // leaves.
  for (const contacts of replies.slice(0, -1)) await receive(contacts)
  expect(await receive(replies.at(-1)!)).toEqual([[2, 1]])
  // The inherited 1 holds until the office sends contact 2 again without its predecessor. Then its
  // own 0 counts.
  expect(await receive([OTHER]), 'somebody else looks after them now').toEqual([[2, 0]])
})

it("a customer stays the user's own when the office corrects a contact, while another one says so", async () => {
  await useDevice(undefined, 2)
  const own = async (...contacts: object[]) => {
    useOffice(() => document('cAccount', contacts.map((contact) => customer(5, contact))))
    await synchronise('Customers')
    return (await database.getData('SELECT cContactId, isPrimary FROM cAccount')).rows
  }
  // The row belongs to contact 2, which came first, but its `isPrimary` covers the whole account:
  // contact 1 says 1, and that is enough.
  expect(await own(OTHER, PRIMARY)).toEqual([[2, 1]])
  expect(await own({ ...OTHER, ph: '081' })).toEqual([[2, 1]])
  // Now contact 1 says 0 as well, so no contact is left that claims the account and the row
  // follows.
  expect(await own({ ...PRIMARY, isP: 0 }, OTHER)).toEqual([[2, 0]])
})

it('an account that the office has joined with another one goes with its last contact, and not during a visit', async () => {
  const accountsAfter = async (...rows: object[]) => {
    useOffice(() => document('cAccount', rows))
    await synchronise('Customers')
    return column('SELECT cAccountId FROM cAccount ORDER BY 1')
  }
  const [first, second] = [customer(1, { aId: 5 }), customer(2, { aId: 5 })]
  expect(await accountsAfter(first, second, customer(3, { aId: 7 }))).toEqual([5, 7])
  // Contact 1 has moved to account 7, but contact 2 still holds 5.
  expect(await accountsAfter({ ...first, aId: 7 })).toEqual([5, 7])
  // A visit without an end. The last contact moves away during it, and the row of account 5 has to
  // outlast that.
  await addRows('cAccountStartEndTime', [{ cAccountStartEndTimeId: 1, cAccountId: 5, startDateTime: BEFORE }])
  expect(await accountsAfter({ ...second, aId: 7 })).toEqual([5, 7])
  await database.setData('UPDATE cAccountStartEndTime SET endDateTime = startDateTime')
  // The reply is empty, yet account 5 goes now: what was put off during the visit is made up for
  // in the next run, without the office sending it again.
  expect(await accountsAfter()).toEqual([7])
})

const MOVED = { cId: 1, aId: 9 }
const [STAYS, JOINS] = [{ cId: 2, aId: 5 }, { cId: 1, aId: 7 }]
// Expected rows are pairs of account and contact. Account 9 is new and gets a row for contact 1;
// account 7 already has contact 3, so whoever joins it adds no row. In the case "and back",
// contact 2 keeps the place that it took over in the meantime.
it.each<[string, object[][], unknown[][]]>([
  ['under an unknown account', [[MOVED]], [[5, 2], [7, 3], [9, 1]]],
  ['under an unknown account, and the other one comes, too', [[MOVED, STAYS]], [[5, 2], [7, 3], [9, 1]]],
  ['under a known account', [[JOINS]], [[5, 2], [7, 3]]],
  ['under a known account, and the other one comes, too', [[STAYS, JOINS]], [[5, 2], [7, 3]]],
  ['and back', [[MOVED], [{ cId: 1, aId: 5 }]], [[5, 2], [7, 3]]],
  ['and the other one follows', [[MOVED], [{ cId: 2, aId: 9 }]], [[7, 3], [9, 1]]],
  ['on the next page', [[MOVED], [STAYS]], [[5, 2], [7, 3], [9, 1]]],
])('an account stays with its other contact when one comes %s', async (_, replies, expected) => {
  // Each argument is one page of a single run, so the same replies can be played as separate runs
  // or as the pages of one.
  const receive = async (...pages: object[][]) => {
    useOffice(({ currentPage }) => {
      const LastPageNumber = Number(currentPage)
      const rows = pages[LastPageNumber - 1].map((contact) => customer(5, contact))
      return document('cAccount', rows, { LastPageNumber, RemainingRecords: pages.length - LastPageNumber })
    })
    await synchronise('Customers')
    return (await database.getData('SELECT cAccountId, cContactId FROM cAccount ORDER BY 1')).rows
  }
  const before = [{ cId: 1 }, { cId: 2 }, { cId: 3, aId: 7 }]
  expect(await receive(before)).toEqual([[5, 1], [7, 3]])
  for (const reply of replies.slice(0, -1)) await receive(reply)
  expect(await receive(replies.at(-1)!)).toEqual(expected)
  // What was changed while the pages of a refresh come is there twice.
  await iZOR.resetDB()
  // Here contact 1 first comes under account 5 and, pages later, under another. The later page
  // must win, and the empty run after it must change nothing, so the refresh has to end in the
  // same state as the separate runs.
  await receive(before, ...replies)
  expect(await receive([])).toEqual(expected)
})

it.each([
  { state: 'is visited', table: 'cAccountStartEndTime', end: 'endDateTime = 1' },
  { state: 'has an unsent document', table: 'OrderReq', end: 'OrderId = 8' },
] as const)('an account that $state keeps its contact until then, and nobody is lost', async ({ table, end }) => {
  const receive = async (...rows: object[]) => {
    useOffice(() => document('cAccount', rows))
    await synchronise('Customers')
    return (await database.getData('SELECT cAccountId, cContactId FROM cAccount ORDER BY 1, 2')).rows
  }
  await receive(customer(1, { aId: 5 }), customer(2, { aId: 5 }))
  await addRows(table, [{ cAccountId: 5 }])
  // Contact 1 now belongs to account 9, but the visit or document hangs on account 5. The move is
  // put off as a whole: 5 keeps its contact, and 9 doesn't appear yet.
  expect(await receive(customer(1, { aId: 9 }))).toEqual([[5, 1]])
  await iZOR.resetDB()
  // Even a refresh, which otherwise replaces everything, has to wait.
  expect(await receive(customer(1, { aId: 9 }), customer(2, { aId: 5 }))).toEqual([[5, 1]])
  await database.setData(`UPDATE ${table} SET ${end}`)
  // Once the hindrance is gone, an empty reply is enough: contact 2 takes over account 5 and
  // contact 1 gets its row under 9, so both moves were remembered.
  expect(await receive()).toEqual([[5, 2], [9, 1]])
})

it('a contact that the office no longer knows after a refresh never stands for its account', async () => {
  const [first, second] = [customer(1, { aId: 5 }), customer(2, { aId: 5 })]
  const isListed = async (...rows: object[]) => {
    useOffice(() => document('cAccount', rows))
    await synchronise('Customers')
    return column('SELECT cContactId FROM cAccount WHERE active = 1')
  }
  await isListed(first, second)
  await iZOR.resetDB()
  // The refresh brings contact 1 alone, so contact 2 must be forgotten along with the old rows.
  // Otherwise it would step in as soon as contact 1 ends.
  await isListed(first)
  expect(await isListed({ ...first, a: 0 })).toEqual([])
})

it('a refresh takes away what was withdrawn, although the office leaves empty sets out', async () => {
  await useDevice(BEFORE)
  await addRows('cCustomerPrice', [{ cCustomerPriceId: 41 }])
  await addRows('cItemSpecial', [{ cItemSpecialId: 7 }])
  // The reply holds customer groups only. In an ordinary run a missing set means no news and price
  // 41 stays; in a refresh it means that there are none, so prices and specials are both emptied.
  useOffice(() => document('cCustomerGroup', [{ Id: 1, n: 'Retail', a: 1 }]))
  await synchronise('CustomerPrice')
  expect(await column('SELECT cCustomerPriceId FROM cCustomerPrice')).toEqual([41])
  await iZOR.resetDB()
  await synchronise('CustomerPrice')
  expect(await column('SELECT cCustomerPriceId FROM cCustomerPrice UNION ALL SELECT cItemSpecialId FROM cItemSpecial')).toEqual([])
})

it('brings the specials, and names the manufacturers at the end of the run', async () => {
  await addRows('cAccount', [{ cContactId: 3, cAccountId: 3, name: 'Alpina' }])
  const today = localDay()
  // The special starts and ends today, which must count as valid. Price 42 is named among the
  // deleted ones and goes, while 41 stays.
  useOffice(({ table }) => (table === 'cItem'
    ? document('cItem', [{ Id: 1, Name: 'Tea', mId: 3, lst: 2.5, msrp: 0, stk: -4 }, { Id: 2, Name: 'Salt' }])
    : [document('cItemSpecial', [{ Id: 1, iId: 1, std: today, end: today, a: 1 }]), document('cCustomerPriceDeleted', [{ Id: 42 }])].join('^|')))
  await addRows('cCustomerPrice', [{ cCustomerPriceId: 41 }, { cCustomerPriceId: 42 }])
  expect((await synchronise('Products', 'CustomerPrice')).errors).toEqual([])
  const { rows } = await database.getData(sql`SELECT ${isOnSpecial()}, manufacturer, msrp, inStock, note FROM cItem i ORDER BY cItemId`)
  // Tea's `msrp` of 0 is replaced by the list price 2.5, and its stock of -4 is stored as 0. Salt
  // names no stock and keeps null, so an unknown stock is not the same as none. A missing note is
  // stored as the text "null".
  expect(rows).toEqual([[1, 'Alpina', 2.5, 0, 'null'], [0, null, 0, null, 'null']])
  expect(await column('SELECT cCustomerPriceId FROM cCustomerPrice')).toEqual([41])
})

it('names the manufacturers also when they come after their products', async () => {
  useOffice(({ table }) => document(table, table === 'cItem' ? [{ Id: 1, Name: 'Tea', mId: 3 }] : [customer(3)]))
  // The products arrive while account 3 is unknown, so the name stays null. The later run fetches
  // customers alone and must still fill it in.
  await synchronise('Products')
  expect(await column('SELECT manufacturer FROM cItem')).toEqual([null])
  await synchronise('Customers')
  expect(await column('SELECT manufacturer FROM cItem')).toEqual(['Customer 3'])
})

it('leaves auditors, who get no invoices, what the office says that a customer owes', async () => {
  await SaveSetting('SyncOpenInvoices', 'true')
  useOffice(() => document('cAccount', [customer(1, { bl: 70 })]))
  setEdition(3)
  // `SyncOpenInvoices` is on, as in the next test, where balances are summed from invoices. In
  // this edition that sum would wipe out the office's 70, as there are no invoices to add up.
  await synchronise('Customers')
  expect(await column('SELECT balance FROM cAccount')).toEqual([70])
})

it("adds up what customers owe, or writes the parent's billing address for the client that prints it", async () => {
  // Account 1 owes 30 + 30 + 0 = 60, where the missing payment counts as 0. Account 2 has paid its
  // 40 and account 3 has no invoice; both end with null and not 0.
  await addRows('cInvoice', [[1, 50, 20], [1, 30, null], [1, 10, 10], [2, 40, 40]].map(([cAccountId, totalAmount, paymentAmount], index) =>
    ({ cInvoiceId: index, cInvoiceTypeId: 1, void: 0, cAccountId, totalAmount, paymentAmount })))
  await SaveSetting('SyncOpenInvoices', 'true')
  const address = { con: 'Anna', add: 'Platz 1', st: 'GR', zip: '7000', ph: '081' }
  // Customer 1 has no parent, 2 belongs to 1, and the parent 99 of customer 3 isn't on the device.
  const rows = [customer(1, { ...address, pId: 0, email: 'a@b.example' }), customer(2, { ...address, pId: 1, email: '' }), customer(3, { ...address, pId: 99, email: 'c@d.example' })]
  useOffice(() => document('cAccount', rows))
  await synchronise('Customers')
  expect(await column('SELECT balance FROM cAccount ORDER BY cAccountId')).toEqual([60, null, null])

  // The account set here is what switches from balances to addresses; the office's answer stays
  // the same.
  await SaveSetting('cAccountId', config.accounts.morv[0])
  await synchronise('Customers')
  const text = (name: string, email: string) => `${name}|Anna|Platz 1||Chur|GR|7000||081|${email}`
  // Customer 2 prints its parent's name and address and also takes over the parent's email, its
  // own being empty. Customer 3 falls back on its own data, since its parent can't be found.
  expect(await column('SELECT miscText FROM cAccount ORDER BY cAccountId')).toEqual(
    [text('Customer 1', 'a@b.example'), text('Customer 1', 'a@b.example'), text('Customer 3', 'c@d.example')])
  expect(await column('SELECT email FROM cAccount WHERE cAccountId = 2')).toEqual(['a@b.example'])
})

it('sends the arguments of a stored procedure, with -1 while the area was never complete', async () => {
  await SaveSetting('cContactId', '12')
  const requests = useOffice(() => document('cTaxRate', []))
  await synchronise('cTaxRate')
  await synchronise('cTaxRate')
  // The arguments follow the order of the area's `procedure` entry: contact, date, flag. The first
  // complete run sets the date and turns the flag from -1 to 1, although the reply held no rows.
  expect(requests.map(({ spName, params }) => [spName, params])).toEqual([['spSyncTaxRate', `12|${NEVER}|-1`], ['spSyncTaxRate', `12|${FIRST_PAGE}|1`]])
})

/** Logged in, with the log of a small run on show. */
function watchRun(): string[] {
  const log: string[] = []
  // A history is fetched with a log of its own and not with a callback from the caller, so `begin`
  // returns a function that collects the texts in `log`.
  Object.assign(ZORRovo, {
    Login: { showLogin: async () => true }, RunLog: { begin: () => ({ text }: LogLine) => log.push(text) },
  })
  return log
}

it('the history of everyone, fetched anew, takes the place of all that was there', async () => {
  await useDevice(BEFORE)
  const log = watchRun()
  await addRows('cActivityResultDetailHistory', [{ cActivityResultDetailHistoryId: 1, cAccountId: 501 }])
  useOffice(({ table }) => document(table, table === 'cActivityResultDetailHistory' ? [{ Id: 2, aId: 502, r1Id: 1, rv1: 1 }] : []))
  // 0 asks for all accounts. The row of account 501 goes although the reply holds only 502, and
  // because the area is now complete, its date moves.
  expect(await iZOR.getCustomerHistory(0)).toBe(true)
  expect(await column('SELECT cActivityResultDetailHistoryId FROM cActivityResultDetailHistory')).toEqual([2])
  expect([GetSetting('lastActivityHistorySync'), log.at(-1)]).toEqual([FIRST_PAGE, 'sync_Done'])
})

it('a history that the office refuses to give stays as it was, and its log says why', async () => {
  await useDevice(BEFORE)
  const log = watchRun()
  await addRows('cActivityResultDetailHistory', [{ cActivityResultDetailHistoryId: 1, cAccountId: 501 }])
  useOffice(() => new Response('', { status: 500 }))
  // The old row may be removed only once the new ones have come, so a refused request has to leave
  // it in place.
  expect(await iZOR.getCustomerHistory(501)).toBe(false)
  expect(await column('SELECT cActivityResultDetailHistoryId FROM cActivityResultDetailHistory')).toEqual([1])
  expect([log.includes('Status: Error (500)'), log.at(-1)]).toEqual([true, 'Error'])
})

it('the history of a chosen account takes the place of its old one, and moves no date', async () => {
  await useDevice(BEFORE)
  watchRun()
  const row = (id: number, cAccountId: number) => ({ cActivityResultDetailHistoryId: id, cAccountId })
  await addRows('cActivityResultDetailHistory', [row(1, 501), row(2, 501), row(3, 502)])
  // The history comes in two pages, with the ids 4 and 5 made from the page number. Every other
  // table is answered with an empty document.
  const requests = useOffice(({ table, currentPage }) =>
    document(table, table === 'cActivityResultDetailHistory' ? [{ Id: 3 + Number(currentPage), aId: 501, r1Id: 1, rv1: 1 }] : [], {
      LastPageNumber: Number(currentPage), RemainingRecords: table === 'cActivityResultDetailHistory' && currentPage === '1' ? 1 : 0,
    }))
  expect(await iZOR.getCustomerHistory(501)).toBe(true)
  // Rows 1 and 2 of account 501 are replaced, and the second page doesn't remove what the first
  // has brought. Row 3 belongs to 502, which wasn't asked for.
  expect(await column('SELECT cActivityResultDetailHistoryId FROM cActivityResultDetailHistory ORDER BY 1')).toEqual([3, 4, 5])
  // Three requests, two for the pages and one for another table, each limited to the chosen
  // account. The date must stay, or the next run would miss the changes of all the other accounts.
  expect([requests.map(({ accounts }) => accounts), GetSetting('lastActivityHistorySync')]).toEqual([['501', '501', '501'], BEFORE])
})
