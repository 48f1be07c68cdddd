import { slots } from '../database/state'
import { database } from '../framework/dataAccess'
import { loadPart } from '../framework/parts'
import { search_delay } from '../ui'
import { NewDB } from './syncSetup'

const QUIET = 400

/** The menu always says how much waits for its upload: it is counted anew whenever the database has changed. */
export function keepPendingBadge(): void {
  const count = async (): Promise<void> =>
    slots.setIconBadge('Synchronize', NewDB() ? 0 : await (await loadPart(() => import('./uploads'))).countPending())
  database.onChanged = () => search_delay(count, () => void count().catch(() => {}), QUIET)
}
