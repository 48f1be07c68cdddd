/*
 * Turns the rows of the stock reports into what the screens show: texts for quantities and
 * amounts, and plain numbers for totals. The control report works out each item's ending stock and
 * value, and the deals report lists two blocks with a total for each. Totals are summed from
 * rounded numbers, not from the formatted texts. The visit's items pass through as the query
 * returns them.
 */
import { formatMoney, formatStock } from '../../database/formats'
import type { QueryResult } from '../../framework/dataAccess'
import { AddFloatingPoints, roundMoney } from '../../framework/values'
import { Lang } from '../../lang/lang'

/**
 * A quantity or total is null when the ledger has no entry of that kind for the item. Quantities
 * count cases, and the price is for a case.
 */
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
  totalSales: number | null
  totalPurchase: number | null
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

/** Items without any stock or sale stay out of the list, but not out of the totals. */
export function getInventoryControlVCF([found]: [QueryResult]): InventoryControl {
  const control: InventoryControl = { items: [], totalSales: 0, totalPurchase: 0, inventoryValue: 0 }
  for (const row of found.records<ControlRow>()) {
    const { cItemId, code, name, packSize, price, start } = row
    // Null counts as 0 in the calculation; the row keeps it, because the purchased column shows
    // the difference.
    const [purchased, sales, exchange, moved] = [
      row.purchased, row.sales, row.exchange, row.adjustment,
    ].map((quantity) => quantity ?? 0)
    const totalQty = AddFloatingPoints(start, purchased)
    // Sales and exchanges arrive as positive numbers and are taken off, while moved keeps its own
    // sign. With 5 at the start, 3 purchased, 2 sold, 0.5 exchanged and -1 moved, 8 becomes 4.5.
    // Four decimals keep parts of a case such as 1/12 without the noise of the additions.
    const ending = roundMoney(totalQty - sales - exchange + moved, 4)
    control.totalSales = AddFloatingPoints(control.totalSales, row.totalSales ?? 0)
    control.totalPurchase = AddFloatingPoints(control.totalPurchase, row.totalPurchase ?? 0)
    // Has to come before the row can be skipped: an item at -2 with a price of 10 lowers the value
    // by 20, even if it isn't listed.
    control.inventoryValue = AddFloatingPoints(control.inventoryValue, roundMoney(ending * price, 4))
    // One quantity above zero is enough to be listed; an item with only zeros and negative numbers
    // is left out.
    if (![start, purchased, totalQty, sales, moved, ending, exchange].some((quantity) => quantity > 0)) continue
    // purchaseAmount is the price of one case, not the sum of the purchases; totalAmount is the
    // value of the ending stock.
    control.items.push({
      cItemId, code, name, price, packSize, totalQty,
      startQty: formatStock(start, packSize), purchasedQty: row.purchased ?? '', salesQty: formatStock(sales, packSize),
      exchangeQty: formatStock(exchange, packSize, true), movedQty: formatStock(moved, packSize, true),
      endingQty: formatStock(ending, packSize), purchaseAmount: formatMoney(price),
      totalAmount: formatMoney(roundMoney(ending * price)),
    })
  }
  return control
}

/**
 * Block 1 holds the deals, block 2 the exchanged goods, whose quantity counts pieces and whose
 * price is for one piece.
 */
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

export function getInventoryControlDealsVCF([found]: [QueryResult]): InventoryDeals {
  const rows = found.records<DealRow>()
  /** Deals are paid by the case and to the cent, exchanged pieces to a hundredth of it. */
  const decimals = { 1: 2, 2: 4 }
  const ofBlock = (wanted: DealRow['block']): DealRow[] => rows.filter(({ block }) => block === wanted)
  // The price is rounded as it is displayed before it is multiplied, so that a line can be checked
  // by hand. For 18 exchanged pieces at 0.8333 that gives 14.9994, shown as 15.00; with a price
  // cut to 0.83 it would be 14.94.
  const amountOf = ({ quantity, price, block }: DealRow): number =>
    roundMoney(quantity * roundMoney(price, decimals[block]))
  const list = (wanted: DealRow['block']): Deal[] => ofBlock(wanted).map((row) => ({
    name: row.name, totalQty: row.quantity, price: formatMoney(row.price, decimals[wanted]),
    totalAmount: formatMoney(amountOf(row)),
  }))
  // Adds the rounded amounts of the lines, so the total agrees with what is listed above it. The
  // leading 0 stands for a block without rows.
  const total = (wanted: DealRow['block']): number => AddFloatingPoints(0, ...ofBlock(wanted).map(amountOf))
  const exchanges = list(2)
  // Without exchanged goods the heading is left out as well.
  const heading = exchanges.length ? [{ name: Lang.trans('EXCHANGE PRODUCT') }] : []
  return { deals: [...list(1), ...heading, ...exchanges], totalDeals: total(1), totalExchange: total(2) }
}

/**
 * Six units of a pack of 12 have qty 0.5 and qtyDisp "6U". qty has lost its sign, qtyDisp keeps
 * it.
 */
export interface VisitItem {
  cItemId: number
  parentId: number
  /** In cases. */
  qty: number
  /** As it was entered: units end in "U". */
  qtyDisp: string
  cUnitTypeId: number
  ItemStatusId: number
  /** Credit memos of the visit. */
  creditCount: number
}

/**
 * The query already names its columns like the fields, so nothing is converted here.
 */
export const getInvoiceActivityItemsVCF = ([found]: [QueryResult]): VisitItem[] => found.records()
