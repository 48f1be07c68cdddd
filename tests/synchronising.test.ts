/*
 * Breaks synchronisation at different moments and checks that the next attempt completes it.
 * Faults are set at the office for one table or one procedure, and lifted again before the attempt
 * that must succeed. Three tests break a download, by a bad answer, a lost line or a reload; the
 * last one loses the answer to an upload, where the danger is a double record.
 */
import { expect, it } from 'vitest'
import { useCompany } from './device'

const company = useCompany()
const FINISHED = 'Finished Synchronization.'

it('a download that fails says so, and the next one brings everything', async () => {
  await company().setFault('notJson', 'cAccount')
  const device = await company().newDevice()
  await device.setUp()
  await device.press('START')
  expect(await device.message().innerText()).not.toContain(FINISHED)
  await device.press('OK')
  await company().setFault('none')
  await device.press('START')
  await device.isTold(FINISHED)
})

it('a first synchronisation goes on where the line was lost, and says what it waits for', async () => {
  await company().setFault('slow', 'cItem')
  const device = await company().newDevice()
  await device.setUp()
  // The wait is set up before START, or the request could pass unseen. Requests without a body
  // give null here and count as no match.
  const isAsked = device.page.waitForRequest((request) => !!request.postData()?.includes('table=cItem'))
  await device.press('START')
  await isAsked
  await device.context.setOffline(true)
  await device.page.getByRole('status').filter({ hasText: 'The connection was lost' }).waitFor()
  // The fault goes while the device is still offline, so what it asks for after its return is no
  // longer slowed down.
  await company().setFault('none')
  await device.context.setOffline(false)
  await device.isTold(FINISHED)
})

it("a reload in the middle of a download loses nothing that the next one doesn't bring", async () => {
  await company().setFault('slow', 'cAccount')
  const device = await company().newDevice()
  await device.setUp()
  const isAsked = device.page.waitForRequest((request) => !!request.postData()?.includes('table=cAccount'))
  await device.press('START')
  await isAsked
  await device.page.reload()
  await company().setFault('none')
  await device.openCustomers()
  await device.isTold('Please Synchronize before continuing!')
  await device.press('OK')
  await device.logIn()
  await device.press('START')
  await device.isTold(FINISHED)
})

it('a note whose answer was lost before the page was closed goes up again, and the office has it once', async () => {
  const device = await company().newDevice()
  const { page, press } = device
  await device.becomeReady()
  await device.openCustomers()
  await page.locator('#custList').getByRole('button').first().click()
  await page.locator('#btnCuDtNotes').click()
  await press('New Note')
  await page.locator('#txtactNote').fill('Ring at the back door')
  await press('Save')
  await page.locator('#NotesList').getByText('Ring at the back door').waitFor()

  const sendAfterReload = async (): Promise<void> => {
    await page.reload()
    await page.locator('#menuSynchronize').click()
    await device.logIn()
    await press('Synchronize')
  }
  const notes = async (): Promise<number> => (await company().received('syncNote')).length
  await company().setFault('dropped', 'syncNote')
  await sendAfterReload()
  // The office has recorded the note although the device got no answer. Only then is the fault
  // lifted, so the next upload is a true repetition.
  await expect.poll(notes).toBe(1)
  await company().setFault('none')
  await sendAfterReload()
  await device.isTold(FINISHED)
  // Still one: the same note sent again must not become a second record.
  expect(await notes()).toBe(1)
})
