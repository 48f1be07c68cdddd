import { isInventoryType, isInvoiceLike, needsApproval } from '../../database/approval'
import { documentStatus, documentType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import { bGetSetting } from '../../database/settings'
import { device, isYUT } from '../../framework/environment'
import { Lang } from '../../lang/lang'

export { documentStatus, documentType, isInventoryType, isInvoiceLike, needsApproval }

/** How an approved line enters the stock ledger. */
interface Posting {
  /** The ledger's `cInventoryItemSourceId`. */
  source: 1 | 2 | 3
  /** The ledger's `cInventoryItemAdjustTypeId`. */
  kind: number
  /** `count`: the stock becomes what the line says. */
  direction: 'in' | 'out' | 'count'
}

/** The phrase of a type's name. */
export type TypePhrase =
  | 'Order' | 'Invoice' | 'Quote' | 'Credit' | 'e_Order' | 'RMA' | 'Suggested_Order' | 'Consignment' | 'Transfer'
  | 'Purchase' | 'Transfer_Sale' | 'Transfer_Swap' | 'Physical_Inventory' | 'Stock_Count' | 'Transfer_Reimburse'
  | 'Transfer_Free' | 'Receive'

interface DocumentType {
  name: TypePhrase
  /** Whom the document is for. The house moves its own goods and has no account tab. */
  party: 'customer' | 'vendor' | 'house'
  /** `hidden`: no account tab, though there is a customer. */
  accountTab?: 'hidden'
  thirdTab: 'Misc' | 'Type'
  /**
   * What the third tab's select offers; it is stored as `cDistributorId`. `usual`: distributors,
   * when the company shows them.
   */
  select: 'usual' | 'distributor' | 'reason' | 'toWarehouse' | 'warehouse' | 'none'
  /** The warehouses that the select offers: free goods are kept in warehouses of their own. */
  warehouses?: 'all' | 'withoutFree' | 'onlyFree'
  /** The warehouse that goods leave from, where users should see it. */
  from?: 'main' | 'second'
  /** Which products can be picked. */
  products: 'all' | 'checkedStock' | 'main' | 'second' | 'vendor' | 'count'
  hidesPrices?: true
  /** Discounts and the previous balance. */
  showsDiscount?: true
  posting?: Posting
}

const forCustomer = {
  party: 'customer', thirdTab: 'Misc', select: 'usual', products: 'all', showsDiscount: true,
} as const
const inHouse = {
  party: 'house', thirdTab: 'Type', select: 'toWarehouse', warehouses: 'withoutFree', products: 'main',
} as const
const fromVendor = { party: 'vendor', thirdTab: 'Misc', products: 'vendor' } as const

export const documentTypes: Record<number, DocumentType> = {
  1: { ...forCustomer, name: 'Order' },
  2: { ...forCustomer, name: 'Invoice', products: 'checkedStock', posting: { source: 2, kind: 10, direction: 'out' } },
  3: { ...forCustomer, name: 'Quote' },
  4: { ...forCustomer, name: 'Credit', posting: { source: 3, kind: 10, direction: 'in' } },
  5: { ...forCustomer, name: 'e_Order', select: 'distributor' },
  6: { ...forCustomer, name: 'RMA', select: 'reason' },
  7: { ...forCustomer, name: 'Suggested_Order', accountTab: 'hidden', select: 'distributor', showsDiscount: undefined },
  8: { ...forCustomer, name: 'Consignment' },
  9: { ...inHouse, name: 'Transfer', warehouses: 'all', from: 'main', products: 'second', hidesPrices: true },
  10: { ...fromVendor, name: 'Purchase', select: 'none', posting: { source: 1, kind: 12, direction: 'in' } },
  11: { ...inHouse, name: 'Transfer_Sale', posting: { source: 3, kind: 4, direction: 'out' } },
  12: { ...inHouse, name: 'Transfer_Swap', posting: { source: 3, kind: 3, direction: 'out' } },
  13: {
    ...inHouse, name: 'Physical_Inventory', warehouses: 'all', products: 'count',
    posting: { source: 3, kind: 1, direction: 'count' },
  },
  14: { ...inHouse, name: 'Transfer_Reimburse', posting: { source: 3, kind: 5, direction: 'out' } },
  15: {
    ...inHouse, name: 'Transfer_Free', warehouses: 'onlyFree', from: 'second', products: 'second', hidesPrices: true,
    posting: { source: 3, kind: 3, direction: 'out' },
  },
  16: { ...fromVendor, name: 'Receive', select: 'warehouse', posting: { source: 3, kind: 1, direction: 'in' } },
}

/** From one of the company's warehouses to another. */
export const movesGoods = (type: number): boolean =>
  documentTypes[type].party === 'house' && type !== documentType.physicalCount

/** Documents that stand still once they are approved. */
export const isStockDocument = (type: number): boolean =>
  type === documentType.transfer || isInventoryType(type) || isInvoiceLike(type)

/** Where stock is all that there is, a count is a list of products like any other document. */
const isPlainCount = (type: number): boolean => type === documentType.physicalCount && isYUT

export const showsPrices = (type: number): boolean => {
  if (documentTypes[type].hidesPrices || isPlainCount(type)) return false
  return iZOR.showTotals() && !(type === documentType.suggestedOrder && iZOR.suggestedOrderTemplate() === 1)
}

export const showsDiscount = (type: number): boolean =>
  showsPrices(type) && !!documentTypes[type].showsDiscount && iZOR.showDiscount()

/** Not where the customer gets something back: that amount isn't added to what they owe. */
export const showsPreviousBalance = (type: number): boolean =>
  showsPrices(type) && !!documentTypes[type].showsDiscount && bGetSetting('ShowBalance')
    && type !== documentType.credit && type !== documentType.rma

/** The device numbers these, so nobody types their number. */
export const isNumbered = (type: number): boolean =>
  type === documentType.invoice || (type === documentType.suggestedOrder && iZOR.isTulk())

export const thirdTabName = (type: number): string =>
  documentTypes[type].thirdTab === 'Type' && !isPlainCount(type) ? Lang.trans('Type') : Lang.trans('Misc')

export const hasAccountTab = (type: number): boolean =>
  documentTypes[type].party !== 'house' && !documentTypes[type].accountTab

/** Where the work on a document begins: whom it is for, where its goods go, or which goods they are. */
export function firstTab(type: number, hasAccount: boolean): 'account' | 'items' | 'misc' {
  if (documentTypes[type].party === 'house') return isPlainCount(type) ? 'items' : 'misc'
  return hasAccount || !hasAccountTab(type) ? 'items' : 'account'
}

export const typePhrase = (type: number): TypePhrase =>
  type === documentType.physicalCount && device.isPhone ? 'Stock_Count' : (documentTypes[type] ?? documentTypes[1]).name

/** The type's name as users read it. */
export const typeName = (type: number): string => Lang.trans(typePhrase(type))
