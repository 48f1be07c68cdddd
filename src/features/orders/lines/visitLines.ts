/*
 * Builds the SQL that turns the records of a store visit into document lines: a suggested order,
 * the counted goods that the visit's other documents do not cover yet, and the full content of a
 * customer's racks. Nothing is run here. The exported functions choose a source and pass its
 * columns, joins and order to newLines, while the smaller pieces supply conditions and fallback
 * values. These pieces rely on table aliases such as detail, i and child, so each works only
 * inside a query that joins the tables it names.
 */
import { activityType } from '../../../database/activityCodes'
import { documentType, unitType } from '../../../database/documentCodes'
import { iZOR } from '../../../database/iZOR'
import { isOnSpecial } from '../../../database/validToday'
import { isZORPlus } from '../../../framework/environment'
import { joinSql, list, raw, sql, type Sql } from '../../../framework/sql'
import { activeItems, fromVendor, inItemOrder, itemOrder, newLines, sortsByGroup } from './lineQuery'

/** Lines from what was scanned and counted in a store visit. Two scans may look for a product, which lacks once. */

const scanned = (visit: number): Sql => sql`FROM cActivityResult result
  JOIN cActivityResultDetail detail ON detail.cActivityResultId = result.cActivityResultId
    AND result.cAccountStartEndTimeId = ${visit} AND result.cActivityTypeId = ${activityType.productScan}
  JOIN cItem i ON i.cItemId = detail.cItemId AND i.active = 1 JOIN cItemGroup g ON g.cItemGroupId = i.cItemGroupId`

const item = raw('i.cItemId')

/** A scanned item stands for the items that it is sold as. */
const soldAs = sql`LEFT JOIN cItem child ON child.parentId = i.cItemId AND child.active = 1`
/**
 * Takes the child's value, or the item's own if it has no active child or the child's column is
 * null. It needs the soldAs join, which gives one row for each child: an item with two active
 * children is sold as two items.
 */
const sold = (column: string): Sql => raw(`coalesce(child.${column}, i.${column})`)

/** A product has several codes, of which offices leave some empty. */
const firstCode = (...codes: Sql[]): Sql =>
  sql`coalesce(${joinSql(codes.map((code) => sql`nullif(${code}, '')`))}, '')`

/**
 * An aggregate, so it belongs in a grouped query: 1 as soon as one answer in the group has a
 * miscValue of 0, otherwise empty text.
 */
const marked = raw("iif(max(detail.miscValue = 0), 1, '')")

export interface SuggestedOrder {
  visit: number
  /** The chain that the customer belongs to: its codes and prices. */
  chain: number
  /** Only these items; all when empty. */
  items?: number[]
}

/**
 * Takes items that were answered with 1 or marked with a miscValue of 0. Grouping by item folds
 * repeated scans into one line, and the quantity is 1 however often the item was scanned. The
 * vendor's code and price go before the item's own.
 */
function suggestedPlus({ visit, items = [] }: SuggestedOrder): Sql {
  // Without items the condition is left out altogether, since an IN with an empty list would match
  // nothing.
  const only = items.length ? sql`AND i.cItemId IN (${list(items)})` : raw('')
  return newLines(
    {
      code: firstCode(fromVendor('vendorCode', item), raw('i.code')), qty: raw('1'), misc: marked,
      price: sql`coalesce(${fromVendor('price', item)}, i.listPrice)`,
    },
    sql`${scanned(visit)} WHERE (detail.resultValue = 1 OR detail.miscValue = 0) ${only}
      GROUP BY i.cItemId`,
    raw('i.name'),
  )
}

/**
 * The inner join on the chain's codes drops scanned items that the chain has no code for. Unlike
 * suggestedPlus, it looks only at a resultValue of 1, so a mark alone brings no line, and it does
 * not heed items.
 */
const suggestedByChain = ({ visit, chain }: SuggestedOrder): Sql => newLines(
  { code: raw('chain.code'), qty: raw('1'), misc: raw('chain.vendorName'), price: raw('chain.price') },
  sql`${scanned(visit)} JOIN cItemChainCode chain ON chain.cItemId = i.cItemId AND chain.cAccountId = ${chain}
    WHERE detail.resultValue = 1 GROUP BY i.cItemId`,
  raw('chain.vendorName, i.name'),
)

/**
 * The max turns several matching rows into one value and no row into null, so that the coalesce
 * around it can go on to the next source.
 */
const chainValue = (column: string, item: Sql, chain: number): Sql =>
  sql`(SELECT max(${raw(column)}) FROM cItemChainCode WHERE cItemId = ${item} AND cAccountId = ${chain})`

/**
 * Counts only the rows of a group that meet the condition. An item that lacks in three places of a
 * department thus gets a quantity of 3 there, in one line.
 */
const answers = (condition: string): Sql => raw(`count(*) FILTER (WHERE ${condition})`)

/** What lacks on the racks: one line for each department and item. An answer is about one place, not about its item. */
const missingOnRacks = ({ visit }: SuggestedOrder): Sql => sql`
  SELECT position.deptCode, g.name AS groupName, ${itemOrder} AS sortKey, i.cItemId,
    ${firstCode(raw('max(position.chainCode)'), raw('i.code'))} AS code, ${answers('detail.resultValue = 1')} AS qty,
    coalesce(nullif(${answers('detail.miscValue = 0')}, 0), '') AS misc, i.listPrice AS price
  FROM cActivityResult result
  JOIN cActivityResultDetail detail ON detail.cActivityResultId = result.cActivityResultId
  AND result.cAccountStartEndTimeId = ${visit}
    AND result.cActivityTypeId IN (${activityType.productScan}, ${activityType.rackAuthorization})
    AND (detail.resultValue = 1 OR detail.miscValue = 0)
  JOIN cActivityRackXref rack ON rack.cActivityRackXrefId = result.miscId AND rack.cActivityId = result.cActivityId
  JOIN cItemRetailRackLocationItemXref position ON position.cItemRetailRackLocationItemXrefId = detail.cActivityDetailId
    AND position.cItemRetailRackLocationXrefId = rack.cItemRetailRackLocationXrefId
  JOIN cItem i ON i.cItemId = detail.cItemId AND i.active = 1 JOIN cItemGroup g ON g.cItemGroupId = i.cItemGroupId
  GROUP BY position.deptCode, i.cItemId`

/** Vendors mark with this price the items that they are asked for first. */
const preferredVendor = (column: string): Sql => sql`(SELECT max(${raw(column)}) FROM cItemVendor vendor
  JOIN cAccount account ON account.cAccountId = vendor.cAccountId
  WHERE vendor.price = 0.01 AND vendor.cItemId = i.cItemId)`

/**
 * Its columns must keep the order of those in missingOnRacks: UNION pairs them by position and
 * takes their names from the first query. Scans know no department, so that column is empty, and
 * the quantity is 1 for each item sold, however many scans found it lacking.
 */
function missingInScans({ visit, chain }: SuggestedOrder): Sql {
  // Adding 0 makes the comparison numeric. SQLite ranks text above any number, so a miscValue2
  // stored as the text '0' could otherwise count as greater than 0.
  const isMissing = iZOR.isKIVGrocery()
    ? raw('(detail.resultValue = 1 OR detail.miscValue2 + 0 > 0)')
    : raw('detail.resultValue = 1')
  // The misc column carries either the scan mark or a vendor's name: the chain's, then that of the
  // preferred vendor, then 'N/A'.
  const note = iZOR.scanMarkInsteadOfVendor()
    ? marked
    : sql`coalesce(${chainValue('vendorName', item, chain)}, ${preferredVendor('account.name')}, 'N/A')`
  // The chain's code wins, then the preferred vendor's, then the item's own. The first two are
  // looked up for the item that was scanned, only the last for the one that it is sold as.
  const code = firstCode(chainValue('code', item, chain), preferredVendor('vendor.vendorCode'), sold('code'))
  return sql`SELECT '', g.name, ${itemOrder}, ${sold('cItemId')}, ${code}, 1, ${note}, ${sold('listPrice')}
    ${scanned(visit)} ${soldAs} WHERE ${isMissing} GROUP BY ${sold('cItemId')}`
}

/**
 * The first case that applies decides, and only suggestedPlus heeds the list of items. The general
 * case joins rack answers and scans with UNION, which drops a row only if it equals another in
 * every column: an item found by both ways with different departments or quantities keeps both
 * lines. The outer join to cItem gives newLines the alias i that the inner queries keep to
 * themselves.
 */
export function suggestedOrder(source: SuggestedOrder): Sql {
  if (isZORPlus) return suggestedPlus(source)
  if (iZOR.isTulk()) return suggestedByChain(source)
  return newLines(
    {
      code: raw('found.code'), qty: raw('found.qty'), misc: raw('found.misc'), price: raw('found.price'),
      deptCode: raw('found.deptCode'),
    },
    sql`FROM (${missingOnRacks(source)} UNION ${missingInScans(source)}) found
      JOIN cItem i ON i.cItemId = found.cItemId`,
    sql`found.deptCode, found.sortKey ${raw(sortsByGroup() ? ', found.groupName' : '')}`,
  )
}

export interface CountedGoods {
  visit: number
  /**
   * Both the type of the document to fill and the type of those whose lines are subtracted from
   * the count.
   */
  OrderTypeId: number
}

/**
 * Lines in units become cases: 6 units at a pack size of 12 are 0.5. The 1.0 prevents integer
 * division, and max keeps a pack size of 0 from dividing by zero. With 3 counted, stillNeeded gets
 * 2.5 and cuts it to 2 whole cases. It rounds to four places before that, so that a 2 which
 * arithmetic left as 1.9999999 is not cut to 1.
 */
const inCases = raw(
  `iif(line.cUnitTypeId = ${unitType.units}, line.qty * 1.0 / max(sold.packSize, 1), line.qty)`,
)

/** Other documents of the visit have some of the goods: the next one brings the rest, in whole cases. */
const stillNeeded = ({ visit, OrderTypeId }: CountedGoods): Sql => sql`CAST(round(detail.miscValue - (
  SELECT coalesce(sum(${inCases}), 0) FROM OrderReq document
  JOIN ItemXref line USING (OrderReqId) JOIN cItem sold ON sold.cItemId = line.cItemId
  WHERE document.accountStartEndTimeId = ${visit} AND document.OrderTypeId = ${OrderTypeId}
    AND coalesce(document.void, 0) = 0 AND line.qty > 0 AND i.cItemId IN (sold.cItemId, sold.parentId)), 4) AS INTEGER)`

/** What the visit counted as needed. Vendors ask their own price for it; otherwise it is sold like what is typed. */
export const countedInVisit = (goods: CountedGoods): Sql => newLines(
  {
    cItemId: sold('cItemId'), code: sold('code'), upcCode: sold('upcCode'), name: sold('name'),
    packSize: sold('packSize'), parentId: sold('parentId'), weight: sold('unitWeight'),
    grossWeight: sold('grossWeight'), priceLock: sold('priceLock'), inSpecial: isOnSpecial(sold('cItemId').text),
    qty: stillNeeded(goods),
    ...(goods.OrderTypeId === documentType.suggestedOrder
      ? { price: sql`coalesce(${fromVendor('price', raw('child.cItemId'))}, child.listPrice, i.listPrice)` }
      : { price: sold('listPrice'), miscAmount: sold('miscAmount') }),
  },
  sql`${scanned(goods.visit)} ${soldAs} WHERE CAST(detail.miscValue AS INTEGER) > 0 AND ${stillNeeded(goods)} > 0`,
  inItemOrder(),
)

export interface RackSource {
  visit: number
  cAccountId: number
  /** One rack assignment; all of the account's when left out. */
  cActivityRackXrefId?: number
}

/** Everything that stands on the customer's racks; the visit says what lacks. */
export function onRacks({ visit, cAccountId, cActivityRackXrefId }: RackSource): Sql {
  // Serves as the line number and, except for KIV grocery, as the sort order too.
  const place = raw('location.cItemRetailRackId + position.row + position.col')
  // History comes from the customer's template. An item that is not in it gets null here but keeps
  // its line, as this is a subquery and not a join.
  const usual = (column: string): Sql =>
    sql`(SELECT ${raw(column)} FROM cCustomerTemplate WHERE cAccountId = ${cAccountId} AND cItemId = i.cItemId)`
  // EXISTS yields 1 or 0, which is used directly as the quantity: 1 where the visit found the
  // place lacking, 0 elsewhere. It compares the position on the rack and not the item, so an item
  // that stands in two places can lack in one of them only.
  const lacks = sql`EXISTS (SELECT 1 FROM cActivityResult result
    JOIN cActivityResultDetail detail USING (cActivityResultId)
    WHERE result.cAccountStartEndTimeId = ${visit} AND result.miscId = rack.cActivityRackXrefId
    AND result.cActivityId = rack.cActivityId AND detail.resultValue = 1
      AND detail.cActivityDetailId = position.cItemRetailRackLocationItemXrefId)`
  // A rack price of 0 counts as none and gives way to the list price. Without a rack assignment
  // the last condition becomes TRUE, so that the AND before it still has something to join.
  return newLines(
    {
      itemlinenumber: place, code: firstCode(raw('position.chainCode'), raw('i.code')), qty: lacks,
      misc: raw('location.cItemRetailRackId'), price: raw('coalesce(nullif(position.price, 0), i.listPrice)'),
      miscAmount: raw('i.miscAmount'), cWarehouseId: raw('1'), deptCode: raw('position.deptCode'),
      qty1: usual('QtyH1'), qty2: usual('QtyH2'), H1: usual('HistDate1'), H2: usual('HistDate2'),
      lastprice: usual('LastPrice'),
    },
    sql`${activeItems} JOIN cItemRetailRackLocationItemXref position ON position.cItemId = i.cItemId
      AND position.active = 1
      JOIN cItemRetailRackLocationXref location USING (cItemRetailRackLocationXrefId)
      JOIN cActivityRackXref rack ON rack.cItemRetailRackLocationXrefId = location.cItemRetailRackLocationXrefId
      AND rack.active = 1
      WHERE rack.cAccountId = ${cAccountId}
      AND ${cActivityRackXrefId ? sql`rack.cActivityRackXrefId = ${cActivityRackXrefId}` : raw('TRUE')}`,
    iZOR.isKIVGrocery() ? raw('g.name') : place,
  )
}
