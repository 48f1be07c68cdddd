import { lastSaved } from '../../database/approval'
import { documentStatus, documentType, unitType } from '../../database/documentCodes'
import { formatMoney, formatStock } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { newestMovementFirst } from '../../database/stockLedger'
import { timesPrice, vendorPrice } from '../../database/stockValue'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { raw, sql, type Sql } from '../../framework/sql'
import { AddFloatingPoints, roundMoney } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { isExchanged } from '../documents/lineMeaning'
import { lineRules } from '../documents/lineRules'
import { amountsOf, type PricedLine } from '../documents/totals'
import type { DocumentHeader } from '../documents/types'

/**
 * How the stock came about, and what the user's funds hold: they are what the office says, which knows the documents
 * marked `isInFunds`, and what the device adds of the others. While an answer is missing, the last amounts stay.
 */

const isPending = sql`document.isInFunds IS NOT 1`
/** What is billed: nobody has got anything yet for an invoice that waits for its approval. */
const isBilled = sql`${isPending} AND void IS NOT 1 AND document.cStatusId = ${documentStatus.approved}`
const isUnits = sql`line.cUnitTypeId = ${unitType.units}`

/** A special that takes a named amount off a case. */
const DEAL = 6
/** Where an entry of the ledger comes from. */
const [opening, purchase, sale, transfer] = [0, 1, 2, 3]
const [counted, invoiced, exchanged] = [1, 10, 11]
/** The office marks opening entries with it. */
const OPENING_KEY = 1

interface ControlParams {
  /** YYYY-MM-DD: the day after the last one that counts. */
  endDate: string
  cWarehouseId: number
}

/**
 * How each item's stock came about. Entries count cases, and so do prices. What is left isn't worth less because some
 * of it was sold for less: else the funds would change with the synchronisation, when the sale is no longer pending.
 */
async function getInventoryControlBCF({ endDate, cWarehouseId }: ControlParams): Promise<QueryResult> {
  return database.getData(sql`
    WITH entry AS (
      SELECT own.cItemId, cInventoryItemSourceId AS source, cInventoryItemAdjustTypeId AS kind,
        own.pkId = ${OPENING_KEY} AND cInventoryItemId > 0 AS isOpening, own.quantity,
        line.unitPrice, line.ItemXrefId IS NOT NULL AND ${isPending} AS isPending
      FROM cInventoryItem own
      LEFT JOIN ItemXref line ON line.ItemXrefId = own.pkId AND line.cItemId = own.cItemId
      LEFT JOIN OrderReq document ON document.OrderReqId = line.OrderReqId
      WHERE own.cWarehouseId = ${cWarehouseId} AND cInventoryItemDate <= ${endDate}
    ), moved AS (
      SELECT cItemId,
        max(unitPrice) FILTER (WHERE source = ${purchase}) AS purchasePrice,
        max(unitPrice) FILTER (WHERE source = ${sale} AND isPending) AS salePrice,
        sum(quantity) FILTER (WHERE source = ${purchase}) AS purchased,
        -sum(quantity) FILTER (WHERE source = ${sale} AND kind = ${invoiced}) AS sales,
        -sum(quantity) FILTER (WHERE source = ${sale} AND kind = ${exchanged}) AS exchange,
        sum(quantity) FILTER (WHERE source = ${transfer} AND isOpening IS NOT 1) AS adjustment,
        max(source = ${transfer} AND kind = ${counted}) AS isCounted
      FROM entry GROUP BY cItemId
    )
    SELECT cItem.cItemId, cItem.code, cItem.name, packSize, purchased, sales, exchange, adjustment,
      iif(isCounted, (
        SELECT runningQty FROM cInventoryItem newest
        WHERE newest.cItemId = cItem.cItemId AND cWarehouseId = ${cWarehouseId} AND cInventoryItemDate <= ${endDate}
        ORDER BY ${raw(newestMovementFirst)} LIMIT 1
      ), NULL) AS stockLeft,
      coalesce(purchasePrice, ${vendorPrice}, listPrice, salePrice, 0) * ${timesPrice()} AS price,
      coalesce((
        SELECT runningQty FROM cInventoryItem first
        WHERE first.cItemId = cItem.cItemId AND cWarehouseId = ${cWarehouseId} AND cInventoryItemSourceId = ${opening}
          AND pkId = ${OPENING_KEY} AND datetime(cInventoryItemDate) < datetime(${iZOR.now()})
        ORDER BY datetime(cInventoryItemDate), cInventoryItemId LIMIT 1
      ), 0) AS start
    FROM cItem JOIN cItemGroup USING (cItemGroupId) LEFT JOIN moved USING (cItemId)
    WHERE cItem.cItemId IN (SELECT cItemId FROM cInventoryItem)
    ORDER BY cItemGroup.name, cItem.name`)
}

const isPendingCash = ({ endDate }: ControlParams): Sql => sql`${isBilled}
  AND document.OrderTypeId IN (${documentType.invoice}, ${documentType.purchase})
  AND ${raw(lastSaved('document'))} <= ${endDate}`

/** What the funds don't hold yet: the goods as they were billed, whether they have moved the stock or not. */
async function getPendingGoodsBCF(period: ControlParams): Promise<QueryResult> {
  return database.getData(sql`
    SELECT line.*, line.unitPrice AS price, cItem.unitWeight AS weight, document.OrderTypeId
    FROM OrderReq document JOIN ItemXref line ON line.OrderReqId = document.OrderReqId
    LEFT JOIN cItem ON cItem.cItemId = line.cItemId WHERE ${isPendingCash(period)}`)
}

/** What was taken off these documents as a whole. */
async function getPendingDiscountsBCF(period: ControlParams): Promise<QueryResult> {
  return database.getData(sql`SELECT OrderTypeId, discountAmount FROM OrderReq document WHERE ${isPendingCash(period)}`)
}

interface ControlRow {
  cItemId: number
  code: string
  name: string
  packSize: number
  price: number
  start: number
  purchased: number | null
  sales: number | null
  exchange: number | null
  adjustment: number | null
  /** The ledger's stock of what was counted. */
  stockLeft: number | null
}

export interface ControlledItem {
  cItemId: number
  code: string
  name: string
  price: number
  packSize: number
  startQty: string | number
  /** A plain number; nothing when there was no purchase. */
  purchasedQty: number | ''
  totalQty: number
  salesQty: string | number
  exchangeQty: string | number
  movedQty: string | number
  endingQty: string | number
  purchaseAmount: string
  totalAmount: string
}

export interface InventoryControl {
  items: ControlledItem[]
  totalSales: number
  totalPurchase: number
  inventoryValue: number
}

type PendingLine = PricedLine & { OrderTypeId: number }
type PendingDiscount = Pick<DocumentHeader, 'OrderTypeId' | 'discountAmount'>

/** Without tax and deposit. */
function billed(type: number, goods: PendingLine[], discounts: PendingDiscount[]): number {
  const rules = lineRules()
  const isWanted = ({ OrderTypeId }: { OrderTypeId: number }): boolean => OrderTypeId === type
  const amounts = goods.filter(isWanted).map((line) => amountsOf(line, rules))
  return AddFloatingPoints(
    0, ...amounts.flatMap((line) => [line.goods, -line.discount]),
    ...discounts.filter(isWanted).map(({ discountAmount }) => -discountAmount),
  )
}

type Found = [stock: QueryResult, goods: QueryResult, discounts: QueryResult]

/** Items that nothing is left of, and nothing came or went, stay out of the list. */
function getInventoryControlVCF([found, pendingGoods, pendingDiscounts]: Found): InventoryControl {
  const [goods, discounts] = [pendingGoods.records<PendingLine>(), pendingDiscounts.records<PendingDiscount>()]
  const control: InventoryControl = {
    items: [], inventoryValue: 0, totalSales: billed(documentType.invoice, goods, discounts),
    totalPurchase: billed(documentType.purchase, goods, discounts),
  }
  for (const row of found.records<ControlRow>()) {
    const { cItemId, code, name, packSize, price, start } = row
    const [purchased, sales, exchange, adjusted] = [
      row.purchased, row.sales, row.exchange, row.adjustment,
    ].map((quantity) => quantity ?? 0)
    const unadjusted = start + purchased - sales - exchange
    const ending = roundMoney(row.stockLeft ?? unadjusted + adjusted, 4)
    // A count says what is there, whatever has come and gone: it was adjusted by what the other figures don't explain.
    const moved = row.stockLeft === null ? adjusted : roundMoney(ending - unadjusted, 3)
    control.inventoryValue = AddFloatingPoints(control.inventoryValue, roundMoney(ending * price, 4))
    const [purchasedQty, totalQty] = [purchased, start + purchased].map((quantity) => roundMoney(quantity, 4))
    if (![start, purchasedQty, totalQty, sales, moved, ending, exchange].some(Boolean)) continue
    const asStock = (quantity: number): string | number => formatStock(quantity, packSize, true)
    control.items.push({
      cItemId, code, name, price, packSize, totalQty,
      purchasedQty: row.purchased === null ? '' : purchasedQty,
      startQty: asStock(start), salesQty: asStock(sales), exchangeQty: asStock(exchange), movedQty: asStock(moved),
      endingQty: asStock(ending), purchaseAmount: formatMoney(price),
      totalAmount: formatMoney(roundMoney(ending * price)),
    })
  }
  return control
}

interface DealsParams {
  /** YYYY-MM-DD: the day after the last one that counts. */
  endDate: string
}

/**
 * Beside other discounts stands a number that may be a deal's as well. Older lines don't say how theirs came about.
 * Where percentages are picked, there are no deals.
 */
const isDeal = (): Sql => (iZOR.showDiscount5_50()
  ? raw('FALSE')
  : sql`line.discount > 0 AND coalesce(line.isDiscountPicked, ${Number(iZOR.showDiscountLevels())}) = 1`)

/** What customers got on the company's account: deals, and goods exchanged by the piece. */
async function getInventoryControlDealsBCF({ endDate }: DealsParams): Promise<QueryResult> {
  const ofInvoices = sql`LEFT JOIN cItem ON cItem.cItemId = line.cItemId
    JOIN OrderReq document ON document.OrderReqId = line.OrderReqId
    AND document.OrderTypeId = ${documentType.invoice} AND ${isBilled} AND OrderReqDate <= ${endDate}`
  return database.getData(sql`
    SELECT special.name AS name,
      sum(iif(${isUnits}, line.qty * 1.0 / max(line.packSize, 1), line.qty) * ${timesPrice()}) AS quantity,
      line.discount AS price, 1 AS block
    FROM ItemXref line ${ofInvoices}
    JOIN cItemSpecial special ON special.cItemSpecialId = line.misc AND special.cItemId = line.cItemId
    AND cCalculationTypeId = ${DEAL}
    WHERE ${isDeal()} AND NOT ${isExchanged()} GROUP BY line.discount, special.name
    UNION ALL
    SELECT max(line.name), -sum(line.qty * ${timesPrice()}),
      round(max(line.unitPrice) * 1.0 / max(max(line.packSize), 1), 4), 2
    FROM ItemXref line ${ofInvoices}
    WHERE ${isExchanged()} AND ${isUnits} GROUP BY line.cItemId
    ORDER BY block, name`)
}

interface DealRow {
  name: string
  quantity: number
  price: number
  block: 1 | 2
}

export interface Deal {
  name: string
  /** A heading has a name only. */
  totalQty?: number
  price?: string
  totalAmount?: string
}

export interface InventoryDeals {
  deals: Deal[]
  totalDeals: number
  totalExchange: number
}

function getInventoryControlDealsVCF([found]: [QueryResult]): InventoryDeals {
  const rows = found.records<DealRow>()
  /** Deals are paid by the case and to the cent, exchanged pieces to a hundredth of it. */
  const decimals = { 1: 2, 2: 4 }
  const ofBlock = (wanted: DealRow['block']): DealRow[] => rows.filter(({ block }) => block === wanted)
  const amountOf = ({ quantity, price, block }: DealRow): number =>
    roundMoney(quantity * roundMoney(price, decimals[block]))
  const list = (wanted: DealRow['block']): Deal[] => ofBlock(wanted).map((row) => ({
    name: row.name, totalQty: roundMoney(row.quantity, 4), price: formatMoney(row.price, decimals[wanted]),
    totalAmount: formatMoney(amountOf(row)),
  }))
  const total = (wanted: DealRow['block']): number => AddFloatingPoints(0, ...ofBlock(wanted).map(amountOf))
  const exchanges = list(2)
  const heading = exchanges.length ? [{ name: Lang.trans('EXCHANGE PRODUCT') }] : []
  return { deals: [...list(1), ...heading, ...exchanges], totalDeals: total(1), totalExchange: total(2) }
}

const inventoryControlCommands = registerCommands({
  getInventoryControl: command(
    [getInventoryControlBCF, getPendingGoodsBCF, getPendingDiscountsBCF], getInventoryControlVCF,
  ),
  getInventoryControlDeals: command([getInventoryControlDealsBCF], getInventoryControlDealsVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof inventoryControlCommands> {} }
