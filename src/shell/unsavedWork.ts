import { iZOR } from '../database/iZOR'
import { ZORRovo, type Members } from '../framework/zorRovo'
import { dropPopUps, runAction, warn, type Card } from '../ui'
import { endKept } from './keptWork'
import { doRefresh, isNewPageDue, outdatePage } from './restart'

/** Work on a screen that its user must finish, store or give up before leaving it. */
interface GuardedWork {
  /** Where it is done: the way back asks only when it leaves one of these. */
  screens: (keyof Members)[]
  /** Why nobody may leave now, whatever they would answer. */
  refusal?: () => string | undefined
  /** Goes on once everything is stored or given up: at once, or after the user's answer, or never. */
  leave?: (next: () => void) => unknown
}

const works: GuardedWork[] = []

/** A screen adds its work once, when it is built. */
export const guardWork = (work: GuardedWork): unknown => works.push(work)

function leaveAll(left: GuardedWork[], goOn: () => void): void {
  if (isNewPageDue()) return doRefresh()
  /** Whoever has logged in as somebody else meanwhile isn't led there any more. */
  const next = (): void => { if (left.every((work) => works.includes(work))) goOn() }
  // First: nobody stores or gives up a document to learn then that the visit under it can't be left.
  const refusal = left.map((work) => work.refusal?.()).find(Boolean)
  if (refusal) return void warn(refusal)
  left.reduceRight((then, { leave }) => (leave ? () => runAction(() => leave(then)) : then), next)()
}

/** For whoever goes somewhere else altogether: a document may stand open over a visit. */
export const leaveWork = (next: () => void): void => leaveAll(works, next)

/** For a step back from one screen. */
export const leaveScreen = (card: Card | undefined, next: () => void): void =>
  leaveAll(works.filter(({ screens }) => screens.some((name) => card && ZORRovo[name] === card)), next)

/**
 * All work ends at once with the database that it belongs to, which `empty` empties together with the settings that it
 * is given: nobody is asked, and nothing of it shows. What else this page remembers goes with the page, as soon as a
 * synchronisation has brought new data. Before the first one there is nothing to end, and the set-up keeps its place.
 */
export async function endWork(empty: (settings: Record<string, string>) => Promise<unknown>): Promise<void> {
  const isAtWork = !iZOR.NewDB()
  await endKept(empty)
  if (!isAtWork) return
  outdatePage()
  works.length = 0
  ZORRovo.Main?.clear()
  dropPopUps()
}
