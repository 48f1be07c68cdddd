/*
 * Runs scans through their whole life against an in-memory database: readLines finds the products,
 * showScan puts them into the shared scan state, record changes lines there and saveScan stores
 * them. Reopening goes through copies of scan.results, which after a save lead back to the stored
 * rows. Each test starts from a fresh database with two scans, FIRST and SECOND. Settings that
 * shape the lines have to be set before open, which reads them.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import '../../../commands'
import { config } from '../../../config'
import { activityStatus, activityType } from '../../../database/activityCodes'
import { createDatabase } from '../../../database/createDatabase'
import { database } from '../../../framework/dataAccess'
import { setEdition } from '../../../framework/environment'
import { forgetSettings, set } from '../../../testing/company'
import { addRows, useMemoryDatabase } from '../../../testing/memoryDatabase'
import type { ActivityResult } from '../openActivity'
import { keptScan, record, scan, showKept, showScan } from './openScan'
import { beginsOnEntry } from './scanMode'
import { isUnsaved, readLines, saveScan } from './scanSaving'

const [STORE, VISIT] = [2000, 31]
const [FIRST, SECOND] = [3, 4]
const [CHEESE, MILK] = [101, 102]
/** Of the first maker the company looks only for cheese; of the second for everything. */
const products = [
  { cItemId: 1, name: 'Gruyère', manufacturerId: 601, cItemGroupId: CHEESE },
  { cItemId: 2, name: 'Whole milk', manufacturerId: 601, cItemGroupId: MILK },
  { cItemId: 3, name: 'Cream', manufacturerId: 602, cItemGroupId: MILK },
  { cItemId: 4, name: 'Nobody knows whose', manufacturerId: 0, cItemGroupId: MILK },
  { cItemId: 5, name: 'Butter', manufacturerId: 602, cItemGroupId: MILK },
]

const result = (cActivityId: number): ActivityResult =>
  ({
    cActivityResultId: 0,
    cActivityId,
    cAccountId: STORE,
    cActivityTypeId: activityType.productScan,
    name: 'Scan',
    miscId: 0,
    SyncFlag: 1,
  }) as ActivityResult

async function open(results = [result(FIRST), result(SECOND)], isEntry = false): Promise<void> {
  const opening = { name: 'Scan', results, cAccountStartEndTimeId: VISIT, chain: 0, isReadOnly: false }
  showScan({ ...opening, isEntry }, await readLines(opening))
}
const names = () => scan.lines.map(({ details }) => details)
const inStock = { Id: 2, code: 'IS' }
const rows = async (query: string) => (await database.getData(query)).rows

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  forgetSettings()
  await addRows(
    'cItemGroup',
    [CHEESE, MILK].map((id) => ({ cItemGroupId: id, name: `Group ${id}` })),
  )
  await addRows(
    'cItem',
    products.map((product) => ({ ...product, active: 1 })),
  )
  // Butter alone belongs to SECOND. For the products that end up as lines the line numbers run
  // against the alphabet, so the expected order by name can't come from them.
  await addRows(
    'cActivityDetail',
    products.map(({ cItemId, name }) => ({
      cActivityDetailId: 10 + cItemId,
      cActivityId: cItemId === 5 ? SECOND : FIRST,
      cItemId,
      details: name,
      cActivityLegendId: cItemId,
      lineNumber: cItemId,
      active: 1,
    })),
  )
  await addRows('cActivityItemGroup', [
    { cActivityItemGroupId: 1, startDate: '2020-01-01', endDate: '2120-01-01', active: 1 },
  ])
  // The group is tied to activity 0 and to neither scan, yet it narrows FIRST: for maker 601
  // cheese remains and milk goes.
  await addRows('cActivityItemGroupActXref', [{ cActivityItemGroupId: 1, cActivityId: 0, active: 1 }])
  await addRows('cActivityItemGroupXref', [
    { cActivityItemGroupId: 1, manufacturerId: 601, cItemGroupId: CHEESE, active: 1 },
  ])
})

// The edition outlives a test, and one of them changes it.
afterEach(() => setEdition(1))

it('looks for what the company wants to know of each maker; what it never sells is void from the start', async () => {
  await set({ DefaultVoidRating: '1' })
  await open()
  // Whole milk goes because maker 601 is narrowed to cheese, and the product with maker 0 isn't
  // looked for either. Maker 602 has no rule, so both its products stay.
  expect(names()).toEqual(['Butter', 'Cream', 'Gruyère'])
  expect(scan.lines.map(({ resultValueDisplay }) => resultValueDisplay)).toEqual(['', '', 'VO'])
})

it('stores a result for each scan, however often it is saved, and finds it again', async () => {
  await open()
  record(scan.lines.slice(0, 2), 'status', inStock)
  // Two saves at once must not insert two results for one scan: the query below expects one row
  // for FIRST and one for SECOND.
  await Promise.all([saveScan(), saveScan()])
  record(scan.lines.slice(2), 'status', inStock)
  // Gruyère is no longer active when it is stored, and still has to be there when the scan is
  // opened again.
  await database.setData('UPDATE cItem SET active = 0 WHERE cItemId = 1')
  await saveScan()
  expect(
    await rows('SELECT cActivityId, cActivityStatusId, cAccountStartEndTimeId FROM cActivityResult ORDER BY 1'),
  ).toEqual([
    [FIRST, activityStatus.complete, VISIT],
    [SECOND, activityStatus.complete, VISIT],
  ])
  await open(scan.results.map((stored) => ({ ...stored })))
  expect(names()).toEqual(['Butter', 'Cream', 'Gruyère'])
  expect(scan.lines.every(({ resultValue }) => resultValue === inStock.Id)).toBe(true)
})

it('what a document holds in single units is found again as that, and a tag where the company counts by now', async () => {
  await set({ ShowActivityScanQty: 'true' })
  await open()
  record(scan.lines, 'status', inStock)
  record(scan.lines.slice(0, 1), 'document', { qty: 1.1667, qtyDisp: '7U', isUnits: true })
  record(scan.lines.slice(1, 2), 'quantity', 12)
  record(scan.lines.slice(2), 'tag', 1)
  await saveScan()
  const shown = async () => {
    await open(scan.results.map((stored) => ({ ...stored })))
    return scan.lines.map(({ miscValueDisplay }) => miscValueDisplay).toSorted()
  }
  // '7U' parses to 7 and so stays as entered, while the tag 1 comes out as '1'. Once the setting
  // is emptied the scan has tags, and as none of the three values is 0 each becomes 'Yes'. The
  // texts are sorted, so the order of lines plays no part.
  expect(await shown()).toEqual(['1', '12', '7U'])
  await set({ ShowActivityScanQty: '' })
  expect(await shown()).toEqual(['Yes', 'Yes', 'Yes'])
})

it('a scan that has joined the visit since stands untouched beside what was recorded', async () => {
  await open([result(FIRST)])
  record(scan.lines, 'status', inStock)
  await saveScan()
  await open([...scan.results.map((stored) => ({ ...stored })), result(SECOND)])
  const found = scan.lines.map(({ details, resultValue, resultValueDisplay, resultValue2, resultValue2Display }) =>
    [details, resultValue, resultValueDisplay, resultValue2, resultValue2Display])
  // -1 is the value of a side on which nothing was recorded: both sides of the new butter line,
  // and the entry side of the stored ones.
  expect(found).toEqual([['Butter', -1, '', -1, ''], ['Cream', 2, 'IS', -1, ''], ['Gruyère', 2, 'IS', -1, '']])
})

it('who only looked on entry has scanned the shelf, and can still put the entry right', async () => {
  await set({ ShowEntryDist: 'true' })
  await open([result(FIRST)], true)
  record(scan.lines, 'status', { Id: 1, code: 'OS' })
  await saveScan()
  record(scan.lines.slice(1), 'status', inStock)
  await saveScan()
  const stored = await rows(`SELECT resultValue, resultValue2, cActivityStatusId
    FROM cActivityResultDetail JOIN cActivityResult USING (cActivityResultId)`)
  // Recording on entry filled the exit (resultValue) too, in both rows, and the second save moved
  // both sides of the corrected product from 1 to 2.
  expect(stored).toEqual([
    [1, 1, activityStatus.complete],
    [2, 2, activityStatus.complete],
  ])
})

it('a scan that was interrupted goes on with its entry, and a whole one with what is left', async () => {
  await set({ ShowEntryDist: 'true' })
  const begins = () => beginsOnEntry(activityType.productScan, scan.lines)
  await open([result(FIRST)], true)
  record(scan.lines.filter(({ details }) => details === 'Cream'), 'status', inStock)
  // Of the four products in FIRST two remain as lines. One of them has no entry yet, so the scan
  // begins on entry again; once both have one, it doesn't.
  expect([scan.lines.length, begins()]).toEqual([2, true])
  record(scan.lines, 'status', inStock)
  expect(begins()).toBe(false)
})

it.each([
  ['counted', 2, 'true', 'Entry quantity required for items marked IS!'],
  ['tagged', 2, '', ''],
  ['audited', 3, 'true', ''],
])('what is %s on a rack needs a quantity only where there is a place for it', async (_, edition, counts, refusal) => {
  setEdition(edition)
  await set({ ShowActivityScanQty: counts })
  await open([{ ...result(FIRST), cActivityTypeId: activityType.rackScan }], true)
  record(scan.lines, 'status', inStock)
  // Turns the outcome into a string, '' for a save that went through, so that one comparison
  // serves all three cases. Only the counted rack refuses an IS without a quantity.
  expect(await saveScan().then(() => '', ({ message }: Error) => message)).toBe(refusal)
})

it('keeps everything when the office has it already, and then takes nothing more', async () => {
  await open()
  record(scan.lines, 'status', inStock)
  await saveScan()
  // SECOND alone is marked as taken over, but nothing may be written for FIRST either: afterwards
  // the rows still hold 2 throughout, and the 3 stays in memory as unsaved.
  await database.setData(`UPDATE cActivityResult SET SyncFlag = 0 WHERE cActivityId = ${SECOND}`)
  record(scan.lines, 'status', { Id: 3, code: 'VO' })
  await expect(saveScan()).rejects.toThrow('gen_msg_117')
  expect([isUnsaved(), await rows('SELECT DISTINCT resultValue FROM cActivityResultDetail')]).toEqual([true, [[2]]])
  showScan({ ...scan, isReadOnly: true }, [...scan.lines])
  expect(record(scan.lines, 'status', inStock)).toEqual([])
})

it.each([
  ['5001', ['Cream', 'Gruyère']],
  [config.accounts.kivGrocery[0], ['Gruyère', 'Cream']],
])('a stored scan of company %s begins with what lacks', async (cAccountId, order) => {
  await set({ cAccountId })
  await open([result(FIRST)])
  record([scan.lines[0]], 'status', inStock)
  record([scan.lines[1]], 'status', { Id: 3, code: 'VO' })
  await saveScan()
  await open(scan.results.map((stored) => ({ ...stored })))
  // Cream was recorded as IS and Gruyère as VO. The first company keeps the order by name; for the
  // second the void product moves to the front.
  expect(names()).toEqual(order)
})

it('a closed page loses nothing of what was recorded', async () => {
  await open()
  record([scan.lines[1]], 'status', inStock)
  // The round trip through JSON leaves what can be written as text. The scan is then opened
  // afresh, so the status found at the end can only come from the kept copy.
  const kept = JSON.parse(JSON.stringify(keptScan()))
  await open()
  showKept(kept, await readLines(kept.opening))
  expect([isUnsaved(), scan.lines.map(({ resultValueDisplay }) => resultValueDisplay)]).toEqual([true, ['', 'IS', '']])
})

it("names products as the customer's chain does: by its racks, where it goes by them, or else by its codes", async () => {
  const CHAIN = 1900
  await set({ ShowChainCodeInScan: 'true' })
  await addRows('cItemChainCode', [
    { cItemChainCodeId: 1, cAccountId: CHAIN, cItemId: 1, code: 'G-1', active: 1 },
    { cItemChainCodeId: 2, cAccountId: CHAIN, cItemId: 3, code: 'C-3', active: 1 },
  ])
  await addRows('cItemRetailAuthGrid', [{ cItemRetailAuthGridId: 7, cAccountId: CHAIN, active: 1 }])
  await addRows('cItemRetailRackLocationXref', [
    { cItemRetailRackLocationXrefId: 8, cItemRetailAuthGridId: 7, active: 1 },
  ])
  await addRows('cItemRetailRackLocationItemXref', [
    { cItemRetailRackLocationItemXrefId: 9, cItemRetailRackLocationXrefId: 8, cItemId: 1, chainCode: 'R-1', active: 1 },
  ])
  await database.setData("UPDATE cItem SET code = 'own'")
  const results = [result(FIRST), result(SECOND)]
  const codes = async () => (await readLines({ ...scan, results, chain: CHAIN })).map(({ code }) => code)
  // The lines are butter, cream and Gruyère. Butter has no code with the chain and falls back on
  // its own.
  expect(await codes()).toEqual(['own', 'C-3', 'G-1'])
  config.authGridChainAccountId = CHAIN
  // Gruyère now goes by its rack code; cream has no place on a rack and keeps the chain's code.
  expect(await codes()).toEqual(['own', 'C-3', 'R-1'])
  // The config is shared between tests, so it is put back.
  config.authGridChainAccountId = 0
})
