import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { session } from '../../database/state'
import { logError } from '../../framework/nativeMessages'
import { createTurns } from '../../framework/turns'
import { keptSetting } from '../../shell/keptWork'
import { loadedByOthers, takeCountsBack, type SentLine } from './invoiceLines'
import { documentKind, invoiceStatus, setStatus, type DocumentKind } from './office'

/**
 * Whoever picks or loads documents locks them in the office. An answer may get lost, and a page may close: so a lock is
 * noted before it is asked for, and given back until the office has answered, unless somebody works on the document.
 */

export interface LockedDocument {
  id: number
  /** The status that it gets back. */
  before: number
}

interface Lock extends LockedDocument {
  kind: DocumentKind
  userId: string
  /** Others give the same numbers to users and documents of their own. */
  company: string
  /**
   * The office may have taken it as done, with some of its counts: it goes back only once it is locked anew, and they
   * are taken back.
   */
  sent?: SentLine[]
}

const SETTING = 'warehouseLocks'
const AGAIN_AFTER = 30_000
/** How long whoever takes over a device needs at most until they are logged in. */
const TAKING_OVER = 5000
const lockedStatus = { [documentKind.order]: 3, [documentKind.invoice]: invoiceStatus.loading }
const owners = { [documentKind.order]: 'PickingList', [documentKind.invoice]: 'LoadTruckSummary' } as const

const { inTurn } = createTurns()
/** Which documents the work on this page needs. */
const inUse: Record<DocumentKind, number[]> = { [documentKind.order]: [], [documentKind.invoice]: [] }

export const idsOf = (documents: LockedDocument[]): number[] => documents.map(({ id }) => id)
const noted = (): Lock[] => JSON.parse(GetSetting(SETTING) || '[]') as Lock[]
const isSame = (kind: DocumentKind, ids: number[]) =>
  (lock: Lock): boolean => lock.kind === kind && ids.includes(lock.id)
const note = (locks: Lock[]): Promise<unknown> => SaveSetting(SETTING, JSON.stringify(locks))
const forget = (kind: DocumentKind, ids: number[]): Promise<unknown> =>
  note(noted().filter((lock) => !isSame(kind, ids)(lock)))

/** An earlier page may have left its work to be shown again. */
function isNeeded({ kind, id }: Lock): boolean {
  const kept = GetSetting(keptSetting(owners[kind]))
  return inUse[kind].includes(id) ||
    (!!kept && (JSON.parse(kept) as { documents: LockedDocument[] }).documents.some((one) => one.id === id))
}

const holder = (): Pick<Lock, 'userId' | 'company'> =>
  ({ userId: GetSetting('userId'), company: GetSetting('cAccountId') })

/** The office takes a status for many documents at once, from one user. */
function alike([first, ...others]: Lock[]): Lock[][] {
  if (!first) return []
  const isAlike = ({ kind, before, userId, sent }: Lock): boolean =>
    kind === first.kind && before === first.before && userId === first.userId && !sent === !first.sent
  return [[first, ...others.filter(isAlike)], ...alike(others.filter((lock) => !isAlike(lock)))]
}

async function findGone(kind: DocumentKind, documents: LockedDocument[], userId: string): Promise<number[]> {
  const refused = await setStatus(kind, idsOf(documents), lockedStatus[kind], userId)
  return refused.length ? setStatus(kind, refused, documents[0].before, userId) : []
}

/** Leaves a colleague's counts alone, and answers with the others: they are locked again, with their first counts. */
async function takeSentBack(locks: Lock[]): Promise<number[]> {
  const [{ kind, userId }] = locks
  const linesOf = (some: Lock[]): SentLine[] => some.flatMap(({ sent = [] }) => sent)
  const theirs = await loadedByOthers(linesOf(locks))
  await forget(kind, theirs)
  const open = locks.filter(({ id }) => !theirs.includes(id))
  if (!open.length) return []
  const gone = await findGone(kind, open, userId)
  const ours = open.filter(({ id }) => !gone.includes(id))
  await takeCountsBack(linesOf(ours), userId)
  await note(noted().map((lock) => (isSame(kind, idsOf(ours))(lock) ? { ...lock, sent: undefined } : lock)))
  return idsOf(open)
}

/**
 * Answers with those that have gone on, or are somebody else's: there is nothing to give back. What the device's last
 * user had locked goes back in their name. Where the office wants to hear that from them, it waits for their return.
 */
async function giveBack(isToStay = isNeeded): Promise<number[]> {
  const refused: number[] = []
  const { userId, company } = holder()
  const left = noted().filter((lock) => lock.company === company && !isToStay(lock))
  // Counts may take long, or be refused: whoever waits for the others doesn't wait for them.
  for (const locks of alike([...left.filter(({ sent }) => !sent), ...left.filter(({ sent }) => sent)])) {
    const [{ kind, before, userId: owner, sent }] = locks
    const ids = sent ? await takeSentBack(locks) : idsOf(locks)
    if (!ids.length) continue
    const named = await setStatus(kind, ids, before, owner)
    if (owner === userId) refused.push(...named)
    await forget(kind, owner === userId ? ids : ids.filter((id) => !named.includes(id)))
  }
  return refused
}

let clock: ReturnType<typeof setTimeout> | undefined
const releaseAfter = (time: number): void => {
  clearTimeout(clock)
  clock = setTimeout(() => void releaseUnused(), time)
}

/** Gives back what nobody works on any more. Without an answer it says nothing, and tries again by itself. */
export async function releaseUnused(): Promise<number[] | undefined> {
  clearTimeout(clock)
  if (!noted().length) return []
  try {
    if (!iZOR.LoggedIn()) throw new Error('Nobody is logged in')
    return await inTurn(() => giveBack())
  } catch {
    releaseAfter(AGAIN_AFTER)
    return undefined
  }
}

/** Before the user's data and login go. What the office hasn't taken back goes with the next user's login. */
export async function giveAllBack(): Promise<void> {
  for (const kind of Object.values(documentKind)) inUse[kind] = []
  if (session.loginData) await inTurn(() => giveBack(() => false)).catch(logError)
  if (noted().length) releaseAfter(TAKING_OVER)
}

/** Locks all of them or none. The answer names those that can't be had. */
export async function lock(kind: DocumentKind, documents: LockedDocument[]): Promise<number[]> {
  const ids = idsOf(documents)
  try {
    const refused = await inTurn(async () => {
      const others = noted().filter((one) => !isSame(kind, ids)(one))
      await note([...others, ...documents.map((document) => ({ ...document, kind, ...holder() }))])
      inUse[kind] = ids
      const named = await setStatus(kind, ids, lockedStatus[kind])
      await forget(kind, named)
      return named
    })
    if (refused.length) unlock(kind)
    return refused
  } catch (failure) {
    unlock(kind)
    throw failure
  }
}

/**
 * Several devices may share a login, and one of them has left what another one works on. Answers with those that can't
 * be had again.
 */
export const lockAgain = (kind: DocumentKind, ids: number[]): Promise<number[]> =>
  setStatus(kind, ids, lockedStatus[kind])

/** Those that the office has moved on: it neither locks them again nor takes them back. The others stay locked. */
export const goneOn = (kind: DocumentKind, documents: LockedDocument[]): Promise<number[]> =>
  inTurn(() => findGone(kind, documents, GetSetting('userId')))

/** The work on them has ended without a result. */
export function unlock(kind: DocumentKind): Promise<number[] | undefined> {
  inUse[kind] = []
  return releaseUnused()
}

/** Work that is shown again goes on with them. */
export const goOnWith = (kind: DocumentKind, ids: number[]): void => { inUse[kind] = ids }

/** Before the office is asked to take invoices as loaded, and before it gets their counts. */
export const noteSent = (lines: SentLine[]): Promise<unknown> => inTurn(() => note(noted().map((lock) => {
  const sent = lines.filter(({ documentId }) => isSame(documentKind.invoice, [documentId])(lock))
  return sent.length ? { ...lock, sent } : lock
})))

/** What was noted so goes back while its loader waits, who keeps the locks. */
export const unload = (): Promise<void> => inTurn(async () => {
  const { invoice } = documentKind
  const sent = noted().filter((lock) => lock.sent && isSame(invoice, inUse[invoice])(lock))
  for (const locks of alike(sent)) await takeSentBack(locks)
})

/** The office has moved them on: they are nobody's any more. */
export const settled = (kind: DocumentKind, ids: number[]): Promise<unknown> => inTurn(() => forget(kind, ids))
