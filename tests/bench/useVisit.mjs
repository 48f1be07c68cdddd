import { middle } from './middle.mjs'
import { synchronise } from './useApp.mjs'
import { untilThere } from './until.mjs'
import { useTasks } from './useTasks.mjs'

/** A merchandiser with the whole company: how soon the list of a visit stands, and a survey in it. */
export async function useVisit(browser, url) {
  const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage()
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
  return { list: middle(lists), survey: middle(surveys), tasks }
}
