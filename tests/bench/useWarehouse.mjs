import { untilShown } from './until.mjs'
import { inTurn, synchronise } from './useApp.mjs'

/** A picker with an order of 500 lines: how soon a scan has changed its line. Only wide screens show barcodes. */
export async function useWarehouse(page, url) {
  await page.goto(`${url}/?edition=4`)
  await synchronise(page)
  await page.locator('#menuPicking').click()
  await page.locator('#warehouseOrders .listRow').filter({ hasText: '500 /' }).click()
  await page.getByRole('button', { name: 'PICK', exact: true }).click()
  await page.locator('#pickingLines').waitFor()
  const barcodes = (await page.locator('#pickingLines li').allTextContents()).map((text) => /\d{13}/.exec(text)[0])
  return inTurn([0, 499, 250, 20, 480], (line) => untilShown(page, '#pickingLines', '', barcodes[line]))
}
