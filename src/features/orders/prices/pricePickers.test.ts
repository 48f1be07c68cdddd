/*
 * Drives the price, discount and name pickers against an in-memory database, with a scripted user
 * in place of the pop-ups. `user.picks` and `user.types` say what that user does; `user.offered`,
 * `user.marked` and `user.read` tell what was shown. Before each test a company and an order are
 * opened and one line of two pieces is added, so the tests start from a line that costs 10.
 * Settings are forgotten after each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { config } from '../../../config'
import { addRows } from '../../../testing/memoryDatabase'
import { keyPad } from '../../../ui'
import { setOrder } from '../document/document'
import { openDocument } from '../saving/opening'
import { addLine } from '../lines/itemEntry'
import { lines } from '../document/lines'
import { forgetSettings, openCompany, product, set } from '../../../testing/company'
import { user } from '../../../testing/user'
import { allowedPrice, createPricePickers, nameWith, pickDiscount, pickName } from './pricePickers'

// The order of the steps matters: the document needs an open company, and the line needs an open
// document.
beforeEach(async () => {
  await openCompany()
  // Hands the typed text to the picker at once. The picker doesn't wait for the price that follows
  // from it, which is why tests that type a price check it inside `vi.waitFor`.
  vi.spyOn(keyPad, 'showCalc').mockImplementation((entered) => void entered?.(user.types!))
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  await addLine(product(1), { quantity: 2 })
})
afterEach(forgetSettings)

/**
 * A function, not a constant, so that each check reads the line as it is at that moment.
 */
const line = () => lines.records[0]
async function pickPrice(picks: string, types = ''): Promise<void> {
  // Sets both answers each time, so that text typed for an earlier pick can't carry over.
  Object.assign(user, { picks, types })
  await createPricePickers({ offersOther: true }).pickPrice(line())
}

describe('price levels', () => {
  beforeEach(async () => {
    await addRows('cItemPriceLevel', [{ cItemPriceLevelId: 1, name: 'Gold' }, { cItemPriceLevelId: 2, name: 'List' }])
    await addRows('cItemPriceLevelXref', [[1, 8.5], [2, 10]].map(([cItemPriceLevelId, price]) => ({ cItemPriceLevelId, cItemId: 1, price, active: 1 })))
    // `ShowOtherMinPrice` does two things here: it adds the Cancel row to the levels, and it lets
    // the picker put Other before that row.
    await set({ ShowPriceLevels: 'true', ShowOtherMinPrice: 'true' })
  })

  // Text that is no number, Cancel, and a pick that matches no row all leave the price at 10.
  it.each<[string, string, number]>([
    ['Gold ($8.50)', '', 8.5],
    ['Other', '7.25', 7.25],
    ['Other', 'much', 10],
    ['Cancel', '', 10],
    ['nothing', '', 10],
  ])('%s %s: the line costs %d', async (picks, types, price) => {
    await pickPrice(picks, types)
    // List is marked because its price equals the line's present 10.
    expect([user.offered, user.marked]).toEqual([[['Gold ($8.50)', 'List ($10.00)', 'Other', 'Cancel']], 'List ($10.00)'])
    await vi.waitFor(() => expect(line()).toMatchObject({ price, origPrice: price, total: 2 * price }))
  })

  it('are all that the list of all lines offers', async () => {
    // Without `offersOther` the setting alone doesn't bring the Other row; only Cancel remains of
    // it.
    await createPricePickers().pickPrice(line())
    expect(user.offered).toEqual([['Gold ($8.50)', 'List ($10.00)', 'Cancel']])
  })

  // Product 2 has no levels, so the list holds nothing but its Cancel row. The picker counts that
  // as empty and shows no list: it goes to the keypad, or tells the user that nothing was found.
  it.each([['1', 'true', [], 7.25], ['2', '', ['no_rec_fnd'], 10]])(
    'of a product that has none: user %s types the price where it may be changed, and else learns of it', async (userId, OrderUpdatePrices, read, price) => {
      await set({ userId, OrderUpdatePrices })
      await addLine(product(2), { quantity: 1 })
      user.types = '7.25'
      await createPricePickers().pickPrice(lines.records[1])
      await vi.waitFor(() => expect([user.offered, user.read, lines.records[1].price]).toEqual([[], read, price]))
    })

  it('stay closed for a locked price and a document that stands', async () => {
    user.picks = 'Gold ($8.50)'
    // The lock is set on a copy, so the stored line stays open to change and the second attempt is
    // stopped by the document alone. The pick is one that would have given 8.50 had a list opened.
    await createPricePickers().pickPrice({ ...line(), priceLock: 1 })
    setOrder({ bReadOnly: true })
    await pickPrice('Gold ($8.50)')
    await pickDiscount(line())
    expect([user.offered, line().price]).toEqual([[], 10])
  })

  it('never go below the lowest price that may be given', async () => {
    await addRows('cItem', [{ cItemId: 8, minPrice: 9 }])
    await addRows('cItemPriceLevelXref', [{ cItemPriceLevelId: 1, cItemId: 8, price: 8.5, active: 1 }])
    await set({ CheckMinPrice: 'true' })
    const { cItemXrefId } = await addLine(product(8), { quantity: 1 })
    user.picks = 'Gold ($8.50)'
    // The level's 8.50 lies below the lowest price of 9. The refusal comes out of `pickPrice`
    // itself, and the line keeps its 10.
    await expect(createPricePickers().pickPrice(lines.find(cItemXrefId)!)).rejects.toThrow('$9.00')
    expect(lines.find(cItemXrefId)!.price).toBe(10)
  })
})

describe('discounts', () => {
  // 15% of 10 is 1.50 off each piece, so two pieces cost 2 × 8.50 = 17. `misc` keeps the
  // percentage, and None empties it again.
  it.each<[string, object]>([
    ['15% Discount ($1.50)', { discount: 1.5, misc: 15, total: 17 }],
    ['None', { discount: 0, misc: '', total: 20 }],
  ])('of fixed percentages: %s', async (picks, expected) => {
    await set({ cAccountId: '1432' })
    user.picks = picks
    await pickDiscount(line())
    // Ten percentages and the None row.
    expect(user.offered[0]).toHaveLength(11)
    expect(line()).toMatchObject(expected)
  })

  it('of specials: a percentage is one of the line\'s own price', async () => {
    await addRows('cItemSpecial', [{
      cItemSpecialId: 5, cItemId: 1, name: 'Autumn', amount: 10, cCalculationTypeId: 2, startDate: '2020-01-01', endDate: '2999-01-01', active: 1,
    }])
    await set({ ShowDiscountLevels: 'true' })
    // Moves the line away from the list price, to show which of the two counts: 10% of 8 is 0.80,
    // where 10% of the list price would be 1.00. The total is 2 × 7.20 = 14.40, and `misc` holds
    // the special's id.
    lines.change(line().cItemXrefId, { price: 8 })
    user.picks = 'Autumn ($0.80)'
    await pickDiscount(line())
    expect(line()).toMatchObject({ discount: 0.8, misc: 5, total: 14.4 })
  })
})

it('gives free goods the name of whoever gives them', async () => {
  lines.change(line().cItemXrefId, { name: 'Ale (Free)' })
  user.picks = 'rack_free'
  await pickName(line())
  expect(line().name).toBe('Ale (rack_free)')
  // Option 4 adds no brackets of its own. The old ones go, and the space before them stays.
  expect(nameWith('Ale 6 x 1 (Free)', { Id: 4, name: 'Any' })).toBe('Ale 6 x 1 ')
})

describe('prices with a reason', () => {
  // A typed price stands from the smaller of agreed price and tier upwards. In the second row 7 is
  // below 9.5, so the smallest of 9.5, 9 and 10 is taken. A last price of 0 is left out of that
  // comparison, or it would win each time.
  it.each<[string, number, number, Partial<typeof usual>, number]>([
    ['a price above the reference tier stands', 9.5, 9, {}, 9.5],
    ['below it, the smallest of tier, last and agreed price comes instead', 7, 9.5, {}, 9],
    ['a customer who never bought has no last price', 7, 9.5, { lastprice: 0 }, 9.5],
    ['an agreed price below the tier may be given again', 8, 9, { origPrice: 8 }, 8],
    ['on sale every price stands', 7, 9, { inSpecial: 1 }, 7],
  ])('%s', (_, typed, tier, more, expected) => expect(allowedPrice(typed, tier, { ...usual, ...more })).toBe(expected))
  // May stand below the table that uses it, because the test callbacks run only after this block
  // has been read to its end.
  const usual = { origPrice: 10, lastprice: 9, inSpecial: 0 }

  it('are done once there is a reason, or the third tier is given', async () => {
    await addRows('cItemPriceLevel', [1, 2, 3].map((cItemPriceLevelId) => ({ cItemPriceLevelId, name: `Tier ${cItemPriceLevelId}` })))
    // Gives 9.004, 8.004 and 7.004: prices finer than a cent must survive the pick, or the line
    // could not be matched with its tier.
    await addRows('cItemPriceLevelXref', [1, 2, 3].map((level) => ({ cItemPriceLevelId: level, cItemId: 1, price: 10.004 - level, active: 1 })))
    await set({ ShowReasonCodes: 'true', ShowPriceLevels: 'true' })
    const pickers = createPricePickers()
    await pickers.pickPrice(line())
    const [first, , third] = pickers.tiers.choices
    await pickers.chooseTier(first)
    expect([line().price, pickers.mayFinish()]).toEqual([9.004, false])
    pickers.chooseReason(9)
    expect([line().ItemStatusId, pickers.mayFinish()]).toEqual([9, true])
    // Replaces reason 9 first, so that it isn't what lets the line finish at the third tier's
    // price.
    pickers.chooseReason(1)
    await pickers.chooseTier(third)
    expect([line().price, pickers.mayFinish()]).toEqual([7.004, true])
  })

  it('keep their places when the first has ended and the second costs less than before: the third is still the lowest that may be typed', async () => {
    await addRows('cItemPriceLevel', [1, 2, 3, 4].map((cItemPriceLevelId) => ({ cItemPriceLevelId, name: `Tier ${cItemPriceLevelId}` })))
    // The first tier has only an ended price, and the second has an ended 8.50 beside its present
    // 8.
    await addRows('cItemPriceLevelXref', [[1, 9, 0], [2, 8.5, 0], [2, 8, 1], [3, 7, 1], [4, 6, 1]].map(
      ([cItemPriceLevelId, price, active]) => ({ cItemPriceLevelId, cItemId: 1, price, active })))
    await set({ ShowReasonCodes: 'true', ShowPriceLevels: 'true', cAccountId: config.accounts.vandrel[1] })
    const pickers = createPricePickers()
    await pickers.pickPrice(line())
    // The choices start at the second tier, yet each keeps its own place. Counted by position,
    // Tier 4 would be the third.
    expect(pickers.tiers.choices.map((tier) => [tier.name, pickers.isTierOff(tier)])).toEqual([['Tier 2', true], ['Tier 3', false], ['Tier 4', false]])
    // 6.50 is below the third tier's 7, so the price is raised to 7. That is the third tier's
    // price, so no reason is needed.
    await pickers.enterPrice(6.5)
    expect([line().price, pickers.mayFinish()]).toEqual([7, true])
  })
})
