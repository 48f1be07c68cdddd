import { NEVER } from '../database/generalData'
import { iZOR } from '../database/iZOR'
import { bGetSetting, GetSetting, SaveSetting } from '../database/settings'
import { session } from '../database/state'
import { appId, isBOJ, isZOR } from '../framework/environment'
import type { Fields } from '../framework/http'
import { Lang } from '../lang/lang'
import { askOffice, readResultSets, type ResultSet } from './protocol'
import { logTextOf, storeSet, type StoredCount } from './storeSets'
import { syncRun } from './syncRun'

/** One data area of the office, as the queue asks for it. */
export interface Download {
  /** The request's kind. */
  kind: string
  /** The setting that holds the office's time of the last complete download. */
  lastSync?: string
  minutes: number
  /** The phrase above the area's lines in the log. */
  header?: string
  /** Rows a page, where the area comes in pages. */
  pageSize?: number
  /** The stored procedure and its arguments, given the date and the flag; without one the request names the date itself. */
  procedure?: [name: string, ...params: ((date: string, flag: number) => string | number)[]]
  /** Fields of its own behind the date. */
  fields?: Fields
  /** The office never says when this area was last complete. */
  keepsDate?: boolean
  always?: { date: string; flag?: number }
}

const setting = (key: string) => () => GetSetting(key)
const [contact, date, flag] = [setting('cContactId'), (lastSync: string) => lastSync, (_: string, syncFlag: number) => syncFlag]

/** Every area, by the key under which the queue knows it. */
export const downloads: Record<string, Download> = {
  Customers: { kind: 'cAccount', lastSync: 'lastCustSync', minutes: 3, header: 'Customers', pageSize: isZOR ? 2000 : 5000 },
  CustomerTemplate: { kind: 'cCustomerTemplate', lastSync: 'lastCustTemplateSync', minutes: 3, header: 'History', pageSize: 5000 },
  Products: { kind: 'cItem', lastSync: 'lastItemSync', minutes: 2, header: 'Products', fields: [['sp', '']] },
  CustomerPrice: { kind: 'cCustomerPrice', lastSync: 'lastPriceSync', minutes: 2, header: 'cust_price' },
  RefTables: { kind: 'RefTables', lastSync: 'lastRefTableSync', minutes: 1, header: 'refTables' },
  ItemVendor: { kind: 'cItemVendor', lastSync: 'lastItemVendorSync', minutes: 1, header: 'Vendor Codes', keepsDate: true },
  Routes: { kind: 'cRoute', lastSync: 'lastRouteSync', minutes: 1, header: 'Routes' },
  cTaxRate: { kind: 'cTaxRate', lastSync: 'lastTaxRateSync', minutes: 1, header: 'Tax_Rates', procedure: ['spSyncTaxRate', contact, date, flag] },
  cItemMisc: { kind: 'cItemMisc', lastSync: 'lastItemMiscSync', minutes: 1, header: 'item_misc', procedure: ['spSyncItemMisc', contact, date, flag] },
  cTask: {
    kind: 'cTask', lastSync: 'lastTaskSync', minutes: 1, header: 'Tasks',
    procedure: ['ZOR_1000..spSyncTask', contact, date, setting('userId'), setting('cUserDBIdTask'), () => appId, flag],
  },
  cAudit: {
    kind: 'cAudit', lastSync: 'lastAuditSync', minutes: 1, header: 'Audit', procedure: ['ZOR_1000..spSyncAudit', contact, setting('cUserDBId'), date, flag],
  },
  cContract: { kind: 'cContract', lastSync: 'lastContractSync', minutes: 1, header: 'Contract', procedure: ['spSyncContract', contact, date, flag] },
  cImageMap: { kind: 'cImageMap', lastSync: 'lastImageMapSync', minutes: 1, header: 'image_map', procedure: ['spSyncImageMap', contact, date, flag] },
  SyncOpenInvoices: {
    kind: 'cInvoice', lastSync: 'lastInvoiceSync', minutes: 1, header: 'Open_Inv', procedure: ['spSyncOpenInvoices', contact, date, flag],
  },
  cCustomField: {
    kind: 'cCustomField', lastSync: 'lastCustomFieldSync', minutes: 1, header: 'Custom_Field',
    procedure: ['spSyncCustomFieldValuesV2', contact, date, flag],
  },
  Messages: { kind: 'cMessage', lastSync: 'lastMessageSync', minutes: 1, header: 'Messages' },
  cChat: { kind: 'cChat', lastSync: 'lastChatSync', minutes: 1, header: 'Chat' },
  Notes: { kind: 'cNote', lastSync: 'lastNoteSync', minutes: 1, header: 'Notes', procedure: ['spSyncNotes', contact, date, flag] },
  Activity: { kind: 'cActivity', lastSync: 'lastActivitySync', minutes: 3, header: 'Activities' },
  ActivityAccount: { kind: 'cActivityAccount', lastSync: 'lastActivityAccountSync', minutes: 2 },
  ActivityGrid: { kind: 'cActivityGrid', lastSync: 'lastActivityGridSync', minutes: 2 },
  ActivityRackXref: { kind: 'cActivityRackXref', minutes: 1, always: { date: '2011/1/1' } },
  ItemLaminate: { kind: 'ItemLaminate', lastSync: 'lastItemLaminateSync', minutes: 1, fields: [['spName', 'spSyncItemLaminate']] },
  cItemSalesHistory: {
    kind: 'cItemSalesHistory', lastSync: 'lastItemSalesHistory', minutes: 1, header: 'History',
    procedure: ['spSyncItemSalesHistory', contact, date, flag],
  },
  InventoryItem: {
    kind: 'InventoryItem', lastSync: 'lastInventoryItemSync', minutes: 1, header: 'Inventory', pageSize: 10_000,
    procedure: ['spSyncInventoryItem', setting('userId'), date, flag],
  },
  cRMAItem: {
    kind: 'cRMAItem', lastSync: 'lastRMAItemSync', minutes: 1, header: 'RMA', pageSize: 10_000, procedure: ['spSyncRMAItem', contact, date, flag],
  },
  cItemPriceLevel: {
    kind: 'cItemPriceLevel', lastSync: 'lastItemPriceLevelSync', minutes: 1, header: 'Pricing', pageSize: 10_000,
    procedure: ['spSyncItemPriceLevel', setting('cAccountId'), date, flag],
  },
  cItemPromoCal: {
    kind: 'cItemPromoCal', lastSync: 'lastItemPromoCalSync', minutes: 1, header: 'Promo Calendar', procedure: ['spSyncItemPromoCal', contact, date, flag],
  },
}

/** What the area was last complete at, and whether the office is to send everything. */
function sinceWhen({ lastSync, always }: Download): { lastSync: string; syncFlag: number } {
  const stored = (lastSync && GetSetting(lastSync)) || NEVER
  return { lastSync: always?.date ?? stored, syncFlag: always?.flag ?? (stored === NEVER ? -1 : session.syncFlag) }
}

function ask(download: Download, since: ReturnType<typeof sinceWhen>, page: number): Promise<string> {
  const { kind, procedure, pageSize, fields = [], minutes } = download
  const own: Fields = procedure ? [] : [['SyncFlag', since.syncFlag], ['lastSync', since.lastSync]]
  const after: Fields = [...fields]
  if (procedure) {
    const [name, ...params] = procedure
    after.push(['spName', name], ['params', params.map((param) => param(since.lastSync, since.syncFlag)).join('|')])
  }
  if (pageSize) after.push(['currentPage', page], ['pageSize', pageSize])
  return askOffice(kind, own, after, minutes * 60_000)
}

/** What screens and the end of the run want to know about the rows that arrived. */
function remember({ table }: ResultSet, { stored }: StoredCount): void {
  if (!stored) return
  if (table === 'cAccount' || table === 'cInvoice') iZOR.RefreshCustList(syncRun.changedCustomers = true)
  if (table === 'cItem') {
    syncRun.updatedItems = true
    if (bGetSetting('SyncProductCatalog') && !isBOJ) iZOR.UpdatedCatalog(true)
  }
}

async function storePage(sets: ResultSet[]): Promise<void> {
  for (const set of sets) {
    const log = logTextOf(set.table)
    if (log) syncRun.log(`${log.map(Lang.trans).join(' ')}…`)
    const count = await storeSet(set, syncRun.isDBRefresh)
    if (count.refused) syncRun.fail(`${set.table}: ${count.refused} rows could not be stored`)
    remember(set, count)
  }
}

/** A customer's own user works for the first account that arrives. */
async function rememberOwnAccount(sets: ResultSet[]): Promise<void> {
  const first = sets.find(({ table }) => table === 'cAccount')?.Result[0]
  if (first && iZOR.isCustomer()) await SaveSetting('CustomerAccountId', first.aId)
}

/**
 * Fetches an area, page by page. Its date moves once everything is stored, to the time of the first page, so that what
 * changed at the office meanwhile comes with the next run.
 */
export async function runDownload(key: string): Promise<void> {
  const download = downloads[key]
  const since = sinceWhen(download)
  if (download.header) syncRun.header(Lang.trans(download.header))
  let serverTime: string | undefined
  for (let page = 1; page > 0; ) {
    if (download.pageSize) syncRun.log(`${Lang.trans('Downloading')} Batch ${page}…`)
    const sets = readResultSets(await ask(download, since, page))
    serverTime ??= sets[0]?.serverTime
    await storePage(sets)
    if (page === 1) await rememberOwnAccount(sets)
    const more = sets.find(({ RemainingRecords }) => Number(RemainingRecords) > 0)
    // An office that repeats a page would otherwise be asked for ever.
    page = more ? Math.max(Number(more.LastPageNumber), page) + 1 : 0
  }
  if (download.lastSync && serverTime && !download.keepsDate) await SaveSetting(download.lastSync, serverTime)
  syncRun.log(Lang.trans('Done'))
}
