import { iZOR } from '../database/iZOR'
import { hasData, isSwitched, neededBy, type OfficeData } from '../database/officeData'
import { bGetSetting, GetSetting } from '../database/settings'
import { session } from '../database/state'
import { keepsLedger, stockOfProducts } from '../database/stockLedger'
import { database } from '../framework/dataAccess'
import { sql } from '../framework/sql'
import { saveSettings } from './saveSettings'

/**
 * A setting that depends on data counts from the moment when they are there. Until then the old value stays in force,
 * and no screen has to ask. The next run fetches them, whatever is ticked.
 */

type Settings = Record<string, unknown>

const MOVEMENTS = 'InventoryItem'
const vans = ['WarehouseId', 'Warehouse2Id']

/** What each setting needs that the office can change at any time, and that would give wrong answers without. */
const needs: Record<string, OfficeData> = {
  ...neededBy, ...Object.fromEntries(vans.map((name) => [name, MOVEMENTS])),
}

/** A colleague's old van is known here, with all that it holds. */
async function isUnknownVan({ WarehouseId = iZOR.getWarehouseId() }: Settings): Promise<boolean> {
  const van = Number(WarehouseId) || 1
  const { rows: [[isKnown]] } = await database.getData(
    sql`SELECT EXISTS (SELECT 1 FROM cInventoryItem WHERE cWarehouseId = ${van})`,
  )
  return van !== iZOR.getWarehouseId() && !isKnown
}

/** What brings the office's own figures, in whose place the data were, when a setting is switched off. */
const figures: Record<string, string> = { KeepInventory: 'Products', SyncOpenInvoices: 'Customers' }

const OFF = 'false'
/** The setting that holds the value to come. */
const awaited = (name: string): string => `awaited${name}`

/** What each setting waits for whose new value doesn't count yet. */
function waiting(): [name: string, download: string][] {
  return Object.entries(needs).flatMap(([name, data]) => {
    const value = GetSetting(awaited(name))
    return value ? [[name, value === OFF ? (figures[name] ?? data) : data]] : []
  })
}

export const awaitedDownloads = (): string[] => waiting().map(([, download]) => download)
/** Its next download comes in any case, and replaces what is there. */
export const isAwaited = (download: string): boolean => awaitedDownloads().includes(download)

async function mustWait(name: string, settings: Settings): Promise<boolean> {
  // The first run brings everything.
  if (session.syncFlag === -1 || String(settings[name]) === GetSetting(name)) return false
  if (vans.includes(name)) return hasData(MOVEMENTS) && isUnknownVan(settings)
  if (!isSwitched(needs[name])) return false
  return String(settings[name]) === 'true' ? !hasData(needs[name]) : name in figures && bGetSetting(name)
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
