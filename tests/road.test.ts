import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany } from './device'

let company: Awaited<ReturnType<typeof openCompany>>
beforeAll(async () => void (company = await openCompany()))
afterAll(() => company.close())

it('a new device is set up, logs in, downloads its customers, finds one, and finds it again without a network', async () => {
  const device = await company.newDevice()
  await device.becomeReady()
  await device.openCustomers()
  const found = await device.search('bakery')
  expect(found.length).toBeGreaterThan(3)

  await device.goOffline()
  await device.page.reload()
  await device.openCustomers()
  expect(await device.search('bakery')).toEqual(found)
})

it('a room that has not come yet says that there is no connection, and opens once there is one', async () => {
  const device = await company.newDevice()
  const { page, context } = device
  // This browser keeps no app.
  await context.addInitScript(() => Object.defineProperty(navigator, 'serviceWorker', { value: undefined }))
  await device.becomeReady()
  await context.setOffline(true)
  await page.locator('#menuTimeSheet').click()
  await device.isTold('Connection error!')
  await device.press('OK')
  await context.setOffline(false)
  await page.locator('#menuTimeSheet').click()
  await page.getByText('Clock-In/Out').waitFor()
})
