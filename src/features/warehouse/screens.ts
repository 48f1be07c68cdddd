import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

/** A list of documents to work on. What was begun before the page was closed is shown again. */
export interface WorkList extends Card {
  resume(): Promise<void>
}

declare module '../../framework/zorRovo' {
  interface Members {
    PickingList: WorkList
    /** Built with their lists. */
    PickingListEdit: Card
    LoadTruckSummary: WorkList
    LoadTruck: Card
    LoadTruckEdit: Card
  }
}
buildOnFirstUse('PickingList', async () => (await import('./frmPicking')).frmPicking())
buildOnFirstUse('LoadTruckSummary', async () => (await import('./frmLoadTruck')).frmLoadTruck())
