import type { Contact } from '../../database/models'
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { RecordCard } from '../../ui'

export interface MapScreen extends RecordCard {
  /**
   * Shows these customers, in this order, or this one alone. It switches to the map itself; its back button
   * returns to the opener's card.
   */
  initMap(shown: Contact | readonly Contact[]): Promise<void>
}

const screens = buildOnFirstUse({
  Map: async (): Promise<MapScreen> => (await import('./frmMap')).frmMap(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
