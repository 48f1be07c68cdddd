import { batch } from 'solid-js'
import { formatMoney } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { handleRequest } from '../../../framework/commands'
import { fill, roundMoney } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { confirmFinal } from '../../../ui'
import { Refusal } from '../../../ui/failures'
import { order, touch } from '../document/document'
import { documentTypes } from '../../documents/documentTypes'
import { inTurn } from '../document/turns'
import { isFreeGoods } from '../../documents/specials'
import { unitType, type Line, type LineChange } from '../../documents/types'
import { isInFreeWarehouse } from './lineEditing'
import { lines } from './lines'

/**
 * Changes a line that users may change. A changed price is the agreed one, which specials start from. Amounts are in full cents,
 * or nobody could follow a total from what the line shows.
 */
export function changeLine(cItemXrefId: number, change: LineChange): void {
  const line = lines.find(cItemXrefId)
  if (order.bReadOnly || !line || isFreeGoods(line)) return
  const price = change.price === undefined ? {} : { price: roundMoney(change.price), origPrice: roundMoney(change.price) }
  const discount = change.discount === undefined ? {} : { discount: roundMoney(change.discount) }
  lines.change(cItemXrefId, { ...change, ...price, ...discount })
  touch(false)
}

/** The price at the customer's level, which full cases may have one of their own for, sold or returned; 0 for none. */
export async function levelPrice({ cItemId, packSize }: Pick<Line, 'cItemId' | 'packSize'>, quantity: number): Promise<number> {
  const { cAccountId } = order.orderReq
  return roundMoney(await handleRequest('getAssignedPriceLevel', { cAccountId, cItemId, isFullCase: Math.abs(quantity) >= packSize }))
}

/** Where prices depend on full cases, the price follows the quantity; free goods stay free. */
export async function setQuantity(cItemXrefId: number, qty: number): Promise<void> {
  changeLine(cItemXrefId, { qty })
  const line = lines.find(cItemXrefId)
  if (!line || isInFreeWarehouse(line) || !iZOR.isCustomPriceCheck()) return
  const price = await levelPrice(line, qty)
  if (price > 0 && lines.find(cItemXrefId)?.qty === qty) changeLine(cItemXrefId, { price })
}

/** Whether customers may not be given less than a product's lowest price. Vendors ask for less. */
export const keepsMinimum = (): boolean => iZOR.checkMinPrice() && documentTypes[order.orderReq.OrderTypeId].party !== 'vendor'

export async function setPrice(cItemXrefId: number, price: number): Promise<void> {
  const line = lines.find(cItemXrefId)
  if (!line || !keepsMinimum()) return changeLine(cItemXrefId, { price })
  // In turn: whoever leaves right after typing waits for it, and stores the line as typed.
  await inTurn(async () => {
    const minimum = roundMoney(await handleRequest('getItemMinPriceById', { cItemId: line.cItemId }))
    if (price < minimum) throw new Refusal(`${Lang.trans('gen_msg_51')} ${formatMoney(minimum)}`, Lang.trans('Warning'))
    changeLine(cItemXrefId, { price })
  })
}

export function removeLine(cItemXrefId: number): void {
  if (order.bReadOnly) return
  lines.remove(cItemXrefId)
  touch(false)
}

/** The same percentage off every line's price. */
export const discountAll = (percent: number): void => batch(() => {
  for (const { cItemXrefId, price } of lines.records) changeLine(cItemXrefId, { discount: roundMoney((price * percent) / 100) })
})

/** Whoever chooses a unit wants the product. The name that a template has for its unit says nothing about cases. */
export function changeUnit({ cItemXrefId, cUnitTypeId, qty, unitTypeCode }: Line, chosen: number): void {
  const own = chosen === unitType.cases ? 'CS' : unitTypeCode
  if (chosen !== cUnitTypeId) changeLine(cItemXrefId, { cUnitTypeId: chosen, qty: qty || 1, unitTypeCode: own })
}

/** What a special gave with a product goes with it. */
function removeWithFreeGoods({ cItemXrefId, cItemId }: Line): void {
  removeLine(cItemXrefId)
  const rest = lines.records.filter((line) => line.cItemId === cItemId)
  if (rest.every(isFreeGoods)) for (const free of rest) removeLine(free.cItemXrefId)
}

/** An empty line came from the customer's template and would come again with the next document. */
export async function deleteLine(line: Line): Promise<void> {
  const { cItemId, name, qty } = line
  const { cAccountId } = order.orderReq
  removeWithFreeGoods(line)
  if (!iZOR.orderShowTemplate() || qty) return
  const isUnwanted = await confirmFinal(Lang.trans('Info'), fill(Lang.trans('gen_msg_135'), name))
  if (isUnwanted) await handleRequest('deleteFromTemplate', { cItemId, cAccountId })
}
