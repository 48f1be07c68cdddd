import { iZOR } from '../../database/iZOR'
import { hasData } from '../../database/officeData'
import { bGetSetting } from '../../database/settings'
import { isValidToday } from '../../database/validToday'
import { isBOJ, isQEL, isYUT, isZOR } from '../../framework/environment'
import { raw, sql, type Sql } from '../../framework/sql'
import type { ProductRequest } from './productRequest'
import { warehouseFilter } from './searchCodes'

/** Up to here accounts are placeholders: a new customer, the house itself. They have no prices of their own. */
const LAST_PLACEHOLDER = 1001

/** Where the price of item `i` may come from. */
interface PriceSource {
  /** Empty for an item that the source has no price for. */
  price?: Sql
  /** The only items that are listed, as a query of their ids. */
  onlyItems?: Sql
}

const pricesFrom = (rows: Sql, price = raw('max(price)')): Required<PriceSource> => ({
  price: sql`(SELECT ${price} ${rows} AND cItemId = i.cItemId)`,
  onlyItems: sql`SELECT cItemId ${rows}`,
})

/** Vendors write 0.01 for what they don't sell. */
const soldRows = sql`FROM cItemVendor WHERE active = 1 AND price <> 0.01`
const soldBy = (vendor: number): Sql => sql`${soldRows} AND cAccountId = ${vendor}`
const soldByAnyone = sql`${soldRows} AND cAccountId IN (SELECT cAccountId FROM cAccount WHERE active = 1)`

const customerPrice = (account: number): Required<PriceSource> =>
  pricesFrom(sql`FROM cCustomerPrice WHERE cAccountId = ${account} AND ${isValidToday}`, raw('min(newPrice)'))

const groupPrice = (account: number): Required<PriceSource> =>
  pricesFrom(sql`FROM cCustomerGroupPrice WHERE ${isValidToday}
    AND cCustomerGroupId IN (SELECT cCustomerGroupId FROM cCustomerGroupAccountXref
    WHERE cAccountId = ${account})`, raw('min(newPrice)'))

function warehouseSource({ account, warehouse }: ProductRequest): PriceSource {
  if (!warehouse || iZOR.skipVendorPricing() || !hasData('ItemVendor')) return {}
  if (account <= LAST_PLACEHOLDER) return (isQEL || isBOJ) && warehouse > 1 ? pricesFrom(soldByAnyone) : {}
  if (warehouse === warehouseFilter.vendorPurchase) return pricesFrom(soldBy(account))
  const isCount = warehouse === warehouseFilter.physicalCount
  if (isZOR || (isCount && isYUT)) return {}
  const { price, onlyItems } = pricesFrom(soldByAnyone)
  return { onlyItems, price: isCount ? undefined : price }
}

function customerSource({ account, warehouse, isRMA }: ProductRequest): PriceSource {
  if (account <= LAST_PLACEHOLDER || isRMA || warehouse === warehouseFilter.vendorPurchase) return {}
  const group = groupPrice(account)
  return {
    price: bGetSetting('AutoApplySpecials')
      ? sql`coalesce(${customerPrice(account).price}, ${group.price})`
      : undefined,
    onlyItems: iZOR.showCustomerGroupItemsOnly() ? group.onlyItems : undefined,
  }
}

const chainSource = ({ account }: ProductRequest): PriceSource => ({
  price: pricesFrom(sql`FROM cItemChainCode
    WHERE active = 1 AND cAccountId = (SELECT parentId FROM cAccount WHERE cAccountId = ${account})`).price,
})

/** The weakest first. */
export const priceSources = (request: ProductRequest): PriceSource[] => [
  request.isRMA ? { price: sql`found.returnPrice` } : {},
  warehouseSource(request),
  request.isEOrder ? pricesFrom(sql`FROM cItemVendor WHERE active = 1 AND cAccountId = ${request.selectedDistId}`) : {},
  customerSource(request),
  isQEL && request.isCredit && iZOR.isTulk() ? chainSource(request) : {},
]

/**
 * The last source that applies decides; where it has no price, the list price holds and not that of a weaker source.
 */
export function priceOf(request: ProductRequest): Sql {
  const price = priceSources(request).findLast((source) => source.price)?.price
  return price ? sql`coalesce(${price}, i.listPrice)` : sql`i.listPrice`
}
