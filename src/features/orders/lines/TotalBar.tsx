import { Show, type JSX, type ParentProps } from 'solid-js'
import { formatMoney } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { Lang } from '../../../lang/lang'
import { Badge } from '../../../ui'
import { documentType } from '../../documents/documentTypes'
import { tellsTax } from '../../documents/moneyRows'
import type { Totals } from '../../documents/types'
import { customerName, hasPrices, typeIs } from '../document/document'
import { lines } from '../document/lines'

/** Invoices always have their specials. */
const hasAppliedSpecials = (): boolean =>
  !typeIs(documentType.invoice) && lines.records.some(({ hasSpecials }) => hasSpecials)

/** Whom the document is for and what it comes to, always in view while its lines are entered. */
export const TotalBar = (props: ParentProps<{ totals: Totals }>): JSX.Element => (
  <div class="totalBar">
    <Show when={customerName()}>
      <span class="customerName">
        {/* First, because a long name is cut off. */}
        <Show when={hasAppliedSpecials()}><Badge tone="green">✓ {Lang.trans('Special')}</Badge> </Show>
        {customerName()}
      </span>
    </Show>
    <span><small>{Lang.trans('Total_Qty')}</small>{props.totals.totalQty}</span>
    <Show when={hasPrices()}>
      <Show when={tellsTax(props.totals)}>
        <span><small>{iZOR.tax1Name()}</small>{formatMoney(props.totals.taxAmount)}</span>
      </Show>
      <strong><small>{Lang.trans('Total')}</small>{formatMoney(props.totals.totalAmount)}</strong>
    </Show>
    {props.children}
  </div>
)
