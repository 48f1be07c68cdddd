import { iZOR } from '../../../database/iZOR'
import type { Product } from '../../../database/models'
import { documentType } from '../../documents/documentTypes'
import { isFreeGoods } from '../../documents/specials'
import type { Line } from '../../documents/types'
import { wholeCases, type Quantities } from '../../products/quantities'
import { typeIs } from '../document/document'
import { inTurn } from '../document/turns'
import { lines } from '../document/lines'
import { isOfSameInvoice, signedQuantity, type Entry, type EntryMode } from './itemEntry'
import { changeLine, removeWithFreeGoods, setQuantity } from './lineChanges'
import { isInFreeWarehouse, piecesOf } from './lineEditing'

interface Entering {
  /** Whether the user sells, takes back or gives away. */
  mode(): EntryMode
  /** The product at the price of the document's customer; a sheet of products may show another one. */
  find(product: Product): Promise<Product | undefined>
  /** With every question that a product typed in would raise. */
  addItem(product: Product, wanted: Entry): Promise<boolean>
}

/** The quantities of the open document, for pictures and sheets of products. */
export function createPictureQuantities({ mode, find, addItem }: Entering): Quantities {
  /** What is sold, taken back and given away of a product stands on lines of its own. */
  function isMeant(line: Line): boolean {
    if (isInFreeWarehouse(line) !== (mode() === 'free')) return false
    return line.qty === 0 ? mode() !== 'credit' : line.qty < 0 === signedQuantity({ quantity: 1, mode: mode() }) < 0
  }
  const lineOf = (product: Product): Line | undefined =>
    lines.records.find(
      (line) =>
        line.cItemId === product.cItemId && !isFreeGoods(line) && isMeant(line) && isOfSameInvoice(line, product),
    )

  async function change(line: Line, quantity: number): Promise<boolean> {
    // Of a count, 0 is a result.
    if (quantity || typeIs(documentType.physicalCount)) {
      changeLine(line.cItemXrefId, piecesOf(quantity, line))
      await setQuantity(line.cItemXrefId, signedQuantity({ quantity, mode: mode() }))
    } else removeWithFreeGoods(line)
    return true
  }

  async function add(product: Product, quantity: number): Promise<boolean> {
    if (!quantity && !typeIs(documentType.physicalCount)) return true
    const found = await find(product)
    return !!found && addItem(found, { quantity, mode: mode() })
  }

  const of = (product: Product): number => Math.abs(lineOf(product)?.qty ?? 0)
  return {
    of,
    set: (product, quantity) =>
      inTurn(() => {
        const line = lineOf(product)
        return line ? change(line, quantity) : add(product, quantity)
      }),
    limit: (product) => {
      const isLimited =
        iZOR.forceStockCheck() && mode() !== 'credit' && typeIs(documentType.order, documentType.invoice)
      return isLimited ? wholeCases(product) : undefined
    },
    badge: (product) => ({ text: String(of(product)), tone: of(product) > 0 ? 'green' : 'red' }),
  }
}
