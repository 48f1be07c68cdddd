/*
 * Plays whole visits and compares what the office received with what was done in the store. Both
 * tests share one company and one device, so the second finds the first one's records there and
 * has to pick out its own. Each visit is started, broken by a reload, continued and ended; ending
 * it offers the synchronisation, and the records are read once that is through.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { answersIn, field, openMerchandising, type Merchandising } from './visitor'

/** Their last visits found a competitor. */
const [STORE, OTHER_STORE] = ['Aebi & Arnold', 'Arnold Pizzeria']

/**
 * The empty object only lets the names be declared here; `beforeAll` fills them before a test
 * reads them.
 */
let { company, device, visitor } = {} as Merchandising
beforeAll(async () => void ({ company, device, visitor } = await openMerchandising()))
afterAll(() => company.close())

it('a visit without a network, with the page closed in the middle, reaches the office whole and once', async () => {
  const { page, press } = device
  await visitor.startVisit(STORE)
  await device.goOffline()
  await page.locator('#btnEndVisit').click()
  // The visit can't be ended while its store check is open, and the refusal must leave it running.
  await device.isTold('Pending Activities!')
  await press('OK')
  // `checkStore` calls this when it has reached the temperature question, and goes on with 4.5
  // afterwards.
  await visitor.checkStore(async () => {
    await visitor.type('500')
    await device.isTold('out of range')
    await press('OK')
    await visitor.closePage()
    // The question is still there, with what was typed.
    const typed = visitor.popUp().getByRole('textbox')
    await expect.poll(() => typed.inputValue()).toBe('500')
    await typed.click()
    // The restored 500 has to go, or the 4.5 typed next would be added to it.
    await press('Clear')
  })

  await visitor.row('Create Order').click()
  await page
    .getByRole('button', { name: /^Quantity \+1/ })
    .first()
    .click()
  await visitor.closePage()
  await page.getByRole('button', { name: /^Quantity \+1/ }).first().waitFor()
  await device.goBack()
  await press('Yes')
  await visitor.row('Order #').waitFor()
  await visitor.endVisit()
  // No password outlives a reload.
  await device.logIn()
  await device.untilSynchronized()

  const [[visit, ...visits], [result, ...results], [photo, ...photos], [order, ...orders]] = await Promise.all(
    ['syncAccountStartTime', 'newActivityResult', 'newFile', 'newOrder'].map((kind) => company.received(kind)),
  )
  // Whatever follows the first record of each kind must be nothing, which means that none went up
  // twice. A record that never came is caught by the checks below, as `field` then yields an empty
  // string.
  expect([visits, results, photos, orders]).toEqual([[], [], [], []])
  const id = field(visit, 'cAccountStartEndTimeId')
  expect(Number(id)).toBeGreaterThan(0)
  // The three kinds spell the field differently, and `field` minds upper and lower case.
  expect([
    field(result, 'cAccountStartEndTimeId'),
    field(photo, 'AccountStartEndTimeId'),
    field(order, 'accountStartEndTimeId'),
  ]).toEqual([id, id, id])
  const positions = await company.received('syncGPSData')
  const ofVisit = positions.filter((position) => field(position, 'pkId') === id)
  // Exactly two positions belong to the visit. They are sorted because their order of arrival
  // doesn't matter.
  expect(ofVisit.map((position) => field(position, 'pkTypeId')).toSorted()).toEqual(['2', '3'])
  expect(result).toContain('<th>sign</th><td><img src="data:image/png;base64,')
  const answers = answersIn(result)
  for (const answer of ['Yes', '12', 'No', 'Milk', 'Eye level', 'Poster,Display', '4.5', 'More displays'])
    expect(answers).toContain(`>${answer}<`)
})

it('an ad hoc survey is answered once from its history, and once anew', async () => {
  const { page, press } = device
  await visitor.startVisit(OTHER_STORE)
  await visitor.row('Competitor Seen').click()
  // A locator is looked up anew at each use, so the same name serves for the list before and after
  // each save.
  const found = page.locator('#adHocList .listRow')
  await found.first().click()
  await page.getByRole('button', { name: /^At what price/ }).click()
  await press('Clear')
  await visitor.type('2.5')
  await device.goBack()
  await press('Yes')
  await found.filter({ hasText: '2.5' }).waitFor()

  await press('New')
  await page.getByRole('button', { name: /^Which competitor/ }).click()
  await visitor.write('Seeland Mühle')
  await visitor.type('3')
  await device.goBack()
  await press('Yes')
  await found.filter({ hasText: 'Seeland' }).waitFor()
  // Read only after the new row has appeared, since `count` itself doesn't wait.
  expect(await found.count()).toBe(2)

  await device.goBack()
  await visitor.closePage()
  // The reload has left the visit, and the pending button leads back into it.
  await page.locator('#pendingBtn').filter({ hasText: OTHER_STORE }).click()
  await visitor.checkStore()
  await visitor.endVisit()
  await device.logIn()
  await device.untilSynchronized()
  // The store checks send records of the same kind, so the survey's own are chosen by their
  // activity.
  const results = (await company.received('newActivityResult')).filter((record) => field(record, 'cActivityId') === '7')
  // One result carries a positive `miscId` and the other doesn't; an empty field becomes 0 and
  // gives false. Sorting puts false first, whichever came up first.
  expect(results.map((record) => Number(field(record, 'miscId')) > 0).toSorted()).toEqual([false, true])
})
