import type { Contact } from '../../database/models'
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card, RecordCard } from '../../ui/card'

export interface CustomerDetail extends RecordCard {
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

const screens = buildOnFirstUse({
  Customers: async (): Promise<Card> => (await import('./frmCustomers')).frmCustomers(),
  CustomerDetail: async (): Promise<CustomerDetail> => (await import('./frmCustomerDetail')).frmCustomerDetail(),
  /** The notes and call log of the customer on show. */
  CustomerDetailNote: async (): Promise<Card> => (await import('./frmCustomerNotes')).frmCustomerNotes(),
  Statement: async (): Promise<Statement> => (await import('./frmStatement')).frmStatement(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
