/*
 * Checks the route solver against brute force on small random cost tables, against a known optimum
 * on a shuffled circle, and on inputs too small to search. A helper runs the solver's generator to
 * its end and keeps the yielded progress values apart from the returned order. Costs and shuffling
 * come from a seeded generator, so a failure can be repeated.
 */
import { expect, it } from 'vitest'
import { solveRoute } from './routeSolver'

/** The same numbers in every run. */
function numbers(seed: number): () => number {
  // The seed must not be 0, which would give 0 forever. The products stay below 2 ** 53, so the
  // remainder is exact.
  let state = seed
  return () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647
}

function solve(costs: number[][], start: number, end: number): { order: number[]; steps: number[] } {
  const solver = solveRoute(costs, start, end)
  const steps: number[] = []
  // The order is the generator's return value, which a for...of loop would discard.
  for (;;) {
    const { done, value } = solver.next()
    if (done) return { order: value, steps }
    steps.push(value)
  }
}

const orders = (stops: number[]): number[][] =>
  stops.length ? stops.flatMap((stop) => orders(stops.filter((other) => other !== stop)).map((rest) => [stop, ...rest])) : [[]]
const take = (path: number[], costs: number[][]): number => path.slice(1).reduce((sum, stop, index) => sum + costs[path[index]][stop], 0)

it.each([['there and back', 0, 0], ['from start to end', 0, 6], ['from and to stops in the middle', 3, 2]])(
  'finds the shortest order %s, also where the way back takes longer', (_, start, end) => {
    const random = numbers(7)
    for (let round = 0; round < 20; round++) {
      // Each direction gets its own cost from 1 to 100, so there and back usually differ.
      const costs = Array.from({ length: 7 }, () => Array.from({ length: 7 }, () => 1 + Math.floor(random() * 100)))
      const { order } = solve(costs, start, end)
      const between = [0, 1, 2, 3, 4, 5, 6].filter((stop) => stop !== start && stop !== end)
      const shortest = Math.min(...orders(between).map((path) => take([start, ...path, end], costs)))
      expect(order.toSorted()).toEqual([0, 1, 2, 3, 4, 5, 6])
      // A round trip's order leaves out the return to the start, so that stop is appended before
      // measuring.
      expect([order[0], take(start === end ? [...order, end] : order, costs)]).toEqual([start, shortest])
    }
  })

it('goes round 30 stops on a circle within a second, and tells how far it is', () => {
  const random = numbers(3)
  // Sorting by random keys shuffles the stops; otherwise their index order would already be the
  // answer.
  const angles = Array.from({ length: 30 }, (_, index) => ({ angle: (index / 30) * 2 * Math.PI, key: random() }))
    .toSorted((a, b) => a.key - b.key).map(({ angle }) => angle)
  const costs = angles.map((from) => angles.map((to) => Math.hypot(Math.cos(from) - Math.cos(to), Math.sin(from) - Math.sin(to))))
  const begun = performance.now()
  const { order, steps } = solve(costs, 4, 4)
  expect(performance.now() - begun).toBeLessThan(1000)
  // The best tour follows the circle: 30 chords of 2 sin(π/30), about 6.27 in all.
  expect(take([...order, 4], costs)).toBeCloseTo(30 * 2 * Math.sin(Math.PI / 30))
  // Progress must never fall and must end at exactly 1.
  expect([steps, steps.at(-1)]).toEqual([steps.toSorted((a, b) => a - b), 1])
})

it.each([[1, 0, 0, [0]], [2, 0, 0, [0, 1]], [2, 1, 0, [1, 0]]])('%i stops need no search', (count, start, end, expected) => {
  const costs = Array.from({ length: count }, () => Array.from({ length: count }, () => 1))
  expect(solve(costs, start, end).order).toEqual(expected)
})
