import { expect, it } from 'vitest'
import { barcode } from '../backoffice/company/products'
import { PHONE, TABLET, useCompany } from './device'

const company = useCompany()

it.each([['phone', PHONE], ['tablet', TABLET]])('on a %s, a scan puts nothing under the finger that nobody has pressed', async (_, viewport) => {
  const device = await company().newDevice({ viewport })
  await device.becomeReady()
  // The customer's usual products fill more than a screen, and a scanned one stands below them.
  await device.beginDocument('#menuNewOrder')
  const list = device.page.locator('.orderLines')
  const plus = list.getByRole('button', { name: 'Quantity +1' })
  const hasScrolled = () => expect.poll(() => list.evaluate((element) => element.scrollTop)).toBeGreaterThan(200)
  const ordered = (): Promise<string[]> => list.locator('li').evaluateAll((rows) => rows.flatMap((row) => {
    const { value } = row.querySelector<HTMLInputElement>('.numberCell')!
    return value === '0' ? [] : `${value} ${row.querySelector('b')!.textContent.split(' ', 2).join(' ')}`
  }))

  const resting = await device.finger(plus.nth(1))
  await resting.comesDown(0)
  await device.scan(barcode(2001))
  await hasScrolled()
  await resting.lifts(1)
  const scanned = ['1 Ackermann Gruyère']
  expect(await ordered()).toEqual(scanned)

  await list.evaluate((element) => element.scrollTo({ top: 0 }))
  const start = Date.now()
  await device.scan(barcode(2002))
  await hasScrolled()
  const last = await device.finger(plus.last(), start)
  const beforeLast = await device.finger(plus.nth(-3), start)
  for (const [finger, time] of [[beforeLast, 0.25], [last, 5], [last, 5.15], [last, 5.3]] as const) {
    await finger.comesDown(time)
    await finger.lifts(time + 0.03)
  }
  await expect.poll(ordered).toEqual([...scanned, '4 Bieri Whole'])
})
