import { NEVER, type LastSync } from '../../database/lastSync'
import { GetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { appId, isBOJ, isZOR } from '../../framework/environment'
import type { Fields } from '../../framework/http'
import type { Phrase } from '../../lang/lang'

/**
 * How each area of the office's data is asked for. The tables that its answer fills stand in `resultSets.ts`, and who
 * fetches it in `src/database/officeData.ts`.
 */

type Param = (date: string, flag: number, accounts: Accounts) => string | number
/** Account ids joined by commas; 0 stands for all. */
export type Accounts = string | number

/** One data area of the office, as the queue asks for it. */
export interface Download {
  /** The request's kind. */
  kind: string
  /** The setting that holds the office's time of the last complete download. */
  lastSync?: LastSync
  minutes: number
  /** Stands above the area's lines in the log. */
  header?: Phrase
  /** Rows a page, where the area comes in pages. */
  pageSize?: () => number
  /**
   * The stored procedure and its arguments, given the date and the flag; without one the request names the date itself.
   */
  procedure?: [name: string, ...params: Param[]]
  /** The request names date and flag although it has a procedure. */
  namesDate?: boolean
  /** Fields of its own, before the date and behind the login keys. */
  first?: Fields
  last?: Fields
  /** An area that was never complete asks for everything, whatever the database as a whole has. */
  hasOwnFlag?: boolean
  /** The area can be fetched for chosen accounts. */
  byAccount?: boolean
  /** What follows once a refresh has replaced the whole area. */
  afterRefresh?: () => Promise<unknown>
  /** Asks from this date on, whatever was fetched before. */
  always?: () => { lastSync: string; syncFlag: number } | undefined
}

const setting = (key: string) => () => GetSetting(key)
const [contact, date, flag]: Param[] = [setting('cContactId'), (lastSync) => lastSync, (_, syncFlag) => syncFlag]

/** Every area, by the key under which the queue knows it. */
export const downloads: Record<string, Download> = {
  Customers: {
    kind: 'cAccount', lastSync: 'lastCustSync', minutes: 3, header: 'Customers',
    pageSize: () => (isZOR ? 2000 : 5000),
  },
  CustomerTemplate: {
    kind: 'cCustomerTemplate', lastSync: 'lastCustTemplateSync', minutes: 3, header: 'History', pageSize: () => 5000,
  },
  Products: { kind: 'cItem', lastSync: 'lastItemSync', minutes: 2, header: 'Products', last: [['sp', '']] },
  CustomerPrice: { kind: 'cCustomerPrice', lastSync: 'lastPriceSync', minutes: 2, header: 'cust_price' },
  RefTables: { kind: 'RefTables', lastSync: 'lastRefTableSync', minutes: 1, header: 'refTables' },
  ItemVendor: { kind: 'cItemVendor', lastSync: 'lastItemVendorSync', minutes: 1, header: 'Vendor Codes' },
  Routes: { kind: 'cRoute', lastSync: 'lastRouteSync', minutes: 1, header: 'Routes' },
  cTaxRate: {
    kind: 'cTaxRate', lastSync: 'lastTaxRateSync', minutes: 1, header: 'Tax_Rates',
    procedure: ['spSyncTaxRate', contact, date, flag],
  },
  cItemMisc: {
    kind: 'cItemMisc', lastSync: 'lastItemMiscSync', minutes: 1, header: 'item_misc',
    procedure: ['spSyncItemMisc', contact, date, flag],
  },
  cTask: {
    kind: 'cTask', lastSync: 'lastTaskSync', minutes: 1, header: 'Tasks',
    procedure: ['ZOR_1000..spSyncTask', contact, date, setting('userId'), setting('cUserDBIdTask'), () => appId, flag],
  },
  cAudit: {
    kind: 'cAudit', lastSync: 'lastAuditSync', minutes: 1, header: 'Audit',
    procedure: ['ZOR_1000..spSyncAudit', contact, setting('cUserDBId'), date, flag],
  },
  cContract: {
    kind: 'cContract', lastSync: 'lastContractSync', minutes: 1, header: 'Contract',
    procedure: ['spSyncContract', contact, date, flag],
  },
  cImageMap: {
    kind: 'cImageMap', lastSync: 'lastImageMapSync', minutes: 1, header: 'image_map',
    procedure: ['spSyncImageMap', contact, date, flag],
  },
  SyncOpenInvoices: {
    kind: 'cInvoice', lastSync: 'lastInvoiceSync', minutes: 1, header: 'Open_Inv',
    procedure: ['spSyncOpenInvoices', contact, date, flag],
  },
  cCustomField: {
    kind: 'cCustomField', lastSync: 'lastCustomFieldSync', minutes: 1, header: 'Custom_Field',
    procedure: ['spSyncCustomFieldValuesV2', contact, date, flag],
  },
  Messages: { kind: 'cMessage', lastSync: 'lastMessageSync', minutes: 1, header: 'Messages' },
  cChat: { kind: 'cChat', lastSync: 'lastChatSync', minutes: 1, header: 'Chat' },
  Notes: {
    kind: 'cNote', lastSync: 'lastNoteSync', minutes: 1, header: 'Notes',
    procedure: ['spSyncNotes', contact, date, flag],
  },
  Activity: { kind: 'cActivity', lastSync: 'lastActivitySync', minutes: 3, header: 'Activities' },
  ActivityAccount: { kind: 'cActivityAccount', lastSync: 'lastActivityAccountSync', minutes: 2 },
  ActivityGrid: { kind: 'cActivityGrid', lastSync: 'lastActivityGridSync', minutes: 2 },
  ActivityRackXref: {
    kind: 'cActivityRackXref', lastSync: 'lastActivityRackSync', minutes: 1,
    always: () => ({ lastSync: '2011/1/1', syncFlag: -1 }),
  },
  ItemLaminate: {
    kind: 'ItemLaminate', lastSync: 'lastItemLaminateSync', minutes: 1, last: [['spName', 'spSyncItemLaminate']],
  },
  ActivityHistory: {
    kind: 'cActivityResultDetailHistory', lastSync: 'lastActivityHistorySync', minutes: 3, header: 'History',
    pageSize: () => 10_000, byAccount: true,
  },
  ActivityScanHistory: {
    kind: 'cActivityResultScanHistory', lastSync: 'lastActivityScanHistorySync', minutes: 3,
    header: 'Product History', pageSize: () => 10_000,
    byAccount: true, always: () => (isBOJ ? { lastSync: NEVER, syncFlag: -1 } : undefined),
  },
  ActivityAccountByIds: {
    kind: 'cActivityAccountByIds', minutes: 1, header: 'Account History', byAccount: true,
    procedure: ['spSyncActivityAccountByIds', contact, (_date, _flag, accounts) => accounts],
  },
  Catalog: {
    kind: 'cFile', lastSync: 'lastCatalogSync', minutes: 1, header: 'Catalog', first: [['stype', 1]],
    hasOwnFlag: true,
  },
  Files: {
    kind: 'cFiles', lastSync: 'lastFileSync', minutes: 1, header: 'Catalog', first: [['stype', 2]], hasOwnFlag: true,
  },
  cItemSalesHistory: {
    kind: 'cItemSalesHistory', lastSync: 'lastItemSalesHistory', minutes: 1, header: 'History', namesDate: true,
    procedure: ['spSyncItemSalesHistory', contact, date, flag],
  },
  InventoryItem: {
    kind: 'InventoryItem', lastSync: 'lastInventoryItemSync', minutes: 1, header: 'Inventory', pageSize: () => 10_000,
    procedure: ['spSyncInventoryItem', setting('userId'), date, flag],
    // What the device has counted by itself followed the old ledger.
    afterRefresh: () => handleRequest('resetInventory'),
  },
  cRMAItem: {
    kind: 'cRMAItem', lastSync: 'lastRMAItemSync', minutes: 1, header: 'RMA', pageSize: () => 10_000,
    procedure: ['spSyncRMAItem', contact, date, flag],
  },
  cItemPriceLevel: {
    kind: 'cItemPriceLevel', lastSync: 'lastItemPriceLevelSync', minutes: 1, header: 'Pricing',
    pageSize: () => 10_000,
    procedure: ['spSyncItemPriceLevel', setting('cAccountId'), date, flag],
  },
  cItemPromoCal: {
    kind: 'cItemPromoCal', lastSync: 'lastItemPromoCalSync', minutes: 1, header: 'Promo Calendar',
    procedure: ['spSyncItemPromoCal', contact, date, flag],
  },
}
