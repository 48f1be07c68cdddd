import { raw, sql, type Sql, type SqlValue } from '../framework/sql'
import { documentType, MAIN_WAREHOUSE } from './documentCodes'
import { iZOR } from './iZOR'
import { hasData } from './officeData'
import { ownKey } from './ownKey'

/**
 * The device's side of the stock ledger. Its entries have negative keys, the office's positive ones. All are statements
 * for the script that stores the document, so that stock and document can't part.
 */

/**
 * Orders movements of stock, the newest first, also those of two time zones: an index holds their moments. Those of one
 * document share a time stamp: then the device's own entries, whose keys run down from -1, are newer than the office's,
 * and the one written last is the newest.
 */
export const newestMovementFirst =
  'datetime(cInventoryItemDate) DESC, cInventoryItemId > 0, abs(cInventoryItemId) DESC'
const newestFirst = raw(newestMovementFirst)

/** The stock of an item in a warehouse, in cases. */
export const currentStock = (item: SqlValue | Sql, warehouse: SqlValue | Sql): Sql => sql`coalesce((
  SELECT newest.runningQty FROM cInventoryItem newest
  WHERE newest.cItemId = ${item} AND newest.cWarehouseId = ${warehouse}
  ORDER BY ${newestFirst} LIMIT 1), 0)`

const nextKey = (): Sql => ownKey('cInventoryItem')

/**
 * What is posted now is the newest, even when the clock is behind the office's: otherwise the
 * next posting wouldn't count it.
 */
function postedAt(item: SqlValue | Sql, warehouse: SqlValue | Sql): Sql {
  const now = iZOR.now()
  return sql`coalesce((
    SELECT later.cInventoryItemDate FROM cInventoryItem later
    WHERE later.cItemId = ${item} AND later.cWarehouseId = ${warehouse}
      AND datetime(later.cInventoryItemDate) > datetime(${now})
    ORDER BY ${newestFirst} LIMIT 1), ${now})`
}
const columns = raw(`cInventoryItemId, cInventoryItemSourceId, cInventoryItemAdjustTypeId, pkId, cItemId,
  cInventoryItemDate, cWarehouseId, refNumber, quantity, runningQty`)

/** Whether this device counts stock. Without a ledger to follow, a posting would make up an item's stock. */
export const keepsLedger = (): boolean => hasData('InventoryItem')

const ownWarehouse = sql`coalesce((SELECT nullif(CAST(parameter AS INTEGER), 0) FROM cConfig
  WHERE name = 'WarehouseId' COLLATE NOCASE), ${MAIN_WAREHOUSE})`
/** For a new ledger, or another van: also one whose number is stored in the same script. */
export const stockOfProducts = sql`UPDATE cItem SET inStock = ${currentStock(raw('cItem.cItemId'), ownWarehouse)}`

export interface Movement {
  source: number
  kind: number
  /** The `ItemXrefId` of the line that moves the stock. */
  line: number | Sql
  item: number
  warehouse: number
  /** In cases: positive into stock. Of a count, the stock itself. */
  quantity: number
  isCount?: boolean
  refNumber?: string
}

/** Twelve twelfths are one case, though not to a computer. */
const wholeCases = (stock: Sql): Sql =>
  sql`(SELECT iif(abs(cases - round(cases)) < 0.0001, round(cases), cases) FROM (SELECT ${stock} AS cases))`

/** What a line has posted on this device; the last posted have the lowest keys. */
export const entryOf = (line: number | Sql): Sql => sql`cInventoryItemId < 0 AND pkId = ${line}`

/** Of the entries that a line wrote, the last one stands for all. */
const dropEarlier = (line: number | Sql): Sql => sql`DELETE FROM cInventoryItem WHERE ${entryOf(line)}
  AND cInventoryItemId > (SELECT min(cInventoryItemId) FROM cInventoryItem WHERE ${entryOf(line)})`

/** Lists show the main warehouse's stock without reading the ledger. */
function showInLists(line: number | Sql): Sql {
  const main = iZOR.getWarehouseId()
  return sql`UPDATE cItem SET inStock = ${currentStock(raw('cItem.cItemId'), main)}
    WHERE cItemId IN (SELECT cItemId FROM cInventoryItem WHERE ${entryOf(line)} AND cWarehouseId = ${main})`
}

const withList = (line: number | Sql, statements: Sql[]): Sql[] =>
  (keepsLedger() ? [...statements, showInLists(line)] : statements)

/** Cases and pieces, packs and what is in them: what a count found of one stock belongs together. */
const countedBeside = (line: number | Sql, item: number, warehouse: number): Sql => sql`coalesce((
  SELECT sum(beside.quantity) FROM cInventoryItem beside
    JOIN ItemXref other ON other.ItemXrefId = beside.pkId AND other.ItemXrefId <> ${line}
    JOIN ItemXref own ON own.ItemXrefId = ${line} AND own.OrderReqId = other.OrderReqId
  WHERE beside.cInventoryItemId < 0 AND beside.cItemId = ${item} AND beside.cWarehouseId = ${warehouse}), 0)`

/** What the entry `own` has moved of today's stock: nothing, once a count has restated it. */
const stillMoved = (moved: Sql): Sql => sql`iif(EXISTS (SELECT 1 FROM cInventoryItem later
    JOIN ItemXref ON ItemXrefId = later.pkId JOIN OrderReq USING (OrderReqId)
  WHERE later.cItemId = own.cItemId AND later.cWarehouseId = own.cWarehouseId
    AND later.cInventoryItemId < own.cInventoryItemId
    AND OrderTypeId = ${documentType.physicalCount} AND void = 0), 0, ${moved})`

/**
 * Posts what a line moves. A line that was posted before moves the difference only, so posting twice is posting once.
 */
export function post({ source, kind, line, item, warehouse, quantity, isCount, refNumber }: Movement): Sql[] {
  const posted = sql`(SELECT ${stillMoved(raw('quantity'))} FROM cInventoryItem own WHERE ${entryOf(line)})`
  const running = wholeCases(isCount
    ? sql`${quantity} + ${countedBeside(line, item, warehouse)}`
    : sql`${currentStock(item, warehouse)} + ${quantity} - coalesce(${posted}, 0)`)
  const isNews = isCount ? sql`${posted} IS NULL` : sql`coalesce(${posted}, 0) <> ${quantity}`
  return withList(line, [
    sql`INSERT INTO cInventoryItem (${columns}) SELECT ${nextKey()}, ${source}, ${kind}, ${line}, ${item},
      ${postedAt(item, warehouse)}, ${warehouse},
      ${refNumber || null}, ${quantity}, ${running} WHERE ${isNews}`,
    dropEarlier(line),
  ])
}

/** What the count in the entry `own` changed: it restated the stock that the entry before it had left. */
const countedDifference = sql`own.runningQty - coalesce((
  SELECT earlier.runningQty FROM cInventoryItem earlier
  WHERE earlier.cItemId = own.cItemId AND earlier.cWarehouseId = own.cWarehouseId
  AND (datetime(earlier.cInventoryItemDate), earlier.cInventoryItemId < 0, abs(earlier.cInventoryItemId))
    < (datetime(own.cInventoryItemDate), own.cInventoryItemId < 0, abs(own.cInventoryItemId))
  ORDER BY ${newestFirst} LIMIT 1), 0)`

/**
 * Takes a line's movement out of today's stock, whatever was posted since. A line that never moved stock changes
 * nothing. Of a document that goes, this comes after its end: its own count holds no longer.
 */
export function takeBack(line: number, isCount = false): Sql[] {
  const moved = stillMoved(isCount ? countedDifference : raw('own.quantity'))
  return withList(line, [
    sql`INSERT INTO cInventoryItem (${columns})
      SELECT ${nextKey()}, own.cInventoryItemSourceId, own.cInventoryItemAdjustTypeId, own.pkId, own.cItemId,
        ${postedAt(raw('own.cItemId'), raw('own.cWarehouseId'))}, own.cWarehouseId,
        own.refNumber, 0, ${wholeCases(sql`${currentStock(raw('own.cItemId'), raw('own.cWarehouseId'))} - (${moved})`)}
      FROM cInventoryItem own WHERE ${entryOf(line)} AND (own.quantity <> 0 OR ${isCount})`,
    dropEarlier(line),
  ])
}

/** The office may have counted these documents: it never answered. */
export const unanswered = raw('OrderId IS NULL AND coalesce(mayHaveArrived, 0) = 1')

/** What the office has in its own count already. */
const isKnown = raw('coalesce(OrderId, 0) > 0 OR coalesce(mayHaveArrived, 0) = 1')
/** A count that the office hasn't answered: its stock may know nothing of it. */
const isOpenCount = sql`OrderTypeId IS ${documentType.physicalCount} AND coalesce(OrderId, 0) <= 0`

/**
 * The device's newest entries stand on the stock that it knew then. When the office tells of other movements, they
 * stand on its stock from now on. What was counted here holds until the office has it: then the office says what has
 * moved since, although a device whose clock runs ahead dates its count behind that.
 */
export const followOffice = (arrived: number[]): Sql => sql`
  UPDATE cInventoryItem SET runningQty = ${wholeCases(raw('later.stock'))} FROM (
    SELECT own.cInventoryItemId AS id, office.runningQty + sum(iif(${isKnown}, 0, own.quantity)) OVER earlier AS stock,
    max(${isOpenCount}) OVER earlier AS isCounted
    FROM (
        SELECT cItemId, cWarehouseId FROM cInventoryItem WHERE cInventoryItemId < 0 INTERSECT
        SELECT cItemId, cWarehouseId FROM cInventoryItem
        WHERE cInventoryItemId IN (SELECT value FROM json_each(${JSON.stringify(arrived)}))) told
      JOIN cInventoryItem office ON office.cInventoryItemId = (
        SELECT cInventoryItemId FROM cInventoryItem newest
        WHERE newest.cItemId = told.cItemId AND newest.cWarehouseId = told.cWarehouseId
          AND cInventoryItemId > 0 ORDER BY ${newestFirst} LIMIT 1)
      JOIN cInventoryItem own ON own.cItemId = told.cItemId AND own.cWarehouseId = told.cWarehouseId
        AND own.cInventoryItemId < 0 AND datetime(own.cInventoryItemDate) >= datetime(office.cInventoryItemDate)
      LEFT JOIN ItemXref ON ItemXrefId = own.pkId LEFT JOIN OrderReq USING (OrderReqId)
    WINDOW earlier AS (PARTITION BY own.cItemId, own.cWarehouseId
    ORDER BY datetime(own.cInventoryItemDate), own.cInventoryItemId DESC)
  ) later WHERE cInventoryItemId = later.id AND NOT isCounted`
