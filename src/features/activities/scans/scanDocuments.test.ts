/*
 * Checks how a scan and the documents written from it affect each other: createInvoice or
 * createEOrder leaves the scan for a document, shell.back returns, and the lines are then matched
 * with the documents of the visit. Rows in OrderReq and ItemXref play the part of what the user
 * stored there. What happens after the return isn't awaited, hence the pauses and vi.waitFor.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { config } from '../../../config'
import { activityType } from '../../../database/activityCodes'
import { documentType } from '../../../database/documentCodes'
import { setEdition } from '../../../framework/environment'
import { ZORRovo } from '../../../framework/zorRovo'
import { forgetSettings, openCompany, rows, set } from '../../../testing/company'
import { addRows } from '../../../testing/memoryDatabase'
import { fakeCard, useShell } from '../../../testing/shell'
import { user } from '../../../testing/user'
import type { VisitItem } from '../../stock/visitItemsData'
import type { ActivityResult } from '../openActivity'
import { scan, showScan } from './openScan'
import { createScanDocuments, lineOf } from './scanDocuments'
import type { ScanLine } from './scanLine'

const VISIT = 31
const { order, invoice, eOrder } = documentType

/**
 * A product with status RS and a count of 3 that did not come from a document, as miscValue2 is
 * empty; more comes last and overrides.
 */
const line = (cItemId: number, more: Partial<ScanLine> = {}): ScanLine =>
  ({
    key: String(cItemId), cItemId, code: `P${cItemId}`, details: `Product ${cItemId}`,
    resultValue: 5, resultValueDisplay: 'RS', miscValue: 3, miscValueDisplay: '3', miscValue2: '',
    resultValueH1: 2, resultValueDisplayH1: 'IS', ...more,
  }) as ScanLine

function openScan(cActivityTypeId: number, lines: ScanLine[]): void {
  const result = { cActivityTypeId, cAccountId: 2000 } as ActivityResult
  const opening = { name: 'Scan', results: [result], cAccountStartEndTimeId: VISIT, chain: 0, isReadOnly: false }
  showScan({ ...opening, isEntry: false }, lines)
}

let shell: ReturnType<typeof useShell>
/**
 * Shared by the tests like documents below, so its calls are cleared before they are counted.
 */
const save = vi.fn(async () => {})
const documents = createScanDocuments({ card: 'ActivityScanDetail', save, show: () => {} })

/** Into an order and back, once the user is done with it. */
async function visitOrder(): Promise<void> {
  await documents.createInvoice(order)
  // Leaves aside the calls made on the way out, so that a test sees the saves made on return.
  save.mockClear()
  shell.back()
  await new Promise((resolve) => setTimeout(resolve, 50))
}

beforeEach(async () => {
  setEdition(1)
  await openCompany()
  await forgetSettings()
  await set({ ShowActivityScanQty: 'true' })
  shell = useShell()
  const scanCard = fakeCard('ActivityScanDetail')
  // The fake order card calls the function it is given at once, so that leading back can be
  // observed.
  Object.assign(ZORRovo, {
    ActivityScanDetail: scanCard,
    Order: fakeCard('Order', { openInVisit: (leadBack: () => unknown) => leadBack() }),
  })
  ZORRovo.Main!.switchCards(scanCard, '')
})

// For an order the product itself goes before its parent, for an invoice the parent goes first;
// the other one serves where the first wasn't scanned.
it.each([
  ['orders by itself', order, { cItemId: 1, parentId: 2 }, 1],
  ['orders by its parent, where it was scanned as that', order, { cItemId: 9, parentId: 2 }, 2],
  ['invoices by its parent', invoice, { cItemId: 1, parentId: 2 }, 2],
  ['invoices by itself, where nothing else was scanned', invoice, { cItemId: 1, parentId: 9 }, 1],
])('a product is found from %s', (_, type, item, expected) =>
  expect(lineOf([line(1), line(2)], item as VisitItem, type)?.cItemId).toBe(expected),
)

it('what was counted in one of two scans stays there', () => {
  const [first, counted] = [line(1, { key: 'a', miscValue: '' }), line(1, { key: 'b' })]
  const found = (lines: ScanLine[]) => lineOf(lines, { cItemId: 1, parentId: 0 } as VisitItem, order)?.key
  // With two lines for the product the one with a count wins, though it comes second; a line
  // without a count is taken when it is alone.
  expect([found([first, counted]), found([first])]).toEqual(['b', 'a'])
})

it.each([
  ['a product scan', activityType.productScan, ['4', '3']],
  ['a rack scan, which counts by itself,', activityType.rackScan, ['3', '3']],
  ['a custom scan, whose status is an answer,', activityType.customScan, ['3', '3']],
])('back from an order %s shows what it should', async (_, type, expected) => {
  // What was counted later stands in an order of its own.
  await addRows('OrderReq', [50, 51].map((OrderReqId) => ({ OrderReqId, OrderTypeId: order, accountStartEndTimeId: VISIT, cAccountId: 2000, void: 0 })))
  await addRows('ItemXref', [[50, 3], [51, 1]].map(([OrderReqId, qty]) => ({ ItemXrefId: OrderReqId, OrderReqId, cItemId: 1, qty, cUnitTypeId: 1 })))
  openScan(type, [line(1), line(2)])
  await visitOrder()
  // In the product scan product 1 gets 3 + 1 = 4 from both orders together, in place of its count
  // and not on top of it. Product 2 is in neither order and keeps its 3.
  expect(scan.lines.map(({ miscValueDisplay }) => miscValueDisplay)).toEqual(expected)
})

it.each([
  ['a product scan', activityType.productScan, 'Product_Scan'],
  ['a rack', activityType.rackAuthorization, 'Scan'],
])('an order of %s that nobody has touched leads back to it, and leaves it as it is', async (_, type, name) => {
  openScan(type, [line(1)])
  const leadBack = vi.spyOn(ZORRovo.Main!, 'showBackButton')
  save.mockClear()
  await documents.createInvoice(order)
  // The order exists but has no rows in ItemXref, so it holds no goods.
  await addRows('OrderReq', [{ OrderReqId: 50, OrderTypeId: order, accountStartEndTimeId: VISIT, cAccountId: 2000, void: 0 }])
  shell.back()
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect([leadBack.mock.calls[0][0], save.mock.calls.length]).toEqual([name, 0])
})

it.each([
  ['stays where that was a new one', 5, ['8', '4']],
  ['is what the one document holds, where that was opened again', 1, ['5', '4']],
])('what was counted after a document, of which its user has thought better, %s', async (_, edition, expected) => {
  setEdition(edition)
  await addRows('OrderReq', [{ OrderReqId: 50, OrderTypeId: invoice, accountStartEndTimeId: VISIT, cAccountId: 2000, void: 0 }])
  await addRows('ItemXref', [[1, 5], [2, 4]].map(([cItemId, qty]) => ({ ItemXrefId: cItemId, OrderReqId: 50, cItemId, qty, cUnitTypeId: 1 })))
  openScan(activityType.productScan, [1, 2].map((id) => line(id, { miscValue: 8, miscValueDisplay: '8', miscValue2: id === 1 ? '5' : '3' })))
  await documents.createInvoice(invoice)
  shell.back()
  // Product 1 has 5 in the document, as miscValue2 already says, so in edition 5 its later count
  // of 8 stays. Product 2 went from 3 to 4 and takes the 4. In edition 1 both take what the
  // document holds.
  await vi.waitFor(() => expect(scan.lines.map(({ miscValueDisplay }) => miscValueDisplay)).toEqual(expected))
})

it.each([
  ['cases and pieces', [[2, 1, 1], [6, 2, 1]], [2.5, '2.5', '2.5']],
  ['pieces alone', [[6, 2, 1]], [1, '6U', '0.5']],
  ['what was sold and what was sold otherwise', [[10, 1, 1], [1, 1, 2]], [11, '11', '11']],
])('%s of one product count together', async (_, goods, expected) => {
  await addRows('OrderReq', [{ OrderReqId: 50, OrderTypeId: order, accountStartEndTimeId: VISIT, cAccountId: 2000, void: 0 }])
  await addRows('ItemXref', goods.map(([qty, cUnitTypeId, ItemStatusId], index) =>
    ({ ItemXrefId: index + 1, OrderReqId: 50, cItemId: 1, qty, cUnitTypeId, ItemStatusId })))
  await rows('UPDATE cItem SET packSize = 12 WHERE cItemId = 1')
  openScan(activityType.productScan, [line(1)])
  await visitOrder()
  const [{ miscValue, miscValueDisplay, miscValue2 }] = scan.lines
  // Unit type 2 counts pieces, 12 to a case: 2 + 6/12 = 2.5. Six pieces alone are half a case:
  // miscValue2 keeps 0.5, the display says 6U and miscValue is 1. Goods of different ItemStatusId
  // add up, 10 + 1 = 11.
  expect([miscValue, miscValueDisplay, miscValue2]).toEqual(expected)
})

it('goods that come back on an invoice leave what was counted, and ask for a credit', async () => {
  // The reminder depends on the company, so the test takes one from the list of those that get it.
  await set({ cAccountId: config.accounts.remindCreditMemo[0] })
  await addRows('OrderReq', [{ OrderReqId: 50, OrderTypeId: invoice, accountStartEndTimeId: VISIT, cAccountId: 2000, void: 0 }])
  await addRows('ItemXref', [[1, 1, 5], [2, 9, -2], [3, 4, -2]].map(([ItemXrefId, ItemStatusId, qty]) =>
    ({ ItemXrefId, OrderReqId: 50, cItemId: 1, qty, ItemStatusId, cUnitTypeId: 1 })))
  openScan(activityType.productScan, [line(1)])
  await documents.createInvoice(invoice)
  shell.back()
  await vi.waitFor(() => expect(user.read).toEqual([expect.stringContaining('remember to create a Credit Memo')]))
  // The two rows of -2 are left out; adding them would give 1.
  expect(scan.lines[0].miscValueDisplay).toBe('5')
})

it('an order that was never stored takes back what came from it, and nothing that was counted', async () => {
  openScan(activityType.productScan, [line(1, { miscValue2: '4' }), line(2)])
  await visitOrder()
  // No OrderReq row exists on return. The 4 in miscValue2 marks what came from an order, so
  // product 1 loses its count and status; product 2 has nothing there and is left alone.
  expect(scan.lines.map(({ miscValueDisplay, resultValueDisplay }) => [miscValueDisplay, resultValueDisplay])).toEqual([
    ['0', ''],
    ['3', 'RS'],
  ])
  expect([user.read, save.mock.calls.length]).toEqual([['gen_msg_119'], 0])
})

it('a product that was taken out of an e-order is ordered no more', async () => {
  await addRows('OrderReq', [{ OrderReqId: 50, OrderTypeId: eOrder, accountStartEndTimeId: VISIT, cAccountId: 2000, void: 0 }])
  await addRows('ItemXref', [{ ItemXrefId: 1, OrderReqId: 50, cItemId: 1, qty: 4, cUnitTypeId: 1 }])
  const ordered = { resultValue: 10, resultValueDisplay: 'EO' }
  openScan(activityType.productScan, [line(1, ordered), line(2, ordered)])
  await documents.createEOrder()
  shell.back()
  // Product 2 was marked EO but is not in the stored e-order, so it turns into VO.
  await vi.waitFor(() => expect(scan.lines.map((product) => product.resultValueDisplay)).toEqual(['EO', 'VO']))
})

it('an order that outlived its page counts for the scan once that is opened again, and only then', async () => {
  openScan(activityType.productScan, [line(1)])
  // Nothing leads back from this order: the scan is simply shown anew, as after a page that was
  // closed meanwhile.
  await documents.createInvoice(order)
  await addRows('OrderReq', [{ OrderReqId: 50, OrderTypeId: order, accountStartEndTimeId: VISIT, cAccountId: 2000, void: 0 }])
  await addRows('ItemXref', [{ ItemXrefId: 1, OrderReqId: 50, cItemId: 1, qty: 4, cUnitTypeId: 1 }])
  const shown: string[] = []
  for (let time = 0; time < 2; time++) {
    openScan(activityType.productScan, [line(1)])
    await documents.catchUp()
    shown.push(scan.lines[0].miscValueDisplay)
  }
  // The first catchUp takes over the 4. By the second the order has been dealt with, so the line
  // keeps the 3 it was opened with.
  expect(shown).toEqual(['4', '3'])
})
