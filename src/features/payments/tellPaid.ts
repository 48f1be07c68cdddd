import { formatMoney } from '../../database/formats'
import { isZOR } from '../../framework/environment'
import { fill, roundMoney } from '../../framework/values'
import { Lang, withColon } from '../../lang/lang'
import { inform, tell } from '../../ui'
import type { Application } from './payment'
import type { Paid } from './screens'

/** What an invoice got of the money. */
export const appliedTo = ({ Id, refNumber, amount }: Application): string =>
  `${withColon(`${Id}${refNumber ? ` (${refNumber})` : ''}`)} ${formatMoney(amount)}`

const restText = (rest: number): string =>
  fill(Lang.trans('{} is left over and pays no other invoice.'), formatMoney(rest))

/** Which invoices a payment went to, and what is left of it. */
export function tellPaid({ amount, applications }: Paid): Promise<void> {
  const title = fill(Lang.trans('gen_msg_109'), formatMoney(amount))
  const rest = roundMoney(applications.reduce((left, application) => left - application.amount, amount))
  const applied = [Lang.trans('gen_msg_108'), ...applications.map(appliedTo)]
  return tell(title, [...applied, ...(rest > 0 ? [restText(rest)] : [])].join('\n'))
}

/** By how much a document's payment is too high, in words. */
export function restOf(amount: number, totalAmount: number): string {
  const rest = amount > 0 ? roundMoney(amount - totalAmount) : 0
  return rest > 0 ? restText(rest) : ''
}

/** Whoever pays a document's balance may believe that its old invoices are paid as well. */
export async function tellRest({ amount }: Paid, totalAmount: number | null): Promise<void> {
  // Of a document that is gone nobody knows.
  const rest = restOf(amount, totalAmount ?? amount)
  if (!rest) return
  // Other editions have no such button.
  const how = isZOR ? [Lang.trans('Old invoices are paid under "Customers", "Open Invoices".')] : []
  await inform([rest, ...how].join('\n'))
}
