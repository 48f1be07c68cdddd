import type { RowOf } from '../../../database/rows'
import type { ColumnOf } from '../../../database/schema'
import type { DocumentHeader, Line } from '../../documents/types'

/** Only the screen needs it, or it is written by others: the save itself, the office, payments, the signature. */
const NOT_STORED = 'not stored'

/** A field without a column of its name can only be one of these. */
type HeaderFields = {
  [Field in keyof DocumentHeader]: typeof NOT_STORED | (Field extends ColumnOf<'OrderReq'> ? null | 0 : never)
}

/** What the database holds for each field of the head that is empty. */
const headerFields: HeaderFields = {
  OrderTypeId: 0, cStatusId: 0, cAccountId: 0, cContactId: 0, cDistributorId: 0, CompanyName: null, ContactName: null,
  BillTo: null, ShipTo: null, refNumber: null, miscTxt: null, cAccountMisc1: null, CustomerPO: null, ShipDate: null,
  Memo: null, email: null, fax: null, accountStartEndTimeId: null, OrderReqDate: null, taxAmount: 0, discountAmount: 0,
  totalAmount: 0, misc2Id: 0,
  OrderReqId: NOT_STORED, OrderId: NOT_STORED, InvoiceId: NOT_STORED, paymentAmount: NOT_STORED, SyncFlag: NOT_STORED,
  toPrint: NOT_STORED, void: NOT_STORED, miscId: NOT_STORED, accountRefNumber: NOT_STORED, modifyDateTime: NOT_STORED,
  insertDateTime: NOT_STORED, cImageId: NOT_STORED, sign: NOT_STORED, cGPSDataId: NOT_STORED,
}

/** The column of each field of a line. */
const lineFields: Record<keyof Line, ColumnOf<'ItemXref'> | typeof NOT_STORED> = {
  cItemId: 'cItemId', ItemStatusId: 'ItemStatusId', itemlinenumber: 'itemlinenumber', name: 'name', code: 'code',
  upcCode: 'upcCode', packSize: 'packSize', cUnitTypeId: 'cUnitTypeId', cWarehouseId: 'cWarehouseId',
  parentId: 'parentId', price: 'unitPrice', origPrice: 'origPrice', qty: 'qty', misc: 'misc', discount: 'discount',
  miscAmount: 'miscAmount', isDiscountPicked: 'isDiscountPicked',
  cItemXrefId: NOT_STORED, OrderReqId: NOT_STORED, total: NOT_STORED, basePrice: NOT_STORED, hasSpecials: NOT_STORED,
  isProposed: NOT_STORED,
  // Of the product, and of what the customer had before.
  msrp: NOT_STORED, inSpecial: NOT_STORED, priceLock: NOT_STORED, weight: NOT_STORED, grossWeight: NOT_STORED,
  unitTypeCode: NOT_STORED, qty1: NOT_STORED, qty2: NOT_STORED, H1: NOT_STORED, H2: NOT_STORED, lastprice: NOT_STORED,
  listprice: NOT_STORED, misc2: NOT_STORED, deptCode: NOT_STORED,
}

type Stored<Fields> = [field: keyof Fields, to: Exclude<Fields[keyof Fields], typeof NOT_STORED>][]
const storedOf = <Fields extends object>(fields: Fields): Stored<Fields> =>
  Object.entries(fields).filter(([, to]) => to !== NOT_STORED) as Stored<Fields>

const [storedHeader, storedLine] = [storedOf(headerFields), storedOf(lineFields)]

export const headerRow = (header: DocumentHeader): RowOf<'OrderReq'> =>
  Object.fromEntries(storedHeader.map(([field, empty]) => [field, header[field] || empty]))

export const lineRow = (line: Line): RowOf<'ItemXref'> =>
  Object.fromEntries(storedLine.map(([field, column]) => [column, line[field]]))
