import { MAIN_WAREHOUSE } from '../../../database/documentCodes'
import { iZOR } from '../../../database/iZOR'
import { isBOJ, isQEL } from '../../../framework/environment'
import { ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { SALE } from '../../documents/lineMeaning'
import { holdsPieces, namesDiscount } from '../../documents/lineMisc'
import { isFreeGoods } from '../../documents/specials'
import { unitType, type Line, type LineChange } from '../../documents/types'
import { hasPrices, openType, order } from '../document/document'

/** What users may do to a line, wherever they see it. */

export const isLocked = (line: Line): boolean => order.bReadOnly || isFreeGoods(line)

/** Free goods lie in a warehouse of their own, where the company has one for them. */
export const hasFreeWarehouse = (): boolean => iZOR.getWarehouse2Id() > MAIN_WAREHOUSE
export const isInFreeWarehouse = ({ cWarehouseId }: Pick<Line, 'cWarehouseId'>): boolean =>
  hasFreeWarehouse() && cWarehouseId === iZOR.getWarehouse2Id()

/** Goods by weight begin with as many pieces. */
export const piecesOf = (quantity: number, line?: Line): LineChange =>
  (holdsPieces(openType()) && !(line && namesDiscount(line)) ? { misc: Math.abs(quantity) } : {})

/** It takes the place of a picked one, and of its number: the company would pay it back as that deal. */
export const withOwnDiscount = (line: Line, discount: number): LineChange => ({
  discount, isDiscountPicked: 0, ...(namesDiscount(line) ? { misc: '', ...piecesOf(line.qty) } : {}),
})

/** How an amount of a line is changed, if at all. */
export type AmountEntry = 'picked' | 'typed' | 'shown'

const hasFixedPrice = (line: Line): boolean =>
  isLocked(line) || line.priceLock === 1 || !hasPrices()

/** Companies with price levels have their prices picked, others let them be typed. */
export function priceEntry(line: Line): AmountEntry {
  if (hasFixedPrice(line)) return 'shown'
  if (iZOR.showPriceLevels() || iZOR.showMinPriceLevels() || iZOR.customerGroupPriceLevels()) return 'picked'
  return iZOR.UpdatePrices() ? 'typed' : 'shown'
}

/**
 * Discount and unit price can be typed beside a price that is picked, unless only the product's own levels are allowed.
 */
export const typesOtherAmounts = (line: Line): boolean =>
  !hasFixedPrice(line) && iZOR.UpdatePrices() && !iZOR.showPriceLevels()

export interface LineStatus {
  cItemStatusId: number
  name: string
}

/** Why a line has another price than usual, for companies that ask. */
export const reasons = (): LineStatus[] => [
  { cItemStatusId: SALE, name: '--' }, { cItemStatusId: 9, name: Lang.trans('Temporary') },
  { cItemStatusId: 10, name: Lang.trans('Permanent') },
]

/** Of a line whose status isn't one of those to choose from. */
export const statusName = ({ ItemStatusId }: Line): string | undefined =>
  ZORRovo.ItemStatus?.records.find(({ cItemStatusId }) => cItemStatusId === ItemStatusId)?.name

/** Broken cases are sold only where the company allows it, and doesn't count everything in cases. */
export const mayChangeUnit = (line: Line): boolean =>
  !isLocked(line) && line.packSize > 1 && iZOR.allowUnitSale() && !iZOR.showInCases()

export const unitChoices = (): { Id: number; name: string }[] => [
  { Id: unitType.cases, name: isQEL || isBOJ ? Lang.trans('Boxes') : Lang.trans('Cases') },
  { Id: unitType.units, name: iZOR.showReasonCodes() ? Lang.trans('Each') : Lang.trans('Units') },
]

/** "CS", "EA" or the product's own unit. */
export function unitName({
  cUnitTypeId, packSize, unitTypeCode,
}: Pick<Line, 'cUnitTypeId' | 'packSize' | 'unitTypeCode'>): string {
  const isCases = cUnitTypeId === unitType.cases
  const usual = isCases ? 'CS' : 'EA'
  const own = String(unitTypeCode ?? '')
  if (!iZOR.allowUnitSale() || packSize <= 1) return own || usual
  if (iZOR.showReasonCodes()) return isCases ? own || usual : usual
  return !isCases && own !== 'CS' ? own || usual : usual
}
