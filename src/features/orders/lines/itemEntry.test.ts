/*
 * Enters products into documents on a memory database and checks what becomes of them: the price
 * and where it comes from, the sign of the quantity, the problems told beforehand, and whether a
 * product joins a line that is there. Most tests set the company's settings, open a document of
 * some type, and then call the functions of itemEntry that the entry fields rely on. The results
 * are read from the returned line or from the document's shared lines.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { Product } from '../../../database/models'
import { addRows } from '../../../testing/memoryDatabase'
import { localDay } from '../../../framework/values'
import { openDocument } from '../saving/opening'
import type { Line } from '../../documents/types'
import { forgetSettings, openCompany, product, set } from '../../../testing/company'
import { addLine, entryProblems, isShort, joinLine, lineToJoin, type Entry } from './itemEntry'
import { lines } from '../document/lines'

beforeEach(openCompany)
afterEach(forgetSettings)

const open = (OrderTypeId = 1): Promise<void> => openDocument({ OrderTypeId, cAccountId: 2000 })

describe('a line', () => {
  // Each row has the document type, the settings, what differs on product 1, the entry, and the
  // fields of the line to compare. The product costs 10 for a case of 12, so 6 single units come
  // to 5. The extra amount counts per case: 2 × (1200.50 + 0.25) = 2401.50. Goods that come back
  // are negative on an order, but on a credit −3 becomes 3, as the document itself already says
  // that they return.
  it.each<[string, number, Record<string, string>, Partial<Product>, Entry, Partial<Line>]>([
    ['the typed price', 1, {}, {}, { quantity: 2, price: 9 }, { qty: 2, price: 9, origPrice: 9, ItemStatusId: 1, cUnitTypeId: 1 }],
    ['the amounts of a listed product', 1, {}, { price: '$1,200.50', miscAmount: '$0.25' }, { quantity: 2 }, { price: 1200.5, total: 2401.5 }],
    ['four places in its price', 1, {}, { price: '$0.125' }, { quantity: 1000 }, { price: 0.125, total: 125 }],
    ['the forced price', 1, {}, { priceLock: 1 }, { quantity: 2, price: 9 }, { price: 10 }],
    ['a mark above the lowest price', 1, { CheckMinPrice: 'true' }, { minPrice: 9 }, { quantity: 1 }, { name: 'Product 1 (*)' }],
    ['single units', 1, {}, {}, { quantity: 6, inUnits: true }, { cUnitTypeId: 2, total: 5 }],
    ['goods that come back', 1, {}, {}, { quantity: 5, mode: 'credit' }, { qty: -5, ItemStatusId: 4 }],
    ['single units that come back', 1, { CreditDefaultUnits: 'true' }, {}, { quantity: -6 }, { cUnitTypeId: 2, total: -5 }],
    ['a positive quantity on a credit', 4, {}, {}, { quantity: -3 }, { qty: 3, ItemStatusId: 4 }],
    ['free goods', 2, { Warehouse2Id: '5' }, {}, { quantity: 1, mode: 'free' }, { price: 0, cWarehouseId: 5, name: 'Product 1 (rack_free)' }],
    ['the invoice of a return', 6, {}, { note: 'INV7' }, { quantity: 1 }, { misc: 'INV7' }],
  ])('has %s', async (_, type, settings, item, entry, expected) => {
    await set(settings)
    await open(type)
    await addLine(product(1, item), entry)
    expect(lines.records[0]).toMatchObject(expected)
  })

  const reasonsAndSpecials = { ShowReasonCodes: 'true', AutoApplySpecials: 'true' }
  // This cAccountId is a setting of the company; the customer of the document stays 2000.
  const every = { ...reasonsAndSpecials, cAccountId: '1430' }
  /** One source decides, even when it has no price. The level is 7 for single cases and 6 for a dozen, the chain pays 12, the special is 9. */
  it.each<[string, Record<string, string>, number, Entry, number]>([
    ['its customer\'s level', every, 1, { quantity: 1 }, 7],
    ['the level of full cases', every, 1, { quantity: 12 }, 6],
    ['the same when they come back', every, 1, { quantity: 12, mode: 'credit' }, 6],
    ['its own price where the level has none', every, 2, { quantity: 1 }, 10],
    ['the chain\'s price before a special', reasonsAndSpecials, 1, { quantity: 1 }, 12],
    ['its own price where the chain has none', reasonsAndSpecials, 2, { quantity: 1 }, 10],
    ['the special', { AutoApplySpecials: 'true' }, 1, { quantity: 1 }, 9],
    ['the same when it comes back', { AutoApplySpecials: 'true' }, 1, { quantity: 1, mode: 'credit' }, 9],
    ['the typed price below the special', { AutoApplySpecials: 'true' }, 1, { quantity: 1, price: 8.5 }, 8.5],
    ['its own price where specials come with the end of the order', {}, 1, { quantity: 1 }, 10],
    ['nothing as free goods', every, 1, { quantity: 1, mode: 'free' }, 0],
  ])('costs %s', async (_, settings, item, entry, price) => {
    // Level 1 costs 8 − 1 = 7 and level 2 costs 8 − 2 = 6. Only product 1 has these rows, so
    // product 2 shows what happens when the level has no price.
    await addRows('cItemPriceLevelXref', [1, 2].map((level) => ({ cItemPriceLevelId: level, cItemId: 1, price: 8 - level, active: 1 })))
    await addRows('cCustomerTemplate', [{ cAccountId: 1900, cItemId: 1, CurrentPrice: 12 }])
    // Both products have a special at 9. Where product 2 still costs 10, the special was passed
    // over and not missing.
    await addRows('cItemSpecial', [1, 2].map((cItemId) => (
      { cItemId, cCalculationTypeId: 4, amount: 1, miscAmount: 9, startDate: '2020-01-01', endDate: '2999-01-01', active: 1 })))
    await set(settings)
    await open()
    const line = await addLine(product(item, { inSpecial: 1 }), entry)
    expect([line.price, line.origPrice]).toEqual([price, price])
  })

  /** Documents that sell nothing: an RMA, a purchase, a transfer, a count. Credits are reckoned like sales. */
  it.each([[6, 48.05], [10, 48.05], [11, 48.05], [13, 48.05], [4, 40.85], [3, 40.85]])('on a document of type %d costs %d', async (type, price) => {
    // The special is valid for every type in the table, so 48.05 means that the document left it
    // aside.
    await addRows('cItemSpecial', [{ cItemId: 1, cCalculationTypeId: 1, amount: 40.85, startDate: '2020-01-01', endDate: '2999-01-01', active: 1 }])
    await set({ AutoApplySpecials: 'true' })
    await open(type)
    expect((await addLine(product(1, { inSpecial: 1, price: 48.05 }), { quantity: 1 })).price).toBe(price)
  })

  /** Far enough apart for the day to be another one in one of them, whatever the time. */
  it.each(['Pacific/Kiritimati', 'Pacific/Pago_Pago'])('costs what the special of the day there says, in %s', async (zone) => {
    vi.stubEnv('TZ', zone)
    // Read after the zone is set, because the special is valid on this one day only. The zones are
    // 14 hours ahead of UTC and 11 behind it; a lookup by another zone's day would miss the
    // special.
    const today = localDay()
    await addRows('cItemSpecial', [{ cItemId: 1, cCalculationTypeId: 1, amount: 9, startDate: today, endDate: today, active: 1 }])
    await set({ AutoApplySpecials: 'true' })
    await open()
    expect((await addLine(product(1, { inSpecial: 1 }), { quantity: 1 })).price).toBe(9)
    vi.unstubAllEnvs()
  })
})

describe('before a product is added', () => {
  // Asks about a product without adding it, so no line exists that could make it a duplicate.
  const problems = async (settings: Record<string, string>, item: Partial<Product>, entry: Entry, type = 1) => {
    await set(settings)
    await open(type)
    return entryProblems(product(1, item), entry)
  }
  // Stock of 2[6U] is two cases and six single units, too little for 3 cases. isRefused separates
  // a shortage the user is only told about from one that bars the product, which ForceStockCheck
  // brings about.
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
    await openDocument({})
    // The whole list is compared: without a customer this is the one problem reported.
    expect(entryProblems(product(1), { quantity: 1 })).toEqual([{ kind: 'noAccount' }])
  })

  // The lowest price has a fifth decimal place. Compared as they stand, 9.9944 would be below
  // 9.99441; at four places they are equal.
  it('a listed price is no less than a looked-up one', async () =>
    expect(await problems({ CheckMinPrice: 'true' }, { price: '$9.9944', minPrice: 9.99441 }, { quantity: 1 })).toEqual([]))

  // Loose units don't make up a case: [6U] is short of one case, and 2[6U] is enough for 2 cases
  // but not for 3.
  it.each([['2[6U]', 30, true, true], ['2[6U]', 29, true, false], ['2[6U]', 2, false, false], ['2[6U]', 3, false, true], ['[6U]', 1, false, true]])(
    'stock %s is short of %d (units: %s): %s', (stock, quantity, isUnits, short) => expect(isShort(stock, 12, quantity, isUnits)).toBe(short))
})

describe('a product that is there already', () => {
  const sold = { quantity: 1 }
  const credit: Entry = { quantity: 1, mode: 'credit' }
  const free: Entry = { quantity: 1, mode: 'free' }
  const units = { quantity: 1, inUnits: true }
  // With these settings a second sale joins its line, where without them the user is asked; the
  // first and fourth rows differ in nothing else.
  const scans = { UPCAutoAddOne: 'true', Warehouse2Id: '5' }
  /** The quantities after the second product: one for a line that was joined. `asked`: the user decides. */
  it.each<[string, number, Record<string, string>, Entry, Entry, number[] | 'asked']>([
    ['is asked about', 1, {}, sold, sold, 'asked'],
    ['stands beside its return', 1, {}, sold, credit, [1, -1]],
    ['is asked about beside its return where the company wants it', 1, { cAccountId: '1241' }, sold, credit, 'asked'],
    ['joins its line at a scan', 1, scans, sold, sold, [2]],
    ['joins what came back before', 1, scans, credit, credit, [-2]],
    ['joins a credit, whatever the sign', 4, scans, { quantity: 2 }, { quantity: -3 }, [5]],
    ['joins its line in a count', 13, {}, sold, { quantity: 3 }, [4]],
    ['adds parts of a case exactly', 1, scans, { quantity: 1.1 }, { quantity: 2.2 }, [3.3]],
    ['is not given away at the price of what is sold', 1, scans, sold, free, 'asked'],
    ['joins what was given away before', 1, scans, free, free, [2]],
    ['does not lose the price that was typed for more of it', 1, scans, sold, { quantity: 1, price: 9 }, 'asked'],
    ['is no case when it is a single unit', 1, scans, sold, units, 'asked'],
  ])('%s', async (_, type, settings, first, second, expected) => {
    await set(settings)
    await open(type)
    await addLine(product(1), first)
    const isAsked = entryProblems(product(1), second).some(({ kind }) => kind === 'duplicate')
    expect(isAsked).toBe(expected === 'asked')
    // Nothing is added for a duplicate, since the user's answer decides what happens.
    if (isAsked) return
    // The line to join is looked up first and a new one added only if there is none: [2] is one
    // line that grew, [1, -1] two lines.
    const line = lineToJoin(product(1), second)
    await (line ? joinLine(line, product(1), second) : addLine(product(1), second))
    expect(lines.records.map(({ qty }) => qty)).toEqual(expected)
  })

  it('is returned by invoice', async () => {
    await set(scans)
    await open(6)
    await addLine(product(1, { note: 'INV7' }), sold)
    // The note of a returned product is kept in the line's misc. Another invoice number finds no
    // line to join, so its goods get a line of their own.
    expect(['INV7', 'INV8'].map((note) => lineToJoin(product(1, { note }), sold)?.misc)).toEqual(['INV7', undefined])
  })

  it('stays free when more of it is given, whatever the customer\'s price', async () => {
    // A price of 7 that a sale would get, so that a joined line which looked up its price again
    // would no longer be free.
    await addRows('cItemPriceLevelXref', [{ cItemPriceLevelId: 1, cItemId: 1, price: 7, active: 1 }])
    await set({ ...scans, cAccountId: '1430' })
    await open()
    await joinLine(await addLine(product(1), free), product(1), free)
    expect(lines.records).toMatchObject([{ qty: 2, price: 0 }])
  })

  it('fills the line that a template keeps for it, at that line\'s price, unless it comes back', async () => {
    await open()
    // A line as a template keeps it: quantity 0 and a negative id. It doesn't count as a
    // duplicate. Its price of 8 differs from the product's 10 to show which one is kept, and its
    // unit type changes to that of the entry: 2 cases × 8 = 16.
    lines.load([{ ...(await addLine(product(1), sold)), cItemXrefId: -1, qty: 0, price: 8, origPrice: 8, basePrice: 8, cUnitTypeId: 2 }])
    expect(entryProblems(product(1), sold)).toEqual([])
    expect(lineToJoin(product(1), credit)).toBeUndefined()
    await joinLine(lineToJoin(product(1), sold)!, product(1), { quantity: 2 })
    expect(lines.records).toMatchObject([{ qty: 2, price: 8, cUnitTypeId: 1, total: 16 }])
  })

  // On types 1 and 4 misc holds the pieces added so far, 2 and then 2 + 1 = 3; on type 13 it stays
  // empty.
  it.each([[1, [2, 3]], [4, [2, 3]], [13, ['', '']]])(
    'tells its pieces where goods are weighed, also on a line that a template keeps for it: type %i', async (type, pieces) => {
      await set({ ...scans, OrderShowWeightCol: 'true' })
      await open(type)
      lines.load([{ ...(await addLine(product(1), sold)), cItemXrefId: -1, qty: 0, misc: '' }])
      const told = []
      for (const quantity of [2, 1]) {
        // The first round fills the template's empty line, the second adds to a line that has a
        // quantity. The line is read from the document anew each time.
        await joinLine(lines.records[0], product(1), { quantity })
        told.push(lines.records[0].misc)
      }
      expect(told).toEqual(pieces)
    })

  it('is asked for stock once, or counted with every scan where stock must suffice', async () => {
    await set({ ...scans, CheckInventory: 'true' })
    await open()
    await addLine(product(1), { quantity: 3 })
    // The line already takes all 3 in stock, yet one more raises no problem, as the stock was
    // asked about with the first entry.
    expect(entryProblems(product(1, { inStock: 3 }), sold)).toEqual([])
    await set({ ForceStockCheck: 'true' })
    // Now the line's quantity counts too: 3 + 1 = 4 is more than 3. The new piece alone would have
    // fitted.
    expect(entryProblems(product(1, { inStock: 3 }), sold)).toMatchObject([{ kind: 'stock', isRefused: true }])
  })
})
