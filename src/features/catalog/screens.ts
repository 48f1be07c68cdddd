import type { Product } from '../../database/models'
import { buildOnFirstUse } from '../../framework/zorRovo'
import type { Quantities } from '../products/quantities'

export interface Pictures {
  products: readonly Product[]
  /** The place of the product that is shown first. */
  index: number
  /** What the user fills while looking; without it there is nothing to enter. */
  quantities?: Quantities
  /** The user is done, or has gone past either end. */
  closed?: () => unknown
}

export interface ProductCatalog {
  /** Shows products one after the other over the screen on show. */
  initCatalog(pictures: Pictures): void
}

export interface ItemLaminates {
  /** Shows the company's sheets of products over the screen on show. `closed` runs when the user goes back. */
  ActivityScanInit(opening: { quantities?: Quantities; closed?: () => unknown }): Promise<void>
}

export interface Presentations {
  /** Lists what there is to show to a customer; by a button, or in the middle. */
  show(by?: HTMLElement): Promise<void>
}

declare module '../../framework/zorRovo' {
  interface Members {
    ProductCatalog: ProductCatalog
    ActivityScan: ItemLaminates
    Presentations: Presentations
  }
}
buildOnFirstUse('ProductCatalog', async () => (await import('./frmCatalog')).frmCatalog())
buildOnFirstUse('ActivityScan', async () => (await import('./frmItemLaminate')).frmItemLaminate())
buildOnFirstUse('Presentations', async () => (await import('./frmPresentations')).frmPresentations())
