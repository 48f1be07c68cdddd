import { buildOnFirstUse, load, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'
import type { PendingPOItem } from './purchaseOrders'

export interface DocumentSearchScreen extends Card {
  /** The same documents as a driver's round. */
  route: Card
  /**
   * Offers the office's purchase orders that are still to be received; the lines of the one picked go to the opener.
   */
  pickPurchaseOrder(picked: (items: PendingPOItem[]) => unknown): Promise<void>
}

const screens = buildOnFirstUse({
  SearchResult: async (): Promise<DocumentSearchScreen> => (await import('./frmDocumentSearch')).frmDocumentSearch(),
  Route: async (): Promise<Card> => (await load('SearchResult')).route,
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
