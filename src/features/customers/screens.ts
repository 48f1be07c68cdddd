import type { Contact } from '../../database/models'
import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

export interface CustomerDetail extends Card {
  /**
   * Fills the card with a customer; the opener then switches to it, without a title. Swiping walks through `among`, the
   * customers that the opener lists.
   */
  initCustDetail(customer: Contact, among: readonly Contact[]): void
}

export interface Statement extends Card {
  /** Lists an account's open invoices: as a card to pay some of them, or as a pop-up to read. */
  OpenStatement(cAccountId: number, asPopUp?: boolean): Promise<void>
}

declare module '../../framework/zorRovo' {
  interface Members {
    Customers: Card
    CustomerDetail: CustomerDetail
    /** The notes and call log of the customer on show. */
    CustomerDetailNote: Card
    Statement: Statement
  }
}
buildOnFirstUse('Customers', async () => (await import('./frmCustomers')).frmCustomers())
buildOnFirstUse('CustomerDetail', async () => (await import('./frmCustomerDetail')).frmCustomerDetail())
buildOnFirstUse('CustomerDetailNote', async () => (await import('./frmCustomerNotes')).frmCustomerNotes())
buildOnFirstUse('Statement', async () => (await import('./frmStatement')).frmStatement())
