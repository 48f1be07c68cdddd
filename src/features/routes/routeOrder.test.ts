/*
 * Checks with small lists how a dragged customer is moved and which members then need a new
 * position.
 */
import { expect, it } from 'vitest'
import { moved, newPositions } from './routeOrder'

const members = (...ids: number[]) => ids.map((cAccountId, index) => ({ cAccountId, sortId: index + 1 }))

it('moves the third customer to the top', () => {
  expect(moved(['a', 'b', 'c', 'd'], 'c', 0)).toEqual(['c', 'a', 'b', 'd'])
  expect(newPositions(members(1, 2, 3, 4), [3, 1, 2, 4])).toEqual(members(3, 1, 2))
})

it('leaves hidden customers in their places and forgets those who left', () => {
  // 99 is not listed and keeps place 2, 77 is no member and drops out, so 3, 1, 2 fill places 1, 3
  // and 4.
  expect(newPositions(members(1, 99, 2, 3), [3, 1, 77, 2])).toEqual([
    { cAccountId: 3, sortId: 1 }, { cAccountId: 1, sortId: 3 }, { cAccountId: 2, sortId: 4 },
  ])
})

it('gives customers at the same position places of their own', () => {
  const tied = [1, 2, 3].map((cAccountId) => ({ cAccountId, sortId: 1 }))
  expect(newPositions(tied, [2, 1, 3])).toEqual([{ cAccountId: 1, sortId: 2 }, { cAccountId: 3, sortId: 3 }])
})
