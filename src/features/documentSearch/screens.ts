import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'
import type { PendingPOItem } from './purchaseOrders'

export interface DocumentSearchScreen extends Card {
  /** Offers the office's purchase orders that are still to be received; the lines of the one picked go to the opener. */
  pickPurchaseOrder(picked: (items: PendingPOItem[]) => unknown): Promise<void>
}

declare module '../../framework/zorRovo' { interface Members { SearchResult: DocumentSearchScreen } }
buildOnFirstUse('SearchResult', async () => (await import('./frmDocumentSearch')).frmDocumentSearch())
