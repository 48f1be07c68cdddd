import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

export interface ListedItem {
  cItemId: number
  code: string
}

export interface ProductInventory extends Card {
  /** Lists how this product of `ProductsStore` came and went; without a warehouse, in that of the last product. */
  updateProductInventoryDetail(product: ListedItem, cWarehouseId?: number): Promise<void>
}

declare module '../../framework/zorRovo' {
  interface Members {
    Inventory: Card
    ProductInventory: ProductInventory
    /** Changes what employees owe or hold; for inventory managers. */
    AdjustTransaction: Card
  }
}
buildOnFirstUse('Inventory', async () => (await import('./frmInventory')).frmInventory())
buildOnFirstUse('ProductInventory', async () => (await import('./frmProductInventory')).frmProductInventory())
buildOnFirstUse('AdjustTransaction', async () => (await import('./frmAdjustTransaction')).frmAdjustTransaction())
