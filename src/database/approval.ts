import { isZOR } from '../framework/environment'
import { documentStatus, documentType } from './documentCodes'
import { iZOR } from './iZOR'

const LAST_SALES_TYPE = 9

/** Types of the company's own stock: approved before they are sent. */
export const isInventoryType = (type: number): boolean => type > LAST_SALES_TYPE

/** Invoices, and credits where the device makes invoices: approving fixes them, and only then can they be sent. */
export const isInvoiceLike = (type: number): boolean =>
  type === documentType.invoice || (type === documentType.credit && isZOR && iZOR.createInvoices())

/** What must be approved waits for it: nothing else sends it. */
export const needsApproval = (type: number): boolean => isInvoiceLike(type) || isInventoryType(type)

/** The same for a row of `OrderReq`. A void one goes up as it is. */
export function awaitsApproval(): string {
  const types = Object.values(documentType).filter(needsApproval)
  return `(OrderTypeId IN (${types.join(', ')}) AND coalesce(cStatusId, 0) <> ${documentStatus.approved}
    AND coalesce(void, 0) <> 1)`
}

/** When a document was approved, as its user's clock said: from then on nobody saves it. */
export const lastSaved = (row: string): string => `coalesce(${row}.modifyDateTime, ${row}.insertDateTime, '')`
/** The same moment in any time zone. What has none comes first. */
const approvedAt = (row: string): string => `coalesce(datetime(${lastSaved(row)}), '')`
export const approvedFirst = `${approvedAt('OrderReq')}, OrderReq.OrderReqId`

/** What goes from one warehouse to another moves the stock without an approval, and mostly what comes back. */
function hasMoved(row: string): string {
  const atOnce = [documentType.credit, documentType.transfer].filter((type) => !needsApproval(type))
  return `(${row}.cStatusId = ${documentStatus.approved} OR ${row}.OrderTypeId IN (${atOnce.join(', ')}))`
}

const isCount = (row: string): string => `${row}.OrderTypeId = ${documentType.physicalCount}`

/** Both have moved the stock, `row` first, and it hasn't reached the office. */
const isOlder = (document: string, row: string): string => `(${row}.OrderReqId <> ${document}.OrderReqId
  AND (coalesce(${row}.SyncFlag, 1) <> 0 OR ${row}.OrderId IS NULL)
  AND ${hasMoved(row)} AND ${hasMoved(document)} AND ${approvedAt(row)} < ${approvedAt(document)})`

/**
 * What has moved the stock before the count `count` restated it, and hasn't reached the office: arriving behind the
 * count, it would move the stock once more.
 */
export const movedBefore = (count: string, row: string): string => `(${isCount(count)} AND ${isOlder(count, row)})`

/**
 * What should reach the office before a document that is sent alone: the counts before it, which would undo what it
 * moves, and what these wait for.
 */
export const sentBefore = (document: string, row: string): string => `(${isOlder(document, row)}
  AND (${isCount(document)} OR ${isCount(row)} OR EXISTS (SELECT 1 FROM OrderReq AS count
    WHERE ${isOlder(document, 'count')} AND ${movedBefore('count', row)})))`
