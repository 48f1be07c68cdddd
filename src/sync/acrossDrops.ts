import { HttpFailure, NoConnection } from '../framework/http'
import { pause } from '../framework/pause'
import { Lang } from '../lang/lang'
import { syncRun } from './syncRun'

/** The line did not come back in time: whatever else the run would ask for, it would ask in vain. */
export class ConnectionLost extends HttpFailure {}

const LONGEST_DROP = 60_000
const PAUSE = 2000

/**
 * Asks again for a minute when the line is lost: people drive through tunnels. Only for what is fetched. The office
 * might have got a record although its answer is missing.
 */
export async function acrossDrops<T>(fetchIt: () => Promise<T>): Promise<T> {
  const { signal } = syncRun.end
  for (let lostAt = 0; ;) {
    try {
      return await fetchIt()
    } catch (failure) {
      // After a drop, silence is that of the line.
      const isStillLost = lostAt > 0 && failure instanceof HttpFailure && failure.timedOut
      if (signal.aborted || !(failure instanceof NoConnection || isStillLost)) throw failure
      lostAt ||= Date.now()
      if (Date.now() - lostAt >= LONGEST_DROP) throw new ConnectionLost(Lang.trans('connection_lost'))
      syncRun.progress(Lang.trans('connection_awaited'))
      syncRun.heard()
      await pause(PAUSE, signal)
    }
  }
}
