import { batch } from 'solid-js'
import { formatPrice } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { handleRequest } from '../../../framework/commands'
import { fill, roundMoney, roundPrice } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { confirm, warning } from '../../../ui'
import { documentType } from '../../documents/documentTypes'
import { isCreditLine, SALE } from '../../documents/lineMeaning'
import { isFreeGoods } from '../../documents/specials'
import { unitType, type Line, type LineChange } from '../../documents/types'
import { isFor, order, setOrder, typeIs } from '../document/document'
import { touchGoods } from '../document/signature'
import { discountFor } from '../document/sums'
import { inTurn } from '../document/turns'
import { lines } from '../document/lines'
import { followSpecials } from './lineSpecials'
import { withOwnDiscount } from './lineEditing'
import { followQuantity } from './ownPrice'

/** A changed price is the agreed one, which specials start from. A discount above it would pay the customer. */
export function withAgreedPrice(line: Line, change: LineChange): Partial<Line> {
  const price = change.price === undefined ? line.price : roundPrice(change.price)
  const ownDiscount = price < line.discount ? withOwnDiscount(line, 0) : {}
  const agreed = price === line.price ? {} : { ...ownDiscount, origPrice: price, basePrice: undefined }
  const discount = change.discount === undefined ? {} : { discount: roundMoney(change.discount) }
  const counted = line.isProposed && change.qty !== undefined ? { isProposed: false } : {}
  return { ...agreed, ...change, price, ...discount, ...counted }
}

/** Changes a line that users may change. */
export function changeLine(cItemXrefId: number, change: LineChange): void {
  const line = lines.find(cItemXrefId)
  if (order.bReadOnly || !line || isFreeGoods(line)) return
  const changes = Object.entries(withAgreedPrice(line, change))
  if (changes.every(([field, value]) => line[field as keyof Line] === value)) return
  lines.change(cItemXrefId, Object.fromEntries(changes))
  touchGoods(false)
}

/** As at entry: below 0 a line is a return, and what is sold again is no return any more. */
export function statusAt(line: Line, qty: number): number {
  if (typeIs(documentType.credit)) return line.ItemStatusId
  if (qty < 0) return line.qty < 0 || isCreditLine(line) ? line.ItemStatusId : iZOR.defaultCreditType()
  const isSoldAgain = qty > 0 && (line.qty < 0 || (!line.qty && isCreditLine(line)))
  return isSoldAgain ? SALE : line.ItemStatusId
}

/** The app's own prices, and what specials gave, follow the quantity. */
export async function setQuantity(cItemXrefId: number, qty: number): Promise<void> {
  const line = lines.find(cItemXrefId)
  if (!line || (line.qty === qty && !line.isProposed)) return
  const signed = typeIs(documentType.credit) ? Math.abs(qty) : qty
  if (signed < 0 && line.qty >= 0 && !iZOR.CreditsEnabled()) throw warning(Lang.trans('ord_msg_14'))
  changeLine(cItemXrefId, { qty: signed, ItemStatusId: statusAt(line, signed) })
  await followQuantity(cItemXrefId)
}

/** Whether customers may not be given less than a product's lowest price. Vendors ask for less. */
export const keepsMinimum = (): boolean =>
  iZOR.checkMinPrice() && !isFor('vendor')

export async function setPrice(cItemXrefId: number, price: number): Promise<void> {
  const line = lines.find(cItemXrefId)
  if (!line || !keepsMinimum()) return changeLine(cItemXrefId, { price })
  // In turn: whoever leaves right after typing waits for it, and stores the line as typed.
  await inTurn(async () => {
    const minimum = roundPrice(await handleRequest('getItemMinPriceById', { cItemId: line.cItemId }))
    if (price < minimum) throw warning(`${Lang.trans('gen_msg_51')} ${formatPrice(minimum)}`)
    changeLine(cItemXrefId, { price })
  })
}

export function removeLine(cItemXrefId: number): void {
  if (order.bReadOnly) return
  lines.remove(cItemXrefId)
  touchGoods(false)
}

/** Fixed as an amount: later lines don't change it. 0 takes a discount back. */
export function applyDiscount(percent: number): void {
  if (order.bReadOnly || !(percent >= 0)) return
  setOrder('orderReq', { discountAmount: discountFor(percent) })
  touchGoods(false)
}

/** The same percentage off every line's price. */
export const discountAll = (percent: number): void => batch(() => {
  for (const line of lines.records) changeLine(line.cItemXrefId, withOwnDiscount(line, (line.price * percent) / 100))
})

/** Whoever chooses a unit wants the product. The name that a template has for its unit says nothing about cases. */
export async function changeUnit({ cItemXrefId, cUnitTypeId, qty, unitTypeCode }: Line, chosen: number): Promise<void> {
  if (chosen === cUnitTypeId) return
  changeLine(cItemXrefId, {
    cUnitTypeId: chosen, qty: qty || 1, unitTypeCode: chosen === unitType.cases ? 'CS' : unitTypeCode,
  })
  await followQuantity(cItemXrefId)
}

/** What a special gave with a product goes with it. */
export function removeWithFreeGoods({ cItemXrefId, cItemId }: Line): void {
  removeLine(cItemXrefId)
  const rest = lines.records.filter((line) => line.cItemId === cItemId)
  if (rest.every(isFreeGoods)) for (const free of rest) removeLine(free.cItemXrefId)
}

/** An empty line came from the customer's template and would come again with the next document. */
export async function deleteLine(line: Line): Promise<void> {
  const { cItemId, name, qty } = line
  const { cAccountId } = order.orderReq
  removeWithFreeGoods(line)
  await followSpecials()
  if (!iZOR.orderShowTemplate() || qty) return
  const isUnwanted = await confirm('final', Lang.trans('Info'), fill(Lang.trans('gen_msg_135'), name))
  if (isUnwanted) await handleRequest('deleteFromTemplate', { cItemId, cAccountId })
}
