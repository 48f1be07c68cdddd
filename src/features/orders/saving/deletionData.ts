import { signatureOf } from '../../../database/accountCodes'
import { deleteSignatures } from '../../../database/signatureData'
import { entryOf, takeBack } from '../../../database/stockLedger'
import { command, doneVCF, registerCommands } from '../../../framework/commands'
import { database, DBScript, type QueryResult } from '../../../framework/dataAccess'
import { raw, sql, type Sql } from '../../../framework/sql'
import { forgetKept } from '../../../shell/keptWork'
import { documentStatus, documentType, isInventoryType, isInvoiceLike } from '../../documents/documentTypes'
import { awaitsPayment, deletePaymentsOf } from '../../payments/paymentData'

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
  // The last one posted goes first: what a count changed is known by the entry before its own.
  const { rows } = await database.getData(sql`SELECT ItemXrefId FROM ItemXref
      LEFT JOIN cInventoryItem ON ${entryOf(raw('ItemXrefId'))}
    WHERE OrderReqId = ${OrderReqId} ORDER BY cInventoryItemId`)
  return [
    ...statements, ...rows.flatMap(([line]) => takeBack(Number(line), OrderTypeId === documentType.physicalCount)),
  ]
}

async function deleteOrderReqBCF(document: DocumentToDelete): Promise<QueryResult> {
  const script = new DBScript()
  // Its answer may come in this moment: then the office has it, and whoever deletes it has to know.
  if (!(document.OrderId > 0)) {
    script.onlyIf(sql`NOT EXISTS (SELECT 1 FROM OrderReq WHERE OrderReqId = ${document.OrderReqId} AND OrderId > 0)`)
  }
  return script.addStatements([...(await deletionOf(document)), forgetKept('Order')]).executeSetDataScript()
}

const deletionCommands = registerCommands({
  deleteOrderReq: command([deleteOrderReqBCF], doneVCF),
})

declare module '../../../framework/commands' { interface Commands extends CommandsOf<typeof deletionCommands> {} }
