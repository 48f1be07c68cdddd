import { GetSetting, rememberSetting, settingNames } from '../database/settings'
import { handleRequest } from '../framework/commands'
import { logError } from '../framework/nativeMessages'
import { reportProblem } from '../framework/problems'
import { sql, type Sql } from '../framework/sql'
import { createTurns, type Turns } from '../framework/turns'
import { load, type Members } from '../framework/zorRovo'

/**
 * A phone closes pages without asking. What only a screen knows is kept in a setting until it is stored or given up: a
 * copy follows a second behind, and counts as unsent.
 *
 * The next start loads its owner from `ZORRovo` and calls its `resume`, which opens the screen and calls the keeper's
 * `reopen`. After a week without a login, that login does so, or the way back to an open visit.
 */

/** A member of `ZORRovo` that can show again what was kept of it. */
type Owner = { [N in keyof Members]: Members[N] extends { resume(): Promise<unknown> } ? N : never }[keyof Members]

interface KeptWork<Copy> {
  owner: Owner
  isUnsaved: () => boolean
  /** All that the database doesn't know. It is written down: no password, and no card number as it was typed. */
  onScreen: () => Copy
  /** Puts it back on the screen, as unsaved as it was. The start of the app waits for it, so it waits for no user. */
  show: (copy: Copy) => unknown
  /** Other with each change; spares work that is long from being compared every second. */
  revision?: () => unknown
  /** Stores at once what else follows a moment behind: the page may be about to go. */
  storeRest?: () => void
  /** Those in which the work is stored, if it has its own. */
  turns?: Turns
  /** What the office holds for it goes back, before the login and the data of its user go. */
  release?: () => Promise<unknown>
}

interface Keeper extends Turns {
  /** A page that goes now takes nothing along. */
  isKept: () => boolean
  keep: () => Promise<void>
  /** Shows what an earlier page left, as its user left it. */
  reopen: () => Promise<void>
}

const PREFIX = 'unsaved.'
export const keptSetting = (owner: Owner): string => PREFIX + owner

/** Belongs to the transaction that stores or deletes the work, or a page that closes right then would bring it back. */
export const forgetKept = (owner: Owner): Sql => sql`DELETE FROM cConfig WHERE name = ${keptSetting(owner)}`

/** The settings that hold something, the last one written at the end. */
export const keptSettings = (): string[] => settingNames().filter((name) => name.startsWith(PREFIX) && GetSetting(name))

interface ListedKeeper extends Keeper, Pick<KeptWork<unknown>, 'owner' | 'release' | 'storeRest'> {
  /** The copy in the setting is this page's: written by it, or shown again. */
  isCopyLeft: () => boolean
  /** What is on the screen belongs to a database that is gone, or doesn't after all. */
  orphan: (isGone: boolean) => void
}

const keepers: ListedKeeper[] = []

/** Keeps a copy, a second behind. What stores the work runs in its turn, `inTurn`: no copy is then written after it. */
export function keepWork<Copy>(work: KeptWork<Copy>): Keeper {
  const { owner, isUnsaved, onScreen, show, revision = () => JSON.stringify(onScreen()), turns = createTurns() } = work
  const setting = keptSetting(owner)
  /** The copy that this page has written or shown again, and how far it has come. */
  let copy = { text: '', revision: undefined as unknown }
  let isOrphan = false

  const isKept = (): boolean => !isUnsaved() || isOrphan || (copy.text !== '' && copy.revision === revision())
  /** What an earlier page left isn't: it stays until it has been shown again. */
  const isCopyLeft = (): boolean => copy.text !== '' && GetSetting(setting) === copy.text

  /** Cheap while nothing changes, so that it can be asked every second. */
  async function keep(): Promise<void> {
    isOrphan &&= isUnsaved()
    if (isOrphan) return
    // Work that is being stored has no number yet: kept now, it would come back as another one.
    if (turns.untilAtRest() || (isUnsaved() ? isKept() : !isCopyLeft())) return
    await turns.inTurn(async () => {
      const current = revision()
      const text = isUnsaved() ? JSON.stringify(onScreen()) : ''
      // Nobody is told of a failure: the work is still on the screen, and the next second tries again.
      await handleRequest('saveSetting', [text, setting])
      rememberSetting(setting, text)
      copy = { text, revision: current }
    })
  }

  const reopen = (): Promise<void> => turns.inTurn(async () => {
    const text = GetSetting(setting)
    await show(JSON.parse(text) as Copy)
    copy = { text, revision: revision() }
  })

  const keeper = { isKept, keep, reopen, ...turns }
  const orphan = (isGone: boolean): void => { isOrphan = isGone && isUnsaved() }
  keepers.push({ ...keeper, owner, release: work.release, storeRest: work.storeRest, isCopyLeft, orphan })
  return keeper
}

/**
 * All of it goes with its database, which `empty` empties, together with the settings that it is given. No copy is
 * written from then on, however long the work stays on its screen.
 */
export async function endKept(empty: (settings: Record<string, string>) => Promise<unknown>): Promise<void> {
  await Promise.all(keepers.map(({ release }) => release?.()))
  for (const { orphan } of keepers) orphan(true)
  try {
    const settings = [...keptSettings(), ...keepers.map(({ owner }) => keptSetting(owner))]
    await empty(Object.fromEntries(settings.map((name) => [name, ''])))
  } catch (failure) {
    for (const { orphan } of keepers) orphan(false)
    throw failure
  }
}

const A_SECOND = 1000

/** A page may go at any moment, whatever is on it. */
export function keepThroughClosing(): void {
  const keep = (): void => { for (const keeper of keepers) void keeper.keep().catch(logError) }
  const keepAll = (): void => {
    for (const { storeRest } of keepers) storeRest?.()
    keep()
  }
  setInterval(keep, A_SECOND)
  addEventListener('visibilitychange', keepAll)
  // The browser asks, in its own words, while something would be lost. In Safari a page on its way out can hand nothing
  // on to the database after this moment.
  const ask = (event: Event): void => {
    keepAll()
    if (keepers.some(({ isKept }) => !isKept())) event.preventDefault()
  }
  addEventListener('beforeunload', ask)
  // Shown again, a page that was left loads anew: that is no question.
  addEventListener('pagehide', () => removeEventListener('beforeunload', ask))
}

/** What can't be shown waits for the next start: nobody is led away from something else by another try. */
const tried = new Set<Owner>()

/** Whose work an earlier page has left, and this one hasn't shown yet. */
const ownersLeft = (): Owner[] =>
  keptSettings().map((name) => name.slice(PREFIX.length) as Owner)
    .filter((owner) => !tried.has(owner) && !keepers.some((keeper) => keeper.owner === owner && keeper.isCopyLeft()))

export const isWorkLeft = (): boolean => ownersLeft().length > 0

/** Shows what wasn't saved when the last page went away, the last touched on top. */
export async function reopenKept(): Promise<void> {
  for (const owner of ownersLeft()) {
    tried.add(owner)
    await load(owner).then((screen) => screen.resume()).catch(reportProblem)
  }
}
