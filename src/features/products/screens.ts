import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'
import type { ListedProduct } from './productSearchData'

export interface ProductDetail extends Card {
  /** Shows a product, and leads to its neighbours in the list that it was opened from. */
  updateProductDetail(product: ListedProduct, among: readonly ListedProduct[]): Promise<void>
}

const screens = buildOnFirstUse({
  Products: async (): Promise<Card> => (await import('./frmProducts')).frmProducts(),
  ProductDetail: async (): Promise<ProductDetail> => (await import('./frmProductDetail')).frmProductDetail(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
