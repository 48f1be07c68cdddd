import type { Locator } from 'playwright'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { answersIn, field, openMerchandising, type Merchandising } from './visitor'

/** Its chain wants to know what stands on its racks. */
const STORE = 'Rüegg Bistros Zürich'

let { company, device, visitor } = {} as Merchandising
// Its racks count what is out of stock.
beforeAll(async () => void ({ company, device, visitor } = await openMerchandising('sample')))
afterAll(() => company.close())

const product = (name: string): Locator =>
  device.page.locator('.scanRow, .rackProduct').filter({ hasText: name, visible: true })
const button = (line: Locator, name: RegExp): Locator => line.getByRole('button', { name })
const barcodeOf = async (line: Locator): Promise<string> => /\d{13}/.exec(await line.innerText())![0]
const isMarked = (name: string, mark: string): Promise<void> =>
  button(product(name), /./)
    .filter({ hasText: new RegExp(`^${mark}$`) })
    .waitFor()

async function markRest(code: string): Promise<void> {
  await device.press('Menu')
  await device.press(`Mark Pending ${code}`)
  await device.press('Yes')
}

async function count(line: Locator, quantity: string): Promise<void> {
  await button(line, /^Qty/).click()
  const keypad = device.page.getByRole('group', { name: 'Keypad' })
  for (const name of quantity) await keypad.getByRole('button', { name, exact: true }).click()
}

/** A product costs one scan or two taps; an invoice follows from what was counted. */
async function scanShelf(): Promise<void> {
  const { page, press } = device
  await visitor.row('Product Scan').click()
  await count(product('Ackermann Gruyère'), '3')
  await device.scan(await barcodeOf(product('Ott Penne')))
  await isMarked('Ott Penne', 'IS')
  await button(product('Bieri Butter Biscuits'), /^Status/).click()
  await press('Out of stock')
  await visitor.closePage()
  await isMarked('Ott Penne', 'IS')
  await markRest('VO')
  await device.goBack()
  // What was found on entry is a whole scan; it goes on with what is left.
  await visitor.row('Product Scan').locator('.mark.complete').waitFor()
  await visitor.row('Product Scan').click()
  await isMarked('Bieri Butter Biscuits', 'OS')
  await isMarked('Ackermann Gruyère', 'CI')

  await page.locator('#btnScanNewOrder').click()
  await page
    .getByRole('button', { name: /^Quantity \+1/ })
    .first()
    .click()
  await device.showTab('Total')
  await press('Approve')
  await press('Yes')
  await device.goBack()
  await isMarked('Ackermann Gruyère', '4')

  await page.locator('#btnScanLaminate').click()
  for (let tap = 0; tap < 2; tap++) await page.getByRole('button', { name: 'Quantity +1: Ackermann Emmental' }).click()
  await press('Product Scan')
  await isMarked('Ackermann Emmental', '2')
  await device.goBack()
  await visitor.row('Product Scan').locator('.mark.complete').waitFor()
}

/** The store has got a display with three units that the office doesn't know of. */
async function scanRacks(): Promise<void> {
  const { page, press } = device
  const rack = (name: string): Locator => page.locator('#rackList .listRow').filter({ hasText: name })
  await visitor.row('Rack').click()
  await press('Edit')
  await press('New Rack')
  await page.locator('#ddRackLocation').selectOption({ label: 'Front end' })
  await page.locator('#ddRackLocationXref').selectOption({ label: 'Counter display' })
  await page.locator('#txtrackxrefqty').fill('3')
  await press('Save')
  await press('Done')
  await rack('Front end').click()
  for (let unit = 0; unit < 2; unit++) await button(product('Ackermann Raclette'), /^OS \+1/).click()
  await button(product('Ackermann Raclette'), /^Ackermann/).click()
  await visitor.popUp().getByRole('button', { name: /^Status/ }).last().click()
  await press('In stock')
  await press('Done')
  for (let unit = 0; unit < 2; unit++) await device.scan(await barcodeOf(product('Bieri Coffee Cream')))
  await markRest('VO')
  await page.locator('.pager').getByRole('button', { name: 'Back' }).click()
  await expect.poll(device.title).toContain('Wall rack')
  await markRest('VO')
  await device.goBack()
  await rack('Entrance').locator('.mark.complete').waitFor()
  await device.goBack()
}

it('whoever leaves a scan that lacks a quantity learns what it lacks, and can go without saving it', async () => {
  const { press } = device
  await visitor.startVisit(STORE)
  await visitor.row('Display Scan').click()
  await device.scan(await barcodeOf(product('Ackermann Raclette')))
  await isMarked('Ackermann Raclette', 'IS')
  await device.goBack()
  await device.isTold('Entry quantity required')
  await press('OK')
  await device.goBack()
  await press('No')
  await visitor.row('Display Scan').waitFor()
})

it('what was scanned without a network reaches the office, under the number that it gives to a new rack', async () => {
  await device.goOffline()
  await scanShelf()
  await scanRacks()
  await visitor.checkStore()
  await visitor.endVisit()
  await device.logIn()
  await device.untilSynchronized()

  const results = await company.received('newActivityResult')
  const resultsOf = (type: string) => results.filter((record) => field(record, 'cActivityTypeId') === type)
  const [shelf, ...others] = resultsOf('3')
  expect(others).toEqual([])
  for (const answer of ['CI', 'IS', 'OS', 'VO', '4']) expect(answersIn(shelf)).toContain(`>${answer}<`)
  const racks = resultsOf('5')
  expect(racks).toHaveLength(2)
  expect(await company.received('newActivityRackXref')).toHaveLength(1)
  for (const record of racks) expect(Number(field(record, 'miscId'))).toBeGreaterThan(0)
  const display = racks.find((record) => answersIn(record).includes('>OS<'))!
  expect(['IS', 'OS'].map((answer) => answersIn(display).split(`>${answer}<`).length - 1)).toEqual([3, 2])
  expect(await company.received('newOrder')).toHaveLength(1)
})
