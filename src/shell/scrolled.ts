import type { Card } from '../ui/card'
import { scrollSoon } from '../ui/scrollSoon'

/** How far each card was scrolled when it was left: Safari forgets it of some that are hidden. */
const places = new WeakMap<Element, number>()

const bodiesOf = ({ id }: Card): NodeListOf<Element> => document.querySelectorAll(`#${id} .page > .body`)

export function noteScrolled(card: Card): void {
  for (const body of bodiesOf(card)) places.set(body, body.scrollTop)
}

export function scrollAsLeft(card: Card): void {
  for (const body of bodiesOf(card)) scrollSoon(body, places.get(body))
}

/** Whatever its last content was scrolled to. */
export function startAtTop(card: Card): void {
  for (const body of bodiesOf(card)) scrollSoon(body)
}
