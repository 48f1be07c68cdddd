/*
 * Fills and signs a contract and its amendment on an offline device, then reads the PDFs that
 * reached the office. The company and the device are opened once and shared; `read` turns the
 * office's record of a file into the text of each page and the numbers of the signed pages. The
 * contract has to be finished before the amendment, whose number is built on it. Numbers, links,
 * files and results are fetched only after the synchronisation, and are then checked against each
 * other.
 */
import { getDocument, OPS } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany, type Device } from './device'
import { field, visitorWith } from './visitor'

const MERCHANDISING = 2
const STORE = 'Kessler & Bürgi'

let company: Awaited<ReturnType<typeof openCompany>>
let device: Device
beforeAll(async () => {
  company = await openCompany()
  device = await company.newDevice({ edition: MERCHANDISING, company: 'sample' })
  await device.context.grantPermissions(['camera'])
  await device.becomeReady()
})
afterAll(() => company.close())

/** What the pages of a PDF say, and on which of them somebody has signed. */
async function read(record: string): Promise<{ texts: string[]; signed: number[] }> {
  // The link is a path within the office, so the office's own address is put before it. A record
  // without a link fails here.
  const address = /href="([^"]+)"/.exec(record)![1]
  const data = new Uint8Array(await (await fetch(company.office.url + address)).arrayBuffer())
  const pdf = await getDocument({ data, verbosity: 0 }).promise
  const [texts, signed]: [string[], number[]] = [[], []]
  // PDF pages are counted from 1, so a `signed` of [1, 2] means the first and the second page.
  for (let number = 1; number <= pdf.numPages; number++) {
    const page = await pdf.getPage(number)
    const { items } = await page.getTextContent()
    // Some items only mark structure and have no text; they count as empty.
    texts.push(items.map((item) => ('str' in item ? item.str : '')).join(' '))
    const { fnArray } = await page.getOperatorList()
    // A signature is recognised as a painted image, which holds only while these pages carry no
    // other picture.
    if (fnArray.includes(OPS.paintImageXObject)) signed.push(number)
  }
  return { texts, signed }
}

it('a contract and its amendment, signed without a network, reach the office filled and with its numbers', async () => {
  const { page, press } = device
  const visitor = visitorWith(device)
  await visitor.startVisit(STORE)
  await device.goOffline()

  await visitor.row('Cooler Contract').click()
  // Too early on purpose: with the questions unanswered, nothing may be generated yet.
  await press('Generate')
  await device.isTold('Please complete all survey questions')
  await press('OK')
  // This 3 is looked for again in the text of the finished contract.
  await visitor.type('3')
  await press('Yes')
  await press('Generate')
  await page.getByRole('button', { name: 'Signature of the customer' }).click()
  await device.sign()
  // What was signed outlives the page.
  await visitor.closePage()
  await page.locator('#ContractForm .contractField.sign.filled').waitFor()
  await press('Save')
  // The number already stands here, while the device is still offline.
  await visitor.row('Cooler Contract: CC-2003').locator('.mark.complete').waitFor()
  await press('PDF: Cooler Contract: CC-2003')
  await page.locator('#FileViewer .pdfPage > canvas').first().waitFor()
  await press('Done')

  await visitor.row('More Coolers').click()
  await page.getByRole('button', { name: 'How many more coolers?' }).click()
  await visitor.type('2')
  await press('Generate')
  await page.locator('.contractField.sign').waitFor()
  // Nothing is stored without the signature: it is asked for.
  await press('Save')
  await device.sign()
  await press('Save')
  await visitor.row('More Coolers').locator('.mark.complete').waitFor()

  await visitor.checkStore()
  await visitor.endVisit()
  await device.logIn()
  await device.untilSynchronized()

  // `Promise.all` keeps the order of the kinds, so the four names must stand in the same order as
  // the list.
  const [numbers, links, files, results] = await Promise.all(
    ['syncContractNumber', 'syncContractFileXref', 'newFile', 'newActivityResult'].map((kind) =>
      company.received(kind),
    ),
  )
  // Sorted, because the order of arrival does not matter. The amendment carries the contract's
  // number with "-1" behind it.
  expect(numbers.map((record) => field(record, 'number')).toSorted()).toEqual(['CC-2003', 'CC-2003-1'])
  const contracts = files.filter((record) => field(record, 'cFileTypeId') === '1')
  const pages = await Promise.all(contracts.map(read))
  // The files may arrive either way round, so they are told apart by their signed pages: one for
  // the contract, two for the amendment.
  const [contract, amendment] = pages.toSorted((a, b) => a.signed.length - b.signed.length)
  expect([contract.signed, amendment.signed]).toEqual([[1], [1, 2]])
  expect(contract.texts[0]).toContain('Kessler & Bürgi Grocery Rosenweg 5 Zürich Vera Ackermann 3 X CC-2003')
  // The text must end in digits and dots, whose value is left open.
  expect(amendment.texts[1]).toMatch(/Signature 2 CC-2003 [\d.]+$/)
  const officeNumbers = links.map((record) => field(record, 'cContractNumberId')).toSorted()
  const ofContracts = results.filter((record) => field(record, 'cActivityTypeId') === '9')
  expect(ofContracts.map((record) => field(record, 'miscId')).toSorted()).toEqual(officeNumbers)
  // Matching ids alone could still both be 0 or negative; a missing one becomes 0 or NaN and fails
  // here as well.
  expect(officeNumbers.every((number) => Number(number) > 0)).toBe(true)
})
