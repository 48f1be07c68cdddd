import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany, type Device } from './device'

let company: Awaited<ReturnType<typeof openCompany>>
let device: Device
beforeAll(async () => {
  company = await openCompany()
  device = await company.newDevice()
  await device.becomeReady()
})
afterAll(() => company.close())

const amountIn = (text: string): number => Number(/\$([\d,.]+)/.exec(text)![1].replaceAll(',', ''))
const invoices = () => device.page.locator('#Statement .listRow')
const balances = async (): Promise<number[]> => (await invoices().allInnerTexts()).map(amountIn)

async function openStatement(customer: string): Promise<void> {
  await device.openCustomers()
  await device.search(customer)
  await device.page.locator('#custList .listRow').first().click()
  await device.page.locator('#btnCuDtOpenInv').click()
  await invoices().first().waitFor()
}

async function typePayment(amount: string): Promise<void> {
  const { page } = device
  await page.locator('#cbPyType').selectOption({ label: 'Cash' })
  await page.locator('#txtPyAmount').fill(amount)
  await page.keyboard.press('Tab')
}

it.each([
  ['with a network', 'Bistro Anker', async () => {}],
  ['without one', 'Café Rössli', () => device.goOffline()],
])('a payment pays one invoice in full and one in part, %s, and reaches the office once', async (_, customer, before) => {
  const { page, press } = device
  await before()
  const earlier = (await company.received('newPayment')).length
  await openStatement(customer)
  const [first, second, ...others] = await balances()
  await invoices().nth(0).click()
  await invoices().nth(1).click()
  await press('Payment')
  await typePayment(String(first + 1.5).replace('.', ','))
  await press('Save')
  await device.isTold('Payment Applied to Invoices:')
  await press('OK')
  const left = [Math.round((second - 1.5) * 100) / 100, ...others]
  expect(await balances()).toEqual(left)

  await device.context.setOffline(false)
  await page.locator('#backButton').click()
  await page.locator('#backButton').click()
  await page.locator('#backButton').click()
  await page.locator('#menuSynchronize').click()
  await press('Synchronize')
  await device.isTold('Finished Synchronization.')
  await press('No')
  await device.goBack()
  const received = await company.received('newPayment')
  expect(received).toHaveLength(earlier + 1)
  expect(received[0]).toContain(`<th>amount</th><td>${first + 1.5}</td>`)
  expect(received[0].match(/<td>1\.5<\/td>/g)).toHaveLength(1)
  await openStatement(customer)
  expect(await balances()).toEqual(left)
  await device.goBack()
  await device.goBack()
  await device.goBack()
})
