/*
 * Plays working days through clocks and the form for later entries, against a sample office and
 * with a date that the tests set by hand. Several clocks in one test stand for a restarted app or
 * for a screen with stale entries: they share the database, but each has its own state. What
 * counts is therefore mostly what a clock reads back after another one has written.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { iZOR } from '../../database/iZOR'
import { clearSettings, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { setEdition } from '../../framework/environment'
import { keptSettings } from '../../shell/keptWork'
import { useSampleOffice } from '../../testing/sampleOffice'
import { user } from '../../testing/user'
import { clock, createClock } from './clock'
import { createManualEntry, entryProblem } from './manualEntry'
import './timeData'

// Gives every request for a position the same fix at once, so no test depends on a real device.
vi.mock('../../device/position', () => ({ takeFix: async () => ({ position: { latitude: 47.4, longitude: 8.5 } }) }))
vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} })

const { run, stored } = useSampleOffice()
/**
 * Takes day and time in one, such as '22T21:50:00', and reads them in the local time zone.
 */
const at = (time: string): unknown => vi.setSystemTime(new Date(`2026-12-${time}`))
// With Date alone faked, real timers go on running, which the wait for the positions further down
// needs.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'] }))
// Edition, settings and date belong to the whole module: left as they are, they would reach into
// the next test.
afterEach(() => {
  vi.useRealTimers()
  setEdition(1)
  clearSettings()
})

// Three entries come about: the shift at 21:50, a task of kind 4 at 22:00 and one of kind 6 at
// 23:30. The last is saved by the command itself, past the clock, so it gets no position.
it('a night on the clock, with a restart, reaches the office with every span once and its positions', async () => {
  await SaveSetting('GPSEnable', 'true')
  at('22T21:50:00')
  const evening = createClock()
  await evening.refresh()
  await evening.clockIn()
  at('22T22:00:00')
  evening.choose(4)
  await evening.startTask()
  at('22T23:30:00')
  await handleRequest('saveEmployeeTime', { cEmployeeTimeTypeId: 6, cAccountId: 100377, CheckInDate: iZOR.now() })

  // The flag is set wrong on purpose: the new clock must find out from the open entries alone that
  // the shift still runs.
  at('23T06:00:00')
  iZOR.IsClockedIn(false)
  const morning = createClock()
  await morning.refresh()
  expect(iZOR.IsClockedIn()).toBe(true)
  expect([morning.shift()?.CheckInDate, morning.task()?.CheckInDate]).toEqual([
    '2026-12-22 9:50:00 pm',
    '2026-12-22 11:30:00 pm',
  ])
  expect(await morning.clockOut()).toBe(true)
  expect([iZOR.IsClockedIn(), morning.shift(), morning.task(), morning.state.entries.length]).toEqual([
    false,
    undefined,
    undefined,
    3,
  ])

  // The clock doesn't wait for positions to be stored, so they may arrive after the clock-out has
  // returned.
  await vi.waitFor(async () =>
    expect((await database.getData('SELECT pkTypeId FROM cGPSData WHERE latitude > 0')).rows).toHaveLength(3),
  )
  expect(await run()).toEqual([])
  // Three rows with three different ids: nothing was sent a second time.
  expect(stored("SELECT count(*), count(DISTINCT deviceId) FROM received WHERE kind = 'syncEmployeeTime'")).toEqual([
    [3, 3],
  ])
  // Kind 4 marks the beginnings of entries 1 and 2, kind 5 the end of shift 1. The tasks that
  // ended with the shift get no position for their end.
  expect(
    (await database.getData('SELECT pkTypeId, pkId, SyncFlag FROM cGPSData ORDER BY pkTypeId, pkId')).rows,
  ).toEqual([
    [4, 1, 0],
    [4, 2, 0],
    [5, 1, 0],
  ])
})

// The second clock has never read an entry. Its begin reads before it decides, finds the shift and
// the task of 8:00 and adds nothing, so there are still two entries.
it('a screen that lost sight of what runs begins nothing twice, and what has ended keeps its end', async () => {
  const [known, unaware] = [createClock(), createClock()]
  at('22T08:00:00')
  await known.clockIn()
  known.choose(4)
  await known.startTask()
  at('22T08:01:00')
  await unaware.clockIn()
  unaware.choose(4)
  await unaware.startTask()
  expect(unaware.state.entries).toHaveLength(2)

  // The first clock still holds the task as running and asks to end it at 9:00. The stored end of
  // 8:01 must win over that late request.
  await unaware.clockOut()
  at('22T09:00:00')
  await known.endTask()
  expect(known.state.entries.map(({ CheckOutDate }) => CheckOutDate)).toEqual(['8:01:00 am', '8:01:00 am'])
})

// The visit '5|1' blocks the clock-out in edition 2 but not in edition 1. A blocked one leaves the
// shift open and shows the user one message.
it.each([
  ['merchandisers end their visit first', 2, '5|1', false],
  ['orders are taken without visits', 1, '5|1', true],
  ['nothing is open', 2, '', true],
])('clocking out: %s', async (_, edition, visit, isDone) => {
  setEdition(edition)
  iZOR.activityInProgress(visit)
  const clock = createClock()
  await clock.clockIn()
  expect(await clock.clockOut()).toBe(isDone)
  expect([!clock.shift(), user.read.length]).toEqual([isDone, isDone ? 0 : 1])
})

// With several fields empty, the first in the form's order is named: without kind and day, it is
// the time task.
it('an entry after the fact has a kind, a day and a length', () => {
  const form = { timeTask: 12, day: '2026-12-22', startTime: '17:00', endTime: '09:00' }
  expect(entryProblem(form)).toBeUndefined()
  expect(entryProblem({ ...form, timeTask: 0, day: '' })).toBe('The time task field is required.')
  expect(entryProblem({ ...form, endTime: '' })).toBe('The end time field is required.')
  expect(entryProblem({ ...form, endTime: '17:00' })).toBe('There is not a difference between start time and end time.')
})

// A form that was opened but not touched leaves no copy behind; one changed value is enough for
// one.
it('an entry after the fact is there again after the page was closed, until it is stored or given up', async () => {
  at('22T18:00:00')
  const typed = { timeTask: 12, day: '2026-12-22', startTime: '09:00', endTime: '10:30' }
  const closed = createManualEntry()
  await closed.enterTime()
  await closed.keep()
  expect(keptSettings(), 'nothing was entered').toEqual([])
  closed.enter(typed)
  await closed.keep()
  expect(keptSettings()).toEqual(['unsaved.TimesheetLog'])

  const next = createManualEntry()
  await next.resume()
  expect(next.state).toMatchObject({ isOpen: true, form: typed })
  // Whoever begins the day meanwhile doesn't lose it.
  await createClock().clockIn()
  const kept = async () => (await database.getData("SELECT name FROM cConfig WHERE name LIKE 'unsaved.%'")).rows
  expect(await kept()).toHaveLength(1)
  // Storing removes the copy and refreshes the shared clock. It then lists 9:00 to 10:30 as
  // '1:30:0' and the shift begun meanwhile with an empty total.
  await next.store()
  expect([next.state.isOpen, await kept(), clock.state.entries.map(({ total }) => total)])
    .toEqual([false, [], ['1:30:0', '']])

  // Closing counts as giving up: the next keep finds nothing unsaved and takes the copy away.
  await next.enterTime()
  next.enter(typed)
  await next.keep()
  next.close()
  await next.keep()
  expect(keptSettings()).toEqual([])
})
