import { NEVER } from '../../database/lastSync'
import { iZOR } from '../../database/iZOR'
import { bGetSetting, GetSetting, SaveSetting } from '../../database/settings'
import { session } from '../../database/state'
import { isBOJ } from '../../framework/environment'
import type { Fields } from '../../framework/http'
import { fill, formatMegabytes } from '../../framework/values'
import { Lang, withColon } from '../../lang/lang'
import { acrossDrops } from '../acrossDrops'
import { endWaiting, isAwaited } from '../awaitedSettings'
import { askOffice, readResultSets, ReplyProblem, type ResultSet, type Row } from '../protocol'
import { syncRun } from '../syncRun'
import { downloads, type Accounts, type Download } from './downloads'
import { storedSets } from './resultSets'
import type { LogText, Replaced } from './setForm'
import { knownSet, storeSet, type StoredCount } from './storeSets'
import { isNewMessage, isRemovedContact } from './taskSets'

interface Since {
  lastSync: string
  /** -1 asks for everything, 1 for changes. */
  syncFlag: number
}

/** In place of what is there. */
const isRefreshed = (key: string): boolean => syncRun.isDBRefresh || isAwaited(key)

/** What the area was last complete at. */
function sinceWhen(key: string): Since {
  const { lastSync, always, procedure, hasOwnFlag } = downloads[key]
  const stored = (lastSync && GetSetting(lastSync)) || NEVER
  const wantsAll = stored === NEVER && (isRefreshed(key) || procedure || hasOwnFlag)
  return always?.() ?? { lastSync: stored, syncFlag: wantsAll ? -1 : session.syncFlag }
}

/**
 * In milliseconds: a line on which a reply halts for so long is taken for dead. An office that only pauses between two
 * sets has the whole time-out with the last try.
 */
const LONGEST_GAP = 60_000

interface Question {
  since: Since
  page: number
  accounts: Accounts
  onProgress: (bytes: number) => void
}

function ask(download: Download, { since, page, accounts, onProgress }: Question): Promise<string> {
  const { lastSync, syncFlag } = since
  const { kind, procedure, namesDate = !procedure, pageSize, byAccount, first = [], last = [], minutes } = download
  const before: Fields = namesDate ? [...first, ['SyncFlag', syncFlag], ['lastSync', lastSync]] : first
  const after: Fields = [...last]
  if (procedure) {
    const [name, ...params] = procedure
    after.push(['spName', name], ['params', params.map((param) => param(lastSync, syncFlag, accounts)).join('|')])
  }
  if (pageSize) after.push(['currentPage', page], ['pageSize', pageSize()])
  if (byAccount && !procedure) after.push(['accounts', accounts])
  const options = { timeout: minutes * 60_000, signal: syncRun.end.signal, onProgress }
  return acrossDrops((isLastTry) =>
    askOffice(kind, { before, after, ...options, longestGap: isLastTry ? undefined : LONGEST_GAP }))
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
  // One that had been removed may be added here anew.
  if (table === 'cChatContact') {
    Result.filter(isRemovedContact).forEach(({ Id }) => iZOR.QueueSync('syncChatContact', Number(Id)))
  }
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
    if (count.refused) syncRun.fail(`${withColon(set.table)} ${fill(Lang.trans('sync_refused'), count.refused)}`)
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
function whatIsReplaced(key: string, { lastSync }: Since, accounts: Accounts): Replaced {
  const chosen = String(accounts).split(',').map(Number).filter((id) => id > 0)
  if (chosen.length) return chosen
  return lastSync === NEVER && (isRefreshed(key) || downloads[key].byAccount) ? 'all' : 'none'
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

/** Less isn't worth a word. */
const LARGE = 1_000_000

/** Asks for an area's pages, and says how much of the one that is waited for has come: it may take minutes. */
function createPager(key: string, since: Since, accounts: Accounts) {
  const { header, pageSize } = downloads[key]
  const title = header ? `${Lang.label(header)} ` : ''
  let awaited = 0
  let total = ''

  function showProgress(page: number, bytes = 0): void {
    const batch = pageSize && `${Lang.trans('Batch')} ${page}${total}`
    const size = bytes >= LARGE && formatMegabytes(bytes)
    const progress = [batch, size].filter(Boolean).join(', ')
    if (page === awaited && progress) syncRun.progress(`${title}${Lang.trans('Downloading')} ${progress}…`)
  }

  return {
    ask(page: number): Promise<Page> {
      const onProgress = (bytes: number): void => showProgress(page, bytes)
      // Read as soon as it is here, while the database stores the page before.
      const reply = ask(downloads[key], { since, page, accounts, onProgress }).then((text) => readPage(key, text))
      // Its failure is told when its turn comes.
      reply.catch(() => {})
      return reply
    },
    async wait(page: number, reply: Promise<Page>): Promise<Page> {
      awaited = page
      showProgress(page)
      const { sets, problems } = await reply
      awaited = 0
      total = pagesOf(downloads[key], page, sets)
      return { sets, problems }
    },
  }
}

interface Fetched {
  isComplete: boolean
  /** The office's time of the first page, unless it wants the area's date to stay. */
  serverTime?: string
}

async function fetchPages(key: string, since: Since, accounts: Accounts): Promise<Fetched> {
  const { lastSync } = downloads[key]
  const replaced = whatIsReplaced(key, since, accounts)
  const pager = createPager(key, since, accounts)
  const arrived = new Set<string>()
  let isComplete = true
  let serverTime: string | undefined
  let movesDate = true
  let next: Promise<Page> | undefined = pager.ask(1)
  for (let page = 1; next; page++) {
    const { sets, problems } = await pager.wait(page, next)
    for (const problem of problems) syncRun.fail(`${key} ${Lang.label('Sync Error')} ${problem}`)
    const more = sets.filter(announcesMore)
    // An office that repeats itself would be asked for ever.
    const isStuck = more.length > 0 && more.every(({ Result }) => !Result.length)
    // The office prepares the next page while this one is stored.
    next = more.length && !isStuck ? pager.ask(page + 1) : undefined
    isComplete &&= !problems.length
    await storePage(sets, isComplete ? replaced : 'none')
    sets.forEach(({ table }) => arrived.add(table))
    if (page === 1) serverTime = sets.find(({ table }) => knownSet(table)?.area === lastSync)?.serverTime
    movesDate &&= !sets.some(({ noReset }) => Number(noReset) === 1)
    if (isStuck) throw new ReplyProblem(fill(Lang.trans('Page {} is empty, and more are to follow'), page))
    // The next page may be here already when the user stops the run.
    if (next) syncRun.end.signal.throwIfAborted()
  }
  if (isComplete && replaced === 'all') await emptyMissingSets(downloads[key], arrived)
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
  if (lastSync && isAwaited(key)) await SaveSetting(lastSync, NEVER)
  const since = sinceWhen(key)
  const { isComplete, serverTime } = await fetchPages(key, since, accounts)
  if (!isComplete) return
  syncRun.complete.add(key)
  if (whatIsReplaced(key, since, accounts) === 'all') await afterRefresh?.()
  // The histories of chosen accounts say nothing about the others.
  if (lastSync && serverTime && !accounts) await SaveSetting(lastSync, serverTime)
  await endWaiting(key)
  if (title) syncRun.log(Lang.trans('Done'))
}
