import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany } from './device'

let company: Awaited<ReturnType<typeof openCompany>>
beforeAll(async () => void (company = await openCompany()))
afterAll(() => company.close())

it('a new device is set up, logs in, downloads its customers, finds one, and finds it again without a network', async () => {
  const device = await company.newDevice()
  await device.start()
  await device.enterAccount()
  await device.finishSetUp()
  await device.logIn()
  await device.synchronise()
  await expect.poll(() => device.message().innerText(), { timeout: 30_000 }).toContain('Finished Synchronization.')
  await device.press('No')
  await device.goHome()
  await device.openCustomers()
  const found = await device.search('bakery')
  expect(found.length).toBeGreaterThan(3)

  await expect.poll(() => device.page.evaluate(async () => !!(await navigator.serviceWorker.ready).active)).toBe(true)
  await device.context.setOffline(true)
  await device.page.reload()
  await device.openCustomers()
  expect(await device.search('bakery')).toEqual(found)
})
