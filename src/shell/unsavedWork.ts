import { iZOR } from '../database/iZOR'
import { ZORRovo, type Members } from '../framework/zorRovo'
import { dropPopUps, runAction, warn, type Card } from '../ui'
import { forgetPresses } from '../ui/action'
import { endKept } from './keptWork'
import { doRefresh, isNewPageDue, outdatePage } from './restart'

/**
 * Unsaved work is guarded once, by its screen. The menu asks all of it, refusals first; the way back asks only for the
 * screen that it leaves. Opening is leaving, too: what a guarded screen lends to open a record asks for the one in hand
 * before another takes its place, whatever card is on the screen.
 */

/** Work on a screen that its user must finish, store or give up before leaving it. */
interface GuardedWork {
  /** Where it is done: the way back asks only when it leaves one of these. */
  screens: (keyof Members)[]
  /** Why nobody may leave now, whatever they would answer. */
  refusal?: () => string | undefined
  /**
   * Goes on once everything is stored or given up: at once, or after the user's answer, or never. False, or a failure,
   * when it can't be stored as it is: then its first screen shows, where that is mended.
   */
  leave?: (next: () => void) => unknown
}

/**
 * Opens a record of a guarded kind over whatever is on the screen. Only `guardWork` makes one: it asks first for the
 * record in hand, whose place this one takes.
 */
export type Opener<Opening extends unknown[]> = ((...opening: Opening) => Promise<void>) & { readonly asksFirst: true }

/** What a screen lends that opens something, and forgets to ask. */
type Unasked<Screen> = {
  [Name in Exclude<keyof Screen, keyof Card>]:
    Screen[Name] extends { asksFirst: true } ? never
      : Screen[Name] extends (...opening: infer Opening) => Promise<void> ? (Opening extends [] ? never : Name)
        : never
}[Exclude<keyof Screen, keyof Card>]

type AllAsk<Screen> = [Unasked<Screen>] extends [never] ? unknown : { isNoOpener: Unasked<Screen> }

interface Exceptions<Opening extends unknown[]> {
  /** For whoever opens the record in hand: what shows it as it is. Nobody is asked. */
  comesBack?: (...opening: Opening) => false | (() => unknown)
  /** Tells why nothing opens: nobody gives up the record in hand for one that they don't get. */
  isRefused?: (...opening: Opening) => Promise<boolean>
}

type MakeOpener = <Opening extends unknown[]>(
  open: (...opening: Opening) => Promise<void>,
  exceptions?: Exceptions<Opening>,
) => Opener<Opening>

const works: GuardedWork[] = []

async function askToLeave({ leave, screens: [first] }: GuardedWork, next: () => void): Promise<void> {
  let isToMend = true
  try {
    isToMend = (await leave!(next)) === false
  } finally {
    if (isToMend) ZORRovo.Main?.goBackTo(ZORRovo[first] as Card)
  }
}

/** True once the record in hand is stored or given up. */
async function isLeft(work: GuardedWork): Promise<boolean> {
  // It has ended with its database.
  if (!works.includes(work)) return true
  const refusal = work.refusal?.()
  if (refusal) {
    void warn(refusal)
    return false
  }
  let goesOn = !work.leave
  if (work.leave) await askToLeave(work, () => { goesOn = true })
  return goesOn
}

/**
 * A screen adds its work once, when it is built. `openedBy` lends what opens it to other rooms: a way that doesn't ask
 * for the record in hand doesn't compile.
 */
export function guardWork<Name extends keyof Members>(
  work: GuardedWork & { openedBy: Name } & AllAsk<Members[Name]>,
): MakeOpener {
  works.push(work)
  return (open, { comesBack, isRefused } = {}) => Object.assign(async (
    ...opening: Parameters<typeof open>
  ): Promise<void> => {
    const showAgain = comesBack?.(...opening)
    if (showAgain) return void (await showAgain())
    if (!(await isRefused?.(...opening)) && (await isLeft(work))) return open(...opening)
    // Whoever stays goes no further, and may press again.
    forgetPresses()
    return new Promise(() => {})
  }, { asksFirst: true as const })
}

function leaveAll(left: GuardedWork[], goOn: () => void): void {
  if (isNewPageDue()) return doRefresh()
  /** Whoever has logged in as somebody else meanwhile isn't led there any more. */
  const next = (): void => { if (left.every((work) => works.includes(work))) goOn() }
  // First: nobody stores or gives up a document to learn then that the visit under it can't be left.
  const refusal = left.map((work) => work.refusal?.()).find(Boolean)
  if (refusal) return void warn(refusal)
  left.reduceRight((then, work) => (work.leave ? () => runAction(() => askToLeave(work, then)) : then), next)()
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
