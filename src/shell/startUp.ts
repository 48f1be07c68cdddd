import { createSettings } from '../database/createDatabase'
import { iZOR } from '../database/iZOR'
import { bGetSetting, GetSetting, settingsCount } from '../database/settings'
import { slots } from '../database/state'
import { handleRequest } from '../framework/commands'
import { appName } from '../framework/environment'
import { onNewDay } from '../framework/followToday'
import { isAppHere } from '../framework/offline'
import { reportProblem } from '../framework/problems'
import { fill } from '../framework/values'
import { load, whileBuilding } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { createRequests, doneSaving, keyPad, Loading, LoadingDone, Refusal, running, tell } from '../ui'
import { answerMessage, message } from '../ui/messageBox'
import { connectDevices } from './devices/connect'
import { isLoginTooOld, type HomeMenu } from './homeMenu'
import { reopenKept } from './keptWork'
import { joinChat } from './showChat'

const PATIENCE = 30_000
/** For a first start on a slow line: nothing is wrong, and beginning anew would only take longer. */
const FIRST_START = 300_000

/** Whoever waits for a screen sees that it is on its way, unless something says so already. */
whileBuilding((screen) => (running() ? screen : createRequests().ask(() => screen, { timeout: PATIENCE })))

/** Tells the user that start-up stalls, until the returned function says that it has ended. */
function watch(patience: number): () => void {
  const text = fill(Lang.trans(
    'Error During Load {}. Exit and try again, if error continues, delete database and try again.',
  ), appName)
  let told: ReturnType<typeof message>
  const clock = setTimeout(() => {
    void tell(Lang.trans('Timeout'), text)
    told = message()
  }, patience)
  return () => {
    clearTimeout(clock)
    if (told && told === message()) answerMessage('ok', null)
  }
}

/** Without settings the app would take a full device for a new one, whose set-up empties the database. */
async function loadSettings(): Promise<void> {
  await createSettings()
  await handleRequest('loadConfigValues')
  if (!settingsCount()) throw new Refusal(Lang.trans('err_loading_cfg'))
}

/** They keep their way to clock out, whatever the company offers by now. */
async function showWhoIsClockedIn(home: HomeMenu): Promise<void> {
  await handleRequest('getEmployeeTime')
  if (iZOR.IsClockedIn()) home.checkNavSecurity()
}

/**
 * From a loaded page to a usable home menu. Whatever fails ends it before anything is written; it can be tried again.
 * What was queued on `doneSaving` meanwhile follows.
 */
export async function readyLoadApp(home: HomeMenu): Promise<void> {
  const patience = isAppHere() ? PATIENCE : FIRST_START
  Loading('', patience, '', true)
  const endWatch = watch(patience)
  try {
    await loadSettings()
    await iZOR.Init()
    home.checkNavSecurity()
    if (bGetSetting('KeyPadEnabled')) keyPad.enable()
    connectDevices()
    slots.showPendingBtn(false)
    // Whoever has clocked in before the app was closed still is.
    if (iZOR.clockInRequired()) await handleRequest('getEmployeeTime').catch(reportProblem)
    // A clean-up that fails keeps nobody from working.
    if (!iZOR.NewDB()) await handleRequest('dbCleanUp').catch(reportProblem)
    // While the app is still covered, so that nobody opens another document in its place.
    if (!isLoginTooOld()) await reopenKept()
  } finally {
    endWatch()
    LoadingDone()
  }
  // Nobody waits for them: the menu says who is clocked in, how many messages are unread, and how many tasks are new.
  if (!iZOR.NewDB() && !iZOR.clockInRequired()) void showWhoIsClockedIn(home).catch(reportProblem)
  if (!iZOR.NewDB()) void handleRequest('getMessages', { isUnread: true }).catch(reportProblem)
  if (iZOR.syncTasks() && GetSetting('cContactId')) void handleRequest('getNewTasks').catch(reportProblem)
  // Messages begin and end with a day, and the app stays open over night.
  onNewDay(() => { if (!iZOR.NewDB()) void handleRequest('countMessages').catch(reportProblem) })
  if (!iZOR.NewDB()) void joinChat().catch(reportProblem)
  if (!GetSetting('cAccountId')) (await load('Welcome')).showWelcome()
  doneSaving.fireEvent('done')
}
