import type { General } from '../../database/models'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { raw, sql } from '../../framework/sql'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import type { ItemParams } from './productData'

/** Small questions about products: groups, statuses, codes, history. */

/** Those that only hold other groups have no products to show. */
async function getItemGroupBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemGroupId, name FROM cItemGroup
    WHERE active = 1 AND cItemGroupId IN (SELECT cItemGroupId FROM cItem) ORDER BY name`)
}

function getItemGroupResultsVCF([groups]: [QueryResult]): void {
  ZORRovo.CategoryStore?.load(groups.records())
}

async function getInStockBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT inStock FROM cItem WHERE cItemId = ${cItemId}`)
}

/** Nothing for an item that isn't there. */
const getInStockResultsVCF = ([found]: [QueryResult]): number | undefined =>
  found.records<{ inStock: number }>()[0]?.inStock

async function getItemStatusBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemStatusId, code, name FROM cItemStatus ORDER BY parentId, name, cItemStatusId`)
}

function getItemStatusResultsVCF([statuses]: [QueryResult]): void {
  ZORRovo.ItemStatus?.load(statuses.records())
}

interface AccountParams {
  cAccountId: number
}

/** How a vendor names the items that it sells. */
async function getVendorCodesBCF({ cAccountId }: AccountParams): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemId AS Id, vendorCode AS code FROM cItemVendor
    WHERE active = 1 AND cAccountId = ${cAccountId}`)
}

const getVendorCodesVCF = ([codes]: [QueryResult]): Pick<General, 'Id' | 'code'>[] => codes.records()

/** How a chain names the items that it buys, and what it pays. */
async function getItemChainCodesBCF({ cAccountId }: AccountParams): Promise<QueryResult> {
  return database.getData(sql`SELECT cItemId AS Id, vendorName AS name, code, price AS miscId
    FROM cItemChainCode WHERE active = 1 AND cAccountId = ${cAccountId}`)
}

const getItemChainCodesVCF = ([codes]: [QueryResult]): Pick<General, 'Id' | 'name' | 'code' | 'miscId'>[] =>
  codes.records()

interface ManufacturerParams {
  /** Only makers of items that carry a misc amount. */
  withMiscAmount?: boolean
}

async function getManufacturersBCF({ withMiscAmount }: ManufacturerParams): Promise<QueryResult> {
  const wanted = raw(withMiscAmount ? 'AND miscAmount > 0' : '')
  return database.getData(sql`SELECT DISTINCT manufacturerId AS Id, manufacturer AS name FROM cItem
    WHERE manufacturer <> '' ${wanted} ORDER BY name`)
}

const getManufacturersVCF = ([makers]: [QueryResult]): Pick<General, 'Id' | 'name'>[] => makers.records()

async function getItemSalesHistoryByIdBCF({ cItemId }: ItemParams): Promise<QueryResult> {
  return database.getData(sql`SELECT [year], [month], qtyOrdered, qtySold FROM cItemSalesHistory
    WHERE cItemId = ${cItemId} ORDER BY [year] DESC, [month] DESC`)
}

const MONTHS_SHOWN = 6

interface Month {
  year: number
  month: number
  qtyOrdered: number
  qtySold: number
}

const monthLine = ({ year, month, qtyOrdered, qtySold }: Month): string => {
  const quantity = (value: number): string => String(value ?? 0).padEnd(9)
  return `${String(month).padStart(2, '0')}/${year}      ${quantity(qtyOrdered)}          ${quantity(qtySold)}\n`
}

/** The last months' quantities as a table in text; empty when nothing was sold. */
function getItemSalesHistoryByIdVCF([months]: [QueryResult]): string {
  const newest = months.records<Month>().slice(0, MONTHS_SHOWN)
  return newest.length ? `${Lang.trans('DATE        ORDERED        INVOICED')}\n${newest.map(monthLine).join('')}` : ''
}

/** The invoice lines of an item that a customer may return, the newest first. */
async function getRMAItemsBCF({ cAccountId, cItemId }: AccountParams & ItemParams): Promise<QueryResult> {
  return database.getData(sql`
    SELECT invoiceId AS Id, cItemId AS miscId, quantity AS miscId2, unitType AS code, price AS miscId3,
      invoiceDate AS name
    FROM cRMAItem WHERE active = 1 AND cAccountId = ${cAccountId} AND cItemId = ${cItemId}
    ORDER BY invoiceDate DESC, invoiceId DESC`)
}

/** `Id` is the invoice, `name` its date, `miscId2` the quantity and `miscId3` the price. */
const getRMAItemsVCF = ([lines]: [QueryResult]): General[] => lines.records()

const productLookupCommands = registerCommands({
  getItemGroup: command([getItemGroupBCF], getItemGroupResultsVCF),
  getInStock: command([getInStockBCF], getInStockResultsVCF),
  getItemStatus: command([getItemStatusBCF], getItemStatusResultsVCF),
  getVendorCodes: command([getVendorCodesBCF], getVendorCodesVCF),
  getItemChainCodes: command([getItemChainCodesBCF], getItemChainCodesVCF),
  getManufacturers: command([getManufacturersBCF], getManufacturersVCF),
  getItemSalesHistoryById: command([getItemSalesHistoryByIdBCF], getItemSalesHistoryByIdVCF),
  getRMAItems: command([getRMAItemsBCF], getRMAItemsVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof productLookupCommands> {} }
