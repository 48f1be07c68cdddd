/*
 * Checks how products become lines of the open document: which price, quantity, unit and name a
 * line gets, what is reported before it is added, and how later changes act on it. The last tests
 * cover the customer in the head, with the balance and the credit hold. Each test runs on a
 * freshly opened company, and most follow the same path: add rows, set settings, open a document,
 * add a line and compare the stored records.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { Product } from '../database/models'
import { addRows } from '../framework/memoryDatabase'
import { order, setAccount, totalsOf } from './document'
import { addLine, addToLine, changeLine, discountAll, entryProblems, isShort, setPrice, setQuantity, type Entry } from './itemEntry'
import { lines } from './lines'
import { openDocument } from './opening'
import { forgetSettings, openCompany, product, set } from './testCompany'
import type { Line } from './types'

beforeEach(openCompany)
// Settings steer prices and checks, so one left over would change the result of the next test.
afterEach(forgetSettings)

const open = (OrderTypeId = 1): Promise<void> => openDocument({ OrderTypeId, cAccountId: 2000 })

describe('a line', () => {
  // The columns are the document type, the settings, changes to the product, the entry and the
  // fields expected on the line. Listed amounts are texts: "$1,200.50" and "$0.25" twice over make
  // 2401.5. Six single units of a case of 12 at 10 cost 5. A special price competes with the
  // product's own and the lower one wins, while the chain's price of 12 replaces 10 without a
  // comparison.
  it.each<[string, number, Record<string, string>, Partial<Product>, Entry, Partial<Line>]>([
    ['the typed price', 1, {}, {}, { quantity: 2, price: 9 }, { qty: 2, price: 9, origPrice: 9, ItemStatusId: 1, cUnitTypeId: 1 }],
    ['the amounts of a listed product', 1, {}, { price: '$1,200.50', miscAmount: '$0.25' }, { quantity: 2 }, { price: 1200.5, total: 2401.5 }],
    ['the forced price', 1, {}, { priceLock: 1 }, { quantity: 2, price: 9 }, { price: 10 }],
    ['a mark above the lowest price', 1, { CheckMinPrice: 'true' }, { minPrice: 9 }, { quantity: 1 }, { name: 'Product 1 (*)' }],
    ['single units', 1, {}, {}, { quantity: 6, inUnits: true }, { cUnitTypeId: 2, total: 5 }],
    ['goods that come back', 1, {}, {}, { quantity: 5, mode: 'credit' }, { qty: -5, ItemStatusId: 4 }],
    ['a positive quantity on a credit', 4, {}, {}, { quantity: -3 }, { qty: 3, ItemStatusId: 4 }],
    ['free goods', 2, { Warehouse2Id: '5' }, {}, { quantity: 1, mode: 'free' }, { price: 0, cWarehouseId: 5, name: 'Product 1 (rack_free)' }],
    ['the invoice of a return', 6, {}, { note: 'INV7' }, { quantity: 1 }, { misc: 'INV7' }],
    ['a special price that is lower', 1, { AutoApplySpecials: 'true' }, { inSpecial: 1 }, { quantity: 1 }, { price: 9, origPrice: 9 }],
    ['its own price when it is lower', 1, { AutoApplySpecials: 'true' }, { inSpecial: 1, price: 8 }, { quantity: 1 }, { price: 8 }],
    ["the chain's price, under reason codes, even if it is higher", 1, { ShowReasonCodes: 'true' }, {}, { quantity: 1 }, { price: 12 }],
  ])('has %s', async (_, type, settings, item, entry, expected) => {
    // Both special and chain prices exist in every case, so the rows without the matching setting
    // also show that neither is applied unasked.
    await addRows('cItemSpecial', [{ cItemId: 1, cCalculationTypeId: 1, amount: 9, startDate: '2020-01-01', endDate: '2999-01-01', active: 1 }])
    // Stored under 1900 and not under customer 2000, because `customerPrice` asks with the
    // `parentId` of the selected customer.
    await addRows('cCustomerTemplate', [{ cAccountId: 1900, cItemId: 1, CurrentPrice: 12 }])
    // Has to come before `addLine`, which reads the settings at the moment it is called.
    await set(settings)
    await open(type)
    await addLine(product(1, item), entry)
    expect(lines.records[0]).toMatchObject(expected)
  })

  it('takes a new price only from the lowest on, and follows the quantity where cases have their own', async () => {
    // `setQuantity` asks for another price only where `isCustomPriceCheck` holds, which it does
    // under these settings.
    await set({ CheckMinPrice: 'true', cAccountId: '1430' })
    await addRows('cItem', [{ cItemId: 9, minPrice: 5 }])
    await addRows('cItemPriceLevelXref', [{ cItemPriceLevelId: 2, cItemId: 9, price: 6, active: 1 }])
    await open()
    // One is less than the full case of 12, so the line keeps the product's price of 10.
    const { cItemXrefId } = await addLine(product(9), { quantity: 1 })
    // The refusal is thrown before the line is touched, which is why the price is still 10
    // afterwards.
    await expect(setPrice(cItemXrefId, 4.99)).rejects.toThrow('$5.00')
    expect(lines.records[0].price).toBe(10)
    // Twelve make a full case, so the level price of 6 applies: 12 times 6 is 72.
    await setQuantity(cItemXrefId, 12)
    expect(lines.records[0]).toMatchObject({ price: 6, total: 72 })
  })

  it('takes the discount that all lines get', async () => {
    await open()
    await addLine(product(1, { price: 12 }), { quantity: 2 })
    // The discount is stored as money off each price, not as a percentage: 15 percent of 12 is
    // 1.8, and twice 10.2 is 20.4.
    discountAll(15)
    expect(lines.records[0]).toMatchObject({ discount: 1.8, total: 20.4 })
  })
})

describe('before a product is added', () => {
  // Adds nothing itself, so the document has no lines and a duplicate cannot turn up among the
  // results.
  const problems = async (settings: Record<string, string>, item: Partial<Product>, entry: Entry, type = 1) => {
    await set(settings)
    await open(type)
    return entryProblems(product(1, item), entry)
  }
  // The basic checks return at the first hit, so one problem hides those after it. In the stock
  // row "2[6U]" is two and a half cases, of which only the 2 full ones count against a quantity of
  // 3.
  it.each<[string, Record<string, string>, Partial<Product>, Entry, object[]]>([
    ['nothing is wrong', {}, {}, { quantity: 1 }, []],
    ['a quantity is missing', {}, {}, { quantity: Number.NaN }, [{ kind: 'invalidQuantity' }]],
    ['credits are off', { CreditsEnabled: 'false' }, {}, { quantity: -1 }, [{ kind: 'creditsOff' }]],
    ['the price is too low', { CheckMinPrice: 'true' }, { minPrice: 9 }, { quantity: 1, price: 8.99 }, [{ kind: 'belowMinimum', minimum: 9 }]],
    ['stock runs short', { CheckInventory: 'true' }, { inStock: '2[6U]' }, { quantity: 3 }, [{ kind: 'stock', available: '2[6U]', isRefused: false }]],
    ['stock must suffice', { CheckInventory: 'true', ForceStockCheck: 'true' }, { inStock: 0 }, { quantity: 1 }, [{ kind: 'stock', isRefused: true }]],
  ])('the user learns when %s', async (_, settings, item, entry, expected) =>
    expect(await problems(settings, item, entry)).toMatchObject(expected))

  it('a customer must be chosen', async () => {
    // Without a customer there is nobody to price for, so this is reported before quantity, price
    // and stock are looked at.
    await openDocument({})
    expect(entryProblems(product(1), { quantity: 1 })).toEqual([{ kind: 'noAccount' }])
  })

  it('a product that is there already is asked about, or joins its line at a scan', async () => {
    await open()
    await addLine(product(1), { quantity: 1 })
    expect(entryProblems(product(1), { quantity: 1 })).toMatchObject([{ kind: 'duplicate', merges: false }])
    // A return of goods that are also sold is no duplicate: 1 times -1 is negative, so the two
    // lines count as opposites.
    expect(entryProblems(product(1), { quantity: 1, mode: 'credit' })).toEqual([])
    await set({ UPCAutoAddOne: 'true' })
    expect(entryProblems(product(1), { quantity: 1 })).toMatchObject([{ merges: true }])
    // The line is in cases and the entry in units. Joined, one unit would count as a whole case,
    // so the user is asked instead.
    expect(entryProblems(product(1), { quantity: 1, inUnits: true })).toMatchObject([{ merges: false }])
    // Goes through `setQuantity` with 1 + 1, so there is still one line, now at twice 10.
    await addToLine(lines.records[0].cItemXrefId, 1)
    expect(lines.records).toMatchObject([{ qty: 2, total: 20 }])
  })

  // With 12 to a case "2[6U]" is 2.5 cases. Thirty units use up exactly that and count as short,
  // while 29 leave one unit over. For cases the broken one is ignored: 2 are enough, 3 are not,
  // and "[6U]" cannot supply even 1.
  it.each([['2[6U]', 30, true, true], ['2[6U]', 29, true, false], ['2[6U]', 2, false, false], ['2[6U]', 3, false, true], ['[6U]', 1, false, true]])(
    'stock %s is short of %d (units: %s): %s', (stock, quantity, isUnits, short) => expect(isShort(stock, 12, quantity, isUnits)).toBe(short))
})

it('shows what this customer owes, and not the one before', async () => {
  await set({ ShowBalance: 'true' })
  // 80 less the 30 already paid leaves the 50 expected below. The document has no lines, so its
  // own amount stays 0.
  await addRows('cInvoice', [{ cAccountId: 2000, cInvoiceTypeId: 1, totalAmount: 80, paymentAmount: 30, void: 0 }])
  await open()
  expect(totalsOf()).toMatchObject({ prevBalance: 50, total: 50, totalAmount: 0 })
  // The copy differs only in its number, under which there is no invoice, so the old balance must
  // not linger.
  await setAccount({ ...order.selectedAccount!, cAccountId: 2001 })
  expect(totalsOf().prevBalance).toBe(0)
})

it('names a customer by its own data, and none that is on hold', async () => {
  await set({ CreditHoldStatusValue: '5' })
  await open()
  const account = order.selectedAccount!
  await setAccount({ ...account, email: 'anna@berg.example' })
  // The second customer's address has to replace the first one's, although the head already holds
  // an address by then.
  await setAccount({ ...account, cAccountId: 2001, email: 'other@example.com' })
  expect(order.orderReq).toMatchObject({ cAccountId: 2001, email: 'other@example.com', ShipTo: 'Hof 3\rChur, GR 7000' })
  // The refusal must leave the head as it was, with customer 2001 still in it.
  await expect(setAccount({ ...account, cStatusId: 5 })).rejects.toThrow('Credit Hold')
  expect(order.orderReq.cAccountId).toBe(2001)
})

it('leaves free goods alone', async () => {
  await open()
  // The free line is a copy of an ordinary one under its own number, so that `changeLine` can be
  // aimed at it alone.
  lines.add({ ...(await addLine(product(1), { quantity: 1 })), cItemXrefId: -9, misc: 'FREE', price: 0 })
  // Returns without an error. The quantity simply stays at 1.
  changeLine(-9, { qty: 5 })
  expect(lines.find(-9)?.qty).toBe(1)
})
