/*
 * Plays a change of user on one device while work is still open, and checks on the office's side
 * that nothing of it gets through. Each test opens some work, brings up the support request over
 * it, and lets "manager" log in there through takeOver, which confirms that the previous database
 * is deleted. Then it synchronizes as the new user and looks at what the office has received.
 */
import { expect, it } from 'vitest'
import { TABLET, useCompany, type Device } from './device'
import { visitorWith } from './visitor'

const company = useCompany()

/** Support is asked over whatever is on the screen. */
async function askForCall({ page, press, message }: Device): Promise<void> {
  // Depending on the state of the login, the tap leads to the login form, the mail form or a
  // question, so whichever comes first ends the wait.
  await page.locator('#menuSupport').click()
  await page.locator('#Support .listRow').filter({ hasText: 'call back' }).click()
  await page.locator('#loginForm[open], #eMail[open], .messageBox').first().waitFor()
  // The desk may be closed by now.
  if (await message().isVisible()) await press('Yes')
}

async function takeOver(device: Device): Promise<void> {
  await device.logIn(undefined, 'manager')
  await device.isTold('Previous Database will be deleted!')
  await device.press('Yes')
  await expect.poll(device.title).toBe('Synchronize')
  expect(await device.page.locator('dialog:modal').count()).toBe(0)
}

/** What the office's own page says of orders that somebody picks. */
async function picksHeld(): Promise<string[]> {
  // Cuts the page at its table rows and keeps those of orders being picked: one entry for each
  // such row, and an empty list when all are free.
  const page = await (await fetch(`${company().office.url}/office`)).text()
  return page.split('<tr>').filter((row) => row.includes('Being picked'))
}

/** Longer than copies of open work take to follow. */
const A_WHILE = 2500

it('whoever logs in next finds nothing of an open visit and its order, and can send nothing of them', { timeout: 300_000 }, async () => {
  const device = await company().newDevice({ edition: 2, viewport: TABLET })
  const { page, press } = device
  const visitor = visitorWith(device)
  await device.becomeReady()
  await visitor.startVisit('Aebi & Arnold')
  await visitor.row('Create Order').click()
  const more = page.getByRole('button', { name: /^Quantity \+1/ }).first()
  await more.click()
  // Without the password that the page knew.
  await visitor.closePage()
  await more.waitFor()
  await askForCall(device)
  await takeOver(device)

  await page.waitForTimeout(A_WHILE)
  // Listened for before OK is pressed, since the page may load again before a later listener is
  // there.
  const restarted = page.waitForEvent('load')
  await press('START')
  await device.isTold('Finished Synchronization.')
  await press('OK')
  await restarted
  await device.openCustomers()
  // count doesn't wait, so the list must be on the screen before the absence of the pending button
  // means anything.
  await page.locator('#custList .listRow').first().waitFor()
  expect(await page.locator('#pendingBtn').count()).toBe(0)
  await page.locator('#menuSynchronize').click()
  await device.logIn(undefined, 'manager')
  await press('Synchronize')
  await device.isTold('Finished Synchronization.')
  expect(await Promise.all(['newOrder', 'syncAccountStartTime'].map(company().received))).toEqual([[], []])
})

it('a pick is free for others, and a mail goes to nobody, once somebody else has logged in', { timeout: 300_000 }, async () => {
  const device = await company().newDevice({ edition: 4, viewport: TABLET })
  const { page, press } = device
  await device.becomeReady()
  const orders = page.locator('#warehouseOrders .listRow')
  await page.locator('#menuPicking').click()
  // Kept to compare with the end: after the change of user the first order must read as it did
  // before the pick.
  const order = await orders.first().innerText()
  await orders.first().click()
  await press('PICK')
  await page.getByRole('button', { name: /^\+1/ }).first().click()
  expect(await picksHeld()).toHaveLength(1)
  await askForCall(device)
  await page.locator('#phoneeMail').fill('044 555 01 80')
  await page.locator('#txteMailMessage').fill('Issue: the scanner is slow')
  // After two hours a login has ended.
  await page.clock.setSystemTime(Date.now() + 3 * 3_600_000)
  await press('Send')
  await takeOver(device)

  await expect.poll(picksHeld).toEqual([])
  // Gives a copy of the open work time to arrive, if one were still on its way, before the reload
  // would bring it back.
  await page.waitForTimeout(A_WHILE)
  await page.reload()
  await page.locator('#menuSynchronize').click()
  await device.logIn(undefined, 'manager')
  await press('START')
  await device.isTold('Finished Synchronization.')
  await press('OK')
  await page.locator('#menuPicking').click()
  await expect.poll(() => orders.first().innerText()).toBe(order)
  expect(await company().received('Mail')).toEqual([])
})
