/*
 * Follows a task from the device that creates it, through the office, to a second device that
 * completes it, and back. Both tests start a visit, go offline, write the task and let the end of
 * the visit offer the synchronisation. The second device is made only after that, so its first
 * download already holds the task. It then synchronises before the first device does, as the
 * office is the only link between them. The final list of notes shows that every step has come
 * back.
 */
import type { Locator } from 'playwright'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany, type Device } from './device'
import { visitorWith } from './visitor'

const [MERCHANDISING, AUDIT] = [2, 3]
const STORE = 'Aebi & Arnold'
/**
 * The Swedish locale writes year-month-day, the form that a date field accepts. The day is the
 * local one, which `toISOString` would not give around midnight.
 */
const IN_A_WEEK = new Date(Date.now() + 7 * 86_400_000).toLocaleDateString('sv-SE')

let company: Awaited<ReturnType<typeof openCompany>>
// One company serves both tests. The first counts exactly what the office received, so a test put
// before it that sends tasks would upset its numbers.
beforeAll(async () => void (company = await openCompany()))
afterAll(() => company.close())

async function newDevice(edition: number): Promise<Device> {
  const device = await company.newDevice({ edition })
  // Granted before the app runs, so no permission prompt can hold up the camera or the position
  // later on.
  await device.context.grantPermissions(['camera', 'geolocation'])
  await device.becomeReady()
  return device
}

/**
 * `visitorWith` keeps no state of its own, so making a new one for each call is harmless: it looks
 * at the same page.
 */
const popUp = (device: Device): Locator => visitorWith(device).popUp()
const row = ({ page }: Device, list: string, name: string): Locator =>
  page.locator(`${list} .listRow`).filter({ hasText: name })
const showTab = ({ page }: Device, tabs: string, name: string): Promise<void> =>
  page.locator(tabs).getByText(name, { exact: true }).click()

/** An answer that the auditor questions, with a note and a photo. */
async function findSomething(device: Device): Promise<void> {
  const { page, press } = device
  // Opening the check brings up its first question at once. That one is cancelled, because only
  // the audit question further down matters here.
  await row(device, '#activityList', 'Store Check').click()
  await popUp(device).getByText('Is the shelf filled?').waitFor()
  await press('Cancel')
  await page
    .getByRole('button', { name: /^Audit/ })
    .first()
    .click()
  await popUp(device).getByRole('option', { name: 'Why is the shelf not clean?' }).click()
  await press('Done')
  await page.getByRole('button', { name: 'Note', exact: true }).first().click()
  await popUp(device).getByRole('textbox').fill('Milk, since Monday')
  await press('Save')
  await page.getByRole('button', { name: 'Take Photo', exact: true }).first().click()
  await page.locator('#Camera').waitFor()
  await press('Take Photo')
  // The page and the dialog both have a button of this name. The press before opens the dialog,
  // and this one, looked up inside it, takes the picture.
  await popUp(device).getByRole('button', { name: 'Take Photo' }).click()
  await press('Save')
  await device.goBack()
  // The second step back ends at the list of activities, where the caller goes on.
  await device.goBack()
}

/** Two devices are set up, and synchronise five times. */
const PATIENCE = 300_000

it(
  'a finding becomes a task without a network, and whoever settles it tells the first device',
  { timeout: PATIENCE },
  async () => {
    const auditor = await newDevice(AUDIT)
    const { page, press } = auditor
    const visitor = visitorWith(auditor)
    await visitor.startVisit(STORE)
    await auditor.goOffline()
    await findSomething(auditor)

    await row(auditor, '#activityList', 'Generate Audit Task').click()
    // An emptied summary must be refused, and the form must stay open for the real one.
    await page.locator('#taskName').fill('')
    await press('Save')
    await auditor.isTold('Please enter task summary!')
    await press('OK')
    await page.locator('#taskName').fill('Clean the milk shelf')
    await page.locator('#taskDue').fill(IN_A_WEEK)
    // What was typed is kept within a second; until then the browser would ask before it closes.
    await expect
      .poll(() => page.evaluate(() => dispatchEvent(new Event('beforeunload', { cancelable: true }))))
      .toBe(true)
    await page.reload()
    await expect.poll(() => page.locator('#taskName').inputValue()).toBe('Clean the milk shelf')
    await press('Save')
    await showTab(auditor, '#taskTabs', 'Notes')
    await page.locator('#taskNotes').getByText('Task Created').waitFor()
    await auditor.goBack()
    await row(auditor, '#activityList', 'Task #').waitFor()

    // This also brings the network back. The reload above has cost the password, hence the login
    // that follows.
    await visitor.endVisit()
    await auditor.logIn()
    await auditor.untilSynchronized()
    const received = await Promise.all(
      ['newTask', 'newTaskDetail', 'newTaskFile', 'cTaskDetailFileXref', 'newTaskNote'].map(company.received),
    )
    // `Promise.all` keeps the order of the names, so each 1 belongs to the name at its place, and
    // `received[1]` below is the detail with the auditor's note.
    expect(received.map((records) => records.length)).toEqual([1, 1, 1, 1, 1])
    expect(received[1][0]).toContain('Milk, since Monday')

    const manager = await newDevice(AUDIT)
    await manager.page.locator('#menuTasks').click()
    await row(manager, '#TaskList', 'Clean the milk shelf').click()
    await manager.press('START')
    // The button is there before it can be used. Asking for the enabled one waits until START has
    // taken effect.
    await manager.page.getByRole('button', { name: 'END', exact: true, disabled: false }).click()
    // A task with an open detail can't be ended. The answer given next is what makes the second
    // END succeed.
    await manager.isTold('Please update Task Details before completing!.')
    await manager.press('OK')
    await manager.press('Answer')
    await popUp(manager).getByRole('option', { name: 'Not cleaned' }).click()
    await manager.press('END')
    await manager.page.getByRole('button', { name: 'END', exact: true, disabled: true }).waitFor()
    await manager.goBack()
    await manager.goBack()
    // This must come before the auditor synchronises, or there would be nothing new to fetch.
    await manager.synchronize()

    await auditor.synchronize()
    await page.locator('#menuTasks').click()
    await page.locator('#taskStatusFilter').selectOption({ label: 'Completed' })
    await row(auditor, '#TaskList', 'Clean the milk shelf').click()
    await showTab(auditor, '#taskTabs', 'Notes')
    // The newest note stands first, so the list reads backwards: created, started, ended.
    await expect
      .poll(() => page.locator('.taskNoteText').allInnerTexts())
      .toEqual(['Ending Task', 'Starting Task', 'Task Created'])
  },
)

it('merchandisers agree on a task with a customer, and whoever does it tells the first device', { timeout: PATIENCE }, async () => {
  const device = await newDevice(MERCHANDISING)
  const { page, press } = device
  const visitor = visitorWith(device)
  await visitor.startVisit(STORE)
  await device.goOffline()
  await showTab(device, '#visitTabs', 'Tasks')
  await press('Add')
  await page.locator('#taskName').fill('Bring a second display')
  // A day long past. Leaving the form offers to save, and the save must then fail without losing
  // the form.
  await page.locator('#taskDue').fill('2020-01-01')
  await device.goBack()
  await device.isTold('Save Task Changes?')
  await press('Yes')
  await device.isTold('Please enter a valid due date!')
  await press('OK')
  // The name is still there after the refusal, so only the date has to be put right.
  expect(await page.locator('#taskName').inputValue()).toBe('Bring a second display')
  await page.locator('#taskDue').fill(IN_A_WEEK)
  await device.goBack()
  await press('Yes')
  await row(device, '#TaskList', 'Bring a second display').waitFor()

  await showTab(device, '#visitTabs', 'Activities')
  // A visit with pending activities can't be ended, so the store check is done first, although
  // this test is about the task.
  await visitor.checkStore()
  await visitor.endVisit()
  await device.untilSynchronized()

  const colleague = await newDevice(MERCHANDISING)
  await colleague.page.locator('#menuTasks').click()
  await row(colleague, '#TaskList', 'Bring a second display').click()
  await colleague.press('START')
  // Waits until the start is recorded. The note typed next then falls between start and end, which
  // the order at the bottom relies on.
  await colleague.page.getByRole('button', { name: 'END', exact: true, disabled: false }).waitFor()
  await showTab(colleague, '#taskTabs', 'Notes')
  await colleague.press('Add')
  await popUp(colleague).getByRole('textbox').fill('Stands beside the till')
  await colleague.press('Save')
  await showTab(colleague, '#taskTabs', 'Task')
  await colleague.press('END')
  await colleague.page.getByRole('button', { name: 'END', exact: true, disabled: true }).waitFor()
  await colleague.goBack()
  await colleague.goBack()
  await colleague.synchronize()

  await device.synchronize()
  await page.locator('#menuTasks').click()
  await page.locator('#taskStatusFilter').selectOption({ label: 'Completed' })
  await row(device, '#TaskList', 'Bring a second display').click()
  await showTab(device, '#taskTabs', 'Notes')
  await expect
    .poll(() => page.locator('.taskNoteText').allInnerTexts())
    .toEqual(['Ending Task', 'Stands beside the till', 'Starting Task', 'Task Created'])
})
