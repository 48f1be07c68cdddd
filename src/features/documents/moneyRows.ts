import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { Lang } from '../../lang/lang'
import { showsDiscount, showsPreviousBalance, typeName } from './documentTypes'
import type { Totals } from './types'

interface MoneyRow {
  label: string
  amount: number
  /** What the rows before it come to. */
  isSum?: true
}

/** Not to be mixed up with the discounts of the lines. */
export const ownDiscountName = (type: number): string =>
  GetSetting('OrderDiscountName') || `${Lang.trans('Discount')} (${typeName(type)})`

export const tellsPreviousBalance = ({ prevBalance }: Totals, type: number): boolean =>
  prevBalance !== undefined && (showsPreviousBalance(type) || prevBalance !== 0)

/** A document that was taxed stays so, whatever the company has switched off since. */
export const tellsTax = ({ taxAmount }: Totals): boolean => iZOR.enableTax1() || taxAmount !== 0

/**
 * The way from the goods to the balance. Every amount but the sums is added to those before it, and none that counts is
 * left out: customers follow it with a calculator.
 */
export function moneyRows(totals: Totals, type: number): MoneyRow[] {
  const isTaxed = iZOR.enableTax1() && !iZOR.isMorv()
  const rows: (MoneyRow & { isShown?: boolean })[] = [
    { label: Lang.trans('Total'), amount: totals.subTotal, isShown: true },
    {
      label: Lang.trans('Discount'), amount: totals.totalDiscount,
      isShown: showsDiscount(type) || totals.totalDiscount !== 0,
    },
    { label: ownDiscountName(type), amount: -totals.discountAmount },
    { label: Lang.trans('Deposit'), amount: totals.totalMiscAmount },
    { label: Lang.trans('Credit'), amount: totals.totalCredit },
    { label: iZOR.tax1Name(), amount: totals.taxAmount, isShown: isTaxed || totals.taxAmount !== 0 },
    // Nobody signs for a document whose own worth is lost in an old balance.
    { label: typeName(type), amount: totals.totalAmount, isSum: true, isShown: totals.totalAmount !== totals.balance },
    {
      label: Lang.trans('Prev-Balance'), amount: totals.prevBalance ?? 0,
      isShown: tellsPreviousBalance(totals, type),
    },
    { label: Lang.trans('Payment'), amount: -totals.totalPayment },
    { label: Lang.trans('Balance'), amount: totals.balance, isSum: true, isShown: true },
  ]
  return rows.filter(({ amount, isShown = amount !== 0 }) => isShown)
}
