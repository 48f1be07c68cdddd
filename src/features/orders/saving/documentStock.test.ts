/*
 * Follows goods through the device's stock as documents are saved, approved, changed and deleted.
 * A test opens a document, gives it lines, finishes it, and then compares two figures that have to
 * agree: the running quantity in the ledger cInventoryItem and the inStock of the product. The
 * functions work on the one document that is open in order and lines, so an earlier one has to be
 * opened again by its number before it can be deleted. Each test starts with a new company, where
 * product 1 has a stock of 100 in warehouse 1 and the first saved document becomes 1001.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { Product } from '../../../database/models'
import { database } from '../../../framework/dataAccess'
import { addRows } from '../../../testing/memoryDatabase'
import { addLine, joinLine, lineToJoin, type Entry } from '../lines/itemEntry'
import { changeLine, changeUnit, removeLine, setQuantity } from '../lines/lineChanges'
import { lines } from '../document/lines'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { movesGoods } from '../../documents/documentTypes'
import { changeHeader, order } from '../document/document'
import { loadLines, openDocument } from './opening'
import { approveDocument, deleteDocument, saveDocument } from './saving'

/**
 * Gives the running quantity after the newest entry. Ids on the device run downwards from 0, so
 * among entries of one date the lowest id is the latest. Without an entry the result is undefined,
 * which differs from a stock of 0.
 */
const stock = async (item = 1, warehouse = 1): Promise<unknown> => (await rows(`SELECT runningQty FROM cInventoryItem
  WHERE cItemId = ? AND cWarehouseId = ? ORDER BY cInventoryItemDate DESC, cInventoryItemId LIMIT 1`, [item, warehouse]))[0]?.[0]
const inStock = async (): Promise<unknown> => (await rows('SELECT inStock FROM cItem WHERE cItemId = 1'))[0][0]

/**
 * Leaves a new document open with one line of product 1, not yet saved. Types that move goods need
 * a warehouse other than their own, here 3.
 */
async function write(OrderTypeId: number, quantity: number): Promise<void> {
  await openDocument({ OrderTypeId, cAccountId: 2000 })
  if (movesGoods(OrderTypeId)) changeHeader({ cDistributorId: 3 })
  await addLine(product(1), { quantity })
}

beforeEach(async () => {
  await openCompany()
  await set({ KeepInventory: 'true' })
})
afterEach(forgetSettings)

describe('approving', () => {
  // The last column is the stock after approval, from 100 and a quantity of 5: 95 where goods
  // leave, 105 where they come in, and 5 for a count, which replaces the stock instead of adding
  // to it.
  it.each<[string, number, boolean, number]>([
    ['a swap', 12, false, 95],
    ['a reimbursement', 14, false, 95],
    ['free goods that are moved', 15, false, 95],
    ['an invoice at its first save', 2, false, 95],
    ['an invoice that was saved before', 2, true, 95],
    ['a purchase', 10, true, 105],
    ['received goods at the first save', 16, false, 105],
    ['received goods that were saved before', 16, true, 105],
    ['a transfer', 11, true, 95],
    ['a count', 13, true, 5],
  ])('posts %s once, and deleting it takes that back once', async (_, type, isSavedBefore, left) => {
    await write(type, 5)
    if (isSavedBefore) await saveDocument()
    expect(await stock()).toBe(100)
    await approveDocument()
    // Approving again and saving afterwards must post nothing more, or an invoice would end at 90
    // instead of 95.
    await approveDocument()
    await saveDocument()
    expect([await stock(), await inStock()]).toEqual([left, left])
    expect(order).toMatchObject({ bReadOnly: true, orderReq: { cStatusId: 2 } })
    await deleteDocument()
    // A second deletion must not give the goods back again, which would make 105 of the 100.
    await deleteDocument()
    expect([await stock(), await inStock()]).toEqual([100, 100])
  })

  // A transfer of type 9 is finished by saving, since it needs no approval. The others are
  // finished by approving.
  it.each([
    [9, saveDocument], [11, approveDocument], [12, approveDocument], [14, approveDocument], [15, approveDocument],
  ])('lets goods of type %i go to another warehouse only', async (type, finish) => {
    await write(type, 5)
    const { cDistributorId } = order.orderReq
    // Warehouse 1 is where the goods are, so the document would move them to the place they come
    // from. It is turned down before anything is posted.
    changeHeader({ cDistributorId: 1 })
    await expect(finish()).rejects.toMatchObject({ problem: { tab: 'misc' } })
    expect(await stock()).toBe(100)
    changeHeader({ cDistributorId })
    await finish()
    // The office books a plain transfer.
    expect(await stock()).toBe(type === 9 ? 100 : 95)
  })

  it('posts nothing where no stock is kept', async () => {
    await set({ KeepInventory: '' })
    await write(2, 5)
    await approveDocument()
    expect([await stock(), await inStock()]).toEqual([100, 100])
  })

  it('checks first, and leaves document and stock alone when it fails', async () => {
    await openDocument({ OrderTypeId: 2, cAccountId: 2000 })
    await expect(approveDocument()).rejects.toMatchObject({ problem: { tab: 'items' } })
    await addLine(product(1), { quantity: 5 })
    await saveDocument()
    // The trigger lets the document's checks pass and breaks the posting itself. The status in the
    // database has to be undone with it, and the open document may become read-only only after the
    // write has succeeded.
    await database.setData(`CREATE TRIGGER fails BEFORE INSERT ON cInventoryItem BEGIN SELECT raise(ABORT, 'no'); END`)
    await expect(approveDocument()).rejects.toThrow('no')
    expect(await rows('SELECT cStatusId FROM OrderReq')).toEqual([[0]])
    expect(order).toMatchObject({ bReadOnly: false, orderReq: { cStatusId: 0 } })
  })

  it('counts in the warehouse that the document names', async () => {
    await addRows('cInventoryItem', [{ cInventoryItemId: 9, cItemId: 1, cWarehouseId: 3, cInventoryItemDate: '2020-01-01', quantity: 7, runningQty: 7 }])
    await openDocument({ OrderTypeId: 13 })
    changeHeader({ cDistributorId: 3 })
    await loadLines({ from: 'warehouse', cWarehouseId: 3 })
    changeLine(-1, { qty: 6 })
    await approveDocument()
    // Only warehouse 3 goes from 7 to 6. The 100 in warehouse 1 belong to another stock of the
    // same product.
    expect([await stock(1, 3), await stock(1, 1)]).toEqual([6, 100])
  })

  it('counts a product that was not on the list, also where lines carry a weight', async () => {
    await set({ OrderShowWeightCol: 'true' })
    await write(13, 5)
    await approveDocument()
    expect(await stock()).toBe(5)
  })

  /** Pieces of a case, and packs that the order edition keeps in the stock of their pieces. */
  const packAndPieces: [Partial<Product>, Entry][] = [[{ cItemId: 2, parentId: 1, packSize: 6 }, { quantity: 2 }], [{}, { quantity: 3 }]]
  // A case has 12 pieces, so 7 cases and 6 pieces make 7 + 6 / 12 = 7.5. Two packs of 6 and 3
  // pieces make 2 * 6 + 3 = 15 in the stock of product 1.
  it.each<[string, [Partial<Product>, Entry][], number, isSavedBefore?: boolean]>([
    ['7 cases and 6 pieces', [[{}, { quantity: 7 }], [{}, { quantity: 6, inUnits: true }]], 7.5],
    ['2 packs and 3 pieces', packAndPieces, 15],
    ['2 packs and 3 pieces, which have changed places since,', packAndPieces, 15, true],
  ])('counts %s together, and takes them back together', async (_, found, left, isSavedBefore) => {
    await openDocument({ OrderTypeId: 13 })
    for (const [item, entry] of found) await addLine(product(1, item), entry)
    // Sorts the pieces of product 1 before the packs of product 2 once the document is opened
    // again, the reverse of how they were entered. The second line has to add to the first in
    // either order, not replace it.
    await rows('UPDATE cItem SET sortId = cItemId')
    if (isSavedBefore) await openDocument({ OrderReqId: await saveDocument() })
    await approveDocument()
    expect([await stock(), await inStock()]).toEqual([left, left])
    // Both lines have posted to the same stock. deletionOf takes back the last entry first,
    // because each one of a count is measured against the entry before it.
    await deleteDocument()
    expect(await stock()).toBe(100)
  })

  it('stores of a count what was found otherwise, and its value only', async () => {
    await openDocument({ OrderTypeId: 13 })
    await loadLines({ from: 'stock' })
    changeLine(-2, { qty: 6 })
    await approveDocument()
    // Product 1 was left at its proposed quantity, so it has no line, and the total is that of
    // product 2 alone: 6 at 10 each.
    expect(await rows('SELECT cItemId, qty, totalAmount FROM ItemXref JOIN OrderReq USING (OrderReqId)')).toEqual([[2, 6, 60]])
  })
})

it.each<[string, () => unknown, unknown[][]]>([
  ['finds what was expected', () => setQuantity(-1, 100), [[1, 100, 1]]],
  ['finds as many pieces as cases were expected', () => changeUnit(lines.records[0], 2), [[1, 100, 2]]],
  ['adds to a list of what is expected', async () => {
    // The proposed 100 is only an expectation, so the first entry takes its place and the second
    // adds to it: 100 + 3 = 103. Added to the proposal, they would make 203.
    for (const quantity of [100, 3]) await joinLine(lineToJoin(product(1), { quantity })!, product(1), { quantity })
  }, [[1, 103, 1]]],
])('a count that %s is stored as it was made', async (_, count, found) => {
  await openDocument({ OrderTypeId: 13 })
  await loadLines({ from: 'stock' })
  await count()
  await approveDocument()
  expect(await rows('SELECT cItemId, qty, cUnitTypeId FROM ItemXref')).toEqual(found)
})

// An untouched line and a line set to 0 must stay distinct: the first says nothing about the
// stock, the second says that none was found.
it.each([
  ['is left as it was where nobody counted it', async () => {}, []],
  ['is 0 where somebody found none', () => setQuantity(-1, 0), [[1, 0]]],
])('a stock below 0 %s', async (_, count, found) => {
  await database.setData('UPDATE cItem SET inStock = -3 WHERE cItemId = 1')
  await openDocument({ OrderTypeId: 13 })
  await loadLines({ from: 'stock' })
  expect(order.isChanged).toBe(false)
  // Product 2 is counted in both cases, so that the document has a line to store whatever happens
  // to product 1.
  await setQuantity(-2, 6)
  await count()
  await approveDocument()
  expect(await rows('SELECT cItemId, qty FROM ItemXref ORDER BY cItemId')).toEqual([...found, [2, 6]])
})

describe('goods that come back on a credit', () => {
  // The goods come back to warehouse 2, and new lines get item status 7, with which they can be
  // sold again.
  beforeEach(() => set({ WarehouseId: '2', DefaultCreditType: '7', CreateInvoices: 'true' }))

  it('enter the stock with the first save, and not again when it is approved', async () => {
    await write(4, 5)
    await saveDocument()
    expect(await stock(1, 2)).toBe(5)
    await approveDocument()
    expect(await stock(1, 2)).toBe(5)
  })
  it('enter the main warehouse when it is approved, and leave it when it is voided', async () => {
    // Overrides the warehouse set for this group. In the main warehouse the first save posts
    // nothing, and the approval does.
    await set({ WarehouseId: '1' })
    await write(4, 5)
    await saveDocument()
    expect(await stock()).toBe(100)
    await approveDocument()
    expect([await stock(), await inStock()]).toEqual([105, 105])
    await deleteDocument()
    expect([await stock(), await inStock()]).toEqual([100, 100])
  })
  it('follow the credit as it changes', async () => {
    await write(4, 5)
    await saveDocument()
    changeLine(1, { qty: 3 })
    await addLine(product(2), { quantity: 1 })
    await saveDocument()
    // The entry is corrected from 5 to 3. Posting the changed line on top would give 8.
    expect([await stock(1, 2), await stock(2, 2)]).toEqual([3, 1])
    removeLine(1)
    await saveDocument()
    expect(await stock(1, 2)).toBe(0)
  })
  it('come on top of a count that was made before the approval, as they will at the office', async () => {
    await write(4, 5)
    await saveDocument()
    await write(13, 50)
    await approveDocument()
    await openDocument({ OrderReqId: 1001 })
    await approveDocument()
    // Saving posted 5, the count then set the stock to 50, and the approval puts the 5 behind the
    // count: 50 + 5. Left in front of it, they would be swallowed and the stock would stay 50.
    expect(await stock(1, 2)).toBe(55)
  })
  it('leave the stock again when they turn out to be spoilt, or when the credit is deleted', async () => {
    await write(4, 5)
    await saveDocument()
    changeLine(1, { ItemStatusId: 3 })
    await saveDocument()
    expect(await stock(1, 2)).toBe(0)
    changeLine(1, { ItemStatusId: 7 })
    await approveDocument()
    expect(await stock(1, 2)).toBe(5)
    await deleteDocument()
    // The approved credit stays on record as void, though its goods are gone from the stock.
    expect([await stock(1, 2), await rows('SELECT void FROM OrderReq')]).toEqual([0, [[1]]])
  })
})

describe('deleting', () => {
  it('voids an approved invoice and gives its goods back, whatever was sold since', async () => {
    await write(2, 5)
    await approveDocument()
    await write(2, 10)
    await approveDocument()
    await openDocument({ OrderReqId: 1001 })
    await deleteDocument()
    expect(await rows('SELECT OrderReqId, void FROM OrderReq')).toEqual([[1001, 1], [1002, 0]])
    // 100 - 5 - 10 = 85, and the voided 5 make it 90. The newest entry belongs to 1002, so its
    // running quantity has to be raised as well.
    expect([await stock(), await inStock()]).toEqual([90, 90])
  })

  it.each([['an older count', 13], ['an invoice', 2]])('%s leaves a newer count as it is, until that goes too', async (_, type) => {
    await write(type, 7)
    await approveDocument()
    await write(13, 50)
    await approveDocument()
    await openDocument({ OrderReqId: 1001 })
    await deleteDocument()
    // The newer count found 50 whatever happened before it, so taking back the older document must
    // not shift that figure.
    expect([await stock(), await inStock()]).toEqual([50, 50])
    await openDocument({ OrderReqId: 1002 })
    await deleteDocument()
    // With 1001 already gone, the count falls back to 100, not to the 7 or 93 that it once
    // replaced.
    expect(await stock()).toBe(100)
  })

  it('changes no stock for a document that moved none', async () => {
    await write(2, 5)
    await saveDocument()
    await deleteDocument()
    expect(await rows('SELECT count(*) FROM OrderReq')).toEqual([[0]])
    expect(await rows('SELECT count(*) FROM ItemXref')).toEqual([[0]])
    expect(await stock()).toBe(100)
  })

  it('takes a count back, but not what the office has booked', async () => {
    await write(13, 5)
    await approveDocument()
    await deleteDocument()
    expect(await stock()).toBe(100)
    await write(10, 5)
    await approveDocument()
    await database.setData('UPDATE OrderReq SET OrderId = 7')
    // Opening it again brings the office's number into the document. deletionOf goes by that
    // number when it leaves out the statements that take goods back.
    await openDocument({ OrderReqId: 1002 })
    await deleteDocument()
    expect(await stock()).toBe(105)
  })

  it("leaves payments of invoices, and those that were sent", async () => {
    await write(1, 5)
    await saveDocument()
    // The columns are id, source and syncFlag. Only -2 goes: -1 has the source of an invoice
    // payment, and -3 has been sent.
    const payments = [[-1, 2, 1], [-2, 3, 1], [-3, 3, 0]]
    await addRows('cPayment', payments.map(([cPaymentId, cPaymentSourceId, syncFlag]) => ({ cPaymentId, cPaymentSourceId, syncFlag })))
    await addRows('cPaymentXref', payments.map(([cPaymentId, , syncFlag]) => ({ cPaymentId, pkId: 1001, syncFlag })))
    await deleteDocument()
    expect(await rows('SELECT cPaymentId FROM cPayment')).toEqual([[-3], [-1]])
    expect(await rows('SELECT cPaymentId FROM cPaymentXref ORDER BY cPaymentId')).toEqual([[-3], [-1]])
  })
  it('still tells the office of money for a document that it has', async () => {
    await write(1, 5)
    await saveDocument()
    await addRows('cPayment', [{ cPaymentId: -1, cPaymentSourceId: 3, syncFlag: 1 }])
    await addRows('cPaymentXref', [{ cPaymentId: -1, pkId: 1001, syncFlag: 1 }])
    // Now the office has the order but not the payment. The order is voided instead of removed,
    // because the payment still refers to it by pkId.
    await database.setData('UPDATE OrderReq SET OrderId = 7, SyncFlag = 0')
    await openDocument({ OrderReqId: 1001 })
    await deleteDocument()
    // It is listed nowhere, and goes with the old ones once the payment is sent.
    expect(await rows('SELECT OrderId, void FROM OrderReq')).toEqual([[7, 1]])
    expect(await rows('SELECT cPaymentId, pkId FROM cPayment JOIN cPaymentXref USING (cPaymentId)')).toEqual([[-1, 1001]])
  })
})
