import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany, type Device } from './device'

let company: Awaited<ReturnType<typeof openCompany>>
beforeAll(async () => void (company = await openCompany()))
afterAll(() => company.close())

const enter = async ({ page }: Device, quantity: string): Promise<void> => {
  for (const key of [...quantity, 'Enter']) await page.getByRole('group', { name: 'Keypad' }).getByRole('button', { name: key, exact: true }).click()
}

async function addProduct(device: Device, name: string, quantity: string): Promise<void> {
  const { page } = device
  await page.locator('#btnItemSearch').click()
  await page.locator('#txtProductFilterBy').fill(name)
  await page.locator('#ItemList .listRow').filter({ hasText: new RegExp(name, 'i') }).first().click()
  await enter(device, quantity)
}

const showTab = ({ page }: Device, name: string): Promise<void> => page.locator('#orderTabs label', { hasText: name }).click()

async function sign({ page, press }: Device): Promise<void> {
  await press('Sign')
  const { x, y } = (await page.locator('canvas').boundingBox())!
  await page.mouse.move(x + 30, y + 30)
  await page.mouse.down()
  await page.mouse.move(x + 150, y + 80, { steps: 5 })
  await page.mouse.up()
  await press('Done')
}

it('an order taken without a network reaches the office with the total that the customer signed', async () => {
  const device = await company.newDevice()
  const { page } = device
  await device.becomeReady()
  await device.goOffline()

  await page.locator('#menuNewOrder').click()
  await page.locator('#btnAcctSearch').click()
  await page.locator('#custList').getByRole('button').first().click()
  await addProduct(device, 'tea', '12')
  await addProduct(device, 'butter', '3')
  await expect.poll(() => page.locator('.totalBar').innerText()).toContain('15')
  const total = Number((await page.locator('.totalBar strong').innerText()).replace(/[^\d.]/g, ''))
  await showTab(device, 'Total')
  await sign(device)
  await device.press('Save')
  await expect.poll(() => page.locator('#navigationBar h1').innerText()).toMatch(/^# \d+$/)
  await device.goHome()

  await device.context.setOffline(false)
  await page.locator('#menuSynchronize').click()
  await page.getByText('Pending (1)').click()
  await device.press('Synchronize')
  const office = async (): Promise<string> => (await page.request.get(new URL('/office', page.url()).href)).text()
  await expect.poll(office, { timeout: 30_000 }).toContain(`<th>totalAmount</th><td>${total}</td>`)
})
