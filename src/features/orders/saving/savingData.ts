import { signatureOf } from '../../../database/accountCodes'
import { approvedFirst, sentBefore } from '../../../database/approval'
import { countOn, lastDocument, noteDocument } from '../../../database/documentNumbers'
import { iZOR } from '../../../database/iZOR'
import { accountIdOf, newCustomer } from '../../../database/newAccounts'
import { insert, update, type RowOf } from '../../../database/rows'
import { GetSetting } from '../../../database/settings'
import { storeSignature } from '../../../database/signatureData'
import { keepsLedger, post, takeBack } from '../../../database/stockLedger'
import { command, registerCommands, type CommandsOf } from '../../../framework/commands'
import { database, DBScript, type QueryResult } from '../../../framework/dataAccess'
import { list, raw, sql, type Sql } from '../../../framework/sql'
import { forgetKept } from '../../../shell/keptWork'
import { documentType, documentTypes, isInventoryType } from '../../documents/documentTypes'
import { movesStock, stockMovement } from '../../documents/stockMovement'
import type { DocumentHeader, Line, NewCustomer } from '../../documents/types'
import { movePayments } from '../../payments/paymentData'
import { headerRow, lineRow } from '../document/documentColumns'

/** The next document's own id behind the company's prefix. */
async function getNewInvoiceNumberBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT ${GetSetting('OrderCustomReqNumberPrefix')} || (${lastDocument()} + 1)`)
}

const getNewInvoiceNumberVCF = ([found]: [QueryResult]): string => String(found.rows[0][0])

/** Whether documents or accounts already use this number for a new customer. */
async function isNewCustomerNumberUsedBCF({ misc2Id, account }: {
  misc2Id: number
  account: number
}): Promise<QueryResult> {
  return database.getData(sql`SELECT EXISTS (SELECT 1 FROM OrderReq WHERE misc2Id = ${misc2Id})
    OR EXISTS (SELECT 1 FROM cAccount WHERE cAccountId = ${account} OR cContactId = ${account})`)
}

const isTrueVCF = ([found]: [QueryResult]): boolean => found.rows[0][0] === 1

/** Whether a new customer has documents besides this one. */
async function hasOtherDocumentsBCF({ OrderReqId, misc2Id }: {
  OrderReqId: number
  misc2Id: number
}): Promise<QueryResult> {
  return database.getData(sql`SELECT EXISTS (
    SELECT 1 FROM OrderReq WHERE misc2Id = ${misc2Id} AND OrderReqId <> ${OrderReqId})`)
}

/** The visit that a document belongs to, while it goes on; 0 for none. */
async function getOpenVisitBCF({ accountStartEndTimeId }: { accountStartEndTimeId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT cAccountStartEndTimeId FROM cAccountStartEndTime
    WHERE cAccountStartEndTimeId = ${accountStartEndTimeId} AND endDateTime IS NULL`)
}

const getOpenVisitVCF = ([found]: [QueryResult]): number => Number(found.rows[0]?.[0] ?? 0)

/** A document as it is to stand in the database. */
export interface DocumentToSave {
  header: DocumentHeader
  /** The lines that the database holds and that stay as they are. */
  unchanged: Line[]
  changed: Line[]
  added: Line[]
  /** Ids of lines that are gone. */
  removed: number[]
  customer: NewCustomer | null
  sendsMail: boolean
}

export interface SavedDocument {
  OrderReqId: number
  /** Of the added lines, in their order. */
  lineIds: number[]
}

const lastId = (table: 'OrderReq' | 'ItemXref'): Sql => sql`(SELECT seq FROM sqlite_sequence WHERE name = ${table})`

/** Three digits that the office reads: 2 for an invoice, 1 when a copy goes out by mail, and a 0. */
const uploadCode = (type: number, sendsMail: 0 | 1): string =>
  `${type === documentType.invoice ? 2 : 1}${sendsMail}0`

function rowOf({ header, ...document }: DocumentToSave): RowOf<'OrderReq'> {
  const sendsMail = document.sendsMail && header.email ? 1 : 0
  return {
    ...headerRow(header),
    toPrint: header.toPrint === 0 ? 0 : 1,
    void: 0,
    SyncFlag: uploadCode(header.OrderTypeId, sendsMail),
    // Once the office has the document, its code is 0.
    sendsMail,
    cUserDeviceId: GetSetting('cUserDeviceId') || null,
    [header.OrderReqId ? 'modifyDateTime' : 'insertDateTime']: iZOR.now(),
  }
}

/** Goods that arrive and goods that are counted lie in the warehouse that the document names. */
function warehouseOf({ cWarehouseId }: Line, { OrderTypeId, cDistributorId }: DocumentHeader): number {
  const isNamed = isInventoryType(OrderTypeId) && documentTypes[OrderTypeId].posting?.direction !== 'out'
  return (isNamed && cDistributorId) || cWarehouseId
}

function postings(line: Line, id: number | Sql, header: DocumentHeader): Sql[] {
  const { OrderTypeId, cStatusId, refNumber } = header
  const movement = movesStock(OrderTypeId, cStatusId, line, keepsLedger()) && stockMovement(line, OrderTypeId)
  // Goods on a credit are in stock before it is approved, and leave it when it turns out that they can't be sold.
  if (!movement) return OrderTypeId === documentType.credit && typeof id === 'number' ? takeBack(id) : []
  // Where cards are taken, the reference number is the card's.
  const reference = iZOR.isMorv() ? '' : refNumber
  return post({ ...movement, line: id, warehouse: warehouseOf(line, header), refNumber: reference })
}

function statementsOf(document: DocumentToSave, id: number | Sql): Sql[] {
  const { header, unchanged, changed, added, removed, customer } = document
  const isNew = !header.OrderReqId
  const row = rowOf(document)
  return [
    // From then on its payments say what was paid.
    ...(isNew
      ? [...countOn(), insert('OrderReq', { ...row, OrderReqId: null, paymentAmount: 0 })]
      : [update('OrderReq', row, sql`OrderReqId = ${id}`), movePayments(header.OrderReqId, accountIdOf(header))]),
    ...removed.flatMap((line) => takeBack(line)),
    sql`DELETE FROM ItemXref WHERE ItemXrefId IN (${list(removed)})`,
    ...changed.map((line) => update('ItemXref', lineRow(line), sql`ItemXrefId = ${line.cItemXrefId}`)),
    ...[...unchanged, ...changed].flatMap((line) => postings(line, line.cItemXrefId, header)),
    ...added.flatMap((line) => [
      insert('ItemXref', { ...lineRow(line), ItemXrefId: null, OrderReqId: id }),
      ...postings(line, lastId('ItemXref'), header),
    ]),
    ...storeSignature(signatureOf.document, id, header.sign),
    ...(customer ? [newCustomer({ ...customer, OrderReqId: id, misc2Id: header.misc2Id })] : []),
    forgetKept('Order'),
  ]
}

/** Header, lines, signature, stock and a new customer are stored together or not at all. */
async function saveOrderReqBCF(document: DocumentToSave): Promise<SavedDocument> {
  const id = document.header.OrderReqId || lastId('OrderReq')
  const script = new DBScript()
  // The office may have taken the document while it was open here, or it is gone.
  if (document.header.OrderReqId) {
    script.onlyIf(sql`EXISTS (SELECT 1 FROM OrderReq WHERE OrderReqId = ${id} AND coalesce(OrderId, 0) <= 0)`)
  }
  script.addStatements(statementsOf(document, id))
  // Asked for before the script has run: what stands behind it in the queue sees its ids and not those of a later save.
  const [, head, ids] = await Promise.all([
    script.executeSetDataScript(),
    database.getData(sql`SELECT ${id} AS OrderReqId`),
    database.getData(sql`SELECT ItemXrefId FROM ItemXref WHERE OrderReqId = ${id}
      ORDER BY ItemXrefId DESC LIMIT ${document.added.length}`),
  ])
  const [[OrderReqId]] = head.rows
  noteDocument(Number(OrderReqId))
  return {
    OrderReqId: Number(OrderReqId),
    lineIds: ids.rows.map(([line]) => Number(line)).reverse(),
  }
}

/** What has moved the stock before this document and goes up before it, when it is sent without the others. */
async function getMovedBeforeBCF({ OrderReqId }: { OrderReqId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT OrderReq.OrderReqId FROM OrderReq JOIN OrderReq AS document
      ON document.OrderReqId = ${OrderReqId} AND ${raw(sentBefore('document', 'OrderReq'))}
    ORDER BY ${raw(approvedFirst)}`)
}

const savingCommands = registerCommands({
  getNewInvoiceNumber: command([getNewInvoiceNumberBCF], getNewInvoiceNumberVCF),
  isNewCustomerNumberUsed: command([isNewCustomerNumberUsedBCF], isTrueVCF),
  hasOtherDocuments: command([hasOtherDocumentsBCF], isTrueVCF),
  getMovedBefore: command([getMovedBeforeBCF], ([found]: [QueryResult]): number[] => found.rows.flat().map(Number)),
  getOpenVisit: command([getOpenVisitBCF], getOpenVisitVCF),
  saveOrderReq: command([saveOrderReqBCF], ([saved]: [SavedDocument]): SavedDocument => saved),
})

declare module '../../../framework/commands' { interface Commands extends CommandsOf<typeof savingCommands> {} }
