/*
 * Answers two requests from the local database: the products that an activity's lines lead to, and
 * the promotions of a chain. Each command pairs a function that runs the query with one that
 * shapes the rows for the screen. The product search chooses between two queries, which share
 * their column list and their joins so that both yield the same row. Its result is also loaded
 * into ZORRovo.CatalogStore, while promotions are simply returned.
 */
import { activityType } from '../../database/activityCodes'
import { formatDate, formatMoney } from '../../database/formats'
import type { Product } from '../../database/models'
import { isOnSpecial, today } from '../../database/validToday'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { sql, type Sql, type SqlValue } from '../../framework/sql'
import { ZORRovo } from '../../framework/zorRovo'

/** Pictures for the activities of visits, and what chains have promoted. */

interface CatalogSearch {
  /** A custom scan; any other is a commitment survey. */
  cActivityTypeId: number
  /**
   * The activity whose active lines name the products.
   */
  cActivityId: number
  /** The customer, for what was recorded there before. */
  cAccountId: number
  /** Of a commitment survey: who sells the products. */
  vendor?: number
  /** Of a commitment survey: only this group. */
  cItemGroupId?: number
}

/**
 * Counts on the aliases item, groups, line and history, so a query that uses it must define all
 * four. The two queries join different history tables under that last name. Without a history row
 * inStock is 0, not null.
 */
const item = sql`item.cItemId, item.cItemGroupId, item.code, item.name, groups.name AS category, item.listPrice,
  item.upcCode, item.packSize, ${isOnSpecial('item.cItemId')} AS inSpecial, item.imageName, item.note, item.minPrice,
  item.isNew, line.cActivityDetailId AS misc5, coalesce(history.resultValueH3, 0) AS inStock`
/**
 * The start of a FROM clause, to which the callers add their own joins. These are inner joins: a
 * line drops out when it is inactive, when its product is inactive or when the product's group is
 * missing.
 */
const activeLines = (cActivityId: number): Sql => sql`cActivityDetail line
  JOIN cItem item ON item.cItemId = line.cItemId AND item.active = 1
  JOIN cItemGroup groups ON groups.cItemGroupId = item.cItemGroupId
  AND line.active = 1 AND line.cActivityId = ${cActivityId}`

/** In the order in which the scan lists its lines. */
const scanned = ({ cActivityId, cAccountId }: CatalogSearch): Sql => sql`
  SELECT ${item}, '' AS misc1, '' AS misc2, '' AS misc3, '' AS misc4 FROM ${activeLines(cActivityId)}
  LEFT JOIN cActivityResultScanHistory history ON history.cItemId = line.cItemId AND history.cAccountId = ${cAccountId}
  ORDER BY groups.name, line.details, line.cActivityDetailId`

/**
 * Lines need a row of terms to appear here. EXISTS tests the vendor without joining, so a product
 * with several prices from one vendor is not repeated. Group 0 means no restriction: 0 IN (0, 3)
 * holds for any group, while 2 IN (0, 3) fails. Without a vendor, 0 is looked up as the account.
 */
const committed = ({ cActivityId, cAccountId, vendor = 0, cItemGroupId = 0 }: CatalogSearch): Sql => sql`
  SELECT ${item}, terms.decVal AS misc1, terms.decVal2 AS misc2, terms.dateVal AS misc3, terms.varVal AS misc4
  FROM ${activeLines(cActivityId)}
  JOIN cActivityDetailMisc terms ON terms.cActivityDetailId = line.cActivityDetailId
  LEFT JOIN cActivityResultDetailHistory history
    ON history.cActivityDetailId = line.cActivityDetailId AND history.cAccountId = ${cAccountId}
  WHERE EXISTS (SELECT 1 FROM cItemVendor sold
      WHERE sold.cItemId = item.cItemId AND sold.cAccountId = ${vendor} AND sold.price > 0.1)
    AND ${cItemGroupId} IN (0, item.cItemGroupId)
  ORDER BY terms.dateVal, item.cItemId`

async function searchCatalogBCF(search: CatalogSearch): Promise<QueryResult> {
  // Any type but a custom scan gets the query for commitments, so a new type needs its own branch
  // here.
  return database.getData(search.cActivityTypeId === activityType.customScan ? scanned(search) : committed(search))
}

/**
 * Names just the two prices that are worked on; the other columns pass through as they come.
 */
interface CatalogRow extends Record<string, SqlValue> {
  listPrice: number | null
  minPrice: number | null
}

/** The pictures that the open activity leads to. */
function searchCatalogResultsVCF([found]: [QueryResult]): Product[] {
  // The minimum never exceeds the list price: 12 against a list price of 10 becomes 10. Without a
  // list price the minimum is compared with itself and stays. A missing minimum becomes an empty
  // text, since Math.min would take null for 0.
  const products = found
    .records<CatalogRow>()
    .map(({ listPrice, minPrice, ...row }): Product => ({
      ...row,
      price: formatMoney(listPrice),
      minPrice: minPrice === null ? '' : Math.min(minPrice, listPrice ?? minPrice),
    }))
  // The store has to exist before the search is run; the exclamation mark merely tells the type
  // checker so.
  ZORRovo.CatalogStore!.load(products)
  return products
}

interface PromotionSearch {
  /** The chain. */
  cAccountId: number
  /** 1 calendar, 2 new items, 3 push items, 4 distribution. */
  type: number
}

/** Ends today at the earliest. */
async function getItemPromoDataBCF({ cAccountId, type }: PromotionSearch): Promise<QueryResult> {
  // The product's active flag is tested in the join and not in WHERE. There it would remove the
  // promotions of inactive products; here they stay and merely have no picture.
  return database.getData(sql`SELECT promotion.*, item.imageName FROM cItemPromoCal promotion
    LEFT JOIN cItem item ON item.cItemId = promotion.cItemId AND item.active = 1
    WHERE promotion.active = 1 AND promotion.cAccountId = ${cAccountId} AND cItemPromoCalTypeId = ${type}
      AND endDate >= ${today}
    ORDER BY cItemPromoCalId`)
}

/** A row of a chain's promotion calendar. Its amounts are texts, as the office wrote them. */
export interface Promotion extends Record<
  'unitCost' | 'retail' | 'discount' | 'netCost' | 'salePrice' | 'grossProfit' | 'miscText' | 'miscText2',
  string | null
> {
  cItemPromoCalId: number
  cItemPromoCalTypeId: number
  cItemId: number
  name: string
  code: string
  upcCode: string
  /**
   * This and the two dates below are already formatted for display, so they can no longer be
   * compared or sorted as dates.
   */
  startDate: string
  endDate: string
  miscDate: string
  miscQty: number | null
  /** The product's picture. */
  fileName: string | null
}

/**
 * Takes imageName out of the row and hands it on as fileName, which is null when the join found no
 * active product.
 */
function getItemPromoDataVCF([found]: [QueryResult]): Promotion[] {
  return found
    .records<Promotion & { imageName: string | null }>()
    .map(({ imageName, ...row }) => ({
      ...row,
      startDate: formatDate(row.startDate),
      endDate: formatDate(row.endDate),
      miscDate: formatDate(row.miscDate),
      fileName: imageName,
    }))
}

/**
 * Runs on import, so a module that sends these requests needs this one loaded first. The array
 * holds the queries, and their results reach the second function as a tuple in the same order.
 */
const catalogCommands = registerCommands({
  searchCatalog: command([searchCatalogBCF], searchCatalogResultsVCF),
  getItemPromoData: command([getItemPromoDataBCF], getItemPromoDataVCF),
})

/**
 * Merges the commands into the shared interface, which lets handleRequest check their names,
 * parameters and results.
 */
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof catalogCommands> {}
}
