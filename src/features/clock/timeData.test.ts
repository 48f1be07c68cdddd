/*
 * Tests the commands for working time directly on a device's database, without clock or screen.
 * They cover which kinds are offered, how entries begin, end and are listed, and how the
 * clocked-in flag follows from them. Most times are made relative to the present day, because the
 * list is about today; where the time zone matters, zone and date are fixed.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { iZOR, stampOf } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { addDays } from '../../framework/values'
import { addRows } from '../../testing/memoryDatabase'
import { useDevice } from '../../testing/office'
import { elapsedTime } from './timeData'

beforeEach(async () => {
  await useDevice()
  iZOR.IsClockedIn(false)
  // Each group has two kinds, and in each one of them must not be offered: number 1 is the shift,
  // number 7 is inactive.
  await addRows(
    'cEmployeeTimeType',
    [
      [1, 1, 'Clock', 1],
      [2, 1, 'Driving', 1],
      [6, 2, 'Filling', 1],
      [7, 2, 'Waiting', 0],
    ].map(([cEmployeeTimeTypeId, cEmployeeTimeTypeGroupId, name, active]) => ({
      cEmployeeTimeTypeId,
      cEmployeeTimeTypeGroupId,
      name,
      active,
    })),
  )
})

afterEach(() => {
  vi.unstubAllEnvs()
  vi.useRealTimers()
})

/**
 * Minutes and seconds are fixed, so two of these times lie whole hours apart and the totals can be
 * foretold.
 */
const today = (hours: number): string => {
  const date = new Date()
  date.setHours(hours, 5, 9)
  return stampOf(date)
}

// Group 1 begins with a choice of 0 that stands for nothing chosen; group 2 comes without one.
it('offers the kinds of a group; the shift is none of them', async () => {
  expect(await handleRequest('getEmployeeTimeType', { group: 2 })).toEqual([{ Id: 6, name: 'Filling' }])
  expect(await handleRequest('getEmployeeTimeType', { group: 1 })).toEqual([
    { Id: 0, name: 'SELECTTXT' },
    { Id: 2, name: 'Driving' },
  ])
})

// Ending by id changes the end and nothing else: the account stays 5 though 9 is sent along. An
// entry begun without an account gets 0.
it('begins an entry, ends just that one, and lists the day', async () => {
  const id = await handleRequest('saveEmployeeTime', { cEmployeeTimeTypeId: 6, cAccountId: 5, CheckInDate: today(0) })
  await handleRequest('saveEmployeeTime', { cEmployeeTimeTypeId: 2, CheckInDate: today(13) })
  expect(await handleRequest('saveEmployeeTime', { cEmployeeTimeId: id, cAccountId: 9, CheckOutDate: today(1) })).toBe(
    id,
  )
  expect(
    (await handleRequest('getEmployeeTime')).map((entry) => [
      entry.cEmployeeTimeType,
      entry.cAccountId,
      entry.CheckInDate,
      entry.CheckOutDate,
      entry.total,
    ]),
  ).toEqual([
    ['Filling', 5, '12:05:09 am', '1:05:09 am', '1:0:0'],
    ['Driving', 0, '1:05:09 pm', '', ''],
  ])
})

// 7:30 at five hours behind UTC is 6:30 at six behind, so it comes before 7:10. Sorted by their
// text, the two stamps would change places.
it('lists a day in its order that goes on in an earlier time zone', async () => {
  vi.stubEnv('TZ', 'America/Chicago')
  vi.useFakeTimers({ now: new Date('2026-01-05T12:00:00-06:00'), toFake: ['Date'] })
  await handleRequest('saveEmployeeTime', { cEmployeeTimeTypeId: 1, CheckInDate: '2026-01-05T07:30:00-05:00' })
  await handleRequest('saveEmployeeTime', { cEmployeeTimeTypeId: 2, CheckInDate: '2026-01-05T07:10:00-06:00' })
  expect((await handleRequest('getEmployeeTime')).map(({ CheckInDate }) => CheckInDate)).toEqual(['6:30:00 am', '7:10:00 am'])
})

it('knows who is clocked in, also since yesterday, and with a kind that the device has never heard of', async () => {
  await handleRequest('getEmployeeTime')
  expect(iZOR.IsClockedIn()).toBe(false)
  // The open shift of yesterday is listed, the entry that ended yesterday is not, hence one row.
  // With the table of kinds emptied, the list must still show it.
  await addRows('cEmployeeTime', [
    { cEmployeeTimeTypeId: 1, cAccountId: 1001, CheckInDate: stampOf(addDays(-1)), SyncFlag: 1 },
    { cEmployeeTimeTypeId: 99, CheckInDate: stampOf(addDays(-2)), CheckOutDate: stampOf(addDays(-1)), SyncFlag: 1 },
  ])
  await database.setData('DELETE FROM cEmployeeTimeType')
  expect(await handleRequest('getEmployeeTime')).toHaveLength(1)
  expect(iZOR.IsClockedIn()).toBe(true)
  // Listing the entries brings the flag up to date, so the test reads them once more before it
  // looks.
  await handleRequest('clockOut', { CheckOutDate: iZOR.now() })
  await handleRequest('getEmployeeTime')
  expect(iZOR.IsClockedIn()).toBe(false)
})

// Parts are not padded, and hours run on past a day: one day, one hour, three minutes and five
// seconds give '25:3:5'.
it.each([
  ['2026-05-02T09:03:05+02:00', '1:3:5'],
  ['2026-05-03T09:03:05+02:00', '25:3:5'],
])('tells the time until %s in hours', (end, told) => expect(elapsedTime('2026-05-02T08:00:00+02:00', end)).toBe(told))
