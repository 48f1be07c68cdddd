import { stockInCases } from '../../database/formats'
import type { Product } from '../../database/models'

/**
 * Pictures and sheets of products hold no quantity of their own: they ask their opener for `Quantities`, and so show
 * what was really taken. The open document's are in `orders/lines/pictureQuantities.ts`.
 */

/** How a product stands out among others. */
export interface ProductBadge {
  text: string
  tone: 'green' | 'red' | 'orange' | 'purple'
}

/**
 * What pictures and sheets of products need of the document, or the record, that they fill. Products are known by their
 * ids.
 */
export interface Quantities {
  /** 0 for a product that isn't on it. */
  of(product: Product): number
  /** False when the user has something to correct, or would rather not. */
  set(product: Product, quantity: number): Promise<boolean>
  /** The most that may be taken of a product; nothing where its stock doesn't matter. */
  limit(product: Product): number | undefined
  badge(product: Product): ProductBadge
}

/** What there is of a product where nobody may take more. */
export const wholeCases = ({ inStock, packSize }: Product): number =>
  Math.max(Math.trunc(stockInCases(inStock, Number(packSize))), 0)
