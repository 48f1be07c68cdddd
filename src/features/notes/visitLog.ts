import { createStore } from 'solid-js/store'
import { gpsKinds } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { reportProblem } from '../../framework/problems'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { saveGPSData } from '../../shell/devices/gps'
import { keepWork } from '../../shell/keptWork'
import { createRequests, inform, tell } from '../../ui'
import { DELETED, visitCheck, WAITING, type LogReason } from './noteData'
import { notes } from './state'
import { confirmDrop, titleWithName } from './writing'

/** The pop-up that logs today's visit to a customer: one entry a day, open to changes until the office has it. */
export function createVisitLog() {
  const [log, setLog] = createStore({
    shown: false, title: '', /** 0 for a new entry. */ id: 0, note: '', reasonId: 0, reasons: [] as LogReason[],
    /** Whose visit it was. */
    cAccountId: 0,
  })
  const { ask, save } = createRequests()
  /** The entry as it is stored, with its time; one for each opening of the pop-up. */
  let opened = { LogDate: null as string | null, note: '', reasonId: 0, begun: '' }
  const isUnsaved = (): boolean => log.shown && (log.note !== opened.note || log.reasonId !== opened.reasonId)
  const { inTurn, keep, reopen } = keepWork({
    owner: 'LogVisit',
    isUnsaved,
    onScreen: () => ({ ...log, opened }),
    async show({ opened: before, ...copy }) {
      opened = before
      setLog({ ...copy, title: await titleWithName(copy) })
    },
  })

  const isClosed = async (cAccountId: number): Promise<boolean> =>
    (await handleRequest('getLastLogVisit', { cAccountId, cOrderCallGroupLogId: 0 })) === visitCheck.closed

  async function initLogStatus(id: number, note = '', reasonId = 0, LogDate: string | null = null): Promise<void> {
    const [check, reasons] = await ask(() => Promise.all([
      handleRequest('getLastLogVisit', { cAccountId: notes.selectAccountId, cOrderCallGroupLogId: id }),
      handleRequest('getLogStatus', { reasonId }),
    ]))
    if (check === visitCheck.closed) return
    if (!id && check === visitCheck.editToday) {
      return inform(Lang.trans('Log Entry already saved, please edit instead.'))
    }
    opened = { LogDate, note, reasonId, begun: iZOR.now() }
    setLog({
      shown: true, title: Lang.trans('Log_Visit'), id, note, reasonId, reasons, cAccountId: notes.selectAccountId,
    })
  }

  const close = (): void => setLog({ shown: false })

  async function store(reason: LogReason, SyncFlag: number): Promise<void> {
    const { id, note, cAccountId } = log
    const mine = opened
    // What was kept over night says when the visit was.
    const LogDate = id ? iZOR.now() : mine.begun
    const entry = {
      cOrderCallGroupLogId: id, cOrderCallGroupStatusId: reason.Id, cOrderCallGroupStatus: reason.name,
      cAccountId, note, LogDate, SyncFlag, opened: mine.LogDate,
    }
    await save(() => inTurn(() => handleRequest('saveLog', entry)), (saved) => {
      // A late answer must not make the next entry take this one's place.
      if (mine === opened) setLog({ id: saved })
      Object.assign(mine, { note, reasonId: reason.Id })
      // Finding the position takes a while, which nobody waits for.
      if (!id && iZOR.GPSEnabled()) saveGPSData(gpsKinds.callLog, saved).catch(reportProblem)
    })
    close()
    await (await load('Notes')).showNotes(notes.selectAccountId)
  }

  async function saveLog(): Promise<void> {
    const reason = log.reasons.find(({ Id }) => Id === log.reasonId)
    if (reason) await store(reason, WAITING)
    else await tell(Lang.trans('Error'), Lang.trans('Please select a Log Status.'))
  }

  return {
    log, isClosed, initLogStatus,
    enter: (entered: Partial<Pick<typeof log, 'note' | 'reasonId'>>): void => setLog(entered),
    saveLog,
    /** Also an entry whose reason the office has given up. */
    deleteLog: (): Promise<void> => store({ Id: log.reasonId, name: '' }, DELETED),
    cancel: close,
    /** Unlike Cancel, a step back is easily made by mistake. */
    stepBack: async (): Promise<void> => { if (!isUnsaved() || (await confirmDrop())) close() },
    keep,
    resume: reopen,
  }
}

export type VisitLog = ReturnType<typeof createVisitLog>
