import type { Locator } from 'playwright'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany, type Device } from './device'

const MERCHANDISING = 2
/** Their last visits found a competitor. */
const [STORE, OTHER_STORE] = ['Aebi & Arnold', 'Arnold Pizzeria']

let company: Awaited<ReturnType<typeof openCompany>>
let device: Device
beforeAll(async () => {
  company = await openCompany()
  device = await company.newDevice({ edition: MERCHANDISING })
  await device.context.grantPermissions(['camera', 'geolocation'])
  await device.becomeReady()
})
afterAll(() => company.close())

const popUp = (): Locator => device.page.locator('dialog:modal').last()
const row = (name: string): Locator => device.page.locator('#activityList .listRow').filter({ hasText: name })
const asks = (question: string): Promise<void> => popUp().getByText(question).first().waitFor()

async function type(number: string): Promise<void> {
  const names: Record<string, string> = { '.': 'Point' }
  for (const key of [...number, 'Enter'])
    await popUp()
      .getByRole('button', { name: names[key] ?? key, exact: true })
      .click()
}
async function write(text: string): Promise<void> {
  await popUp().getByRole('textbox').fill(text)
  await device.press('Done')
}
async function choose(...options: string[]): Promise<void> {
  for (const name of options) await popUp().getByRole('option', { name }).click()
}

async function startVisit(store: string): Promise<void> {
  await device.openCustomers()
  await device.search(store)
  await device.page.locator('#custList .listRow').first().click()
  await device.press('Call')
  await row('Store Check').waitFor()
  // Until then a tap at the same place would be taken for the second half of the one before.
  await device.page.waitForTimeout(500)
  await device.tapTwice('START')
  await device.page.locator('#btnEndVisit:enabled').waitFor()
}

/** What was recorded is kept within a second; until then the browser would ask before it closes. */
async function closePage(): Promise<void> {
  const { page } = device
  await expect
    .poll(() => page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true }))))
    .toBe(true)
  await page.reload()
}

/** Up to the synchronisation, which is offered. */
async function endVisit(): Promise<void> {
  await device.context.setOffline(false)
  await device.page.locator('#btnEndVisit').click()
  await device.press('Yes')
  await device.isTold('Would you like to synchronize now?')
  await device.press('Yes')
}

async function untilSynchronized(): Promise<void> {
  await device.isTold('Finished Synchronization.')
  await device.press('OK')
  await device.goBack()
}

/** A field of what the office received. */
const field = (record: string, name: string): string =>
  new RegExp(`<th>${name}</th><td>([^<]*)`).exec(record)?.[1] ?? ''
/** The cells of its lines, one after the other. */
const answersIn = (record: string): string => record.slice(record.lastIndexOf('<table>'))

/** In every way in which a question can be answered; `interrupt` comes in the middle. */
async function checkStore(interrupt?: () => Promise<void>): Promise<void> {
  const { press } = device
  await row('Store Check').click()
  await press('Yes')
  await type('12')
  await press('No')
  await write('Milk')
  await choose('Eye level')
  await choose('Poster', 'Display')
  await press('Done')
  await asks('Temperature of the cooler')
  await interrupt?.()
  await type('4.5')
  for (const document of ['Cheese guide', 'How to build a display']) {
    await device.isTold(document)
    await press('No')
  }
  await press('Take Photo')
  await popUp().getByRole('button', { name: 'Take Photo' }).waitFor()
  await device.tapTwice('Take Photo')
  await press('Save')
  await device.goBack()
  await write('More displays')
  await device.sign()
  await device.goBack()
  await row('Store Check').locator('.mark.complete').waitFor()
}

it('a visit without a network, with the page closed in the middle, reaches the office whole and once', async () => {
  const { page, press } = device
  await startVisit(STORE)
  await device.goOffline()
  await page.locator('#btnEndVisit').click()
  await device.isTold('Pending Activities!')
  await press('OK')
  await checkStore(async () => {
    await type('500')
    await device.isTold('out of range')
    await press('OK')
    await closePage()
    // The question is still there, with what was typed.
    const typed = popUp().getByRole('textbox')
    await expect.poll(() => typed.inputValue()).toBe('500')
    await typed.click()
    await press('Clear')
  })

  await row('Create Order').click()
  await page.getByRole('button', { name: /^Quantity \+1/ }).first().click()
  await closePage()
  await page.getByRole('button', { name: /^Quantity \+1/ }).first().waitFor()
  await device.goBack()
  await press('Yes')
  await row('Order #').waitFor()
  await endVisit()
  // No password outlives a reload.
  await device.logIn()
  await untilSynchronized()

  const [[visit, ...visits], [result, ...results], [photo, ...photos], [order, ...orders]] = await Promise.all(
    ['syncAccountStartTime', 'newActivityResult', 'newFile', 'newOrder'].map((kind) => company.received(kind)),
  )
  expect([visits, results, photos, orders]).toEqual([[], [], [], []])
  const id = field(visit, 'cAccountStartEndTimeId')
  expect(Number(id)).toBeGreaterThan(0)
  expect([
    field(result, 'cAccountStartEndTimeId'),
    field(photo, 'AccountStartEndTimeId'),
    field(order, 'accountStartEndTimeId'),
  ]).toEqual([id, id, id])
  expect(result).toContain('<th>sign</th><td><img src="data:image/png;base64,')
  const answers = answersIn(result)
  for (const answer of ['Yes', '12', 'No', 'Milk', 'Eye level', 'Poster,Display', '4.5', 'More displays'])
    expect(answers).toContain(`>${answer}<`)
})

it('an ad hoc survey is answered once from its history, and once anew', async () => {
  const { page, press } = device
  await startVisit(OTHER_STORE)
  await row('Competitor Seen').click()
  const found = page.locator('#adHocList .listRow')
  await found.first().click()
  await page.getByRole('button', { name: /^At what price/ }).click()
  await press('Clear')
  await type('2.5')
  await device.goBack()
  await press('Yes')
  await found.filter({ hasText: '2.5' }).waitFor()

  await press('New')
  await page.getByRole('button', { name: /^Which competitor/ }).click()
  await write('Seeland Mühle')
  await type('3')
  await device.goBack()
  await press('Yes')
  await found.filter({ hasText: 'Seeland' }).waitFor()
  expect(await found.count()).toBe(2)

  await device.goBack()
  await checkStore()
  await endVisit()
  await untilSynchronized()
  const results = (await company.received('newActivityResult')).filter((record) => field(record, 'cActivityId') === '7')
  expect(results.map((record) => Number(field(record, 'miscId')) > 0).toSorted()).toEqual([false, true])
})
