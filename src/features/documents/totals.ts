import { MAIN_WAREHOUSE } from '../../database/documentCodes'
import { roundMoney } from '../../framework/values'
import { documentType } from './documentTypes'
import { lineMeaning } from './lineMeaning'
import { unitType, type Line, type Sums, type Totals } from './types'

/**
 * What documents come to: on the screen, on paper, in the user's funds and for the sample office. Nobody else adds up.
 */

/** What the company's settings say about counting. */
export interface LineRules {
  /** A line's price is for its weight. */
  multiplyQtyByWeight?: boolean
  /** All quantities are cases. */
  showInCases?: boolean
  /** An exchange has its value, like every other line. */
  showReasonCodes?: boolean
}

export type PricedLine = Pick<
  Line,
  'price' | 'discount' | 'miscAmount' | 'qty' | 'packSize' | 'cUnitTypeId' | 'ItemStatusId' | 'weight'
>

/** How many pieces share the line's price. */
export const packOf = (line: Pick<Line, 'packSize' | 'cUnitTypeId'>, { showInCases }: LineRules): number =>
  showInCases || line.cUnitTypeId === unitType.cases ? 1 : line.packSize || 1

/** What a piece weighs where the price is for its weight; 1 where a piece has the price. */
export const weightOf = ({ weight }: Pick<Line, 'weight'>, { multiplyQtyByWeight }: LineRules): number =>
  (multiplyQtyByWeight && Number(weight)) || 1

/**
 * What a line adds to its document, each amount in full cents, or the lines wouldn't add up to it. Price, discount and
 * deposit are a case's, also on a line of single units. Price and discount follow the weight where goods are sold by
 * it: 10% off the price is 10% off the line. Goods that come back are credited without their deposit.
 */
export function amountsOf(line: PricedLine, rules: LineRules): { goods: number; discount: number; deposit: number } {
  const { qty, price, discount, miscAmount, ItemStatusId } = line
  const pack = packOf(line, rules)
  const deposit = qty > 0 ? roundMoney((miscAmount * qty) / pack) : 0
  if (lineMeaning(ItemStatusId, rules.showReasonCodes) === 'exchanged') return { goods: 0, discount: 0, deposit }
  const pieces = weightOf(line, rules) * qty
  const pieceDiscount = pack === 1 ? discount : roundMoney(discount / pack, 4)
  return { goods: roundMoney((pieces * price) / pack), discount: roundMoney(pieceDiscount * pieces), deposit }
}

/** What a line shows: the lines add up to the document. */
export function lineTotal(line: PricedLine, rules: LineRules = {}): number {
  const { goods, discount, deposit } = amountsOf(line, rules)
  return roundMoney(goods - discount + deposit)
}

export interface TotalRules extends LineRules {
  OrderTypeId: number
  /** Percent; 0 when the customer pays none. */
  taxRate: number
  /** An amount, fixed when it was given. */
  discountAmount: number
  /** Free goods come from here. */
  freeWarehouse: number
  prevBalance?: number
  /** What the customer has paid; `all`: everything, on delivery. */
  payment: number | 'all'
  /** What the document was stored with, if that still holds, whatever taxes are by now. */
  stored?: Sums
}

type CountedLine = PricedLine & Pick<Line, 'cWarehouseId' | 'grossWeight'>

type Quantity = 'totalQty' | 'totalUnitsQty' | 'totalQtyFree'

/** Which of the quantities shown a sold line belongs to. */
function quantityOf({ cUnitTypeId, cWarehouseId, packSize }: CountedLine, rules: TotalRules): Quantity {
  const { OrderTypeId, freeWarehouse, showInCases } = rules
  if (OrderTypeId === documentType.invoice && freeWarehouse > MAIN_WAREHOUSE && cWarehouseId === freeWarehouse) {
    return 'totalQtyFree'
  }
  return cUnitTypeId !== unitType.cases || showInCases || packSize === 1 ? 'totalUnitsQty' : 'totalQty'
}

/** The amounts before the document's own discount, and the quantities. */
function sumLines(lines: CountedLine[], rules: TotalRules) {
  const sum = {
    subTotal: 0, totalCredit: 0, totalDiscount: 0, totalMiscAmount: 0, totalQty: 0, totalUnitsQty: 0, totalQtyFree: 0,
    totalQtyCred: 0, totalLineItems: 0, totalGrossWeight: 0,
  }
  for (const line of lines) {
    const { goods, discount, deposit } = amountsOf(line, rules)
    sum.totalDiscount -= discount
    sum.totalMiscAmount += deposit
    if (line.qty) sum.totalLineItems++
    if (line.qty > 0) {
      sum.subTotal += goods
      sum[quantityOf(line, rules)] += line.qty
      sum.totalGrossWeight += ((line.grossWeight ?? 0) * line.qty) / packOf(line, rules)
    } else {
      sum.totalCredit += goods
      sum.totalQtyCred -= line.qty
    }
  }
  // The computer's 0.1 + 0.2 is a little more than 0.3, and differs with the order of the lines.
  return Object.fromEntries(Object.entries(sum).map(([name, value]) => [name, roundMoney(value, 4)])) as typeof sum
}

const grossOf = ({ subTotal, totalCredit, totalDiscount, totalMiscAmount }: ReturnType<typeof sumLines>): number =>
  subTotal + totalCredit + totalDiscount + totalMiscAmount

/** The amount that a percentage takes off these lines. */
export const discountOf = (lines: CountedLine[], rules: TotalRules, percent: number): number =>
  roundMoney((grossOf(sumLines(lines, rules)) * percent) / 100)

/** What the customer sees, pays and is invoiced. Shown and stored amounts are the same, to the cent. */
export function documentTotals(lines: CountedLine[], rules: TotalRules): Totals {
  const sum = sumLines(lines, rules)
  const { discountAmount, prevBalance, payment } = rules
  const net = roundMoney(grossOf(sum) - discountAmount)
  const tax = roundMoney((net * (rules.taxRate || 0)) / 100)
  const { taxAmount, totalAmount } = rules.stored ?? { taxAmount: tax, totalAmount: roundMoney(net + tax) }
  const totalPayment = payment === 'all' ? totalAmount : payment
  const total = roundMoney(totalAmount + (prevBalance ?? 0))
  return {
    ...sum,
    totalQty: sum.totalQty || sum.totalUnitsQty,
    discountAmount,
    net,
    taxAmount,
    totalAmount,
    prevBalance,
    totalPayment,
    total,
    balance: roundMoney(total - totalPayment),
  }
}
