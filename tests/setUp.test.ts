/*
 * Starts fresh devices under bad conditions and checks that the app says what is wrong and then
 * gets going. The first tests walk the set-up from account number to password, giving a bad answer
 * first and a good one after it on the same page. The later ones disturb the browser itself: lost
 * files, hurried back presses, a second tab, blocked storage. Each test takes its own device from
 * `company()`, and whatever disturbs the start is put in place before `start()`.
 */
import { describe, expect, it } from 'vitest'
import { useCompany } from './device'

const company = useCompany()

describe('a new device', () => {
  it('is led back to the account page by an unknown company number', async () => {
    const device = await company().newDevice()
    await device.start()
    await device.enterAccount('9999')
    await device.isTold('Error! Invalid Customer Account Number.')
    await device.press('OK')
    await device.page.getByLabel('Customer #').fill('4711')
    await device.press('Next')
    await device.page.getByText('Customer Template').waitFor()
  })

  const faults = ['error', 'empty', 'notJson'] as const
  it.each(faults)('is told of a failure (%s), and the next try works', async (fault) => {
    // The fault must stand before the device asks, and it is lifted only after the message is
    // closed, so that the second press of Next is the first request to get a good answer.
    await company().setFault(fault, 'cfg')
    const device = await company().newDevice()
    await device.start()
    await device.enterAccount()
    await device.isTold('Error Connecting: ')
    await device.press('OK')
    await company().setFault('none')
    await device.press('Next')
    await device.page.getByText('Customer Template').waitFor()
  })

  it("is refused with a wrong password, with the office's reason, and gets in with the right one", async () => {
    const device = await company().newDevice()
    await device.start()
    await device.enterAccount()
    await device.finishSetUp()
    await device.logIn('4321')
    await device.isTold('Wrong user name or password.')
    await device.press('OK')
    await device.logIn()
    await device.page.getByRole('button', { name: 'START' }).waitFor()
  })
})

/**
 * The number says how many requests for the file are cut off before one is let through.
 */
const firstFiles: [name: string, file: RegExp, losses: number][] = [
  ['main script', /index-.*\.js$/, 2],
  ['look', /index-.*\.css$/, 2],
  ['phrase book', /en-US/, 3],
  ['database engine', /\.wasm$/, 2],
  ['database worker', /databaseWorker/, 1],
]
it.each(firstFiles)('a very first start whose %s is lost on the way goes on by itself', async (_, file, losses) => {
  const { page, start } = await company().newDevice()
  // The parameter itself counts down. With 2, the first two requests are aborted and leave 1 and
  // 0; the third goes through and leaves -1.
  await page.route(file, (route) => (losses-- > 0 ? route.abort() : route.continue()))
  await start()
  await page.getByRole('button', { name: 'Next' }).waitFor()
  // Below zero means that a request came after all the aborted ones. At 0 or more the page would
  // have started without needing the file again, and the case would prove nothing.
  expect(losses).toBeLessThan(0)
})

it('quick presses of the back button never leave the app', async () => {
  const { page, start, press } = await company().newDevice()
  const place = (): Promise<number> => page.evaluate(() => Number(history.state))
  await start()
  await page.getByRole('button', { name: 'Next' }).waitFor()
  const untouched = await place()
  await press('Next')
  const before = await place()
  // Three steps back must still end above the entry where the app was untouched: from 0 and 4, for
  // instance, they lead to 1.
  expect(before - untouched, 'steps that Safari doesn\'t skip').toBeGreaterThan(3)
  // All three calls run in one go inside the page, so no step can finish and be answered by the
  // app before the next is asked for.
  await page.evaluate(() => { for (let press = 0; press < 3; press++) history.back() })
  await expect.poll(place).toBe(before - 3)
  await page.locator('#menuCustomers').waitFor()
})

it('a second tab is told, and works once the first one is closed', async () => {
  const { page, context, start } = await company().newDevice()
  await start()
  await page.getByRole('button', { name: 'Next' }).waitFor()
  const second = await context.newPage()
  await second.goto(page.url())
  await second.getByText('is open in another tab or window').waitFor()
  await page.close()
  await second.getByRole('button', { name: 'Try again' }).click()
  await second.getByRole('button', { name: 'Next' }).waitFor()
})

it('a browser that blocks all storage is told so, and works once it allows it', async () => {
  const { page, start } = await company().newDevice()
  await page.addInitScript(() => {
    // Its user changes the setting while the app says what is wrong.
    if (window.name === 'asked') return
    // The name of a window outlives a reload, while the replaced property does not. The first load
    // therefore throws at each access to `localStorage`, and the load after "Try again" returns
    // early and finds the real one.
    window.name = 'asked'
    const get = (): never => { throw new DOMException('Access is denied for this document.', 'SecurityError') }
    Object.defineProperty(window, 'localStorage', { get, configurable: true })
  })
  await start()
  await page.getByText('This browser keeps no data').waitFor()
  await page.getByRole('button', { name: 'Try again' }).click()
  await page.getByRole('button', { name: 'Next' }).waitFor()
})
