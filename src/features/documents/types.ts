import type { Contact, ItemXref, OrderReq } from '../../database/models'
import type { CustomerEntry } from '../../database/newAccounts'

type Amounts = 'paymentAmount' | 'taxAmount' | 'discountAmount' | 'totalAmount'

/**
 * The head of a document. Amounts are numbers; screens write them with `formatMoney`. A date is a picked day
 * (YYYY-MM-DD) until it is stored, then a time stamp that begins with it.
 */
export type DocumentHeader = Omit<OrderReq, Amounts> & Record<Amounts, number>

/** `cItemXrefId` is negative until the line is stored. */
type NumberOfLine =
  | 'cItemXrefId' | 'OrderReqId' | 'cItemId' | 'ItemStatusId' | 'itemlinenumber' | 'packSize' | 'cUnitTypeId'
  | 'cWarehouseId' | 'parentId' | 'price' | 'origPrice' | 'qty' | 'total'

type TextOfLine = 'name' | 'code' | 'upcCode'

type FilledLine = Omit<ItemXref, NumberOfLine | TextOfLine | 'misc'>
  & Record<NumberOfLine, number>
  & Record<TextOfLine, string>

/** One product on a document. */
export type Line = FilledLine & {
  misc: string | number
  priceLock?: number
  /** Of a case. */
  grossWeight?: number
  /**
   * What the product costs this customer before the quantity counts. With it the line is at the app's own price, which
   * follows both; without, its price was agreed, and stays.
   */
  basePrice?: number
  /** Specials were applied to it: what they give follows its quantity. */
  hasSpecials?: boolean
  /** A count's list proposes the quantity, and nobody has counted it yet. */
  isProposed?: boolean
  /** Its discount was picked, and `misc` names it. What an older build has stored doesn't say so. */
  isDiscountPicked?: 0 | 1 | null
  /** The department of the store that the product belongs to, as its rack says. */
  deptCode?: string
}

type ChangedByUsers =
  | 'qty' | 'price' | 'discount' | 'miscAmount' | 'misc' | 'ItemStatusId' | 'cUnitTypeId' | 'unitTypeCode'
  | 'cWarehouseId' | 'name' | 'isDiscountPicked'

/** What users change on a line. */
export type LineChange = Partial<Pick<Line, ChangedByUsers>>

export { unitType } from '../../database/documentCodes'

export type NewCustomer = CustomerEntry & { terms?: string }

/** The document in hand. */
export interface OpenOrder {
  orderReq: DocumentHeader
  selectedAccount: Contact | null
  /** The customer that is entered on the document itself. */
  newCustomer: NewCustomer | null
  /** The known customer's details as the user corrects them; once that is done they stay in view. */
  accountEdit: { customer: NewCustomer; isOpen: boolean } | null
  /** What the customer owes from before, where that is known. */
  prevBalance?: number
  bReadOnly: boolean
  /** There is something that the database doesn't know yet. */
  isChanged: boolean
  /** What the customer has drawn last, and for which goods: it counts again once the document says the same. */
  signed: { sign: string; goods: string }
  /** The sums that it was stored or signed with, by what they are made of: they hold as long as it says the same. */
  toldSums: Record<string, Sums>
  /** The customer's card as it is stored: `refNumber` holds what may be shown of it. */
  keptCard: string
  /** Its e-mail address gets a copy. */
  sendsMail: boolean
  /** The day on which the app has worked it out, and the dates of a new document that nobody has chosen. */
  proposed: { day: string; OrderReqDate: string; ShipDate: string }
}

export type Sums = Pick<Totals, 'taxAmount' | 'totalAmount'>

export interface Totals {
  subTotal: number
  totalCredit: number
  totalDiscount: number
  totalMiscAmount: number
  discountAmount: number
  /** Before tax. */
  net: number
  taxAmount: number
  /** What the document is worth and is stored with. */
  totalAmount: number
  prevBalance?: number
  totalPayment: number
  /** With the previous balance. */
  total: number
  /** What is left to pay. */
  balance: number
  totalQty: number
  totalUnitsQty: number
  totalQtyFree: number
  /** A positive number. */
  totalQtyCred: number
  totalLineItems: number
  totalGrossWeight: number
}

/** Why a document can't be saved, and the tab where the user mends it. */
export interface DocumentProblem {
  message: string
  tab: 'account' | 'items' | 'misc' | 'total'
  needsSignature?: true
  /** The user should know, but the document is stored all the same. */
  isOnlyTold?: true
}
