/*
 * Effort is what the first test counts: it creates an order with a fixed list of taps, then adds a
 * product by typing wherever the app has put the focus. The second leaves a filtered customer list
 * for a customer and returns, expecting the same rows, position and search word. Each test has a
 * device of its own.
 */
import type { Locator } from 'playwright'
import { expect, it } from 'vitest'
import { useCompany } from './device'

const company = useCompany()

it('an order of three usual products takes eight taps, one more by search two and its quantity', async () => {
  const device = await company().newDevice()
  await device.becomeReady()
  const { page } = device
  const button = (name: string): Locator => page.getByRole('button', { name, exact: true })
  const more = page.locator('#itemXrefEdit .editLine').getByRole('button', { name: '+' })
  // Locators look for their element at the click, so places on screens that aren't open yet can be
  // listed here. The length of the list is the number of taps that the test promises.
  const order = [
    page.locator('#menuNewOrder'), page.locator('#btnAcctSearch'), page.locator('#custList .listRow').first(),
    more.nth(0), more.nth(1), more.nth(2), page.locator('#backButton'), button('Save'),
  ]
  for (const place of order) await place.click()
  await expect.poll(device.title).toMatch(/^# [\d-]+$/)

  await page.locator('#btnItemSearch').click()
  // The keys go to whatever has the focus. Waiting for it here, and again for the quantity, proves
  // that no extra tap is needed and keeps the first letters from getting lost.
  await expect.poll(() => page.evaluate(() => document.activeElement?.id)).toBe('txtProductFilterBy')
  await page.keyboard.type('Risotto')
  await page.locator('#ItemList .listRow').filter({ hasText: 'Risotto' }).first().click()
  await expect.poll(() => page.evaluate(() => document.activeElement?.classList.contains('numberCell'))).toBe(true)
  await page.keyboard.type('12')
  await page.keyboard.press('Enter')
  const line = page.locator('#itemXref .orderLine').filter({ hasText: 'Risotto' })
  await expect.poll(() => line.first().locator('.numberCell').inputValue()).toBe('12')
})

it('whoever comes back from a customer finds the same rows, and what they were found by', async () => {
  const device = await company().newDevice()
  await device.becomeReady()
  const { page } = device
  await device.openCustomers()
  const [box, rows] = [page.getByRole('searchbox'), page.locator('#custList .listRow')]
  await expect.poll(() => rows.count()).toBeGreaterThan(20)
  const everybody = await page.locator('.beforePager .badge').innerText()

  await device.search('bakery')
  const found = await rows.count()
  // The last row lies farthest down, so a list that came back at its top would be noticed.
  await rows.last().click()
  await page.locator('#cucustname').waitFor()
  await device.goBack()
  await expect.poll(() => rows.last().isVisible()).toBe(true)
  const bottom = await page.locator('#Customers .page > .bottom').boundingBox()
  // isVisible is also true of a row that is scrolled out of sight; its place above the bottom bar
  // is what shows that it can be seen.
  expect((await rows.last().boundingBox())!.y).toBeLessThan(bottom!.y)
  const shown = [await rows.count(), await box.inputValue(), await box.getAttribute('placeholder')]
  // The word last searched for moves into the placeholder and the box is empty, ready for the next
  // word.
  expect(shown).toEqual([found, '', 'bakery'])

  await device.press('Clear')
  await expect.poll(() => page.locator('.beforePager .badge').innerText()).toBe(everybody)
  expect(await box.getAttribute('placeholder')).toBe('Search')
})
