import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui'
import type { SalesKind } from './salesReport'

export interface SalesScreen extends Card {
  showSalesReport(kind: SalesKind, title: string): void
}

declare module '../../framework/zorRovo' {
  interface Members {
    Reports: Card
    InventoryControl: Card
    Sales: SalesScreen
  }
}
buildOnFirstUse('Reports', async () => (await import('./frmReports')).frmReports())
buildOnFirstUse('InventoryControl', async () => (await import('./frmInventoryControl')).frmInventoryControl())
buildOnFirstUse('Sales', async () => (await import('./frmSales')).frmSales())
