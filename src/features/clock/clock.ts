import { createStore } from 'solid-js/store'
import { gpsKinds } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import type { General, TimeSheet } from '../../database/models'
import { handleRequest } from '../../framework/commands'
import { isMerchandising } from '../../framework/environment'
import { reportProblem } from '../../framework/problems'
import { Lang } from '../../lang/lang'
import { saveGPSData } from '../../shell/devices/gps'
import { createRequests, warn } from '../../ui'
import { isShift, SHIFT, timeGroup } from './timeData'

/** The clock has no state of its own: whoever has an entry without an end is at work, whatever day it began. */

/** The account on which the office books shifts. */
const OWN_COMPANY = 1001

const recordPosition = (kind: number, entry: number): void => {
  // Nobody's clock waits for a satellite.
  if (iZOR.GPSEnabled()) void saveGPSData(kind, entry).catch(reportProblem)
}

/** The working day: what runs is what the entries without an end say. */
export function createClock() {
  const [state, setState] = createStore({
    entries: [] as TimeSheet[],
    types: [] as General[],
    /** The kind of work to be timed next. */
    chosen: 0,
  })
  const { ask, save } = createRequests()
  const running = (): TimeSheet[] => state.entries.filter(({ CheckOutDate }) => !CheckOutDate)
  const shift = (): TimeSheet | undefined => running().findLast(isShift)
  const task = (): TimeSheet | undefined => running().findLast((entry) => !isShift(entry))

  const read = async (): Promise<void> => setState({ entries: await handleRequest('getEmployeeTime') })
  /** The types as well: a synchronisation may have brought others. */
  const refresh = (): Promise<void> =>
    ask(async () => {
      setState({ types: await handleRequest('getEmployeeTimeType', { group: timeGroup.clock }) })
      await read()
    })

  async function begin(cEmployeeTimeTypeId: number, cAccountId = 0): Promise<void> {
    // After a time-out the screen may not know what runs: a second shift would be paid twice.
    await ask(read)
    if (cEmployeeTimeTypeId === SHIFT ? shift() : task()) return
    const entry = { cEmployeeTimeTypeId, cAccountId, CheckInDate: iZOR.now() }
    await save(
      () => handleRequest('saveEmployeeTime', entry),
      (id) => recordPosition(gpsKinds.clockIn, id),
    )
    await ask(read)
  }

  /** False when a visit must be ended first. */
  async function clockOut(): Promise<boolean> {
    if (isMerchandising() && iZOR.activityInProgress()) {
      await warn(Lang.trans('gen_msg_80'))
      return false
    }
    const shifts = running().filter(isShift)
    await save(
      () => handleRequest('clockOut', { CheckOutDate: iZOR.now() }),
      () => {
        for (const { cEmployeeTimeId } of shifts) recordPosition(gpsKinds.clockOut, cEmployeeTimeId)
      },
    )
    setState({ chosen: 0 })
    await ask(read)
    return true
  }

  async function endTask(): Promise<void> {
    await save(() =>
      handleRequest('saveEmployeeTime', { cEmployeeTimeId: task()!.cEmployeeTimeId, CheckOutDate: iZOR.now() }),
    )
    setState({ chosen: 0 })
    await ask(read)
  }

  return {
    state,
    shift,
    task,
    refresh,
    clockOut,
    endTask,
    clockIn: (): Promise<void> => begin(SHIFT, OWN_COMPANY),
    choose: (chosen: number): void => setState({ chosen }),
    startTask: (): Promise<void> => begin(state.chosen),
  }
}

export type Clock = ReturnType<typeof createClock>

/** The screen and the panel show the same clock. */
export const clock = createClock()
