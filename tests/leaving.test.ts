import { expect, it } from 'vitest'
import { TABLET, useCompany } from './device'

const company = useCompany()

it('an order that is half written is asked about before the map opens another one', async () => {
  const device = await company().newDevice({ viewport: TABLET })
  await device.becomeReady()
  const { page } = device
  await device.beginDocument('#menuNewOrder')
  await device.addProduct('Butter', '5')
  await device.showTab('Account')
  await page.locator('#btnAcctSearch').click()
  await device.search('bakery')
  await page.locator('#btnCuMap').click()
  await page.locator('#customersinfodocsetlist').getByRole('button', { name: 'New Order', exact: true }).last().click()
  await device.isTold('New Order not saved!')
  expect(await device.title()).toBe('Map')
})
