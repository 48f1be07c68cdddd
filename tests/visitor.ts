import type { Locator } from 'playwright'
import { expect } from 'vitest'
import type { CompanyName } from '../backoffice/companies'
import { openCompany, type Device } from './device'

/** A field of what the office received. */
export const field = (record: string, name: string): string =>
  new RegExp(`<th>${name}</th><td>([^<]*)`).exec(record)?.[1] ?? ''
/** The cells of its lines, one after the other. */
export const answersIn = (record: string): string => record.slice(record.lastIndexOf('<table>'))

const MERCHANDISING = 2

/** A merchandiser of a new company, whose phone has the company's data. */
export async function openMerchandising(played?: CompanyName) {
  const company = await openCompany()
  const device = await company.newDevice({ edition: MERCHANDISING, company: played })
  await device.context.grantPermissions(['camera', 'geolocation'])
  await device.becomeReady()
  return { company, device, visitor: visitorWith(device) }
}
export type Merchandising = Awaited<ReturnType<typeof openMerchandising>>

/** What a merchandiser does in a store. */
export function visitorWith(device: Device) {
  const popUp = (): Locator => device.page.locator('dialog:modal').last()
  const row = (name: string): Locator => device.page.locator('#activityList .listRow').filter({ hasText: name })
  const asks = (question: string): Promise<void> => popUp().getByText(question).first().waitFor()

  async function type(number: string): Promise<void> {
    const names: Record<string, string> = { '.': 'Point' }
    for (const key of [...number, 'Enter'])
      await popUp()
        .getByRole('button', { name: names[key] ?? key, exact: true })
        .click()
  }
  async function write(text: string): Promise<void> {
    await popUp().getByRole('textbox').fill(text)
    await device.press('Done')
  }
  async function choose(...options: string[]): Promise<void> {
    for (const name of options) await popUp().getByRole('option', { name }).click()
  }

  async function startVisit(store: string): Promise<void> {
    await device.openCustomers()
    await device.search(store)
    await device.page.locator('#custList .listRow').first().click()
    await device.press('Call')
    await row('Store Check').waitFor()
    // Until then a tap at the same place would be taken for the second half of the one before.
    await device.page.waitForTimeout(500)
    await device.tapTwice('START')
    await device.page.locator('#btnEndVisit:enabled').waitFor()
  }

  /** What was recorded is kept within a second; until then the browser would ask before it closes. */
  async function closePage(): Promise<void> {
    const { page } = device
    await expect
      .poll(() => page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true }))))
      .toBe(true)
    await page.reload()
  }

  /** Up to the synchronisation, which is offered. */
  async function endVisit(): Promise<void> {
    await device.context.setOffline(false)
    await device.page.locator('#btnEndVisit').click()
    await device.press('Yes')
    await device.isTold('Would you like to synchronize now?')
    await device.press('Yes')
  }

  /** In every way in which a question can be answered; `interrupt` comes in the middle. */
  async function checkStore(interrupt?: () => Promise<void>): Promise<void> {
    const { press } = device
    await row('Store Check').click()
    // Where the keypad comes up.
    await device.tapTwice('Yes')
    await type('12')
    await press('No')
    await write('Milk')
    await choose('Eye level')
    await choose('Poster', 'Display')
    await press('Done')
    await asks('Temperature of the cooler')
    await interrupt?.()
    await type('4.5')
    for (const document of ['Cheese guide', 'How to build a display']) {
      await device.isTold(document)
      await press('No')
    }
    await press('Take Photo')
    await popUp().getByRole('button', { name: 'Take Photo' }).waitFor()
    await device.tapTwice('Take Photo')
    await press('Save')
    await device.goBack()
    await write('More displays')
    await device.sign()
    await device.goBack()
    await row('Store Check').getByRole('img', { name: 'Done' }).waitFor()
  }

  return { popUp, row, asks, type, write, choose, startVisit, closePage, endVisit, checkStore }
}
