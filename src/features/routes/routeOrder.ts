import type { Member } from './routeData'

export function moved<T>(items: T[], from: number, to: number): T[] {
  const rest = items.toSpliced(from, 1)
  return rest.toSpliced(to, 0, items[from])
}

/**
 * Who gets a new position when the listed customers stand in a new order. Customers whom the list hides, such as
 * inactive ones, keep their place between the others.
 */
export function newPositions(members: Member[], listed: number[]): Member[] {
  const present = new Set(members.map(({ cAccountId }) => cAccountId))
  const inOrder = listed.filter((id) => present.has(id))
  const shown = new Set(inOrder)
  const next = inOrder.values()
  const ids = members.map(({ cAccountId }) => (shown.has(cAccountId) ? next.next().value! : cAccountId))
  const before = new Map(members.map(({ cAccountId, sortId }) => [cAccountId, sortId]))
  return ids.map((cAccountId, index) => ({
    cAccountId, sortId: index + 1,
  })).filter(({ cAccountId, sortId }) => before.get(cAccountId) !== sortId)
}
