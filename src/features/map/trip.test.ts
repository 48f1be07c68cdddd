/*
 * Checks how a trip's duration is worded and how its stops are numbered as headings.
 */
import { expect, it } from 'vitest'
import { formatDirections, formatTime, type Trip } from './trip'
import { waypointAt } from './waypoints'

// 3725 seconds are 1 hour, 2 minutes and 5 seconds; from an hour on the seconds are dropped, but
// the space after the minutes stays.
it.each([[45, '45 sec'], [125, '2 min 5 sec'], [3725, '1 hrs 2 min '], [90_061, '1 days 1 hrs 1 min '], [0, '0 sec']])(
  '%i seconds read "%s"', (seconds, text) => expect(formatTime(seconds)).toBe(text))

// Four stops have four legs when the trip returns, otherwise three.
it.each([['a round trip ends where it began', true, 4, [1, 2, 3, 4, 1]], ['another one at its last stop', false, 3, [1, 2, 3, 4]]])(
  '%s', (_, isRound, ways, numbers) => {
    const order = ['A', 'B', 'C', 'D'].map((label) => waypointAt({ latitude: 1, longitude: 1 }, 'address', label))
    const trip: Trip = { isRound, order, line: [], legs: Array.from({ length: ways }, () => ({ duration: 1, distance: 1, steps: [] })) }
    const headings = formatDirections(trip)
    expect(headings.map(({ number }) => number)).toEqual(numbers)
    expect(headings.at(-1)!.label).toBe(isRound ? 'A' : 'D')
  })
