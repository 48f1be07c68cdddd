import { expect, it } from 'vitest'
import { TABLET, useCompany, type Device } from './device'

const company = useCompany()

/** Has come with the synchronisation. */
const greeting = 'Good morning! Call me when you are on the road.'
const bubbles = ({ page }: Device): Promise<string[]> => page.locator('#Chat .bubble p').allInnerTexts()
async function say({ page, press }: Device, text: string): Promise<void> {
  await page.getByPlaceholder('Enter Message').fill(text)
  await press('SEND')
}

it('colleagues write to each other, also after a lost network and a closed app', async () => {
  const [tablet, phone] = [await company().newDevice({ viewport: TABLET }), await company().newDevice()]
  await tablet.becomeReady()
  // The first login brings the keys of the channel, and joins it.
  await phone.becomeReady('manager')

  await tablet.page.locator('#menuChat').click()
  await tablet.page.locator('#Chat .listRow').click()
  await say(tablet, 'Is the truck back? 50% & more')
  await expect.poll(() => bubbles(tablet)).toEqual([greeting, 'Is the truck back? 50% & more'])

  await phone.page.locator('#btnChatOn').click()
  await expect.poll(() => bubbles(phone)).toEqual(['Is the truck back? 50% & more'])
  await say(phone, 'At four')
  await expect.poll(() => bubbles(tablet)).toEqual([greeting, 'Is the truck back? 50% & more', 'At four'])

  // The panel lies beside the work: a step back closes it first.
  await tablet.page.goBack()
  await tablet.page.locator('#Chat').waitFor({ state: 'hidden' })
  await tablet.page.locator('#menuChat').click()

  // Whoever looks something up finds the way back, and what they had begun to write.
  const field = phone.page.getByPlaceholder('Enter Message')
  await field.fill('And the invoice')
  await phone.press('Done')
  await phone.page.locator('#btnChatOn').click()
  await field.press('End')
  await field.pressSequentially(' too?')
  // By the page's own clock: what is written is kept half a second behind.
  await phone.page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 1500)))
  await phone.page.goto('about:blank')
  await say(tablet, 'Thank you')
  await expect.poll(() => bubbles(tablet)).toHaveLength(4)
  const officePage = async (): Promise<string> => (await fetch(`${company().office.url}/office`)).text()
  await expect.poll(async () => (await officePage()).match(/chat from demo to manager/g)).toHaveLength(1)
  await phone.start()
  await phone.page.locator('#btnChatOn').click()
  await expect.poll(() => bubbles(phone)).toEqual(['Is the truck back? 50% & more', 'At four', 'Thank you'])
  expect(await field.inputValue()).toBe('And the invoice too?')

  await tablet.context.setOffline(true)
  await say(tablet, 'Not yet')
  await tablet.isTold('Connection error!')
  await tablet.press('OK')
  expect(await tablet.page.getByPlaceholder('Enter Message').inputValue()).toBe('Not yet')
  await say(phone, 'See you')
  await tablet.context.setOffline(false)
  await expect.poll(() => bubbles(tablet)).toHaveLength(5)
})
