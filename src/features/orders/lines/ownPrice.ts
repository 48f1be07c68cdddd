import { iZOR } from '../../../database/iZOR'
import { hasData } from '../../../database/officeData'
import { bGetSetting } from '../../../database/settings'
import { handleRequest } from '../../../framework/commands'
import { isZOR } from '../../../framework/environment'
import { roundPrice } from '../../../framework/values'
import { documentType } from '../../documents/documentTypes'
import { isFreeGoods } from '../../documents/specials'
import type { Line } from '../../documents/types'
import { isFor, order, typeIs } from '../document/document'
import { productLimit } from '../document/documentChoices'
import { followed } from '../document/turns'
import { lines } from '../document/lines'
import { followSpecials, priceWithSpecials, settleSpecials } from './lineSpecials'

/**
 * Where a price comes from. The app's own follows the customer and the quantity: ten scans cost what a typed 10 does.
 * Any other was typed or picked, so it was agreed with the customer, and stays.
 *
 * `basePrice` tells the two apart. It isn't stored, so a document that is opened again compares. Where a new document
 * lists the customer's usual products, their template's price is the app's own (`atUsualPrice`).
 */

interface Priced {
  cItemId?: number
  packSize?: unknown
  inSpecial?: unknown
}

const isRMA = (): boolean => typeIs(documentType.rma)
const isSale = (): boolean => isFor('customer') && !isRMA()

/** Whose usual products are listed on a new document, at the prices of their template. */
export function usesTemplate(): boolean {
  const { OrderTypeId } = order.orderReq
  if (!bGetSetting('OrderShowTemplate')) return false
  return OrderTypeId === documentType.order || (OrderTypeId === documentType.invoice && isZOR)
}

/** A quote names the price of the order that it may become; what comes back is credited at the price of its sale. */
const asksTemplatePrices = (): boolean =>
  usesTemplate() ||
  ((typeIs(documentType.quote) || (isZOR && typeIs(documentType.credit))) && bGetSetting('OrderShowTemplate'))

/** The price at the customer's level, which full cases may have one of their own for, sold or returned; 0 for none. */
async function levelPrice({ cItemId = 0, packSize }: Priced, quantity: number): Promise<number> {
  if (!hasData('cItemPriceLevel')) return 0
  const { cAccountId } = order.orderReq
  const isFullCase = Math.abs(quantity) >= Number(packSize)
  return roundPrice(await handleRequest('getAssignedPriceLevel', { cAccountId, cItemId, isFullCase }))
}

/**
 * The price that this customer gets in place of the product's, where the company has one. What comes back is credited
 * at the price that the same quantity is sold at; on an RMA at its invoice's. Vendors ask their own price, and the
 * house moves goods at the listed one.
 */
export async function customerPrice(product: Priced, price: number, quantity: number): Promise<number> {
  if (!isSale()) return price
  const { cItemId = 0, inSpecial } = product
  if (iZOR.isCustomPriceCheck()) return (await levelPrice(product, quantity)) || price
  if (iZOR.showReasonCodes()) {
    const parentId = Number(order.selectedAccount?.parentId) || 0
    return roundPrice(await handleRequest('getParentCurrentTemplatePrice', { cItemId, parentId })) || price
  }
  if (inSpecial !== 1 || !bGetSetting('AutoApplySpecials')) return price
  const { cAccountId } = order.orderReq
  const special = await handleRequest('getItemSpecialPrice', { cItemId, cAccountId, quantity: Math.abs(quantity) })
  return special > 0 ? Math.min(special, price) : price
}

async function itemPrices(of: readonly Priced[]) {
  if (!of.length) return []
  const { cAccountId, OrderTypeId, cDistributorId } = order.orderReq
  return handleRequest('getItemPrices', {
    items: [...new Set(of.map(({ cItemId = 0 }) => cItemId))], filterBy: 0, filterValue: '', cAccountId, OrderTypeId,
    selectedDistId: OrderTypeId === documentType.eOrder ? cDistributorId : undefined,
    itemInvFlt: productLimit(OrderTypeId),
  })
}

/** What these lines' products cost the customer before the quantity counts, by item; the likeliest first. */
async function basePrices(of: readonly Priced[]): Promise<Map<number, number[]>> {
  const found = await itemPrices(of)
  return new Map(found.map(({ cItemId, usual, listed }) => {
    const known = [asksTemplatePrices() ? usual : null, listed]
    return [cItemId, known.flatMap((price) => (price === null ? [] : roundPrice(price)))]
  }))
}

/**
 * A product at the price that the customer is used to, where their usual products are listed on a new document: one
 * that was taken off, that comes after the save or that comes back costs the same.
 */
export async function atUsualPrice<Asked extends Priced & { minPrice?: unknown }>(product: Asked): Promise<Asked> {
  if (!asksTemplatePrices()) return product
  const [price] = (await basePrices([product])).get(product.cItemId ?? 0) ?? []
  if (price === undefined) return product
  return { ...product, price, minPrice: product.minPrice && Math.min(Number(product.minPrice), price) }
}

/** The first of these from which the app comes to the line's price. */
async function baseOf(line: Line, bases: readonly number[]): Promise<number | undefined> {
  for (const base of bases) if ((await customerPrice(line, base, line.qty)) === line.origPrice) return base
  return undefined
}

/** Tells of a stored document's lines which are at the app's own price, and which got specials. */
export async function recogniseOwnPrices(): Promise<void> {
  if (order.bReadOnly || isRMA() || isFor('house')) return
  const stored = lines.copy()
  const freeItems = new Set(stored.filter(isFreeGoods).map(({ cItemId }) => cItemId))
  const known = await basePrices(stored)
  const recognised = new Map<number, Pick<Line, 'basePrice' | 'hasSpecials'>>()
  for (const line of stored.filter(({ origPrice }) => origPrice)) {
    const { cItemXrefId, cItemId, price, origPrice } = line
    const basePrice = await baseOf(line, known.get(cItemId) ?? [])
    recognised.set(cItemXrefId, { basePrice, hasSpecials: price !== origPrice || freeItems.has(cItemId) })
  }
  lines.replace(lines.copy().map((line) => ({ ...line, ...recognised.get(line.cItemXrefId) })))
}

/** A price that specials have lowered stays theirs. */
const atOwnPrice = ({ price, origPrice }: Line, basePrice: number, own: number): Partial<Line> =>
  ({ basePrice, origPrice: own, price: price === origPrice ? own : price })

/** What `followQuantity` would make of the price if the line were changed to this. */
export async function foreseenPrice(changed: Line): Promise<number> {
  const { basePrice, qty } = changed
  const own = basePrice === undefined
    ? {}
    : atOwnPrice(changed, basePrice, await customerPrice(changed, basePrice, qty))
  return priceWithSpecials({ ...changed, ...own })
}

/** After a line's quantity was changed. */
export const followQuantity = followed(async (cItemXrefId: number): Promise<void> => {
  const { qty, basePrice } = lines.find(cItemXrefId) ?? {}
  if (qty !== undefined && basePrice !== undefined) {
    const own = await customerPrice(lines.find(cItemXrefId)!, basePrice, qty)
    // The user may have typed on.
    const line = lines.find(cItemXrefId)
    if (line?.qty === qty && line.basePrice === basePrice) lines.change(cItemXrefId, atOwnPrice(line, basePrice, own))
  }
  await followSpecials()
})

/** After the document was put in another customer's name. */
export const followCustomer = followed(async (): Promise<void> => {
  if (order.bReadOnly || isRMA()) return
  const own = lines.copy().filter(({ basePrice }) => basePrice !== undefined)
  const known = await basePrices(own)
  for (const line of own) {
    const [base = line.basePrice!] = known.get(line.cItemId) ?? []
    lines.change(line.cItemXrefId, atOwnPrice(line, base, await customerPrice(line, base, line.qty)))
  }
  await followSpecials()
})

/**
 * What was on special yesterday may not be today. Agreed prices stay, and so do those of an RMA's invoices and of what
 * the customer has signed.
 */
export async function followOffers(): Promise<void> {
  if (isRMA() || order.orderReq.sign) return
  const found = new Map((await itemPrices(lines.copy())).map(({ cItemId, inSpecial }) => [cItemId, inSpecial]))
  lines.replace(lines.copy().map((line) => ({ ...line, inSpecial: found.get(line.cItemId) ?? 0 })))
  await followCustomer()
  if (lines.records.some(({ hasSpecials }) => hasSpecials)) await settleSpecials()
}
