import { session } from '../database/state'
import { HttpFailure, NoConnection } from '../framework/http'
import { isPartMissing } from '../framework/parts'
import { pause } from '../framework/pause'
import { listenFor } from '../framework/silence'
import { Lang } from '../lang/lang'
import { syncRun } from './syncRun'

/** What a run does about a line that drops, and an office that is silent: when it waits, asks again, or ends. */

/** Whatever else the run would ask for, it would ask in vain. */
export class ConnectionLost extends HttpFailure {}

const LONGEST_DROP = 60_000
const PAUSE = 2000
/** A line that only seems to be there would keep a request waiting for minutes. */
const PROBE = 10_000

/** Any answer will do, also one that says no, or that the browser shows to nobody. */
async function isLineThere(): Promise<boolean> {
  const silence = listenFor(PROBE)
  const signal = syncRun.endedBy(silence.signal)
  try {
    await fetch(session.webservice, {
      mode: 'no-cors', cache: 'no-store', credentials: 'omit', referrerPolicy: 'no-referrer', signal,
    })
    return true
  } catch {
    return false
  } finally {
    silence.end()
  }
}

/** Waits while there is no line. False if it was there all the time. */
async function untilLineIsBack(longest = LONGEST_DROP): Promise<boolean> {
  const { signal } = syncRun.end
  const begun = Date.now()
  let wasGone = false
  while (!(await isLineThere())) {
    if (signal.aborted) throw new NoConnection('No connection')
    if (Date.now() - begun >= longest) throw new ConnectionLost(Lang.trans('connection_lost'))
    wasGone = true
    syncRun.progress(Lang.trans('connection_awaited'))
    syncRun.heard()
    await pause(PAUSE, signal)
  }
  return wasGone
}

/**
 * Asks again once the line is back, which may be gone for a minute in all: people drive through tunnels. What breaks
 * off though the line is there gets one more try, and then fails alone: browsers hide the error pages of many servers.
 * Only for what is fetched, the app's own parts included. The office might have got a record although its answer is
 * missing.
 */
export async function acrossDrops<T>(fetchIt: (isLastTry: boolean) => Promise<T>): Promise<T> {
  let left = LONGEST_DROP
  for (let isLastTry = false; ;) {
    try {
      return await fetchIt(isLastTry)
    } catch (failure) {
      const isBrokenOff = failure instanceof NoConnection || isPartMissing(failure)
      if (syncRun.end.signal.aborted || !isBrokenOff) throw failure
      const lost = Date.now()
      if (await untilLineIsBack(left)) left -= Date.now() - lost
      else if (isLastTry) throw failure
      else isLastTry = true
    }
  }
}

/** Where the last record has lost the line, the next one would get lost as well. */
export async function awaitLine(): Promise<void> {
  if (syncRun.hasBrokenOff) await untilLineIsBack()
  syncRun.hasBrokenOff = false
}

/** Who has waited in vain so many times in a row would wait as long for all that is left. */
const MOST_UNANSWERED = 3

/** What came of a request, or of a job. An office that is silent too often ends the run. */
export function noteAnswer(failure?: unknown): unknown {
  if (failure instanceof ConnectionLost) return failure
  syncRun.hasBrokenOff = failure instanceof NoConnection
  const isSilent = failure instanceof HttpFailure && failure.timedOut
  syncRun.unanswered = isSilent ? syncRun.unanswered + 1 : 0
  return syncRun.unanswered < MOST_UNANSWERED ? failure : new ConnectionLost(Lang.trans('office_silent'))
}
