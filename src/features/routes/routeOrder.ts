import type { Member } from './routeData'

export const moved = <T>(items: T[], item: T, to: number): T[] =>
  items.filter((other) => other !== item).toSpliced(to, 0, item)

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
