import { iZOR } from '../../../database/iZOR'
import { selected } from '../../../database/rows'
import { isOnSpecial } from '../../../database/validToday'
import { raw, sql, type Sql } from '../../../framework/sql'

/** Every source of lines is a query of the same columns. `i` is the item, `g` its group. */
const usualColumns = {
  itemlinenumber: raw('1'),
  code: raw('i.code'),
  upcCode: raw('i.upcCode'),
  name: raw('i.name'),
  cItemId: raw('i.cItemId'),
  qty: raw('0'),
  misc: raw("''"),
  price: raw('i.listPrice'),
  packSize: raw('i.packSize'),
  cUnitTypeId: raw('1'),
  parentId: raw('i.parentId'),
  msrp: raw('i.msrp'),
  inSpecial: isOnSpecial(),
  weight: raw('i.unitWeight'),
  grossWeight: raw('i.grossWeight'),
}
type LineColumns = Record<string, Sql> & Partial<Record<keyof typeof usualColumns, Sql>>

/** Lines for a new document. */
export function newLines(columns: LineColumns, from: Sql, order: Sql): Sql {
  const all: LineColumns = { ...usualColumns, cWarehouseId: sql`${iZOR.getWarehouseId()}`, ...columns }
  return sql`SELECT ${selected(all)} ${from}
    ORDER BY ${order}`
}

export const activeItems = raw('FROM cItem i JOIN cItemGroup g ON g.cItemGroupId = i.cItemGroupId AND i.active = 1')

export const itemOrder = raw('coalesce(i.sortId, 100000)')
export const sortsByGroup = (): boolean => iZOR.getOrderPrintSortField().includes('itemGroup')

/** By the company's own order, then by group where it says so. */
export const inItemOrder = (): Sql => (sortsByGroup() ? sql`${itemOrder}, g.name` : itemOrder)

/** Vendors write less for what they don't sell. */
export const LEAST_VENDOR_PRICE = 0.1
export const fromVendor = (column: 'price' | 'vendorCode', item: Sql): Sql =>
  sql`(SELECT max(${raw(column)}) FROM cItemVendor
    WHERE active = 1 AND price > ${LEAST_VENDOR_PRICE} AND cItemId = ${item})`
