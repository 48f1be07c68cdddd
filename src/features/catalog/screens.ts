import type { Product } from '../../database/models'
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { ProductBadge, Quantities } from '../products/quantities'
import type { ScannedProduct } from './laminateData'

export interface Pictures {
  products: readonly Product[]
  /** The one of them that is shown first. */
  first: Product
  /** What the facts beside the picture are about; without it, a product that is sold. */
  of?: 'customScan' | 'commitment'
  /** What the user fills while looking; without it there is nothing to enter. */
  quantities?: Quantities
  /** Each product that comes on show. */
  shown?: (product: Product) => unknown
  /** The products past either end of the list, if there are more. */
  more?: (by: 1 | -1) => Promise<readonly Product[]>
  /** The user is done, or has gone past either end. */
  closed?: () => unknown
}

export interface ProductCatalog {
  /** Shows products one after the other over the screen on show. */
  initCatalog(pictures: Pictures): void
}

/** How a product of a scan stands in the store. */
export interface ProductStanding {
  /** It isn't there, or nobody has looked yet. */
  isOpen: boolean
  isInStock: boolean
  tone: ProductBadge['tone']
}

/** What a scan has found on a shelf. */
export interface FoundOnShelf {
  products: readonly ScannedProduct[]
  standing(product: Product): ProductStanding
}

/** The scan that a sheet of products belongs to. */
export interface SheetScan extends FoundOnShelf {
  badge(product: Product): ProductBadge
  /** What was said of the product, and how the user says something else. */
  status(product: Product): ProductBadge
  pickStatus(product: Product): Promise<void>
}

interface Sheets {
  quantities?: Quantities
  scan?: SheetScan
  /** What is ordered follows from this: only products that were looked for are shown, as they stand there. */
  found?: FoundOnShelf
  closed?: () => unknown
}

export interface ItemLaminates {
  /** Shows the company's sheets of products over the screen on show. `closed` runs when the user goes back. */
  ActivityScanInit(opening: Sheets): Promise<void>
}

export interface Presentations {
  /** Lists what there is to show to a customer; by a button, or in the middle. */
  show(by?: HTMLElement): Promise<void>
}

const screens = buildOnFirstUse({
  ProductCatalog: async (): Promise<ProductCatalog> => (await import('./frmCatalog')).frmCatalog(),
  ActivityScan: async (): Promise<ItemLaminates> => (await import('./frmItemLaminate')).frmItemLaminate(),
  Presentations: async (): Promise<Presentations> => (await import('./frmPresentations')).frmPresentations(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
