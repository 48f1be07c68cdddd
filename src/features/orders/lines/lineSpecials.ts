import { handleRequest } from '../../../framework/commands'
import { documentType } from '../../documents/documentTypes'
import { applySpecials, specialsEarned, specialsFollowed, type Special } from '../../documents/specials'
import type { Line } from '../../documents/types'
import { order, setOrder, typeIs } from '../document/document'
import { followSignature } from '../document/signature'
import { followed } from '../document/turns'
import { lines } from '../document/lines'

function specialsOfLines(): Promise<Special[]> {
  const items = [...new Set(lines.records.map((line) => line.cItemId))]
  const { cAccountId } = order.orderReq
  return handleRequest('getSpecials', { items, cAccountId, parentId: Number(order.selectedAccount?.parentId) || 0 })
}

/** Free goods and quantity breaks, for the lines as they are now: the customer signs the final total. */
export async function settleSpecials(settled = applySpecials): Promise<void> {
  const specials = await specialsOfLines()
  lines.replace(settled(lines.copy(), specials, lines.nextId))
  if (order.orderReq.OrderReqId && lines.isChanged) setOrder({ isChanged: true })
}

/**
 * An invoice's specials belong to the total that the customer sees and signs. What was signed or paid stays, also when
 * its offer is over. Orders get theirs from the menu.
 */
export async function settleInvoice(): Promise<void> {
  const { sign, paymentAmount } = order.orderReq
  if (!typeIs(documentType.invoice) || order.bReadOnly || sign) return
  if (!(Number(paymentAmount) > 0)) await settleSpecials()
  else if (lines.isChanged) await settleSpecials(specialsEarned)
}

const haveSpecials = (): boolean => lines.records.some(({ hasSpecials }) => hasSpecials)

/** What specials gave the lines comes and goes with their quantities; typed prices and new lines stay without. */
export const followSpecials = followed(async (): Promise<void> => {
  if (haveSpecials()) {
    const specials = await specialsOfLines()
    lines.replace(specialsFollowed(lines.copy(), specials, lines.nextId))
  }
  followSignature()
})

/** The price that a line will have then, once it is changed to this. */
export async function priceWithSpecials(changed: Line): Promise<number> {
  if (!haveSpecials()) return changed.price
  const specials = await specialsOfLines()
  const isIt = ({ cItemXrefId }: Line): boolean => cItemXrefId === changed.cItemXrefId
  const all = lines.copy().map((line) => (isIt(line) ? changed : line))
  return specialsFollowed(all, specials, () => 0).find(isIt)?.price ?? changed.price
}
