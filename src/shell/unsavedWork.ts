import { ZORRovo, type Members } from '../framework/zorRovo'
import { runAction, warn, type Card } from '../ui'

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

function leaveAll(left: GuardedWork[], next: () => void): void {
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
