import { activityStatus, activityType, MAIN_VISIT } from '../../database/activityCodes'
import { documentType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import { isAppLocal, syncFiles } from '../../device/features'
import { isBOJ, isLintorPM, isZORPlus } from '../../framework/environment'
import { Lang, type Phrase } from '../../lang/lang'
import type { IconName } from '../../ui'
import type { Activity } from './activity'
import { rowType, timeStatus } from './rowTypes'

/**
 * The list of a visit: what a row is, when it is offered, what a tap does, and whether it holds END back. The rows that
 * come from the database are sources of one query (`activityListData.ts`). What is opened from the list gets the visit
 * handed over (`visitActions.ts`); nothing else joins it. The list is read anew whenever that closes.
 */

/** What a visit does for the rows of its list. */
export interface VisitActions {
  openActivity(row: Activity): unknown
  openScan(row: Activity): unknown
  openRacks(row: Activity): unknown
  showAuthorizedProducts(row: Activity): unknown
  openAdHocSurvey(row: Activity): unknown
  openDocument(row: Activity, type: number): unknown
  openDocumentOfScan(row: Activity, type: number): unknown
  showSigned(row: Activity): unknown
  tellWhereToEdit(): unknown
  showPhotos(): unknown
  showDrawings(): unknown
  viewAccountPhotos(): unknown
  chooseTime(row: Activity): unknown
  openTask(row: Activity): unknown
}

interface RowKind {
  icon: IconName
  tap: (visit: VisitActions, row: Activity) => unknown
  /** The visit can't end while the row is like this. */
  holdsEnd?: (row: Activity) => boolean
  isScan?: true
  /** It never has to be done, whatever the office says. */
  isOptional?: true
  /** Works without a visit. */
  isAlwaysOpen?: true
  /** The documents that the row stands for. */
  document?: number
  /** A row that doesn't come from the database. */
  added?: { name: () => string; isOffered: (group: number) => boolean; sortId?: number; status?: number }
}

const openActivity: RowKind['tap'] = (visit, row) => visit.openActivity(row)

const isUnfinished = ({ cActivityStatusId: status, required }: Activity): boolean =>
  status === activityStatus.incomplete || (required === 1 && status !== activityStatus.complete)

const recorded = (icon: IconName): RowKind => ({ icon, tap: openActivity, holdsEnd: isUnfinished })
const scanned: RowKind = {
  icon: 'barcode', tap: (visit, row) => visit.openScan(row), holdsEnd: isUnfinished, isScan: true,
}

const isSalesVisit = (group: number): boolean => !isBOJ && (group === MAIN_VISIT || isZORPlus)

const documentRow = (type: number, name: Phrase, isOffered: (group: number) => boolean): RowKind => ({
  icon: 'order',
  tap: (visit, row) => visit.openDocument(row, type),
  document: type,
  added: { name: () => Lang.trans(name), isOffered },
})
/** The scan leads to its document, but where it begins a new one each time. */
const documentOfScan = (...[type, name, isOffered]: Parameters<typeof documentRow>): RowKind => ({
  ...documentRow(type, name, isOffered),
  tap: (visit, row) =>
    isZORPlus && row.cActivityId ? visit.openDocumentOfScan(row, type) : visit.tellWhereToEdit(),
})

/** Everything that the list of a visit can hold, by `cActivityTypeId`. */
export const rowKinds: Record<number, RowKind> = {
  [activityType.note]: recorded('note'),
  [activityType.survey]: recorded('survey'),
  [activityType.productScan]: scanned,
  [activityType.optionalSurvey]: { icon: 'survey', tap: openActivity, isOptional: true },
  [activityType.rackAuthorization]: { ...scanned, tap: (visit, row) => visit.openRacks(row) },
  [activityType.commitment]: recorded('commitment'),
  [activityType.adHoc]: { icon: 'survey', tap: (visit, row) => visit.openAdHocSurvey(row), isOptional: true },
  [activityType.customScan]: scanned,
  [activityType.contract]: recorded('contract'),
  [activityType.rackScan]: scanned,

  [rowType.photos]: {
    icon: 'camera',
    tap: (visit) => visit.showPhotos(),
    added: {
      name: () => Lang.trans('Miscellaneous Photos'),
      isOffered: () => isAppLocal() && iZOR.CreateCameraActivity() && !isBOJ,
    },
  },
  [rowType.accountPhotos]: {
    icon: 'camera', tap: (visit) => visit.viewAccountPhotos(), isAlwaysOpen: true,
    added: {
      name: () => Lang.trans('View Account Photos'), isOffered: () => isAppLocal() && isBOJ, sortId: rowType.photos,
    },
  },
  [rowType.suggestedOrder]: documentRow(
    documentType.suggestedOrder,
    'Create Suggested Order',
    () => iZOR.showActivitySuggestedOrder() && !isBOJ,
  ),
  [rowType.drawings]: {
    icon: 'filemgr',
    tap: (visit) => visit.showDrawings(),
    added: {
      name: () => Lang.trans('Drawings'),
      isOffered: (group) => isLintorPM && syncFiles() && group === MAIN_VISIT,
      sortId: 0,
    },
  },
  [rowType.invoice]: {
    ...documentOfScan(
      documentType.invoice,
      'Create Invoice',
      (group) => isSalesVisit(group) && iZOR.showActivityInvoice(),
    ),
    holdsEnd: ({ cActivityStatusId }) => cActivityStatusId === activityStatus.incomplete,
  },
  [rowType.order]: documentRow(
    documentType.order,
    'Create Order',
    (group) => isSalesVisit(group) && iZOR.showActivityOrder(),
  ),
  [rowType.eOrder]: documentOfScan(
    documentType.eOrder,
    'Create e-Order',
    (group) => isSalesVisit(group) && iZOR.showActivityEOrder(),
  ),
  [rowType.credit]: {
    ...documentRow(documentType.credit, 'Create Credit', (group) => isSalesVisit(group) && iZOR.showActivityCredit()),
    icon: 'credit',
    holdsEnd: ({ required }) => required === 1,
  },
  [rowType.authorizedProducts]: {
    icon: 'product',
    tap: (visit, row) => visit.showAuthorizedProducts(row),
    added: { name: () => Lang.trans('Auth_Products'), isOffered: () => iZOR.showActivityAuthGrid(), status: -1 },
  },
  [rowType.task]: { icon: 'accept', tap: (visit, row) => visit.openTask(row) },
  [rowType.time]: {
    icon: 'time',
    tap: (visit, row) => {
      if (row.cActivityStatusId === timeStatus.chosen) return visit.chooseTime(row)
    },
    holdsEnd: ({ cActivityStatusId }) => cActivityStatusId === timeStatus.running,
  },
  [rowType.newTime]: {
    icon: 'time',
    tap: (visit, row) => visit.chooseTime(row),
    added: {
      name: () => Lang.trans('new_act_timesht'),
      isOffered: () => iZOR.showActivityTimeSheet() || isBOJ,
      sortId: 510_900_000,
      status: activityStatus.pending,
    },
  },
}

/** A contract that was signed can be read without being opened. */
export const hasSigned = ({ cActivityTypeId, varVal }: Activity): boolean =>
  cActivityTypeId === activityType.contract && !['', '0'].includes(varVal)

export const holdsEnd = (row: Activity): boolean => rowKinds[row.cActivityTypeId]?.holdsEnd?.(row) ?? false

/** It doesn't reach the office as it is. A scan with nothing but tags counts as not begun, though it has a result. */
export const isHalfDone = ({ cActivityTypeId, cActivityStatusId: status, cActivityResultId }: Activity): boolean =>
  status === activityStatus.incomplete ||
  (status === activityStatus.pending && cActivityResultId > 0 && !!rowKinds[cActivityTypeId]?.isScan)

/** Counts as required on the Info tab; of the documents only one that holds the visit open. */
export function isRequired(row: Activity): boolean {
  const { isOptional } = rowKinds[row.cActivityTypeId] ?? {}
  const isActivity = row.cActivityTypeId < rowType.photos
  return isActivity ? !isOptional && row.required !== 0 : row.cActivityTypeId !== rowType.time && holdsEnd(row)
}
