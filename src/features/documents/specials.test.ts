/*
 * Checks how promotions price goods and add free ones, on specials and lines built by hand, so no
 * database is needed. Two builders supply defaults and each case overrides what it is about. The
 * first group calls entryPrice directly; the next two go through applySpecials, and the last feeds
 * its results to specialsFollowed with another quantity. One falling counter numbers the added
 * lines for the whole run, so cases compare ids with each other and not with fixed numbers.
 */
import { describe, expect, it } from 'vitest'
import { applySpecials, entryPrice, specialsFollowed, type Special } from './specials'
import type { Line } from './types'

/**
 * The two amounts change meaning with the kind: (4, 10, 9) is a price of 9 from ten on, (5, 10,
 * 15) is 15 percent off from ten on, and (3, 10, 1) is one free for ten. Percentages come off
 * listPrice, 6 here, and not off the line's price of 10.
 */
const special = (cCalculationTypeId: number, amount: number, miscAmount = 0, more: Partial<Special> = {}): Special => ({
  cItemId: 1, cItemSpecialGroupId: null, cCalculationTypeId, amount, miscAmount, listPrice: 6, isInForce: 1, isExcluded: 0,
  isParentExcluded: 0, ...more,
})

describe('the price at which a product enters a document', () => {
  it.each<[string, Special[], number, number]>([
    ['a fixed one', [special(1, 4.5)], 1, 4.5],
    ['that of the special that ends last', [special(1, 4.5), special(2, 10)], 1, 5.4],
    ['none below the quantity', [special(4, 10, 9)], 9, 0],
    ['one from the quantity on', [special(4, 10, 9)], 10, 9],
    ['one for whole pieces only', [special(4, 13, 9)], 12.7, 0],
    ['a percentage from a quantity on', [special(5, 2, 15, { listPrice: 9.9 })], 2, 8.415],
    ['none for a discount that users pick', [special(6, 2), special(3, 1, 1)], 5, 0],
    ['none for an excluded customer', [special(1, 4.5, 0, { isExcluded: 1 })], 1, 0],
    ['none out of season', [special(1, 4.5, 0, { isInForce: 0 })], 1, 0],
  ])('is %s', (_, specials, quantity, price) => expect(entryPrice(specials, quantity)).toBe(price))
})

const line = (cItemId: number, qty: number, more: Partial<Line> = {}): Line => ({
  cItemXrefId: cItemId, cItemId, qty, name: `Item ${cItemId}`, price: 10, origPrice: 10, cUnitTypeId: 1, ItemStatusId: 1, discount: 0,
  miscAmount: 0, misc: '', packSize: 12, cWarehouseId: 1, parentId: 7, total: 0, OrderReqId: 1, itemlinenumber: 1, code: '', upcCode: '', ...more,
})
/**
 * Counts down, so that new ids can't meet the positive ones of the lines built here.
 */
let id = 0
const apply = (lines: Line[], specials: Special[]): Line[] => applySpecials(lines, specials, () => --id)

describe('free goods', () => {
  const buyTen = special(3, 10, 1)
  // 25 / 10 is cut to 2 since both are whole, while 17.5 / 10 is rounded to 2.
  it.each<[string, Line, Special, number]>([
    ['for every full ten', line(1, 25), buyTen, 2],
    ['none for nine', line(1, 9), buyTen, 0],
    ['none for units', line(1, 25, { cUnitTypeId: 2 }), buyTen, 0],
    ['none for the shop of an excluded chain', line(1, 25), { ...buyTen, isParentExcluded: 1 }, 0],
    ['to the nearest for goods that are weighed', line(1, 17.5), buyTen, 2],
  ])('are given %s', (_, bought, offer, quantity) => {
    const free = apply([bought], [offer]).slice(1)
    expect(free.map(({ qty, price }) => [qty, price])).toEqual(quantity ? [[quantity, 0]] : [])
  })
  it('name themselves and leave the stock that the bought goods leave', () => {
    expect(apply([line(1, 25)], [buyTen])[1]).toMatchObject({ name: 'Item 1 (SPECIAL 2 FREE)', misc: 'FREE', parentId: 7 })
  })
  it('are none that a user gives away and marks as free', () => {
    // Its name lacks the "(SPECIAL … FREE)" ending, so the line isn't taken for an earned one and
    // dropped.
    const given = line(1, 1, { misc: 'FREE', price: 0, origPrice: 0 })
    expect(apply([given], [buyTen])).toEqual([{ ...given, hasSpecials: true }])
  })
  it('stay the same lines when nothing changed, and go with what earned them', () => {
    const once = apply([line(1, 25)], [buyTen])
    expect(apply(once, [buyTen])).toEqual(once)
    expect(apply([{ ...once[0], qty: 5 }, once[1]], [buyTen])).toHaveLength(1)
    // 40 / 16 gives 2 full times, and 2 × 1.25 makes 2.5 free. The name shows only the whole part,
    // and the line keeps its id.
    const more = apply([{ ...once[0], qty: 40 }, once[1]], [special(3, 16, 1.25)])
    expect(more[1]).toMatchObject({ cItemXrefId: once[1].cItemXrefId, qty: 2.5, name: 'Item 1 (SPECIAL 2 FREE)' })
  })
})

describe('quantity prices', () => {
  const group = { cItemSpecialGroupId: 3 }
  const offers = [special(4, 10, 9, group), special(4, 10, 4, { ...group, cItemId: 2 })]
  const prices = (lines: Line[], specials = offers): number[] => apply(lines, specials).map(({ price }) => price)

  // The first case counts 6 + 5 = 11, enough for ten; a return of 3 leaves 8, and each line falls
  // back to its origPrice. The weights come to exactly 10, so a sum that is a hair short would
  // lose the price.
  it.each<[string, Line[], number[]]>([
    ['all items of a group together', [line(1, 6), line(2, 5)], [9, 4]],
    ['too few of them', [line(1, 4), line(2, 5)], [10, 10]],
    ['less what comes back', [line(1, 6), line(2, 5), line(2, -3)], [10, 10, 10]],
    ['what is weighed to the gram', [line(1, 0.1), line(2, 8.2), line(1, 1.7)], [9, 4, 9]],
    ['and leave free lines free', [line(1, 12), line(1, 1, { price: 0, origPrice: 0 })], [9, 0]],
    ['and go back to the agreed price', [line(1, 1, { price: 9, origPrice: 8.5 })], [8.5]],
  ])('count %s', (_, lines, expected) => expect(prices(lines)).toEqual(expected))

  it('count a line once, however many specials its item has in the group', () => {
    // Counted once for each special, the 6 would become 12 and wrongly earn a price.
    expect(prices([line(1, 6)], [special(4, 10, 9, group), special(5, 10, 20, group)])).toEqual([10])
  })
  it('need a group, and take the lowest price, to four places', () => {
    // Without a group no quantity is counted at all, so even 50 pieces stay at 10.
    expect(prices([line(1, 50)], [special(4, 10, 9)])).toEqual([10])
    expect(prices([line(1, 50)], [special(4, 10, 9, group), special(5, 10, 15, { ...group, listPrice: 9.9 })])).toEqual([8.415])
    expect(prices([line(1, 50)], [special(5, 10, 8, { ...group, listPrice: 64.6 })])).toEqual([59.432])
  })
})

describe('after a quantity has changed', () => {
  const group = { cItemSpecialGroupId: 3 }
  const offers = [special(4, 10, 9, group), special(3, 10, 1)]
  // Only priced lines get the new quantity; free ones have to be reckoned from them.
  const follow = (lines: Line[], qty: number, specials = offers): unknown[] =>
    specialsFollowed(lines.map((one) => (one.price ? { ...one, qty } : one)), specials, () => --id).map((one) => [one.qty, one.price])
  const ordered = (more: Partial<Line> = {}): Line[] => apply([line(1, 20, { basePrice: 10, ...more })], offers)

  // At 9 the free line goes before the group is counted; its 2 pieces would otherwise lift the sum
  // to 11 and keep the price of 9. A typed price is known by price equal to origPrice with no
  // basePrice, and its line still earns free goods. With no specials left, nothing is reckoned, so
  // the 9 and the 2 free pieces stay at a quantity of 5.
  it.each<[string, Line[], number, Special[], unknown[]]>([
    ['free goods shrink with what earned them', ordered(), 10, offers, [[10, 9], [1, 0]]],
    ['they go, and the price for ten with them', ordered(), 9, offers, [[9, 10]]],
    ['both come back', specialsFollowed(ordered().slice(0, 1), offers, () => --id), 20, offers, [[20, 9], [2, 0]]],
    ['a price that was typed since stays', [{ ...ordered()[0], price: 8, origPrice: 8, basePrice: undefined }], 10, offers, [[10, 8], [1, 0]]],
    ['what an offer gave that is over stays', ordered(), 5, [], [[5, 9], [2, 0]]],
    ['nothing comes to a line that had no specials', [line(1, 1)], 20, offers, [[20, 10]]],
  ])('%s', (_, lines, qty, specials, expected) => expect(follow(lines, qty, specials)).toEqual(expected))
})
