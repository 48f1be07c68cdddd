import type { Locator } from 'playwright'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany, type Device } from './device'

const [MERCHANDISING, AUDIT] = [2, 3]
const STORE = 'Aebi & Arnold'
const IN_A_WEEK = new Date(Date.now() + 7 * 86_400_000).toLocaleDateString('sv-SE')

let company: Awaited<ReturnType<typeof openCompany>>
beforeAll(async () => void (company = await openCompany()))
afterAll(() => company.close())

async function newDevice(edition: number): Promise<Device> {
  const device = await company.newDevice({ edition })
  await device.context.grantPermissions(['camera', 'geolocation'])
  await device.becomeReady()
  return device
}

const popUp = ({ page }: Device): Locator => page.locator('dialog:modal').last()
const row = ({ page }: Device, list: string, name: string): Locator =>
  page.locator(`${list} .listRow`).filter({ hasText: name })
const showTab = ({ page }: Device, tabs: string, name: string): Promise<void> =>
  page.locator(tabs).getByText(name, { exact: true }).click()

async function startVisit(device: Device): Promise<void> {
  await device.openCustomers()
  await device.search(STORE)
  await device.page.locator('#custList .listRow').first().click()
  await device.press('Call')
  await row(device, '#activityList', 'Store Check').waitFor()
  // Until then a tap at the same place would be taken for the second half of the one before.
  await device.page.waitForTimeout(500)
  await device.press('START')
  await device.page.locator('#btnEndVisit:enabled').waitFor()
}

async function synchronize(device: Device): Promise<void> {
  await device.page.locator('#menuSynchronize').click()
  await device.press('Synchronize')
  await device.isTold('Finished Synchronization.')
  await device.press('OK')
  await device.goBack()
}

/** An answer that the auditor questions, with a note and a photo. */
async function findSomething(device: Device): Promise<void> {
  const { page, press } = device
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
  await popUp(device).getByRole('button', { name: 'Take Photo' }).click()
  await press('Save')
  await device.goBack()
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
    await startVisit(auditor)
    await auditor.goOffline()
    await findSomething(auditor)

    await row(auditor, '#activityList', 'Generate Audit Task').click()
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

    await auditor.context.setOffline(false)
    await page.locator('#btnEndVisit').click()
    await press('Yes')
    await auditor.isTold('Would you like to synchronize now?')
    await press('Yes')
    await auditor.logIn()
    await auditor.isTold('Finished Synchronization.')
    await press('OK')
    await auditor.goBack()
    const received = await Promise.all(
      ['newTask', 'newTaskDetail', 'newTaskFile', 'cTaskDetailFileXref', 'newTaskNote'].map(company.received),
    )
    expect(received.map((records) => records.length)).toEqual([1, 1, 1, 1, 1])
    expect(received[1][0]).toContain('Milk, since Monday')

    const manager = await newDevice(AUDIT)
    await manager.page.locator('#menuTasks').click()
    await row(manager, '#TaskList', 'Clean the milk shelf').click()
    await manager.press('START')
    await manager.page.getByRole('button', { name: 'END', exact: true, disabled: false }).click()
    await manager.isTold('Please update Task Details before completing!.')
    await manager.press('OK')
    await manager.press('Answer')
    await popUp(manager).getByRole('option', { name: 'Not cleaned' }).click()
    await manager.press('END')
    await manager.page.getByRole('button', { name: 'END', exact: true, disabled: true }).waitFor()
    await manager.goBack()
    await manager.goBack()
    await synchronize(manager)

    await synchronize(auditor)
    await page.locator('#menuTasks').click()
    await page.locator('#taskStatus').selectOption({ label: 'Completed' })
    await row(auditor, '#TaskList', 'Clean the milk shelf').click()
    await showTab(auditor, '#taskTabs', 'Notes')
    await expect
      .poll(() => page.locator('.taskNoteText').allInnerTexts())
      .toEqual(['Ending Task', 'Starting Task', 'Task Created'])
  },
)

it('merchandisers agree on a task with a customer', async () => {
  const device = await newDevice(MERCHANDISING)
  const { page, press } = device
  await startVisit(device)
  await showTab(device, '#visitTabs', 'Tasks')
  await press('Add')
  await page.locator('#taskName').fill('Bring a second display')
  await page.locator('#taskDue').fill('2020-01-01')
  await device.goBack()
  await device.isTold('Save Task Changes?')
  await press('Yes')
  await device.isTold('Please enter a valid due date!')
  await press('OK')
  expect(await page.locator('#taskName').inputValue()).toBe('Bring a second display')
  await page.locator('#taskDue').fill(IN_A_WEEK)
  await device.goBack()
  await press('Yes')
  await row(device, '#TaskList', 'Bring a second display').waitFor()
})
