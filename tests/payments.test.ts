/*
 * Payments are made on one device and checked in three places: on its screen, on the printed
 * receipt and in what the office received. The first test runs twice, with and without a network,
 * and pays two invoices from a customer's statement. The others pay a saved document and reload
 * the page, to see that the payment was kept. Company and device are shared, so what the office
 * already has is counted before a payment is made.
 */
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

/**
 * Takes the first amount in the text, "$1,234.50" as 1234.5. A text without one throws, which
 * fails the test.
 */
const amountIn = (text: string): number => Number(/\$([\d,.]+)/.exec(text)![1].replaceAll(',', ''))
const invoices = () => device.page.locator('#Statement .listRow')
const balances = async (): Promise<number[]> => (await invoices().allInnerTexts()).map(amountIn)

/** What the office has of a payment's parts. */
const sharesIn = (received: string): number[] =>
  [...received.matchAll(/<tr><td>(.*?)<\/td><\/tr>/g)].map(([, row]) => Number(row.split('</td><td>')[3]))

async function openStatement(customer: string): Promise<void> {
  await device.openCustomers()
  await device.search(customer)
  await device.page.locator('#custList .listRow').first().click()
  await device.page.locator('#btnCuDtOpenInv').click()
  await invoices().first().waitFor()
}

/** Back to the home menu. */
async function leaveStatement(): Promise<void> {
  // From the innermost card outwards. Each has to be gone before the next step back, or two steps
  // could fall on the same card.
  for (const card of ['Statement', 'CustomerDetail', 'Customers']) {
    await device.goBack()
    await device.page.locator(`#${card}`).waitFor({ state: 'hidden' })
  }
}

async function typePayment(amount: string): Promise<void> {
  const { page } = device
  await page.locator('#cbPyType').selectOption({ label: 'Cash' })
  await page.locator('#txtPyAmount').fill(amount)
  await page.keyboard.press('Tab')
}

it.each([
  ['with a network', 'Bistro Anker', () => device.chooseAirPrint()],
  ['without one', 'Café Rössli', () => device.goOffline()],
])('one signed payment pays an invoice in full and another in part, %s', async (_, customer, before) => {
  await before()
  // Headless, the browser's own dialog never ends.
  await device.page.evaluate(() => { window.print = () => {} })
  // The second run finds the payment of the first one already there.
  const earlier = (await company.received('newPayment')).length
  await openStatement(customer)
  const [first, second, ...others] = await balances()
  await invoices().nth(0).click()
  await invoices().nth(1).click()
  await device.press('Payment')
  // Typed with a decimal comma: if the first invoice is 100.00, "101,50" pays it and leaves 1.50
  // for the second.
  await typePayment((first + 1.5).toFixed(2).replace('.', ','))
  await device.press('Sign')
  await device.sign()
  await device.press('Print')
  await device.isTold('Payment Applied to Invoices:')
  const receipt = device.page.locator('#paper')
  const words = new RegExp(`PAYMENT RECEIPT.*Customer: ${customer}`, 's')
  expect(await receipt.locator('table').textContent()).toMatch(words)
  // The cell marked X is the place to sign, and the signature must be in it as a picture.
  expect(await receipt.locator('td', { hasText: /^X$/ }).locator('img').count()).toBe(1)
  await device.press('OK')
  // The first invoice leaves the list, the second keeps its remainder: 80.00 becomes 78.50.
  // Rounding to cents removes what binary fractions leave behind.
  const left = [Math.round((second - 1.5) * 100) / 100, ...others]
  expect(await balances()).toEqual(left)

  // For the run without a network, this is where it returns; up to here the new balances came from
  // the device alone.
  await device.context.setOffline(false)
  await leaveStatement()
  await device.synchronize()
  const received = await company.received('newPayment')
  expect(received).toHaveLength(earlier + 1)
  // The office gets one payment with a share for each invoice, in the order in which they were
  // chosen.
  expect(sharesIn(received[0])).toEqual([first, 1.5])
  await openStatement(customer)
  // The same balances after the synchronisation: the payment was neither taken off twice nor
  // forgotten.
  expect(await balances()).toEqual(left)
  await leaveStatement()
})

/** Of a new document that is saved and not sent, with what its user does then. */
async function payDocument(menuItem: string, next: () => Promise<unknown>): Promise<void> {
  const { page, press } = device
  await device.beginDocument(menuItem)
  await device.addProduct('Butter', '5')
  await press('Menu')
  await press('Save')
  // Saving a new invoice brings up a message that an order doesn't have.
  if (menuItem === '#menuNewInvoice') await press('OK')
  await device.showTab('Total')
  await press('Pay')
  await typePayment('20')
  await page.locator('#btnSavePayment').click()
  // What follows starts as soon as the payment form has closed, with no wait for anything to be
  // stored; that is the moment the tests are after.
  await page.locator('#PaymentEdit').waitFor({ state: 'hidden' })
  await next()
}

async function reopen(type: string): Promise<string> {
  const { page } = device
  await page.locator('#menuSearch').click()
  await page.locator('#ddSearchType').selectOption({ label: type })
  await page.locator('#btnSearchDocuments').click()
  await page.locator('#searchList .listRow').first().click()
  await device.showTab('Total')
  return page.locator('#Order').innerText()
}

it('an order that is paid while its page closes is paid, and once', async () => {
  // The reload comes right behind the payment, as if the page were closed at once.
  await payDocument('#menuNewOrder', () => device.page.reload())
  expect(await reopen('Orders')).toContain('-$20.00')
  await device.press('Pay')
  // Paying again opens the payment that is there, still pending, which shows that it was kept
  // once.
  await expect.poll(() => device.page.locator('#PaymentEdit h2').innerText()).toBe('Payment (Pending)')
  await device.press('Cancel')
})

it('an invoice that is saved, paid and then approved stays paid', async () => {
  await device.page.reload()
  await payDocument('#menuNewInvoice', async () => {
    await device.press('Save')
    await device.press('Yes')
    // The invoice can't be saved any more once it is approved, so the button disappears; the
    // reload must wait for that.
    await device.page.locator('#btnSave').waitFor({ state: 'detached' })
  })
  // After a reload, the page has to read the invoice from what was stored, not from memory.
  await device.page.reload()
  expect(await reopen('Invoices')).toContain('-$20.00')
})
