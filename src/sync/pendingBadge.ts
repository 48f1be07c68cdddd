import { slots } from '../database/state'
import { database } from '../framework/dataAccess'
import { search_delay } from '../ui'
import { isSyncing } from './syncQueue'
import { NewDB } from './syncSetup'
import { countPending } from './uploads'

const QUIET = 400

/** The menu always says how much waits for its upload: it is counted anew whenever the database has changed. */
export function keepPendingBadge(): void {
  const count = async (): Promise<void> => {
    if (!isSyncing()) slots.setIconBadge('Synchronize', NewDB() ? 0 : await countPending())
  }
  database.onChanged = () => search_delay(count, () => void count().catch(() => {}), QUIET)
}
