import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

export interface ListedItem {
  cItemId: number
  code: string
}

export interface ProductInventory extends Card {
  /** Lists how a product came and went in a warehouse, and leads to its neighbours in the list. */
  updateProductInventoryDetail(
    product: ListedItem, among: readonly ListedItem[], cWarehouseId: number,
  ): Promise<void>
}

const screens = buildOnFirstUse({
  Inventory: async (): Promise<Card> => (await import('./frmInventory')).frmInventory(),
  ProductInventory: async (): Promise<ProductInventory> =>
    (await import('./frmProductInventory')).frmProductInventory(),
  /** Changes what employees owe or hold; for inventory managers. */
  AdjustTransaction: async (): Promise<Card> => (await import('./frmAdjustTransaction')).frmAdjustTransaction(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
