import { documentType, lineStatus, unitType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import { database, type QueryResult } from '../../framework/dataAccess'
import { sql, type Sql } from '../../framework/sql'
import type { DocumentSearch } from '../documentSearch/documentSearchData'

/** What the reports on stock read: the ledger, and the documents that the office hasn't accepted yet. */

const isPending = sql`(document.SyncFlag = 1 OR document.OrderId IS NULL OR document.OrderId = '')`
const isUnits = sql`line.cUnitTypeId = ${unitType.units}`

/** A special that takes a named amount off a case. */
const DEAL = 6
/** Where an entry of the ledger comes from. */
const [opening, purchase, sale, transfer] = [0, 1, 2, 3]
const [invoiced, exchanged] = [10, 11]
/** The office marks opening entries with it. */
const OPENING_KEY = 1

export interface ControlParams {
  /** YYYY-MM-DD: the day after the last one that counts. */
  endDate: string
  cWarehouseId: number
}

/**
 * How each item's stock came about. Entries count cases, and so do prices. What is left isn't worth less because some
 * of it was sold for less: else the funds would change with the synchronisation, when the sale is no longer pending.
 */
export async function getInventoryControlBCF({ endDate, cWarehouseId }: ControlParams): Promise<QueryResult> {
  return database.getData(sql`
    WITH entry AS (
      SELECT ledger.cItemId, cInventoryItemSourceId AS source, cInventoryItemAdjustTypeId AS kind, ledger.pkId,
      ledger.quantity,
        line.unitPrice, line.unitPrice - coalesce(line.discount, 0) AS soldFor, line.ItemStatusId AS status,
        line.ItemXrefId IS NOT NULL AND ${isPending} AS isPending
      FROM cInventoryItem ledger
      LEFT JOIN ItemXref line ON line.ItemXrefId = ledger.pkId AND line.cItemId = ledger.cItemId
      LEFT JOIN OrderReq document ON document.OrderReqId = line.OrderReqId
      WHERE ledger.cWarehouseId = ${cWarehouseId} AND cInventoryItemDate <= ${endDate}
    ), moved AS (
      SELECT cItemId,
        max(unitPrice) FILTER (WHERE source = ${purchase}) AS purchasePrice,
        max(unitPrice) FILTER (WHERE source = ${sale} AND isPending) AS salePrice,
        sum(quantity) FILTER (WHERE source = ${purchase}) AS purchased,
        -sum(quantity) FILTER (WHERE source = ${sale} AND kind = ${invoiced}) AS sales,
        -sum(quantity) FILTER (WHERE source = ${sale} AND kind = ${exchanged}) AS exchange,
        sum(quantity) FILTER (WHERE source = ${transfer} AND pkId IS NOT ${OPENING_KEY}) AS adjustment,
        -sum(quantity * soldFor) FILTER (WHERE source = ${sale} AND isPending
        AND status = ${lineStatus.sale}) AS totalSales,
        sum(quantity * unitPrice) FILTER (WHERE source = ${purchase} AND isPending) AS totalPurchase
      FROM entry GROUP BY cItemId
    )
    SELECT cItem.cItemId, cItem.code, cItem.name, packSize, purchased, sales, exchange, adjustment, totalSales,
    totalPurchase,
      coalesce(purchasePrice, (
        SELECT max(price) FROM cItemVendor JOIN cAccount USING (cAccountId)
        WHERE cItemVendor.cItemId = cItem.cItemId AND price > 0.1 AND cItemVendor.active = 1 AND cAccount.active = 1
      ), listPrice, salePrice, 0) AS price,
      coalesce((
        SELECT runningQty FROM cInventoryItem first
        WHERE first.cItemId = cItem.cItemId AND cWarehouseId = ${cWarehouseId} AND cInventoryItemSourceId = ${opening}
        AND pkId = ${OPENING_KEY}
          AND cInventoryItemDate < ${iZOR.now()}
        ORDER BY cInventoryItemDate, cInventoryItemId LIMIT 1
      ), 0) AS start
    FROM cItem JOIN cItemGroup USING (cItemGroupId) LEFT JOIN moved USING (cItemId)
    WHERE cItem.cItemId IN (SELECT cItemId FROM cInventoryItem)
    ORDER BY cItemGroup.name, cItem.name`)
}

export interface DealsParams {
  /** YYYY-MM-DD: the day after the last one that counts. */
  endDate: string
}

/** What customers got on the company's account: deals, and goods exchanged by the piece. */
export async function getInventoryControlDealsBCF({ endDate }: DealsParams): Promise<QueryResult> {
  const ofInvoices = sql`JOIN OrderReq document ON document.OrderReqId = line.OrderReqId
    AND document.OrderTypeId = ${documentType.invoice}
    AND ${isPending} AND void IS NOT 1 AND OrderReqDate <= ${endDate}`
  return database.getData(sql`
    SELECT special.name AS name, sum(iif(${isUnits}, line.qty * 1.0 / max(line.packSize, 1), line.qty)) AS quantity,
      line.discount AS price, 1 AS block
    FROM ItemXref line ${ofInvoices}
    JOIN cItemSpecial special ON special.cItemSpecialId = line.misc AND special.cItemId = line.cItemId
    AND cCalculationTypeId = ${DEAL}
    WHERE line.discount > 0 GROUP BY line.discount, special.name
    UNION ALL
    SELECT max(line.name), -sum(line.qty), round(max(line.unitPrice) * 1.0 / max(max(line.packSize), 1), 4), 2
    FROM ItemXref line ${ofInvoices}
    WHERE line.ItemStatusId = ${lineStatus.exchanged} AND ${isUnits} GROUP BY line.cItemId
    ORDER BY block, name`)
}

const creditsOf = (visit: number): Sql =>
  sql`SELECT count(*) FROM OrderReq credit WHERE credit.accountStartEndTimeId = ${visit}
    AND credit.OrderTypeId = ${documentType.credit}`

export interface VisitItemsParams {
  /** `AccountStartEndTimeId` */
  visit: number
  OrderTypeId: number
}

/** What a visit's documents of one type hold. */
export async function getInvoiceActivityItemsBCF({ visit, OrderTypeId }: VisitItemsParams): Promise<QueryResult> {
  return database.getData(sql`
    SELECT line.cItemId, cItem.parentId,
    iif(${isUnits}, round(abs(line.qty) * 1.0 / max(cItem.packSize, 1), 4), abs(line.qty)) AS qty,
      line.qty || iif(${isUnits}, 'U', '') AS qtyDisp, line.cUnitTypeId, line.ItemStatusId,
      (${creditsOf(visit)}) AS creditCount
    FROM ItemXref line JOIN OrderReq document USING (OrderReqId) JOIN cItem ON cItem.cItemId = line.cItemId
    WHERE document.accountStartEndTimeId = ${visit} AND document.OrderTypeId = ${OrderTypeId} AND void = 0
    AND line.qty <> 0`)
}

/** A step behind the search for a visit's documents: whether exchanged goods still need their credit memo. */
export async function getActivityCreditsBCF({ filterValue }: DocumentSearch): Promise<QueryResult> {
  const visit = Number(filterValue)
  return database.getData(sql`
    SELECT count(*) AS exchanged,
      (${creditsOf(visit)}) AS credits
    FROM ItemXref line JOIN OrderReq document USING (OrderReqId)
    WHERE document.accountStartEndTimeId = ${visit} AND document.OrderTypeId = ${documentType.invoice} AND void = 0
      AND line.ItemStatusId = ${lineStatus.exchanged}
    GROUP BY document.accountStartEndTimeId`)
}
