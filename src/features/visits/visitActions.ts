/*
 * Turns a tap on a row into an opened screen, handing over the row, the visit's id, whether it may
 * be changed, and a way back. The way back is normally `comeBack`, which reads the list again
 * because the screen may have changed it. `opened` prepares a single activity and `openedScan` a
 * group of scans; documents and tasks get the ids of customer and visit instead. A document
 * reached from its scan takes a longer way back, through the product scan if its items changed.
 */
import { activityType, isAudit } from '../../database/activityCodes'
import type { AccountStartEndTime, Contact } from '../../database/models'
import { storedPath } from '../../device/storedFiles'
import { handleRequest } from '../../framework/commands'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { openFile } from '../../shell/devices/documentFiles'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import { inform } from '../../ui'
import type { OpenActivity } from '../activities/openActivity'
import { countsFor, followDocument, forgetDocument } from '../activities/scans/followedDocument'
import type { ScanOpening } from '../activities/scans/openScan'
import type { TaskOpening } from '../tasks/screens'
import { taskType } from '../tasks/task'
import type { Activity } from './activity'
import type { VisitActions } from './rowKinds'

interface OpenVisit {
  /**
   * Read at the time of each tap, not when the actions are created, as customer and visit change
   * with what is on show. Most actions need a visit; `tap` in `shownVisit.ts` refuses them before
   * START.
   */
  state: { customer?: Contact; cActivityGroupId: number; visit?: AccountStartEndTime }
  isClosed: () => boolean
  /** To the list, which is read anew. */
  comeBack: () => Promise<void>
  chooseTime: VisitActions['chooseTime']
}

/** What is opened from the list of a visit, and gets the visit handed over. */
export function createVisitActions(
  { state, isClosed, comeBack, chooseTime }: OpenVisit,
): VisitActions & { taskOpening: () => TaskOpening; openProductScan: () => Promise<void> } {
  const leadBack = (): void => main().showBackButton(Lang.trans('Activities'), comeBack)
  // Without a parent, or with a parentId that is no number, this is 0.
  const chain = (): number => Number(state.customer!.parentId) || 0

  /** What is recorded in a visit has begun with it. */
  const begun = (activity: Activity): Activity =>
    ({ ...activity, startDateTime: activity.startDateTime || state.visit!.startDateTime })

  // A SyncFlag of 0 locks a row unless it is an audit; a closed visit locks audits too. The
  // comparison is strict, so an activity without a result, whose SyncFlag is NULL from the join,
  // stays open to changes.
  const opened = (activity: Activity): OpenActivity => ({
    activity: begun(activity),
    cAccountStartEndTimeId: state.visit!.cAccountStartEndTimeId,
    isReadOnly: (activity.SyncFlag === 0 && !isAudit(activity)) || isClosed(),
  })

  /** All product scans of a visit are worked on as one, and all that are audited. */
  function openedScan(row: Activity): ScanOpening {
    const { cAccountStartEndTimeId, isReadOnly } = opened(row)
    // The scans come from their own store, not from the list on show. Audited and other scans
    // never mix: with three plain scans and one audited, a tap on a plain one opens three.
    const scans = ZORRovo.ActivityScanStore!.records.filter(
      (scan) => scan.cActivityTypeId === row.cActivityTypeId && isAudit(scan) === isAudit(row),
    )
    // If the store has no matching scan, the tapped row stands alone, so `results` is never empty.
    return {
      name: row.name, results: (scans.length ? scans : [row]).map(begun), cAccountStartEndTimeId, isReadOnly,
      chain: chain(),
    }
  }

  const openScan = (row: Activity): Promise<void> =>
    openScreen('ActivityScanDetail', (screen) => screen.initScan(openedScan(row), comeBack))

  /** It takes over what its document holds by now. */
  async function openProductScan(): Promise<void> {
    // An audit of the scan is passed over, since it isn't the visit's own result.
    const isScan = (row: Activity): boolean => row.cActivityTypeId === activityType.productScan && !isAudit(row)
    const scan = ZORRovo.ActivityStore!.records.find(isScan)
    // Without a product scan in the list the user simply stays there.
    if (scan) await openScan(scan)
  }

  // `goBack` replaces the plain return to the list; `openDocumentOfScan` uses it to compare the
  // items afterwards.
  const openDocument = (row: Activity, OrderTypeId: number, goBack = comeBack): Promise<void> =>
    openScreen('Order', (screen) =>
      screen.openInVisit(() => main().showBackButton(Lang.trans('Activities'), goBack), {
        OrderReqId: row.cActivityId,
        OrderTypeId,
        cAccountId: state.customer!.cAccountId,
        cAccountStartEndTimeId: state.visit!.cAccountStartEndTimeId,
        chain: chain(),
      }))

  /** Whoever has changed it comes back by its scan, which must not say anything else. */
  async function openDocumentOfScan(row: Activity, type: number): Promise<void> {
    // Where the type doesn't count for the scan, or the row is read-only, there is nothing to
    // carry over and the document opens plainly.
    if (!countsFor(type) || opened(row).isReadOnly) return openDocument(row, type)
    const visit = state.visit!.cAccountStartEndTimeId
    // The items as text, so that two states can be compared with ===. A different order of the
    // same items counts as a change.
    const content = async (): Promise<string> =>
      JSON.stringify(await handleRequest('getInvoiceActivityItems', { visit, OrderTypeId: type }))
    // Has to be taken before the document opens, or there would be nothing to compare with.
    const before = await content()
    // Noted before the document opens, so that `returnFromDocument` can still lead back to the
    // scan if the page goes away meanwhile.
    await followDocument(visit, type)
    // The list is read first, because `openProductScan` looks for the scan in it. Unchanged items
    // end the following; changed ones open the scan.
    await openDocument(row, type, async () => {
      await comeBack()
      await ((await content()) === before ? forgetDocument() : openProductScan())
    })
  }

  const taskOpening = (): TaskOpening => ({
    leadBack: () => main().showBackButton(Lang.trans('Activity'), comeBack),
    visit: { cAccountId: state.customer!.cAccountId, cActivityGroupId: state.cActivityGroupId },
  })

  return {
    taskOpening,
    openProductScan,
    openActivity: (row) =>
      openScreen('ActivityDetail', (screen) => screen.initActivityDetail(opened(row), comeBack)),
    openScan,
    openRacks: (row) => openScreen('RackMgr', (screen) => screen.initRacks(openedScan(row), comeBack)),
    openAdHocSurvey: (row) =>
      openScreen('ActivityAdHoc', (screen) => screen.initActivityAdHoc(opened(row), comeBack)),
    showAuthorizedProducts: (row) =>
      openScreen('RetailAuthGrid', (screen) => {
        main().switchCards(screen, row.name)
        leadBack()
      }),
    // Wrapped so that callers can't pass a `goBack` of their own.
    openDocument: (row, type) => openDocument(row, type),
    openDocumentOfScan,
    /** An audit's task begins with what this visit has found and no other task has. */
    openTask: ({ cActivityResultId }) =>
      openScreen('EditTask', async (editor) => {
        // The row that offers a new task has the id 0 and falls through to the findings; audit
        // tasks in the list have negative ids, which count as true here.
        if (cActivityResultId) return editor.openTask(cActivityResultId, taskOpening())
        const { customer, visit } = state
        const lines = await handleRequest('getFindings', { ...visit! })
        return editor.newTask(
          { cTaskTypeId: taskType.audit, name: Lang.trans('Audit Task'), customer, lines }, taskOpening(),
        )
      }),
    // `leadBack` is handed over uncalled; the screen itself decides when to add the way back.
    showPhotos: () =>
      openScreen('Camera', (screen) => screen.showPhotos(
        { kind: 'activity', cAccountId: state.customer!.cAccountId, Id: state.visit!.cAccountStartEndTimeId },
        leadBack,
        { isReadOnly: isClosed() },
      )),
    /** The photos that the office has of this customer, whoever took them. */
    viewAccountPhotos: () =>
      openScreen('AccountPhotos', (screen) => screen.showAccountPhotos(state.customer!.cAccountId, leadBack)),
    // Expects a row for which `hasSigned` holds, as varVal has to name the stored document.
    showSigned: ({ varVal, name }) => openFile(storedPath('document', varVal), name),
    showDrawings: async () => (await load('FileManager')).isVideo({ videos: false }),
    tellWhereToEdit: () => inform(Lang.trans('gen_msg_57')),
    chooseTime,
  }
}
