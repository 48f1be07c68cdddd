/*
 * Walks through the ways that lead from a half-written order to another screen, and checks that
 * each asks first and that no answer leaves everything as it was. Then Yes and No are tried: the
 * order left with Yes is found again under a number, the one left with No is not stored. The steps
 * build on each other within one device.
 */
import { expect, it } from 'vitest'
import { TABLET, useCompany } from './device'

const company = useCompany()

it('whichever way another document is opened, the one that is half written is asked about, and is found again', async () => {
  const device = await company().newDevice({ viewport: TABLET })
  await device.becomeReady()
  const { page } = device
  // Gives back a function, so that the ways can be listed first and walked later by `isAsked`.
  const tap = (place: string) => (): Promise<void> => page.locator(place).click()
  const butter = page.locator('#itemXref .orderLine', { hasText: 'Table Butter' })
  const writeOrder = async (): Promise<void> => {
    await device.beginDocument('#menuNewOrder')
    await device.addProduct('Table Butter', '5')
  }
  const orderOnMap = (): Promise<void> =>
    page.locator('#customersinfodocsetlist').getByRole('button', { name: 'New Order', exact: true }).last().click()
  /** Whoever gives no answer stays where they are. */
  async function isAsked(way: () => Promise<void>, title: string): Promise<void> {
    await way()
    await device.isTold('New Order not saved!')
    await page.keyboard.press('Escape')
    // The box has to be gone before the next way is tried, or its tap would meet the old question.
    await device.message().waitFor({ state: 'detached' })
    expect(await device.title()).toBe(title)
  }

  await writeOrder()
  const nextOrder = async (): Promise<void> => {
    await device.press('Menu')
    await device.press('New Order')
  }
  const ways = [tap('#menuNewInvoice'), tap('#menuSearch'), tap('#menuCustomers'), device.goBack, nextOrder]
  for (const way of ways) await isAsked(way, 'New Order')
  await butter.waitFor()

  await device.showTab('Account')
  await page.locator('#btnAcctSearch').click()
  await device.search('bakery')
  await page.locator('#btnCuMap').click()
  await isAsked(orderOnMap, 'Map')
  // The same way again, this time answered with Yes.
  await orderOnMap()
  await device.press('Yes')
  await page.locator('#itemXrefEdit .editLine').first().waitFor()
  // Each step back must show the next title of this list; the last is the first order, which has
  // its number by now.
  for (const place of ['New Order', 'Map', 'Customers', /^Order# \d+$/]) {
    await device.goBack()
    await expect.poll(device.title).toMatch(place)
  }
  await device.showTab('Items')
  await butter.waitFor()

  await writeOrder()
  await page.locator('#menuNewInvoice').click()
  await device.press('No')
  await expect.poll(device.title).toBe('New Invoice')
  // Yes stored the first order and No left the second out, hence 1 and not 2.
  expect(await page.locator('#menuSynchronize .counter').innerText(), 'the first order alone is stored').toBe('1')
})
