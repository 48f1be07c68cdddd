import type { Page } from 'playwright'
import { expect, it } from 'vitest'
import { companies } from '../backoffice/companies'
import { config } from '../src/config'
import { TABLET, useCompany, type Device } from './device'

const company = useCompany()
const AGENT = config.recoveryUser

/** The office's page, open for the whole session, with an agent who helps one user. */
async function openDesk(userName: string) {
  const page: Page = await (await company().newDevice({ viewport: TABLET })).context.newPage()
  await page.goto(`${company().office.url}/office?company=${companies.usual.cAccountId}`)
  await page.locator('#deskMe').selectOption(AGENT)
  await page.locator('#deskPartner').selectOption(userName)
  const picture = page.locator('#deskScreen')
  return {
    page,
    state: () => page.locator('#deskState').innerText(),
    press: (name: string) => page.getByRole('button', { name, exact: true }).click(),
    /** The size of the picture tells one screen from another; 0 while there is none. */
    screen: () => picture.evaluate(async (image: HTMLImageElement) =>
      (image.hidden ? 0 : (await (await fetch(image.src)).arrayBuffer()).byteLength)),
  }
}
type Desk = Awaited<ReturnType<typeof openDesk>>

async function share(device: Device, desk: Desk): Promise<void> {
  await desk.press('Ask to see the screen')
  await device.isTold(`${AGENT} is requesting view access, allow?`)
  await device.press('Yes')
  await expect.poll(desk.state).toBe('Connected')
}

it('support sees the screen that the user shows, until either of them ends it', async () => {
  const [phone, tablet] = [await company().newDevice(), await company().newDevice({ viewport: TABLET })]
  // The first login joins the channel: no restart is needed.
  await phone.becomeReady()
  await tablet.becomeReady('manager')
  const [first, second] = [await openDesk('demo'), await openDesk('manager')]

  await first.press('Ask to see the screen')
  await phone.isTold(`${AGENT} is requesting view access, allow?`)
  await phone.press('No')
  await expect.poll(first.state).toBe('Refused')
  // For a minute nobody is asked again.
  await phone.page.evaluate(() => {
    const now = performance.now.bind(performance)
    performance.now = () => now() + 60_000
  })
  await share(phone, first)
  await share(tablet, second)

  const home = await first.screen()
  await phone.page.locator('#menuCustomers').tap()
  await expect.poll(first.screen).not.toBe(home)

  await phone.page.locator('#btnSupport').tap()
  await phone.press('Disconnect')
  await phone.press('Yes')
  await expect.poll(first.state).toBe('Ended by the user')
  await phone.page.locator('#btnSupport').waitFor({ state: 'detached' })

  // The colleague's session goes on.
  const before = await second.screen()
  await tablet.page.locator('#menuCustomers').tap()
  await expect.poll(second.screen).not.toBe(before)
  await second.press('End')
  await tablet.page.locator('#btnSupport').waitFor({ state: 'detached' })

  // Nobody is asked what was asked of a closed app.
  await phone.page.goto('about:blank')
  await first.press('Ask to see the screen')
  await phone.start()
  await phone.page.locator('#menuCustomers').waitFor()
  await first.page.locator('#deskMessage').fill('Are you back?')
  await first.press('Send')
  await phone.page.locator('#btnChatOn').waitFor()
  expect(await phone.message().count()).toBe(0)
})
