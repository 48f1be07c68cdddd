import { iZOR } from '../../database/iZOR'
import type { ListedProduct } from './productSearchData'

/** The letter that a product stands under in a list with groups. */
export function groupOf({ category, code, name }: ListedProduct): string {
  const order = iZOR.getOrderPrintSortField()
  const sortedBy = order.includes('itemGroup') ? category : order.includes('code') ? code : name
  return sortedBy.slice(0, 1).toUpperCase()
}

/** Letters help only where the products follow them; a company may have an order of its own. */
export const followsGroups = (listed: ListedProduct[]): boolean =>
  listed.every((product, index) => index === 0 || groupOf(listed[index - 1]) <= groupOf(product))
