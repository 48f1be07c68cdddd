/*
 * Drives the whole order card in a real browser page, by its tabs, fields and buttons, to check
 * what depends on layout, focus or timing. Before each test a company and its language are loaded,
 * then a fresh card is built, put in ZORRovo.Order and rendered beside MessageBox, so that
 * warnings appear on the same page. Documents and lines are then changed through the modules the
 * card reads, and the outcome is mostly looked up in the DOM.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { recording } from '../../database/state'
import { ZORRovo } from '../../framework/zorRovo'
import { loadLanguage } from '../../lang/lang'
import '../products/productData'
import { MessageBox } from '../../ui'
import '../../ui/styles/index.css'
import { setNewCustomer } from './customer/account'
import { setOrder, setSendsMail } from './document/document'
import { loadLines, openDocument } from './saving/opening'
import { saveDocument } from './saving/saving'
import { frmOrder } from './frmOrder'
import { addLine } from './lines/itemEntry'
import { forgetSettings, openCompany, product, rows, set } from '../../testing/company'
import { useShell } from '../../testing/shell'

// With a spy the module keeps its real functions, so openDocument still opens documents, while
// calls to loadLines are recorded and a single one can be replaced.
vi.mock('./saving/opening', { spy: true })

let dispose = (): void => {}
beforeEach(async () => {
  recording.isSaved = true
  await openCompany()
  await loadLanguage('Rovo')
  useShell()
  const order = frmOrder()
  // OrderView compares this with the current card before it sets a title, and the scan test
  // reaches the card's scans through it.
  ZORRovo.Order = order
  dispose = render(() => <>{order.view()}<MessageBox /></>, document.body)
  await order.isNewOrder('NewOrder')
})
afterEach(async () => {
  dispose()
  await forgetSettings()
})

/**
 * The empty address and city are what the warning is about: with both filled in, the last part of
 * the test expects none.
 */
const customer = { name: 'New Bakery', contact: 'Ida', address: '', address2: '', city: '', state: '', zipCode: '', phone: '', fax: '', email: '', country: 'US' }

it('asks for a missing address when the user leaves the account tab, and not on every other tab', async () => {
  setNewCustomer(customer)
  await page.getByText('Items', { exact: true }).click()
  await expect.element(page.getByRole('heading', { name: 'Warning' })).toBeVisible()
  // chooseTab waits for the warning to be closed before it goes on. It asks about the tab that is
  // left, so going from Items to Misc must not repeat the question about the account.
  await page.getByRole('button', { name: 'OK' }).click()
  await page.getByText('Misc', { exact: true }).click()
  await expect.element(page.getByRole('heading', { name: 'Warning' })).not.toBeInTheDocument()
  setNewCustomer({ ...customer, address: 'Hof 1', city: 'Chur' })
  await page.getByText('Account', { exact: true }).click()
  // TotalBar shows the same word while Items is open, so the last match is taken to reach the tab.
  await page.getByText('Total', { exact: true }).last().click()
  await expect.element(page.getByRole('heading', { name: 'Warning' })).not.toBeInTheDocument()
})

it('marks the tab that shows, also while the usual lines of a customer load', async () => {
  await set({ OrderShowTemplate: 'true' })
  let load = (): void => {}
  // Only the next call gets this promise, which stays pending until load() is called. That holds
  // the card in the middle of loading for as long as the test needs.
  vi.mocked(loadLines).mockReturnValueOnce(new Promise((done) => { load = done }))
  // The tab that is marked and the content that is built are read separately, because the test is
  // about the two agreeing at every moment.
  const marked = () => document.querySelector('#orderTabs label:has(:checked)')!.textContent
  const shown = () => (document.querySelector('.accountNumber') ? 'Account' : document.querySelector('.orderItems') && 'Items')
  await page.getByLabelText('Account#').fill('2000')
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  await expect.poll(() => vi.mocked(loadLines).mock.calls).toHaveLength(1)
  // On a busy machine the items may be there already: the app waits a second for the lines.
  expect(marked()).toBe(shown())
  load()
  await expect.poll(() => [marked(), shown()]).toEqual(['Items', 'Items'])
})

it('shows what the office has to be read, whatever field is added', async () => {
  // Ids of the controls that can still be used; an empty list means that nothing is open for
  // input.
  const open = (): string[] =>
    [...document.querySelectorAll('.stack :is(input, select, textarea, button):enabled')].map(({ id }) => id)
  await page.getByText('Misc', { exact: true }).click()
  // Without this wait the empty list below could also come from a tab that is not built yet.
  await expect.poll(open).toContain('txtCustPo')
  setOrder({ bReadOnly: true })
  expect(open()).toEqual([])
})

it('opens a line where a screen reader presses it: in the middle of its button', async () => {
  await page.viewport(390, 844)
  await addLine(product(1), { quantity: 2 })
  await page.getByText('Items', { exact: true }).click()
  const line = page.getByRole('button', { name: /^Product 1/ })
  await expect.element(line).toBeVisible()
  const { x, y, width, height } = line.element().getBoundingClientRect()
  // The topmost element at that point counts: a field or step button lying over the middle would
  // take the press, and its closest button would not be the line.
  expect(document.elementFromPoint(x + width / 2, y + height / 2)!.closest('button')).toBe(line.element())
})

it.each([600, 744, 1100])('names have room on a page of %d pixels, also where a company shows everything', async (width) => {
  await page.viewport(width, 800)
  await set({ ShowDiscount: 'true', ShowLastPrice: 'true', OrderShowWeightCol: 'true' })
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  await addLine(product(1), { quantity: 2 })
  await page.getByText('Items', { exact: true }).click()
  const line = page.getByRole('button', { name: /^Product 1/ })
  await expect.element(line).toBeVisible()
  expect(line.element().clientWidth).toBeGreaterThan(144)
})

it.each([100, 125, 150, 200])('a long quantity shows all its digits, also in letters %d percent high', async (size) => {
  await page.viewport(390, 844)
  document.documentElement.style.fontSize = `${size}%`
  // The root element outlives the card, so its letters would stay large for later tests. This also
  // runs when an expectation fails.
  onTestFinished(() => { document.documentElement.style.fontSize = '' })
  await addLine(product(1), { quantity: 112.75 })
  await page.getByText('Items', { exact: true }).click()
  const quantity = page.getByRole('textbox', { name: /^Quantity.*Product 1/ })
  await expect.element(quantity).toBeVisible()
  const { scrollWidth, clientWidth } = quantity.element()
  // Text that is cut off makes scrollWidth larger than clientWidth.
  expect(scrollWidth).toBe(clientWidth)
})

it.each([
  ['a count, which "Send" approves', 13, true],
  ['an invoice, which "Save" approves', 2, false],
])('shows whether there is more to save of %s', async (_, OrderTypeId, isDone) => {
  await openDocument({ OrderTypeId, cAccountId: 2000 })
  await addLine(product(1), { quantity: 2 })
  await saveDocument()
  await page.getByText('Total', { exact: true }).last().click()
  const [save, send] = ['#btnSave', '#btnSend'].map((id) => document.querySelector(id)!.classList)
  // Both marks go together: after the same saving a count has Save done and Send highlighted, an
  // invoice neither.
  expect([save.contains('done'), send.contains('confirm')]).toEqual([isDone, isDone])
})

it('a scanned product that waits for its quantity is there to be saved', async () => {
  await rows("UPDATE cItem SET upcCode = '7601' WHERE cItemId = 1")
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  await addLine(product(1), { quantity: 2 })
  await saveDocument()
  await page.getByText('Items', { exact: true }).click()
  const save = page.getByRole('button', { name: 'Save' })
  // Checked before the scan, so that the scan alone can be what enables the button.
  await expect.element(save).toBeDisabled()
  // scans() hands out the function only while Items shows and the order can be edited, otherwise
  // the word 'refused'; hence the click on Items above.
  await (ZORRovo.Order!.scans!() as (code: string) => Promise<void>)('7601')
  await expect.element(save).toBeEnabled()
})

it('says that half an address gets no copy, also to who goes straight on from typing it', async () => {
  // missingOn asks for an e-mail address only while the order sends mail.
  setSendsMail(true)
  await page.getByText('Misc', { exact: true }).click()
  await page.getByLabelText('e-Mail', { exact: true }).fill('anna@')
  await page.getByText('Total', { exact: true }).last().click()
  await expect.element(page.getByText('Please enter a valid eMail!')).toBeVisible()
})
