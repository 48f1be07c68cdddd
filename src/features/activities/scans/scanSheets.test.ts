/*
 * Opens the scan sheets over a real scan state and taps products through the `quantities` that the
 * sheet receives. Only the sheet itself is a mock, so `openScanSheets`, its lookup of lines and
 * the recording in `scan` work together. `openSheet` puts two lines of one product on show, and
 * `found` then reads code and count of both.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { activityType } from '../../../database/activityCodes'
import { rememberSetting } from '../../../database/settings'
import { ZORRovo } from '../../../framework/zorRovo'
import type { ItemLaminates } from '../../catalog/screens'
import type { ActivityResult } from '../openActivity'
import { allLines, scan, showScan } from './openScan'
import type { ScanLine } from './scanLine'
import { openScanSheets } from './scanSheets'

const [USUAL, SPRING] = [5, 6]
const lineOf = (cActivityId: number, more: Partial<ScanLine> = {}): ScanLine =>
  ({
    key: String(cActivityId), cActivityId, cItemId: 1, resultValue: -1, resultValueDisplay: '', resultValue2: -1,
    resultValue2Display: '', miscValue: '', miscValueDisplay: '', miscValue2: '', resultValueDisplayH1: '',
    resultValueDisplayH2: '', resultValueDisplayH3: '', ...more,
  }) as ScanLine

/** The sheet of a visit whose two scans look for the same beer. */
async function openSheet(...lines: ScanLine[]) {
  const results = [USUAL, SPRING].map(
    (cActivityId) => ({ cActivityId, cActivityTypeId: activityType.productScan }) as ActivityResult,
  )
  // The scan has to be on show before the sheets open, since they read their lines and
  // `isReadOnly` from the shared state.
  showScan({ name: 'Scan', results, cAccountStartEndTimeId: 31, chain: 0, isReadOnly: false, isEntry: false }, lines)
  const ActivityScanInit = vi.fn<ItemLaminates['ActivityScanInit']>()
  ZORRovo.ActivityScan = { ActivityScanInit }
  await openScanSheets({
    shown: () => allLines().filter(({ cActivityId }) => cActivityId === SPRING),
    pressStatus: async () => {},
  })
  // The mock's first argument is what a real sheet would get; with `isReadOnly` false it includes
  // `quantities`.
  return ActivityScanInit.mock.calls[0][0]
}
const beer = { cItemId: 1 }
beforeEach(() => rememberSetting('ShowActivityScanQty', 'true'))
const found = () => scan.lines.map(({ resultValueDisplay, miscValue }) => [resultValueDisplay, miscValue])

it('a tap marks a product in each scan that looks for it, and counts it in the one that is filtered', async () => {
  const { quantities, scan: sheet } = await openSheet(lineOf(USUAL), lineOf(SPRING))
  await quantities!.set(beer, 1)
  // The filter picks the SPRING line, so the count 1 is recorded there alone. Its status changed
  // with that, so `sayInAll` copies CI to the USUAL line, whose count stays empty.
  expect([found(), sheet!.badge(beer).text]).toEqual([[['CI', ''], ['CI', 1]], '1'])
  await quantities!.set(beer, 0)
  // Going back to 0 takes the code from both lines, while the count of SPRING stays as a number.
  expect(found()).toEqual([['', ''], ['', 0]])
})

it('a tag is there for both scans', async () => {
  rememberSetting('ShowActivityScanQty', 'false')
  const { quantities } = await openSheet(lineOf(USUAL), lineOf(SPRING))
  await quantities!.set(beer, 1)
  // Without quantities the tap answers for the tag, and `set` records it on both lines of the
  // product; no status code is set.
  expect(found()).toEqual([['', 1], ['', 1]])
})

it('what was said in one scan by its row is said in the other with the next tap, and nothing else changes', async () => {
  const { quantities } = await openSheet(
    lineOf(USUAL, { resultValue: 3, resultValueDisplay: 'VO' }),
    lineOf(SPRING, { resultValue: 7, resultValueDisplay: 'CI', miscValue: 1 }),
  )
  await quantities!.set(beer, 2)
  // The tap leaves CI as it was, so nothing new is passed on. The USUAL line is no longer pending
  // either, and therefore keeps its VO.
  expect(found()).toEqual([['VO', ''], ['CI', 2]])
})
