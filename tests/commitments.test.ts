/*
 * Takes one merchandiser's device through a commitment for two vendors, then compares the records
 * the office holds with what was entered. Company, device and visitor are opened once before the
 * test and shared by the helpers, so `take` and `commit` work on whatever screen the device shows
 * at that moment. The test signs offline, changes the memo afterwards, loses the answer to the
 * first sending and synchronises again. Only then does it look for one commitment and one recap.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany, type Device } from './device'
import { answersIn, field, visitorWith } from './visitor'

const MERCHANDISING = 2
const STORE = 'Aebi & Arnold'
const ADDRESS = 'anna@aebi.example'

let company: Awaited<ReturnType<typeof openCompany>>
let device: Device
let visitor: ReturnType<typeof visitorWith>
beforeAll(async () => {
  company = await openCompany()
  device = await company.newDevice({ edition: MERCHANDISING })
  await device.context.grantPermissions(['camera', 'geolocation'])
  await device.becomeReady()
  visitor = visitorWith(device)
})
afterAll(() => company.close())

const lines = () => device.page.locator('.commitmentLine')

async function take(vendor: string, quantity: string): Promise<void> {
  await visitor.choose(vendor)
  // Only the start of the name is matched, so the button is found whatever follows "Qty". The
  // quantity goes to the vendor's first line alone.
  await lines().first().getByRole('button', { name: /^Qty/ }).click()
  const keypad = device.page.getByRole('group', { name: 'Keypad' })
  // The quantity is spread into single keys: "12" presses 1, 2 and Enter.
  for (const name of [...quantity, 'Enter']) await keypad.getByRole('button', { name, exact: true }).click()
}

const showTab = (name: string): Promise<void> => device.page.locator('#commitmentTabs label', { hasText: name }).click()

/** What the customer takes of two vendors, and a word about it. */
async function commit(): Promise<void> {
  const { page, press } = device
  await visitor.row('Autumn Commitment').click()
  await press('Yes')
  await take('Ackermann Beverages - Cheese', '12')
  await page.locator('#btnVendor').click()
  await take('Bieri Beverages - Milk', '5')
  await showTab('Misc')
  await page.locator('#txtMemocom').fill('Before noon')
  const address = page.locator('#txtOrdEmailCom')
  expect([await address.inputValue(), await address.isDisabled()], 'the recap goes there unasked').toEqual([
    expect.stringContaining('@'), true,
  ])
  // The address was just found disabled, and `fill` waits for a field that can be edited, so this
  // tap has to come first.
  await page.getByText('eMail Order').click()
  await address.fill(ADDRESS)
}

it('a commitment of two vendors, signed without a network, reaches the office, and its recap the customer, once', async () => {
  const { page, press } = device
  await visitor.startVisit(STORE)
  await device.goOffline()
  await commit()
  await visitor.closePage()
  await showTab('Summary')
  expect(await lines().count()).toBe(2)
  await device.goBack()
  await device.isTold('Please Sign Commitment Survey')
  await press('OK')
  await device.sign()
  await visitor.row('Autumn Commitment').locator('.mark.complete').waitFor()

  // A word more needs no new signature, a quantity does.
  await visitor.row('Autumn Commitment').click()
  await showTab('Misc')
  await page.locator('#txtMemocom').fill('Before noon, please')
  await device.goBack()
  await visitor.checkStore()

  // The office stores it, and the device never hears of it.
  await company.setFault('dropped', 'newActivityResult')
  // This goes out through the test's own fetch, not through the device, and so reaches the office
  // although the device is offline.
  await visitor.endVisit()
  await device.logIn()
  // The message that says "synchronize now" is passed over, so that OK answers the one that
  // follows the failed sending.
  await device.message().filter({ hasNotText: 'synchronize now' }).waitFor()
  await press('OK')
  expect(await company.received('Mail')).toEqual([])
  // Without this the second sending would lose its answer too.
  await company.setFault('none')
  await press('Synchronize')
  await device.untilSynchronized()

  const results = await company.received('newActivityResult')
  // A commitment stored twice by the repeated sending would land in `others`, which must be empty.
  const [commitment, ...others] = results.filter((record) => field(record, 'cActivityTypeId') === '6')
  expect(others).toEqual([])
  expect(commitment).toContain('<th>sign</th><td><img src="data:image/png;base64,')
  expect([field(commitment, 'varVal2'), field(commitment, 'memo')]).toEqual([ADDRESS, 'Before noon, please'])
  // The brackets make the match a whole cell: 5 is not found in 15, nor 12 in 125.
  for (const quantity of ['12', '5']) expect(answersIn(commitment)).toContain(`>${quantity}<`)
  const [recap, ...more] = await company.received('Mail')
  expect(more).toEqual([])
  expect(recap).toContain(ADDRESS)
  const address = company.office.url + /href="([^"]+)"/.exec(recap)![1]
  const sent = await (await fetch(address)).text()
  // The recap is compared as raw HTML, hence the escaped ampersand in the store's name.
  for (const text of ['Aebi &amp; Arnold', 'Ackermann', 'Bieri', 'Before noon, please', 'data:image/png']) {
    expect(sent).toContain(text)
  }
})
