/*
 * Turns a product request into one SQL condition. `conditions` picks the condition for the search
 * text by `filterBy` and that of the filter by its number, each from a table keyed by the codes of
 * searchCodes. To these it adds the item lists of the price sources and the limits on active
 * items, parents, price levels and warehouses, and joins everything with AND. A key that a table
 * doesn't know falls back to TRUE and narrows nothing. The expressions expect the item table under
 * the alias `i`.
 */
import { otherForm } from '../../database/barcodes'
import { iZOR } from '../../database/iZOR'
import { bGetSetting } from '../../database/settings'
import { keepsLedger } from '../../database/stockLedger'
import { isOnSpecial } from '../../database/validToday'
import { isZOR } from '../../framework/environment'
import { joinSql, sql, type Sql } from '../../framework/sql'
import { contains } from '../../framework/textSearch'
import { passesFilter } from '../customFields/customFieldData'
import { fieldsOf } from '../customFields/fieldCodes'
import { priceSources } from './priceSources'
import type { ProductRequest, ProductSearch } from './productRequest'
import { productFilter, searchBy, type ProductFilter, type SearchBy } from './searchCodes'

/** Which products a search finds, as conditions on item `i`. */

/** "red wine" also finds a red table wine: the first three blanks stand for anything. */
function nameContains(text: string): Sql {
  // What follows the third blank stays one piece: "a b c d e" becomes "a%b%c%d e", so "d e" must
  // occur with its blank.
  const [first, second, third, ...rest] = text.split(' ')
  // A single word leaves three undefined entries, and joining them would add "%%%".
  const words = [first, second, third, rest.length ? rest.join(' ') : undefined].filter((word) => word !== undefined)
  return contains(sql`i.name`, words.join('%'))
}

const everything = sql`TRUE`

/**
 * NULL where there is no active parent that is itself without a parent. NULL matches no barcode,
 * so such an item is found by its own code only.
 */
const parentUpc = sql`(SELECT upcCode FROM cItem parent
  WHERE parent.cItemId = i.parentId AND parent.active = 1 AND parent.parentId = 0)`

/** What products may have for it: its other form only where none has the code as it stands. */
function barcodes(code: string): Sql {
  const other = otherForm(code)
  // Looks through all active items, not just `i`. If one has the code as given, the other form
  // becomes NULL in the IN list and matches nothing.
  const isStored = sql`EXISTS (SELECT 1 FROM cItem WHERE upcCode = ${code} AND active = 1)`
  return other ? sql`(${code}, iif(${isStored}, NULL, ${other}))` : sql`(${code})`
}

type SearchCondition = (text: string, request: ProductRequest) => Sql

const searchConditions: Record<string, SearchCondition> = {
  [searchBy.all]: (text) => (text ? sql`(${nameContains(text)} OR ${contains(sql`i.code`, text)})` : everything),
  // Text that is no number becomes 0 rather than NaN.
  [searchBy.category]: (text) => sql`i.cItemGroupId = ${Number(text) || 0}`,
  // The whole code, in upper or lower case, or else its beginning: "C4" then also finds C41.
  [searchBy.code]: (text, { selectedDistId, isExactCode }) =>
    selectedDistId || isExactCode ? sql`i.code = ${text} COLLATE NOCASE` : sql`i.code LIKE ${`${text}%`}`,
  [searchBy.name]: nameContains,
  [searchBy.id]: (text) => sql`i.cItemId = ${Number(text)}`,
  [searchBy.upc]: (text, { isEOrder }) => {
    const own = sql`i.upcCode IN ${barcodes(text)}`
    return isEOrder ? sql`(${own} OR ${parentUpc} IN ${barcodes(text)})` : own
  },
} satisfies Record<SearchBy, SearchCondition>

const customConditions = ({ customPrFilter = [] }: ProductSearch): Sql =>
  joinSql([everything, ...customPrFilter.map((filter) => passesFilter(fieldsOf.items, 'i', filter))], ' AND ')

/** In the main warehouse. Where stock is kept with the pieces, a pack has what its parent holds, by its size. */
export const inStock = (): Sql => (isZOR && keepsLedger()
  ? sql`iif(i.parentId > 0, coalesce((SELECT inStock FROM cItem parent WHERE parent.cItemId = i.parentId), 0) * 1.0
    / max(i.packSize, 1), i.inStock)`
  : sql`i.inStock`)

type FilterCondition = (search: ProductSearch) => Sql

/**
 * `satisfies` makes a filter code without an entry a type error, while the wider type lets any
 * number be looked up.
 */
const filterConditions: Record<number, FilterCondition> = {
  [productFilter.off]: () => everything,
  [productFilter.inStock]: () => sql`${inStock()} > 0`,
  [productFilter.over50]: () => sql`${inStock()} >= 50`,
  [productFilter.over100]: () => sql`${inStock()} >= 100`,
  [productFilter.outOfStock]: () => sql`${inStock()} <= 0`,
  [productFilter.withPhoto]: () => sql`i.imageName <> ''`,
  [productFilter.onSale]: () => isOnSpecial(),
  [productFilter.isNew]: () => sql`i.isNew = 1`,
  // `conditions` asks for them, since every other filter leaves them out.
  [productFilter.inactive]: () => everything,
  [productFilter.custom]: customConditions,
} satisfies Record<ProductFilter, FilterCondition>

/** Whose ledger tells an item's stock: a child's is kept with its parent. */
export const stockItem = (): Sql => (isZOR ? sql`iif(i.parentId > 0, i.parentId, i.cItemId)` : sql`i.cItemId`)

export function conditions(request: ProductRequest): Sql {
  const { isRMA, isCredit, warehouse, filterBy, filterValue } = request
  const filter = Number(request.prodFilter) || productFilter.off
  // The item lists of several price sources hold together: an item must be in each of them.
  const all = [
    searchConditions[filterBy]?.(String(filterValue ?? ''), request) ?? everything,
    filterConditions[filter]?.(request) ?? everything,
    ...priceSources(request).flatMap(({ onlyItems }) => (onlyItems ? [sql`i.cItemId IN (${onlyItems})`] : [])),
  ]
  if (!isCredit || !bGetSetting('CreditAllowOnInactive')) all.push(sql`i.active = ${filter !== productFilter.inactive}`)
  if (isCredit && iZOR.creditParentItemsOnly()) all.push(sql`i.parentId = 0`)
  // IS NOT also keeps items where the column is NULL, which `<> 1` would drop.
  if (!isRMA) all.push(sql`i.isPriceLevel IS NOT 1`)
  // A row for the warehouse is enough, whatever its quantity. Numbers below zero ask for the
  // item's own `inventory` flag instead, and 0 adds neither condition.
  if (warehouse > 0) {
    all.push(sql`EXISTS (SELECT 1 FROM cInventoryItem WHERE cItemId = ${stockItem()} AND cWarehouseId = ${warehouse})`)
  }
  if (warehouse < 0) all.push(sql`i.inventory = 1`)
  return joinSql(all, ' AND ')
}
