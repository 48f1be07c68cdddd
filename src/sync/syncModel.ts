import { createStore } from 'solid-js/store'
import { NEVER } from '../database/lastSync'
import { iZOR } from '../database/iZOR'
import { GetSetting, SaveSetting } from '../database/settings'
import { isNewAccountsEnabled } from '../device/features'
import { handleRequest } from '../framework/commands'
import { isYUT } from '../framework/environment'
import { toggled } from '../framework/values'
import { ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { getFiles } from '../shell/devices/documentFiles'
import { checkLoginCredentials, hasNetwork, isConnected, logIn } from '../shell/loginGate'
import { doRefresh, isNewPageDue } from '../shell/restart'
import { shell } from '../shell/state'
import { confirm, coverApp, LoadingDone, Refusal, tell, warn } from '../ui'
import { queueRecords } from './queueRecords'
import { fullRun, optionsOnOpening, type OptionId, type Options } from './syncPlan'
import { clearQueueSync, isSyncing, QueueSync, StartSync, stopSync, takeLoginRefusal } from './syncQueue'
import { placeOfNext, syncRun, type LogLine } from './syncRun'
import { NewDB, resetDB } from './syncSetup'
import { getPending, leftOpen, queueUploads, type PendingRecord } from './uploads'

/** The Sync screen: what to download, the run itself, and its log. */
export function createSync(restart = (): void => doRefresh()) {
  const [sync, setSync] = createStore({
    tab: 'Options' as 'Options' | 'Pending' | 'Log',
    /** What waits for its upload; a run with some of it picked sends only that. */
    pending: [] as PendingRecord[],
    picked: [] as string[],
    /** What no run sends before its user has finished it. */
    left: [] as string[],
    isNewDB: true,
    options: optionsOnOpening(undefined, true) as Options,
    log: [] as LogLine[],
    /** The log as a pop-up over whatever screen is there. */
    showsLog: false,
    /** This screen's own run is going on. */
    isRunning: false,
  })

  /** Each time the screen is shown. A run that is still going on goes on. */
  function activate(): void {
    const isNewDB = NewDB()
    if (sync.isRunning) setSync({ tab: 'Log' })
    else {
      setSync({ tab: 'Options', isNewDB, options: optionsOnOpening(sync.options, isNewDB), picked: [] })
      void loadPending()
    }
    shell.fourthButtonEvt = SyncronizeData
    ZORRovo.Main?.showFourthButton(Lang.trans('Sync'))
  }

  const idOf = ({ key, Id }: PendingRecord): string => `${key} ${Id}`
  const isPicked = (record: PendingRecord): boolean => sync.picked.includes(idOf(record))
  const pick = (record: PendingRecord): void => setSync('picked', (picked) => toggled(picked, idOf(record)))

  /** A refresh would replace customers who so far exist only here, beside their documents. */
  const mayRefresh = (): boolean => !(isNewAccountsEnabled() && sync.pending.some(({ key }) => key === 'Order'))
  const isShown = (id: OptionId): boolean => sync.options[id].shown && (id !== 'chksyncReset' || mayRefresh())

  async function loadPending(): Promise<void> {
    const pending = NewDB() ? [] : (await getPending()).listed
    setSync({ left: NewDB() ? [] : await leftOpen() })
    setSync({ pending, picked: sync.picked.filter((id) => pending.some((record) => idOf(record) === id)) })
  }

  /** Uploads first: what comes down then already knows them. */
  async function queueFullRun(): Promise<void> {
    const { options } = sync
    await queueUploads({ orders: options.chkOrders.ticked, activities: options.chkActivities.ticked })
    if (options.chksyncReset.ticked) await resetDB()
    // Files that are here already needn't come again.
    await getFiles()
    await getFiles(true)
    syncRun.fetchesFilesAgain = options.chkSyncFilesReset.ticked
    fullRun(options, NewDB()).forEach((key) => QueueSync(key))
  }

  /** With records picked, the button says how many of them it sends. */
  const startText = (): string =>
    Lang.trans(sync.isNewDB ? 'START' : 'Synchronize') +
      (sync.tab === 'Pending' && sync.picked.length ? ` (${sync.picked.length})` : '')

  async function tick(id: OptionId, ticked: boolean): Promise<void> {
    setSync('options', id, { ticked })
    const lacksFiles = sync.isNewDB || GetSetting('lastFileSync') === NEVER
    if (ticked && id === 'chkSyncFiles' && lacksFiles) await tell(Lang.trans('Alert'), Lang.trans('sync_msg_2'))
    if (ticked && id === 'chkSyncFilesReset') await tell(Lang.trans('Alert'), Lang.trans('sync_msg_3'))
  }

  const addLine = (line: LogLine): void => setSync('log', placeOfNext(sync.log), line)

  let isStopped = false
  /** On a bad line the last answer may take a minute: nobody has to wait for it. */
  function stop(): void {
    isStopped = true
    stopSync()
    LoadingDone()
    setSync({ tab: 'Log' })
    addLine({ text: Lang.trans('sync_running'), kind: 'progress' })
  }

  const isNews = ({ kind }: LogLine): boolean => ['header', 'progress'].includes(kind)
  /** The user sees what they are waiting for, and can end it. */
  function cover({ text }: LogLine): void {
    if (!sync.showsLog && !isStopped) coverApp(text.replace(/…$/, ''), stop)
  }

  function SyncLogComment(line: LogLine): void {
    addLine(line)
    if (isNews(line)) cover(line)
  }

  function closeLog(): void {
    setSync({ showsLog: false })
    const latest = sync.isRunning && sync.log.findLast(isNews)
    if (latest) cover(latest)
  }

  async function runAll(): Promise<boolean> {
    setSync({ isRunning: true })
    isStopped = false
    try {
      SyncLogComment({ text: Lang.trans('sync_Start'), kind: 'header' })
      // What a run left that never began.
      clearQueueSync()
      if (sync.tab === 'Pending' && sync.picked.length) await queueRecords(sync.pending.filter(isPicked))
      else await queueFullRun()
      const run = StartSync(SyncLogComment)
      // Its queue was still being filled.
      if (isStopped) stopSync()
      return await run
    } finally {
      setSync({ isRunning: false })
      // What covers the app by then is something else.
      if (!isStopped) LoadingDone()
    }
  }

  async function SyncronizeData(): Promise<void> {
    if (sync.isRunning || isSyncing()) throw new Refusal(Lang.trans('sync_running'))
    // The screen opens without a network, for whoever has only started the app as well.
    if (!(await isConnected()) || !(await checkLoginCredentials())) return
    setSync({ log: [], showsLog: sync.options.chkSyncLog.ticked })
    const succeeded = await runAll()
    await loadPending()
    if (takeLoginRefusal() && (await logIn())) return SyncronizeData()
    await SyncDone(succeeded)
  }

  /** After a visit, on the way to the next one: catalog and documents wait for a run that the user starts. */
  async function startByItself(): Promise<void> {
    // The menu, which leads here, has said already that there is no network.
    if (NewDB() || !hasNetwork()) return
    for (const id of ['chkSyncFiles', 'chkProductCatalog'] as const) setSync('options', id, { ticked: false })
    setSync({ tab: 'Log' })
    return SyncronizeData()
  }

  async function SyncDone(succeeded: boolean): Promise<void> {
    const isFirstRun = sync.isNewDB && !GetSetting('lastsyncstatus')
    const wasWatched = sync.showsLog
    if (!NewDB()) await SaveSetting('lastsyncstatus', '1')
    if (succeeded && isNewPageDue()) {
      await tell(Lang.trans('Done'), Lang.trans('sync_Done'))
      return restart()
    }
    const { left } = sync
    for (const text of left) addLine({ text, kind: 'line' })
    if (succeeded) addLine({ text: Lang.trans('sync_Done'), kind: 'header' })
    // Whoever stays here for another run doesn't refresh everything once more.
    setSync({ tab: 'Log', isNewDB: NewDB(), options: optionsOnOpening(sync.options, NewDB()) })
    // What has waited for its data may have an item of its own.
    ZORRovo.Home?.checkNavSecurity()
    // Lists that were filled before the run.
    await Promise.all([
      handleRequest('getCities', { isPrimary: 1 }), handleRequest('getStaties', { isPrimary: 1 }),
      !isYUT && handleRequest('getMessages', { isUnread: true }),
      iZOR.syncTasks() && handleRequest('getNewTasks'),
      ZORRovo.chat?.refreshContacts(),
    ])
    // Whoever stops a run knows that it isn't complete.
    if (isStopped) return
    if (wasWatched) {
      if (!succeeded) addLine({ text: Lang.trans('syncError'), kind: 'error' })
    } else if (!succeeded) {
      await warn([syncRun.whyEnded || Lang.trans('syncImpErr'), ...left].join('\n\n'))
    } else if (isFirstRun) {
      const question = `${Lang.trans('sync_Done')} ${Lang.trans('Security updated, reset now?')}`
      if (await confirm('harmless', Lang.trans('Done'), question)) restart()
    } else {
      await tell(Lang.trans('Done'), [Lang.trans('sync_Done'), ...left].join('\n\n'))
      if (iZOR.isNewVersion() && (await confirm('harmless', Lang.trans('Info'), Lang.trans('gen_msg_53')))) restart()
    }
  }

  return {
    sync, activate, isShown, tick, SyncronizeData, startByItself, startText,
    pick, isPicked, closeLog,
    showTab: (tab: string): void => setSync({ tab: tab as typeof sync.tab }),
  }
}
