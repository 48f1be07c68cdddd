import { documentType } from '../../database/documentCodes'
import { keepsLedger, post, stockOfProducts, unanswered, type Movement } from '../../database/stockLedger'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { list, raw, sql, type Sql } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import type { Row } from '../../sync/protocol'
import { toMovement, type StockMovement } from '../../sync/stockHistory'

/** The office leaves some names empty. */
export const warehouseName = (): Sql =>
  sql`coalesce(nullif(name, ''), nullif(Code, ''), ${`${Lang.trans('Warehouse')} `} || cWarehouseId)`

interface WarehousesParams {
  /** Only these; all when left out. */
  warehouses?: number[]
  /** One that a document names: it is there in any case, also when it was given up. */
  named?: number
}

async function getWarehouseBCF({ warehouses, named = 0 }: WarehousesParams): Promise<QueryResult> {
  const wanted = warehouses ? sql`AND cWarehouseId IN (${list(warehouses)})` : raw('')
  return database.getData(sql`SELECT cWarehouseId AS Id, Code AS code, ${warehouseName()} AS name FROM cWarehouse
    WHERE (active = 1 ${wanted}) OR cWarehouseId = ${named} ORDER BY name`)
}

export interface Warehouse {
  Id: number
  code: string
  name: string
}

/** A company that names no warehouse has one all the same. */
function getWarehouseVCF([found]: [QueryResult]): Warehouse[] {
  const warehouses = found.records<Warehouse>()
  return warehouses.length ? warehouses : [{ Id: 1, code: '', name: `${Lang.trans('Warehouse')} 1` }]
}

interface ItemHistoryParams {
  cItemId: number
  cWarehouseId: number
}

/** The movements that this device knows of an item, the oldest first. */
async function getItemInventoryHistoryBCF({ cItemId, cWarehouseId }: ItemHistoryParams): Promise<QueryResult> {
  return database.getData(sql`SELECT cInventoryItemId AS Id, cInventoryItemSourceId AS sId,
    cInventoryItemAdjustTypeId AS tId, refNumber AS refN,
      cInventoryItemDate AS d, quantity AS qty, runningQty AS rqty, packSize AS pk
    FROM cInventoryItem JOIN cItem USING (cItemId) WHERE cItemId = ${cItemId} AND cWarehouseId = ${cWarehouseId}
    ORDER BY datetime(cInventoryItemDate), cInventoryItemId < 0, abs(cInventoryItemId)`)
}

const getItemInventoryHistoryVCF = ([found]: [QueryResult]): StockMovement[] => found.records<Row>().map(toMovement)

/** The device's entries of documents that the office can't know yet, in the order in which they were written. */
const unsentMovements = sql`
  SELECT cInventoryItemSourceId AS source, cInventoryItemAdjustTypeId AS kind, pkId AS line, ledger.cItemId AS item,
    ledger.cWarehouseId AS warehouse, quantity, OrderTypeId = ${documentType.physicalCount} AS isCount, ledger.refNumber
  FROM cInventoryItem ledger JOIN ItemXref ON ItemXrefId = pkId JOIN OrderReq USING (OrderReqId)
  WHERE cInventoryItemId < 0 AND void = 0 AND (OrderReq.SyncFlag = 1 OR OrderId IS NULL) AND NOT (${unanswered})
  ORDER BY cInventoryItemId DESC`

/**
 * The office's ledger has come. What the device has counted itself goes, and what is still to
 * be sent moves the new stock.
 */
async function resetInventoryBCF(): Promise<void> {
  const unsent = (await database.getData(unsentMovements)).records<Movement>()
  const script = new DBScript()
  script.addStatement('DELETE FROM cInventoryItem WHERE cInventoryItemId < 0')
  if (keepsLedger()) script.addStatement(stockOfProducts)
  script.addStatements(unsent.flatMap(post))
  await script.executeSetDataScript()
}

const stockCommands = registerCommands({
  resetInventory: command([resetInventoryBCF], doneVCF),
  getWarehouse: command([getWarehouseBCF], getWarehouseVCF),
  getItemInventoryHistory: command([getItemInventoryHistoryBCF], getItemInventoryHistoryVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof stockCommands> {} }
