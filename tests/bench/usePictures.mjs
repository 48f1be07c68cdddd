import { middle } from './middle.mjs'

const TURNS = 5

/** From a tap to the frame that shows something new in this place; a picture counts once it can be seen. */
const untilNew = (page, button, place) =>
  page.evaluate(
    ([tapped, shown]) =>
      new Promise((resolve) => {
        const before = document.querySelector(shown)
        const begin = performance.now()
        const look = () => {
          const now = document.querySelector(shown)
          const isThere =
            now && now !== before && (!(now instanceof HTMLImageElement) || (now.complete && now.naturalWidth > 0))
          requestAnimationFrame(isThere ? () => resolve(performance.now() - begin) : look)
        }
        document.querySelector(tapped).click()
        look()
      }),
    [button, place],
  )

/**
 * How soon a sheet of 60 products is there, and the next picture. Both come with the second synchronisation, from the
 * screen of the first.
 */
export async function usePictures(page) {
  await page.getByRole('button', { name: 'Synchronize', exact: true }).last().click()
  await page.locator('.messageBox').waitFor({ timeout: 300_000 })
  await page.getByRole('button', { name: 'OK', exact: true }).click()
  await page.locator('#backButton').click()

  await page.locator('#menuProducts').click()
  await page.locator('#ItemList .listRow').first().waitFor()
  await page.locator('#btnbullseyeProd').click()
  await page.locator('.tileOfSheet').first().waitFor()
  // The sheet of 60 is the last one, and so the one before the first.
  const sheets = []
  for (let turn = 0; turn < TURNS; turn++) {
    sheets.push(await untilNew(page, '.sheetBar > button:first-child', '.tileOfSheet:nth-child(60)'))
    await page.locator('.sheetBar').getByRole('button', { name: 'Next' }).click()
    await page.locator('.tileOfSheet:nth-child(60)').waitFor({ state: 'detached' })
  }
  await page.locator('.tileOfSheet .picture').first().click()
  await page.locator('#ProductCatalog img').waitFor()
  const pictures = []
  for (let turn = 0; turn < TURNS; turn++)
    pictures.push(
      await untilNew(page, '#ProductCatalog .mainBar > div:last-child > button:last-child', '#ProductCatalog img'),
    )
  for (const panel of ['#ProductCatalog', '#ActivityScan'])
    await page.locator(`${panel} .mainBar button`).first().click()
  await page.locator('#backButton').click()
  return { sheet: middle(sheets), picture: middle(pictures) }
}
