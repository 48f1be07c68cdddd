import { session } from '../database/state'
import { HttpFailure, NoConnection } from '../framework/http'
import { pause } from '../framework/pause'
import { listenFor } from '../framework/silence'
import { Lang } from '../lang/lang'
import { syncRun } from './syncRun'

/** Whatever else the run would ask for, it would ask in vain. */
export class ConnectionLost extends HttpFailure {}

const LONGEST_DROP = 60_000
const PAUSE = 2000
const PROBE = 10_000

/** Whether there is a line. Any answer will do, also one that says no. */
async function probe(): Promise<void> {
  const silence = listenFor(PROBE)
  const signal = syncRun.endedBy(silence.signal)
  try {
    await fetch(session.webservice, {
      mode: 'no-cors', cache: 'no-store', credentials: 'omit', referrerPolicy: 'no-referrer', signal,
    })
  } catch {
    throw new NoConnection('No connection')
  } finally {
    silence.end()
  }
}

/**
 * Asks again for a minute when the line is lost: people drive through tunnels. Only for what is fetched. The office
 * might have got a record although its answer is missing.
 */
export async function acrossDrops<T>(fetchIt: () => Promise<T>, lostAt = 0): Promise<T> {
  const { signal } = syncRun.end
  for (let lost = lostAt; ;) {
    try {
      // A line that only seems to be there would keep the request itself waiting for minutes.
      if (lost) await probe()
      return await fetchIt()
    } catch (failure) {
      if (signal.aborted || !(failure instanceof NoConnection)) throw failure
      lost ||= Date.now()
      if (Date.now() - lost >= LONGEST_DROP) throw new ConnectionLost(Lang.trans('connection_lost'))
      syncRun.progress(Lang.trans('connection_awaited'))
      syncRun.heard()
      await pause(PAUSE, signal)
    }
  }
}

/** Where the last record has lost the line, the next one would get lost as well. */
export async function awaitLine(): Promise<void> {
  if (syncRun.isLineLost) await acrossDrops(async () => {}, Date.now())
  syncRun.isLineLost = false
}

/** Who has waited in vain so many times in a row would wait as long for all that is left. */
const MOST_UNANSWERED = 3

/** What came of a request, or of a job. An office that is silent too often ends the run. */
export function noteAnswer(failure?: unknown): unknown {
  if (failure instanceof ConnectionLost) return failure
  syncRun.isLineLost = failure instanceof NoConnection
  const isUnanswered = failure instanceof HttpFailure && (failure.timedOut || syncRun.isLineLost)
  syncRun.unanswered = isUnanswered ? syncRun.unanswered + 1 : 0
  if (syncRun.unanswered < MOST_UNANSWERED) return failure
  return new ConnectionLost(Lang.trans(syncRun.isLineLost ? 'connection_lost' : 'office_silent'))
}
