/*
 * Drives the saving, approving and deleting of documents from the user's side and compares the
 * screen with the tables. A test opens a document, fills the shared order and lines, saves, and
 * reads the rows back; many then change settings, offers or the office's mark in the database and
 * open the document again. Where something has to happen in the middle of a save, a database
 * method is replaced for one call that makes the change and then goes on to the real one. The
 * later groups follow specials, new customers, agreed sums and signatures through the same path.
 */
import { createComputed, createRoot } from 'solid-js'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { iZOR } from '../../../database/iZOR'
import { handleRequest } from '../../../framework/commands'
import { database } from '../../../framework/dataAccess'
import { addRows } from '../../../testing/memoryDatabase'
import { onProblem } from '../../../framework/problems'
import { setAccount, setNewCustomer } from '../customer/account'
import { addLine, entryProblems } from '../lines/itemEntry'
import { applyDiscount, changeLine, removeLine, setPrice, setQuantity } from '../lines/lineChanges'
import { settleInvoice } from '../lines/lineSpecials'
import { lines } from '../document/lines'
import { forgetSettings, openCompany, product, rows, set } from '../../../testing/company'
import { verifyDocument } from './checks'
import { changeHeader, emptyOrder, hasLostSignature, order, setOrder, setSendsMail, touch } from '../document/document'
import { loadLines, openDocument } from './opening'
import { approveDocument, deleteDocument, saveChanges, saveDocument, saveWithSpecials } from './saving'
import { noteSigned } from '../document/signature'
import { totalsOf } from '../document/sums'
import { keepUnsaved, reopenUnsaved } from './unsavedDocument'

const stored = () => rows('SELECT OrderReqId, totalAmount, SyncFlag FROM OrderReq ORDER BY OrderReqId')
/**
 * Sorted by the key that the database gave, the lines come back in the order in which they were
 * stored.
 */
const storedLines = () => rows('SELECT cItemId, qty, unitPrice FROM ItemXref ORDER BY ItemXrefId')
const open = (OrderTypeId = 1): Promise<void> => openDocument({ OrderTypeId, cAccountId: 2000 })

const key = crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
// Vitest lifts this call above the imports, before the key exists. That works because the key is
// read when secretKey is called, not when the mock is set up.
vi.mock('../../../device/secretKey', () => ({ secretKey: () => key }))

beforeEach(openCompany)
afterEach(async () => {
  vi.restoreAllMocks()
  await forgetSettings()
})

describe('saving an order', () => {
  it('stores head, lines and signature with the total that the customer saw', async () => {
    await open()
    await addLine(product(1), { quantity: 3 })
    await addLine(product(2, { parentId: 5 }), { quantity: 6, inUnits: true })
    setOrder('orderReq', { sign: 'data:signature' })
    // Taken before the save, so that the stored total is held against what was on the screen, not
    // against a sum made afterwards.
    const shown = totalsOf().total
    const id = await saveDocument()
    expect(await stored()).toEqual([[id, shown, 100]])
    expect(await storedLines()).toEqual([[1, 3, 10], [2, 6, 10]])
    expect(await rows('SELECT parentId FROM ItemXref ORDER BY ItemXrefId')).toEqual([[0], [5]])
    expect(await rows('SELECT pkTypeId, pkId, image FROM cImage')).toEqual([[1, id, 'data:signature']])
    expect(order).toMatchObject({ isChanged: false, orderReq: { OrderReqId: id } })
    // Unsaved lines carry negative ids; after the save they have those of their rows, without
    // which a later change could not find its row.
    expect(lines.records.map((line) => line.cItemXrefId)).toEqual([1, 2])
    expect(iZOR.orderInProgress()).toBe(false)
  })

  it('shows what became of its lines in one go, however many there are', async () => {
    await open()
    await addLine(product(1), { quantity: 3 })
    await addLine(product(2), { quantity: 3 })
    const [line] = lines.records
    // Lines without a quantity aren't stored, so 20 of them have to vanish from the screen during
    // the save.
    for (let count = 0; count < 20; count++) lines.add({ ...line, cItemXrefId: lines.nextId(), qty: 0 })
    const shown: number[] = []
    const stopWatching = createRoot((end) => {
      // This runs once at the start and again whenever the total or an id changes. A save that
      // replaced ids or dropped lines one by one would leave a pair for each step.
      createComputed(() => void shown.push(totalsOf().total, lines.records.map(({ cItemXrefId }) => cItemXrefId).length))
      return end
    })
    await saveDocument()
    stopWatching()
    // Two states and nothing between: a total of 60 with 22 lines, then 60 with the 2 that were
    // stored.
    expect(shown).toEqual([60, 22, 60, 2])
  })

  it('keeps everything on the screen when it fails, and stores nothing', async () => {
    // The trigger lets the insert of a line fail, so a head that was written in the same save has
    // to be undone with it.
    await database.setData(`CREATE TRIGGER fails BEFORE INSERT ON ItemXref BEGIN SELECT raise(ABORT, 'no'); END`)
    await open()
    await addLine(product(1), { quantity: 3 })
    await expect(saveDocument()).rejects.toThrow('no')
    expect(await stored()).toEqual([])
    expect(order).toMatchObject({ isChanged: true, orderReq: { OrderReqId: 0 } })
    expect(lines.records).toHaveLength(1)
    await database.setData('DROP TRIGGER fails')
    // The second attempt shows that the failure left the document in a state that can still be
    // stored.
    await saveDocument()
    expect(await storedLines()).toHaveLength(1)
  })

  it('stores once, however often the button is tapped, and what was added meanwhile afterwards', async () => {
    await open()
    await addLine(product(1), { quantity: 3 })
    // Neither save is awaited: the second is asked for while the first runs, and product 2 is
    // added while both are under way.
    const ids = [saveDocument(), saveDocument()]
    await addLine(product(2), { quantity: 1 })
    ids.push(saveDocument())
    // All three answers name the same document, so no second one was made, and the line that came
    // late was stored with it.
    expect(await Promise.all(ids)).toEqual([1001, 1001, 1001])
    expect(await storedLines()).toEqual([[1, 3, 10], [2, 1, 10]])
  })

  it('ends before another document is opened', async () => {
    await open()
    await addLine(product(1), { quantity: 3 })
    const saved = saveDocument()
    // Opening waits for its turn behind the save. Otherwise the save would find an emptied
    // document, or write its id onto the new one.
    await open()
    expect(await saved).toBe(1001)
    expect(order.orderReq.OrderReqId).toBe(0)
    expect(lines.count).toBe(0)
  })

  it('takes quantities of 0 for no products', async () => {
    await addRows('cCustomerTemplate', [1, 2].map((cItemId) => ({ cAccountId: 2000, cItemId, CurrentPrice: 9, cUnitTypeId: 1, active: 1 })))
    await open()
    await loadLines({ from: 'template', cAccountId: 2000 })
    await expect(saveDocument()).rejects.toMatchObject({ problem: { tab: 'items' } })
    // The template's lines got the ids -1 and -2; this one is product 2 at its template price of
    // 9.
    changeLine(-2, { qty: 4 })
    await saveDocument()
    expect(await storedLines()).toEqual([[2, 4, 9]])
    expect(lines.count).toBe(1)
    // The lines of a stored document have their place already.
    await expect(loadLines({ from: 'template', cAccountId: 2000 })).rejects.toThrow('ord_msg_6')
    expect(lines.count).toBe(1)
    await open()
    await addLine(product(2), { quantity: 3 })
    await loadLines({ from: 'template', cAccountId: 2000 })
    // The 3 that were entered first take the place of the template's line for product 2, instead
    // of standing beside it.
    expect(lines.records.map(({ cItemId, qty }) => [cItemId, qty])).toEqual([[1, 0], [2, 3]])
  })

  it('keeps what the user types while it runs, and the moment of the first save', async () => {
    await open(4)
    await addLine(product(1), { quantity: 1 })
    const write = database.executeBatch.bind(database)
    // The change comes when the statements are already made up, too late for this save. The
    // document therefore has to stay changed, or the typed number would be lost.
    vi.spyOn(database, 'executeBatch').mockImplementationOnce((statements) => {
      changeHeader({ refNumber: 'typed' })
      return write(statements)
    })
    await saveDocument()
    expect(order).toMatchObject({ isChanged: true, orderReq: { refNumber: 'typed' } })
    const [[moment]] = await rows('SELECT OrderReqDate FROM OrderReq')
    expect(moment).toMatch(/T\d\d:/)
    // The clock jumps ahead so that a second save that took the time anew would show.
    vi.spyOn(iZOR, 'now').mockReturnValue('2030-01-01T00:00:00+00:00')
    await saveDocument()
    expect(await rows('SELECT OrderReqDate, refNumber FROM OrderReq')).toEqual([[moment, 'typed']])
  })

  it('adds up what the user changes on a stored line while it runs', async () => {
    await open()
    await addLine(product(1), { quantity: 3 })
    await saveDocument()
    changeHeader({ Memo: 'Back door' })
    const write = database.executeBatch.bind(database)
    vi.spyOn(database, 'executeBatch').mockImplementationOnce((statements) => {
      // The running save has counted 3 pieces, the screen now says 5. Had the save noted its 30 as
      // the sum of what is on the screen, the next one would store 30 instead of 50.
      changeLine(lines.records[0].cItemXrefId, { qty: 5 })
      return write(statements)
    })
    await saveDocument()
    await saveDocument()
    expect([totalsOf().totalAmount, await rows('SELECT totalAmount FROM OrderReq')]).toEqual([50, [[50]]])
  })

  it('keeps a date that the user picks while the number is still looked up', async () => {
    await open(2)
    await addLine(product(1), { quantity: 1 })
    const read = database.getData.bind(database)
    // The first read of the save is held up by the pick, so the date changes before anything is
    // written. The save may not put its own date back over it.
    vi.spyOn(database, 'getData').mockImplementationOnce((...query) => {
      changeHeader({ ShipDate: '2030-05-05' })
      return read(...query)
    })
    await saveDocument()
    expect(order).toMatchObject({ isChanged: true, orderReq: { ShipDate: '2030-05-05' } })
    await saveDocument()
    expect(await rows('SELECT substr(ShipDate, 1, 10) FROM OrderReq')).toEqual([['2030-05-05']])
  })

  it('never shows or keeps a card in the clear', async () => {
    await set({ cAccountId: '1102' })
    await open()
    changeHeader({ refNumber: '4111-1111-1111-1234 12/27 123' })
    await addLine(product(1), { quantity: 1 })
    await saveDocument()
    // Row and screen state are searched as one text, so a trace of the number or the expiry date
    // in any field fails the test.
    expect(JSON.stringify(await rows('SELECT * FROM OrderReq')) + JSON.stringify(order)).not.toMatch(/4111|12\/27/)
    expect(await handleRequest('searchOrders', {})).toMatchObject([{ refNumber: 'XXXX-XXXX-XXXX-1234' }])
    expect(order.orderReq.refNumber).toBe('XXXX-XXXX-XXXX-1234')
    const kept = await rows('SELECT refNumber FROM OrderReq')
    await openDocument({ OrderReqId: 1001 })
    changeHeader({ Memo: 'Ring twice' })
    await saveDocument()
    // The screen has only the masked number. A save for another reason must write the kept text
    // back unchanged, as the mask would destroy the card.
    expect(await rows('SELECT refNumber FROM OrderReq')).toEqual(kept)
    // A proposed number would pass for a card.
    await open(2)
    expect(order.orderReq.refNumber).toBe('')
    await set({ KeepInventory: 'true' })
    changeHeader({ refNumber: '4111-1111-1111-1234 12/27 123' })
    await addLine(product(1), { quantity: 1 })
    await approveDocument()
    // The inventory entry takes over the reference number of a document, but here that is a card,
    // so it stays empty.
    expect(await rows('SELECT refNumber FROM cInventoryItem WHERE cInventoryItemId < 0')).toEqual([[null]])
  })

  it('tells the office what to do with it, and later where the copy went', async () => {
    await open()
    await addLine(product(1), { quantity: 1 })
    setSendsMail(true)
    await saveDocument()
    const asks = async (OrderReqId: number) => {
      await openDocument({ OrderReqId })
      return order.sendsMail
    }
    expect(await asks(1001), 'without an address').toBe(false)
    changeHeader({ email: 'anna@berg.example' })
    setSendsMail(true)
    await saveDocument()
    // A new order is stored with 100; the wish for a copy by mail, with an address to send it to,
    // makes it 110.
    expect((await stored())[0][2]).toBe(110)
    // Once the office has the document the flag is 0, so the wish has to be told from something
    // other than the flag.
    await rows('UPDATE OrderReq SET OrderId = 7, SyncFlag = 0')
    expect([await asks(1001), order.bReadOnly, order.orderReq.email]).toEqual([true, true, 'anna@berg.example'])
  })
})

describe('changing a stored order', () => {
  beforeEach(async () => {
    await open()
    for (const item of [1, 2]) await addLine(product(item), { quantity: item })
    await saveDocument()
  })

  it('writes every change with the next save, and nothing when the user leaves without', async () => {
    await addLine(product(1), { quantity: 9 })
    await setQuantity(1, 5)
    removeLine(2)
    expect(await storedLines()).toEqual([[1, 1, 10], [2, 2, 10]])
    await saveDocument()
    expect(await storedLines()).toEqual([[1, 5, 10], [1, 9, 10]])
    // 5 + 9 pieces at 10 are 140; the removed line no longer counts.
    expect((await stored())[0][1]).toBe(140)
  })

  it('opens again with the same lines and total', async () => {
    await set({ EnableTax1: 'true', TaxRate: '8' })
    await openDocument({ OrderReqId: 1001 })
    applyDiscount(10)
    const { total } = totalsOf()
    await saveDocument()
    await openDocument({ OrderReqId: 1001 })
    // 30 less 10 % is 27, and 8 % tax makes it 29.16. Reopening must neither take the discount
    // twice nor count as a change.
    expect([total, totalsOf().total, order.isChanged]).toEqual([29.16, 29.16, false])
    applyDiscount(0)
    expect(totalsOf().total, '0 takes a discount back').toBe(32.4)
  })

  it('keeps a line whose product has left the catalogue', async () => {
    await database.setData('DELETE FROM cItem WHERE cItemId = 2')
    await openDocument({ OrderReqId: 1001 })
    expect(totalsOf().total).toBe(30)
  })

  it('is refused once the office has it', async () => {
    await database.setData('UPDATE OrderReq SET OrderId = 77, SyncFlag = 0')
    await openDocument({ OrderReqId: 1001 })
    // The whole state is kept as text, so a change that slips through in any field shows, not just
    // in those that the calls below name.
    const shown = JSON.stringify([order, lines.records])
    changeLine(1, { qty: 50, discount: 1 })
    applyDiscount(10)
    removeLine(2)
    changeHeader({ Memo: 'Ring twice' })
    setSendsMail(true)
    await setAccount({ ...order.selectedAccount!, cAccountId: 2001 })
    setNewCustomer(null)
    expect(entryProblems(product(1), { quantity: 1 })).toEqual([{ kind: 'readOnly' }])
    await saveWithSpecials()
    expect(JSON.stringify([order, lines.records])).toBe(shown)
    expect((await stored())[0]).toEqual([1001, 30, 0])
  })

  it('is not deleted when the office answers in that moment', async () => {
    const write = database.executeBatch.bind(database)
    // The office takes the order after the deletion was decided and before it is written. The
    // refusal must therefore come from the write itself, as a check beforehand would still have
    // passed.
    vi.spyOn(database, 'executeBatch').mockImplementationOnce(async (statements) => {
      await rows('UPDATE OrderReq SET OrderId = 77, SyncFlag = 0')
      return write(statements)
    })
    await expect(deleteDocument()).rejects.toThrow('ordix_msg_1')
    expect([await stored(), order.bReadOnly]).toEqual([[[1001, 30, 0]], true])
  })

  it('is refused when the office has taken it meanwhile, and shows what it got', async () => {
    changeLine(1, { qty: 50 })
    await database.setData('UPDATE OrderReq SET OrderId = 77, SyncFlag = 0')
    await expect(saveDocument()).rejects.toThrow('ordix_msg_1')
    expect([await stored(), await storedLines()]).toEqual([[[1001, 30, 0]], [[1, 1, 10], [2, 2, 10]]])
    // The 50 gives way to the stored 1, because the office will deliver by what it got; nothing is
    // left to save.
    expect([lines.records.map((line) => line.qty), order.bReadOnly, order.isChanged, iZOR.orderInProgress()]).toEqual([[1, 2], true, false, false])
  })

  it('is not deleted as if the office had never got it', async () => {
    await database.setData('UPDATE OrderReq SET OrderId = 77, SyncFlag = 0')
    await expect(deleteDocument()).rejects.toThrow('ordix_msg_1')
    expect([await stored(), order.bReadOnly]).toEqual([[[1001, 30, 0]], true])
    // The refusal has shown the document as the office's. Whoever deletes it now knows that, so
    // the second attempt goes through.
    await deleteDocument()
    expect(await stored()).toEqual([])
  })

  it('is not taken for stored when it is gone from the database', async () => {
    changeLine(1, { qty: 50 })
    await database.setData('DELETE FROM OrderReq')
    // An update that finds no row is no error in SQL, so the save has to notice by itself that
    // nothing was written.
    await expect(saveDocument()).rejects.toThrow()
    expect([order.isChanged, lines.records[0].qty]).toEqual([true, 50])
  })

  it('copies its lines into a document of its own', async () => {
    await openDocument({ cAccountId: 2000, lines: lines.records.map((line) => ({ ...line })) })
    expect(order).toMatchObject({ isChanged: true, orderReq: { OrderReqId: 0, cAccountId: 2000 } })
    await addLine(product(1), { quantity: 7 })
    // The two copied lines took -1 and -2 and the places 1 and 2, so the next one must not collide
    // with them.
    expect(lines.records.at(-1)).toMatchObject({ cItemXrefId: -3, itemlinenumber: 3 })
    await saveDocument()
    // The copy adds its three lines and leaves the two of the original alone.
    expect(await storedLines()).toHaveLength(5)
  })

  it.each([
    ['may no longer buy', 'cStatusId = 5', 'This Customers has a Credit Hold!'],
    ['has gone', 'active = 0', 'AccountNo 2000 not_found'],
  ])('copies them without a customer who %s', async (_, change, message) => {
    const told: unknown[] = []
    // The problem is told on the side and not thrown, since the document still opens with its
    // lines.
    onProblem((problem) => told.push((problem as Error).message))
    await set({ CreditHoldStatusValue: '5' })
    await database.setData(`UPDATE cAccount SET ${change}`)
    await openDocument({ cAccountId: 2000, lines: lines.records.map((line) => ({ ...line })) })
    expect([order.orderReq.cAccountId, lines.count, told]).toEqual([0, 2, [message]])
  })

  it('leaves what was paid to its payment, which follows it to another customer', async () => {
    await openDocument({ OrderReqId: 1001 })
    await addRows('cPayment', [[-1, 2], [-2, 3]].map(([cPaymentId, cPaymentSourceId]) => ({ cPaymentId, cPaymentSourceId, cAccountId: 2000, syncFlag: 1 })))
    await addRows('cPaymentXref', [{ cPaymentId: -1, pkId: 1001 }, { cPaymentId: -2, pkId: 1001 }])
    // The amount is set behind the back of the open document, which still knows the old one. A
    // save that wrote its own value would wipe out the payment.
    await database.setData('UPDATE OrderReq SET paymentAmount = 25')
    await setAccount(await handleRequest('getCustomerById', { key: 2001 }))
    await saveDocument()
    expect(await rows('SELECT paymentAmount FROM OrderReq')).toEqual([[25]])
    // Sorted by id, -2 comes first: the payment of source 3 moves to the new customer, while that
    // of source 2 stays with the old one.
    expect(await rows('SELECT cAccountId FROM cPayment ORDER BY cPaymentId')).toEqual([[2001], [2000]])
  })
})

describe('specials of an invoice', () => {
  const offer = { cItemId: 1, startDate: '2020-01-01', endDate: '2999-01-01', active: 1, name: 'Offer' }

  // Together, 5 pieces of product 1 bring the price from 10 down to 8 and one piece free; 4 pieces
  // bring nothing.
  const addOffers = () => addRows('cItemSpecial', [
    { ...offer, cItemSpecialId: 1, cItemSpecialGroupId: 1, cCalculationTypeId: 4, amount: 5, miscAmount: 8 },
    { ...offer, cItemSpecialId: 2, cCalculationTypeId: 3, amount: 5, miscAmount: 1 },
  ])

  it('are in the total before it is stored', async () => {
    await addOffers()
    await open(2)
    await addLine(product(1), { quantity: 10 })
    await saveDocument()
    // 10 pieces earn the lower price and two free ones, which get a line of their own at 0, so the
    // total is 10 × 8 = 80.
    expect(await storedLines()).toEqual([[1, 10, 8], [1, 2, 0]])
    expect((await stored())[0][1]).toBe(80)
    expect(totalsOf().total).toBe(80)
  })

  it.each<[string, { sign?: string; paymentAmount?: number }, total: number, expected: number[][]]>([
    ['stay on one that was signed', { sign: 'data:signature' }, 80, [[1, 10, 8], [1, 2, 0]]],
    ['stay on one that was paid', { paymentAmount: 80 }, 80, [[1, 10, 8], [1, 2, 0]]],
    ['leave one that was neither', {}, 100, [[1, 10, 10]]],
  ])('%s, when it is approved after the offer has ended', async (_, agreed, total, expected) => {
    await addOffers()
    await open(2)
    await addLine(product(1), { quantity: 10 })
    await settleInvoice()
    setOrder('orderReq', agreed)
    const OrderReqId = await saveDocument()
    // What was paid goes straight into the table, because the document is opened from there before
    // it is approved.
    await rows('UPDATE OrderReq SET paymentAmount = ?', [order.orderReq.paymentAmount])
    await rows("UPDATE cItemSpecial SET endDate = '2020-12-31'")
    await openDocument({ OrderReqId })
    await approveDocument()
    expect([(await stored())[0][1], order.orderReq.sign, await storedLines()]).toEqual([total, agreed.sign ?? '', expected])
  })

  it.each([
    ['added', () => addLine(product(2), { quantity: 1 })],
    ['changed', () => setQuantity(3, 2)],
  ])('stay on what was paid when something else is %s after the offer has ended', async (_, change) => {
    await addOffers()
    await open(2)
    await addLine(product(1), { quantity: 10 })
    await addLine(product(2), { quantity: 1 })
    const OrderReqId = await saveDocument()
    await rows('UPDATE OrderReq SET paymentAmount = 90')
    await rows("UPDATE cItemSpecial SET endDate = '2020-12-31'")
    await openDocument({ OrderReqId })
    await change()
    await approveDocument()
    // Both cases come to 100: the 80 that were agreed for product 1, and 20 for two pieces of
    // product 2.
    expect((await stored())[0][1]).toBe(100)
    expect((await storedLines()).slice(0, 2)).toEqual([[1, 10, 8], [1, 2, 0]])
  })

  it('are earned by what is added after a deposit', async () => {
    await addOffers()
    await open(2)
    await addLine(product(1), { quantity: 4 })
    const OrderReqId = await saveDocument()
    await rows('UPDATE OrderReq SET paymentAmount = 20')
    await openDocument({ OrderReqId })
    // The deposit was paid for 4 pieces, before the offer applied. It must not freeze that price
    // when the fifth piece earns the offer.
    await setQuantity(1, 5)
    await approveDocument()
    expect(await storedLines()).toEqual([[1, 5, 8], [1, 1, 0]])
  })

  it('leave the agreed price of a line that was added or repriced later', async () => {
    await open(2)
    await addLine(product(1), { quantity: 1 })
    await saveDocument()
    await setPrice(1, 7)
    await addLine(product(2), { quantity: 1, price: 6 })
    await saveDocument()
    // Opened again, 7 and 6 have to be recognised as agreed, or the next save would put the usual
    // 10 back.
    await openDocument({ OrderReqId: 1001 })
    await saveDocument()
    expect(await storedLines()).toEqual([[1, 1, 7], [2, 1, 6]])
  })
})

describe('a new customer', () => {
  const entry = { name: 'New', contact: 'Bea', address: 'Hof 1', address2: '', city: 'Chur', state: 'GR', zipCode: '', country: '', phone: '1-2', fax: '', email: '' }

  it('is stored with the document, under a number that nobody has', async () => {
    await addRows('cAccount', [{ cAccountId: 9991000, cContactId: 9991000, name: 'Newer' }])
    // The first draw leads to 1000, which account 9991000 has taken already, so a second one is
    // needed; 0.5 leads to 50 500.
    vi.spyOn(Math, 'random').mockReturnValueOnce(0).mockReturnValue(0.5)
    await open()
    setNewCustomer(entry)
    await addLine(product(1), { quantity: 1 })
    await saveDocument()
    const { misc2Id } = order.orderReq
    // The account's key is 999 followed by the drawn number. Its phone number is stored without
    // the dash.
    expect(await rows('SELECT name, refNumber, phone FROM cAccount WHERE cAccountId = ?', [Number(`999${misc2Id}`)])).toEqual([['New', '1001', '12']])
    expect(misc2Id).toBe(50_500)
    await openDocument({ OrderReqId: 1001 })
    expect(order.newCustomer).toMatchObject({ name: 'New', contact: 'Bea' })
  })

  it('needs terms, card and addresses where the company bills by card, and is only advised to be complete elsewhere', async () => {
    await open()
    setNewCustomer({ ...entry, city: '' })
    // An empty document is first sent to its items; the customer's gaps come up once there is
    // something to sell.
    expect(verifyDocument()).toMatchObject({ tab: 'items' })
    await addLine(product(1), { quantity: 1 })
    expect(verifyDocument()).toMatchObject({ tab: 'account', isOnlyTold: true })
    await set({ cAccountId: '1102' })
    // The billing address is one text with its parts between bars. Between GR and USA a part is
    // empty: the zip code that the message below asks for.
    const billed = { ...entry, terms: 'CC1', email: 'a@b.ch', country: 'Canada', miscText: 'New|Bea|Hof 1||Chur|GR||USA|12|a@b.ch' }
    setNewCustomer(billed)
    await expect(saveDocument()).rejects.toThrow("Missing CC Number!\nCustomer's Billing Zip Code required!")
  })

  it('is not stored when its document fails', async () => {
    await database.setData(`CREATE TRIGGER fails BEFORE INSERT ON ItemXref BEGIN SELECT raise(ABORT, 'no'); END`)
    await open()
    setNewCustomer(entry)
    await addLine(product(1), { quantity: 1 })
    await expect(saveDocument()).rejects.toThrow()
    // The two accounts that were there before are left. A customer without a document would
    // otherwise stay behind and be made again by the next attempt.
    expect(await rows('SELECT count(*) FROM cAccount')).toEqual([[2]])
  })
})

it('whoever leaves a list of lines is told of a save only where there is one', async () => {
  const saving = vi.fn((work: () => Promise<number>) => work())
  await open()
  await addLine(product(1), { quantity: 1 })
  await saveChanges(saving)
  await saveDocument()
  await saveChanges(saving)
  // The first call finds a document that was never stored, the second one without changes. Neither
  // may announce a save.
  expect(saving).not.toHaveBeenCalled()
  await setQuantity(lines.records[0].cItemXrefId, 2)
  await saveChanges(saving)
  expect([saving.mock.calls.length, await storedLines()]).toEqual([1, [[1, 2, 10]]])
})

describe('the sums that the customer was told', () => {
  const quantity = (qty: number) => setQuantity(lines.records[0].cItemXrefId, qty)
  const account = async (key: number) => setAccount((await handleRequest('getCustomerDetails', { key }))!)
  // 3 pieces at 10 with the 8 % of the first save. At the later 10 % they would be 33.
  const OLD = 32.4
  it.each<[string, () => unknown, expected: number]>([
    ['a note', () => changeHeader({ Memo: 'Back door' }), OLD],
    ['a signature', () => { setOrder('orderReq', { sign: 'data:signature' }); touch(false) }, OLD],
    ['a note, and a page that was closed', async () => {
      changeHeader({ Memo: 'Back door' })
      await keepUnsaved()
      // The shared state is emptied as a closed page would lose it, so the old sums have to come
      // back with the kept document.
      setOrder(emptyOrder())
      await reopenUnsaved()
    }, OLD],
    ['another quantity', () => quantity(4), 44],
    ['another quantity that was stored, and is taken back', async () => { await quantity(4); await saveDocument(); await quantity(3) }, OLD],
    ['a discount', () => applyDiscount(10), 29.7],
    ['another customer', () => account(2001), 33],
    ['another customer, and back', async () => { await account(2001); await account(2000) }, OLD],
  ])('hold until the document says something else, whatever taxes are by then: after %s', async (_, change, expected) => {
    await set({ EnableTax1: 'true', TaxRate: '8' })
    await open()
    await addLine(product(1), { quantity: 3 })
    const OrderReqId = await saveDocument()
    // The rate changes between storing and opening. A sum that is worked out anew from then on
    // gives 33, 44 for 4 pieces, or 29.7 with the discount.
    await set({ TaxRate: '10' })
    await openDocument({ OrderReqId })
    await change()
    expect(totalsOf().totalAmount).toBe(expected)
    await saveDocument()
    // Screen and table are compared after another save, so a sum that holds on the screen but is
    // replaced on the way to the database fails, too.
    expect([totalsOf().totalAmount, await rows('SELECT totalAmount FROM OrderReq')]).toEqual([expected, [[expected]]])
  })
})

describe('a signature', () => {
  it('stands under the same sums, though a login brings other taxes before the document is stored', async () => {
    await set({ EnableTax1: 'true', TaxRate: '8' })
    await open()
    await addLine(product(1), { quantity: 3 })
    setOrder('orderReq', { sign: 'data:signature' })
    noteSigned()
    // Without tax the sum would be 30, but the customer has signed for 32.4.
    await set({ EnableTax1: 'false' })
    await saveDocument()
    expect([totalsOf().totalAmount, await rows('SELECT totalAmount FROM OrderReq')]).toEqual([32.4, [[32.4]]])
  })

  it('is asked for each document anew, and of an invoice when it is approved', async () => {
    await set({ OrderSignatureRequired: 'true' })
    await open()
    await addLine(product(1), { quantity: 1 })
    await expect(saveDocument()).rejects.toMatchObject({ problem: { needsSignature: true } })
    setOrder('orderReq', { sign: 'data:signature' })
    // The new document starts without the signature of the one before, which was given for other
    // goods.
    await open(2)
    await addLine(product(1), { quantity: 1 })
    await saveDocument()
    await expect(approveDocument()).rejects.toMatchObject({ problem: { needsSignature: true } })
    // A refused approval must not leave the invoice half approved.
    expect(order.orderReq.cStatusId).toBe(0)
    setOrder('orderReq', { sign: 'data:signature' })
    await approveDocument()
    expect(order.bReadOnly).toBe(true)
  })

  it('on a count leaves out what nobody has counted', async () => {
    await open(13)
    await addLine(product(1), { quantity: 3 })
    // A proposed line repeats the quantity 3 for product 2. If it counted, the sum would be 60
    // instead of 30.
    lines.add({ ...lines.records[0], cItemXrefId: lines.nextId(), cItemId: 2, isProposed: true })
    setOrder('orderReq', { sign: 'data:signature' })
    noteSigned()
    await saveDocument()
    expect([totalsOf().totalAmount, await rows('SELECT totalAmount FROM OrderReq')]).toEqual([30, [[30]]])
  })

  const first = () => lines.records[0]
  it.each<[string, () => unknown, isKept: boolean]>([
    ['a quantity', () => setQuantity(first().cItemXrefId, 4), false],
    ['the same quantity', () => setQuantity(first().cItemXrefId, 3), true],
    ['a price', () => setPrice(first().cItemXrefId, 8), false],
    ['the same price', () => setPrice(first().cItemXrefId, 10), true],
    ['another product', () => addLine(product(2), { quantity: 1 }), false],
    ['a product less', () => removeLine(first().cItemXrefId), false],
    ['a discount', () => applyDiscount(5), false],
    ['a special that the user applies', saveWithSpecials, false],
    ['free goods that the user applies', async () => {
      // The offer for a lower price becomes one for free goods: the 3 pieces in the document now
      // earn one more instead of a price of 9.
      await rows('UPDATE cItemSpecial SET cCalculationTypeId = 3, miscAmount = 1')
      await saveWithSpecials()
    }, false],
    ['a special that the user applies, and that has ended', async () => {
      // An offer that has ended alters nothing, so applying specials alone doesn't cost the
      // signature.
      await rows("UPDATE cItemSpecial SET endDate = '2020-12-31'")
      await saveWithSpecials()
    }, true],
    ['a note', () => changeHeader({ Memo: 'Back door' }), true],
    ['another customer', async () => setAccount((await handleRequest('getCustomerDetails', { key: 2001 }))!), false],
  ])('is one for what the document says: after %s', async (_, change, isKept) => {
    await addRows('cItemSpecial', [{
      cItemSpecialId: 1, cItemSpecialGroupId: 1, cItemId: 1, cCalculationTypeId: 4, amount: 3, miscAmount: 9, startDate: '2020-01-01',
      endDate: '2999-01-01', active: 1,
    }])
    await open()
    for (const item of [1, 2]) await addLine(product(item), { quantity: 3 })
    setOrder('orderReq', { sign: 'data:signature' })
    const id = await saveDocument()
    // Opened again, the signature comes from the database, and the change is made to a stored
    // document.
    await openDocument({ OrderReqId: id })
    await change()
    await saveDocument()
    // A signature that no longer holds has to leave the image table with the save, not just the
    // screen.
    expect(await rows('SELECT image FROM cImage')).toEqual(isKept ? [['data:signature']] : [])
  })

  const change = (item: number, by: number) => {
    // The line is found by its product anew for each change, because a save in between replaces
    // the ids of the lines.
    const { cItemXrefId, qty } = lines.records.find(({ cItemId }) => cItemId === item)!
    return setQuantity(cItemXrefId, qty + by)
  }
  it.each<[string, () => unknown, counts: boolean]>([
    ['a quantity that is taken back', async () => { await change(1, 1); await change(1, -1) }, true],
    ['a quantity that is taken back after a save', async () => { await change(1, 1); await saveDocument(); await change(1, -1) }, true],
    ['one of two changes that is taken back', async () => { await change(1, 1); await change(2, 1); await change(1, -1) }, false],
    ['an empty line less', () => removeLine(lines.records.find(({ qty }) => !qty)!.cItemXrefId), true],
    ['a discount that is taken back', () => { applyDiscount(5); applyDiscount(0) }, true],
  ])('counts again once the document says what was signed: after %s', async (_, slip, counts) => {
    await open()
    for (const item of [1, 2]) await addLine(product(item), { quantity: 3 })
    // The line without a quantity is there to be removed by one of the cases: it sells nothing, so
    // the signed content stays the same.
    lines.add({ ...first(), cItemXrefId: lines.nextId(), qty: 0 })
    setOrder('orderReq', { sign: 'data:signature' })
    noteSigned()
    await slip()
    // With product 2 still at 4 pieces, taking back the change to product 1 isn't enough: the
    // signature stays away and is reported as lost.
    expect([order.orderReq.sign, hasLostSignature()]).toEqual(counts ? ['data:signature', false] : ['', true])
  })

  it('stays on an invoice that an offer comes too late for, and on what the office has', async () => {
    await open(2)
    await addLine(product(1), { quantity: 3 })
    setOrder('orderReq', { sign: 'data:signature' })
    await addRows('cItemSpecial', [{
      cItemSpecialId: 1, cItemSpecialGroupId: 1, cItemId: 1, cCalculationTypeId: 4, amount: 3, miscAmount: 9, startDate: '2020-01-01',
      endDate: '2999-01-01', active: 1,
    }])
    const id = await saveDocument()
    // The offer began to exist after the signing. Applied now, it would bring the price to 9 and
    // put the signature under another sum.
    expect([first().price, order.orderReq.sign]).toEqual([10, 'data:signature'])
    await rows('UPDATE OrderReq SET OrderId = 7')
    await openDocument({ OrderReqId: id })
    // The office has the document by now, so both changes are turned away and can't take the
    // signature with them.
    await setQuantity(first().cItemXrefId, 1)
    applyDiscount(5)
    expect(order.orderReq.sign).toBe('data:signature')
  })
})
