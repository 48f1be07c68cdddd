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
  KeepInventory: { download: MOVEMENTS, where: () => !isYUT && !isBOJ },
  WarehouseId: { download: MOVEMENTS, where: keepsLedger, isMissing: isUnknownVan },
  Warehouse2Id: { download: MOVEMENTS, where: keepsLedger, isMissing: isUnknownVan },
  OrderShowTemplate: { download: 'CustomerTemplate', where: () => !isBOJ },
  ShowReasonCodes: { download: 'CustomerTemplate', where: () => !isBOJ },
  EnableTax1: { download: 'cTaxRate' },
  SyncOpenInvoices: { download: 'SyncOpenInvoices', where: () => !isBOJ },
  CreateRMA: { download: 'cRMAItem' },
}

/** The setting that holds the value to come. */
const awaited = (name: string): string => `awaited${name}`

const namesFor = (download: string): string[] => Object.keys(needs).filter((name) => needs[name].download === download)
const awaitedFor = (download: string): string[] => namesFor(download).filter((name) => GetSetting(awaited(name)))

/** Its next download replaces what is there, and comes in any case. */
export const isAwaited = (download: string): boolean => awaitedFor(download).length > 0
export const awaitedDownloads = (): string[] =>
  [...new Set(Object.values(needs).map(({ download }) => download))].filter(isAwaited)

const isInUse = (download: string): boolean =>
  namesFor(download).some((name) => bGetSetting(name) && (needs[name].where?.() ?? true))

/** Whether the company's settings ask for these data. */
export const isNeeded = (download: string): boolean => isInUse(download) || isAwaited(download)

async function mustWait(name: string, settings: Settings): Promise<boolean> {
  const { download, where = () => true, isMissing } = needs[name]
  // The first run brings everything.
  if (session.syncFlag === -1 || String(settings[name]) === GetSetting(name) || !where()) return false
  return isMissing ? isMissing(settings) : String(settings[name]) === 'true' && !isInUse(download)
}

/** Saves what the office says, but for what has to wait. `also` as in `saveSettings`. */
export async function saveOfficeSettings(said: Settings, also: Parameters<typeof saveSettings>[1] = []): Promise<void> {
  const settings = { ...said }
  for (const name of Object.keys(needs).filter((known) => Object.hasOwn(said, known))) {
    const waits = await mustWait(name, said)
    settings[awaited(name)] = waits ? said[name] : ''
    if (waits) delete settings[name]
  }
  const { WarehouseId = GetSetting('WarehouseId') } = settings
  const hasOtherVan = keepsLedger() && String(WarehouseId) !== GetSetting('WarehouseId')
  await saveSettings(settings, hasOtherVan ? [...also, stockOfProducts] : also)
}

/** The data are there: what has waited for them counts. */
export async function endWaiting(download: string): Promise<void> {
  const names = awaitedFor(download)
  if (!names.length) return
  const settings = names.flatMap((name) => [[name, GetSetting(awaited(name))], [awaited(name), '']])
  await saveSettings(Object.fromEntries(settings), download === MOVEMENTS ? [stockOfProducts] : [])
}
