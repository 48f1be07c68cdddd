/*
 * Takes one order through the warehouse and compares screen and office at each stage. A
 * representative sends it, a picker counts and stages it, and the resulting invoice is loaded onto
 * a truck and dispatched. Two views of the office serve as the measure: `linesOf` asks for the
 * lines to scan, and `inOffice` reads status and counts from its page. The stages build on each
 * other, so a failure early on stops all that follow.
 */
import type { Dialog } from 'playwright'
import { expect, it } from 'vitest'
import { config } from '../src/config'
import { TABLET, useCompany, type Device } from './device'

const company = useCompany()
const { username, password } = config.sampleAccount

interface Line {
  upcCode: string
  quantity: number
}

/** The lines of a document as the office has them. */
async function linesOf(procedure: string, id: number): Promise<Line[]> {
  // The request is made without a device, so it has to bring the login with it.
  const login = `db=RovoSample&id=${username}&pw=${password}&cContactId=1&cEmployeeId=1&spltid=1&v=1&appId=4`
  const reply = await fetch(`${company().office.url}/zorws/Getdata.aspx`, {
    method: 'POST', body: `spName=${procedure}&params=${id}|1&${login}`,
  })
  return ((await reply.json()) as { ResultSet: { Result: Line[] } }).ResultSet.Result
}

/** What the office's page says of a document: its status, its place, and what was counted of what. */
async function inOffice(
  kind: 'Order' | 'Invoice', id: number,
): Promise<{ text: string; counts: [counted: number, wanted: number][] }> {
  const page = await (await fetch(`${company().office.url}/office`)).text()
  // The closing tag after the number keeps order 12 from matching order 123. Without a match the
  // text is empty, and so are the counts.
  const text = page.split('<tr>').find((row) => row.startsWith(`<td>${kind}</td><td>${id}</td>`)) ?? ''
  // Takes pairs such as ": 3 / 5", which become counted 3 and wanted 5.
  const counts = [...text.matchAll(/: ([\d.]+) \/ ([\d.]+)/g)]
  return { text, counts: counts.map(([, counted, wanted]) => [Number(counted), Number(wanted)]) }
}

async function sendOrder(rep: Device): Promise<number> {
  await rep.becomeReady()
  await rep.beginDocument('#menuNewOrder', ['Koller Lager'])
  await rep.addProduct('Ott Risotto Rice classic', '3')
  await rep.showTab('Total')
  await rep.press('Sign')
  await rep.sign()
  await rep.press('Send')
  // The new title shows that the order has got its number, so the office has it by the time its
  // records are read.
  await expect.poll(rep.title).toMatch(/^Order# \d+$/)
  const [received] = await company().received('newOrder')
  // The number after the arrow is the one by which the order is found from here on. Without an
  // arrow it would be NaN, and no row would match.
  return Number(/→ (\d+)/.exec(received)?.[1])
}

/**
 * A name given as text also matches as a part, so the button is found whatever number follows the
 * colon.
 */
const total = ({ page }: Device, name: string) => page.getByRole('button', { name: `TOTAL ${name}: ` })
const counted = ({ page }: Device, list: string) => page.locator(`#${list} .count b`).allInnerTexts()

async function scanAll(device: Device, lines: Line[]): Promise<void> {
  for (const { upcCode, quantity } of lines) {
    // One scan counts one piece, so a line with quantity 3 takes three scans.
    for (let count = 0; count < quantity; count++) {
      await device.scan(upcCode)
      // Scanners pause between two codes.
      await device.page.waitForTimeout(150)
    }
  }
}

/** Counts the first line, loses the page, and counts the others: what was counted is still there. */
async function countWithBreak(device: Device, lines: Line[], list: string, name: string): Promise<void> {
  const { page } = device
  await scanAll(device, lines.slice(0, 1))
  // With only the first line scanned, the total equals its quantity. This needs a list that starts
  // at zero and has at least one line.
  await expect.poll(() => total(device, name).innerText()).toBe(`TOTAL ${name}: ${lines[0].quantity}`)
  const before = await counted(device, list)
  // The browser asks only while a copy is still on its way.
  const leave = (dialog: Dialog): void => void dialog.accept()
  page.on('dialog', leave)
  await page.reload()
  page.off('dialog', leave)
  await page.locator(`#${list}`).waitFor()
  expect(await counted(device, list)).toEqual(before)
  await scanAll(device, lines.slice(1))
  // Compared by position, so the screen must show the lines in the office's order.
  await expect.poll(() => counted(device, list)).toEqual(lines.map(({ quantity }) => String(quantity)))
}

it("a representative's order is picked, staged, loaded and dispatched, with the same quantities on the screen and in the office", async () => {
  const rep = await company().newDevice()
  const picker = await company().newDevice({ edition: 4 })
  const second = await company().newDevice({ edition: 4, viewport: TABLET })
  // The devices are independent up to here and get ready side by side. The second one logs in as
  // somebody else, which the refusal below depends on.
  const [order] = await Promise.all([sendOrder(rep), picker.becomeReady(), second.becomeReady('manager')])
  const choose = async ({ page }: Device): Promise<void> => {
    await page.locator('#menuPicking').click()
    await page.locator('#warehouseOrders .listRow').filter({ hasText: String(order) }).click()
  }
  await choose(picker)
  // Both have the order open before either picks it, so the second one's screen knows nothing of
  // the first one's claim.
  await choose(second)
  await picker.press('PICK')
  // Once the lines are shown, the first device holds the order. Without this wait either of the
  // two could win.
  await picker.page.locator('#pickingLines').waitFor()
  await second.press('PICK')
  await second.isTold(`The Order(s) [${order}] is being modified by another user.`)
  expect((await inOffice('Order', order)).text).toContain(`<td>${username}</td>`)

  const ordered = await linesOf('getWarehouseOrdersItems', order)
  await countWithBreak(picker, ordered, 'pickingLines', 'PICK')
  await picker.press('FULFILL')
  await picker.press('CONFIRM')
  // The page that was lost knew the password.
  await picker.logIn()
  await picker.page.locator('#OrdersDistribution select').selectOption({ label: 'Staging B' })
  await picker.press('Save')
  await picker.page.locator('#warehouseOrders').waitFor()
  const picked = await inOffice('Order', order)
  expect(picked.text).toContain('<td>Fulfilled</td>')
  // `every` is true for an empty list, so the number of counts is checked first.
  expect(picked.counts).toHaveLength(ordered.length)
  expect(picked.counts.every(([count, wanted]) => count === wanted)).toBe(true)

  // The invoice's number follows from the order's: order 12 would become invoice 20012.
  const invoice = 20_000 + order
  const { page, press } = picker
  expect((await inOffice('Invoice', invoice)).text).toContain('<td>ST-B</td>')
  // Day and truck stand in one cell, parted by a space. Both are needed to find the truck in the
  // list.
  const [, day, truck] = /<td>(\d{4}-\d\d-\d\d) ([^<]+)<\/td>/.exec((await inOffice('Invoice', invoice)).text)!
  await picker.goBack()
  await page.locator('#menuLoadTruck').click()
  await page.getByLabel('TO:').fill(day)
  // Only described here and looked up at each use, so it still works for the dispatch, after the
  // page has been reloaded in between.
  const row = page.locator('.truckDay').filter({ hasText: day }).locator('.truckRow').filter({ hasText: truck })
  await row.getByRole('button', { name: 'Invoices: ' }).last().click()
  await page.locator('#truckInvoices .listRow').filter({ hasText: String(invoice) }).click()
  await press('LOAD')
  await page.locator('#loadingLines').waitFor()
  await countWithBreak(picker, await linesOf('getInvoicesToTruckItems', invoice), 'loadingLines', 'LOAD')
  await press('LOAD')
  await press('CONFIRM')
  // Counting the load has reloaded the page once more, so the password is asked for again.
  await picker.logIn()
  await page.locator('#ScanTruck').waitFor()
  await picker.scan('TRUCK002')
  // The scanned code must have chosen the truck in the list before it is saved.
  await expect.poll(() => page.locator('#ScanTruck select').inputValue()).toBe('2')
  await press('Save')
  await expect.poll(picker.title).toBe('Main')
  const loaded = await inOffice('Invoice', invoice)
  expect(loaded.text).toContain('<td>Loaded</td>')
  expect(loaded.counts.every(([count, wanted]) => count === wanted)).toBe(true)

  await page.getByLabel('TO:').fill(day)
  await row.locator('.listRow').click()
  await press('DISPATCH')
  await press('Yes')
  // The press returns before the office has recorded the dispatch, so its page is read until the
  // status appears.
  await expect.poll(async () => (await inOffice('Invoice', invoice)).text).toContain('<td>Dispatched</td>')
}, 300_000)
