import { MAIN_WAREHOUSE } from '../../database/documentCodes'
import { isZOR } from '../../framework/environment'
import { documentStatus, documentType, documentTypes } from './documentTypes'
import { lineMeaning } from './lineMeaning'
import { unitType, type Line } from './types'

const EXCHANGE = 11

type StockLine = Pick<
  Line,
  'cItemId' | 'ItemStatusId' | 'qty' | 'cUnitTypeId' | 'packSize' | 'cWarehouseId' | 'parentId'
>

export interface StockMovement {
  source: number
  kind: number
  item: number
  /** In cases: positive into stock. Of a count, the stock itself. */
  quantity: number
  isCount: boolean
}

const isExchange = ({ ItemStatusId }: StockLine, type: number): boolean =>
  type === documentType.invoice && lineMeaning(ItemStatusId) === 'exchanged'

function signed(line: StockLine, type: number): number {
  const { qty, ItemStatusId } = line
  const direction = documentTypes[type].posting?.direction
  if (type === documentType.credit || (type === documentType.invoice && lineMeaning(ItemStatusId) === 'returned')) {
    return Math.abs(qty)
  }
  return direction === 'out' && !isExchange(line, type) ? -qty : qty
}

/** What an approved document's line does to the stock; nothing for lines that only settle money. */
export function stockMovement(line: StockLine, type: number): StockMovement | undefined {
  const posting = documentTypes[type]?.posting
  const moving = type === documentType.credit ? ['returned'] : ['sold', 'returned', 'exchanged']
  if (!posting || !moving.includes(lineMeaning(line.ItemStatusId))) return undefined
  const packSize = line.packSize || 1
  const cases = line.cUnitTypeId === unitType.units ? signed(line, type) / packSize : signed(line, type)
  // A part of a case is kept in the stock of its case.
  const isPart = isZOR && line.parentId > 0
  return {
    source: posting.source,
    kind: isExchange(line, type) ? EXCHANGE : posting.kind,
    item: isPart ? line.parentId : line.cItemId,
    // 0 and not -0, which the database would keep as a decimal.
    quantity: (isPart ? cases * packSize : cases) || 0,
    isCount: posting.direction === 'count',
  }
}

/**
 * Approving moves the stock. Only goods that come back on a credit to a warehouse of the
 * user's own are in stock at once.
 */
export function movesStock(
  type: number,
  status: number,
  { cWarehouseId }: Pick<Line, 'cWarehouseId'>,
  keepsLedger: boolean,
): boolean {
  const isAtOnce = type === documentType.credit && isZOR && cWarehouseId > MAIN_WAREHOUSE
  return isAtOnce || (status === documentStatus.approved && keepsLedger)
}
