import { afterAll, beforeAll, expect, it } from 'vitest'
import { hasSafari } from '../../scripts/safari.mjs'
import { config } from '../../src/config'
import { openCompany, TABLET } from '../device'
import { openLine } from './line'
import { openSafari, type Safari } from './safari'

const { cAccountId, username, password } = config.sampleAccount

let company: Awaited<ReturnType<typeof openCompany>>
let line: Awaited<ReturnType<typeof openLine>>
let tablet: Safari
beforeAll(async () => {
  company = await openCompany()
  line = await openLine(company.office.url, /assets\/commands/)
  tablet = await openSafari(`${line.url}/?device=ios-tablet`, TABLET)
})
afterAll(async () => {
  await tablet.close()
  line.close()
  await company.close()
})

async function setUp(): Promise<void> {
  await tablet.see('Next')
  // What the app was just loading ahead has failed.
  await expect.poll(line.isBack).toBe(true)
  await tablet.tap('Next')
  await tablet.type('#newAccountId', cAccountId)
  for (const page of ['Customer #', 'Customer Template', 'Check Inventory', 'Number Keypad']) {
    await tablet.see(page)
    await tablet.tap('Next')
  }
  await tablet.tap('Synchronize')
}

async function logIn(): Promise<void> {
  await tablet.see('#txtPassword')
  await tablet.type('#txtPassword', password)
  await tablet.tap('Login')
}

async function addProduct(name: string, quantity: string): Promise<void> {
  await tablet.tap('#btnItemSearch')
  await tablet.type('#txtProductFilterBy', name)
  await tablet.see(name)
  await tablet.tap('#ItemList .listRow')
  await tablet.see('.keypad')
  for (const key of quantity) await tablet.tap(`.key${key}`)
  await tablet.tap('.keyEnter')
}

/** Its row is far down, so that the list scrolls for the tap. */
async function lookAtCustomer(): Promise<void> {
  await tablet.tap('#menuCustomers')
  await tablet.tap('#custList li:nth-child(30) .listRow')
  await tablet.see('Account Statement')
  await tablet.tap('#backButton')
}
const scrolled = (): Promise<number> => tablet.run(() => document.querySelector('#custList')!.closest('.body')!.scrollTop)

const total = (): Promise<string> =>
  tablet.run(() => document.querySelector('#Order .totalBar strong')!.textContent!.replace(/[^\d.]/g, ''))

it.skipIf(!hasSafari())('a day from the set-up to a signed order that is sent, with a lost line and a reload in between', async () => {
  await setUp()
  await tablet.type('#username', username)
  await logIn()
  await tablet.tap('START')
  await tablet.see('Finished Synchronization.')
  await tablet.tap('No')
  await tablet.tap('#backButton')

  await lookAtCustomer()
  expect(await scrolled()).toBeGreaterThan(0)

  await tablet.tap('#menuNewOrder')
  await tablet.tap('#btnAcctSearch')
  await tablet.tap('#custList .listRow')
  await tablet.tap('+')
  await tablet.tap('#backButton')
  // Not on the first page: it shows that the search has ended.
  await addProduct('Risotto Rice organic', '12')
  const agreed = await total()
  await tablet.reload()
  await expect.poll(total).toBe(agreed)

  await tablet.tap('Total')
  await tablet.tap('#btnSign')
  await tablet.see('.signature canvas')
  await tablet.draw('.signature canvas')
  await tablet.tap('Done')
  await tablet.tap('Send')
  await logIn()
  await tablet.see('Order# ')
  // It has its number once it is stored; nobody has to wait for the office.
  await expect.poll(async () => (await company.received('newOrder')).join()).toContain(`<th>totalAmount</th><td>${Number(agreed)}</td>`)
})
