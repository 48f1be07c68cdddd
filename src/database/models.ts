import type { SqlValue } from '../framework/sql'
import { ZORRovo } from '../framework/zorRovo'
import { by, RecordStore } from './recordStore'
import { slots } from './state'

type Value = SqlValue | undefined
type Values<Names extends string> = { [Name in Names]?: Value }

/** Records keep every value they are given, also under names that their model doesn't declare. */
type Open = Record<string, unknown>

/**
 * Models with typed fields: a value given as another type is converted, one not given is the model's own. The document
 * in hand starts as an `OrderReq` made with no values.
 */
const typedModels = {
  OrderReq: {
    OrderReqId: 0, OrderTypeId: 0, cStatusId: 0, cAccountId: 0, cContactId: 0, cDistributorId: 0, CompanyName: '',
    ContactName: '', BillTo: '', ShipTo: '', refNumber: '', miscTxt: '', cAccountMisc1: '', CustomerPO: '',
    ShipDate: '', Memo: '', email: '', fax: '', accountStartEndTimeId: 0, OrderReqDate: '', OrderId: 0, InvoiceId: 0,
    paymentAmount: '', taxAmount: '', discountAmount: '', totalAmount: '', toPrint: 0, void: 0, SyncFlag: 1, miscId: 0,
    misc2Id: 0, accountRefNumber: '', modifyDateTime: '', insertDateTime: '', cImageId: 0, sign: '', cGPSDataId: 0,
  },
  AccountStartEndTime: {
    cAccountStartEndTimeId: 0, TypeId: 0, cAccountId: 0, startDateTime: '', endDateTime: '', SyncFlag: 1,
  },
  Message: {
    cMessageId: 0, cMessageCategoryId: 0, cMessageStatusId: 0, cMessageStatus: '', subject: '', message: '',
    startDate: '', endDate: '', dateTimeRead: '', active: 0, SyncFlag: 1,
  },
  TimeSheet: {
    cEmployeeTimeId: 0, cEmployeeTimeTypeId: 0, cEmployeeTimeType: '', cAccountId: 0, CheckInDate: '', CheckOutDate: '',
    total: '', SyncFlag: 1,
  },
  dropDownList: { name: '', Id: '' },
}
type TypedModels = typeof typedModels

export type OrderReq = TypedModels['OrderReq']
export type AccountStartEndTime = TypedModels['AccountStartEndTime']
export type Message = TypedModels['Message']
export type TimeSheet = TypedModels['TimeSheet']

/** For a room's own model, which is a record of what its fields are without a value. */
export function fillRecord<Model extends object>(model: Model, values: Open = {}): Model & Open {
  const record: Open = { ...values }
  for (const [field, usual] of Object.entries(model)) {
    const value = values[field] ?? usual
    record[field] = typeof usual === 'number' ? Number(value) || 0 : String(value)
  }
  return record as Model & Open
}

export const makeRecord = <Name extends keyof TypedModels>(name: Name, values?: Open): TypedModels[Name] & Open =>
  fillRecord(typedModels[name], values)

/** The generic row of pickers and short lists. */
export interface General extends Values<'miscId' | 'miscId2' | 'miscId3' | 'miscId4' | 'code' | 'sortfld'> {
  Id: number
  name: string
}

/** A customer or other party. */
export interface Contact
  extends Values<
    | 'cContactTypeId' | 'cStatusId' | 'customerId' | 'contact' | 'refNumber' | 'address' | 'address2' | 'city'
    | 'state' | 'zipCode' | 'country' | 'latitude' | 'longitude' | 'email' | 'parentId' | 'frequency'
    | 'frequencyDays' | 'sortId' | 'isPrimary' | 'cInvoiceTemplateId' | 'taxRate' | 'distance' | 'notes' | 'terms'
    | 'miscText' | 'creditLine' | 'balance' | 'miscVal1'
  > {
  cContactId: number
  cAccountId: number
  name: string
  phone: string
  fax: string
  lastVisit: string
  prevVisit: string
  tax1Exempt: number
  tax2Exempt: number
  /** The values of the company's own fields. */
  custom: { name: string; value: string; Id: number }[]
}

/** A retail price up to here only fills the field: nobody asks it in a shop. */
export const LEAST_MSRP = 0.05

export interface Product
  extends Values<
    | 'cItemRatingId' | 'cItemGroupId' | 'name' | 'code' | 'upcCode' | 'packSize' | 'price' | 'msrp' | 'miscAmount'
    | 'minPrice' | 'category' | 'inSpecial' | 'inStock' | 'expectedDate' | 'parentId' | 'imageName' | 'unitType'
    | 'unitWeight' | 'grossWeight' | 'note' | 'misc1' | 'misc2' | 'misc3' | 'misc4' | 'misc5' | 'isNew'
    | 'tax1Exempt' | 'tax2Exempt' | 'priceLock'
  > {
  cItemId?: number
  /** The values of the company's own fields. */
  custom?: { name: string; value: string; Id: number }[]
}

export type ItemXref = Values<
  | 'cItemXrefId' | 'OrderReqId' | 'cItemId' | 'ItemStatusId' | 'itemlinenumber' | 'name' | 'code' | 'upcCode'
  | 'packSize' | 'cUnitTypeId' | 'cWarehouseId' | 'price' | 'origPrice' | 'misc' | 'qty' | 'qty1' | 'qty2' | 'H1'
  | 'H2' | 'lastprice' | 'listprice' | 'weight' | 'unitTypeCode' | 'misc2' | 'msrp' | 'total' | 'inSpecial' | 'parentId'
> & { discount: number; miscAmount: number }

/** A row of the document search. */
export type Search = Values<
  | 'OrderReqId' | 'OrderTypeId' | 'cAccountId' | 'cContactId' | 'CompanyName' | 'ContactName' | 'BillTo'
  | 'refNumber' | 'ShipDate' | 'Memo' | 'OrderId' | 'InvoiceId' | 'paymentAmount' | 'taxAmount' | 'totalAmount'
  | 'insertDateTime' | 'accountrefNumber' | 'status' | 'totalLines'
> & { OrderReqDate: string }

/** Whom a visit is paid to, and of which group of activities. */
export interface VisitOfKind {
  cAccountId: number
  cActivityGroupId: number
}

/** A photo or document. */
export type Files = Values<
  | 'cFileId' | 'cFileTypeId' | 'cAccountId' | 'title' | 'nameFile' | 'refNumber' | 'cNoteId' | 'note' | 'fileDate'
  | 'AccountStartEndTimeId' | 'active' | 'SyncFlag'
>

/** A row waiting for upload: 1 document, 2 activity result, 3 file, 30 payment, 40 task. */
export interface Pending {
  Id: number
  TypeId: number
  Type: string
  /** For a task the account's name. */
  cAccountId: number | string | null
  Company: string
  name2: string
  date: string
}

/** What the user has in hand across screens. */
export const inHand = { selectedItem: {} as Product }

/** Every load shows how many rows wait for upload. */
class PendingList extends RecordStore<Pending> {
  override load(records: Pending[]): void {
    super.load(records)
    slots.setIconBadge('Synchronize', records.length || '')
  }
}

const stores = {
  MessageStore: new RecordStore<Message>(by('startDate', true)),
  CustomersStore: new RecordStore<Contact>(),
  DistributorsStore: new RecordStore<General>(by('name')),
  ItemStatus: new RecordStore<{ cItemStatusId: number; code: string; name: string }>(),
  CityStore: new RecordStore<{ city: string }>(),
  StateStore: new RecordStore<{ state: string }>(),
  CatalogStore: new RecordStore<Product>(),
  CategoryStore: new RecordStore<{ cItemGroupId: number; name: string }>(),
  /** In the order in which they were found: their dates are written as users read them. */
  SearchStore: new RecordStore<Search>(),
  ActivityGroup: new RecordStore<General>(),
  PendingStore: new PendingList(),
}

type Stores = typeof stores
declare module '../framework/zorRovo' {
  interface Members extends Stores {}
}
Object.assign(ZORRovo, stores)
