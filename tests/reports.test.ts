import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany, type Device } from './device'

let company: Awaited<ReturnType<typeof openCompany>>
let device: Device
beforeAll(async () => {
  company = await openCompany()
  device = await company.newDevice()
  await device.becomeReady()
})
afterAll(() => company.close())

/** It begins without what the customer usually buys. */
async function beginCredit(): Promise<void> {
  const { page, press } = device
  await page.locator('#menuNewCredit').click()
  await press('OK')
  await page.locator('#btnAcctSearch').click()
  await page.locator('#custList .listRow').first().click()
}

interface Written {
  total: string
  withoutTax: string
}

/** From the first product to the saved document and back. */
async function finish(quantity: string, needsApproval: boolean): Promise<Written> {
  await device.addProduct('Butter', quantity)
  const sum = device.page.locator('#Order .totalBar strong').filter({ hasNotText: '$0.00' })
  const [total] = /\$.*/.exec(await sum.innerText())!
  await device.showTab('Total')
  const withoutTax = await device.page
    .locator('#Order .detail', { hasText: /^Total\s*\$/ })
    .locator('b')
    .innerText()
  await device.press('Save')
  if (needsApproval) {
    await device.isTold('Approval?')
    await device.press('Yes')
  }
  await expect.poll(device.title).toMatch(/^# [\d-]+$/)
  await device.goBack()
  return { total, withoutTax }
}

async function openReport(name: string): Promise<void> {
  await device.page.locator('#menuReports').click()
  await device.page.locator('#Reports b', { hasText: name }).click()
}

/** What a report says, by its labels. */
async function read(name: string, part: string): Promise<Record<string, string>> {
  const { page, goBack } = device
  await openReport(name)
  await page.getByText(part, { exact: true }).last().click()
  const lines = page.locator('.summaryLine:visible')
  await lines.last().waitFor()
  const texts = await lines.evaluateAll((all) =>
    all.map((line) => [...line.children].map((child) => child.textContent ?? '')),
  )
  await goBack()
  await goBack()
  return Object.fromEntries(texts) as Record<string, string>
}

it('the reports agree with the documents, before and after the synchronisation', async () => {
  await device.beginDocument('#menuNewOrder')
  const order = await finish('7', false)
  await device.beginDocument('#menuNewInvoice')
  const invoice = await finish('5', true)
  await beginCredit()
  const credit = await finish('2', true)
  const readAll = async () => ({
    summary: await read('Sales Summary', 'Generate'),
    orders: await read('Sales by Customer - Orders', 'Generate'),
    invoices: await read('Sales by Customer - Invoices', 'Generate'),
    stock: await read('Inventory Control', 'Summary'),
  })
  const before = await readAll()
  expect(before.summary).toMatchObject({
    '# Invoices': '1',
    '# Credit Memos': '1',
    'Orders Not Sent': '3',
    'Orders/Invoices': invoice.total,
    'Credit Memos': credit.total,
  })
  expect(before.orders).toMatchObject({ 'TOTAL:': order.total })
  expect(before.invoices).toMatchObject({ 'TOTAL:': invoice.total })
  expect(before.stock).toMatchObject({ 'Cash on Hand: +': invoice.withoutTax })

  await device.synchronize()
  const after = await readAll()
  expect(after.summary).toEqual({ ...before.summary, 'Orders Not Sent': '0', 'Printed:': expect.any(String) })
  expect(after.orders['TOTAL:']).toBe(order.total)
  expect(after.invoices['TOTAL:']).toBe(invoice.total)
  expect(after.stock).toEqual(before.stock)
})

const choose = async (field: string, ...names: string[]): Promise<void> => {
  await device.page.locator('.pick', { hasText: field }).getByRole('button').click()
  for (const name of names) await device.page.getByRole('option', { name }).click()
}

it('a report of the office whose customers follow its route is shown, and kept for days without a network', async () => {
  const { page, press, context } = device
  await openReport('eNorva Reports')
  await page.locator('#Kelbrants b', { hasText: 'Sales' }).click()
  await page.locator('#Kelbrant b', { hasText: 'Customers of a Route' }).click()
  await choose('Route', 'Tuesday')
  await choose('Customers', 'Schnyder & Isler Grocery', 'Hotel Schiff')
  await press('Done')
  const [shown] = await Promise.all([context.waitForEvent('page'), press('Generate')])
  await expect
    .poll(() => shown.locator('tbody tr').allInnerTexts())
    .toEqual([expect.stringContaining('Schnyder & Isler'), expect.stringContaining('Hotel Schiff')])
  expect(await shown.evaluate(() => [window.opener, document.referrer])).toEqual([null, ''])
  await shown.close()

  await page.getByLabel('Save Report').click()
  await page.getByLabel('Copy Name').fill('My Tuesday')
  await press('Generate')
  const firstPage = page.locator('#FileViewer canvas')
  await firstPage.waitFor()
  await device.goOffline()
  await page.reload()
  await openReport('Saved Reports')
  await page.locator('#fileList .listRow', { hasText: 'My Tuesday' }).click()
  await firstPage.waitFor()
})
