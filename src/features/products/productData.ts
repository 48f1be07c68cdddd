import { iZOR } from '../../database/iZOR'
import { bGetSetting, GetSetting } from '../../database/settings'
import { newestMovementFirst } from '../../database/stockLedger'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isZOR } from '../../framework/environment'
import { joinSql, list, raw, sql, type Sql, type SqlValue } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import { fieldValues, isAttribute, passesFilter } from '../customFields/customFieldData'
import { fieldsOf } from '../customFields/fieldCodes'
import { priceOf, priceSources } from './priceSources'
import { pageSizeOf, readRequest, type ProductRequest, type ProductSearch } from './productRequest'
import { productFilter, searchBy } from './searchCodes'

/** "red wine" also finds a red table wine: the first three blanks stand for anything. */
function nameContains(text: string): Sql {
  const [first, second, third, ...rest] = text.split(' ')
  const words = [first, second, third, rest.length ? rest.join(' ') : undefined].filter((word) => word !== undefined)
  return sql`i.name LIKE ${`%${words.join('%')}%`}`
}

const everything = sql`TRUE`

const parentUpc = sql`(SELECT upcCode FROM cItem parent
  WHERE parent.cItemId = i.parentId AND parent.active = 1 AND parent.parentId = 0)`

const searchConditions: Record<string, (text: string, request: ProductRequest) => Sql> = {
  [searchBy.all]: (text) => (text ? sql`(${nameContains(text)} OR i.code LIKE ${`%${text}%`})` : everything),
  [searchBy.category]: (text) => sql`i.cItemGroupId = ${Number(text) || 0}`,
  [searchBy.code]: (text, { selectedDistId, isExactCode }) =>
    selectedDistId || isExactCode ? sql`i.code = ${text} COLLATE NOCASE` : sql`i.code LIKE ${`${text}%`}`,
  [searchBy.name]: nameContains,
  [searchBy.id]: (text) => sql`i.cItemId = ${Number(text)}`,
  [searchBy.upc]: (text, { isEOrder }) =>
    (isEOrder ? sql`${text} IN (i.upcCode, ${parentUpc})` : sql`i.upcCode = ${text}`),
}

/** All of the company's own fields count, but only the last of the attributes. */
function customConditions({ customPrFilter = [] }: ProductSearch): Sql {
  const lastAttribute = customPrFilter.findLast(isAttribute)
  const applied = customPrFilter.filter((filter) => !isAttribute(filter) || filter === lastAttribute)
  return joinSql([everything, ...applied.map((filter) => passesFilter(fieldsOf.items, 'i', filter))], ' AND ')
}

const filterConditions: Record<number, (search: ProductSearch) => Sql> = {
  [productFilter.inStock]: () => sql`i.inStock > 0`,
  [productFilter.over50]: () => sql`i.inStock >= 50`,
  [productFilter.over100]: () => sql`i.inStock >= 100`,
  [productFilter.outOfStock]: () => sql`i.inStock <= 0`,
  [productFilter.withPhoto]: () => sql`i.imageName <> ''`,
  [productFilter.onSale]: () => sql`i.inSpecial = 1`,
  [productFilter.isNew]: () => sql`i.isNew = 1`,
  [productFilter.custom]: customConditions,
}

/** Whose ledger tells an item's stock: a child's is kept with its parent. */
const stockItem = (): Sql => (isZOR ? sql`iif(i.parentId > 0, i.parentId, i.cItemId)` : sql`i.cItemId`)

function conditions(request: ProductRequest): Sql {
  const { isRMA, isCredit, warehouse, filterBy, filterValue } = request
  const filter = Number(request.prodFilter) || productFilter.off
  const all = [
    searchConditions[filterBy]?.(String(filterValue ?? ''), request) ?? everything,
    filterConditions[filter]?.(request) ?? everything,
    ...priceSources(request).flatMap(({ onlyItems }) => (onlyItems ? [sql`i.cItemId IN (${onlyItems})`] : [])),
  ]
  if (!isCredit || !bGetSetting('CreditAllowOnInactive')) all.push(sql`i.active = ${filter !== productFilter.inactive}`)
  if (isCredit && iZOR.creditParentItemsOnly()) all.push(sql`i.parentId = 0`)
  if (!isRMA) all.push(sql`i.isPriceLevel IS NOT 1`)
  if (warehouse > 0) {
    all.push(sql`EXISTS (SELECT 1 FROM cInventoryItem WHERE cItemId = ${stockItem()} AND cWarehouseId = ${warehouse})`)
  }
  if (warehouse < 0) all.push(sql`i.inventory = 1`)
  return joinSql(all, ' AND ')
}

function stock({ warehouse }: ProductRequest): Sql {
  if (warehouse <= 0) return sql`i.inStock`
  // The device's own movements have happened, whatever its clock says.
  const running = sql`coalesce((SELECT runningQty FROM cInventoryItem
    WHERE cItemId = ${stockItem()} AND cWarehouseId = ${warehouse}
    AND (cInventoryItemDate <= ${iZOR.now()} OR cInventoryItemId < 0)
    ORDER BY ${raw(newestMovementFirst)} LIMIT 1), 0)`
  return isZOR ? sql`iif(i.parentId > 0, ${running} * 1.0 / max(i.packSize, 1), ${running})` : running
}

/** A found product, as the database gives it. */
export interface ProductRow {
  cItemId: number
  code: string | null
  itemName: string | null
  itemGroup: string | null
  listPrice: number | null
  msrp: number | null
  miscAmount: number | null
  packSize: number
  inStock: number | null
  minPrice: number | null
  priceLock: number | null
  totalRecords?: number
  [column: string]: SqlValue | undefined
}

const ownColumns = [
  'cItemId', 'code', 'msrp', 'miscAmount', 'upcCode', 'packSize', 'inSpecial', 'imageName', 'cItemRatingId', 'parentId',
  'expectedDate', 'unitType', 'minPrice', 'isNew', 'unitWeight', 'grossWeight', 'tax1Exempt', 'tax2Exempt', 'priceLock',
]

/** The columns of a found product; lists can be ordered by any of them. */
const productColumns = (request: ProductRequest): Record<string, Sql> => ({
  ...Object.fromEntries(ownColumns.map((name) => [name, raw(`i.${name}`)])),
  itemName: sql`i.name`,
  itemGroup: request.isRMA
    ? sql`'INV#: ' || found.invoiceId || ', DATE: ' || substr(found.invoiceDate, 1, 10)`
    : sql`g.name`,
  note: request.isRMA ? sql`found.invoiceId` : sql`i.note`,
  listPrice: priceOf(request),
  inStock: stock(request),
})

/** What the list is ordered by: for returns the product and its newest invoice, else the company's own order. */
function orderKeys({ isRMA }: ProductRequest, columns: Record<string, Sql>): Sql[] {
  if (isRMA) return [columns.itemName]
  const fields = iZOR.getOrderPrintSortField().split(',').map((name) => name.trim())
  return [sql`i.sortId`, ...fields.filter((name) => Object.hasOwn(columns, name)).map((name) => columns[name])]
}

/** What a customer may return: each item once for every invoice that it was bought on. */
const returnable = ({ account }: ProductRequest): Sql => sql`JOIN (
  SELECT cItemId, invoiceId, max(invoiceDate) AS invoiceDate, max(price) AS returnPrice
  FROM cRMAItem WHERE active = 1 AND cAccountId = ${account}
  GROUP BY invoiceId, cItemId) bought ON bought.cItemId = i.cItemId`

export async function searchProductsBCF(search: ProductSearch): Promise<QueryResult> {
  const request = readRequest(search)
  const size = pageSizeOf(search)
  const columns = productColumns(request)
  const keys = orderKeys(request, columns)
  const bought = request.isRMA
    ? sql`invoiceId, invoiceDate, returnPrice`
    : sql`NULL AS invoiceId, NULL AS invoiceDate, NULL AS returnPrice`
  const order = raw([...keys.map((_, index) => `key${index}`), 'invoiceDate DESC', 'id'].join(', '))
  const total = search.itemTotalPages ? sql`NULL` : sql`(SELECT count(*) FROM found)`
  // Comparing texts takes longer than keeping what was found for the count; listing everything doesn't.
  const kept = raw(search.filterValue || request.isRMA ? 'MATERIALIZED' : 'NOT MATERIALIZED')
  return database.getData(sql`
    WITH found AS ${kept} (
      SELECT i.rowid AS id, ${bought}, ${joinSql(keys.map((key, index) => sql`${key} AS ${raw(`key${index}`)}`))}
      FROM cItem i JOIN cItemGroup g ON g.cItemGroupId = i.cItemGroupId ${request.isRMA ? returnable(request) : raw('')}
      WHERE ${conditions(request)})
    SELECT ${joinSql(Object.entries(columns).map(([name, value]) => sql`${value} AS ${raw(name)}`))},
    ${total} AS totalRecords
    FROM (SELECT * FROM found ORDER BY ${order} LIMIT ${size} OFFSET ${(search.itemCurrPage || 0) * size}) found
    JOIN cItem i ON i.rowid = found.id JOIN cItemGroup g ON g.cItemGroupId = i.cItemGroupId
    ORDER BY ${order}`)
}

const attributeNames = (table: string, label: string, items: Sql): Sql => sql`
  SELECT cItemId, ${label}, entry.name, 0 FROM cItem JOIN ${raw(table)} entry USING (${raw(`${table}Id`)})
  WHERE cItemId IN (${items})`

/** The custom values of the products that the step before has found. */
export async function searchProductsMiscBCF(_: unknown, [found]: [QueryResult]): Promise<QueryResult> {
  const items = list([...new Set(found.records<ProductRow>().map(({ cItemId }) => cItemId))])
  // The company names those of its attributes that it uses.
  const named = ['cItemMisc1', 'cItemMisc2', 'cItemMisc3'].filter((table) => GetSetting(table))
  return database.getData(sql`${joinSql([
    fieldValues(fieldsOf.items, items),
    ...named.map((table) => attributeNames(table, GetSetting(table), items)),
    attributeNames('cItemRating', Lang.trans('Rating'), items),
  ], ' UNION ')} ORDER BY pkId, name, value`)
}

export interface ItemParams {
  cItemId: number
}

/** What items cost a customer: as the product list says, and as their template does, where they have one. */
export async function getItemPricesBCF(
  { items, ...search }: ProductSearch & { items: number[] },
): Promise<QueryResult> {
  const request = readRequest(search)
  return database.getData(sql`SELECT i.cItemId, ${priceOf(request)} AS listed,
      (SELECT CurrentPrice FROM cCustomerTemplate WHERE active = 1 AND cItemId = i.cItemId
      AND cAccountId = ${request.account}) AS usual
    FROM cItem i WHERE i.cItemId IN (${list(items)})`)
}

/** An active item with its list price, whoever it is for. */
export async function getProductByIdBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT ${joinSql(ownColumns.map((name) => raw(`i.${name}`)))},
      i.name AS itemName, g.name AS itemGroup, i.listPrice, i.inStock, i.note
    FROM cItem i JOIN cItemGroup g ON g.cItemGroupId = i.cItemGroupId WHERE i.active = 1 AND i.cItemId = ${cItemId}`)
}
