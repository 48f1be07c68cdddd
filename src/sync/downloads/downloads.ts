import { NEVER, type LastSync } from '../../database/lastSync'
import { iZOR } from '../../database/iZOR'
import { bGetSetting, GetSetting, SaveSetting } from '../../database/settings'
import { session } from '../../database/state'
import { handleRequest } from '../../framework/commands'
import { appId, isBOJ, isZOR } from '../../framework/environment'
import type { Fields } from '../../framework/http'
import { fill } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import { askOffice, readResultSets, ReplyProblem, type ResultSet, type Row } from '../protocol'
import { syncRun } from '../syncRun'
import { storedSets } from './resultSets'
import type { LogText, Replaced } from './setForm'
import { knownSet, storeSet, type StoredCount } from './storeSets'
import { isNewMessage } from './taskSets'

type Param = (date: string, flag: number, accounts: Accounts) => string | number
/** Account ids joined by commas; 0 stands for all. */
type Accounts = string | number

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

interface Since {
  lastSync: string
  /** -1 asks for everything, 1 for changes. */
  syncFlag: number
}

/** What the area was last complete at. */
function sinceWhen({ lastSync, always, procedure, hasOwnFlag }: Download): Since {
  const stored = (lastSync && GetSetting(lastSync)) || NEVER
  const wantsAll = stored === NEVER && (syncRun.isDBRefresh || procedure || hasOwnFlag)
  return always?.() ?? { lastSync: stored, syncFlag: wantsAll ? -1 : session.syncFlag }
}

function ask(download: Download, { lastSync, syncFlag }: Since, page: number, accounts: Accounts): Promise<string> {
  const { kind, procedure, namesDate = !procedure, pageSize, byAccount, first = [], last = [], minutes } = download
  const before: Fields = namesDate ? [...first, ['SyncFlag', syncFlag], ['lastSync', lastSync]] : first
  const after: Fields = [...last]
  if (procedure) {
    const [name, ...params] = procedure
    after.push(['spName', name], ['params', params.map((param) => param(lastSync, syncFlag, accounts)).join('|')])
  }
  if (pageSize) after.push(['currentPage', page], ['pageSize', pageSize()])
  if (byAccount && !procedure) after.push(['accounts', accounts])
  return askOffice(kind, { before, after, timeout: minutes * 60_000, signal: syncRun.end.signal })
}

/**
 * The movements that the user should hear of: other people's, and not those of a first ledger
 * or of a new one in its place.
 */
function newsOfStock(movements: Row[]): number[] {
  if (session.syncFlag !== 1 || GetSetting('lastInventoryItemSync') === NEVER) return []
  const userId = Number(GetSetting('userId'))
  return movements.filter(({ by }) => Number(by) !== userId).map(({ Id }) => Number(Id))
}

/** What screens and the end of the run want to know about the rows that arrived. */
function remember({ table, Result }: ResultSet, { stored }: StoredCount): void {
  if (table === 'cMessage') Result.filter(isNewMessage).forEach(({ Id }) => iZOR.QueueSync('updateMessage', Number(Id)))
  if (table === 'InventoryItem') syncRun.newMovements.push(...newsOfStock(Result))
  if (!stored) return
  if (table === 'cAccount' || table === 'cInvoice') {
    syncRun.changedCustomers = true
    iZOR.RefreshCustList(true)
  }
  if (table === 'cItemFileXref') iZOR.UpdatedCatalog(true)
  if (table === 'cItem') {
    syncRun.updatedItems = true
    if (bGetSetting('SyncProductCatalog') && !isBOJ) iZOR.UpdatedCatalog(true)
  }
}

const logText = ([phrase, number]: LogText): string => `${Lang.trans(phrase)}${number ? ` ${number}` : ''}`

async function storePage(sets: ResultSet[], replaced: Replaced): Promise<void> {
  for (const set of sets) {
    syncRun.progress(Lang.trans('gen_msg_9'))
    const log = knownSet(set.table)?.log
    if (log) syncRun.progress(`${logText(log)}…`)
    const count = await storeSet(set, replaced)
    if (count.refused) syncRun.fail(`${set.table}: ${fill(Lang.trans('sync_refused'), count.refused)}`)
    remember(set, count)
    if (count.firstAccount && iZOR.isCustomer()) await SaveSetting('CustomerAccountId', count.firstAccount)
  }
}

const announcesMore = ({ RemainingRecords }: ResultSet): boolean => Number(RemainingRecords) > 0

/** How many pages there are, as far as the office says what is left. */
function pagesOf({ pageSize }: Download, page: number, sets: ResultSet[]): string {
  const left = Math.max(0, ...sets.map(({ RemainingRecords }) => Number(RemainingRecords) || 0))
  return pageSize ? ` ${Lang.trans('of')} ${page + Math.ceil(left / pageSize())}` : ''
}

/** Histories are also fetched anew on their own, for chosen accounts or for all. */
function whatIsReplaced({ byAccount }: Download, { lastSync }: Since, accounts: Accounts): Replaced {
  const chosen = String(accounts).split(',').map(Number).filter((id) => id > 0)
  if (chosen.length) return chosen
  return lastSync === NEVER && (syncRun.isDBRefresh || byAccount) ? 'all' : 'none'
}

/** A page with problems isn't whole. */
interface Page {
  sets: ResultSet[]
  problems: string[]
}

/** What can't be read, or answers another question, is a problem. */
function readPage(key: string, text: string): Page {
  const { sets, problems } = readResultSets(text)
  const isAnswer = ({ table }: ResultSet): boolean => {
    const known = knownSet(table)
    return !!known && (!known.area || known.area === downloads[key].lastSync)
  }
  if (!problems.length && !sets.some(isAnswer)) {
    problems.push(fill(Lang.trans('The reply holds other data: {}'), sets.map(({ table }) => table).join(', ')))
  }
  return { sets, problems }
}

/** An office may leave out what is empty: of a whole area that is fetched anew, nothing is left then. */
async function emptyMissingSets({ lastSync }: Download, arrived: Set<string>): Promise<void> {
  for (const [table, { area, replacedOnRefresh }] of Object.entries(storedSets)) {
    const isMissing = area && area === lastSync && replacedOnRefresh && !arrived.has(table)
    if (isMissing) await storeSet({ table, serverTime: '', Result: [] }, 'all')
  }
}

interface Fetched {
  isComplete: boolean
  /** The office's time of the first page, unless it wants the area's date to stay. */
  serverTime?: string
}

async function fetchPages(key: string, title: string, since: Since, accounts: Accounts): Promise<Fetched> {
  const download = downloads[key]
  const replaced = whatIsReplaced(download, since, accounts)
  let isComplete = true
  let serverTime: string | undefined
  let movesDate = true
  let pages = ''
  const arrived = new Set<string>()
  const askFor = (page: number): Promise<Page> => {
    // Read as soon as it is here, while the database stores the page before.
    const reply = ask(download, since, page, accounts).then((text) => readPage(key, text))
    // Its failure is told when its turn comes.
    reply.catch(() => {})
    return reply
  }
  let next: Promise<Page> | undefined = askFor(1)
  for (let page = 1; next; page++) {
    const batch = `${Lang.trans('Batch')} ${page}${pages}`
    if (download.pageSize) syncRun.progress(`${title}: ${Lang.trans('Downloading')} ${batch}…`)
    const { sets, problems }: Page = await next
    for (const problem of problems) syncRun.fail(`${key} ${Lang.trans('Sync Error')}: ${problem}`)
    const more = sets.filter(announcesMore)
    // An office that repeats itself would be asked for ever.
    const isStuck = more.length > 0 && more.every(({ Result }) => !Result.length)
    // The office prepares the next page while this one is stored.
    next = more.length && !isStuck ? askFor(page + 1) : undefined
    isComplete &&= !problems.length
    await storePage(sets, isComplete ? replaced : 'none')
    sets.forEach(({ table }) => arrived.add(table))
    if (page === 1) serverTime = sets.find(({ table }) => knownSet(table)?.area === download.lastSync)?.serverTime
    movesDate &&= !sets.some(({ noReset }) => Number(noReset) === 1)
    pages = pagesOf(download, page, sets)
    if (isStuck) throw new ReplyProblem(fill(Lang.trans('Page {} is empty, and more are to follow'), page))
    // The next page may be here already when the user stops the run.
    if (next) syncRun.end.signal.throwIfAborted()
  }
  if (isComplete && replaced === 'all') await emptyMissingSets(download, arrived)
  return { isComplete, serverTime: movesDate ? serverTime : undefined }
}

/**
 * Fetches an area, page by page. Its date moves once everything is stored, to the time of the first page, so that what
 * changed at the office meanwhile comes with the next run. Whatever is missing keeps the date: the next run asks again.
 */
export async function runDownload(key: string, accounts: Accounts = 0): Promise<void> {
  const { header, lastSync, afterRefresh } = downloads[key]
  const title = header && Lang.trans(header)
  if (title) syncRun.header(title)
  const since = sinceWhen(downloads[key])
  const { isComplete, serverTime } = await fetchPages(key, title ?? key, since, accounts)
  if (!isComplete) return
  if (whatIsReplaced(downloads[key], since, accounts) === 'all') await afterRefresh?.()
  // The histories of chosen accounts say nothing about the others.
  if (lastSync && serverTime && !accounts) await SaveSetting(lastSync, serverTime)
  if (title) syncRun.log(Lang.trans('Done'))
}
