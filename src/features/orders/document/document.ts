import { createStore } from 'solid-js/store'
import { iZOR } from '../../../database/iZOR'
import { makeRecord } from '../../../database/models'
import { recording } from '../../../database/state'
import {
  documentStatus, documentType, documentTypes, isStockDocument, showsPrices,
} from '../../documents/documentTypes'
import type { DocumentHeader, OpenOrder } from '../../documents/types'

export const headerOf = (values: Record<string, unknown>): DocumentHeader => {
  const amount = (name: string): number => Number(values[name]) || 0
  return {
    ...makeRecord('OrderReq', values),
    paymentAmount: amount('paymentAmount'),
    taxAmount: amount('taxAmount'),
    discountAmount: amount('discountAmount'),
    totalAmount: amount('totalAmount'),
  }
}

export const emptyOrder = (OrderTypeId: number = documentType.order): OpenOrder => ({
  // 0 would say that it was printed.
  orderReq: headerOf({ OrderTypeId, toPrint: 1 }),
  selectedAccount: null,
  newCustomer: null,
  accountEdit: null,
  prevBalance: 0,
  bReadOnly: false,
  isChanged: false,
  signed: { sign: '', goods: '' },
  toldSums: {},
  keptCard: '',
  sendsMail: false,
  proposed: { day: '', OrderReqDate: '', ShipDate: '' },
})

export const [order, setOrder] = createStore<OpenOrder>(emptyOrder())

/** What the open document is. */
export const openType = (): number => order.orderReq.OrderTypeId
export const typeIs = (...types: number[]): boolean => types.includes(openType())
export const isFor = (party: 'customer' | 'vendor' | 'house'): boolean => documentTypes[openType()].party === party
export const hasPrices = (): boolean => showsPrices(openType())

/** Counts the user's changes: it tells whether somebody has gone on since. */
export const revision = { current: 0 }

/** It was changed after it was signed, and the user hasn't said yet that it may go without. */
export const hasLostSignature = (): boolean => !order.bReadOnly && !order.orderReq.sign && order.signed.sign !== ''

/** The user would lose something with the screen, which alone knows that a document was signed before. */
export const isUnsaved = (): boolean =>
  !order.bReadOnly &&
  (!recording.isSaved || ((order.isChanged || hasLostSignature()) && order.orderReq.OrderReqId > 0))

/**
 * Something isn't stored yet. `asks`: leaving asks the user; otherwise it is stored without a word, if the document has
 * a place in the database already.
 */
export function touch(asks = true): void {
  revision.current++
  setOrder({ isChanged: true })
  if (asks || !order.orderReq.OrderReqId) iZOR.orderInProgress(true)
}

/** Accepted by the office, or approved where approving moves stock: it stands as it is. */
export const isFixed = ({ OrderId, OrderTypeId, cStatusId }: DocumentHeader): boolean =>
  OrderId > 0 || (isStockDocument(OrderTypeId) && cStatusId === documentStatus.approved)

/** Head fields that the user types or picks. */
export function changeHeader(values: Partial<DocumentHeader>): void {
  if (order.bReadOnly) return
  setOrder('orderReq', values)
  for (const name of ['OrderReqDate', 'ShipDate'] as const) if (name in values) setOrder('proposed', { [name]: '' })
  touch()
}

export function setSendsMail(sendsMail: boolean): void {
  if (order.bReadOnly) return
  setOrder({ sendsMail })
  touch()
}

/** Whom the document is for; the house needs no name. */
export const customerName = (): string =>
  (isFor('house') ? '' : order.orderReq.CompanyName)
