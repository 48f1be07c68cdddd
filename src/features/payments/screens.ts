import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Application } from './payment'

export type PaymentOpening =
  /** One that was taken earlier. */
  | { cPaymentId: number }
  /** For open invoices of a customer. */
  | { cAccountId: number; invoices: readonly number[] }
  /** For a stored document; a payment that it has already is shown again. */
  | { cAccountId: number; OrderReqId: number; totalAmount: number }

export interface Paid {
  /** 0 when the payment was taken back. */
  cPaymentId: number
  /** All that was received. */
  amount: number
  applications: readonly Application[]
}

export interface PaymentScreen {
  /**
   * Takes a payment or shows one, over the screen on show, and tells its user where the money went. Answers what was
   * paid; nothing when all stays as it was.
   */
  initPayment(opening: PaymentOpening): Promise<Paid | undefined>
  /** Goes on with what wasn't stored when the page went away. */
  resume(): Promise<void>
}

const screens = buildOnFirstUse({
  PaymentEdit: async (): Promise<PaymentScreen> => (await import('./frmPayment')).frmPayment(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
