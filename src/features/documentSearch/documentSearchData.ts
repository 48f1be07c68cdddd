/*
 * Finds the documents on the device and sums them up, through commands that pair a query with a
 * function that unpacks or formats its rows. A search joins conditions from its filter, type,
 * period and pending mark; the totals and the sums by customer share one condition for the period.
 * Void documents are left out throughout. Dates are compared as text, which is why a period ends
 * on the day after the last one wanted.
 */
import { signatureOf } from '../../database/accountCodes'
import { documentSearchBy, PAYMENTS, unitType } from '../../database/documentCodes'
import { formatDate, formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Search } from '../../database/models'
import { NEW_ACCOUNT } from '../../database/newAccounts'
import { pagerSize } from '../../database/settings'
import { maskedCard } from '../../device/cardText'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { joinSql, list, raw, sql, type Sql, type SqlValue } from '../../framework/sql'
import { contains } from '../../framework/textSearch'
import { Lang } from '../../lang/lang'
import { documentType } from '../documents/documentTypes'
import { warehouseName } from '../stock/stockData'

/**
 * Each part narrows the search further; an empty object finds the newest 100 documents of all
 * types.
 */
export interface DocumentSearch {
  /** 0: documents of every type. */
  OrderTypeId?: string | number
  /** One of `documentSearchBy`. */
  filterBy?: string | number
  filterValue?: string | number
  /** YYYY-MM-DD; the end is the day after the last one wanted. */
  startDate?: string
  /**
   * Counts only together with `startDate`; half a period is ignored.
   */
  endDate?: string
  /** Only what the office hasn't accepted yet. */
  isPending?: boolean
}

/** An empty field is no number 0, which many documents have where the office gave them none. */
export const equals = (column: Sql, value: string): Sql =>
  (value.trim() ? sql`${column} = ${Number(value)}` : raw('FALSE'))
const accountRefNumber = sql`(SELECT max(refNumber) FROM cAccount WHERE cAccount.cAccountId = OrderReq.cAccountId)`

/** Where the office has given an invoice a number, it still has the one that stands over it and on paper. */
function invoiceNumber(value: string): Sql {
  // Where the reference field holds a card, it must not pass for the invoice's number; NULL lets
  // `coalesce` go on to the next one.
  const ownNumber = iZOR.isMorv() ? raw('NULL') : raw("nullif(refNumber, '')")
  // Matches `InvoiceId`, or the number in the title: the reference, else `OrderId` unless it is 0,
  // else `OrderReqId`. With no reference and `OrderId` 0, document 20 is found by 20. The cast is
  // there because the value is compared as text, and the type keeps out other documents with the
  // same number.
  return sql`(${equals(raw('InvoiceId'), value)} OR (OrderTypeId = ${documentType.invoice}
    AND CAST(coalesce(${ownNumber}, nullif(OrderId, 0), OrderReqId) AS TEXT) = ${value}))`
}

/**
 * Conditions by filter code. A code without an entry, such as the one for all, sets no condition.
 * Numbers go through `equals`, so an empty field finds nothing.
 */
const searchConditions: Record<string, (value: string) => Sql> = {
  [documentSearchBy.account]: (value) => equals(raw('cAccountId'), value),
  [documentSearchBy.companyName]: (value) => contains(raw('CompanyName'), value),
  [documentSearchBy.orderId]: (value) => equals(raw('OrderId'), value),
  [documentSearchBy.invoiceId]: invoiceNumber,
  [documentSearchBy.refNumber]: (value) => contains(raw('refNumber'), value),
  [documentSearchBy.documentId]: (value) => equals(raw('OrderReqId'), value),
  [documentSearchBy.visit]: (value) => equals(raw('accountStartEndTimeId'), value),
  [documentSearchBy.status]: (value) => equals(raw('cStatusId'), value),
  // Compared as text, because `equals` would make a number of it and lose letters and leading
  // zeros.
  [documentSearchBy.accountRefNumber]: (value) => sql`${accountRefNumber} = ${value}`,
}

/** Searches by a text can match any number of documents; an exact one shows all of its few. */
const isOpenEnded = (filterBy: string): boolean =>
  !(filterBy in searchConditions) || filterBy === String(documentSearchBy.companyName) ||
    filterBy === String(documentSearchBy.refNumber)

/**
 * No filter and no value gives 100, a name typed in gives the page size, and a document number
 * gives -1, which SQLite takes as no limit.
 */
export function limitOf(filterBy: string, value: string): number {
  if (!isOpenEnded(filterBy)) return -1
  return value ? pagerSize() : 100
}

/** Documents between the company's warehouses are known by the one they go to. */
const toWarehouse: number[] = [
  documentType.transfer, documentType.transferSale, documentType.transferSwap, documentType.physicalCount,
  documentType.transferReimburse,
]

export async function searchOrdersBCF(search: DocumentSearch): Promise<QueryResult> {
  // Missing, empty and '0' all become 0, which adds no condition on the type.
  const type = Number(search.OrderTypeId) || 0
  const filterBy = String(search.filterBy ?? documentSearchBy.all)
  const value = String(search.filterValue ?? '')
  // Gives for example 'toWarehouse: North'. Without `coalesce` an unknown warehouse would make the
  // whole name NULL, as a text joined with NULL is. A search by name still looks in the stored
  // `CompanyName`.
  const name = sql`iif(OrderTypeId IN (${list(toWarehouse)}), ${`${Lang.label('toWarehouse')} `} || coalesce(
    (SELECT ${warehouseName()} FROM cWarehouse WHERE cWarehouseId = cDistributorId), ''), CompanyName)`
  const conditions = [sql`void = 0`, searchConditions[filterBy]?.(value) ?? sql`TRUE`]
  if (type) conditions.push(sql`OrderTypeId = ${type}`)
  if (search.startDate && search.endDate) {
    // As text '2026-03-02T08:00' comes after '2026-03-02', so a period from 1 to 2 March holds the
    // documents of 1 March alone.
    conditions.push(sql`OrderReqDate BETWEEN ${search.startDate} AND ${search.endDate}`)
  }
  // Pending means no `OrderId` here, while the status shown with a row goes by `SyncFlag`.
  if (search.isPending) conditions.push(sql`OrderId IS NULL`)
  return database.getData(sql`
    SELECT OrderReqId, OrderTypeId, cStatusId, cAccountId, cContactId, ${name} AS CompanyName, ContactName, BillTo,
    refNumber, ShipDate, Memo,
      OrderReqDate, OrderId, InvoiceId, paymentAmount, taxAmount, discountAmount, totalAmount, cDistributorId, SyncFlag,
      insertDateTime,
      ${accountRefNumber} AS accountrefNumber,
      (SELECT count(*) FROM ItemXref WHERE ItemXref.OrderReqId = OrderReq.OrderReqId) AS totalLines
    FROM OrderReq WHERE ${joinSql(conditions, ' AND ')}
    ORDER BY OrderReqDate DESC, OrderReqId DESC LIMIT ${limitOf(filterBy, value)}`)
}

type FoundDocument = Search & { cStatusId: number; discountAmount: string; cDistributorId: number; SyncFlag: number }

/**
 * A reference may be a card number, so it is masked before it leaves the command. No lines give an
 * empty text instead of 0.
 */
const searchOrdersVCF = ([found]: [QueryResult]): FoundDocument[] =>
  found.records<FoundDocument>().map((row) => ({
    ...row,
    refNumber: maskedCard(String(row.refNumber ?? '')),
    OrderReqDate: formatDate(row.OrderReqDate),
    paymentAmount: formatMoney(row.paymentAmount),
    taxAmount: formatMoney(row.taxAmount),
    discountAmount: formatMoney(row.discountAmount),
    totalAmount: formatMoney(row.totalAmount),
    status: Lang.trans(row.SyncFlag === 0 ? 'Sent' : 'Pending'),
    totalLines: row.totalLines || '',
  }))

/** The types of which there is something to find. */
async function getHeldTypesBCF(): Promise<QueryResult> {
  // Payments lie in a table of their own, so their type is added separately, if there is a
  // payment.
  return database.getData(sql`SELECT DISTINCT OrderTypeId FROM OrderReq WHERE void = 0
    UNION ALL SELECT ${PAYMENTS} WHERE EXISTS (SELECT 1 FROM cPayment)`)
}

const getHeldTypesVCF = ([found]: [QueryResult]): number[] => found.rows.flat().map(Number)

/** The head of one document with the signature that stands under it. */
async function getOrderBCF({ OrderReqId }: { OrderReqId: number }): Promise<QueryResult> {
  // The left join keeps a document without a signature. Of several signatures the one with the
  // highest `cImageId` is taken.
  return database.getData(sql`SELECT OrderReq.*, ${accountRefNumber} AS accountRefNumber, cImageId, image AS sign
    FROM OrderReq LEFT JOIN cImage ON pkTypeId = ${signatureOf.document} AND pkId = OrderReqId
    WHERE void = 0 AND OrderReqId = ${OrderReqId} ORDER BY cImageId DESC LIMIT 1`)
}

function getOrderVCF([found]: [QueryResult], { OrderReqId }: { OrderReqId: number }): Record<string, SqlValue> {
  const [row] = found.records<Record<string, SqlValue>>()
  // Also thrown for a void document, as the query passes it over.
  if (!row) throw new Error(`There is no document ${OrderReqId}`)
  return row
}

interface Period {
  OrderTypeId: number
  /** YYYY-MM-DD; the end is the day after the last one wanted. */
  startDate: string
  endDate: string
}

const inPeriod = ({ startDate, endDate }: Period): Sql =>
  sql`void = 0 AND OrderReqDate BETWEEN ${startDate} AND ${endDate}`

async function getOrderTotalsBCF(period: Period): Promise<QueryResult> {
  const ofType = sql`${inPeriod(period)} AND OrderTypeId = ${period.OrderTypeId}`
  const credits = sql`${inPeriod(period)} AND OrderTypeId = ${documentType.credit}`
  // A line in units counts as `qty / packSize`; 1.0 prevents whole-number division, and `max` a
  // division by 0. So 6 units of 12 add 0.5 to 2 cases. Lines without a positive quantity are left
  // out. `pending` covers all types and dates.
  return database.getData(sql`SELECT
    (SELECT count(*) FROM OrderReq WHERE ${ofType}) AS documents,
    (SELECT coalesce(sum(totalAmount), 0) FROM OrderReq WHERE ${ofType}) AS documentsAmount,
    (SELECT count(*) FROM OrderReq WHERE ${credits}) AS credits,
    (SELECT coalesce(sum(totalAmount), 0) FROM OrderReq WHERE ${credits}) AS creditsAmount,
    (SELECT coalesce(sum(iif(cUnitTypeId = ${unitType.units}, round(qty * 1.0 / max(packSize, 1), 4), qty)), 0)
      FROM ItemXref JOIN OrderReq USING (OrderReqId) WHERE qty > 0 AND ${ofType}) AS cases,
    (SELECT count(*) FROM OrderReq WHERE void = 0 AND OrderId IS NULL) AS pending`)
}

interface SalesTotals {
  documents: number
  documentsAmount: string
  credits: number
  creditsAmount: string
  /** Sold quantity, units as parts of a case. */
  cases: number
  pending: number
}

function displayOrderTotalsVCF([found]: [QueryResult]): SalesTotals {
  const [totals] = found.records<SalesTotals>()
  return {
    ...totals, documentsAmount: formatMoney(totals.documentsAmount), creditsAmount: formatMoney(totals.creditsAmount),
  }
}

/** What each customer was sold in a period. New ones share an account until they get their own. */
async function getCustomerDetailBCF(period: Period): Promise<QueryResult> {
  // `misc2Id` splits the shared account into groups; for other accounts the constant 0 leaves one
  // group each. `max` picks one name where a group holds several.
  return database.getData(sql`SELECT cAccountId, max(CompanyName) AS CompanyName, sum(totalAmount) AS totalAmount
    FROM OrderReq
    WHERE ${inPeriod(period)} AND OrderTypeId = ${period.OrderTypeId}
    GROUP BY cAccountId, iif(cAccountId = ${NEW_ACCOUNT}, misc2Id, 0)`)
}

const getCustomerDetailVCF = ([found]: [QueryResult]): {
  cAccountId: number
  CompanyName: string
  totalAmount: number
}[] =>
  found.records()

const documentSearchCommands = registerCommands({
  searchOrders: command([searchOrdersBCF], searchOrdersVCF),
  getHeldTypes: command([getHeldTypesBCF], getHeldTypesVCF),
  getOrder: command([getOrderBCF], getOrderVCF),
  getOrderTotals: command([getOrderTotalsBCF], displayOrderTotalsVCF),
  getCustomerDetail: command([getCustomerDetailBCF], getCustomerDetailVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof documentSearchCommands> {} }
