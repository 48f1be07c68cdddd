/*
 * Turns query results into what the price screens use: single numbers, and rows for the price and
 * discount pickers. Price lists can end with a Cancel row, which is known by its price, `CANCEL`,
 * and not by its translated name. Code that goes through such a list must therefore test for that
 * price before it treats a row as a real one.
 */
import { bGetSetting } from '../../../database/settings'
import type { QueryResult } from '../../../framework/dataAccess'
import { fill, roundMoney } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { entryPrice, lessPercent, type Special } from '../../documents/specials'
import { discountKind } from './priceData'

/** A row of a price or discount picker. */
export interface PriceChoice {
  name: string
  price: number
}

export interface DiscountChoice extends PriceChoice {
  /** Kept in the line's `misc`. */
  Id: number
  /** The percentage, or the special's kind. */
  miscId: number
}

/** The picker's last row changes nothing. */
export const CANCEL = 9111
/**
 * Made anew at each call, so the name is translated when the list is built and not when the module
 * loads.
 */
const cancel = (): PriceChoice => ({ name: Lang.trans('Cancel'), price: CANCEL })

const firstNumber = (found: QueryResult): number => Number(found.rows[0]?.[0]) || 0

/** 0: no such price, the line keeps its own. */
export const getAssignedPriceLevelVCF = ([, prices]: [QueryResult, QueryResult]): number => firstNumber(prices)
export const getParentCurrentTemplatePriceVCF = ([prices]: [QueryResult]): number => firstNumber(prices)
export const getItemMinPriceByIdVCF = ([prices]: [QueryResult]): number => firstNumber(prices)

export const getItemSpecialPriceVCF = ([found]: [QueryResult], { quantity }: { quantity: number }): number =>
  entryPrice(found.records<Special>(), quantity)

/**
 * With the setting on, an item without levels still yields one row, Cancel. An empty list is thus
 * not the only sign that there are no prices.
 */
const levels = (found: QueryResult): PriceChoice[] => {
  const choices = found.records<PriceChoice>()
  return bGetSetting('ShowOtherMinPrice') ? [...choices, cancel()] : choices
}
export const getItemPriceLevelsResultsVCF = ([found]: [QueryResult]): PriceChoice[] => levels(found)
/**
 * The prices are in the second result; the first is passed over.
 */
export const getCustPriceLevelsResultsVCF = ([, found]: [QueryResult, QueryResult]): PriceChoice[] => levels(found)

/** From the list price down to the lowest that may be given, in steps that keep the list short. */
export function discountSteps(listPrice: number, minPrice: number): PriceChoice[] {
  // The largest share that may be taken off. Without a list price or a lowest price it is 0, which
  // also avoids dividing by zero.
  const most = listPrice && minPrice > 0 ? (listPrice - minPrice) / listPrice : 0
  const step = most > 0.5 ? 5 : 1
  // Rounds before it cuts off: 29 / 100 * 100 comes out just under 29 in floating point and would
  // lose a step. From 10 down to 4 is 60%, so 12 steps of 5. A lowest price above the list price
  // gives no steps.
  const count = Math.max(Math.floor(roundMoney(most * 100, 0) / step), 0)
  const steps = Array.from({ length: count }, (_, index) => (index + 1) * step)
  return [
    { name: Lang.trans('0 - List Price'), price: listPrice },
    ...steps.map((percent) => ({
      name: fill(Lang.trans('{}% Discount'), percent), price: roundMoney(lessPercent(listPrice, percent)),
    })),
    cancel(),
  ]
}

interface Prices {
  listPrice: number
  minPrice: number
}

export function getMinPriceLevelsVCF([found]: [QueryResult]): PriceChoice[] {
  const [item] = found.records<Prices>()
  // An unknown item gives an empty list, without even a Cancel row.
  return item ? discountSteps(item.listPrice, item.minPrice) : []
}

const TEN_DISCOUNTS = Array.from({ length: 10 }, (_, index) => (index + 1) * 5)

export function get5_50DiscountsVCF([found]: [QueryResult]): DiscountChoice[] {
  const [item] = found.records<Prices>()
  if (!item) return []
  // Here `price` is the amount taken off, not what remains to pay: 15% of 10 gives 1.50.
  return TEN_DISCOUNTS.map((percent) => ({
    Id: percent, name: fill(Lang.trans('{}% Discount'), percent), price: roundMoney((percent / 100) * item.listPrice),
    miscId: percent,
  }))
}

/**
 * Typed as plain numbers so that `includes` accepts whatever kind a row has.
 */
const offeredKinds: number[] = Object.values(discountKind)

export const getItemSpecialDiscountVCF = ([found]: [QueryResult]): DiscountChoice[] =>
  found.records<DiscountChoice>().filter(({ miscId }) => offeredKinds.includes(miscId))

/** Another customer's prices, by item. */
export const getCustomerPricesVCF = ([found]: [QueryResult]): { Id: number; code: number }[] => found.records()
