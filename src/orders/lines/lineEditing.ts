import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { isBOJ, isQEL } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { confirm } from '../../ui'
import { order } from '../document/document'
import { showsPrices } from '../document/documentTypes'
import { unitType, type Line } from '../document/types'
import { changeLine, removeLine } from './itemEntry'
import { isFreeGoods, lines } from './lines'

/** What users may do to a line, wherever they see it. */

export const isLocked = (line: Line): boolean => order.bReadOnly || isFreeGoods(line)

/** Companies with price levels have their prices picked, others let them be typed. */
export function priceEntry(line: Line): 'picked' | 'typed' | 'shown' {
  if (isLocked(line) || line.priceLock === 1 || !showsPrices(order.orderReq.OrderTypeId)) return 'shown'
  if (iZOR.showPriceLevels() || iZOR.showMinPriceLevels() || iZOR.customerGroupPriceLevels()) return 'picked'
  return iZOR.UpdatePrices() ? 'typed' : 'shown'
}

export interface LineStatus {
  cItemStatusId: number
  name: string
}

/** Why a line has another price than usual, for companies that ask. */
export const reasons: LineStatus[] = [
  { cItemStatusId: 1, name: '--' }, { cItemStatusId: 9, name: 'Temporary' }, { cItemStatusId: 10, name: 'Permanent' },
]

/** Broken cases are sold only where the company allows it, and doesn't count everything in cases. */
export const mayChangeUnit = (line: Line): boolean => !isLocked(line) && line.packSize > 1 && iZOR.allowUnitSale() && !iZOR.showInCases()

export const unitChoices = (): { Id: number; name: string }[] => [
  { Id: unitType.cases, name: isQEL || isBOJ ? 'Boxes' : 'Cases' },
  { Id: unitType.units, name: iZOR.showReasonCodes() ? 'Each' : Lang.trans('Units') },
]

/** "CS", "EA" or the product's own unit. */
export function unitName({ cUnitTypeId, packSize, unitTypeCode }: Pick<Line, 'cUnitTypeId' | 'packSize' | 'unitTypeCode'>): string {
  const isCases = cUnitTypeId === unitType.cases
  const usual = isCases ? 'CS' : 'EA'
  const own = String(unitTypeCode ?? '')
  if (!iZOR.allowUnitSale() || packSize <= 1) return own || usual
  if (iZOR.showReasonCodes()) return isCases ? own || usual : usual
  return !isCases && own !== 'CS' ? own || usual : usual
}

/** Whoever chooses a unit wants the product. */
export function changeUnit({ cItemXrefId, cUnitTypeId, qty }: Line, chosen: number): void {
  if (chosen !== cUnitTypeId) changeLine(cItemXrefId, { cUnitTypeId: chosen, qty: qty || 1 })
}

/** What a special gave with a product goes with it. */
function removeWithFreeGoods({ cItemXrefId, cItemId }: Line): void {
  removeLine(cItemXrefId)
  const rest = lines.records.filter((line) => line.cItemId === cItemId)
  if (rest.every(isFreeGoods)) for (const free of rest) removeLine(free.cItemXrefId)
}

/** An empty line came from the customer's template and would come again with the next document. */
export async function deleteLine(line: Line): Promise<void> {
  const { cItemId, name, qty } = line
  const { cAccountId } = order.orderReq
  removeWithFreeGoods(line)
  if (!iZOR.orderShowTemplate() || qty) return
  const isUnwanted = await confirm(Lang.trans('Info'), Lang.trans('gen_msg_135').replace('{}', name))
  if (isUnwanted) await handleRequest('deleteFromTemplate', { cItemId, cAccountId })
}
