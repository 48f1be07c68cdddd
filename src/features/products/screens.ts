import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Card } from '../../ui/card'

const screens = buildOnFirstUse({
  Products: async (): Promise<Card> => (await import('./frmProducts')).frmProducts(),
  /** Shows the product at `lpIndex` of `ProductsStore`. */
  ProductDetail: async (): Promise<Card> => (await import('./frmProductDetail')).frmProductDetail(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
