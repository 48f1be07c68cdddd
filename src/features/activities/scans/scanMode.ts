import { activityType } from '../../../database/activityCodes'
import { iZOR } from '../../../database/iZOR'
import { isBOJ } from '../../../framework/environment'
import type { OfferedStatus } from './scanData'
import { statusId, type ScanLine, type Status } from './scanLine'
import type { ScanMode } from './scanRules'

/** Whether products are asked for their tag; otherwise they are counted. */
export const hasTags = (type: number): boolean =>
  isBOJ || type === activityType.rackAuthorization || !iZOR.showActivityScanQty()

/** Whether the user records what was there on entry and what is left on exit. */
export const recordsEntry = (type: number): boolean =>
  type === activityType.rackScan || (type !== activityType.customScan && iZOR.showEntryDist())

/** Products with some ratings want a look of their own. The setting lists these by number, between commas. */
export const isExcluded = ({ cActivityLegendId }: ScanLine): boolean =>
  iZOR.getExcludedRatings().includes(`,${cActivityLegendId},`)

/**
 * A scan that is opened again goes on with what is left. But while products are still to be looked for, it goes on with
 * what was there: found on exit only, they would count as gained.
 */
export const beginsOnEntry = (type: number, lines: readonly ScanLine[]): boolean =>
  recordsEntry(type) &&
  lines.some((line) => line.resultValue === statusId.pending && line.resultValue2 === statusId.pending)

export const modeOf = (type: number, isEntry: boolean): ScanMode => ({
  type,
  isEntry,
  hasTags: hasTags(type),
  company: iZOR.isKIVGrocery() ? 'grocery' : iZOR.isKIVCStore() ? 'cStore' : undefined,
})

/** What the panel offers. On exit only one status needs no quantity. */
export function offeredStatuses(all: readonly OfferedStatus[], type: number, isEntry: boolean): OfferedStatus[] {
  const isRack = type === activityType.rackScan
  const { inStock, void: none } = statusId
  if (!recordsEntry(type) || (isEntry && !isRack)) return [...all]
  const offered: number[] = isEntry ? [inStock, none] : [isRack ? none : inStock]
  return all.filter(({ Id }) => offered.includes(Id))
}

/** What a scanned barcode says of its product. */
export const inStockOf = (all: readonly OfferedStatus[]): Status => ({
  Id: statusId.inStock,
  code: all.find(({ Id }) => Id === statusId.inStock)?.code ?? 'IS',
})

/** What the company takes for products of which nobody has said anything. */
export const defaultStatus = (all: readonly OfferedStatus[]): Status =>
  all.findLast(({ defaultValue }) => defaultValue === 1) ?? { Id: statusId.void, code: 'VO' }
