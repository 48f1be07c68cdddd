import { NEVER } from '../database/lastSync'
import { iZOR } from '../database/iZOR'
import { isFetched, ofAmounts } from '../database/officeData'
import { bGetSetting, GetSetting, SaveSetting } from '../database/settings'
import { session } from '../database/state'
import { stayAwake } from '../device/wakeLock'
import { HttpFailure, NoConnection } from '../framework/http'
import { logError } from '../framework/nativeMessages'
import { keepAppOffline } from '../framework/offline'
import { loadPart } from '../framework/parts'
import { listenFor } from '../framework/silence'
import { fill } from '../framework/values'
import { Lang } from '../lang/lang'
import { Refusal, wordsFor } from '../ui'
import { acrossDrops, ConnectionLost, noteAnswer } from './acrossDrops'
import { LoginRefused, ReplyProblem } from './protocol'
import { REFRESHING, syncRun, type LogLine } from './syncRun'

/**
 * A run works off its queue, one job at a time: what it fetches, and what it sends. A job that fails is a red line of
 * the log, which says why, and the next one's turn. What ends a run before its time is its user, a login that the
 * office refuses, or the line (`acrossDrops.ts`).
 */

type Job = [key: string, param?: unknown]
/** `signal` calls off the requests of a job that took too long. */
type Work = (param: unknown, signal: AbortSignal) => Promise<void>

let gSyncStack: Job[] = []
let current: Promise<boolean> | undefined

/** Jobs that are no download, by their key. */
const otherJobs = new Map<string, { run: Work; minutes: number }>()

/** Rooms add the jobs that they know how to do, such as the uploads. */
export const addJob = (key: string, run: Work, minutes = 1): void => void otherJobs.set(key, { run, minutes })

export function QueueSync(key: string, param?: unknown, first = false): void {
  if (first) gSyncStack.unshift([key, param])
  else gSyncStack.push([key, param])
}

export const clearQueueSync = (): void => {
  gSyncStack = []
}

/**
 * Ends the run: a download at once, and a record on its way once the office has answered, which else might get it
 * twice. What is missing comes with the next run.
 */
export function stopSync(): void {
  clearQueueSync()
  syncRun.end.abort()
}

/**
 * Ends a job that neither succeeds nor fails once nothing more is heard of it. What it still brings comes too late to
 * move the queue.
 */
async function withinTime(minutes: number, work: (signal: AbortSignal) => Promise<void>): Promise<void> {
  const silence = listenFor(minutes * 60_000)
  const ended = new Promise<never>((_, reject) =>
    silence.signal.addEventListener('abort', () => reject(new HttpFailure('No reply in time', 0, true))))
  syncRun.heard = silence.heard
  try {
    await Promise.race([work(silence.signal), ended])
  } finally {
    silence.end()
    syncRun.heard = () => {}
  }
}

/** Why a job failed, as its red line says it. */
function reasonOf(failure: unknown): string {
  if (failure instanceof ConnectionLost) return failure.message
  if (failure instanceof NoConnection) return Lang.trans('no_answer')
  if (failure instanceof HttpFailure && failure.timedOut) return Lang.trans('Timed_out')
  if (failure instanceof HttpFailure) return `${Lang.trans('Error')} (${failure.status})`
  if (failure instanceof ReplyProblem || failure instanceof Refusal) return failure.message
  logError(failure)
  return wordsFor(failure)
}

/**
 * The setting that says that rows have come and what follows from them is still to be derived. A
 * closed page ends a run anywhere.
 */
const UNFINISHED = 'isSyncUnfinished'

export const isUnfinished = (): boolean => bGetSetting(UNFINISHED)

/** Most of the synchronisation's code, which loads with the first run. */
const loadJobs = () => acrossDrops(() => loadPart(() => import('./allJobs')))

/** The same key can fetch an area or, with a record's id, send that record. */
async function doJob([key, param]: Job): Promise<void> {
  const { downloads, runDownload } = await loadJobs()
  const download = Object.hasOwn(downloads, key) ? downloads[key] : undefined
  if (download && (param === undefined || download.byAccount)) {
    if (!isUnfinished()) await SaveSetting(UNFINISHED, true)
    if (param === undefined) syncRun.fetchedAreas = true
    // Its requests have a time-out each: there may be many pages.
    return runDownload(key, param as string | number | undefined)
  }
  const job = otherJobs.get(key)
  if (!job) throw new ReplyProblem(fill(Lang.trans('Nobody knows the job {}'), key))
  return withinTime(job.minutes, (signal) => job.run(param, signal))
}

let refused = false

/**
 * Whether the last run ended because the office refused the login. Asked once: then the user logs in, and all goes on.
 */
export function takeLoginRefusal(): boolean {
  const was = refused
  refused = false
  return was
}

/** Whatever fails is a red line, and the next job's turn; without a login or a connection there is none. */
async function runJob(job: Job): Promise<void> {
  try {
    await doJob(job)
    noteAnswer()
  } catch (caught) {
    // By now, what waits is the next run's.
    if (syncRun.end.signal.aborted) return
    const failure = noteAnswer(caught)
    if (failure instanceof LoginRefused) refused = true
    if (failure instanceof ConnectionLost) syncRun.whyEnded = failure.message
    if (failure instanceof LoginRefused || failure instanceof ConnectionLost) clearQueueSync()
    syncRun.fail(
      `${Lang.label('Status')} ${reasonOf(failure)}`, (failure instanceof HttpFailure && !failure.status) || undefined,
    )
  }
}

/** A new database is no place for documents before all has come that their amounts are made of. */
async function isStillNew(): Promise<boolean> {
  if (!syncRun.importError || session.syncFlag !== -1) return false
  const { downloads } = await loadJobs()
  const isMissing = (key: string): boolean =>
    !syncRun.complete.has(key) && GetSetting(downloads[key].lastSync ?? '') === NEVER
  return ofAmounts.some((key) => isFetched(key) && isMissing(key))
}

/** Whatever else may have failed comes with the next run, and so does the rest of a refresh. */
async function SyncCompleted(): Promise<void> {
  try {
    await (await loadJobs()).deriveColumns()
    if (isUnfinished()) await SaveSetting(UNFINISHED, false)
    if (syncRun.isDBRefresh && syncRun.fetchedAreas && !syncRun.importError) await SaveSetting(REFRESHING, false)
    if (await isStillNew()) return
    await SaveSetting('syncFlag', 1)
    session.syncFlag = 1
  } catch (failure) {
    syncRun.fail(reasonOf(failure))
  }
}

async function run(writeLine?: (line: LogLine) => void): Promise<boolean> {
  const isRest = isUnfinished()
  Object.assign(syncRun, {
    writeLine, importError: false, updatedItems: isRest, changedCustomers: isRest,
    isDBRefresh: bGetSetting(REFRESHING), fetchedAreas: false, complete: new Set(),
    end: new AbortController(), unanswered: 0, hasBrokenOff: false, unheard: new Set(), whyEnded: '',
  })
  if (isRest) iZOR.UpdatedCatalog(true)
  refused = false
  const { signal } = syncRun.end
  const letSleep = await stayAwake()
  try {
    do {
      while (gSyncStack.length && !signal.aborted) await runJob(gSyncStack.shift()!)
      if (signal.aborted) syncRun.fail(Lang.trans('sync_stopped'))
      await SyncCompleted()
    } while (gSyncStack.length && !signal.aborted)
    return !syncRun.importError
  } finally {
    current = undefined
    syncRun.isDBRefresh = false
    syncRun.writeLine = undefined
    letSleep()
    keepAppOffline()
  }
}

/**
 * Works off the queue, one job at a time. True when every step succeeded. Started during a run, it joins that run and
 * its log; during the last moments of one that was stopped, it waits for them and begins anew.
 */
export function StartSync(writeLine?: (line: LogLine) => void): Promise<boolean> {
  if (current && syncRun.end.signal.aborted) {
    const begin = (): Promise<boolean> => StartSync(writeLine)
    return current.then(begin, begin)
  }
  if (current && writeLine) {
    const { writeLine: writeToOthers } = syncRun
    syncRun.writeLine = (line) => {
      writeToOthers?.(line)
      writeLine(line)
    }
  }
  return (current ??= run(writeLine))
}

export const isSyncing = (): boolean => current !== undefined

export const LogSync = (text: string, isError = false): void => (isError ? syncRun.fail(text) : syncRun.log(text))
