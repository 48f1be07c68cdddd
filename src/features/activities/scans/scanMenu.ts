/*
 * Offers the menu of an open scan and carries out what is picked: saving, marking the products
 * left over, or deleting the scan. The possible marks are worked out from the scan type and the
 * company's settings, then reduced to those offered, each status once. A picked mark is confirmed
 * first and then written with record into the shared scan, where the quantities already present
 * decide which lines get one. A read-only scan gets no menu.
 */
import { activityType } from '../../../database/activityCodes'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { fill } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { confirm, popUpMenu } from '../../../ui'
import { allLines, isProductScan, record, scan, scanMode, scanType } from './openScan'
import type { OfferedStatus } from './scanData'
import { statusId, type ScanLine, type Status } from './scanLine'
import { defaultStatus, isExcluded } from './scanMode'
import { isFound, known } from './scanRules'
import { deleteScan } from './scanSaving'

/**
 * Stands in for the quantity in the first pass of markRest, which leaves the lines' quantity
 * empty.
 */
const NO_QUANTITY = -1

/**
 * The button shows the code of the status, the question its name.
 */
interface Mark {
  status: Status
  /** As the question names it. */
  name: string
  isOffered: boolean
}

/** With what products can be marked that nobody has found. */
function marksFor(type: number, statuses: readonly OfferedStatus[]): Mark[] {
  const isRack = type === activityType.rackAuthorization
  const marksMissing = bGetSetting('ShowMarkPendingOS')
  const usual = defaultStatus(statuses)
  const scans: number[] = [activityType.productScan, activityType.rackAuthorization, activityType.rackScan]
  // The usual status has to stay first: of two marks with the same Id the menu keeps the earlier
  // one.
  return [
    { status: usual, name: usual.code, isOffered: scans.includes(type) },
    {
      status: { Id: statusId.inStock, code: 'IS' }, name: Lang.trans('IS (InStock)'),
      isOffered: iZOR.showMarkPendingIS(),
    },
    {
      status: { Id: statusId.notScanned, code: 'NS' }, name: Lang.trans('NS (Not Scanned)'),
      isOffered: iZOR.showMarkPendingNS(),
    },
    {
      status: { Id: statusId.outOfStock, code: 'OS' }, name: Lang.trans('OS (Out of Stock)'),
      isOffered: isRack || marksMissing,
    },
    {
      status: { Id: statusId.void, code: 'VO' },
      name: Lang.trans('VO (Void)'),
      isOffered: (isRack && !marksMissing) || iZOR.isKIVGrocery(),
    },
  ]
}

/** Where two scans look for a product, one of them counts it: an invoice bills what stands in both. */
function countedOnce(lines: readonly ScanLine[]): ScanLine[] {
  // Looks at the whole scan, so a quantity on a line hidden by a filter counts as well. Only an
  // empty text means uncounted; a 0 is a quantity.
  const counted = new Set(allLines().flatMap(({ cItemId, miscValue }) => (miscValue === '' ? [] : [cItemId])))
  return lines.filter((line) => {
    // A line that isn't found is skipped before its product is noted, so a later line of the same
    // product can still take the quantity.
    if (!isFound(known(line)) || counted.has(line.cItemId)) return false
    counted.add(line.cItemId)
    return true
  })
}

async function markRest(lines: readonly ScanLine[], { status: { Id, code }, name }: Mark): Promise<void> {
  if (!(await confirm('harmless', Lang.trans('Confirm'), fill(Lang.trans('gen_msg_111'), name)))) return
  const misc = scanType() === activityType.rackAuthorization ? 1 : Number(iZOR.defaultMiscValue())
  // The usual status may be a whole OfferedStatus; only its number and code are passed on.
  const status = { Id, code }
  const rest = lines.filter((line) => !isExcluded(line))
  // One pass is enough here, as every line gets the same misc value.
  if (!isProductScan() || scanMode().hasTags) return void record(rest, 'rest', { status, misc })
  record(rest, 'rest', { status, misc: NO_QUANTITY })
  // Has to follow the first pass, because countedOnce judges the lines by the status just written.
  record(countedOnce(rest), 'rest', { status, misc })
}

interface MenuActions {
  /** What is on show, on all pages: whoever goes through a shelf by categories is done with this one only. */
  lines: () => readonly ScanLine[]
  statuses: readonly OfferedStatus[]
  save: () => Promise<unknown>
  /** Runs a deletion, and keeps the user informed. */
  saving: (work: () => Promise<unknown>) => Promise<unknown>
}

export async function showScanMenu({ lines, statuses, save, saving }: MenuActions): Promise<void> {
  if (scan.isReadOnly) return
  async function remove(): Promise<void> {
    if (!(await confirm('final', Lang.trans('Warning'), Lang.trans('gen_msg_112')))) return
    // The way back waits for the deletion; if that throws, the scan stays on screen.
    await saving(deleteScan)
    main().ui.onUiBack()
  }
  // A rack without further settings yields VO, OS and VO again, of which VO and OS remain.
  const offered = marksFor(scanType(), statuses).filter(({ isOffered }) => isOffered)
  // The usual one may be among the others.
  const marks = offered.filter(
    (mark, index) => !offered.slice(0, index).some(({ status }) => status.Id === mark.status.Id),
  )
  // The lines are fetched only when a mark is pressed, so they are those on show at that moment.
  await popUpMenu([
    { name: Lang.trans('Save'), look: 'confirm', press: save },
    ...marks.map((mark) => ({
      name: fill(Lang.trans('Mark_Pending'), mark.status.code), press: () => markRest(lines(), mark),
    })),
    { name: Lang.trans('Delete'), look: 'danger', press: remove },
  ])
}
