import { documentType, unitType } from '../../database/documentCodes'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { sql, type Sql } from '../../framework/sql'
import { isExchanged } from '../documents/lineMeaning'
import type { DocumentSearch } from '../documentSearch/documentSearchData'

/** What a visit's documents hold of the stock. */

const isUnits = sql`line.cUnitTypeId = ${unitType.units}`

const creditsOf = (visit: number): Sql =>
  sql`SELECT count(*) FROM OrderReq credit WHERE credit.accountStartEndTimeId = ${visit}
    AND credit.OrderTypeId = ${documentType.credit}`

interface VisitItemsParams {
  /** `AccountStartEndTimeId` */
  visit: number
  OrderTypeId: number
}

/** What a visit's documents of one type hold together. */
async function getInvoiceActivityItemsBCF({ visit, OrderTypeId }: VisitItemsParams): Promise<QueryResult> {
  return database.getData(sql`
    SELECT line.cItemId, cItem.parentId,
      round(sum(line.qty) * 1.0 / iif(${isUnits}, max(cItem.packSize, 1), 1), 4) AS qty,
      round(sum(line.qty), 4) AS entered, line.cUnitTypeId, line.ItemStatusId,
      (${creditsOf(visit)}) AS creditCount
    FROM ItemXref line JOIN OrderReq document USING (OrderReqId) JOIN cItem ON cItem.cItemId = line.cItemId
    WHERE document.accountStartEndTimeId = ${visit} AND document.OrderTypeId = ${OrderTypeId} AND void = 0
      AND line.qty <> 0
    GROUP BY line.cItemId, line.cUnitTypeId, line.ItemStatusId`)
}

export interface VisitItem {
  cItemId: number
  parentId: number
  /** In cases; below 0 what comes back. */
  qty: number
  /** As it was entered: units end in "U". */
  qtyDisp: string
  cUnitTypeId: number
  ItemStatusId: number
  /** Credit memos of the visit. */
  creditCount: number
}

const getInvoiceActivityItemsVCF = ([found]: [QueryResult]): VisitItem[] =>
  found.records<Omit<VisitItem, 'qtyDisp'> & { entered: number }>().map(({ entered, ...item }) =>
    ({ ...item, qtyDisp: `${entered}${item.cUnitTypeId === unitType.units ? 'U' : ''}` }))

/** A step behind the search for a visit's documents: whether exchanged goods still need their credit memo. */
export async function getActivityCreditsBCF({ filterValue }: DocumentSearch): Promise<QueryResult> {
  const visit = Number(filterValue)
  return database.getData(sql`
    SELECT count(*) AS exchanged,
      (${creditsOf(visit)}) AS credits
    FROM ItemXref line JOIN OrderReq document USING (OrderReqId)
    WHERE document.accountStartEndTimeId = ${visit} AND document.OrderTypeId = ${documentType.invoice} AND void = 0
      AND ${isExchanged()}
    GROUP BY document.accountStartEndTimeId`)
}

const visitItemsCommands = registerCommands({
  getInvoiceActivityItems: command([getInvoiceActivityItemsBCF], getInvoiceActivityItemsVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof visitItemsCommands> {} }
