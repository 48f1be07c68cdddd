/*
 * These browser tests mount the list in which the lines of an order are edited side by side, and
 * work it by typing and tapping. A test opens a document with a few lines, renders the view into a
 * `main` element and then compares `lines.records`, the database or the visible cells with what it
 * expects. Rendering leaves its clean-up function in the shared `dispose`, which runs after the
 * test, before the page is emptied.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { addRows } from '../../../testing/memoryDatabase'
import { setDevice } from '../../../framework/environment'
import { onProblem } from '../../../framework/problems'
import { loadLanguage } from '../../../lang/lang'
import { KeyPadView, MessageBox, OptionsView, showFailure } from '../../../ui'
import '../../../ui/styles/index.css'
import { openDocument } from '../saving/opening'
import { addLine } from '../lines/itemEntry'
import { lines } from '../document/lines'
import '../orders.css'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { useShell } from '../../../testing/shell'
import { frmOrderItemListEdit } from './frmEditAll'

let dispose = (): void => {}
/**
 * Leaves two lines, product 1 with quantity 0 at index 0 and product 2 with quantity 2 at index 1,
 * so a line that a test adds afterwards is `lines.records[2]`. The option list, the message box
 * and the keypad are rendered beside the view because the tests answer the questions that appear
 * there.
 */
async function showLines(settings: Record<string, string>): Promise<void> {
  await set(settings)
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  await addLine(product(1), { quantity: 0 })
  await addLine(product(2), { quantity: 2 })
  const { view } = frmOrderItemListEdit()
  const root = document.body.appendChild(Object.assign(document.createElement('main'), { id: 'OrderEditList', style: 'display: flex; height: 100vh' }))
  dispose = render(() => <>{view()}<OptionsView /><MessageBox /><KeyPadView /></>, root)
}

beforeEach(async () => {
  await openCompany()
  await loadLanguage('Rovo')
  useShell()
  onProblem(showFailure)
})
afterEach(async () => {
  // Emptying the body alone would remove the elements but leave Solid's effects running into the
  // next test.
  dispose()
  document.body.replaceChildren()
  await forgetSettings()
})

// First: whether prices can be typed is settled once for the whole run.
it('takes a typed price when its field is left, not digit by digit', async () => {
  await addRows('cItem', [{ cItemId: 8, minPrice: 9 }])
  await showLines({ OrderUpdatePrices: 'true', CheckMinPrice: 'true' })
  await addLine(product(8), { quantity: 1 })
  const field = page.getByRole('textbox', { name: 'Price: Product 8' })
  await field.fill('12')
  // The field already holds 12, but the focus has not left it, so the line still has its old price
  // of 10.
  expect(lines.records[2].price).toBe(10)
  await page.getByRole('textbox', { name: 'Quantity: Product 8' }).click()
  await expect.poll(() => lines.records[2].price).toBe(12)
  // 8 is below the lowest price of 9 set above: leaving the field brings a message with $9.00, and
  // the line keeps the 12 accepted before.
  await field.fill('8')
  await page.getByRole('textbox', { name: 'Quantity: Product 8' }).click()
  await expect.element(page.getByText('$9.00')).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  expect(lines.records[2].price).toBe(12)
})

it.each(['{Enter}', '{Tab}'])('goes on to the next quantity with %s', async (key) => {
  await showLines({})
  await page.getByRole('textbox', { name: 'Quantity: Product 1' }).click()
  // The keys make 4, next, 5, next without another click, so the 5 arrives in the second line only
  // if the focus has moved on.
  await userEvent.keyboard(`4${key}5${key}`)
  expect(lines.records.map(({ qty }) => qty)).toEqual([4, 5])
})

it('deletes with the second tap, and an empty line from the template too when the user says so', async () => {
  await addRows('cCustomerTemplate', [{ cAccountId: 2000, cItemId: 1, active: 1 }])
  await showLines({ OrderShowTemplate: 'true' })
  await page.getByRole('button', { name: 'Delete: Product 1' }).click()
  // Whoever goes on with another line has thought better of it.
  await page.getByRole('button', { name: 'Quantity +1: Product 2' }).click()
  // The tap on the other line has taken back the first one, so this counts as a first tap again
  // and both lines are still there.
  await page.getByRole('button', { name: 'Delete: Product 1' }).click()
  expect(lines.count).toBe(2)
  await page.getByRole('button', { name: 'Confirm: Product 1' }).click()
  await expect.element(page.getByText('Remove "Product 1" permanently')).toBeVisible()
  await page.getByRole('button', { name: 'Yes' }).click()
  // The template row is not removed but set to inactive and marked with `syncFlag` 1. Polling is
  // needed because the write follows the answer to the question.
  await expect.poll(() => rows('SELECT active, syncFlag FROM cCustomerTemplate')).toEqual([[0, 1]])
  expect(lines.records.map(({ name }) => name)).toEqual(['Product 2'])
})

it('offers the prices down to the lowest that may be given', async () => {
  await addRows('cItem', [{ cItemId: 7, listPrice: 10, minPrice: 9.7 }])
  await showLines({ ShowMinPriceLevels: 'true' })
  await addLine(product(7), { quantity: 3 })
  // Product 2 costs $10.00 as well, so the name of the button is not unique; the last one belongs
  // to the line just added.
  await page.getByRole('button', { name: '$10.00' }).last().click()
  await expect.element(page.getByRole('button', { name: '0 - List Price ($10.00)' })).toBeVisible()
  // 3% off 10.00 leaves 9.70, exactly the lowest price allowed, and three of them make 29.10.
  await page.getByRole('button', { name: '3% Discount ($9.70)' }).click()
  expect(lines.records[2]).toMatchObject({ price: 9.7, origPrice: 9.7, total: 29.1 })
})

it.each([
  [1, { H1: '2026-01-05', qty1: 1956, qty2: 8 }, ['Date H1', 'Qty H2', 'Qty H1'], ['2026-01-05', '8', '1956']],
  [7, { deptCode: '1956' }, ['Dept'], ['1956']],
])('a tablet shows what is known of a line besides, each as what it is: type %i', async (OrderTypeId, known, headings, texts) => {
  await page.viewport(1024, 768)
  setDevice('ios-tablet')
  // The device is a setting shared by the whole run, so it goes back to the phone even when the
  // test fails.
  onTestFinished(() => setDevice('ios-phone'))
  await openDocument({ OrderTypeId, cAccountId: 2000 })
  lines.load([{ ...(await addLine(product(1), { quantity: 1 })), ...known }])
  const root = document.body.appendChild(Object.assign(document.createElement('main'), { id: 'OrderEditList', style: 'display: flex; height: 100vh' }))
  dispose = render(frmOrderItemListEdit().view, root)
  // A cell hidden by the style sheet has no width and is left out, so this returns the columns a
  // user sees, from left to right.
  const shown = (row: string) => [...document.querySelectorAll<HTMLElement>(`${row} > :is(.dept, .history)`)]
    .filter((cell) => cell.offsetWidth).map(({ textContent }) => textContent)
  expect([shown('.heading'), shown('li .editLine')]).toEqual([headings, texts])
})
