/** Anything smaller is the arithmetic's own noise. */
const GAIN = 1e-6

/** The way from the first stop, always on to the nearest one left. */
function nearestFirst(costs: number[][], begin: number[], left: number[]): number[] {
  const path = [...begin]
  const open = new Set(left)
  while (open.size) {
    const from = costs[path[path.length - 1]]
    const next = [...open].reduce((best, stop) => (from[stop] < from[best] ? stop : best))
    open.delete(next)
    path.push(next)
  }
  return path
}

interface Move {
  gain: number
  /** The stretch that moves, first and last place included. */
  from: number
  to: number
  /** The place after which it goes; in place when it only turns round. */
  after: number
  turned: boolean
}

/** The move of a stretch, turned round or not, that saves most. The first and the last stop stay. */
function bestMove(path: number[], costs: number[][]): Move | undefined {
  // Sums along the path in both directions: one-way streets make them differ.
  const there = [0]
  const back = [0]
  for (let i = 1; i < path.length; i++) {
    there.push(there[i - 1] + costs[path[i - 1]][path[i]])
    back.push(back[i - 1] + costs[path[i]][path[i - 1]])
  }
  let best: Move | undefined
  const offer = (move: Move): void => { if (move.gain > (best?.gain ?? GAIN)) best = move }

  for (let from = 1; from < path.length - 1; from++) {
    for (let to = from; to < path.length - 1; to++) {
      const [before, first, last, next] = [path[from - 1], path[from], path[to], path[to + 1]]
      const [ahead, turned] = [there[to] - there[from], back[to] - back[from]]
      const now = costs[before][first] + ahead + costs[last][next]
      offer({ gain: now - costs[before][last] - turned - costs[first][next], from, to, after: from - 1, turned: true })
      const closed = now - costs[before][next]
      for (let after = 0; after < path.length - 1; after++) {
        if (after >= from - 1 && after <= to) continue
        const [a, b] = [path[after], path[after + 1]]
        const opened = closed + costs[a][b]
        offer({ gain: opened - costs[a][first] - ahead - costs[last][b], from, to, after, turned: false })
        offer({ gain: opened - costs[a][last] - turned - costs[first][b], from, to, after, turned: true })
      }
    }
  }
  return best
}

function apply(path: number[], { from, to, after, turned }: Move): number[] {
  const stretch = path.slice(from, to + 1)
  if (turned) stretch.reverse()
  const rest = path.toSpliced(from, stretch.length)
  return rest.toSpliced(after < from ? after + 1 : after + 1 - stretch.length, 0, ...stretch)
}

const lengthOf = (path: number[], costs: number[][]): number =>
  path.slice(1).reduce((sum, stop, index) => sum + costs[path[index]][stop], 0)

/**
 * A good order to visit all stops. `costs[from][to]` is what the way between two of them takes. The trip
 * leads from `start` to `end`, or back to its start when both are the same. Every value that it yields is
 * the part of the work done so far.
 */
export function* solveRoute(costs: number[][], start: number, end: number): Generator<number, number[]> {
  const between = costs.map((_, stop) => stop).filter((stop) => stop !== start && stop !== end)
  let best = [start, ...between, end]
  // Each stop once as the first one: a single greedy way is often caught in a poor order.
  for (const [index, second] of between.entries()) {
    let path = [...nearestFirst(costs, [start, second], between.filter((stop) => stop !== second)), end]
    for (let move = bestMove(path, costs); move; move = bestMove(path, costs)) path = apply(path, move)
    if (lengthOf(path, costs) < lengthOf(best, costs)) best = path
    yield (index + 1) / between.length
  }
  return start === end ? best.slice(0, -1) : best
}
