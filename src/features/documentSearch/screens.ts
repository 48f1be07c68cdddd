import { buildOnFirstUse, load } from '../../framework/zorRovo'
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

declare module '../../framework/zorRovo' { interface Members { SearchResult: DocumentSearchScreen; Route: Card } }
buildOnFirstUse('SearchResult', async () => (await import('./frmDocumentSearch')).frmDocumentSearch())
buildOnFirstUse('Route', async () => (await load('SearchResult')).route)
