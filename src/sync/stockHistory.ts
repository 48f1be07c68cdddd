import { formatDate, formatStock } from '../database/formats'
import { getInventoryAdjusmentTypeName } from '../lang/typeNames'
import { readSets } from './procedures'
import type { Row } from './protocol'

/** The office looks through weeks of movements. */
export const PATIENCE = 60_000

export interface StockMovement {
  Id: number
  name: string
  code: string
  misc: string
  misc2: string
}

export function toMovement({ Id, tId, sId, refN, d, qty, rqty, pk }: Row): StockMovement {
  const quantity = Number(qty)
  return {
    Id: Number(Id),
    name: getInventoryAdjusmentTypeName(Number(tId), Number(sId)) + (refN ? ` #${refN}` : ''),
    code: formatDate(String(d ?? '')),
    misc: (quantity < 0 ? '-' : '') + formatStock(Math.abs(quantity), Number(pk)),
    misc2: String(formatStock(Number(rqty), Number(pk))),
  }
}

/** The last movements of a product in one warehouse as the office knows them: the device keeps its own only. */
export async function getItemInventoryHistoryData(
  cItemId: number,
  cWarehouseId: number,
  days: number,
): Promise<StockMovement[]> {
  const params = [cItemId, cWarehouseId, days]
  return (await readSets('InventoryItemGetLast', 'spInventoryItemGetLast', params, PATIENCE)).map(toMovement)
}
