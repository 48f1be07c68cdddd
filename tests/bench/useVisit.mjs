import { middle } from './middle.mjs'
import { synchronise } from './useApp.mjs'

/** From the tap to the frame in which the screen stands. */
const untilThere = (page, tapped, shown) =>
  page.evaluate(
    ([button, screen]) =>
      new Promise((resolve) => {
        const begin = performance.now()
        const isThere = () => document.querySelector(screen)?.checkVisibility()
        const look = () =>
          isThere() ? requestAnimationFrame(() => resolve(performance.now() - begin)) : requestAnimationFrame(look)
        document.querySelector(button).click()
        look()
      }),
    [tapped, shown],
  )

/** A merchandiser with the whole company: how soon the list of a visit stands, and a survey in it. */
export async function useVisit(browser, url) {
  const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage()
  await page.goto(`${url}/?edition=2`)
  await synchronise(page)
  const back = () => page.locator('#backButton').click()
  await back()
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
  return { list: middle(lists), survey: middle(surveys) }
}
