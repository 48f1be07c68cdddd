/*
 * Taps −1 on the line of an open order and reads the quantity back from the document's lines,
 * where setQuantity puts it.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openDocument } from '../saving/opening'
import { forgetSettings, openCompany, product } from '../../../testing/company'
import { addLine } from './itemEntry'
import { lines } from '../document/lines'
import { Quantity } from './Quantity'

let dispose = (): void => {}
beforeEach(async () => {
  await openCompany()
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
})
afterEach(async () => {
  dispose()
  await forgetSettings()
})

it('takes part of a case down to 0, and not to what would come back', async () => {
  await addLine(product(1), { quantity: 2.3 })
  dispose = render(() => <Quantity line={lines.records[0]} />, document.body.appendChild(document.createElement('main')))
  const seen: number[] = []
  for (let tap = 0; tap < 3; tap++) {
    await page.getByRole('button', { name: '−1' }).click()
    seen.push(lines.records[0].qty)
  }
  // The third tap would give 0.3 − 1 = −0.7; its sign differs from that of 0.3, so step sets 0.
  // Rounding to four places makes 2.3 − 1 exactly 1.3.
  expect(seen).toEqual([1.3, 0.3, 0])
})
