import { signatureOf } from '../../../database/accountCodes'
import { GetSetting } from '../../../database/settings'
import { deleteSignatures } from '../../../database/signatureData'
import { lastDocument } from '../../../database/slotNotes'
import { takeBack } from '../../../database/stockLedger'
import { database, DBScript, type QueryResult } from '../../../framework/dataAccess'
import { sql, type Sql } from '../../../framework/sql'
import { forgetKept } from '../../../shell/keptWork'
import { documentStatus, documentType, isInventoryType, isInvoiceLike } from '../../documents/documentTypes'
import { awaitsPayment, deletePaymentsOf } from '../../payments/paymentData'

/** The next document's own id behind the company's prefix; nothing on a device that never stored a document. */
export async function getNewInvoiceNumberBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT ${GetSetting('OrderCustomReqNumberPrefix')} || (max(seq, ${lastDocument()}) + 1)
    FROM sqlite_sequence WHERE name = 'OrderReq'`)
}

export const getNewInvoiceNumberVCF = ([found]: [QueryResult]): string => String(found.rows[0]?.[0] ?? '')

interface DocumentParams {
  OrderReqId: number
}

export interface DocumentToDelete extends DocumentParams {
  OrderTypeId: number
  cStatusId: number
  /** The office's number, 0 while it has none. */
  OrderId: number
}

/** An approved invoice stays on record. */
const isVoided = ({ OrderTypeId, cStatusId }: Pick<DocumentToDelete, 'OrderTypeId' | 'cStatusId'>): boolean =>
  cStatusId === documentStatus.approved && isInvoiceLike(OrderTypeId)

/** What deletes or voids a document, and takes what it moved out of today's stock. */
export async function deletionOf(document: DocumentToDelete): Promise<Sql[]> {
  const { OrderReqId, OrderTypeId, OrderId } = document
  const isGone = sql`NOT EXISTS (SELECT 1 FROM OrderReq WHERE OrderReqId = ${OrderReqId})`
  const statements = [
    // The office may have what it never answered: it has to hear that the document is void, or the
    // goods would be delivered.
    sql`UPDATE OrderReq SET void = 1 WHERE OrderReqId = ${OrderReqId}
      AND (${isVoided(document)} OR (OrderId IS NULL AND mayHaveArrived = 1) OR ${awaitsPayment(OrderReqId)})`,
    sql`DELETE FROM OrderReq WHERE OrderReqId = ${OrderReqId} AND void IS NOT 1`,
    sql`DELETE FROM ItemXref WHERE OrderReqId = ${OrderReqId} AND ${isGone}`,
    deleteSignatures(signatureOf.document, sql`SELECT ${OrderReqId} WHERE ${isGone}`),
    ...deletePaymentsOf(OrderReqId),
  ]
  // What the office has booked in its warehouses stays booked.
  if (isInventoryType(OrderTypeId) && OrderId > 0) return statements
  const { rows } = await database.getData(sql`SELECT ItemXrefId FROM ItemXref WHERE OrderReqId = ${OrderReqId}
    ORDER BY ItemXrefId DESC`)
  return [
    ...rows.flatMap(([line]) => takeBack(Number(line), OrderTypeId === documentType.physicalCount)), ...statements,
  ]
}

export async function deleteOrderReqBCF(document: DocumentToDelete): Promise<QueryResult> {
  return new DBScript().addStatements([...(await deletionOf(document)), forgetKept('Order')]).executeSetDataScript()
}

/** The customer no longer orders the item; the office learns of it. */
export async function deleteFromTemplateBCF({ cItemId, cAccountId }: {
  cItemId: number
  cAccountId: number
}): Promise<QueryResult> {
  return database.setData(sql`UPDATE cCustomerTemplate SET active = 0, syncFlag = 1
    WHERE cItemId = ${cItemId} AND cAccountId = ${cAccountId}`)
}

/** Whether documents or accounts already use this number for a new customer. */
export async function isNewCustomerNumberUsedBCF({ misc2Id, account }: {
  misc2Id: number
  account: number
}): Promise<QueryResult> {
  return database.getData(sql`SELECT EXISTS (SELECT 1 FROM OrderReq WHERE misc2Id = ${misc2Id})
    OR EXISTS (SELECT 1 FROM cAccount WHERE cAccountId = ${account} OR cContactId = ${account})`)
}

export const isNewCustomerNumberUsedVCF = ([found]: [QueryResult]): boolean => found.rows[0][0] === 1

/** What a line shows of its product. */
export async function getProductImageByIdBCF({ cItemId }: { cItemId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT coalesce(imageName, '') AS imageName, coalesce(nullif(note, 'null'), '') AS note
    FROM cItem WHERE cItemId = ${cItemId}`)
}
export const getProductImageByIdVCF = ([found]: [QueryResult]): { imageName: string; note: string } =>
  found.records<{ imageName: string; note: string }>()[0] ?? { imageName: '', note: '' }
