import { NEVER } from '../../database/lastSync'
import { bGetSetting, SaveSetting } from '../../database/settings'
import { unanswered } from '../../database/stockLedger'
import { database } from '../../framework/dataAccess'
import { sql } from '../../framework/sql'
import { queueRecords } from '../../sync/queueRecords'
import { saveSettings } from '../../sync/saveSettings'
import { QueueSync, StartSync } from '../../sync/syncQueue'
import { REFRESHING, type LogLine } from '../../sync/syncRun'

/**
 * Replaces the ledger by the office's. The old one stays until the new one is there; when the run breaks off, the next
 * synchronisation goes on with it.
 */
export async function replaceLedger(writeLine: (line: LogLine) => void): Promise<boolean> {
  const wasRefreshing = bGetSetting(REFRESHING)
  await saveSettings({ lastInventoryItemSync: NEVER, [REFRESHING]: true })
  // Asked first, so that the ledger holds what they have moved.
  const { rows } = await database.getData(sql`SELECT OrderReqId FROM OrderReq WHERE ${unanswered}`)
  await queueRecords(rows.map(([id]) => ({ key: 'Order', Id: Number(id) })))
  QueueSync('InventoryItem')
  const succeeded = await StartSync(writeLine)
  // A refresh of the whole database that broke off earlier isn't done with this.
  if (wasRefreshing) await SaveSetting(REFRESHING, true)
  return succeeded
}
