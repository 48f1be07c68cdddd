import { createStore } from 'solid-js/store'
import { gpsKinds } from '../../database/accountCodes'
import { activityStatus } from '../../database/activityCodes'
import { documentSearchBy } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import type { AccountStartEndTime, Contact } from '../../database/models'
import { slots } from '../../database/state'
import { handleRequest } from '../../framework/commands'
import { isBOJ } from '../../framework/environment'
import { reportProblem } from '../../framework/problems'
import { setISO8601 } from '../../framework/utilities'
import { DAY, fill } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import { saveGPSData } from '../../shell/devices/gps'
import { main } from '../../shell/main'
import { guardWork, leaveWork } from '../../shell/unsavedWork'
import { getCustomerHistory } from '../../sync/customerHistory'
import { confirm, createRequests, popUpOptionsShow, runAction, tell, warn, type ListOption } from '../../ui'
import { followedDocument } from '../activities/scans/followedDocument'
import { mustClockInFirst } from '../clock/clockInFirst'
import { accountTitle } from '../customers/customerFields'
import type { Activity } from './activity'
import { listOf, noDocuments } from './activityList'
import { holdsEnd, isHalfDone, rowKinds } from './rowKinds'
import { rowType } from './rowTypes'
import type { VisitOfKind } from './screens'
import { createTimeEntries } from './timeEntries'
import { createVisitActions } from './visitActions'
import type { VisitDocuments } from './visitData'
import { endTimer, planWarnings, showTimer } from './visitTimer'

/**
 * A visit to a customer, from START to END. Which rows of its list hold END back, they say themselves (`rowKinds.ts`);
 * of what would be lost with it the user hears first (`confirmEnd`).
 */

/** What a visit has recorded besides its activities. */
async function documentsOf(visit: AccountStartEndTime): Promise<VisitDocuments> {
  const { cAccountStartEndTimeId: Id, cAccountId } = visit
  const [documents, photos, findings] = await Promise.all([
    handleRequest('getActivityOrders', { filterBy: documentSearchBy.visit, filterValue: Id }),
    handleRequest('getPhotos', { kind: 'activity', cAccountId, Id }),
    isBOJ ? handleRequest('getFoundActivities', visit) : [],
  ])
  return { ...documents, hasPhotos: photos.length > 0, findings }
}

/**
 * Rows that say the same as before stay as they are on the screen. With all of them drawn anew, the list would jump to
 * its top under the finger.
 */
function keepUnchanged(rows: Activity[], shown: Activity[]): Activity[] {
  const known = new Map(shown.map((row) => [JSON.stringify(row), row]))
  return rows.map((row) => known.get(JSON.stringify(row)) ?? row)
}

export function createVisit() {
  const [state, setState] = createStore({
    customer: undefined as Contact | undefined,
    cActivityGroupId: 0,
    /** None before START. */
    visit: undefined as AccountStartEndTime | undefined,
    /** The activities that have found what no audit task says. */
    findings: [] as string[],
  })
  const { ask, save } = createRequests()
  /** The user is in the visit, or in what was opened from it, and hasn't been asked yet about leaving it. */
  let isInside = false
  const rows = (): Activity[] => ZORRovo.ActivityStore!.records
  const namesOf = (isMeant: (row: Activity) => boolean): string =>
    rows().filter(isMeant).map(({ name }) => name).join('\n')

  const isOpen = (): boolean => !!state.visit && !state.visit.endDateTime
  /** Some companies let their people put things right on the day after. */
  const isClosed = (): boolean => {
    const end = state.visit?.endDateTime
    return !!end && !(iZOR.allowClosedActivityEdit() && Date.now() - setISO8601(end).getTime() <= DAY)
  }

  async function find(customer: Contact, cActivityGroupId: number, shown?: number) {
    const { cAccountId, frequency, isPrimary } = customer
    const found = await handleRequest('getAccountActivity', {
      cAccountId, cActivityGroupId, frequency: Number(frequency) || 0, isPrimary: isPrimary === 1, shown,
    })
    const documents = found.visit ? await documentsOf(found.visit) : noDocuments
    const list = listOf(found, documents, cActivityGroupId)
    return { customer, cActivityGroupId, visit: found.visit, findings: documents.findings, list }
  }

  /** Only what is still wanted reaches the screen. */
  async function read(finding: () => ReturnType<typeof find>): Promise<void> {
    const { list, ...shown } = await ask(finding)
    ZORRovo.ActivityScanStore!.load(list.scans)
    ZORRovo.ActivityStore!.load([...keepUnchanged(list.rows, rows()), ...times.chosen()])
    setState(shown)
  }
  const readAgain = (): Promise<void> =>
    read(() => find(state.customer!, state.cActivityGroupId, state.visit?.cAccountStartEndTimeId))
  const times = createTimeEntries({ save, readAgain, customer: () => state.customer! })

  /** The visit as it is now, for whoever comes back after another one. The way back reads its list. */
  function lend(): () => void {
    const { customer, cActivityGroupId, visit } = state
    return () => {
      ZORRovo.ActivityStore!.clear()
      setState({ customer, cActivityGroupId, visit })
    }
  }

  const show = (): void => main().switchCards(ZORRovo.Activity, accountTitle(state.customer!))
  /** Whatever was opened from the list may have changed it. */
  async function comeBack(): Promise<void> {
    show()
    await readAgain()
  }

  const halfDone = (): string => namesOf(isHalfDone)

  /** After the end of a visit nothing else tells of what was put right by half. */
  async function leaveHalfDone(next: () => void): Promise<void> {
    const names = isInside && state.visit?.endDateTime && !isClosed() ? halfDone() : ''
    const question = Lang.trans("What is half done doesn't reach the office. Leave the visit all the same?")
    if (names && !(await confirm('harmless', Lang.trans('gen_msg_62'), `${question}\n\n${names}`))) return
    isInside = false
    next()
  }

  const endFirst = (name: string): string =>
    fill(Lang.trans("The visit to {} isn't finished yet. Go back to it and end it first."), name)

  /** Its own card has what ends or deletes it. */
  const stillOpen = (): string =>
    (main().ui.currentCard === ZORRovo.Activity ? Lang.trans('act_msg_1') : endFirst(state.customer!.name))

  const opens = guardWork({
    screens: ['Activity'],
    openedBy: 'Activity',
    refusal: () => (isOpen() ? stillOpen() : undefined),
    leave: leaveHalfDone,
  })

  async function initActivity({ cAccountId, cActivityGroupId }: VisitOfKind, leadBack: () => void): Promise<void> {
    times.forget()
    // The office may have given the customer up since the visit began.
    const customer = () => handleRequest('getCustomerById', { key: cAccountId, active: 'any' })
    await read(async () => find(await customer(), cActivityGroupId))
    leadBack()
    show()
    if (isOpen()) {
      slots.showPendingBtn(true)
      showTimer(state.visit!.startDateTime)
    }
  }

  /** Its list is read anew. */
  const comesBack = (visit: VisitOfKind, leadBack: () => void): false | (() => Promise<void>) =>
    visit.cAccountId === state.customer?.cAccountId && visit.cActivityGroupId === state.cActivityGroupId &&
    (() => initActivity(visit, leadBack))

  /** In place of whatever was on show: the way back leads home. */
  async function returnTo(visit: VisitOfKind): Promise<() => Promise<void>> {
    await initActivity(visit, () => {
      main().clearBackButton()
      main().showBackButton('', main().goHome)
    })
    return comeBack
  }

  async function returnFromDocument(visit: VisitOfKind): Promise<{ title: string; goBack: () => unknown }> {
    const goBack = await returnTo(visit)
    if (!state.visit || !followedDocument(state.visit.cAccountStartEndTimeId))
      return { title: Lang.trans('Activities'), goBack }
    async function goToScan(): Promise<void> {
      await goBack()
      await openProductScan()
    }
    return { title: Lang.trans('Product_Scan'), goBack: goToScan }
  }

  async function resumeVisit(): Promise<void> {
    const [cAccountId, cActivityGroupId] = iZOR.activityInProgress().split('|').map(Number)
    await returnTo({ cAccountId, cActivityGroupId })
  }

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
      ["This is half done and won't reach the office:", iZOR.allowClosedActivityEdit() ? '' : halfDone()],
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

  const { taskOpening, openProductScan, ...actions } = createVisitActions({
    state, isClosed, comeBack, chooseTime: times.choose,
  })

  function tap(row: Activity, action = rowKinds[row.cActivityTypeId].tap): unknown {
    const { isAlwaysOpen } = rowKinds[row.cActivityTypeId]
    if (!state.visit && !isAlwaysOpen) return tell(Lang.trans('gen_msg_55'), Lang.trans('gen_msg_56'))
    return action(actions, row)
  }

  /** The screen's own buttons, each time it is shown, and when the visit has begun or ended there. */
  function activate(): void {
    isInside = true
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
    const entries: (ListOption & { press: () => unknown })[] = [
      { Id: 1, name: Lang.trans('View Photos'), press: actions.viewAccountPhotos },
    ]
    if (state.visit) entries.push({ Id: 2, name: Lang.trans('Delete Call'), look: 'danger', press: deleteVisit })
    if (isBOJ) entries.unshift({ Id: 0, name: Lang.trans('Refresh History'), press: refreshHistory })
    await (await popUpOptionsShow(entries))?.press()
  }

  return {
    state, rows, isOpen, taskOpening, opens, comesBack, initActivity, returnTo, returnFromDocument, resumeVisit,
    activate, startVisit, endVisit, tap, times, lend, whose: (): number => state.customer?.cAccountId ?? 0,
  }
}

export type VisitModel = ReturnType<typeof createVisit>
