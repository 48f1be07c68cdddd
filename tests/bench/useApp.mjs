import { middle } from './middle.mjs'
import { untilShown } from './until.mjs'
import { usePictures } from './usePictures.mjs'
import { useScreens } from './useScreens.mjs'
import { useSlowPhone } from './useSlowPhone.mjs'

/** Of products in five corners of the large company's list. */
const BARCODES = ['7610000020019', '7610000070014', '7610000120016', '7610000170011', '7610000219901']

const press = (page, name) => page.getByRole('button', { name, exact: true }).last().click()

/** From the set-up to a complete database, whatever happens meanwhile. */
export async function synchronise(page, meanwhile = async () => {}) {
  await press(page, 'Next')
  await press(page, 'Use Demo')
  const synchronize = page.locator('dialog').getByRole('button', { name: 'Synchronize' })
  while (!(await synchronize.isVisible())) await press(page, 'Next')
  await synchronize.click()
  await press(page, 'Demo Login')
  const start = Date.now()
  await press(page, 'START')
  await meanwhile()
  const message = page.locator('.messageBox')
  await message.waitFor({ timeout: 300_000 })
  const took = Date.now() - start
  const text = await message.innerText()
  if (!text.includes('Finished')) throw new Error(`The first synchronisation ended with "${text}"`)
  await press(page, 'No')
  return took
}

/**
 * From the start of the page to the frame in which the home menu can be used. The page looks: whoever asks it comes
 * late.
 */
async function restart(page) {
  await page.reload()
  return page.evaluate(() => new Promise((resolve) => {
    const look = () => {
      const stands = document.querySelector('#menuCustomers') && !document.querySelector('.busy')
      if (stands) setTimeout(() => resolve(performance.now()))
      else requestAnimationFrame(look)
    }
    requestAnimationFrame(look)
  }))
}

export async function inTurn(list, work) {
  const times = []
  for (const item of list) times.push(await work(item))
  return middle(times)
}

/** From the tap to the list of all customers' addresses. */
export async function pickAddress(page) {
  await page.locator('#menuMessages').click()
  await press(page, 'New eMail')
  await press(page, 'Demo Login')
  await page.locator('#btnemailbookmk').waitFor()
  const times = []
  for (let count = 0; count < 3; count++) {
    times.push(await page.evaluate(() => new Promise((resolve) => {
      const begin = performance.now()
      new MutationObserver((_, observer) => {
        if (!document.querySelector('#popUpOptions [role=option]')) return
        observer.disconnect()
        requestAnimationFrame(() => resolve(performance.now() - begin))
      }).observe(document.body, { childList: true, subtree: true })
      document.querySelector('#btnemailbookmk').click()
    })))
    await page.locator('#popUpOptions').getByRole('button', { name: 'Cancel' }).click()
  }
  await press(page, 'Cancel')
  await page.locator('#backButton').click()
  return middle(times)
}

/**
 * A device with the whole company: its first synchronisation, its start, and how soon it answers a search and a scan.
 */
export async function useApp(page, url) {
  await page.goto(url)
  const synchronised = await synchronise(page)
  const { sheet, picture } = await usePictures(page)
  const start = Math.min(await restart(page), await restart(page), await restart(page))

  await page.locator('#menuCustomers').click()
  await page.locator('#custList .listRow').first().waitFor()
  const search = await inTurn(
    ['bakery', 'hotel', 'bakery', 'café', 'bakery'],
    (text) => untilShown(page, '#custList', '#txtCustFilterBy', text),
  )
  await page.locator('#backButton').click()

  await page.locator('#menuProducts').click()
  await page.locator('#ItemList .listRow').first().waitFor()
  const productSearch = await inTurn(
    ['butter', 'tea', 'milk', 'lager', 'butter'],
    (text) => untilShown(page, '#ItemList', '#txtProductFilterBy', text),
  )
  await page.locator('#backButton').click()

  const addresses = await pickAddress(page)

  // Ends in an order, with what its customer usually orders.
  const slow = await useSlowPhone(page, restart)
  await page.locator('#backButton').click()
  const scan = await inTurn(BARCODES, (code) => untilShown(page, '#itemXref', '', code))
  const heap = await useScreens(page)
  return { synchronised, start, search, productSearch, addresses, scan, sheet, picture, slow, heap }
}
