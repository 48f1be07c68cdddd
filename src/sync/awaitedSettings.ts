import { iZOR } from '../database/iZOR'
import { bGetSetting, GetSetting } from '../database/settings'
import { session } from '../database/state'
import { keepsLedger, stockOfProducts } from '../database/stockLedger'
import { database } from '../framework/dataAccess'
import { isBOJ, isYUT } from '../framework/environment'
import { sql } from '../framework/sql'
import { saveSettings } from './saveSettings'

/**
 * A setting that depends on data counts from the moment when they are there. Until then the old value stays in force,
 * and no screen has to ask. The next run fetches them, whatever is ticked.
 */

type Settings = Record<string, unknown>

interface Need {
  /** What brings the data. */
  download: string
  /** Where they come for the setting's sake. Elsewhere they always do, or never. */
  where?: () => boolean
  /** Without it, they are missing when the setting is switched on. */
  isMissing?: (settings: Settings) => Promise<boolean>
  /** What brings back the office's own figures, in whose place the data were, when it is switched off. */
  whenOff?: string
}

const MOVEMENTS = 'InventoryItem'

/** A colleague's old van is known here, with all that it holds. */
async function isUnknownVan({ WarehouseId }: Settings): Promise<boolean> {
  const van = Number(WarehouseId) || 1
  const { rows: [[isKnown]] } = await database.getData(
    sql`SELECT EXISTS (SELECT 1 FROM cInventoryItem WHERE cWarehouseId = ${van})`,
  )
  return van !== iZOR.getWarehouseId() && !isKnown
}

/** What the office can change at any time, and what would give wrong answers without its data. */
const needs: Record<string, Need> = {
  KeepInventory: { download: MOVEMENTS, where: () => !isYUT && !isBOJ, whenOff: 'Products' },
  WarehouseId: { download: MOVEMENTS, where: keepsLedger, isMissing: isUnknownVan },
  Warehouse2Id: { download: MOVEMENTS, where: keepsLedger, isMissing: isUnknownVan },
  OrderShowTemplate: { download: 'CustomerTemplate', where: () => !isBOJ },
  ShowReasonCodes: { download: 'CustomerTemplate', where: () => !isBOJ },
  EnableTax1: { download: 'cTaxRate' },
  SyncOpenInvoices: { download: 'SyncOpenInvoices', where: () => !isBOJ, whenOff: 'Customers' },
  CreateRMA: { download: 'cRMAItem' },
}

const OFF = 'false'
/** The setting that holds the value to come. */
const awaited = (name: string): string => `awaited${name}`

/** What each setting waits for whose new value doesn't count yet. */
function waiting(): [name: string, download: string][] {
  return Object.entries(needs).flatMap(([name, { download, whenOff = download }]) => {
    const value = GetSetting(awaited(name))
    return value ? [[name, value === OFF ? whenOff : download]] : []
  })
}

export const awaitedDownloads = (): string[] => waiting().map(([, download]) => download)
/** Its next download comes in any case, and replaces what is there. */
export const isAwaited = (download: string): boolean => awaitedDownloads().includes(download)

const isInUse = (wanted: string): boolean => Object.entries(needs)
  .some(([name, { download, where }]) => download === wanted && bGetSetting(name) && (where?.() ?? true))

/** Whether the company's settings ask for these data. */
export const isNeeded = (download: string): boolean => isInUse(download) || isAwaited(download)

async function mustWait(name: string, settings: Settings): Promise<boolean> {
  const { download, where = () => true, isMissing, whenOff } = needs[name]
  // The first run brings everything.
  if (session.syncFlag === -1 || String(settings[name]) === GetSetting(name) || !where()) return false
  if (isMissing) return isMissing(settings)
  return String(settings[name]) === 'true' ? !isInUse(download) : !!whenOff && bGetSetting(name)
}

/** Saves what the office says, but for what has to wait. `also` as in `saveSettings`. */
export async function saveOfficeSettings(said: Settings, also: Parameters<typeof saveSettings>[1] = []): Promise<void> {
  const settings = { ...said }
  for (const name of Object.keys(needs).filter((known) => Object.hasOwn(said, known))) {
    const waits = await mustWait(name, said)
    settings[awaited(name)] = waits ? said[name] || OFF : ''
    if (waits) delete settings[name]
  }
  const { WarehouseId = GetSetting('WarehouseId') } = settings
  const hasOtherVan = keepsLedger() && String(WarehouseId) !== GetSetting('WarehouseId')
  await saveSettings(settings, hasOtherVan ? [...also, stockOfProducts] : also)
}

/** The data are there: what has waited for them counts. */
export async function endWaiting(download: string): Promise<void> {
  const names = waiting().filter(([, wanted]) => wanted === download).map(([name]) => name)
  if (!names.length) return
  const settings = names.flatMap((name) => [[name, GetSetting(awaited(name))], [awaited(name), '']])
  const hasNewStock = download === MOVEMENTS && (keepsLedger() || names.includes('KeepInventory'))
  await saveSettings(Object.fromEntries(settings), hasNewStock ? [stockOfProducts] : [])
}
