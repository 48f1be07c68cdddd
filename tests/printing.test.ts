/*
 * A very long order is scanned, printed to PDF in three paper sizes and read back as text, to be
 * compared with the line count on the screen. The page's print function is replaced by one that
 * leaves a mark in the title, which tells when the app has got as far as printing. The PDFs are
 * then made by the browser from the same page, with a dialog open above it.
 */
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { barcode } from '../backoffice/company/products'
import { openCompany, type Device } from './device'

const FIRST_PRODUCT = 2001
const PRODUCTS = 320

let company: Awaited<ReturnType<typeof openCompany>>
let device: Device
beforeAll(async () => {
  company = await openCompany()
  device = await company.newDevice()
  await device.becomeReady()
})
afterAll(() => company.close())

/** Faster than the app prices them: they wait for their turn. */
const scanAll = (codes: string[]): Promise<void> =>
  device.page.evaluate(async (all) => {
    for (const code of all) {
      // Sent key by key with Enter at the end, as a scanner types. The codes follow 20
      // milliseconds apart, so 320 of them take at least 6.4 seconds.
      for (const key of [...code, 'Enter'])
        document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
      await new Promise((resolve) => setTimeout(resolve, 20))
    }
  }, codes)

/** Headless, the browser's own dialog never ends. */
const replaceDialog = (): Promise<void> =>
  device.page.evaluate(() => {
    window.print = () => {
      // The exclamation mark is what the test later waits for at the end of the title.
      document.title += '!'
    }
  })

/** As the payment does, whose receipt is printed. */
const leaveDialogOpen = (): Promise<void> =>
  device.page.evaluate(() => document.body.appendChild(document.createElement('dialog')).showModal())

/** What can be read there: browsers write on beyond the edge of a narrow sheet. */
async function textOnPaper(size = {}): Promise<string> {
  const paper = await getDocument({ data: new Uint8Array(await device.page.pdf(size)) }).promise
  const sheets = Array.from({ length: paper.numPages }, async (_, index) => {
    const sheet = await paper.getPage(index + 1)
    const { width } = sheet.getViewport({ scale: 1 })
    // Keeps a piece of text if its start plus its width lies within the sheet. On 80 mm, about 227
    // points, a piece that starts at 200 and is 40 wide ends at 240 and is dropped, so a price cut
    // off at the edge is missed below.
    return (await sheet.getTextContent()).items.flatMap((item) =>
      'str' in item && item.transform[4] + item.width <= width ? item.str : [])
  })
  return (await Promise.all(sheets)).flat().join(' ')
}

it('an order of 300 lines is whole on paper', async () => {
  await device.chooseAirPrint()
  await device.beginDocument('#menuNewOrder')
  await replaceDialog()
  await scanAll(Array.from({ length: PRODUCTS }, (_, index) => barcode(FIRST_PRODUCT + index)))
  await device.showTab('Total')
  await device.press('Preview')
  await expect.poll(() => device.page.title()).toMatch(/^Order \d+!$/)
  // Read from the app, so that the paper is measured against the order as it really is.
  const lines = Number(await device.page.locator('.detail', { hasText: 'Total Lines' }).locator('b').innerText())
  expect(lines).toBeGreaterThan(300)
  await leaveDialogOpen()
  // With the margins that browsers begin with.
  const margin = { left: '10mm', right: '10mm' }
  for (const size of [{}, { width: '80mm', height: '297mm', margin }, { width: '58mm', height: '297mm', margin }]) {
    const paper = await textOnPaper(size)
    // One match is a quantity of 1, a name, a price and a total, as in " 1 Butter $2.00 $2.00 ".
    // The last space is only looked at, not used up, because the next line's match begins with it.
    expect(paper.match(/ 1 +\S.*? +\$[\d,.]+ +\$[\d,.]+(?= )/g)).toHaveLength(lines)
    expect(paper).toMatch(/Balance: +\$[\d,.]+ +Please check the goods/)
  }
})
