/*
 * One company and one device serve the three tests, which run in order and count on what came
 * before: the office holds one order after the first, two after the second and three after the
 * third. Two of them take the same large order, once straight through and once with a reload in
 * the middle, and compare the signed total with what the office received. The one between sends a
 * small order over a slow line.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany, type Device } from './device'

/** A Gruyère with a deposit. */
const BARCODE = '7610000020019'
const OTHER = { name: 'Bieri Whole Milk', barcode: '7610000020026' }
const ON_SALE = { name: 'Ott Risotto Rice classic', price: '$40.85' }

let company: Awaited<ReturnType<typeof openCompany>>
let device: Device
beforeAll(async () => {
  company = await openCompany()
  device = await company.newDevice()
  await device.becomeReady()
})
afterAll(() => company.close())

const line = (name: string) => device.page.locator('#itemXref .orderLine').filter({ hasText: name })
/**
 * Keeps digits and the point: "$1,234.50" becomes 1234.5. A minus sign would be dropped too.
 */
const total = async (): Promise<number> =>
  Number((await device.page.locator('#Order .totalBar strong').innerText()).replace(/[^\d.]/g, ''))

/** Lines from the customer's template, a scan and a search, a special, a discount and a signature. */
async function takeOrder(interrupt = async (): Promise<void> => {}): Promise<number> {
  // The interruption comes after the lines and before the discount, so that the total on both
  // sides of it can be compared.
  const { page, press } = device
  await device.beginDocument('#menuNewOrder', ['Koller Lager'])
  await device.scan(BARCODE)
  await device.scan(BARCODE)
  await expect.poll(() => line('Gruyère').locator('.numberCell').inputValue()).toBe('2')
  // What is typed without Enter stays with its line, whatever is scanned next.
  await line('Gruyère').locator('.numberCell').click()
  // The line already has 2 from two scans; the first key replaces that, so 5 is expected and not
  // 25.
  await page.getByRole('group', { name: 'Keypad' }).getByRole('button', { name: '5' }).click()
  await device.scan(OTHER.barcode)
  await expect.poll(() => line(OTHER.name).locator('.numberCell').inputValue()).toBe('1')
  expect([await line('Gruyère').locator('.numberCell').inputValue(), await page.locator('.keypad').count()]).toEqual(['5', 0])
  await device.addProduct(ON_SALE.name, '12')
  await expect.poll(() => line(ON_SALE.name).innerText()).toContain(ON_SALE.price)

  const full = await total()
  await interrupt()
  await expect.poll(total).toBe(full)
  await press('Menu')
  await press('Discount')
  await page.locator('dialog[open] input').fill('5')
  await press('OK')
  // With 200.00 before, 190.00 is expected; a cent of rounding either way is accepted.
  await expect.poll(async () => Math.abs((await total()) - full * 0.95)).toBeLessThan(0.02)
  const agreed = await total()

  await device.showTab('Total')
  await press('Sign')
  await device.sign()
  return agreed
}

it('an order is sent from the shop with the total that the customer signed', async () => {
  const agreed = await takeOrder()
  await device.press('Send')
  await expect.poll(device.title).toMatch(/^Order# \d+$/)
  const [order, ...others] = await company.received('newOrder')
  expect(others).toEqual([])
  // The total is a number here, so 190.50 is looked for as 190.5.
  expect(order).toContain(`<th>totalAmount</th><td>${agreed}</td>`)
  expect(Number(/<th>taxAmount<\/th><td>([\d.]+)/.exec(order)?.[1])).toBeGreaterThan(0)
  await device.goBack()
})

it('whoever does not wait on a slow line has the app back at once, and the answer counts when it comes', async () => {
  // Set before the order is sent, and taken back below, because the next test uses the same
  // office.
  await company.setFault('slow', 'newOrder')
  await device.beginDocument('#menuNewOrder', ['Koller Lager'])
  await device.showTab('Total')
  await device.press('Send')
  await device.press('Cancel')
  await device.showTab('Items')
  // The order's lines are back while the answer is still out; the title changes later, when it
  // arrives.
  await line('Koller Lager').locator('.numberCell').waitFor()
  await expect.poll(device.title).toMatch(/^Order# \d+$/)
  await company.setFault('none')
  // One from the first test and one from this: giving up the wait did not send it a second time.
  expect(await company.received('newOrder')).toHaveLength(2)
  await device.goBack()
})

it('an order taken without a network survives a reload and goes up, once, at the next synchronisation', async () => {
  const { page, press } = device
  await device.goOffline()
  const agreed = await takeOrder(async () => {
    // What was typed is kept within a second; until then the browser would ask before it reloads.
    await expect.poll(() => page.evaluate(() =>
      dispatchEvent(new Event('beforeunload', { cancelable: true })))).toBe(true)
    await page.reload()
  })
  await press('Save')
  // Without the office there is no order number yet, so the title begins with "#" instead of
  // "Order#".
  await expect.poll(device.title).toMatch(/^# [\d-]+$/)
  await device.goBack()

  await device.context.setOffline(false)
  await page.locator('#menuSynchronize').click()
  // No password outlives a reload.
  await device.logIn()
  await page.getByText('Pending (1)').click()
  await press('Synchronize')
  await expect.poll(async () => (await company.received('newOrder')).length).toBe(3)
  const isAsAgreed = (order: string): boolean => order.includes(`<th>totalAmount</th><td>${agreed}</td>`)
  // The order of the first test has the same lines and discount and so the same total; that one
  // and this make two.
  expect((await company.received('newOrder')).filter(isAsAgreed)).toHaveLength(2)
})
