/*
 * Takes a time entry from the choice of its kind, through its start, to its end. A chosen entry
 * lives only in memory, in `chosen`; starting it stores it and drops it there, and ending it
 * writes the time of checking out. After either the list is read anew, and whoever reads it has to
 * append `chosen()`, since the database knows nothing of those entries. `forget` empties them when
 * a visit is opened.
 */
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { handleRequest } from '../../framework/commands'
import { fill } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { inform, listgeneralOptions, type createRequests } from '../../ui'
import { timeGroup } from '../clock/timeData'
import { makeActivity, type Activity } from './activity'
import { rowType, timeStatus } from './rowTypes'

interface VisitParts {
  save: ReturnType<typeof createRequests>['save']
  readAgain: () => Promise<void>
  customer: () => Contact
}

/** Work that is timed during a visit: its kind is chosen, then it is started and ended in the list. */
export function createTimeEntries({ save, readAgain, customer }: VisitParts) {
  /** Nothing of these is stored before they are started. */
  let chosen: Activity[] = []
  const list = () => ZORRovo.ActivityStore!

  // Serves the row for a new entry as well as an entry already chosen, whose kind is then changed.
  async function choose(row: Activity): Promise<void> {
    const types = await handleRequest('getEmployeeTimeType', { group: timeGroup.visit })
    const choice = await listgeneralOptions({ title: Lang.trans('SELECT TASK'), options: types })
    if (!Array.isArray(choice)) return
    const [{ Id, name }] = choice
    const isNew = row.cActivityTypeId === rowType.newTime
    // A new entry sorts one below the row it came from: 510900000 gives 510899999.
    const entry = isNew
      ? makeActivity({
          cActivityTypeId: rowType.time,
          name,
          cActivityStatusId: timeStatus.chosen,
          cActivityCycleId: Id,
          sortId: row.sortId - 1,
        })
      : { ...row, name, cActivityCycleId: Id }
    // Entries are told apart by identity, so `row` must be the very object held in `chosen`, not a
    // copy.
    chosen = [...chosen.filter((other) => other !== row), entry]
    // The row for new entries stays in the list; a chosen entry gives way to its successor.
    list().load([...list().records.filter((other) => other !== row || isNew), entry])
  }

  async function start(row: Activity): Promise<void> {
    // One entry runs at a time.
    const running = list().records.find(({ cActivityStatusId }) => cActivityStatusId === timeStatus.running)
    if (running) return inform(fill(Lang.trans('gen_msg_130'), running.name))
    const entry = {
      cEmployeeTimeTypeId: row.cActivityCycleId,
      cAccountId: customer().cAccountId,
      CheckInDate: iZOR.now(),
    }
    await save(
      () => handleRequest('saveEmployeeTime', entry),
      () => {
        // Must come before the list is read again, or the entry would show twice: as stored and as
        // chosen.
        chosen = chosen.filter((other) => other !== row)
      },
    )
    await readAgain()
  }

  async function end(row: Activity): Promise<void> {
    // For a time row, cActivityResultId holds the cEmployeeTimeId.
    await save(() =>
      handleRequest('saveEmployeeTime', { cEmployeeTimeId: row.cActivityResultId, CheckOutDate: iZOR.now() }),
    )
    await readAgain()
  }

  return { choose, start, end, chosen: () => chosen, forget: (): void => { chosen = [] } }
}
