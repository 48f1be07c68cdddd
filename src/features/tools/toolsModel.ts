/*
 * Offers a user the maintenance actions for the device at hand, each one a set of translated
 * texts, an icon and a function to run. offeredTools builds the list anew on each call, so labels,
 * numbers and conditions belong to the moment of the call and an earlier list doesn't follow later
 * changes. The functions above it do the work when an entry is run: they ask or tell through
 * dialogs and await each step before the next. Nothing is kept here between calls.
 */
import { config } from '../../config'
import { retentionWeeks } from '../../database/tableData'
import { iZOR } from '../../database/iZOR'
import { isAndroidLocal, isCatalogEnabled, syncFiles } from '../../device/features'
import { handleRequest } from '../../framework/commands'
import { appName, appShortName, device, isAppStore, isMerchandising, isZORPlus } from '../../framework/environment'
import { fill } from '../../framework/values'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { checkFiles } from '../../shell/devices/documentFiles'
import { doRefresh, restartRequired } from '../../shell/restart'
import { fetchFilesAnew } from '../../sync/syncSetup'
import { confirm, inform, tell, type IconName } from '../../ui'
import { recoverDatabase } from './recovery'

interface Tool {
  id: string
  label: string
  explanation: string
  icon: IconName
  /** What it deletes doesn't come back. */
  isFinal?: true
  /**
   * Asked once while the list is being built; a tool without it is offered everywhere.
   */
  isShown?: () => boolean
  run: () => unknown
}

/**
 * Functions instead of plain strings, so language and number of weeks are looked up at each use.
 * The list entry and the question before deleting share them and can't drift apart.
 */
const oldData = {
  label: () => Lang.trans('del_old'), explanation: () => fill(Lang.trans('del_old_about'), retentionWeeks()),
}

async function deleteOldData(): Promise<void> {
  if (!(await confirm('final', oldData.label(), oldData.explanation()))) return
  // Awaited, so a failed cleanup rejects here and the message of success doesn't appear.
  await handleRequest('dbCleanUp')
  await tell(Lang.trans('Done'), fill(Lang.trans('del_old_done'), retentionWeeks()))
}

async function deleteDatabase(): Promise<void> {
  if (await iZOR.DeleteDatabase('0')) await tell(Lang.trans('Done'), Lang.trans('rst_db_done'))
}

async function deleteEverything(): Promise<void> {
  // A falsy answer ends it here, with neither message nor refresh, and the app goes on as it was.
  if (!(await iZOR.DeleteDatabase('1'))) return
  await tell(Lang.trans('Done'), Lang.trans('del_db_cfg_done'))
  // Comes last because the message is awaited first; a refresh started earlier could take the
  // message away with the page.
  doRefresh()
}

async function checkDocuments(): Promise<void> {
  // The fetch has to settle before the check, which otherwise would run beside it. If it fails,
  // nothing is checked.
  await fetchFilesAnew()
  await checkFiles()
}

/** The old history stays until the new one has arrived. */
async function fetchHistory(): Promise<void> {
  if (!(await confirm('harmless', Lang.trans('Warning'), Lang.trans('reset_history_ask')))) return
  await iZOR.getCustomerHistory(0)
}

/** A browser closes only the pages that it opened for the app. */
async function quit(): Promise<void> {
  // Where the page stays open, the code simply runs on to the message.
  window.close()
  await inform(Lang.trans('close_app'))
}

function review(): void {
  const { storePages } = config
  // An app name without an entry in storePages falls back to the ZORRovo page.
  window.open(storePages[isZORPlus ? 'ZORPlus' : appShortName] ?? storePages.ZORRovo, '_blank', 'noopener')
}

/** What keeps a device in order, in the alphabetical order of the labels. */
export const offeredTools = (): Tool[] => {
  const tools: Tool[] = [
    {
      id: 'deleteOld', isFinal: true, label: oldData.label(), explanation: oldData.explanation(), icon: 'delete',
      run: deleteOldData,
    },
    {
      id: 'deleteDatabase', isFinal: true, label: Lang.trans('rst_db'), icon: 'warning', run: deleteDatabase,
      explanation: Lang.trans('rst_db_about'),
    },
    {
      id: 'deleteAll', isFinal: true, label: Lang.trans('del_db_cfg'),
      explanation: Lang.trans('del_db_cfg_about'), icon: 'warning', run: deleteEverything,
    },
    { id: 'newMail', label: Lang.trans('new_mail'), explanation: Lang.trans('new_mail_about'), icon: 'mail',
      // The module is loaded when the tool is run, not when the list is built.
      run: async () => (await load('eMail')).createEmail() },
    {
      id: 'checkFiles', label: Lang.trans('check_files'), icon: 'accept',
      isShown: () => device.platform === 'ios' && (isCatalogEnabled() || syncFiles()),
      explanation: Lang.trans('check_files_about'), run: checkDocuments,
    },
    {
      id: 'recover', label: Lang.trans('recover_db'), explanation: Lang.trans('recover_db_about'), icon: 'download',
      isShown: () => device.platform === 'ios', run: recoverDatabase,
    },
    {
      id: 'history', label: Lang.trans('reset_history'), explanation: Lang.trans('reset_history_about'),
      // An emptied database would then count as synchronised.
      icon: 'download', isShown: () => isMerchandising() && !iZOR.NewDB(), run: fetchHistory,
    },
    {
      id: 'changePassword', label: Lang.trans('ch_pwd'), explanation: '', icon: 'settings',
      run: async () => (await load('Login')).showchange(true),
    },
    {
      id: 'review', label: Lang.trans('app_review'), explanation: Lang.trans('app_review_about'), icon: 'comments',
      isShown: () => isAppStore, run: review,
    },
    {
      id: 'quit', label: `${Lang.trans('Quit')} ${appName}`, explanation: Lang.trans('quit_about'), icon: 'delete',
      isShown: isAndroidLocal, run: quit,
    },
    // Beside "Quit" it asks: one is easily taken for the other.
    {
      id: 'restart', label: Lang.trans('gen_reset'), explanation: '', icon: 'refresh',
      run: () => (isAndroidLocal() ? restartRequired() : doRefresh()),
    },
  ]
  // filter returns a new array, so sorting in place is harmless, and the order in which the
  // entries are written above has no effect on the screen.
  return tools.filter(({ isShown }) => isShown?.() ?? true).sort((a, b) => a.label.localeCompare(b.label))
}
