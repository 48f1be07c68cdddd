import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui'
import type { SalesKind } from './salesReport'

export interface SalesScreen extends Card {
  showSalesReport(kind: SalesKind, title: string): void
}

export interface CallSyncScreen extends Card {
  /** `leadBack` adds the way back to the screen that opens it. */
  showCallSync(title: string, leadBack: () => void): Promise<void>
}

export interface ServerReportsScreen extends Card {
  /** `leadBack` adds the way back to the screen that opens it. */
  showServerReports(leadBack: () => void): Promise<void>
}

declare module '../../framework/zorRovo' {
  interface Members {
    Reports: Card
    InventoryControl: Card
    Sales: SalesScreen
    CallSync: CallSyncScreen
    Kelbrants: ServerReportsScreen
  }
}
buildOnFirstUse('Reports', async () => (await import('./frmReports')).frmReports())
buildOnFirstUse('InventoryControl', async () => (await import('./frmInventoryControl')).frmInventoryControl())
buildOnFirstUse('Sales', async () => (await import('./frmSales')).frmSales())
buildOnFirstUse('CallSync', async () => (await import('./frmCallSync')).frmCallSync())
buildOnFirstUse('Kelbrants', async () => (await import('./frmKelbrants')).frmKelbrants())
