import { activityStatus, activityType, isAudit } from '../../database/activityCodes'
import { documentStatus, documentType } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import { isZORPlus } from '../../framework/environment'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { referenceOf } from '../documents/documentTitle'
import { makeActivity, type Activity } from './activity'
import { rowKinds } from './rowKinds'
import { rowType } from './rowTypes'
import type { FoundVisit, VisitDocument, VisitDocuments } from './visitData'

/** One status for several scans: done when all are, pending when all are, and incomplete in between. */
export const foldStatus = (statuses: number[]): number => statuses.reduce((folded, status) => {
  const { notStarted, pending, incomplete, complete } = activityStatus
  if (folded === notStarted || (folded === pending && status !== complete)) return status
  return folded !== status && (folded === pending || folded === complete) ? incomplete : folded
}, activityStatus.notStarted as number)

/** The list shows one row for all scans of a kind. */
function merged(scans: Activity[], type: number): Activity[] {
  const ofType = scans.filter((row) => row.cActivityTypeId === type)
  if (!ofType.length) return []
  const isProductScan = type === activityType.productScan
  // Where no rack stands, and where a scan has no product, there is nothing to wait for.
  const toDo = ofType.filter(({ miscId, cActivityStatusId }) =>
    isProductScan ? cActivityStatusId !== activityStatus.notStarted : miscId !== 0,
  )
  const shown = toDo.length ? toDo : ofType
  const [first] = shown
  const recorded = ofType.find(({ cActivityResultId }) => cActivityResultId > 0)
  return [{
    ...first,
    name: isProductScan && scans.length > 1 ? Lang.trans('Product_Scan') : first.name,
    cActivityStatusId: foldStatus(shown.map(({ cActivityStatusId }) => cActivityStatusId)),
    cActivityResultId: recorded?.cActivityResultId ?? 0,
    cAccountStartEndTimeId: recorded?.cAccountStartEndTimeId ?? 0,
    required: isProductScan ? first.required : Number(toDo.length > 0),
    miscId: isProductScan ? 0 : first.miscId,
  }]
}

const isApproved = ({ cStatusId }: VisitDocument): boolean => cStatusId === documentStatus.approved
const isOpenInvoice = (document: VisitDocument): boolean =>
  document.OrderTypeId === documentType.invoice && !isApproved(document)

/** How a document stands in the row that led to it. */
const documentNames: Record<number, (document: VisitDocument) => string> = {
  [documentType.order]: ({ OrderReqId }) => fill(Lang.trans('Order #{}'), OrderReqId),
  [documentType.invoice]: (invoice) =>
    fill(Lang.trans('Invoice #{}'), referenceOf(invoice)) +
    (isApproved(invoice) ? '' : ` ${Lang.trans('(NOT APPROVED!)')}`),
  [documentType.credit]: (credit) => fill(Lang.trans('Credit #{}'), referenceOf(credit)),
  [documentType.eOrder]: ({ OrderReqId }) => fill(Lang.trans('e-Order #{}'), OrderReqId),
  [documentType.suggestedOrder]: (order) =>
    fill(Lang.trans('Suggested Order #{}'), iZOR.isTulk() ? referenceOf(order) : order.OrderReqId),
}

function withDocument(row: Activity, document: VisitDocument): Activity {
  return {
    ...row, cActivityId: document.OrderReqId, name: documentNames[document.OrderTypeId](document),
    cActivityStatusId: isOpenInvoice(document) ? activityStatus.incomplete : activityStatus.complete,
  }
}

function documentRows(row: Activity, type: number, { documents, lacksCredit }: VisitDocuments): Activity[] {
  const ofType = documents.filter(({ OrderTypeId }) => OrderTypeId === type)
  if (type === documentType.suggestedOrder) return [row, ...ofType.map((document) => withDocument(row, document))]
  // A scan there begins a new document each time.
  if (isZORPlus && ofType.length) return ofType.map((document) => withDocument(row, document))
  // An invoice that isn't approved must not hide behind one that is.
  const shown = ofType.find(isOpenInvoice) ?? ofType[0]
  if (shown) return [withDocument(row, shown)]
  return [
    type === documentType.credit && lacksCredit
      ? { ...row, required: 1, cActivityStatusId: activityStatus.pending }
      : row,
  ]
}

/** Nothing can be ordered any more in a visit that the office has. */
const endWithVisit: number[] = [rowType.order, rowType.suggestedOrder]

function addedRows(group: number, { visit }: FoundVisit, documents: VisitDocuments): Activity[] {
  const SyncFlag = visit?.SyncFlag ?? 1
  // Whoever has begun an invoice approves it, also when the company offers none any more.
  const isBegun = (type?: number): boolean => type === documentType.invoice && documents.documents.some(isOpenInvoice)
  return Object.entries(rowKinds).flatMap(([type, { added, document }]) => {
    const cActivityTypeId = Number(type)
    if (!added || !(added.isOffered(group) || isBegun(document))) return []
    if (SyncFlag === 0 && endWithVisit.includes(cActivityTypeId)) return []
    const { name, sortId = cActivityTypeId, status = activityStatus.notStarted } = added
    const row = makeActivity({
      cActivityTypeId,
      cActivityGroupId: group,
      name: name(),
      cActivityStatusId: status,
      sortId,
      SyncFlag,
    })
    if (cActivityTypeId === rowType.photos && documents.hasPhotos) row.cActivityStatusId = activityStatus.complete
    return document ? documentRows(row, document, documents) : [row]
  })
}

const isTask = ({ cActivityTypeId }: Activity): boolean => cActivityTypeId === rowType.task

const scanTypes: number[] = [activityType.productScan, activityType.rackAuthorization]

export const noDocuments: VisitDocuments = { documents: [], hasPhotos: false, findings: [], lacksCredit: false }

/** What the visit's list shows, and the scans behind its merged rows. */
export function listOf(
  found: FoundVisit,
  documents: VisitDocuments,
  group: number,
): { rows: Activity[]; scans: Activity[] } {
  const scans = found.activities.filter((row) => scanTypes.includes(row.cActivityTypeId))
  // An audit that has its task leads to another one only with something new.
  const isSpare = (row: Activity): boolean => isTask(row) && row.cActivityResultId === 0 &&
    !documents.findings.length && found.activities.filter(isTask).length > 1
  const others = found.activities.filter((row) => !scanTypes.includes(row.cActivityTypeId) && !isSpare(row))
  // An optional survey asks for nothing until somebody begins it.
  const isUntouched = (row: Activity): boolean =>
    row.cActivityTypeId === activityType.optionalSurvey && row.cActivityStatusId === activityStatus.pending
  return {
    scans,
    rows: [
      ...others.map((row) => (isUntouched(row) ? { ...row, cActivityStatusId: activityStatus.notStarted } : row)),
      ...merged(scans, activityType.rackAuthorization),
      ...merged(scans.filter((scan) => !isAudit(scan)), activityType.productScan),
      ...merged(scans.filter(isAudit), activityType.productScan),
      ...addedRows(group, found, documents),
    ],
  }
}
