import { createStore } from 'solid-js/store'
import { documentSearchBy } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import type { AccountStartEndTime, Contact, VisitOfKind } from '../../database/models'
import { slots } from '../../database/state'
import { handleRequest } from '../../framework/commands'
import { isBOJ } from '../../framework/environment'
import { setISO8601 } from '../../framework/utilities'
import { DAY, fill } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { guardWork } from '../../shell/unsavedWork'
import { confirm, createRequests, tell } from '../../ui'
import { followedDocument } from '../activities/scans/followedDocument'
import { accountTitle } from '../customers/customerFields'
import type { Activity } from './activity'
import { listOf, noDocuments } from './activityList'
import { isHalfDone, rowKinds } from './rowKinds'
import { createTimeEntries } from './timeEntries'
import { createVisitActions } from './visitActions'
import type { VisitDocuments } from './visitData'
import { showTimer } from './visitTimer'

/** The visit on the screen: its list, the ways to it and back from what was opened there, and how it is left. */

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

export function createShownVisit() {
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

  /** After the end of a visit nothing else tells of what was put right by half. */
  async function leaveHalfDone(next: () => void): Promise<void> {
    const names = isInside && state.visit?.endDateTime && !isClosed() ? namesOf(isHalfDone) : ''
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

  const { taskOpening, openProductScan, ...actions } = createVisitActions({
    state, isClosed, comeBack, chooseTime: times.choose,
  })

  function tap(row: Activity, action = rowKinds[row.cActivityTypeId].tap): unknown {
    const { isAlwaysOpen } = rowKinds[row.cActivityTypeId]
    if (!state.visit && !isAlwaysOpen) return tell(Lang.trans('gen_msg_55'), Lang.trans('gen_msg_56'))
    return action(actions, row)
  }

  return {
    state, setState, save, rows, namesOf, isOpen, readAgain, lend, times,
    opens, comesBack, initActivity, returnTo, returnFromDocument, resumeVisit, endFirst,
    enter: (): void => { isInside = true },
    actions, taskOpening, tap, whose: (): number => state.customer?.cAccountId ?? 0,
  }
}
