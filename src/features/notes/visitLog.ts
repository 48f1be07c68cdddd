import { createStore } from 'solid-js/store'
import { gpsKinds } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { reportProblem } from '../../framework/problems'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { saveGPSData } from '../../shell/devices/gps'
import { createRequests, inform, tell } from '../../ui'
import { DELETED, visitCheck, WAITING, type LogReason } from './noteData'
import { notes } from './state'

/** The pop-up that logs today's visit to a customer: one entry a day, open to changes until the office has it. */
export function createVisitLog() {
  const [log, setLog] = createStore({
    shown: false, /** 0 for a new entry. */ id: 0, note: '', reasonId: 0, reasons: [] as LogReason[],
  })
  const { ask, save } = createRequests()
  /** The entry's time, and with it this opening of the pop-up. */
  let opened: { LogDate: string | null } = { LogDate: null }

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
    opened = { LogDate }
    setLog({ shown: true, id, note, reasonId, reasons })
  }

  async function store(reason: LogReason, SyncFlag: number): Promise<void> {
    const { id, note } = log
    const mine = opened
    const entry = {
      cOrderCallGroupLogId: id, cOrderCallGroupStatusId: reason.Id, cOrderCallGroupStatus: reason.name,
      cAccountId: notes.selectAccountId, note, LogDate: iZOR.now(), SyncFlag, opened: mine.LogDate,
    }
    await save(() => handleRequest('saveLog', entry), (saved) => {
      // A late answer must not make the next entry take this one's place.
      if (mine === opened) setLog({ id: saved })
      // Finding the position takes a while, which nobody waits for.
      if (!id && iZOR.GPSEnabled()) saveGPSData(gpsKinds.callLog, saved).catch(reportProblem)
    })
    setLog({ shown: false })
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
    cancel: (): void => setLog({ shown: false }),
  }
}

export type VisitLog = ReturnType<typeof createVisitLog>
