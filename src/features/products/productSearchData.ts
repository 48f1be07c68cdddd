import { formatPrice, formatStock } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Product } from '../../database/models'
import { selected } from '../../database/rows'
import { columnsOf } from '../../database/schema'
import { GetSetting } from '../../database/settings'
import { newestMovementFirst } from '../../database/stockLedger'
import { isOnSpecial } from '../../database/validToday'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isZOR } from '../../framework/environment'
import { joinSql, raw, sql, type Sql, type SqlValue } from '../../framework/sql'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { fieldValues, valuesIn, type FieldValue } from '../customFields/customFieldData'
import { fieldsOf } from '../customFields/fieldCodes'
import { priceOf } from './priceSources'
import { conditions, inStock, stockItem } from './productConditions'
import { pageSizeOf, readRequest, type ProductRequest, type ProductSearch } from './productRequest'

function stock({ warehouse }: ProductRequest): Sql {
  if (warehouse <= 0) return inStock()
  // The device's own movements have happened, whatever its clock says.
  const running = sql`coalesce((SELECT runningQty FROM cInventoryItem
    WHERE cItemId = ${stockItem()} AND cWarehouseId = ${warehouse}
      AND (datetime(cInventoryItemDate) <= datetime(${iZOR.now()}) OR cInventoryItemId < 0)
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
  /** Only searches ask for them. */
  custom?: string
  totalRecords?: number
  [column: string]: SqlValue | undefined
}

/** What the item itself says, whatever it is asked for. */
const itemColumns = Object.fromEntries(columnsOf('cItem').map((name) => [name, raw(`i.${name}`)]))

const invoice = (): Sql => sql`format(${fill(Lang.trans('INV#: {}, DATE: {}'), '%s', '%s')},
  found.invoiceId, substr(found.invoiceDate, 1, 10))`

const attribute = (table: string, label: string): Sql =>
  sql`SELECT ${label}, name, 0 FROM ${raw(table)} WHERE ${raw(`${table}Id = i.${table}Id`)}`

/** The company's own fields, and those of its attributes that it has named. */
function customValues(): Sql {
  const named = ['cItemMisc1', 'cItemMisc2', 'cItemMisc3'].filter((table) => GetSetting(table))
  const attributes = named.map((table) => attribute(table, GetSetting(table)))
  return fieldValues(fieldsOf.items, sql`i.cItemId`, [...attributes, attribute('cItemRating', Lang.trans('Rating'))])
}

/** The columns of a found product; lists can be ordered by any of them. */
const productColumns = (request: ProductRequest): Record<string, Sql> => ({
  ...itemColumns,
  itemName: sql`i.name`,
  itemGroup: request.isRMA ? invoice() : sql`g.name`,
  inSpecial: isOnSpecial(),
  note: request.isRMA ? sql`found.invoiceId` : sql`i.note`,
  listPrice: priceOf(request),
  inStock: stock(request),
  custom: customValues(),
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
    SELECT ${selected(columns)}, ${total} AS totalRecords
    FROM (SELECT * FROM found ORDER BY ${order} LIMIT ${size} OFFSET ${(search.itemCurrPage || 0) * size}) found
    JOIN cItem i ON i.rowid = found.id JOIN cItemGroup g ON g.cItemGroupId = i.cItemGroupId
    ORDER BY ${order}`)
}

/** A product as lists show it: its price is a money text, its stock is told in cases and units. */
export interface ListedProduct extends Product {
  cItemId: number
  code: string
  name: string
  category: string
  price: string
  minPrice: number | null
  packSize: number
  inStock: string | number
  imageName: string | null
  note: string | number | null
  custom: FieldValue[]
}

interface ProductPage {
  records: ListedProduct[]
  /** "2 of 7" */
  title: string
  /** All products found; while paging, those on the page. */
  count: number
  itemTotalPages: number
}

/** A special price may lie below what is otherwise the least. */
const lowest = (price: number | null, minPrice: number | null): number | null =>
  minPrice === null || price === null ? minPrice : Math.min(price, minPrice)

/** What is shown of a product wherever it was found. */
export const shared = (row: ProductRow) => ({
  ...row,
  code: row.code ?? '',
  msrp: row.msrp || 0,
  inStock: formatStock(row.inStock, row.packSize),
  imageName: row.imageName as string | null,
  note: row.note ?? null,
  minPrice: lowest(row.listPrice, row.minPrice),
  priceLock: Number(row.priceLock === 1),
  custom: valuesIn(row.custom ?? '[]'),
})

const toListed = (row: ProductRow): ListedProduct => ({
  ...shared(row),
  name: row.itemName || 'NA',
  category: row.itemGroup ?? '',
  price: formatPrice(row.listPrice),
  miscAmount: formatPrice(row.miscAmount),
})

function searchProductsResultsVCF([found]: [QueryResult], search: ProductSearch): ProductPage {
  const rows = found.records<ProductRow>()
  const count = search.itemTotalPages ? rows.length : (rows[0]?.totalRecords ?? 0)
  const itemTotalPages = search.itemTotalPages || Math.max(1, Math.ceil(count / pageSizeOf(search)))
  return {
    records: rows.map(toListed),
    title: `${(search.itemCurrPage || 0) + 1} ${Lang.trans('of')} ${itemTotalPages}`,
    count,
    itemTotalPages,
  }
}

const productSearchCommands = registerCommands({
  searchProducts: command([searchProductsBCF], searchProductsResultsVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof productSearchCommands> {} }
