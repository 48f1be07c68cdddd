import { formatMoney } from '../../database/formats'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { tell } from '../../ui'
import type { Application } from './payment'
import type { Paid } from './screens'

const lineOf = ({ Id, refNumber, amount }: Application): string =>
  `${Id}${refNumber ? ` (${refNumber})` : ''}: ${formatMoney(amount)}`

/** Which invoices a payment went to. */
export function tellPaid({ amount, applications }: Paid): Promise<void> {
  const title = fill(Lang.trans('gen_msg_109'), formatMoney(amount))
  return tell(title, [Lang.trans('gen_msg_108'), ...applications.map(lineOf)].join('\n'))
}
