import { handleRequest } from '../../../framework/commands'
import { documentType } from '../../documents/documentTypes'
import { applySpecials, specialsFollowed, type Special } from '../../documents/specials'
import type { Line } from '../../documents/types'
import { order, setOrder, typeIs } from '../document/document'
import { followed } from '../document/turns'
import { lines } from './lines'

function specialsOfLines(): Promise<Special[]> {
  const items = [...new Set(lines.records.map((line) => line.cItemId))]
  const { cAccountId } = order.orderReq
  return handleRequest('getSpecials', { items, cAccountId, parentId: Number(order.selectedAccount?.parentId) || 0 })
}

/** Free goods and quantity breaks, for the lines as they are now: the customer signs the final total. */
export async function settleSpecials(): Promise<void> {
  const specials = await specialsOfLines()
  lines.replace(applySpecials(lines.copy(), specials, lines.nextId))
  if (order.orderReq.OrderReqId && lines.isChanged) setOrder({ isChanged: true })
}

/**
 * An invoice's specials belong to the total that the customer sees and signs. What was signed for stays, also when its
 * offer is over. Orders get theirs from the menu.
 */
export async function settleInvoice(): Promise<void> {
  if (typeIs(documentType.invoice) && !order.bReadOnly && !order.orderReq.sign) await settleSpecials()
}

const haveSpecials = (): boolean => lines.records.some(({ hasSpecials }) => hasSpecials)

/** What specials gave the lines comes and goes with their quantities; typed prices and new lines stay without. */
export const followSpecials = followed(async (): Promise<void> => {
  if (!haveSpecials()) return
  const specials = await specialsOfLines()
  lines.replace(specialsFollowed(lines.copy(), specials, lines.nextId))
})

/** The price that a line will have then, once it is changed to this. */
export async function priceWithSpecials(changed: Line): Promise<number> {
  if (!haveSpecials()) return changed.price
  const specials = await specialsOfLines()
  const isIt = ({ cItemXrefId }: Line): boolean => cItemXrefId === changed.cItemXrefId
  const all = lines.copy().map((line) => (isIt(line) ? changed : line))
  return specialsFollowed(all, specials, () => 0).find(isIt)?.price ?? changed.price
}
