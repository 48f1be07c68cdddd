/*
 * Checks the local time stamps that records carry and the setting that holds the open activity,
 * each test on a fresh in-memory database with the settings cleared.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setEdition } from '../framework/environment'
import { createDatabase } from './createDatabase'
import { useMemoryDatabase } from '../testing/memoryDatabase'
import { iZOR, stamp } from './iZOR'
import { formatDate } from './formats'
import { clearSettings, GetSetting } from './settings'

beforeEach(async () => {
  clearSettings()
  await useMemoryDatabase()
  await createDatabase()
})
afterEach(() => {
  setEdition(1)
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

it.each([
  ['America/New_York', '2013-03-05T14:07:09-05:00'],
  ['America/St_Johns', '2013-03-05T15:37:09-03:30'],
  ['Asia/Kolkata', '2013-03-06T00:37:09+05:30'],
  ['UTC', '2013-03-05T19:07:09+00:00'],
])('stamps records with the local time of %s', (zone, stamp) => {
  vi.stubEnv('TZ', zone)
  vi.useFakeTimers({ now: new Date('2013-03-05T19:07:09Z'), toFake: ['Date'] })
  expect(iZOR.now()).toBe(stamp)
})

// New York goes over to summer time on 8 March 2026. With the offset of the present moment, 23:30
// on 9 March would be stamped -05:00, which is 00:30 on the 10th in local time, so the offset has
// to come from the picked day. In the last case 02:30 is skipped on 8 March, and Date moves it on
// to 03:30.
it.each([
  ['after the change to summer time', '2026-03-07T23:30:00-05:00', '2026-03-09', '2026-03-09T23:30:00-04:00'],
  ['after the change back', '2026-10-31T00:10:00-04:00', '2026-11-02', '2026-11-02T00:10:00-05:00'],
  ['that lacks this time', '2026-03-07T02:30:00-05:00', '2026-03-08', '2026-03-08T03:30:00-04:00'],
])('a day %s that is picked before it stays that day', (_, now, day, stamped) => {
  vi.stubEnv('TZ', 'America/New_York')
  vi.useFakeTimers({ now: new Date(now), toFake: ['Date'] })
  expect(stamp(day)).toBe(stamped)
  expect(formatDate(stamped)).toBe(day)
})

it('keeps the open call of a representative apart from the picking of the warehouse', () => {
  iZOR.activityInProgress('501|3')
  setEdition(4)
  // Edition 4 reads pickingOrders, which holds nothing yet, so '501|3' doesn't show.
  expect(iZOR.activityInProgress()).toBe('')
  iZOR.activityInProgress('77|1')
  expect([GetSetting('ActivityInProgress'), GetSetting('pickingOrders')]).toEqual(['501|3', '77|1'])
})
