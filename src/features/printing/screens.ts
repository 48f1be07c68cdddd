import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui'
import type { CommitmentRecap } from '../activities/commitments/recap'
import type { PaymentReceipt } from '../payments/receipt'
import type { SalesReport } from '../reports/salesReport'
import type { DocumentToPrint } from './printedDocument'

/** A print that fails rejects with what the user should know. */
export interface Printing {
  /** With a form's number the document has that form's head. */
  printDocument(document: DocumentToPrint, form?: number): Promise<void>
  /** The receipt of a payment on invoices. */
  printPayment(receipt: PaymentReceipt): Promise<void>
  printSales(report: SalesReport): Promise<void>
  /** The page on which customers read what they have committed to. It is mailed. */
  printCommSrv(recap: CommitmentRecap): string
}

const screens = buildOnFirstUse({
  Print: async (): Promise<Printing> => (await import('./printing')).printing,
  PrinterSettings: async (): Promise<Card> => (await import('./frmPrinter')).frmPrinter(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
