import type { PaymentReceipt } from '../payments/receipt'

export interface Printing {
  /** Prints the receipt of a payment on invoices; a printer that fails rejects. */
  printPayment(receipt: PaymentReceipt): Promise<void>
}

declare module '../../framework/zorRovo' {
  interface Members { Print: Printing }
}
