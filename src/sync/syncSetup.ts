import { config } from '../config'
import { createDatabase } from '../database/createDatabase'
import { NEVER } from '../database/lastSync'
import { iZOR } from '../database/iZOR'
import { checkDbVersion, completeTables, type AreasFilling } from '../database/migrations'
import { bGetSetting, GetSetting, SaveSetting, settingsCount } from '../database/settings'
import { noteSlot } from '../database/slotNotes'
import { session, slots } from '../database/state'
import { forgetWiped, HOLDS_WIPED } from '../database/tableData'
import { keepOwnDocuments } from '../device/documents'
import { isAppLocal } from '../device/features'
import { resetLocalNotifications } from '../device/notifications'
import { handleRequest } from '../framework/commands'
import { isYUT } from '../framework/environment'
import { logError } from '../framework/nativeMessages'
import { loadPart } from '../framework/parts'
import { Lang } from '../lang/lang'
import { stopCallTimer } from '../shell/devices/callTimer'
import { endWork } from '../shell/unsavedWork'
import { confirm, Loading, LoadingDone, Refusal } from '../ui'
import { LoggedIn } from './login/login'
import { saveSettings } from './saveSettings'
import { isSyncing, isUnfinished, StartSync } from './syncQueue'
import { neverSynchronised, refreshDue } from './syncRun'
import { countUnsent } from './unsent'

const PAGE_SIZE = '50'

/** Only a start that finds columns missing needs to know. */
const areasFilling: AreasFilling = async (table, columns) =>
  (await loadPart(() => import('./downloads/resultSets'))).areasFilling(table, columns)

/** Once at start-up, with the settings loaded. A database that was never synchronised starts from its tables alone. */
export async function Init(): Promise<void> {
  if (!settingsCount()) throw new Refusal(Lang.trans('err_loading_cfg'))
  session.webservice = GetSetting('WebService') || config.centralService
  for (const key of ['pagerSize', 'pagerSizeScan']) if (!GetSetting(key)) await SaveSetting(key, PAGE_SIZE)
  if (!GetSetting('syncFlag')) await SaveSetting('syncFlag', '-1')
  session.syncFlag = Number.parseInt(GetSetting('syncFlag'), 10)
  if (session.syncFlag === -1) {
    if (bGetSetting(HOLDS_WIPED)) await forgetWiped().catch(logError)
    if (!GetSetting('lastCustSync')) {
      await createDatabase()
      await saveSettings(neverSynchronised)
    }
    await completeTables(areasFilling)
  }
  // Before the company is set up this also writes the first run's settings.
  if (session.syncFlag !== -1 || !GetSetting('cAccountId')) await checkDbVersion(areasFilling)
  noteSlot()
  if (isAppLocal() && (await keepOwnDocuments().catch(logError))) await fetchFilesAnew()
  // Without their marks, products in special would be sold at the full price.
  if (!NewDB() && isUnfinished()) await StartSync()
}

/** The next synchronisation lists every file again, and fetches those that are missing or damaged. */
export const fetchFilesAnew = (): Promise<void> => saveSettings({ lastFileSync: NEVER, lastCatalogSync: NEVER })

/** The coming run fetches everything anew. */
export const resetDB = (): Promise<void> => saveSettings(refreshDue)

/** True until a synchronisation has brought the customers. */
export const NewDB = (): boolean => session.syncFlag === -1

/**
 * Empties the local database, with "1" also its settings; `kept` are settings that belong to the new start and are
 * written in the same transaction. Whoever calls has asked the user.
 */
export async function wipe(action: '0' | '1' = '0', kept: Record<string, string> = {}): Promise<void> {
  // Its rows would arrive in the new database.
  if (isSyncing()) throw new Refusal(Lang.trans('sync_running'))
  const own = (key: string, usual: string): string => (action === '0' && GetSetting(key)) || usual
  const settings = {
    DateFormat: own('DateFormat', 'Y-m-d'),
    WebService: own('WebService', config.centralService),
    customerFilter: own('customerFilter', '0'),
    lang: GetSetting('lang') || globalThis.localStorage?.getItem('lang') || 'English',
  }
  const inProgress = { [isYUT ? 'pickingOrders' : 'ActivityInProgress']: '' }
  await endWork((ended) => handleRequest('clearTableData', [action, { ...settings, ...ended, ...inProgress, ...kept }]))
  LoggedIn(false)
  // The open shift is gone: the next user's hours would never be recorded.
  iZOR.IsClockedIn(false)
  slots.showPendingBtn(false)
  stopCallTimer(true)
  resetLocalNotifications()
  for (const id of ['Messages', 'Tasks']) slots.setIconBadge(id, 0)
}

/** What a wipe would lose, as the first part of its question. */
export async function lossWarning(): Promise<string> {
  const unsent = await countUnsent()
  return unsent ? `${Lang.label('Pending')} ${unsent}\n${Lang.trans('gen_msg_82')}\n\n` : ''
}

/** Asks, then wipes. False when the user would rather keep the data. */
export async function DeleteDatabase(action: '0' | '1'): Promise<boolean> {
  const question = Lang.trans(action === '1' ? 'gen_msg_6' : 'gen_msg_7')
  if (!(await confirm('final', Lang.trans('Warning'), (await lossWarning()) + question))) return false
  Loading(Lang.trans('Deleting'))
  try {
    await wipe(action)
  } finally {
    LoadingDone()
  }
  return true
}
