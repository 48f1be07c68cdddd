import { documentType } from '../../database/documentCodes'
import { NEVER } from '../../database/generalData'
import { iZOR } from '../../database/iZOR'
import { bGetSetting, SaveSetting } from '../../database/settings'
import { currentStock, post, type Movement } from '../../database/stockLedger'
import { database, DBScript } from '../../framework/dataAccess'
import { raw, sql } from '../../framework/sql'
import { saveSettings } from '../../sync/saveSettings'
import { QueueSync, StartSync } from '../../sync/syncQueue'
import { REFRESHING, type LogLine } from '../../sync/syncRun'

/** The office may have counted these: it never answered. */
const unanswered = raw('OrderId IS NULL AND coalesce(mayHaveArrived, 0) = 1')

/** The device's entries of documents that the office can't know yet, in the order in which they were written. */
const unsentMovements = sql`
  SELECT cInventoryItemSourceId AS source, cInventoryItemAdjustTypeId AS kind, pkId AS line, ledger.cItemId AS item,
  ledger.cWarehouseId AS warehouse,
    quantity, OrderTypeId = ${documentType.physicalCount} AS isCount, ledger.refNumber
  FROM cInventoryItem ledger JOIN ItemXref ON ItemXrefId = pkId JOIN OrderReq USING (OrderReqId)
  WHERE cInventoryItemId < 0 AND void = 0 AND (OrderReq.SyncFlag = 1 OR OrderId IS NULL) AND NOT (${unanswered})
  ORDER BY cInventoryItemId DESC`

/**
 * The office's ledger has come. What the device has counted itself goes, and what is still to
 * be sent moves the new stock.
 */
export async function resetInventoryBCF(): Promise<void> {
  const unsent = (await database.getData(unsentMovements)).records<Movement>()
  const script = new DBScript()
  script.addStatement('DELETE FROM cInventoryItem WHERE cInventoryItemId < 0')
  script.addStatement(sql`UPDATE cItem SET inStock = ${currentStock(raw('cItem.cItemId'), iZOR.getWarehouseId())}`)
  script.addStatements(unsent.flatMap(post))
  await script.executeSetDataScript()
}

/**
 * Replaces the ledger by the office's. The old one stays until the new one is there; when the run breaks off, the next
 * synchronisation goes on with it.
 */
export async function replaceLedger(writeLine: (line: LogLine) => void): Promise<boolean> {
  const wasRefreshing = bGetSetting(REFRESHING)
  await saveSettings({ lastInventoryItemSync: NEVER, [REFRESHING]: true })
  // Asked first, so that the ledger holds what they have moved.
  const { rows } = await database.getData(sql`SELECT OrderReqId FROM OrderReq WHERE ${unanswered}`)
  for (const [id] of rows) QueueSync('Order', id)
  QueueSync('InventoryItem')
  const succeeded = await StartSync(writeLine)
  // A refresh of the whole database that broke off earlier isn't done with this.
  if (wasRefreshing) await SaveSetting(REFRESHING, true)
  return succeeded
}
