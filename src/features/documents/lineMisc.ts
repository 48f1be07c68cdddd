import { documentType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import type { Line } from './types'

/**
 * What a line's `misc` says beside what users write there: the invoice of a return, the vendor of a suggestion, what a
 * count expected, the ordered line of goods that are received. The office reads it, too.
 */

const { credit, physicalCount, receive, rma, suggestedOrder, transfer } = documentType
const ofOtherUse: number[] = [physicalCount, receive, rma, suggestedOrder, transfer]

/** Where goods are sold by weight, it is the number of their pieces, on documents that have no other use for it. */
export const holdsPieces = (type: number): boolean => iZOR.orderShowWeightCol() && !ofOtherUse.includes(type)
  && !(type === credit && iZOR.CreditMiscShowDate())

/** Some companies have discounts picked from a list. */
export const picksDiscounts = (): boolean => iZOR.showDiscount5_50() || iZOR.showDiscountLevels()

/** Then it says which one a line has, whatever else it holds on others: deals are paid back by it. */
export const namesDiscount = ({ discount, isDiscountPicked }: Pick<Line, 'discount' | 'isDiscountPicked'>): boolean =>
  discount > 0 && (isDiscountPicked ?? Number(picksDiscounts())) === 1

/** Nothing where nobody has counted them. */
export const piecesOn = (line: Line, type: number): string =>
  (holdsPieces(type) && !namesDiscount(line) ? String(line.misc ?? '') : '')
