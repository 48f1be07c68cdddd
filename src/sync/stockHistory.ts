import { formatDate, formatStock } from '../database/formats'
import { getInventoryAdjusmentTypeName } from '../lang/typeNames'
import { askOffice, procedure, readResultSets, ReplyProblem, type Row } from './protocol'

const PATIENCE = 60_000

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
  const after = procedure('spInventoryItemGetLast', [cItemId, cWarehouseId, days])
  const text = await askOffice('InventoryItemGetLast', { after, timeout: PATIENCE })
  // An unreadable answer must not pass for a product without movements.
  const { sets: [movements], problems } = readResultSets(text)
  if (!movements) throw new ReplyProblem(problems[0])
  return movements.Result.map(toMovement)
}
