/*
 * Builds a rack scan of 10,000 lines, renders the app's rack screen into an element of its own and
 * times five taps on the first counter. The lines are handed over before the screen is rendered,
 * and the first painting is awaited before any clock starts. Each tap is checked on the page, so
 * that a counter that doesn't react ends the run with an error and yields no times.
 */
import { render } from 'solid-js/web'
import { config } from '../../src/config'
import { activityType } from '../../src/database/activityCodes'
import { rememberSetting } from '../../src/database/settings'
import type { ActivityResult } from '../../src/features/activities/openActivity'
import { openRack } from '../../src/features/activities/racks/frmRacks'
import { showScan } from '../../src/features/activities/scans/openScan'
import type { ScanLine } from '../../src/features/activities/scans/scanLine'
import { painted } from '../../src/ui/painted'

const [PRODUCTS, RACKS, TAPS] = [100, 100, 5]

const line = (product: number, rack: number): ScanLine =>
  ({
    key: `${product}/${rack}`, cActivityDetailId: product, details: `Product ${product}`, code: `P${product}`,
    upcCode: String(7610000000000 + product), resultValue: -1, resultValueDisplay: '', resultValue2: -1,
    resultValue2Display: '', miscValue: '', miscValueDisplay: '', miscValue2: '', shelf: 1, place: product,
  }) as unknown as ScanLine

/** A hundred racks of a hundred products: from the tap on a counter to the frame that shows one more. */
export async function countRacks(): Promise<number[]> {
  rememberSetting('cAccountId', config.sampleAccount.cAccountId)
  // Goes through all racks of one product before the next: index 250 becomes product 2 in rack 50.
  const lines = Array.from({ length: PRODUCTS * RACKS }, (_, index) => line(Math.floor(index / RACKS), index % RACKS))
  const results = [{ cActivityTypeId: activityType.rackScan } as ActivityResult]
  showScan({ name: '', results, cAccountStartEndTimeId: 1, chain: 0, isReadOnly: false, isEntry: false }, lines)
  const page = document.body.appendChild(document.createElement('main'))
  const leave = render(openRack.view, page)
  await painted()
  const times: number[] = []
  for (let tap = 1; tap <= TAPS; tap++) {
    // Looked up before the clock starts, and kept for the check after the tap, which therefore
    // expects the counter to be updated in place.
    const counter = page.querySelectorAll('.rackCounter')[0]
    const start = performance.now()
    counter.querySelector<HTMLElement>('button:last-child')!.click()
    await painted()
    times.push(performance.now() - start)
    // The third tap, for example, must leave a text that ends in 3.
    if (!counter.querySelector('span')!.textContent!.endsWith(String(tap))) throw new Error('The counter stands still')
  }
  leave()
  page.remove()
  return times
}
