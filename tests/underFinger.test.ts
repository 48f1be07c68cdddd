/*
 * Checks that a tap counts for what its user saw, even when the lines move just before or during
 * it. Scans scroll the list and free goods insert a line, while fingers press at places that were
 * chosen earlier. `linesOn` gives the buttons and reads back what is ordered, and that reading
 * decides each test: the right line has grown and no other has.
 */
import { expect, it } from 'vitest'
import { barcode } from '../backoffice/company/products'
import { PHONE, TABLET, useCompany, type Device } from './device'

const company = useCompany()

/** Five of it bring another one, free of charge. */
const WITH_FREE_GOODS = 2131

/** The customer's usual products fill more than a screen, and scanned ones stand below them. */
function linesOn({ page }: Device) {
  const list = page.locator('.orderLines')
  const plus = list.getByRole('button', { name: 'Quantity +1' })
  const hasScrolled = () => expect.poll(() => list.evaluate((element) => element.scrollTop)).toBeGreaterThan(200)
  // Lines with 0 are dropped, and the others become quantity and first two words of the name, such
  // as "1 Ackermann Gruyère".
  const ordered = (): Promise<string[]> => list.locator('li').evaluateAll((rows) => rows.flatMap((row) => {
    const { value } = row.querySelector<HTMLInputElement>('.numberCell')!
    return value === '0' ? [] : `${value} ${row.querySelector('b')!.textContent.split(' ', 2).join(' ')}`
  }))
  return { list, plus, hasScrolled, ordered }
}

it.each([['phone', PHONE], ['tablet', TABLET]])('on a %s, a scan puts nothing under the finger that nobody has pressed', async (_, viewport) => {
  const device = await company().newDevice({ viewport })
  await device.becomeReady()
  await device.beginDocument('#menuNewOrder')
  const { list, plus, hasScrolled, ordered } = linesOn(device)

  const resting = await device.finger(plus.nth(1))
  await resting.comesDown(0)
  await device.scan(barcode(2001))
  await hasScrolled()
  // The finger came down before the list moved and lifts after it. Neither the old line nor the
  // one now under it may count this.
  await resting.lifts(1)
  const scanned = ['1 Ackermann Gruyère']
  expect(await ordered()).toEqual(scanned)

  // Without the way back to the top, `hasScrolled` would be met at once by the first scan's
  // position and wouldn't wait for the second.
  await list.evaluate((element) => element.scrollTo({ top: 0 }))
  const start = Date.now()
  await device.scan(barcode(2002))
  await hasScrolled()
  const last = await device.finger(plus.last(), start)
  const beforeLast = await device.finger(plus.nth(-3), start)
  // The tap at 0.25 comes too soon after the scan and adds nothing. The three from 5 on count: 1
  // from the scan and 3 taps make 4.
  for (const [finger, time] of [[beforeLast, 0.25], [last, 5], [last, 5.15], [last, 5.3]] as const) await finger.taps(time)
  await expect.poll(ordered).toEqual([...scanned, '4 Bieri Whole'])
})

it('free goods push the lines below them: quick taps go on where they began, and none falls on another line', async () => {
  const device = await company().newDevice()
  await device.becomeReady()
  await device.beginDocument('#menuNewInvoice')
  const { plus, ordered } = linesOn(device)
  for (const [before, product] of [WITH_FREE_GOODS, 2001, 2002].entries()) {
    await device.scan(barcode(product))
    // Each scan must have its line before the next one, so that the three lines stand in a known
    // order for `nth(-3)`.
    await expect.poll(async () => (await ordered()).length).toBe(before + 1)
  }
  // One from the scan and three clicks make 4, just short of the five that bring a free one.
  for (let tap = 0; tap < 3; tap++) await plus.nth(-3).click()
  // From its first approval on, an invoice follows its specials.
  await device.showTab('Total')
  await device.press('Send')
  await device.press('No')
  await device.showTab('Items')

  await plus.last().scrollIntoViewIfNeeded()
  const start = Date.now()
  // Both places are taken before the first tap, while the free line doesn't exist yet.
  const [oil, milk] = [await device.finger(plus.nth(-3), start), await device.finger(plus.last(), start)]
  await oil.taps(5)
  // The tap has made it 5, and the free one appears as a fourth line that pushes down those below
  // it.
  await expect.poll(async () => (await ordered()).length).toBe(4)
  // Where the cheese is by now.
  await milk.taps(0.25)
  for (const time of [5.15, 5.3]) await oil.taps(time)
  // Four and three taps make 7, which still brings one free. Cheese and milk stay at 1, so the tap
  // between them fell on neither.
  await expect.poll(ordered).toEqual(['7 Steiner Rapeseed', '1 Steiner Rapeseed', '1 Ackermann Gruyère', '1 Bieri Whole'])
})
