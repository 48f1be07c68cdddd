/*
 * Switches one device between its databases and checks that neither disturbs the other. An order
 * saved in the main one waits there while the second is opened, left, and later set up with
 * another login. Back in the main one, the order must still be counted as waiting and go up under
 * the first login. Both helpers work on the settings page: `openSlots` leads there and returns the
 * labels, and `changeTo` relies on that page being open.
 */
import { expect, it } from 'vitest'
import { companies } from '../backoffice/companies'
import { useCompany, type Device } from './device'

const company = useCompany()
const COMPANY = companies.usual.name

async function openSlots({ page, press }: Device): Promise<string[]> {
  await press('Settings')
  await page.locator('#Settings .listRow').first().click()
  const slots = page.locator('#CustAccountNumber .choice')
  await slots.first().waitFor()
  return slots.allInnerTexts()
}

async function changeTo({ page, press, isTold }: Device, slot: string): Promise<void> {
  await page.getByLabel(slot).click()
  await isTold(`Change to ${slot.toLowerCase()}?`)
  // Listening begins before the press, since a quick restart could fire `load` before anyone waits
  // for it.
  const restarted = page.waitForEvent('load')
  await press('Yes')
  await restarted
}

it('a second database is set up for its own login, and the first one is as its user left it', { timeout: 360_000 }, async () => {
  const device = await company().newDevice()
  const { page, press } = device
  const waiting = page.locator('#menuSynchronize .counter')
  await device.becomeReady()
  await device.beginDocument('#menuNewOrder', ['Koller Lager'])
  await press('Save')
  await expect.poll(device.title).toMatch(/^# [\d-]+$/)
  await device.goBack()

  await device.goOffline()
  expect(await openSlots(device)).toEqual(
    [`Main Database: ${COMPANY}`, '2nd Database: Not Set', '3rd Database: Not Set', '4th Database: Not Set'])
  await changeTo(device, '2nd Database')
  // The second database is left before its set-up is done, and this must not harm the way back to
  // the main one.
  await press('Cancel')
  await openSlots(device)
  await changeTo(device, 'Main Database')
  await expect.poll(() => waiting.innerText()).toBe('1')

  await device.context.setOffline(false)
  await openSlots(device)
  await changeTo(device, '2nd Database')
  await device.becomeReady('manager')
  await device.openCustomers()
  await page.locator('#custList .listRow').first().waitFor()
  await device.goBack()
  expect(await waiting.count()).toBe(0)
  expect((await openSlots(device)).slice(0, 2)).toEqual([`Main Database: ${COMPANY}`, `2nd Database: ${COMPANY}`])

  await changeTo(device, 'Main Database')
  await expect.poll(() => waiting.innerText()).toBe('1')
  await page.locator('#menuSynchronize').click()
  await expect.poll(() => page.locator('#username').inputValue()).toBe('demo')
  await device.logIn()
  await press('Synchronize')
  await device.isTold('Finished Synchronization.')
  // One entry proves two things: the order went up once, and under the login that wrote it. The
  // pattern takes the first single word that stands between two commas.
  expect((await company().received('newOrder')).map((order) => /, (\w+), /.exec(order)?.[1])).toEqual(['demo'])
})
