import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { setEdition } from '../framework/environment'
import { createDatabase } from './createDatabase'
import { useMemoryDatabase } from '../testing/memoryDatabase'
import { iZOR } from './iZOR'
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

it('keeps the open call of a representative apart from the picking of the warehouse', () => {
  iZOR.activityInProgress('501|3')
  setEdition(4)
  expect(iZOR.activityInProgress()).toBe('')
  iZOR.activityInProgress('77|1')
  expect([GetSetting('ActivityInProgress'), GetSetting('pickingOrders')]).toEqual(['501|3', '77|1'])
})
