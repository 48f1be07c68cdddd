import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui'

declare module '../../framework/zorRovo' {
  interface Members {
    Reports: Card
    InventoryControl: Card
  }
}
buildOnFirstUse('Reports', async () => (await import('./frmReports')).frmReports())
buildOnFirstUse('InventoryControl', async () => (await import('./frmInventoryControl')).frmInventoryControl())
