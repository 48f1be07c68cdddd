import { currentStock } from '../../../database/stockLedger'
import { isOnSpecial } from '../../../database/validToday'
import { command, doneVCF, registerCommands } from '../../../framework/commands'
import { database, type QueryResult } from '../../../framework/dataAccess'
import { isQEL, isYUT } from '../../../framework/environment'
import { list, raw, sql, type Sql } from '../../../framework/sql'
import { roundPrice } from '../../../framework/values'
import { documentType } from '../../documents/documentTypes'
import { lineRules } from '../../documents/lineRules'
import { lineTotal, type LineRules } from '../../documents/totals'
import { unitType, type Line } from '../../documents/types'
import { activeItems, itemOrder, LEAST_VENDOR_PRICE, newLines, sortsByGroup } from './lineQuery'
import {
  countedInVisit, onRacks, suggestedOrder, type CountedGoods, type RackSource, type SuggestedOrder,
} from './visitLines'

/** Where the lines of a document come from. */
export type LineSource =
  | { from: 'document'; OrderReqId: number }
  | { from: 'template'; cAccountId: number }
  | ({ from: 'suggestion' } & SuggestedOrder)
  | ({ from: 'visit' } & CountedGoods)
  | ({ from: 'racks' } & RackSource)
  /** Everything that the company stocks, for a count. */
  | { from: 'stock' }
  | { from: 'warehouse'; cWarehouseId: number }
  | { from: 'items'; items: number[] }
  | { from: 'vendor'; cAccountId: number }

/** Also lines whose item has left the catalogue: the office gets them, so the totals count them. */
const storedLines = (OrderReqId: number): Sql => sql`
  SELECT x.*, x.ItemXrefId AS cItemXrefId, x.unitPrice AS price, i.msrp, ${isOnSpecial()} AS inSpecial,
    i.unitWeight AS weight, i.grossWeight, i.priceLock
  FROM ItemXref x LEFT JOIN cItem i ON i.cItemId = x.cItemId LEFT JOIN cItemGroup g ON g.cItemGroupId = i.cItemGroupId
  WHERE x.OrderReqId = ${OrderReqId}
  ORDER BY x.cWarehouseId, x.ItemStatusId,
  ${isQEL && sortsByGroup() ? raw('g.name, x.name') : sql`${itemOrder}, x.itemlinenumber`}, x.ItemXrefId`

/** At the price agreed with the customer, or the list price where none was. Older builds stored an empty text then. */
const customerTemplate = (cAccountId: number): Sql => newLines(
  {
    price: raw("coalesce(nullif(t.CurrentPrice, ''), i.listPrice)"), cUnitTypeId: raw('t.cUnitTypeId'),
    qty1: raw('t.QtyH1'), qty2: raw('t.QtyH2'), H1: raw('t.HistDate1'), H2: raw('t.HistDate2'),
    lastprice: raw('t.LastPrice'), listprice: raw('i.listPrice'), unitTypeCode: raw('t.unitType'),
    priceLock: raw('i.priceLock'), miscAmount: raw('i.miscAmount'),
  },
  sql`${activeItems} JOIN cCustomerTemplate t ON t.cItemId = i.cItemId
    WHERE t.active = 1 AND t.cAccountId = ${cAccountId}`,
  raw('i.sortId, i.name'),
)

/**
 * A count starts from what should be there, to the ledger's four places; `misc` keeps it beside what is counted. Stock
 * below 0 is counted as 0, and so put right.
 */
function stockToCount(stock: Sql, condition: Sql): Sql {
  const expected = sql`round(coalesce(${stock}, 0), 4)`
  return newLines(
    { qty: sql`max(${expected}, 0)`, misc: expected, H1: expected },
    sql`${activeItems} WHERE i.inventory = 1 AND ${condition}`,
    raw('i.name'),
  )
}

/** Where the device knows the vendors' prices; without any, everything is sold. */
const isSold = sql`(NOT EXISTS (SELECT 1 FROM cItemVendor) OR EXISTS (
  SELECT 1 FROM cItemVendor vendor JOIN cAccount account ON account.cAccountId = vendor.cAccountId
  WHERE vendor.active = 1 AND account.active = 1 AND vendor.price > ${LEAST_VENDOR_PRICE}
  AND vendor.cItemId = i.cItemId))`

const inWarehouse = (warehouse: number): Sql =>
  sql`i.cItemId IN (SELECT cItemId FROM cInventoryItem WHERE cWarehouseId = ${warehouse})`

/** A vendor may know an item under several codes, and it is bought once all the same: by the first of them. */
const vendorItems = (vendor: number): Sql => newLines(
  { price: raw('vendor.price'), miscAmount: raw('i.miscAmount'), qty1: raw('i.inStock') },
  sql`${activeItems} JOIN (SELECT cItemId, price, min(rank) FROM cItemVendor
    WHERE active = 1 AND price <> 0.01 AND cAccountId = ${vendor} GROUP BY cItemId) vendor
    ON vendor.cItemId = i.cItemId WHERE i.inventory = 1`,
  raw('g.name, i.name'),
)

function queryOf(source: LineSource): Sql {
  switch (source.from) {
    case 'document': return storedLines(source.OrderReqId)
    case 'template': return customerTemplate(source.cAccountId)
    case 'suggestion': return suggestedOrder(source)
    case 'visit': return countedInVisit(source)
    case 'racks': return onRacks(source)
    case 'stock': return stockToCount(raw('i.inStock'), isYUT ? raw('TRUE') : isSold)
    case 'warehouse':
      return stockToCount(currentStock(raw('i.cItemId'), source.cWarehouseId), inWarehouse(source.cWarehouseId))
    case 'items':
      return newLines({}, sql`${activeItems} WHERE i.inventory = 1
        AND i.cItemId IN (${list(source.items)})`, raw('i.name'))
    case 'vendor': return vendorItems(source.cAccountId)
  }
}

/** At its vendor's price, which no quantity and no customer changes. */
const isSuggested = (source: LineSource): boolean =>
  source.from === 'suggestion' || (source.from === 'visit' && source.OrderTypeId === documentType.suggestedOrder)

async function getOrderItemXrefBCF(source: LineSource): Promise<QueryResult> {
  return database.getData(queryOf(source))
}

type LineRow = { [Field in keyof Line]: Line[Field] | null }

const casesInReasonMode = [1, 3, 7]
function unitTypeOf(type: number, isStored: boolean, { showReasonCodes, showInCases }: LineRules): number {
  // A unit would cost what a case costs here, and a part of it at the office.
  if (showInCases && !isStored) return unitType.cases
  const isUnits = showReasonCodes ? !casesInReasonMode.includes(type) : type > unitType.units
  return isUnits ? unitType.units : showReasonCodes ? unitType.cases : type
}

const dayOf = (date: unknown): string => String(date ?? '').split(/[ T]/)[0]

/** The days of the last orders; a count has its expected quantity there. */
const historyOf = ({ H1, H2 }: LineRow, isCount: boolean): Pick<Line, 'H1' | 'H2'> =>
  isCount ? { H1 } : { H1: dayOf(H1), H2: dayOf(H2) }

function getOrderItemXrefResultsVCF([found]: [QueryResult], source: LineSource): Line[] {
  const rules = lineRules()
  const isCount = source.from === 'stock' || source.from === 'warehouse'
  return found.records<LineRow>().map((row, index) => {
    const isStored = Number(row.cItemXrefId) > 0
    const price = isStored ? Number(row.price) || 0 : roundPrice(Number(row.price) || 0)
    const line: Line = {
      ...row as Partial<Line>,
      ...historyOf(row, isCount),
      cItemXrefId: isStored ? Number(row.cItemXrefId) : -(index + 1),
      OrderReqId: Number(row.OrderReqId) || 0,
      cItemId: Number(row.cItemId),
      ItemStatusId: isStored ? Number(row.ItemStatusId) : 1,
      itemlinenumber: source.from === 'template' ? index + 1 : Number(row.itemlinenumber) || 0,
      name: row.name ?? '',
      code: row.code ?? '',
      upcCode: row.upcCode ?? '',
      misc: row.misc ?? '',
      qty: Number(row.qty) || 0,
      price,
      origPrice: isStored && row.origPrice !== null ? Number(row.origPrice) : price,
      discount: Number(row.discount) || 0,
      miscAmount: Number(row.miscAmount) || 0,
      packSize: Number(row.packSize) || 0,
      parentId: Number(row.parentId) || 0,
      cWarehouseId: Number(row.cWarehouseId) || 0,
      grossWeight: Number(row.grossWeight) || 0,
      cUnitTypeId: unitTypeOf(Number(row.cUnitTypeId) || 1, isStored, rules),
      total: 0,
    }
    if (!isStored && !isSuggested(source)) line.basePrice = line.price
    if (isCount) line.isProposed = true
    line.total = lineTotal(line, rules)
    return line
  })
}

/** The customer no longer orders the item; the office learns of it. */
async function deleteFromTemplateBCF({ cItemId, cAccountId }: {
  cItemId: number
  cAccountId: number
}): Promise<QueryResult> {
  return database.setData(sql`UPDATE cCustomerTemplate SET active = 0, syncFlag = 1
    WHERE cItemId = ${cItemId} AND cAccountId = ${cAccountId}`)
}

/** What a line shows of its product. */
async function getProductImageByIdBCF({ cItemId }: { cItemId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT coalesce(imageName, '') AS imageName, coalesce(nullif(note, 'null'), '') AS note
    FROM cItem WHERE cItemId = ${cItemId}`)
}

const getProductImageByIdVCF = ([found]: [QueryResult]): { imageName: string; note: string } =>
  found.records<{ imageName: string; note: string }>()[0] ?? { imageName: '', note: '' }

const lineCommands = registerCommands({
  getOrderItemXref: command([getOrderItemXrefBCF], getOrderItemXrefResultsVCF),
  getProductImageById: command([getProductImageByIdBCF], getProductImageByIdVCF),
  deleteFromTemplate: command([deleteFromTemplateBCF], doneVCF),
})

declare module '../../../framework/commands' { interface Commands extends CommandsOf<typeof lineCommands> {} }
