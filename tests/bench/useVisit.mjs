import { middle } from './middle.mjs'
import { inTurn, synchronise } from './useApp.mjs'
import { untilShown, untilThere } from './until.mjs'
import { useTasks } from './useTasks.mjs'

/** 2,000 products on a shelf: how soon they stand, and how soon a barcode has marked one, also of another page. */
async function useScan(page) {
  // The list is read anew after each way back: a row found in one step may be gone in the next.
  const found = await page.waitForFunction(() => {
    const rows = [...document.querySelectorAll('#activityList li')]
    return rows.findIndex(({ textContent }) => textContent.includes('Shelf Scan')) + 1
  })
  const place = await found.jsonValue()
  const opened = []
  for (let time = 0; time < 5; time++) {
    opened.push(await untilThere(page, `#activityList li:nth-child(${place}) .listRow`, '#activityDetailScan .scanRow'))
    if (time === 4) break
    await page.locator('#backButton').click()
    await page.locator('#btnEndVisit').waitFor()
  }
  const barcodes = async () => (await page.locator('.scanRow').allInnerTexts()).map((text) => /\d{13}/.exec(text)[0])
  const first = await barcodes()
  await page.getByRole('button', { name: 'Next', exact: true }).click()
  const chosen = [first[0], first[49], (await barcodes())[9], first[20], first[30]]
  const marked = await inTurn(chosen, (code) => untilShown(page, '#activityDetailScan', '', code))
  return { opened: middle(opened), marked }
}

/** A merchandiser with the whole company: how soon the list of a visit stands, and a survey in it. */
export async function useVisit(page, url) {
  await page.goto(`${url}/?edition=2`)
  await synchronise(page)
  const back = () => page.locator('#backButton').click()
  await back()
  const tasks = await useTasks(page)
  await page.locator('#menuCustomers').click()
  const lists = []
  for (const row of [4, 3, 2, 1, 0]) {
    await page.locator('#custList .listRow').nth(row).click()
    await page.locator('#btnCuDtNCall').waitFor()
    lists.push(await untilThere(page, '#btnCuDtNCall', '#activityList .listRow'))
    if (!row) break
    await back()
  }
  await page.locator('#btnStartVisit').click()
  await page.locator('#btnEndVisit:enabled').waitFor()
  const surveys = []
  for (let time = 0; time < 5; time++) {
    surveys.push(await untilThere(page, '#activityList li:nth-child(2) .listRow', '#activityDetailSurvey .listRow'))
    await page.locator('#ActivityDetailEdit').getByRole('button', { name: 'Cancel' }).click()
    await back()
    await page.locator('#btnEndVisit').waitFor()
  }
  return { list: middle(lists), survey: middle(surveys), tasks, scan: await useScan(page) }
}
