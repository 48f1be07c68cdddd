/*
 * Drives the item entry bar in a browser with keys, clicks and scanned barcodes, and checks which
 * lines reach the document. The bar and the line list are drawn around one entry model, so what is
 * typed into the one appears in the other. Scans are handed straight to the model. Lines are added
 * asynchronously, so the tests wait for the screen or poll the records where nothing awaits the
 * adding.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { config } from '../../../config'
import { setDevice, setEdition } from '../../../framework/environment'
import { onProblem } from '../../../framework/problems'
import { loadLanguage } from '../../../lang/lang'
import '../../products/productData'
import { KeyPadView, MessageBox, showFailure } from '../../../ui'
import '../../../ui/styles/index.css'
import { openDocument } from '../saving/opening'
import '../orders.css'
import { forgetSettings, openCompany, rows, set } from '../../../testing/company'
import { useShell } from '../../../testing/shell'
import { createItemEntry, type ItemEntry } from './itemEntryModel'
import { ItemEntryBar } from './itemEntryView'
import { LineList } from './lineList'
import { lines } from '../document/lines'

let dispose = (): void => {}
let entry: ItemEntry
beforeEach(async () => {
  await openCompany()
  // Gives product 1 the code A1 and the barcode 7601, which the tests below type and scan.
  await rows("UPDATE cItem SET code = 'A' || cItemId, upcCode = '760' || cItemId")
  await loadLanguage('Rovo')
  useShell()
  onProblem(showFailure)
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  entry = createItemEntry(() => {})
  const view = () => <><ItemEntryBar model={{ entry, showSearchProducts: async () => {} }} /><LineList model={entry} /><MessageBox /><KeyPadView /></>
  // The bar hangs in the page itself, because a detached field can't take the focus.
  dispose = render(view, document.body.appendChild(document.createElement('main')))
})
afterEach(async () => {
  // Disposing first stops the effects before their elements are taken away.
  dispose()
  document.body.replaceChildren()
  await forgetSettings()
})

const code = page.getByRole('textbox', { name: 'Code' })

it('takes code after code from a keyboard, each with its quantity', async () => {
  await code.click()
  for (const [typed, quantity] of [['a1', '12'], ['a2', '3']]) {
    await userEvent.keyboard(`${typed}{Enter}${quantity}{Enter}`)
    // The next code may be typed only when the field is empty and has the focus again, or its
    // letters would land in the quantity.
    await expect.element(code).toHaveValue('')
    await expect.element(code).toHaveFocus()
  }
  expect(lines.records.map(({ name, qty }) => [name, qty])).toEqual([['Product 1', 12], ['Product 2', 3]])
  await expect.element(page.getByText('$120.00')).toBeVisible()
})

it('comes back to a code that is wrong', async () => {
  await code.click()
  // Neither a code nor a barcode matches, so the model warns and leaves the code standing to be
  // mended.
  await userEvent.keyboard('a9{Enter}')
  await page.getByRole('button', { name: 'OK' }).click()
  await expect.element(code).toHaveFocus()
  await expect.element(code).toHaveValue('a9')
})

it('shows with the next scan what that product is added with, and not what was typed for the last one', async () => {
  const quantity = page.getByRole('textbox', { name: 'Quantity', exact: true })
  await entry.scanned('7601')
  await expect.element(quantity).toHaveFocus()
  // The 5 replaces the proposed 1: 5 pieces at $10.00 make the $50.00.
  await userEvent.keyboard('5')
  await expect.element(page.getByText('$50.00')).toBeVisible()
  // Another product is scanned while the first has had no Enter, so the first becomes a line with
  // its 5 and the quantity starts again at 1.
  await entry.scanned('7602')
  await expect.element(quantity).toHaveValue('1')
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => lines.records.map(({ name, qty }) => [name, qty])).toEqual([['Product 1', 5], ['Product 2', 1]])
})

it('a scanned product that was taken back with "C" and "C" stays out when the next one is scanned', async () => {
  await entry.scanned('7601')
  // The string only makes the loop run twice.
  for (const _ of 'CC') await page.getByRole('button', { name: 'Clear' }).click()
  await expect.element(page.getByRole('button', { name: 'Clear' })).not.toBeInTheDocument()
  await entry.scanned('7602')
  await entry.add()
  expect(lines.records.map(({ name, qty }) => [name, qty])).toEqual([['Product 2', 1]])
})

it.each([['', ['Sale']], ['true', ['Sale', 'Credit']]])('offers to take goods back once the office allows it: "%s"', async (CreditsEnabled, modes) => {
  await set({ CreditsEnabled })
  setDevice('ios-tablet')
  setEdition(2)
  // Device and edition are shared by the whole module, so they are put back for the tests that
  // follow.
  onTestFinished(() => { setDevice('ios-phone'); setEdition(1) })
  onTestFinished(render(() => <ItemEntryBar model={{ entry, showSearchProducts: async () => {} }} />, document.body))
  // Each mode is expected once, so the bar drawn before the switch to a tablet must not show modes
  // as well.
  expect(page.getByRole('radio').elements().map((mode) => mode.parentElement?.textContent?.trim())).toEqual(modes)
})

it('counts what comes back in single units, but not where everything is counted in cases', async () => {
  const units = page.getByRole('button', { name: 'Units' })
  await openDocument({ OrderTypeId: 4, cAccountId: 2000 })
  await expect.element(units).toBeVisible()
  // This account counts in cases, which rules the button out even on a credit.
  await set({ cAccountId: config.accounts.cases[0] })
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  await openDocument({ OrderTypeId: 4, cAccountId: 2000 })
  await expect.element(units).not.toBeInTheDocument()
})
