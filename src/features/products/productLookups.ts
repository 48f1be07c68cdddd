import { isValidToday } from '../../database/validToday'
import { database, type QueryResult } from '../../framework/dataAccess'
import { raw, sql } from '../../framework/sql'
import type { ItemParams } from './productData'

/** Small questions about products: groups, statuses, codes, specials, history. */

/** Those that only hold other groups have no products to show. */
export async function getItemGroupBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemGroupId, name FROM cItemGroup
    WHERE active = 1 AND cItemGroupId IN (SELECT cItemGroupId FROM cItem) ORDER BY name`)
}

export async function getInStockBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT inStock FROM cItem WHERE cItemId = ${cItemId}`)
}

export async function getItemStatusBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemStatusId, code, name FROM cItemStatus ORDER BY parentId, name, cItemStatusId`)
}

export interface AccountParams {
  cAccountId: number
}

/** How a vendor names the items that it sells. */
export async function getVendorCodesBCF({ cAccountId }: AccountParams): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemId AS Id, vendorCode AS code FROM cItemVendor
    WHERE active = 1 AND cAccountId = ${cAccountId}`)
}

/** How a chain names the items that it buys, and what it pays. */
export async function getItemChainCodesBCF({ cAccountId }: AccountParams): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemId AS Id, vendorName AS name, code, price AS miscId
    FROM cItemChainCode WHERE active = 1 AND cAccountId = ${cAccountId}`)
}

interface ManufacturerParams {
  /** Only makers of items that carry a misc amount. */
  withMiscAmount?: boolean
}

export async function getManufacturersBCF({ withMiscAmount }: ManufacturerParams): Promise<QueryResult> {
  const wanted = raw(withMiscAmount ? 'WHERE miscAmount > 0' : '')
  return database.getData(sql`SELECT DISTINCT manufacturerId AS Id, manufacturer AS name FROM cItem ${wanted}
    ORDER BY name`)
}

export async function getItemSalesHistoryByIdBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT [year], [month], qtyOrdered, qtySold FROM cItemSalesHistory
    WHERE cItemId = ${cItemId} ORDER BY [year] DESC, [month] DESC`)
}

/** The invoice lines of an item that a customer may return, the newest first. */
export async function getRMAItemsBCF({ cAccountId, cItemId }: AccountParams & ItemParams): Promise<QueryResult> {
  return database.getData(sql`
    SELECT invoiceId AS Id, cItemId AS miscId, quantity AS miscId2, unitType AS code, price AS miscId3,
    invoiceDate AS name
    FROM cRMAItem WHERE active = 1 AND cAccountId = ${cAccountId} AND cItemId = ${cItemId}
    ORDER BY invoiceDate DESC, invoiceId DESC`)
}

/** A promotion with its item. */
export interface SpecialRow {
  cItemSpecialId: number
  cItemId: number
  cCalculationTypeId: number
  name: string | null
  amount: number | null
  miscAmount: number | null
  endDate: string | null
  refNumber: string | null
  note: string | null
  listPrice: number | null
  itemCode: string | null
  itemName: string | null
}

const specialsInForce = sql`
  SELECT special.cItemSpecialId, special.cItemId, cCalculationTypeId, special.name, special.amount, special.miscAmount,
  startDate, endDate,
    special.refNumber, special.note, item.listPrice, item.code AS itemCode, item.name AS itemName
  FROM cItemSpecial special JOIN cItem item ON item.cItemId = special.cItemId
  WHERE special.active = 1 AND ${isValidToday}`

/** `cAccountId` leaves out what that account is excluded from. */
export async function getItemSpecialByIdBCF(
  { cItemId, cAccountId = 0 }: ItemParams & Partial<AccountParams>,
): Promise<QueryResult> {
  return database.getData(sql`${specialsInForce} AND special.cItemId = ${cItemId} AND special.cItemSpecialId NOT IN (
      SELECT cItemSpecialId FROM cItemSpecialExclude
      WHERE active = 1 AND cItemSpecialId IS NOT NULL AND cAccountId = ${cAccountId || null})
    ORDER BY endDate, special.name, item.name`)
}

export async function getItemsOnSaleBCF(): Promise<QueryResult> {
  return database.getData(sql`${specialsInForce}
    ORDER BY endDate, special.name, cCalculationTypeId, special.amount, special.miscAmount, special.cItemSpecialId`)
}
