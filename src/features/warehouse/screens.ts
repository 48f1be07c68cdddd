import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

/** A list of documents to work on. What was begun before the page was closed is shown again. */
export interface WorkList extends Card {
  resume(): Promise<void>
}

const screens = buildOnFirstUse({
  PickingList: async (): Promise<WorkList> => (await import('./frmPicking')).frmPicking(),
  LoadTruckSummary: async (): Promise<WorkList> => (await import('./frmLoadTruck')).frmLoadTruck(),
})
declare module '../../framework/zorRovo' {
  interface Members extends ScreensOf<typeof screens> {
    /** Built with their lists. */
    PickingListEdit: Card
    LoadTruck: Card
    LoadTruckEdit: Card
  }
}
