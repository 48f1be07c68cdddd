/*
 * Checks `isOnSpecial` against a real in-memory database, with the clock and time zone set for
 * each case. A case stores one item and its special with the given dates, then expects the query
 * to yield exactly 1 or 0.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { database } from '../framework/dataAccess'
import { sql } from '../framework/sql'
import { addRows, useMemoryDatabase } from '../testing/memoryDatabase'
import { createDatabase } from './createDatabase'
import { isOnSpecial } from './validToday'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

// Dates compare as text. '2026-03-05T23:59:59' is still below '2026-03-06', so it has begun at
// midnight; '2026-03-05T00:00:00' is above '2026-03-05', so it holds until the day ends.
it.each<[zone: string, now: string, start: string | null, end: string | null, holds: number]>([
  ['America/Los_Angeles', '2026-03-05T20:00-08:00', '2026-03-01', '2026-03-05', 1],
  ['America/Los_Angeles', '2026-03-05T20:00-08:00', '2026-03-06', '2026-03-31', 0],
  ['Pacific/Auckland', '2026-03-06T08:00+13:00', '2026-03-06', '2026-03-31', 1],
  ['Pacific/Auckland', '2026-03-06T08:00+13:00', '2026-03-01', '2026-03-05', 0],
  ['UTC', '2026-03-05T00:00Z', '2026-03-05T23:59:59', '2026-03-31', 1],
  ['UTC', '2026-03-05T23:59Z', '2026-03-01', '2026-03-05T00:00:00', 1],
  ['UTC', '2026-03-05T12:00Z', '2026-03-01', null, 0],
  ['UTC', '2026-03-05T12:00Z', null, '2026-03-31', 0],
  ['UTC', '2026-03-05T12:00Z', '', '2026-03-31', 0],
])('%s at %s: a special from %s to %s', async (zone, now, startDate, endDate, holds) => {
  vi.stubEnv('TZ', zone)
  // Only `Date` is faked: the database calls awaited below keep their real timers.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) })
  await useMemoryDatabase()
  await createDatabase()
  await addRows('cItem', [{ cItemId: 1 }])
  await addRows('cItemSpecial', [{ cItemId: 1, active: 1, startDate, endDate }, { cItemId: null, active: 1 }])
  expect((await database.getData(sql`SELECT ${isOnSpecial()} FROM cItem i`)).rows).toEqual([[holds]])
})
