/*
 * A tablet synchronises, loses its network and must then manage with what it has stored. The tests
 * order from product pictures and sheets, open documents, pictures and films, and show
 * presentations with links in them. Two of them also delete stored files behind the app's back, to
 * see what the user is told and how the app goes on. Each test starts with its own device from
 * useTablet.
 */
import { expect, it } from 'vitest'
import { TABLET, useCompany, type Device } from './device'

const company = useCompany()

/** In the order edition, pictures and sheets of products come with the second synchronisation. */
async function useTablet(edition?: number): Promise<Device> {
  const device = await company().newDevice({ viewport: TABLET, edition })
  await device.becomeReady()
  await device.synchronize()
  return device
}

async function pickProducts(device: Device): Promise<void> {
  await device.page.locator('#btnItemSearch').click()
  // Waits for a picture and not just for the list, as the tests tap on pictures next.
  await device.page.locator('#ItemList .picture img').first().waitFor()
}

/** What the order holds of products that weren't there before: name, quantity and total. */
const ordered = async ({ page }: Device): Promise<string[]> =>
  (await page.locator('.orderItems li').allInnerTexts())
    .map((text) => text.replace(/\s+/g, ' '))
    .filter((text) => !text.endsWith('–'))

it('products are ordered from pictures and sheets without a network; looking changes nothing', async () => {
  const device = await useTablet()
  const { page } = device
  await device.beginDocument('#menuNewOrder')
  await device.goOffline()
  // Counts the customer's usual lines too, ordered or not, so later counts are compared with this
  // one.
  const usual = await page.locator('.orderItems li').count()

  await pickProducts(device)
  await page.locator('#ItemList .picture').first().click()
  const pictures = page.locator('#ProductCatalog')
  const more = pictures.getByRole('button', { name: 'Quantity +1' })
  const next = pictures.getByRole('button', { name: 'Next' })
  for (let tap = 0; tap < 3; tap++) await more.click()
  await next.click()
  // Until the next product's heading is there, a tap on the quantity could still fall on the first
  // product.
  await pictures.getByRole('heading', { name: '[10002]' }).waitFor()
  for (let tap = 0; tap < 2; tap++) await more.click()
  await pictures.getByRole('button', { name: 'Done' }).click()
  await expect.poll(() => page.locator('.orderItems li').count()).toBe(usual + 2)
  // Lines whose text ends in a dash have no total and are left out, so just the two products from
  // the pictures remain.
  const lines = await ordered(device)
  expect(lines).toHaveLength(2)

  await pickProducts(device)
  await page.locator('#ItemList .picture').first().click()
  // Twenty products are looked at without a quantity, and neither the number of lines nor their
  // contents may change.
  for (let step = 0; step < 20; step++) await next.click()
  await pictures.getByRole('button', { name: 'Done' }).click()
  await pictures.waitFor({ state: 'hidden' })
  expect([await page.locator('.orderItems li').count(), await ordered(device)]).toEqual([usual + 2, lines])

  await pickProducts(device)
  await page.locator('#btnbullseyeProd').click()
  const sheet = page.locator('#ActivityScan')
  const counts = sheet.locator('.count')
  // Each tap adds one: three on the fifth tile and one on the sixth give 3 and 1.
  for (const tile of [4, 4, 4, 5]) await counts.nth(tile).click()
  await expect.poll(async () => [await counts.nth(4).innerText(), await counts.nth(5).innerText()]).toEqual(['3', '1'])
  await sheet.getByRole('button', { name: 'Order', exact: true }).click()
  // Two products from the pictures and two from the sheet.
  await expect.poll(async () => (await ordered(device)).length).toBe(4)
})

it('documents open without a network, over their folder; a missing one comes with the next synchronisation', async () => {
  const device = await useTablet()
  const { page, context } = device
  await device.goOffline()
  // The text may be a part of the row's and in other case, so "Price List" also finds "Winter
  // Price List"; that is why some calls take the first.
  const row = (name: string) => page.locator('#fileList .listRow', { hasText: name })
  const viewer = page.locator('#FileViewer')

  await page.locator('#menuDocuments').click()
  await row('Price lists').click()
  await row('Winter Price List').click()
  await viewer.locator('.pdfPage canvas').first().waitFor()
  // The browser's own way back must close the viewer and show the folder it was opened from, not
  // leave the documents.
  await page.goBack()
  await row('Winter Price List').waitFor()
  await row('Back').click()
  await row('Product pictures').click()
  await row('Gruyère').first().click()
  // The element alone proves little: its natural width stays 0 until a picture has really been
  // loaded.
  await expect
    .poll(() => viewer.locator('img').evaluate((picture: HTMLImageElement) => picture.naturalWidth))
    .toBeGreaterThan(0)
  await page.goBack()
  await page.goBack()

  await page.locator('#menuVideos').click()
  await row('Shelf Display').click()
  // Time moves on only if the film really plays.
  await expect
    .poll(() => viewer.locator('video').evaluate((film: HTMLVideoElement) => film.currentTime))
    .toBeGreaterThan(0)
  await page.goBack()
  await page.goBack()

  await page.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('documents')
    // Takes the file out of the browser's private storage while the app's list still names it.
    await folder.removeEntry('90001.pdf')
  })
  await page.locator('#menuDocuments').click()
  await row('Price lists').click()
  await row('Price List').first().click()
  await device.isTold('Missing File!')
  await device.press('OK')
  await page.goBack()
  await context.setOffline(false)
  // The synchronisation has to notice the gap by itself, since nothing in the office has changed.
  await device.synchronize()
  await page.locator('#menuDocuments').click()
  await row('Price List').first().click()
  await viewer.locator('.pdfPage canvas').first().waitFor()
})

it('a presentation leads to its documents; its scripts do nothing, and no request leaves the app', async () => {
  const device = await useTablet(2)
  const { page, context } = device
  const strange: string[] = []
  // Listens to the whole context, so requests from the frame of a presentation are caught as well.
  // Local addresses and data that is already in the page are allowed.
  context.on('request', (request) => {
    if (!/^(blob:|data:|http:\/\/localhost)/.test(request.url())) strange.push(request.url())
  })
  // Kept to compare at the end, as a script that got out of the presentation could change it.
  const title = await page.title()
  const presentation = page.locator('#Presentation')
  const open = async (name: string): Promise<void> => {
    await page.locator('#menuPresentations').click()
    await page.locator('#Presentations .listRow', { hasText: name }).click()
  }
  await open('Shelf Display')
  await page.frameLocator('#Presentation iframe').getByText('How it is built').waitFor()
  await presentation.getByRole('button', { name: 'Done' }).click()

  await open('Winter Range')
  await presentation.locator('.sized').waitFor()
  const picture = page.frameLocator('#Presentation iframe').locator('img')
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
  const { width, height } = (await presentation.locator('.sized').boundingBox())!
  // The link is hit by its share of the picture, since the presentation is scaled to the screen:
  // at 1000 by 500, the tap falls on 700, 300.
  await presentation.locator('.sized').click({ position: { x: 0.7 * width, y: 0.6 * height } })
  await page.locator('#FileViewer h1', { hasText: 'Winter Price List' }).waitFor()
  await page.locator('#FileViewer .pdfPage canvas').first().waitFor()
  expect([await page.title(), strange]).toEqual([title, []])

  await page.goBack()
  await presentation.getByRole('button', { name: 'Done' }).click()
  // Removes the whole folder, so the presentation now lacks its files as well.
  await page.evaluate(async () =>
    (await navigator.storage.getDirectory()).removeEntry('documents', { recursive: true }))
  await open('Winter Range')
  await device.isTold('Missing File!')
  // The message comes first and the presentation stays hidden behind it; after OK it opens all the
  // same, with what it has.
  expect(await presentation.isVisible(), 'before the customer sees it').toBe(false)
  await device.press('OK')
  await presentation.locator('.sized').waitFor()
})
