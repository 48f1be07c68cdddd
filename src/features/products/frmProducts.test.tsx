/*
 * Runs the product list in a real page, on a database in memory with three products, and follows
 * taps from there to the detail and counting cards. Tests pick products by setting
 * shell.callbackfn, which receives the product chosen. Shell, callback and the products state
 * outlive a test, so what a test changes there has to be put back.
 */
import { Show } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { createDatabase } from '../../database/createDatabase'
import { documentType } from '../../database/documentCodes'
import { SaveSetting } from '../../database/settings'
import { remove, saveFile } from '../../device/files'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { load, ZORRovo } from '../../framework/zorRovo'
import { loadLanguage } from '../../lang/lang'
import { order } from '../orders/document/document'
import '../orders/lines/lineData'
import '../orders/screens'
import { buildShell } from '../../shell/navigation'
import { shell } from '../../shell/state'
import '../stock/stockData'
import { BusyOverlay, MessageBox } from '../../ui'
import '../../ui/styles/index.css'
import './productData'
import './productLookupData'
import './screens'
import { products } from './state'

const ONE_POINT = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/**
 * Does nothing until something is rendered, so the cleanup can call it even after a setup that
 * failed early.
 */
let dispose = (): void => {}
beforeEach(async () => {
  // The tables must exist before settings and rows are written, and the card comes last so that it
  // finds them all.
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
  await SaveSetting('ShowInventory', 'true')
  await SaveSetting('SyncProductCatalog', 'true')
  await addRows('cItemGroup', [{ cItemGroupId: 1, name: 'Drinks', active: 1 }])
  // Ale, Beer and Cider get ids 1 to 3 and stocks 0 to 2, so a button named 'In-Stock: 1' is
  // Beer's.
  await addRows('cItem', ['Ale', 'Beer', 'Cider'].map((name, index) => ({
    cItemId: index + 1, name, code: `C${index}`, cItemGroupId: 1, packSize: 1, listPrice: 10, inStock: index, active: 1,
    inventory: 1, imageName: `${name}.png`,
  })))
  // Only Ale is on offer, with dates wide enough to hold on whatever day the tests run.
  await addRows('cItemSpecial', [{ cItemId: 1, active: 1, startDate: '2000-01-01', endDate: '2999-12-31' }])
  const { ui, switchCards } = buildShell()
  dispose = render(() => <><Show when={ui.currentCard} keyed>{(card) => card.view()}</Show><BusyOverlay /><MessageBox /></>, document.body)
  switchCards(await load('Products'), 'Products')
})
afterEach(async () => {
  dispose()
  // A callback left behind would have the next test start while picking.
  shell.callbackfn = null
  await remove('Beer.png')
})

it('a product that is looked at while picking can be added from there', async () => {
  let picked: unknown
  shell.callbackfn = (product) => (picked = product?.name)
  // The stock button opens the detail even while picking; a tap on the row itself would pick Beer
  // at once.
  await page.getByRole('button', { name: 'In-Stock: 1' }).click()
  await expect.element(page.getByRole('heading', { name: 'Beer' })).toBeVisible()
  await page.getByRole('button', { name: 'Next' }).click()
  await expect.element(page.getByRole('heading', { name: 'Cider' })).toBeVisible()
  await page.getByRole('button', { name: 'Add' }).click()
  // Cider and not Beer: what is added is the product paged to, not the one first opened.
  await expect.poll(() => picked).toBe('Cider')
  expect(ZORRovo.Main!.ui.currentCard?.id).toBe('Products')
})

it("a tap on a product's offer shows it and picks nothing", async () => {
  let picked = 0
  shell.callbackfn = () => picked++
  // The badge lies inside the row's button. If its click went on to the row, Ale would be picked
  // and the count would be 1.
  await page.getByText('Special', { exact: true }).click()
  await expect.element(page.getByRole('heading', { name: 'Ale' })).toBeVisible()
  expect(picked).toBe(0)
})

it('names the invoice that returned goods came with, on a phone too', async () => {
  // The return is of Beer (item 2) and for the same account as the document in hand below.
  await addRows('cRMAItem', [{ cAccountId: 2000, cItemId: 2, invoiceId: 762, price: 9, invoiceDate: '2026-05-01', active: 1 }])
  const { documentInHand } = products
  products.documentInHand = () => ({ cAccountId: 2000, OrderTypeId: documentType.rma })
  shell.callbackfn = () => {}
  await page.viewport(390, 844)
  // The list was already shown by the setup, so it is shown again with the new row, document and
  // width.
  ZORRovo.Main!.switchCards()
  await expect.element(page.getByText('INV#: 762, DATE: 2026-05-01')).toBeVisible()
  products.documentInHand = documentInHand
})

it('counts the warehouse that it shows', async () => {
  await SaveSetting('KeepInventory', 'true')
  // With two warehouses the test can tell the one shown, 3, from the first in the table.
  await addRows('cWarehouse', [{ cWarehouseId: 1, name: 'Main', active: 1 }, { cWarehouseId: 3, name: 'Van', active: 1 }])
  await addRows('cInventoryItem', [{ cInventoryItemId: 1, cItemId: 2, cWarehouseId: 3, cInventoryItemDate: '2026-01-01', runningQty: 7 }])
  // Here their modules come one by one, which may take longer than a user would wait.
  await Promise.all([load('Order'), load('OrderEditList')])
  products.openWarehouseId = 3
  ZORRovo.Main!.switchCards()
  await page.getByRole('button', { name: 'Edit' }).click()
  await expect.poll(() => ZORRovo.Main!.ui.currentCard?.id).toBe('OrderEditList')
  // The order of the count carries the warehouse in its distributor field.
  await expect.poll(() => order.orderReq.cDistributorId).toBe(3)
  await SaveSetting('KeepInventory', '')
})

it('shows the pictures that the device has', async () => {
  // atob gives one character for each byte. Put into a Blob as text, those above 127 would become
  // two bytes each and break the image.
  const bytes = Uint8Array.from(atob(ONE_POINT), (letter) => letter.charCodeAt(0))
  await saveFile('Beer.png', new Blob([bytes], { type: 'image/png' }))
  ZORRovo.Main!.switchCards()
  // All three products name a picture, but only Beer's file exists. It is stored in full size
  // alone, so the row finds it on its second try, after the thumbnail.
  await expect.poll(() => document.querySelectorAll('#ItemList img').length).toBe(1)
  await expect.element(page.getByRole('button', { name: 'Photo: Beer' }).getByRole('presentation')).toBeInTheDocument()
})
