import { unwrap } from 'solid-js/store'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { isBOJ, isQEL } from '../../../framework/environment'
import { documentType } from '../../documents/documentTypes'
import { lineRules } from '../../documents/lineRules'
import { discountOf, documentTotals, type PricedLine, type TotalRules } from '../../documents/totals'
import type { DocumentHeader, Line, Totals } from '../../documents/types'
import { lines } from './lines'
import { order, setOrder } from './document'

/** What the open document comes to. */

/** What was paid counts, also where no payments are taken any more. */
function paymentOf({ OrderTypeId, paymentAmount }: DocumentHeader): TotalRules['payment'] {
  const isPaidOnDelivery = OrderTypeId === documentType.invoice && (isQEL || isBOJ) && !bGetSetting('AcceptPayments')
  return isPaidOnDelivery ? 'all' : paymentAmount
}

/** The line's field for each part of its price. The product stands for its weight, which the office may correct. */
const summedFields: Record<keyof PricedLine, keyof Line> = {
  weight: 'cItemId',
  ItemStatusId: 'ItemStatusId',
  qty: 'qty',
  cUnitTypeId: 'cUnitTypeId',
  packSize: 'packSize',
  price: 'price',
  discount: 'discount',
  miscAmount: 'miscAmount',
}

/**
 * Customer, discount, goods and prices: all that a document's sums are made of, but for the taxes of the day. Whoever
 * adds the lines up watches them already: to do so twice would make each tap slower on a long order.
 */
function summedUp({ cAccountId, discountAmount }: DocumentHeader, counted: Line[]): string {
  const sold = unwrap(counted).filter(({ qty }) => qty)
  const goods = sold.map((line) => Object.values(summedFields).map((field) => line[field]).join(' '))
  return [cAccountId, discountAmount, ...goods.toSorted()].join('\n')
}

/** Neither a note nor a signature changes them, nor does the office with a new tax. */
export function noteSums(header: DocumentHeader, stored: Line[]): void {
  const { taxAmount, totalAmount } = header
  setOrder('toldSums', { [summedUp(header, stored)]: { taxAmount, totalAmount } })
}

function totalRules(counted = lines.records): TotalRules {
  const { orderReq, selectedAccount, newCustomer, prevBalance } = order
  const isTaxed = iZOR.enableTax1() && selectedAccount?.tax1Exempt !== 1
  // A new customer pays the company's usual tax, as its account will.
  const taxRate = Number(newCustomer ? iZOR.taxRate() : selectedAccount?.taxRate) || 0
  return {
    ...lineRules(),
    OrderTypeId: orderReq.OrderTypeId,
    taxRate: isTaxed ? taxRate : 0,
    discountAmount: orderReq.discountAmount,
    freeWarehouse: iZOR.getWarehouse2Id(),
    prevBalance,
    payment: paymentOf(orderReq),
    stored: order.toldSums[summedUp(orderReq, counted)],
  }
}

/** The open document's totals; a view that shows them follows every change. */
export const totalsOf = (counted = lines.records): Totals => documentTotals(counted, totalRules(counted))

/** What a percentage takes off the goods. */
export const discountFor = (percent: number): number => discountOf(lines.records, totalRules(), percent)
