/*
 * Drives the scan menu through a stubbed user: each test opens a scan in the shared state of
 * openScan, shows the menu, and reads back either the lines or the entries that were offered.
 * Company and settings are set up anew before each test, so a setting made in one doesn't change
 * the marks offered in the next.
 */
import { beforeEach, expect, it } from 'vitest'
import { activityType } from '../../../database/activityCodes'
import { forgetSettings, openCompany, set } from '../../../testing/company'
import { user } from '../../../testing/user'
import type { ActivityResult } from '../openActivity'
import { allLines, scan, showScan } from './openScan'
import type { OfferedStatus } from './scanData'
import type { ScanLine } from './scanLine'
import { showScanMenu } from './scanMenu'

const line = (key: string, cActivityLegendId: number, more: Partial<ScanLine> = {}): ScanLine =>
  ({
    key, cActivityLegendId, resultValue: -1, resultValueDisplay: '', resultValue2: -1, resultValue2Display: '',
    miscValue: '', miscValueDisplay: '', miscValue2: '', ...more,
  }) as ScanLine

/**
 * The scan must not be read-only, or showScanMenu would return before it offers anything.
 */
function open(cActivityTypeId: number, lines: ScanLine[] = []): void {
  const results = [{ cActivityTypeId } as ActivityResult]
  showScan({ name: 'Scan', results, cAccountStartEndTimeId: 31, chain: 0, isReadOnly: false, isEntry: false }, lines)
}
const work = async (): Promise<void> => {}
const showMenu = (lines: () => readonly ScanLine[], statuses: OfferedStatus[] = []) =>
  showScanMenu({ lines, statuses, save: work, saving: work })
/**
 * Save stands at 0, so the first mark comes right after it.
 */
const FIRST_MARK = 1

beforeEach(async () => {
  await openCompany()
  await forgetSettings()
})

it('marks what is on show and has no status yet, but for excluded ratings', async () => {
  await set({ ExcludedRatings: ',5,' })
  open(activityType.productScan, [
    line('shown', 1),
    line('found', 1, { resultValue: 2, resultValueDisplay: 'IS' }),
    line('excluded', 5),
    line('hidden by a filter', 1),
  ])
  user.picks = FIRST_MARK
  // The fourth line is left out as a filter would do it, and has to stay without a status.
  await showMenu(() => allLines().slice(0, 3))
  // No statuses are passed, so the usual mark falls back to VO.
  expect(scan.lines.map(({ resultValueDisplay }) => resultValueDisplay)).toEqual(['VO', 'IS', '', ''])
})

it('counts a product once that two scans look for, and not at all where the user has', async () => {
  await set({ ShowActivityScanQty: 'true', DefaultMiscValue: '1' })
  // The key is made from the differing fields too, which keeps several lines of one product apart.
  const ofItem = (cItemId: number, more: Partial<ScanLine> = {}) => line(`${cItemId} ${JSON.stringify(more)}`, 1, { cItemId, ...more })
  const missing = { resultValue: 1, resultValueDisplay: 'OS' }
  open(activityType.productScan, [ofItem(1, missing), ofItem(1), ofItem(1, { isNew: 1 }), ofItem(2), ofItem(2, { miscValue: 3 })])
  user.picks = FIRST_MARK
  await showMenu(allLines, [{ Id: 2, code: 'IS', defaultValue: 1 } as OfferedStatus])
  // Product 1 gets its quantity on the second line, since the first is out of stock; product 2
  // gets none on the fourth, since the fifth already holds 3.
  expect(scan.lines.map(({ resultValueDisplay, miscValue }) => [resultValueDisplay, miscValue])).toEqual([
    ['OS', ''], ['IS', 1], ['IS', ''], ['IS', ''], ['IS', 3],
  ])
})

// On the rack, VO comes up both as the usual status and as a mark of its own; with OS that leaves
// two.
it.each([
  ['a product scan', activityType.productScan, 1],
  ['a custom scan, which has answers instead,', activityType.customScan, 0],
  ['a rack, where the usual status is one of the others,', activityType.rackAuthorization, 2],
])('the menu of %s offers each status once', async (_, type, marks) => {
  open(type)
  await showMenu(allLines)
  expect(user.offered).toEqual([['Save', ...Array.from({ length: marks }, () => 'Mark_Pending'), 'Delete']])
})
