/*
 * Does random things to a document and checks after each step that its sums agree: the lines with
 * the totals, the rows shown with their sums, the saved record with the screen. A seed picks the
 * company's settings, the type and 25 steps from `actions`; `check` follows each step. A document
 * with goods is then sent by `send` to a pretend office, and what arrived is compared with what
 * was signed or saved. The tests share one database, one entry model and the open `order` and
 * `lines`, so each starts by setting these up anew.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { config } from '../../config'
import { formatMoney } from '../../database/formats'
import { lastSyncKeys } from '../../database/lastSync'
import { iZOR } from '../../database/iZOR'
import { bGetSetting } from '../../database/settings'
import { session } from '../../database/state'
import { handleRequest } from '../../framework/commands'
import { setEdition } from '../../framework/environment'
import { addRows } from '../../testing/memoryDatabase'
import { onProblem } from '../../framework/problems'
import { getNumber } from '../../framework/utilities'
import { roundMoney, roundPrice } from '../../framework/values'
import '../products/productData'
import { products } from '../products/state'
import { useOffice } from '../../testing/office'
import { StartSync } from '../../sync/syncQueue'
import { queueUploads } from '../../sync/uploads'
import { movesGoods, needsApproval } from '../documents/documentTypes'
import { lineMeaning } from '../documents/lineMeaning'
import { setAccount } from './customer/account'
import { changeHeader, emptyOrder, isUnsaved, order, setOrder } from './document/document'
import { followDay } from './saving/firstDates'
import { loadLines, openDocument } from './saving/opening'
import { approveDocument, saveChanges, saveDocument, saveWithSpecials } from './saving/saving'
import { noteSigned } from './document/signature'
import { settleInvoice } from './lines/lineSpecials'
import { followCustomer } from './lines/ownPrice'
import { unitType, type Line, type Totals } from '../documents/types'
import { totalsOf } from './document/sums'
import { keepUnsaved, reopenUnsaved } from './saving/unsavedDocument'
import { createItemEntry } from './lines/itemEntryModel'
import { applyDiscount, changeLine, changeUnit, deleteLine, discountAll, setPrice, setQuantity } from './lines/lineChanges'
import { isLocked, mayChangeUnit, priceEntry } from './lines/lineEditing'
import { lines } from './document/lines'
import { moneyRows } from '../documents/moneyRows'
import { anyDays, forgetSettings, luckOf, openCompany, rows, set } from '../../testing/company'
import '../../testing/user'

/** List price, pieces in a case, deposit. */
const ITEMS = [[10, 12, 0], [12.35, 12, 0.05], [0.99, 1, 0], [33.33, 7, 0.6], [149.9, 24, 0], [7.77, 6, 0.125]]
/** Item, kind, its two amounts, group. */
const SPECIALS = [[2, 2, 15, 0, null], [1, 3, 5, 1, null], [4, 5, 6, 15, 3], [6, 4, 6, 7.5, 3]]

beforeAll(async () => {
  await openCompany()
  // The products are replaced by ITEMS, numbered 1 to 6 by their place; the barcodes "7601" to
  // "7606" that `scan` makes up depend on it.
  await rows('DELETE FROM cItem')
  await addRows('cItem', ITEMS.map(([listPrice, packSize, miscAmount], index) => ({
    cItemId: index + 1, cItemGroupId: 1, code: `A${index + 1}`, upcCode: `760${index + 1}`, name: `Item ${index + 1}`,
    listPrice, packSize, miscAmount, unitWeight: 1.37, inStock: 9999, inventory: 1, active: 1, minPrice: 0,
  })))
  // These offers began in 2020 and end in 2999, so `turnDay` needs to move just the end to stop or
  // revive them.
  await addRows('cItemSpecial', SPECIALS.map(([cItemId, cCalculationTypeId, amount, miscAmount, cItemSpecialGroupId], index) => ({
    cItemSpecialId: index + 1, cItemId, cCalculationTypeId, amount, miscAmount, cItemSpecialGroupId,
    startDate: '2020-01-01', endDate: '2999-01-01', active: 1,
  })))
  await addRows('cInvoice', [{ cInvoiceId: 1, cInvoiceTypeId: 1, cAccountId: 2000, totalAmount: 150.35, paymentAmount: 20, void: 0 }])
  // Customers 2000 and 2001 differ in tax, so the `customer` step changes the taxes of a document,
  // too.
  await rows('UPDATE cAccount SET tax1Exempt = 1 WHERE cAccountId = 2001')
  // Gives 139.555 and 138.555: half cents, which the price on a line may not keep.
  await addRows('cItemPriceLevelXref', [1, 2].map((level) => ({ cItemPriceLevelId: level, cItemId: 5, price: 140.555 - level, active: 1 })))
  await addRows('cCustomerTemplate', [1, 2, 4].map((cItemId) => (
    { cAccountId: 2000, cItemId, CurrentPrice: 9.995, cUnitTypeId: cItemId % 3, active: 1 })))
  await addRows('cItemVendor', [1, 2, 3].map((cItemId) => ({ cAccountId: 2000, cItemId, price: 4.455, active: 1 })))
  for (const key of lastSyncKeys) await set({ [key]: '2024-05-01T08:00:00+02:00' })
  Object.assign(session, { webservice: 'https://office.example/ws/', loginData: '&db=Sample&id=demo&pw=1234', password: '1234', syncFlag: 1 })
})
// Nothing that a user does here may fail.
beforeEach(() => onProblem((problem) => { throw problem }))
// Edition and settings outlive a document, so they are put back for whatever runs next.
afterAll(async () => {
  setEdition(1)
  await forgetSettings()
})

const flags = [
  'MultiplyQtyByWeight', 'ShowReasonCodes', 'AutoApplySpecials', 'UPCAutoAddOne', 'EnableTax1', 'AllowUnitSale', 'CreditDefaultUnits', 'ShowDiscount',
  'OrderUpdatePrices', 'AcceptPayments', 'CreateInvoices', 'ShowBalance', 'OrderShowTemplate',
]

/**
 * Runs before the document is opened, and its settings hold for all the steps; `send` alone
 * changes the tax rate afterwards.
 */
async function chooseCompany({ one }: ReturnType<typeof luckOf>): Promise<void> {
  setEdition(one([1, 2]))
  // Each flag is drawn by itself, with one "true" among three. `?? ''` covers a list in the config
  // that is empty.
  await set({
    ...Object.fromEntries(flags.map((flag) => [flag, one(['true', 'false', 'false'])])),
    cAccountId: String(one(['', '', config.accounts.cases[0], config.orderAccounts.isCustomPriceCheck[0]]) ?? ''),
    DefaultCreditType: one(['4', '7', '9']), Warehouse2Id: one(['', '2']), SyncOpenInvoices: 'true',
  })
  await set({ TaxRate: one(['0', '7.7', '8.875']) })
}

/**
 * Whole cents can be compared exactly. 1.15 * 100 is 114.99999999999999 in floating point, and
 * becomes 115 here.
 */
const cents = (amount: number): number => Math.round(roundMoney(amount) * 100)
const sum = (amounts: number[]): number => amounts.reduce((all, amount) => all + amount, 0)

/** What must hold at every moment. */
async function check(): Promise<void> {
  const totals = totalsOf()
  // Collects the offending lines instead of counting them, so that a failure shows which they are.
  expect(lines.copy().filter(({ price, discount }) => price !== roundPrice(price) || discount !== roundMoney(discount)), 'odd parts of a cent').toEqual([])
  const { discountAmount, taxAmount, totalAmount } = totals
  // Lines of 100.00 with a discount of 10.00 and a tax of 6.93 make a total of 96.93; back from
  // there, 96.93 - 6.93 + 10.00 is 100.00 again.
  expect(sum(lines.records.map(({ total }) => cents(total))), 'the lines').toBe(cents(totalAmount) - cents(taxAmount) + cents(discountAmount))
  let added = 0
  for (const { label, amount, isSum } of moneyRows(totals, order.orderReq.OrderTypeId)) {
    // The amount is formatted and read back, so the user's own reckoning is checked: rows of
    // 100.00 and -10.00 must stand above a sum of 90.00. A sum is not added itself, or it would
    // count twice further down.
    const shownAmount = cents(Number(getNumber(formatMoney(amount))))
    if (isSum) expect(added, `the rows above ${label}`).toBe(shownAmount)
    else added += shownAmount
  }
  expect(lines.records.filter(({ name, price }) => price && name.includes('(SPECIAL')), 'free goods with a price').toEqual([])
  const { OrderReqId, sign } = order.orderReq
  // The text is put together as `noteSigned` has kept it. A step that changes goods or discount
  // must therefore take the signature away.
  if (sign) expect(`${discountAmount}\n${lines.content}`, 'what was signed').toBe(order.signed.goods)
  // An unsaved or changed document may differ from its record, so the comparison with the database
  // ends here.
  if (!OrderReqId || order.isChanged) return
  expect(lines.isChanged, 'unsaved lines of a saved document').toBe(false)
  expect(await rows('SELECT taxAmount, discountAmount, totalAmount FROM OrderReq WHERE OrderReqId = ?', [OrderReqId]))
    .toEqual([[taxAmount, discountAmount, totalAmount]])
}

const fields = ['cItemXrefId', 'qty', 'price', 'origPrice', 'discount', 'miscAmount', 'cUnitTypeId', 'ItemStatusId', 'total'] as const
/**
 * The values are copied out of the lines, so that later changes do not reach a `before`. Sorting
 * by cItemXrefId makes the order of loading irrelevant.
 */
const shown = () => ({
  totals: totalsOf(),
  lines: lines.records.map((line) => fields.map((field) => line[field])).toSorted(([a], [b]) => a - b),
})

async function reopen(): Promise<void> {
  const { OrderReqId } = order.orderReq
  const before = shown()
  await openDocument({ OrderReqId })
  expect(shown(), 'what is opened again').toEqual(before)
}

/** The page goes away, and the next one goes on with what it has kept. */
async function closePage(): Promise<void> {
  if (!isUnsaved()) return
  const before = shown()
  await keepUnsaved()
  // All that is in memory goes first, so that what comes back can only stem from what
  // `keepUnsaved` has stored.
  setOrder(emptyOrder())
  lines.clear()
  iZOR.orderInProgress(false)
  await reopenUnsaved()
  expect(shown(), 'what comes back').toEqual(before)
}

async function sign(): Promise<void> {
  if (order.bReadOnly || !hasGoods()) return
  // Settling may change lines, so it comes before the signature, and `noteSigned` comes last to
  // record the goods as they were signed.
  await settleInvoice()
  changeHeader({ sign: 'data:signature' })
  noteSigned()
}

/** All offers end, or begin again. */
async function turnDay(hasOffers: boolean): Promise<void> {
  await rows('UPDATE cItemSpecial SET endDate = ?', [hasOffers ? '2999-01-01' : '2020-12-31'])
  // The proposed day is put into the past, so that today is a later day for `followDay` and the
  // offers are looked at again.
  setOrder('proposed', { day: '2020-12-31' })
  await followDay()
}

const model = createItemEntry(() => {})
/**
 * Lines of quantity 0 are no goods; negative ones, such as credits, are.
 */
const hasGoods = (): boolean => lines.records.some(({ qty }) => qty)

function actions({ one, next }: ReturnType<typeof luckOf>): Record<string, () => unknown> {
  // From 1 to 6: a draw of 0.5 gives 1 + 3, item 4.
  const item = (): number => 1 + Math.floor(next() * ITEMS.length)
  // The step gets a copy of the line, so it works with the values from before its own change. If
  // all lines are locked, it does nothing.
  const onLine = (change: (line: Line) => unknown) => (): unknown => {
    const free = lines.records.filter((line) => !isLocked(line))
    return free.length ? change({ ...one(free) }) : undefined
  }
  const careful = {
    scan: () => model.scanned(`760${item()}`),
    search: async () => {
      const { itemInvFlt, documentInHand } = products
      const { records } = await handleRequest('searchProducts', { ...documentInHand(), filterBy: 'All', filterValue: '', itemInvFlt })
      if (!records.length) return
      model.pick(one(records))
      if (next() < 0.3) model.toggleUnits()
      await model.typeQuantity(String(one([1, 3, 5, 6, 25, 100, -2])))
      // Both are read before `add`, which changes the lines and the entry.
      const [promised, before] = [model.preview.total(), new Map(lines.records.map(({ cItemXrefId, qty }) => [cItemXrefId, qty]))]
      await model.add()
      const { cItemXrefId } = model.entry.shown
      // The promise is for the entry alone. If 3 were on the line already and 5 are added, its
      // total is for 8, so just new lines and those of quantity 0 are compared.
      if (!before.get(cItemXrefId)) expect(lines.find(cItemXrefId)?.total, 'the price told before').toBe(promised)
    },
    mode: () => model.setScanMode(one(['sale', 'credit', 'free'] as const)),
    tap: onLine(({ cItemXrefId, qty }) => setQuantity(cItemXrefId, qty + one([1, 1, -1]))),
    price: onLine((line) => (priceEntry(line) === 'shown' ? undefined : setPrice(line.cItemXrefId, one([9.99, 12.345, 0])))),
    discount: onLine(({ cItemXrefId }) => changeLine(cItemXrefId, { discount: next() * 0.9 })),
    unit: onLine((line) => (mayChangeUnit(line) ? changeUnit(line, one([unitType.cases, unitType.units])) : undefined)),
    status: onLine(({ cItemXrefId, qty }) => changeLine(cItemXrefId, { ItemStatusId: one(qty > 0 ? [1, 9] : [4, 7, 9]) })),
    remove: onLine(deleteLine),
    discountAll: () => discountAll(one([0, 3, 12.5])),
    discountDocument: () => applyDiscount(one([5, 33.3])),
    template: () => {
      const { OrderReqId, OrderTypeId } = order.orderReq
      // The template is for documents not yet saved, of types 1 and 2; in other cases the step
      // does nothing.
      return OrderReqId || OrderTypeId > 2 ? undefined : loadLines({ from: 'template', cAccountId: 2000 })
    },
    specials: () => (hasGoods() ? saveWithSpecials() : undefined),
    settle: settleInvoice,
    customer: async () => {
      // The customer is noted before `setAccount` replaces it; choosing the same one again must
      // leave the prices alone.
      const [key, before] = [one([2000, 2001]), order.orderReq.cAccountId]
      await setAccount((await handleRequest('getCustomerDetails', { key }))!)
      if (key !== before) await followCustomer()
    },
    sign,
    nextDay: () => turnDay(one([true, false])),
    leave: () => (hasGoods() ? saveChanges() : undefined),
    save: async () => {
      if (!hasGoods()) return
      await saveDocument()
      await reopen()
    },
    closePage,
    copy: async () => {
      // The lines are copied first, because opening the new document replaces those in `lines`.
      const copied = lines.records.map((line) => ({ ...line }))
      const before = copied.map(({ total }) => total)
      await openDocument({ OrderTypeId: order.orderReq.OrderTypeId, cAccountId: 2000, lines: copied })
      expect(lines.records.map(({ total }) => total), 'a copy').toEqual(before)
    },
  }
  return {
    ...careful,
    /** Saves before the prices have followed the last changes. */
    hurry: async () => {
      // Three changes start without waiting for each other, and the save joins them while they may
      // still be under way. `check` comes after all have ended.
      const changes = Array.from({ length: 3 }, () => careful[one(['tap', 'unit', 'price', 'remove', 'scan'] as const)]())
      await Promise.all([...changes, hasGoods() && saveDocument()])
    },
  }
}

/**
 * Takes the first element of that name. A missing one gives NaN, which equals no amount, so the
 * comparison fails instead of passing by chance.
 */
const valueOf = (xml: string, name: string): number => Number(new RegExp(`<${name}>([^<]*)</${name}>`).exec(xml)?.[1])

/** Quantities arrive in cases, cut to four places, and weights stay with the products. */
function checkSentLines(sent: string[], { subTotal, totalCredit, totalDiscount }: Totals): void {
  if (bGetSetting('MultiplyQtyByWeight')) return
  const amounts = sent.map((line) => {
    // Exchanged goods have a price on their line but add nothing to the totals.
    const isExchange = lineMeaning(valueOf(line, 'ItemStatusId')) === 'exchanged'
    return isExchange ? 0 : (valueOf(line, 'price') - valueOf(line, 'discount')) * valueOf(line, 'qty')
  })
  // 5 pieces of 12 are 0.41666… cases. Cut to four places, less than 0.0001 case is lost, at
  // 149.90 a case under 1.5 cents, hence 2 cents for each line. With no line at all the limit is 0
  // and the check fails, too.
  expect(Math.abs(sum(amounts) - subTotal - totalCredit - totalDiscount), 'the lines at the office').toBeLessThan(0.02 * sent.length)
}

/** The office gets what the customer has signed, in the document's head and in its lines. */
async function send(): Promise<void> {
  if (needsApproval(order.orderReq.OrderTypeId)) {
    // The signature comes first, then the offers end, then the approval: the total must remain the
    // signed one although prices of the new day would differ.
    await sign()
    // Moved goods go to another warehouse.
    if (movesGoods(order.orderReq.OrderTypeId)) changeHeader({ cDistributorId: 3 })
    const signed = totalsOf()
    await turnDay(false)
    await approveDocument()
    expect(totalsOf(), 'the approved total').toEqual(signed)
    await check()
  } else await saveDocument()
  const signed = shown()
  const sent: string[] = []
  // Must be in place before the sync starts. It answers with an office number for each document: 7
  // becomes 5007.
  useOffice((_, _url, body) => {
    sent.push(body)
    const Id = valueOf(body, 'OrderReqId')
    return JSON.stringify({ ResultSet: { Result: [{ Id, oId: 5000 + Id }] } })
  })
  await queueUploads()
  await StartSync()
  // Documents of earlier tests may be sent along, so this one's body is picked out. The "<" after
  // the number keeps 1 from matching 12.
  const xml = sent.find((body) => body.includes(`<OrderReqId>${order.orderReq.OrderReqId}<`)) ?? ''
  expect(['totalAmount', 'taxAmount', 'discountAmount'].map((name) => valueOf(xml, name)), 'the office')
    .toEqual([signed.totals.totalAmount, signed.totals.taxAmount, signed.totals.discountAmount])
  // The part before the first line is the head, which `slice(1)` drops.
  checkSentLines(xml.split('<OrderItemXref>').slice(1), signed.totals)
  // Taxes and prices of later days are for later documents.
  await set({ TaxRate: '19' })
  await openDocument({ OrderReqId: order.orderReq.OrderReqId })
  // Once sent, the document must be read-only and keep its amounts, although the tax rate is now
  // 19.
  expect([order.bReadOnly, shown()], 'the sent document').toEqual([true, signed])
}

const usual = Array.from({ length: 40 }, (_, index) => index + 1)
const STEPS = 25
/**
 * Types 1 and 2 have three places each among the 13, so they are drawn more often.
 */
const types = [1, 1, 1, 2, 2, 2, 3, 4, 8, 10, 11, 12, 14]

describe('whatever is done to a document, its sums hold', () => {
  it.each(anyDays() ?? usual)('document %d', async (seed) => {
    const luck = luckOf(seed)
    await chooseCompany(luck)
    // Reads the type at each search, so it stays right when a step opens another document.
    products.documentInHand = () => ({ cAccountId: 2000, OrderTypeId: order.orderReq.OrderTypeId })
    await openDocument({ OrderTypeId: luck.one(types), cAccountId: 2000 })
    // An earlier document may have ended the offers in the shared database; here they run again.
    await turnDay(true)
    // The entry model is shared as well, and would go on with the last document's entry.
    model.reset()
    const done: string[] = [`type ${order.orderReq.OrderTypeId}`]
    const possible = actions(luck)
    try {
      for (let step = 0; step < STEPS; step++) {
        // 22 actions and four repeats make 26 names, three of them `search`; without goods most
        // other steps would do nothing.
        const name = luck.one([...Object.keys(possible), 'scan', 'search', 'search', 'tap'])
        done.push(name)
        await possible[name]()
        await check()
      }
      if (hasGoods()) await send()
    } catch (failure) {
      throw new Error(`${done.join(', ')}: ${(failure as Error).message}`, { cause: failure })
    }
  })
})
