import { doneVCF } from '../../database/generalDataResult'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { list, raw, sql } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import type { Row } from '../../sync/protocol'
import { toMovement, type StockMovement } from '../../sync/stockHistory'
import { resetInventoryBCF } from './ledgerReset'
import * as report from './reportData'
import * as view from './reportDataResult'

export interface WarehousesParams {
  /** Only these; all when left out. */
  warehouses?: number[]
  /** One that a document names: it is there in any case, also when it was given up. */
  named?: number
}

async function getWarehouseBCF({ warehouses, named = 0 }: WarehousesParams): Promise<QueryResult> {
  const wanted = warehouses ? sql`AND cWarehouseId IN (${list(warehouses)})` : raw('')
  return database.getData(sql`SELECT cWarehouseId AS Id, Code AS code, name FROM cWarehouse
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

export interface ItemHistoryParams {
  cItemId: number
  cWarehouseId: number
}

/** The movements that this device knows of an item, the oldest first. */
async function getItemInventoryHistoryBCF({ cItemId, cWarehouseId }: ItemHistoryParams): Promise<QueryResult> {
  return database.getData(sql`SELECT cInventoryItemId AS Id, cInventoryItemSourceId AS sId,
    cInventoryItemAdjustTypeId AS tId, refNumber AS refN,
      cInventoryItemDate AS d, quantity AS qty, runningQty AS rqty, packSize AS pk
    FROM cInventoryItem JOIN cItem USING (cItemId) WHERE cItemId = ${cItemId} AND cWarehouseId = ${cWarehouseId}
    ORDER BY cInventoryItemDate, cInventoryItemId < 0, abs(cInventoryItemId)`)
}

const getItemInventoryHistoryVCF = ([found]: [QueryResult]): StockMovement[] => found.records<Row>().map(toMovement)

const stockCommands = registerCommands({
  resetInventory: command([resetInventoryBCF], doneVCF),
  getWarehouse: command([getWarehouseBCF], getWarehouseVCF),
  getItemInventoryHistory: command([getItemInventoryHistoryBCF], getItemInventoryHistoryVCF),
  getInventoryControl: command([report.getInventoryControlBCF], view.getInventoryControlVCF),
  getInventoryControlDeals: command([report.getInventoryControlDealsBCF], view.getInventoryControlDealsVCF),
  getInvoiceActivityItems: command([report.getInvoiceActivityItemsBCF], view.getInvoiceActivityItemsVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof stockCommands> {} }
