/*
 * Pins the jump of the visit clock: at the planned end it reads 00:00:00 and isn't over yet, and
 * half a second later it shows the time since the start.
 */
import { expect, it } from 'vitest'
import { callTimeAt, clockOf } from './callTime'

const start = Date.parse('2026-03-05T09:00:00Z')
const end = start + 30 * 60_000

it.each([
  ['ten minutes after the start', 600_000, '00:20:00', false],
  ['at the planned end', 1_800_000, '00:00:00', false],
  ['a moment later', 1_800_500, '00:30:01', true],
  ['35 minutes after the start', 2_100_000, '00:35:00', true],
])('%s of a visit planned for 30 minutes', (_, passed, shown, isOver) => {
  // For 1,800,500 ms, -0.5 seconds left are rounded down to -1, so 30 * 60 + 1 = 1801 seconds are
  // shown as 00:30:01.
  const time = callTimeAt(start + passed, end, 30)
  expect([clockOf(time.seconds), time.isOver]).toEqual([shown, isOver])
})

// 90,061 seconds are 25 hours, 1 minute and 1 second; 25 % 24 leaves 01.
it('begins its hours again after a day', () => expect(clockOf(90_061)).toBe('01:01:01'))
