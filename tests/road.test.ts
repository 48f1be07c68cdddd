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
