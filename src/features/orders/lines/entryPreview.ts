import { createSignal } from 'solid-js'
import type { Product } from '../../../database/models'
import { handleRequest } from '../../../framework/commands'
import { lineRules } from '../../documents/lineRules'
import { lineTotal } from '../../documents/totals'
import { order } from '../document/document'
import {
  joinedLine, lineToJoin, priceOfEntry, signedQuantity, statusOf, unitsOf, type Entry, type EntryMode,
} from './itemEntry'

/** An entry as the fields hold it. */
export interface TypedEntry {
  quantity: string
  /** Typed on a tablet; empty for the product's own. */
  price: string
  inUnits: boolean
  mode: EntryMode
  product?: Product
}

export const readEntry = ({ quantity, price, inUnits, mode }: TypedEntry): Entry => ({
  quantity: quantity.trim() ? Number(quantity) : NaN, price: price.trim() ? Number(price) : undefined, inUnits, mode,
})

/** What the product of an entry costs this customer, before it is added. */
export function createEntryPreview(entry: TypedEntry) {
  /** For the quantity entered. */
  const [price, setPrice] = createSignal(0)
  /** What the product's specials say. */
  const [offers, setOffers] = createSignal('')

  /** One piece as long as there is no quantity. */
  const wantedNow = (): Entry => ({ ...readEntry(entry), quantity: Number(entry.quantity) || 1 })
  const signedNow = (): number => signedQuantity(wantedNow())

  /** Comes on top of the price; goods that come back are credited without it. */
  const deposit = (): number => (signedNow() > 0 ? Number(entry.product?.miscAmount) || 0 : 0)

  let asked = 0
  async function showPrice(): Promise<void> {
    const question = ++asked
    const { product } = entry
    if (!product) return
    const found = await priceOfEntry(product, wantedNow())
    // The user may have typed on.
    if (question === asked) setPrice(found)
  }

  /** A product that has just been chosen shows the price that is known of it while its own is looked up. */
  async function begin(product: Product): Promise<void> {
    const known = lineToJoin(product, wantedNow())?.price ?? Number(product.price)
    setPrice(entry.mode === 'free' ? 0 : known || 0)
    await Promise.all([showPrice(), showOffers()])
  }

  async function showOffers(): Promise<void> {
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
    const waiting = lineToJoin(product, wantedNow())
    const joined = waiting && joinedLine(waiting, product, wanted)
    return lineTotal({
      price: price(), discount: joined?.discount ?? 0, miscAmount: Number(product.miscAmount) || 0,
      qty: signedQuantity(wanted), packSize: Number(product.packSize) || 1, cUnitTypeId: unitsOf(product, wanted),
      ItemStatusId: joined?.ItemStatusId ?? statusOf(wanted), weight: product.unitWeight,
    }, lineRules())
  }

  return { price, deposit, offers, total, showPrice, begin }
}
