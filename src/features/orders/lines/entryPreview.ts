import { createSignal } from 'solid-js'
import type { Product } from '../../../database/models'
import { handleRequest } from '../../../framework/commands'
import { lineRules } from '../../documents/lineRules'
import { lineTotal } from '../../documents/totals'
import { order } from '../document/document'
import { lineToJoin, signedQuantity, statusOf, unitsOf, type Entry, type EntryMode } from './itemEntry'
import { customerPrice } from './ownPrice'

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

  async function showPrice(): Promise<void> {
    const { product, quantity, price: typed, mode } = entry
    if (!product) return
    const joined = lineToJoin(product, wantedNow())
    const isTyped = typed.trim() !== '' && product.priceLock !== 1
    const asked = isTyped ? Number(typed) : (joined?.price ?? (Number(product.price) || 0))
    setPrice(mode === 'free' ? 0 : asked)
    // A line's agreed price, like one that is typed for it, stays whatever the quantity.
    const base = joined ? (isTyped ? undefined : joined.basePrice) : asked
    if (base === undefined || mode === 'free') return
    const customers = await customerPrice(product, base, (joined?.qty ?? 0) + signedNow())
    if (entry.product?.cItemId === product.cItemId && entry.quantity === quantity && entry.price === typed) {
      setPrice(customers)
    }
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
    const joined = lineToJoin(product, wantedNow())
    return lineTotal({
      price: price(), discount: joined?.discount ?? 0, miscAmount: Number(product.miscAmount) || 0,
      qty: signedQuantity(wanted), packSize: Number(product.packSize) || 1, cUnitTypeId: unitsOf(product, wanted),
      ItemStatusId: joined?.qty ? joined.ItemStatusId : statusOf(wanted), weight: product.unitWeight,
    }, lineRules())
  }

  return { price, deposit, offers, total, showPrice, showOffers }
}
