/** What was recorded in the field, and how it reaches the office. */
import './jobs'
import './stockMessage'
import './userConfigData'

export { countPending, getPending, leftOpen, queueUploads, type Choice } from './pending'
export type { PendingLists, PendingRecord } from './pendingTypes'
