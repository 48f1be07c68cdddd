import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

declare module '../../framework/zorRovo' {
  interface Members {
    Products: Card
    /** Shows the product at `lpIndex` of `ProductsStore`. */
    ProductDetail: Card
  }
}
buildOnFirstUse('Products', async () => (await import('./frmProducts')).frmProducts())
buildOnFirstUse('ProductDetail', async () => (await import('./frmProductDetail')).frmProductDetail())
