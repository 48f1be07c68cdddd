/*
 * Works out what the product in the entry fields would cost, before it becomes a line. showPrice
 * and showOffers fill two signals, and total reads the price from there, so showPrice has to run
 * again after a change of product, quantity or typed price. Answers that come after the entry has
 * moved on are dropped.
 */
import { createSignal } from 'solid-js'
import { iZOR } from '../../database/iZOR'
import type { Product } from '../../database/models'
import { handleRequest } from '../../framework/commands'
import { order } from '../document/document'
import { lineTotal } from '../document/totals'
import type { Line } from '../document/types'
import { customerPrice, signedQuantity, statusOf, unitsOf, waitingLine, type Entry, type EntryMode } from './itemEntry'
import { lineRules } from './lines'

/** An entry as the fields hold it. */
export interface TypedEntry {
  quantity: string
  /** Typed on a tablet; empty for the product's own. */
  price: string
  inUnits: boolean
  mode: EntryMode
  product?: Product
}

/**
 * A blank quantity becomes NaN, where Number('') would give 0, so that total can tell it from a
 * typed zero.
 */
export const readEntry = ({ quantity, price, inUnits, mode }: TypedEntry): Entry => ({
  quantity: quantity.trim() ? Number(quantity) : NaN, price: price.trim() ? Number(price) : undefined, inUnits, mode,
})

/** What the product of an entry costs this customer, before it is added. */
export function createEntryPreview(entry: TypedEntry) {
  /** For the quantity entered. */
  const [price, setPrice] = createSignal(0)
  /** What the product's specials say. */
  const [offers, setOffers] = createSignal('')

  // Blank or 0 counts as 1, so that a price can be asked for before a quantity is typed.
  const signedNow = (): number => signedQuantity({ quantity: Number(entry.quantity) || 1, mode: entry.mode })
  /** The template's line that the product will go to. */
  const readyLine = (product: Product): Line | undefined => (entry.mode === 'sale' && signedNow() > 0 ? waitingLine(product) : undefined)

  async function showPrice(): Promise<void> {
    const { product, quantity, price: typed, mode } = entry
    if (!product) return
    const ready = readyLine(product)
    const asked = typed.trim() && product.priceLock !== 1 ? Number(typed) : ready ? ready.price : Number(product.price) || 0
    setPrice(mode === 'free' ? 0 : asked)
    if ((ready && !iZOR.isCustomPriceCheck()) || mode === 'free') return
    const customers = await customerPrice(product, asked, signedNow())
    if (entry.product?.cItemId === product.cItemId && entry.quantity === quantity && entry.price === typed) setPrice(customers)
  }

  async function showOffers(): Promise<void> {
    // Cleared before the request, so that the last product's specials don't stand beside the new
    // one.
    setOffers('')
    const { cItemId = 0, inSpecial } = entry.product ?? {}
    if (inSpecial !== 1) return
    const texts = await handleRequest('getItemSpecialById', { cItemId, cAccountId: order.orderReq.cAccountId })
    if (entry.product?.cItemId === cItemId) setOffers(texts.trim())
  }

  /** What the line will cost. */
  function total(): number {
    const { product } = entry
    const wanted = readEntry(entry)
    if (!product || !Number.isFinite(wanted.quantity)) return 0
    const ready = readyLine(product)
    return lineTotal({
      price: price(), discount: ready?.discount ?? 0, miscAmount: Number(product.miscAmount) || 0, qty: signedQuantity(wanted),
      packSize: Number(product.packSize) || 1, cUnitTypeId: unitsOf(product, wanted), ItemStatusId: ready?.ItemStatusId ?? statusOf(wanted),
      weight: product.unitWeight,
    }, lineRules())
  }

  return { price, offers, total, showPrice, showOffers }
}
