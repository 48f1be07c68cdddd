import { lines } from './lines'
import { order, setOrder, touch } from './document'
import { noteSums, totalsOf } from './sums'

/** What the customer has signed for, and whether the document still says it. */

const goodsToSign = (): string => `${order.orderReq.discountAmount}\n${lines.content}`

/** The customer signs for what the document says now, and for what it comes to, also if it isn't stored yet. */
export function noteSigned(): void {
  const { orderReq } = order
  setOrder({ signed: { sign: orderReq.sign, goods: goodsToSign() } })
  if (orderReq.sign) noteSums({ ...orderReq, ...totalsOf() }, lines.records)
}

/** Whoever takes back a slip of the finger has a signed document again, though the customer may be gone. */
export function followSignature(): void {
  const { sign, goods } = order.signed
  if (sign && goods === goodsToSign()) setOrder('orderReq', { sign })
}

export function forgetSignature(): void {
  setOrder('orderReq', { sign: '' })
  noteSigned()
}

/** The user has changed goods, prices or a discount. What the app works out again by itself takes no signature away. */
export function touchGoods(asks = true): void {
  setOrder('orderReq', { sign: '' })
  followSignature()
  touch(asks)
}
