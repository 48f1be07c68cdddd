import { formatDate, formatMoney } from '../../database/formats'
import type { Search } from '../../database/models'
import { dayAfter } from '../../framework/values'
import { readRows } from '../../sync/procedures'
import { documentType } from '../documents/documentTypes'

/** Purchase orders whose goods are still to arrive. Only the office knows them. */

/** A line of such an order. */
export interface PendingPOItem {
  cPOItemXrefId: number
  /** The vendor. */
  cAccountId: number
  cPOId: number
  cItemId: number
  itemCode: string
  itemName: string
  accountName: string
  quantityReceived: number
  unitPrice: number
}

/** Orders are placed long before their goods come, so the search looks far around the chosen days. */
const [DAYS_BEFORE, DAYS_AFTER] = [730, 365]
const EVERY_KIND = 0

/** The days are YYYY-MM-DD. */
export async function getAllPOPending(startDate: string, endDate: string): Promise<Search[]> {
  const window = [dayAfter(startDate, -DAYS_BEFORE), dayAfter(endDate, DAYS_AFTER)]
  const rows = await readRows('cPO', 'sp_wb_getAllPOPending', [EVERY_KIND, '', ...window])
  return rows.map((row) => ({
    OrderReqId: Number(row.cPoId),
    OrderTypeId: documentType.purchase,
    cAccountId: Number(row.cAccountId),
    CompanyName: String(row.accountName ?? ''),
    OrderReqDate: formatDate(String(row.PODate ?? '')),
    totalAmount: formatMoney(row.totalAmount),
  }) as Search)
}

export async function getPOItemsToReceive(cPOId: number): Promise<PendingPOItem[]> {
  const rows = await readRows('cPOItems', 'sp_wb_GetPOItemsToReceive', [cPOId])
  return rows.map((row) => ({
    cPOItemXrefId: Number(row.cPOItemXrefId),
    cAccountId: Number(row.cAccountId),
    cPOId,
    cItemId: Number(row.cItemId),
    itemCode: String(row.itemCode ?? ''),
    itemName: String(row.itemName ?? ''),
    accountName: String(row.accountName ?? ''),
    quantityReceived: Number(row.quantityReceived) || 0,
    unitPrice: Number(row.unitPrice) || 0,
  }))
}
