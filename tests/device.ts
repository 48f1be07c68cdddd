import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { chromium, type BrowserContext, type Locator, type Page } from 'playwright'
import { afterAll, afterEach, beforeAll, expect } from 'vitest'
import type { faultKinds } from '../backoffice/faults'
import { companies, type CompanyName } from '../backoffice/companies'
import { startOffice } from '../backoffice/server'
import { findChromium, withoutAddressBar } from '../scripts/chromium.mjs'
import { config } from '../src/config'
import { createWordCheck } from './wholeWords'

export const PHONE = { width: 390, height: 844 }
export const TABLET = { width: 1024, height: 768 }
/** For what never comes: on a busy machine everything else takes its time. */
const PATIENCE = 120_000
const CLOSING = 10_000
const { username, password } = config.sampleAccount

/** A back office with the built app, and the devices that use it. */
export async function openCompany(appFolder = 'dist/app') {
  const folder = await mkdtemp(join(tmpdir(), 'rovo-'))
  const office = await startOffice({ port: 0, company: 'sample', dataFile: join(folder, 'office.sqlite'), appFolder })
  const devices: BrowserContext[] = []
  const words = createWordCheck()

  return {
    office,
    /**
     * A new phone or tablet: nothing on it yet. Its files lie on disk, as users have them; a private window is far
     * slower.
     */
    async newDevice({ viewport = PHONE, edition = 1, company = 'usual' as CompanyName } = {}): Promise<Device> {
      const context = await chromium.launchPersistentContext(await mkdtemp(join(folder, 'device-')), {
        executablePath: findChromium(),
        args: [withoutAddressBar, '--use-fake-device-for-media-stream'],
        viewport,
        hasTouch: true,
        permissions: ['geolocation'],
        geolocation: { latitude: 47.1, longitude: 8.2 },
      })
      devices.push(context)
      await words.follow(context)
      context.setDefaultTimeout(PATIENCE)
      // Phones are tapped as in Safari, tablets as in Chromium.
      if (viewport === PHONE) await context.addInitScript({ path: 'tests/safari/focus.js' })
      const address = edition === 1 ? office.url : `${office.url}/?edition=${edition}`
      return new Device(context, context.pages()[0], address, companies[company].cAccountId)
    },
    async setFault(kind: keyof typeof faultKinds | 'none', request = 'all'): Promise<void> {
      const body = new URLSearchParams({ kind, request })
      await fetch(`${office.url}/office/fault`, { method: 'POST', body, redirect: 'manual' })
    },
    /** What the office's page shows of the records of a kind. */
    async received(kind: string): Promise<string[]> {
      const page = await (await fetch(`${office.url}/office`)).text()
      // Before the first one stand the failures that are switched on, by the same names.
      return page.split('<details>').slice(1).filter((entry) => entry.includes(`<b>${kind}</b>`))
    },
    /** A browser may never say that it closed a page which was just loading another one. */
    async closeDevices(): Promise<void> {
      await Promise.all(devices.splice(0).map((device) => Promise.race([device.close(), pause(CLOSING)])))
    },
    async close(): Promise<void> {
      await this.closeDevices()
      await office.stop()
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
      words.expectWhole()
    },
  }
}

/** One company for the tests of a file. Each begins with new devices and an office that works. */
export function useCompany() {
  let company: Awaited<ReturnType<typeof openCompany>>
  beforeAll(async () => void (company = await openCompany()))
  afterEach(async () => {
    await company.setFault('none')
    await company.closeDevices()
  })
  afterAll(() => company.close())
  return () => company
}

/** What a user does with the phone in their hand. */
export class Device {
  constructor(
    readonly context: BrowserContext, readonly page: Page, private readonly address: string,
    private readonly cAccountId: string,
  ) {}

  /** What the menu calls alike is another button: the one that is meant may still be coming with its screen. */
  press = (name: string): Promise<void> =>
    this.page.getByRole('button', { name, exact: true }).and(this.page.locator(':not(.tile)')).last().click()
  /** With an impatient finger: the second tap falls on whatever is there by then. */
  async tapTwice(name: string): Promise<void> {
    const button = this.page.getByRole('button', { name, exact: true }).last()
    await button.click({ trial: true })
    const finger = await this.finger(button)
    for (const time of [0, 0.15]) {
      await finger.taps(time)
      await this.page.waitForTimeout(100)
    }
  }
  /** It stays above its place, whatever comes there. Its times are seconds from `start` on. */
  async finger(above: Locator, start = Date.now()) {
    const { x, y, width, height } = (await above.boundingBox())!
    const touchPoints = [{ x: x + width / 2, y: y + height / 2 }]
    const hardware = await this.hardware(start)
    const comesDown = (time: number) => hardware('Input.dispatchTouchEvent', time, { type: 'touchStart', touchPoints })
    const lifts = (time: number) => hardware('Input.dispatchTouchEvent', time, { type: 'touchEnd', touchPoints: [] })
    const taps = async (time: number): Promise<void> => {
      await comesDown(time)
      await lifts(time + 0.03)
    }
    return { comesDown, lifts, taps }
  }
  /** With a scanner that types, faster than anybody. */
  async scan(code: string): Promise<void> {
    const hardware = await this.hardware()
    const keys = [...[...code].map((key) => ({ key, text: key })), { key: 'Enter', text: '\r' }]
    await Promise.all(keys.map((key, index) =>
      hardware('Input.dispatchKeyEvent', index / 100, { type: 'keyDown', ...key })))
  }
  /** Fingers and scanners keep their own time, in seconds, however late a busy machine hears of them. */
  private async hardware(start = Date.now()) {
    const session = await this.context.newCDPSession(this.page)
    return <Kind extends 'Input.dispatchTouchEvent' | 'Input.dispatchKeyEvent'>(
      kind: Kind, time: number, event: Parameters<typeof session.send<Kind>>[1],
    ) => session.send(kind, { ...event, timestamp: start / 1000 + time } as typeof event)
  }
  message = () => this.page.locator('.messageBox')
  isTold = (text: string): Promise<void> => this.message().filter({ hasText: text }).waitFor()

  start = async (): Promise<void> => void (await this.page.goto(this.address))

  /** Up to the account page, and on when the number is known. */
  async enterAccount(number = this.cAccountId): Promise<void> {
    await this.press('Next')
    await this.page.getByLabel('Customer #').fill(number)
    await this.press('Next')
  }

  async finishSetUp(): Promise<void> {
    const synchronize = this.page.locator('dialog').getByRole('button', { name: 'Synchronize' })
    const next = this.page.getByRole('button', { name: 'Next', exact: true })
    // The question may come up over the button meanwhile.
    while (!(await synchronize.isVisible())) await next.click({ timeout: 1000 }).catch(() => {})
    await synchronize.click()
  }

  async logIn(secret = password, user = username): Promise<void> {
    await this.page.locator('#username').fill(user)
    await this.page.locator('#txtPassword').fill(secret)
    await this.press('Login')
  }

  /** From the box to the Sync screen. */
  async setUp(user = username): Promise<void> {
    await this.start()
    await this.enterAccount()
    await this.finishSetUp()
    await this.logIn(password, user)
  }

  /** From the box to the home menu, with the company's data. */
  async becomeReady(user = username): Promise<void> {
    await this.setUp(user)
    await this.press('START')
    await this.isTold('Finished Synchronization.')
    await this.press('No')
    await this.goBack()
  }

  async synchronize(): Promise<void> {
    await this.page.locator('#menuSynchronize').click()
    await this.press('Synchronize')
    await this.untilSynchronized()
  }

  async untilSynchronized(): Promise<void> {
    await this.isTold('Finished Synchronization.')
    await this.press('OK')
    await this.goBack()
  }

  /** The app is kept on the device once its service worker is there. */
  async goOffline(): Promise<void> {
    await expect.poll(() => this.page.evaluate(async () => !!(await navigator.serviceWorker.ready).active)).toBe(true)
    await this.context.setOffline(true)
  }

  goBack = (): Promise<void> => this.page.locator('#backButton').click()

  async openCustomers(): Promise<void> {
    await this.page.locator('#menuCustomers').click()
  }

  /** A new document for the first customer of the list, with one more of each `usual` product. */
  async beginDocument(menuItem: string, usual: string[] = []): Promise<void> {
    await this.page.locator(menuItem).click()
    await this.page.locator('#btnAcctSearch').click()
    await this.page.locator('#custList .listRow').first().click()
    const template = this.page.locator('#itemXrefEdit .editLine')
    await template.first().waitFor()
    for (const name of usual) await template.filter({ hasText: name }).getByRole('button', { name: '+' }).click()
    await this.goBack()
  }

  async addProduct(name: string, quantity: string): Promise<void> {
    await this.page.locator('#btnItemSearch').click()
    await this.page.locator('#txtProductFilterBy').fill(name)
    await this.page.locator('#ItemList .listRow').filter({ hasText: name }).first().click()
    const keypad = this.page.getByRole('group', { name: 'Keypad' })
    for (const key of [...quantity, 'Enter']) await keypad.getByRole('button', { name: key, exact: true }).click()
  }

  async chooseAirPrint(): Promise<void> {
    await this.press('Settings')
    await this.page.locator('#Settings .listRow', { hasText: 'Printer' }).click()
    await this.page.locator('#printerType').selectOption('AirPrint')
    await expect.poll(() => this.page.locator('#printerIpAddress').inputValue()).toBe('AirPrint')
    await this.goBack()
    await this.goBack()
  }

  /** With a finger, on the pad that is open. */
  async sign(): Promise<void> {
    const { mouse } = this.page
    const { x, y } = (await this.page.locator('.signature canvas').boundingBox())!
    await mouse.move(x + 30, y + 30)
    await mouse.down()
    await mouse.move(x + 150, y + 80, { steps: 5 })
    await mouse.up()
    await this.press('Done')
  }

  /** Without the places at which it may be broken. */
  title = async (): Promise<string> =>
    (await this.page.locator('#navigationBar h1').innerText()).replaceAll('\u00AD', '')
  showTab = (name: string): Promise<void> => this.page.locator('#orderTabs label', { hasText: name }).click()

  async search(text: string): Promise<string[]> {
    const match = new RegExp(text, 'i')
    await this.page.getByRole('searchbox').fill(text)
    const found = this.page.getByRole('listitem')
    await found.filter({ hasText: match }).first().waitFor()
    await found.filter({ hasNotText: match }).first().waitFor({ state: 'detached' })
    return found.allInnerTexts()
  }
}
