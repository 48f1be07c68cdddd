import { NEVER } from '../database/lastSync'
import { iZOR } from '../database/iZOR'
import { hasData, isFetched, neededBy, ofAmounts } from '../database/officeData'
import { bGetSetting, GetSetting } from '../database/settings'
import { isAppLocal, isCatalogEnabled, syncFiles } from '../device/features'
import { isBOJ, isMerchandising, isYUT, isZORPlus } from '../framework/environment'
import { setISO8601 } from '../framework/utilities'
import type { Phrase } from '../lang/lang'
import { shell } from '../shell/state'
import { awaitedDownloads, isAwaited } from './awaitedSettings'
import { awaitsLogos } from './companyLogos'
import { downloads } from './downloads/downloads'
import { REFRESHING } from './syncRun'

/** The choices of the Sync screen, top to bottom; each `level` is indented below the one before. */
export const syncOptions = [
  { id: 'chkCustomers', phrase: 'Customers', level: 0 },
  { id: 'chkActivities', phrase: 'Activities', level: 1 },
  { id: 'chkActivitiesHist', phrase: 'History', level: 2 },
  { id: 'chkOrders', phrase: 'Orders', level: 1 },
  { id: 'chkCustomerTemplate', phrase: 'Template', level: 1 },
  { id: 'chkSyncFiles', phrase: 'Documents', level: 1 },
  { id: 'chkSyncFilesReset', phrase: 'Re_Down', level: 2 },
  { id: 'chkProducts', phrase: 'Products', level: 0 },
  { id: 'chkProductCatalog', phrase: 'Catalog', level: 1 },
  { id: 'chksyncReset', phrase: 'Database Refresh', level: 0 },
  { id: 'chkSyncLog', phrase: 'Show_Log', level: 0 },
] as const
export type OptionId = (typeof syncOptions)[number]['id']

/** The warehouse has more than orders to send. */
export const labelOf = ({ id, phrase }: (typeof syncOptions)[number]): Phrase =>
  (isYUT && id === 'chkOrders' ? 'Pending' : phrase)

/** Customers' own users have none of the choices to which the others belong. */
export const indentOf = ({ level }: (typeof syncOptions)[number]): string =>
  '– '.repeat(Math.max(level - Number(shell.isPLOV), 0))

export interface Option {
  shown: boolean
  ticked: boolean
}
export type Options = Record<OptionId, Option>

/** Due once a day: on another one than the last download's, or when there was none. */
export const isDue = (lastSync: string, today = new Date()): boolean =>
  setISO8601(lastSync).toDateString() !== today.toDateString()

const neverCame = (lastSync: string): boolean => GetSetting(lastSync) === NEVER

/** The choices as the screen opens. `before` holds the ticks of the last visit. */
export function optionsOnOpening(before: Options | undefined, isNew: boolean): Options {
  const { isPLOV } = shell
  const hasTemplates = hasData('CustomerTemplate') || isAwaited('CustomerTemplate')
  const ticked = (id: OptionId) => before?.[id].ticked ?? false
  const due = (key: string) => isNew || isDue(GetSetting(key))
  const hasActivities = isMerchandising()
  // A refresh that broke off brings it without being asked.
  const lacksHistory = hasActivities
    && (isNew || (neverCame('lastActivityHistorySync') && !bGetSetting(REFRESHING) && !isBOJ))
  const isHistoryDeclined = !!before?.chkActivitiesHist.shown && !ticked('chkActivitiesHist')
  const hasCatalog = isCatalogEnabled()
  return {
    chkCustomers: { shown: !isPLOV, ticked: due('lastCustSync') || ticked('chkCustomers') },
    chkActivities: { shown: hasActivities, ticked: hasActivities },
    chkActivitiesHist: { shown: lacksHistory, ticked: lacksHistory && (isNew || !isHistoryDeclined) },
    chkOrders: { shown: true, ticked: true },
    chkCustomerTemplate: { shown: hasTemplates, ticked: hasTemplates || ticked('chkCustomerTemplate') },
    chkSyncFiles: { shown: syncFiles(), ticked: !isAppLocal() || (syncFiles() && !isNew) },
    chkSyncFilesReset: { shown: syncFiles() && isNew, ticked: false },
    chkProducts: { shown: !isPLOV, ticked: due('lastItemSync') || ticked('chkProducts') },
    chkProductCatalog: { shown: hasCatalog, ticked: hasCatalog && (!isNew || hasActivities) },
    chksyncReset: { shown: !isNew, ticked: false },
    chkSyncLog: { shown: true, ticked: false },
  }
}

/** A download of its group, and when it is due. Who gets it at all says `src/database/officeData.ts`. */
type Row = [key: string, isDue?: (options: Options) => boolean]

const customerDownloads: Row[] = [
  ['Customers'],
  ['Notes'],
  ['cCustomField'],
  ['RefTables'],
  ['Routes'],
  ['CustomerTemplate', ({ chkCustomerTemplate }) => chkCustomerTemplate.ticked],
  ['cTaxRate'],
  ['SyncOpenInvoices'],
  ['cChat'],
]
const productDownloads: Row[] = [
  ['Products'],
  ['CustomerPrice'],
  ['ItemVendor'],
  ['InventoryItem'],
  ['cItemSalesHistory'],
  ['cItemPriceLevel'],
  ['cRMAItem'],
  ['cItemMisc'],
]
const activityDownloads: Row[] = [
  // Racks are only edited here once they have come.
  ['ActivityRackXref', () => neverCame('lastActivityRackSync') && !isBOJ],
  ['Activity'],
  ['ActivityAccount'],
  ['ActivityGrid'],
  /**
   * All of it comes once, and then what is new: a store that was never asked before has its first answers from there.
   * Whoever has it isn't asked any more, and gets it anew with a refresh. Auditors fetch the histories of those whom
   * they visit.
   */
  ['ActivityHistory', ({ chkActivitiesHist: { shown, ticked } }) => !isBOJ && (ticked || !shown)],
  ['ActivityScanHistory', () => !isBOJ && !isZORPlus],
  ['cImageMap'],
  ['cContract'],
  ['ContractForms', ({ chkSyncFiles }) => hasData('cContract') && !chkSyncFiles.ticked && neverCame('lastFileSync')],
  ['cItemPromoCal'],
  ['cTask'],
  ['cAudit'],
]

/**
 * What a setting needs, and what has never come: its user has switched it on since. A deleted payment makes the open
 * invoices count as such.
 */
const isMissed = ([key]: Row): boolean =>
  Object.values<string>(neededBy).includes(key) && neverCame(downloads[key].lastSync ?? '')

/**
 * What a full run does, in its order. A new database gets its customers and products whatever is ticked, and so
 * does one whose refresh is due.
 */
export function fullRun(options: Options, isNew: boolean): string[] {
  const everything = isNew || bGetSetting(REFRESHING)
  const rows: Row[] = []
  if (everything || options.chkCustomers.ticked) rows.push(...customerDownloads)
  if (options.chkSyncFiles.ticked) rows.push(['Files'])
  if (everything || options.chkProducts.ticked) rows.push(...productDownloads)
  if (options.chkProductCatalog.ticked) rows.push(['Catalog'], ['ItemLaminate'])
  if (options.chkActivities.ticked) rows.push(...activityDownloads)
  if (!everything) rows.push(...[...customerDownloads, ...productDownloads, ...activityDownloads].filter(isMissed))
  rows.push(...awaitedDownloads().map((key): Row => [key]))
  rows.push(['Messages'], ['Logos', awaitsLogos], ['CheckVersion'], ['files'], ['newInvMessage'], [
    'GetUserConfig', () => iZOR.keepInventory(),
  ])
  const isMissing = (key: string): boolean => isNew && ofAmounts.includes(key)
  const wanted = rows.filter(([key, isDue]) =>
    (isFetched(key) || isAwaited(key)) && (isMissing(key) || (isDue?.(options) ?? true)))
  return [...new Set(wanted.map(([key]) => key))]
}
