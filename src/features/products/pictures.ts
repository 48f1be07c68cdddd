import type { Product } from '../../database/models'
import { load } from '../../framework/zorRovo'
import { main } from '../../shell/main'
import { shell } from '../../shell/state'
import { products } from './state'

/**
 * Shows products one after the other. Picked for a document, they get their quantities there; the user then goes back
 * to it.
 */
export async function openPictures(shown: readonly Product[], first: Product): Promise<void> {
  const quantities = shell.callbackfn ? products.quantities() : undefined
  const closed = shell.callbackfn ? () => main().ui.onUiBack() : undefined
  ;(await load('ProductCatalog')).initCatalog({ products: shown, first, quantities, closed })
}

/** Shows the company's sheets of products. Whoever picks for a document orders there, and goes back to it. */
export async function openLaminates(): Promise<void> {
  const quantities = shell.callbackfn ? products.quantities() : undefined
  await (await load('ActivityScan')).ActivityScanInit({ quantities, closed: () => shell.callbackfn?.() })
}
