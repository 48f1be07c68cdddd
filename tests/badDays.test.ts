/*
 * Runs the app against an office that fails on purpose: wrong numbers and passwords, broken, slow
 * or lost replies, reloads and closed tabs. One company serves the whole file, while each test
 * gets new devices. setFault makes the office misbehave, in most tests for one named request,
 * until it is set to "none". The tests then check what the user is told, that the next try works,
 * and what the office finally holds.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest'
import { openCompany, type Device } from './device'

let company: Awaited<ReturnType<typeof openCompany>>
const devices: Device[] = []
beforeAll(async () => void (company = await openCompany()))
afterAll(() => company.close())
afterEach(async () => {
  // The company is shared, so a fault left by a failed test would spoil the ones after it.
  await company.setFault('none')
  // splice empties the list and hands over what was in it, so no context is closed a second time
  // after the next test.
  for (const { context } of devices.splice(0)) await context.close()
})

async function newDevice(): Promise<Device> {
  const device = await company.newDevice()
  devices.push(device)
  await device.start()
  return device
}

const text = (device: Device) => device.message().innerText()

/**
 * Leaves the device logged in, with nothing downloaded yet. A fault for a download can therefore
 * be set before this, as long as set-up and login don't use that request.
 */
async function readyToSynchronise(): Promise<Device> {
  const device = await newDevice()
  await device.enterAccount()
  await device.finishSetUp()
  await device.logIn()
  return device
}

describe('at set-up', () => {
  it('an unknown company number leads back to the account page', async () => {
    const device = await newDevice()
    await device.enterAccount('9999')
    await expect.poll(() => text(device)).toContain('Error! Invalid Customer Account Number.')
    await device.press('OK')
    await device.page.getByLabel('Customer #').fill('4711')
    await device.press('Next')
    await device.page.getByText('Customer Template').waitFor()
  })

  it.each([
    ['silence of the network', 'error', 'Error Connecting: '],
    ['an empty reply', 'empty', 'Error Connecting: '],
    ['a reply that is no JSON', 'notJson', 'Error Connecting: '],
  ] as const)('%s is told in the system\'s words, and the next try works', async (_, fault, words) => {
    // Limited to the "cfg" request and set before the device starts, so that the first attempt at
    // set-up meets it.
    await company.setFault(fault, 'cfg')
    const device = await newDevice()
    await device.enterAccount()
    await expect.poll(() => text(device)).toContain(words)
    await device.press('OK')
    await company.setFault('none')
    // The number isn't typed again: after a failed connection, Next alone has to be enough.
    await device.press('Next')
    await device.page.getByText('Customer Template').waitFor()
  })
})

it('a wrong password is refused with the office\'s reason, and the right one works', async () => {
  const device = await newDevice()
  await device.enterAccount()
  await device.finishSetUp()
  await device.logIn('4321')
  await expect.poll(() => text(device)).toContain('Wrong user name or password.')
  await device.press('OK')
  await device.logIn()
  await device.page.getByRole('button', { name: 'START' }).waitFor()
})

it('a download that fails says so, and the next one brings everything', async () => {
  await company.setFault('notJson', 'cAccount')
  const device = await readyToSynchronise()
  await device.synchronise()
  // The wording of the failure is left open. What counts is that a message comes and that it
  // doesn't claim success.
  await expect.poll(() => text(device), { timeout: 30_000 }).not.toContain('Finished Synchronization.')
  await device.press('OK')
  await company.setFault('none')
  await device.synchronise()
  await expect.poll(() => text(device), { timeout: 30_000 }).toContain('Finished Synchronization.')
})

it('a reload in the middle of a download loses nothing that the next one doesn\'t bring', async () => {
  await company.setFault('slow', 'cAccount')
  const device = await readyToSynchronise()
  await device.synchronise()
  // Half a second is enough for the slowed download to have begun, and the reload then cuts it
  // off. The half-filled device has to ask for a new synchronization before it opens the
  // customers.
  await device.page.waitForTimeout(500)
  await device.page.reload()
  await company.setFault('none')
  await device.page.locator('#menuCustomers').click()
  await expect.poll(() => text(device)).toContain('Please Synchronize before continuing!')
  await device.press('OK')
  await device.logIn()
  await device.synchronise()
  await expect.poll(() => text(device), { timeout: 30_000 }).toContain('Finished Synchronization.')
})

it('a tab that is closed between sending and answering sends nothing twice', async () => {
  const device = await readyToSynchronise()
  const { page, press } = device
  const finished = () => expect.poll(() => text(device), { timeout: 30_000 }).toContain('Finished Synchronization.')
  await device.synchronise()
  await finished()
  await press('No')
  await device.goHome()
  await device.openCustomers()
  await page.locator('#custList').getByRole('button').first().click()
  await page.locator('#btnCuDtNotes').click()
  await press('New Note')
  await page.locator('#txtactNote').fill('Ring at the back door')
  await press('Save')
  await page.locator('#NotesList').getByText('Ring at the back door').waitFor()

  // A reload ends the login, so each attempt has to log in again before it can send.
  const sendAfterReload = async (): Promise<void> => {
    await page.reload()
    await page.locator('#menuSynchronize').click()
    await device.logIn()
    await press('Synchronize')
  }
  await company.setFault('slow', 'syncNote')
  await sendAfterReload()
  // This text shows that the note is being sent. The reload that follows falls between the sending
  // and the slow answer, so the device can't know whether the office has the note.
  await page.getByText('Note: -1').waitFor()
  await company.setFault('none')
  await sendAfterReload()
  await finished()
  const office = await (await page.request.get(new URL('/office', page.url()).href)).text()
  // One note cuts the page into two pieces, a note sent twice would make three.
  expect(office.split('<b>syncNote</b>')).toHaveLength(2)
})

describe('a document', () => {
  const title = ({ page }: Device) => page.locator('#navigationBar h1').innerText()
  const showTab = ({ page }: Device, name: string) => page.locator('#orderTabs label', { hasText: name }).click()

  // Brings a new device to a document for the first customer found, with butter and the keys 5 and
  // Enter on the keypad, and leaves it on the Total tab, where the document can be saved or sent.
  async function takeDocument(menu: string): Promise<Device> {
    const device = await company.newDevice()
    devices.push(device)
    await device.becomeReady()
    const { page } = device
    await page.locator(menu).click()
    await page.locator('#btnAcctSearch').click()
    await page.locator('#custList .listRow').first().click()
    await page.locator('#btnItemSearch').click()
    await page.locator('#txtProductFilterBy').fill('Butter')
    await page.locator('#ItemList .listRow').filter({ hasText: 'Butter' }).first().click()
    for (const key of ['5', 'Enter']) await page.getByRole('group', { name: 'Keypad' }).getByRole('button', { name: key, exact: true }).click()
    await showTab(device, 'Total')
    return device
  }

  it('is approved by nobody who only tapped twice on its button', async () => {
    const device = await takeDocument('#menuNewInvoice')
    // The second tap may land where the question has just appeared. The title must still be that
    // of a new invoice, and a number comes after the deliberate Yes.
    await device.tapTwice('Save')
    await expect.poll(() => text(device)).toContain('Continue Invoice Approval?')
    expect(await title(device)).toBe('New Invoice')
    await device.press('Yes')
    await expect.poll(() => title(device)).toMatch(/^# \d+$/)
  })

  it('whose answer was lost is changed and sent again: the office has it once, as it is now', async () => {
    const device = await takeDocument('#menuNewOrder')
    const { page } = device
    // The answer gets lost, so the device reports an error although the order may have arrived.
    // Sending again must then replace the order and not add another.
    await company.setFault('dropped', 'newOrder')
    await device.tapTwice('Send')
    await expect.poll(() => text(device)).toContain('Connection error!')
    await device.press('OK')
    await company.setFault('none')
    await showTab(device, 'Misc')
    await page.locator('textarea:visible').fill('Ring at the back door')
    await showTab(device, 'Total')
    await device.tapTwice('Send')
    await expect.poll(() => title(device), { timeout: 15_000 }).toMatch(/^Order# \d+$/)
    const office = await (await page.request.get(new URL('/office', page.url()).href)).text()
    // The piece before the first order is dropped, which leaves one piece per order. A list of
    // exactly one that contains the new text rules out both a duplicate and the old version.
    const orders = office.split('<b>newOrder</b>').slice(1)
    expect(orders).toEqual([expect.stringContaining('Ring at the back door')])
  })
})

it('a second tab is told, and works once the first one is closed', async () => {
  const device = await newDevice()
  await device.page.getByRole('button', { name: 'Next' }).waitFor()
  // A page in the same context shares the storage of the first one, as a second tab of the same
  // browser does.
  const second = await device.context.newPage()
  await second.goto(device.page.url())
  await second.getByText('is open in another tab or window').waitFor()
  await device.page.close()
  await second.getByRole('button', { name: 'Try again' }).click()
  await second.getByRole('button', { name: 'Next' }).waitFor()
})
