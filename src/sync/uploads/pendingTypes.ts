import type { Pending } from '../../database/models'

/**
 * A record that waits for the next synchronisation, as the Sync screen lists it; of the kinds that
 * aren't listed, `TypeId` is 0.
 */
export interface PendingRecord extends Pending {
  /** The job that sends it: `QueueSync(key, Id)`. */
  key: string
}

export interface PendingLists {
  /** Every waiting record by its job's key, in the order in which they go up. */
  kinds: Record<string, PendingRecord[]>
  /** What the Pending tab lists and the badge counts: documents, activity results, files, payments and tasks. */
  listed: PendingRecord[]
  /** Why some kinds couldn't be read. The other kinds are there and go up all the same. */
  problems: string[]
}
