/*
 * Says how each screen of the reports is built, and describes what a caller can do with it once it
 * is open. The screens' own code is imported inside the functions, so it loads only when a screen
 * is first needed.
 */
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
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

/**
 * The keys become the names by which screens are asked for; the merge below makes them known to
 * the framework's types.
 */
const screens = buildOnFirstUse({
  Reports: async (): Promise<Card> => (await import('./frmReports')).frmReports(),
  InventoryControl: async (): Promise<Card> => (await import('./frmInventoryControl')).frmInventoryControl(),
  Sales: async (): Promise<SalesScreen> => (await import('./frmSales')).frmSales(),
  CallSync: async (): Promise<CallSyncScreen> => (await import('./frmCallSync')).frmCallSync(),
  Kelbrants: async (): Promise<ServerReportsScreen> => (await import('./frmKelbrants')).frmKelbrants(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
