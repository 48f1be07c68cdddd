import { iZOR } from '../../../database/iZOR'
import { load } from '../../../framework/zorRovo'
import { lines } from '../document/lines'
import { changeHeader, isUnsaved, order, setOrder } from '../document/document'
import { totalsOf } from '../document/sums'

const PRINTED = 0

/** What is on paper is in the database, too. A document that stands as it is prints as it is. */
export async function printDocument(save: () => Promise<unknown>, form?: number): Promise<void> {
  if (order.orderReq.toPrint !== PRINTED) {
    if (order.bReadOnly) setOrder('orderReq', { toPrint: PRINTED })
    else changeHeader({ toPrint: PRINTED })
  }
  if (isUnsaved()) await save()
  const { orderReq, newCustomer, selectedAccount } = order
  const account = newCustomer ? { ...newCustomer, taxRate: iZOR.taxRate() } : (selectedAccount ?? {})
  await (
    await load('Print')
  ).printDocument(
    { orderReq, account, lines: lines.copy(), totals: totalsOf(), signature: orderReq.sign },
    form,
  )
}
