/*
 * Tests the model behind the form for a single line, without rendering anything. Before a test an
 * order of type 1 is opened with one of product 1 and two of product 2, and `openLast` puts the
 * second line into the editor. Some tests then follow that line through sorting, storing and
 * deleting; others change a setting, a document type or a status and ask the rule functions what
 * they allow. `left` counts how often the editor has been left.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { ZORRovo } from '../../../framework/zorRovo'
import '../../products/productData'
import { order, setOrder } from '../document/document'
import { openDocument } from '../saving/opening'
import { saveDocument } from '../saving/saving'
import { addLine } from '../lines/itemEntry'
import { lines } from '../document/lines'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { useShell } from '../../../testing/shell'
import { createLineEditor, mayChooseUnitType, showsLineDiscount, showsStatus, showsUnitType, statusChoices, unitPriceOf, unitsOf } from './lineEditor'

let left = 0
beforeEach(async () => {
  await openCompany()
  useShell()
  left = 0
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  // Added one after the other, since the tests rely on product 1 being at index 0 and product 2 at
  // index 1, with quantities equal to their ids.
  for (const id of [1, 2]) await addLine(product(id), { quantity: id })
})
// Settings made by one test would otherwise still hold in the next.
afterEach(forgetSettings)

function openLast() {
  // The callback for picking a product does nothing, as no test here calls `addNew`.
  const model = createLineEditor(async () => {})
  model.openItemXref(lines.records[1], () => { left++ })
  return model
}

it('stays with its line, whatever comes before it and however the lines are sorted', async () => {
  const { line } = openLast()
  lines.sort((a, b) => b.qty - a.qty)
  await saveDocument()
  // Sorting by quantity has put P2 first. A copy of P1 with a number of its own now goes in front
  // of it, so P2 moves to index 1 while the editor still holds it.
  lines.replace([{ ...lines.copy()[1], cItemXrefId: lines.nextId() }, ...lines.copy()])
  expect([line()?.code, lines.records.indexOf(line()!)]).toEqual(['P2', 1])
})

it('shows the neighbour of a deleted line, and leaves with the last one', async () => {
  const { line, remove } = openLast()
  // P2 was at index 1, where nothing follows, so the editor falls back to the last remaining line,
  // P1. The second call finds none and goes back, which is what raises `left` to 1.
  await remove()
  expect(line()?.code).toBe('P1')
  await remove()
  expect([lines.count, left]).toEqual([0, 1])
})

it('goes on with the same line while the document is stored, and stores what changed on the way out', async () => {
  const { line, change, enterUnitPrice } = openLast()
  await saveDocument()
  change({ discount: 1.2 })
  // 0.9 times 12 in the pack is 10.8. With the discount of 1.2 a case comes to 9.6, and two cases
  // to 19.2.
  await enterUnitPrice(0.9)
  expect(line()).toMatchObject({ price: 10.8, origPrice: 10.8, total: 19.2 })
  ZORRovo.Main!.ui.onUiBack()
  // Going back starts the saving without returning a promise to wait for, so the test polls before
  // it reads the table.
  await expect.poll(() => order.isChanged).toBe(false)
  expect(await rows('SELECT unitPrice, origPrice, discount FROM ItemXref WHERE cItemId = 2')).toEqual([[10.8, 10.8, 1.2]])
})

it('counts units by the case, and prices them', async () => {
  // Two cases of 12 are 24 units, and 10 / 12 rounds to 0.8333. After the setting below, the case
  // itself is the unit, which leaves 2 and 10.
  expect([unitsOf(lines.records[1]), unitPriceOf(lines.records[1])]).toEqual([24, 0.8333])
  await set({ cAccountId: '1410' })
  expect([unitsOf(lines.records[1]), unitPriceOf(lines.records[1])]).toEqual([2, 10])
})

// `shown` is whether the unit field appears, `open` whether it can be changed. They differ where a
// pack of one leaves nothing to choose, and on type 11, which shows the field although units are
// not sold.
it.each<[string, { type?: number; status?: number; packSize?: number; sellsUnits?: string }, shown: boolean, open: boolean]>([
  ['whole cases only', {}, false, false],
  ['a company that sells units', { sellsUnits: 'true' }, true, true],
  ['a product without cases', { sellsUnits: 'true', packSize: 1 }, true, false],
  ['goods that come back', { status: 4 }, true, true],
  ['a sale to another warehouse', { type: 11 }, true, false],
])('offers units where they can be sold: %s', async (_, { type = 1, status = 1, packSize = 12, sellsUnits = '' }, shown, open) => {
  await set({ AllowUnitSale: sellsUnits })
  await openDocument({ OrderTypeId: type, cAccountId: 2000 })
  const line = { ...(await addLine(product(1), { quantity: 1 })), ItemStatusId: status, packSize }
  expect([showsUnitType(line), mayChooseUnitType(line)]).toEqual([shown, open])
})

it('changes nothing on a document that stands', async () => {
  const { line, change, enterUnitPrice, remove } = openLast()
  setOrder({ bReadOnly: true })
  change({ discount: 1 })
  await enterUnitPrice(2)
  // Nothing is deleted, so the line is found at its old place again and `remove` shows P2 once
  // more.
  await remove()
  expect(line()).toMatchObject({ code: 'P2', discount: 0, price: 10 })
})

// `expected` holds the answers for status 1, a sale, and status 4, a return. With a second
// warehouse a return has no status to choose unless the document is a credit, and with reason
// codes the sale loses its choice too.
it.each<[string, Record<string, string>, type: number, expected: boolean[]]>([
  ['one warehouse', {}, 1, [true, true]],
  ['a second one for free goods', { Warehouse2Id: '2' }, 1, [true, false]],
  ['a credit', { Warehouse2Id: '2' }, 4, [true, true]],
  ['reasons for prices', { Warehouse2Id: '2', ShowReasonCodes: 'true' }, 1, [false, false]],
])('shows the status of sold and of returned goods: %s', async (_, settings, type, expected) => {
  await set(settings)
  await openDocument({ OrderTypeId: type, cAccountId: 2000 })
  const line = await addLine(product(1), { quantity: 1 })
  expect([1, 4].map((ItemStatusId) => showsStatus({ ...line, ItemStatusId }))).toEqual(expected)
})

it('keeps sales and returns apart', async () => {
  await set({ ShowDiscount: 'true' })
  const [sale] = lines.records
  const credit = { ...sale, ItemStatusId: 4 }
  // Filled by hand, because the choices are filtered from these records and no view is there to
  // request them.
  ZORRovo.ItemStatus!.load([1, 3, 4, 9].map((cItemStatusId) => ({ cItemStatusId, code: '', name: '' })))
  const ids = (line: typeof sale): number[] => statusChoices(line).map(({ cItemStatusId }) => cItemStatusId)
  expect([ids(sale), ids(credit)]).toEqual([[1, 3], [4, 9]])
  expect([showsLineDiscount(sale), showsLineDiscount(credit)]).toEqual([true, false])
  await set({ ShowReasonCodes: 'true' })
  // With reason codes a sale gets the reasons instead of the statuses. Status 9 then no longer
  // counts as a return, so the credit is left with 4.
  expect([ids(sale), ids(credit)]).toEqual([[1, 9, 10], [4]])
})
