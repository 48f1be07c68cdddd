/*
 * Checks that impatient double taps and a lost answer neither approve an invoice unasked nor store
 * an order twice. Both tests start from `takeDocument`, which leaves a new device on the Total tab
 * with five of one product.
 */
import { expect, it } from 'vitest'
import { useCompany, type Device } from './device'

const company = useCompany()

/** Up to its last tab, where it is saved and sent. */
async function takeDocument(menuItem: string): Promise<Device> {
  const device = await company().newDevice()
  await device.becomeReady()
  await device.beginDocument(menuItem)
  await device.addProduct('Butter', '5')
  await device.showTab('Total')
  return device
}

it('an invoice is approved by nobody who only tapped twice on its button', async () => {
  const device = await takeDocument('#menuNewInvoice')
  await device.tapTwice('Save')
  // The second tap may fall on the question itself: it must still be open, and the title
  // unchanged, before Yes is pressed.
  await device.isTold('Continue Invoice Approval?')
  expect(await device.title()).toBe('New Invoice')
  await device.press('Yes')
  await expect.poll(device.title).toMatch(/^# [\d-]+$/)
})

it('an order whose answer was lost is changed and sent again: the office has it once, as it is now', async () => {
  const device = await takeDocument('#menuNewOrder')
  await company().setFault('dropped', 'newOrder')
  await device.tapTwice('Send')
  await device.isTold('Connection error!')
  await device.press('OK')
  await company().setFault('none')
  await device.showTab('Misc')
  await device.page.locator('textarea:visible').fill('Ring at the back door')
  await device.showTab('Total')
  await device.tapTwice('Send')
  await expect.poll(device.title).toMatch(/^Order# \d+$/)
  // One entry in the list proves both points: no second order, and the changed text in the one
  // there is.
  expect(await company().received('newOrder')).toEqual([expect.stringContaining('Ring at the back door')])
})
