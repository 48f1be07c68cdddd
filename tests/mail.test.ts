/*
 * One device runs through a whole day of mail here, against a company of its own. The first mail
 * is compared with what the office received; the second, sent from the support page, carries a
 * link to a copy of the database. Between sending that copy and recovering it, the test opens one
 * more message, so the recovered state can be told from the current one. The steps build on one
 * another and can't be reordered.
 */
import { expect, it } from 'vitest'
import { config } from '../src/config'
import { useCompany, type Device } from './device'

const company = useCompany()

/** Opens the message of a subject, as its reader sees it. */
async function look({ page, goBack }: Device, subject: string, text: string): Promise<Buffer> {
  await page.locator('#messageList .listRow').filter({ hasText: subject }).click()
  await page.frameLocator('.message iframe').getByText(text).waitFor()
  const picture = await page.locator('.message iframe').screenshot()
  // The picture has to be taken before this, while the message is still on screen.
  await goBack()
  return picture
}

it('a mail arrives as it was written, and a copy of the database opens in its place', async () => {
  const device = await company().newDevice()
  const { page } = device
  await device.becomeReady()

  await page.locator('#menuTools').click()
  await page.locator('#ToolsList .listRow').filter({ hasText: 'New eMail' }).click()
  await page.locator('#toeMail').fill('anna@berg.example;kaethi@tal.example')
  await page.locator('#subjecteMail').fill('Käse & Brot')
  await page.locator('#txteMailMessage').fill('1+1 = 2 & mehr\n\nGrüsse')
  await device.press('Send')
  await device.isTold('eMail Sent!')
  await device.press('OK')
  const [mail] = await company().received('Mail')
  // The office holds the text as markup: "&" arrives as "&amp;", while umlauts, the plus sign and
  // the blank line stay as they were typed.
  for (const text of ['anna@berg.example;kaethi@tal.example', 'Käse &amp; Brot', '1+1 = 2 &amp; mehr\n\nGrüsse']) {
    expect(mail).toContain(text)
  }
  await device.goBack()

  await page.locator('#menuMessages').click()
  const holidays = await look(device, 'holidays', 'No deliveries')
  await page.getByText('Read', { exact: true }).waitFor()
  await device.goBack()

  await page.locator('#menuSupport').click()
  await page.locator('#Support .listRow').filter({ hasText: 'Database' }).click()
  // The desk may be closed by now.
  const form = page.locator('#txteMailMessage')
  // isVisible answers at once without waiting, so one of the two must be on screen before the next
  // line asks which.
  await form.or(page.locator('.messageBox')).first().waitFor()
  if (!(await form.isVisible())) await device.press('Yes')
  await form.fill('Issue: please look')
  await device.press('Send')
  await device.isTold('eMail Sent!')
  await device.press('OK')
  const [copy] = await company().received('Mail')
  // The link in the mail is a path, so the office's address goes in front of it.
  const address = company().office.url + /href="([^"]+)"/.exec(copy)![1]

  await page.locator('#menuMessages').click()
  await look(device, 'Winter range', 'Samples are ready')
  // Another message was shown in between, so equal pictures mean that this text was painted anew.
  expect(await look(device, 'holidays', 'No deliveries'), 'its text is painted').toEqual(holidays)
  await device.goBack()

  await page.locator('#menuTools').click()
  await page.locator('#ToolsList .listRow').filter({ hasText: 'Recover Database' }).click()
  await page.locator('#username').fill(config.recoveryUser)
  await page.locator('#txtPassword').fill(config.sampleAccount.password)
  await device.press('Login')
  await page.locator('#txtactNote').fill(address)
  await device.press('Save')
  await device.press('Yes')
  await device.isTold('The database is recovered')
  await device.press('OK')
  // When the copy was made, "holidays" had been read and "Winter range" had not; reading the
  // latter came afterwards and is undone, which leaves one unread.
  await expect.poll(() => page.locator('#menuMessages .counter').innerText()).toBe('1')
})
