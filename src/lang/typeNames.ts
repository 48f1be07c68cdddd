import { Lang, type Phrase } from './lang'

type Names = Record<number, Phrase>

const transfers: Names = {
  10: 'Purchase', 11: 'Transfer_Sale', 12: 'Transfer_Swap', 13: 'Physical_Inventory', 14: 'Transfer_Reimburse',
  15: 'Transfer_Free',
}
const documents: Names = { 1: 'Order', 2: 'Invoice', 4: 'Credit', 7: 'Suggested_Order', ...transfers }
const pending: Names = {
  1: 'Order', 2: 'Invoice', 4: 'Credit', 5: 'e_Order', 7: 'Suggested_Order', 9: 'Transfer', ...transfers,
  16: 'Receive',
}
const movements: Names = {
  1: 'Physical_Inventory', 2: 'Purchase', 3: 'Transfer_Swap', 4: 'Transfer_Sale', 5: 'Transfer_Reimburse',
  9: 'Transfer', 10: 'Invoice', 11: 'Credit', 12: 'Purchase', 15: 'Transfer_Free',
}

const nameIn = (names: Names, id: number): string => (names[id] ? Lang.trans(names[id]) : '')

/** The heading of a printed document. */
export const getOrderTypeName = (id: number): string => nameIn(documents, id)

/** What a waiting document is called in the list of unsent records. */
export const getPendingOrderTypeName = (id: number): string => nameIn(pending, id)

/** A movement of the stock ledger; one without a source opened the ledger. */
export const getInventoryAdjusmentTypeName = (id: number, source: number): string =>
  (source ? nameIn(movements, id) : Lang.trans('Initial'))
