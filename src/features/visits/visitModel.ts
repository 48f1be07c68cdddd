import { gpsKinds } from '../../database/accountCodes'
import { activityStatus } from '../../database/activityCodes'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { isBOJ } from '../../framework/environment'
import { reportProblem } from '../../framework/problems'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import { saveGPSData } from '../../shell/devices/gps'
import { main } from '../../shell/main'
import { leaveWork } from '../../shell/unsavedWork'
import { getCustomerHistory } from '../../sync/customerHistory'
import { confirm, popUpMenu, runAction, tell, warn, type MenuEntry } from '../../ui'
import { mustClockInFirst } from '../clock/clockInFirst'
import type { Activity } from './activity'
import { holdsEnd, isHalfDone } from './rowKinds'
import { rowType } from './rowTypes'
import { createShownVisit } from './shownVisit'
import { endTimer, planWarnings, showTimer } from './visitTimer'

/**
 * A visit to a customer, from START to END. Which rows of its list hold END back, they say themselves (`rowKinds.ts`);
 * of what would be lost with it the user hears first (`confirmEnd`). How one comes to a visit, and back to it, is in
 * `shownVisit.ts`.
 */
export function createVisit() {
  const { setState, save, readAgain, namesOf, endFirst, enter, actions, ...screen } = createShownVisit()
  const { state, rows } = screen

  const recordPosition = (kind: number, visit: number): unknown =>
    iZOR.GPSEnabled() && saveGPSData(kind, visit).catch(reportProblem)

  async function start(): Promise<void> {
    const { customer, cActivityGroupId: TypeId } = state
    await save(() =>
      handleRequest('saveAccountStartEndTimeId', {
        cAccountStartEndTimeId: 0,
        cAccountId: customer!.cAccountId,
        TypeId,
      }),
    )
    await readAgain()
    activate()
    const { cAccountStartEndTimeId, startDateTime } = state.visit!
    recordPosition(gpsKinds.visitStart, cAccountStartEndTimeId)
    showTimer(startDateTime)
    planWarnings()
  }

  /** Who is asked although everything was sent learns to say "Yes", and one day loses a signed commitment. */
  async function confirmLoss(): Promise<boolean> {
    const unsent = await handleRequest('getUnsentActivities', state.customer!.cAccountId)
    const names = [...new Set([...unsent, ...state.findings])]
    const question = `${Lang.trans('gen_msg_59')}\n\n${names.join('\n')}`
    return !names.length || confirm('final', Lang.trans('Warning'), question)
  }

  async function startVisit(): Promise<void> {
    if (await mustClockInFirst()) return
    if (!rows().length) return tell(Lang.trans('No Activities!'), Lang.trans('gen_msg_60'))
    // After a reload the guard knows of no visit until its user goes back to it.
    const { customer, cActivityGroupId: TypeId } = state
    const other = await handleRequest('getOtherOpenVisit', { cAccountId: customer!.cAccountId, TypeId })
    if (other) return void (await warn(endFirst(other)))
    if (!state.visit) return start()
    if (!(await confirmLoss())) return
    await save(() => handleRequest('deleteActivity', { cAccountId: state.customer!.cAccountId }))
    await start()
  }

  const synchronize = (): void => leaveWork(() => runAction(async () => {
    await ZORRovo.Home?.open('Synchronize', Lang.trans('Synchronize'))
    const { Sync } = ZORRovo
    if (Sync && main().ui.currentCard === Sync) await Sync.startByItself()
  }))

  /** Optional surveys hold nobody back. Where nothing can be put right later, their user hears now what is lost. */
  async function confirmEnd(): Promise<boolean> {
    const question = Lang.trans('gen_msg_63')
    const losses: [what: Phrase, names: string][] = [
      ["This is half done and won't reach the office:", iZOR.allowClosedActivityEdit() ? '' : namesOf(isHalfDone)],
      ['What was found here reaches the office only with an audit task:', state.findings.join('\n')],
    ]
    const lost = losses.flatMap(([what, names]) => (names ? [`${Lang.trans(what)}\n${names}`] : []))
    if (!lost.length) return confirm('harmless', Lang.trans('Info'), question)
    return confirm('final', Lang.trans('Warning'), [question, ...lost].join('\n\n'))
  }

  async function endVisit(): Promise<void> {
    const waiting = namesOf(holdsEnd)
    if (waiting) return tell(Lang.trans('gen_msg_62'), `${Lang.trans('gen_msg_61')}\n\n${waiting}`)
    if (!(await confirmEnd())) return
    const visit = { ...state.visit! }
    await save(() => handleRequest('saveAccountStartEndTimeId', visit), () => {
      endTimer()
      recordPosition(gpsKinds.visitEnd, visit.cAccountStartEndTimeId)
    })
    await readAgain()
    activate()
    if (await confirm('harmless', Lang.trans('Info'), Lang.trans('gen_msg_44'))) synchronize()
  }

  const tellToVoidFirst = (): Promise<unknown> =>
    warn(
      Lang.trans('This store has an approved Invoice! Please open invoice and Void it first before cancelling call!'),
    )

  async function deleteVisit(): Promise<void> {
    const { visit, customer } = state
    const isApproved = ({ cActivityTypeId, cActivityStatusId }: Activity): boolean =>
      cActivityTypeId === rowType.invoice && cActivityStatusId === activityStatus.complete
    if (rows().some(isApproved)) return void (await tellToVoidFirst())
    if (!(await confirm('final', Lang.trans('Warning'), Lang.trans('gen_msg_64')))) return
    const { isRefused } = await save(() =>
      handleRequest('deleteActivity', { cAccountId: customer!.cAccountId, visit: { ...visit! } }),
    )
    // The list names one invoice only.
    if (isRefused) return void (await tellToVoidFirst())
    endTimer()
    setState({ visit: undefined })
    main().ui.onUiBack()
  }

  /** The screen's own buttons, each time it is shown, and when the visit has begun or ended there. */
  function activate(): void {
    enter()
    main().hideButtons()
    main().showThirdButton(Lang.trans('Menu'), showMenu)
    const isToSend = !!state.visit?.endDateTime && state.visit.SyncFlag !== 0
    if (isToSend) main().showFourthButton(Lang.trans('Sync'), synchronize)
    // What auditors check comes for the customer whom they visit only.
    else if (isBOJ) main().showFourthButton(Lang.trans('Refresh History'), refreshHistory)
  }

  async function refreshHistory(): Promise<void> {
    if (await getCustomerHistory(state.customer!.cAccountId)) await readAgain()
  }

  async function showMenu(): Promise<void> {
    const entries: MenuEntry[] = [{ name: Lang.trans('View Photos'), press: actions.viewAccountPhotos }]
    if (state.visit) entries.push({ name: Lang.trans('Delete Call'), look: 'danger', press: deleteVisit })
    if (isBOJ) entries.unshift({ name: Lang.trans('Refresh History'), press: refreshHistory })
    await popUpMenu(entries)
  }

  return { ...screen, activate, startVisit, endVisit }
}

export type VisitModel = ReturnType<typeof createVisit>
