/*
 * Tests the price commands through `handleRequest`, from the stored rows to the finished result,
 * and the two pure calculations, `assignedLevel` and `discountSteps`, directly. Each test starts
 * with a freshly opened company and adds the rows it needs. Several tests change settings or rows
 * halfway, so the order of their steps is part of what they check.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { config } from '../../../config'
import { handleRequest } from '../../../framework/commands'
import { database } from '../../../framework/dataAccess'
import { addRows } from '../../../testing/memoryDatabase'
import { load } from '../../../framework/zorRovo'
import { openDocument } from '../saving/opening'
import '../screens'
import { forgetSettings, openCompany, set } from '../../../testing/company'
import { user } from '../../../testing/user'
import { assignedLevel } from './priceData'
import { CANCEL, discountSteps } from './priceChoiceData'

beforeEach(openCompany)
afterEach(forgetSettings)

// Group 1 goes by the quantity. The higher groups get their level even without a full case.
it.each([[1, false, 1], [1, true, 2], [5, false, 3], [7, false, 2]])('group %d, full case %s: level %d', (group, isFullCase, level) =>
  expect(assignedLevel(group, isFullCase)).toBe(level))

describe('discount steps', () => {
  // The counts include the list price row and Cancel: 20 steps of 1% make 22 rows, 12 steps of 5%
  // make 14.
  it.each<[string, number, number, number, [string, number]]>([
    ['of 1% down to the lowest price', 10, 8, 22, ['20% Discount', 8]],
    ['of 5% for more than half', 10, 4, 14, ['60% Discount', 4]],
    ['that there are none of', 10, 10, 2, ['0 - List Price', 10]],
    ['that there are none of without a lowest price', 10, 0, 2, ['0 - List Price', 10]],
    ['of a product without a price', 0, 0, 2, ['0 - List Price', 0]],
  ])('go %s', (_, listPrice, minPrice, count, last) => {
    const steps = discountSteps(listPrice, minPrice)
    expect(steps).toHaveLength(count)
    // The row before Cancel is the deepest discount, or the list price itself where there are no
    // steps.
    expect([steps.at(-2)!.name, steps.at(-2)!.price]).toEqual(last)
    expect(steps.at(-1)!.price).toBe(CANCEL)
  })
})

it('offers the levels of an item, and of the groups that belong with the customer\'s', async () => {
  // Level 4 is inactive itself but has an active price for the item, and is still offered. Level 1
  // is the reverse: its price has ended, so it is left out.
  await addRows('cItemPriceLevel', [{ cItemPriceLevelId: 1, name: 'Ended' }, { cItemPriceLevelId: 2, name: 'Case' }, { cItemPriceLevelId: 4, name: 'Low', active: 0 }])
  await addRows('cItemPriceLevelXref', [[1, 7, 0], [2, 8, 1], [4, 9, 1]].map(([cItemPriceLevelId, price, active]) =>
    ({ cItemPriceLevelId, cItemId: 1, price, active })))
  // The customer will join group 1 only. Group 2 comes along because its name begins with the same
  // word, whatever its capitals; Bars does not.
  await addRows('cCustomerGroup', [{ cCustomerGroupId: 1, name: 'Shops - A' }, { cCustomerGroupId: 2, name: 'shops B' }, { cCustomerGroupId: 3, name: 'Bars' }])
  await addRows('cCustomerGroupPrice', [1, 2, 3].map((cCustomerGroupId) => ({ cCustomerGroupId, cItemId: 1, newPrice: cCustomerGroupId })))
  const asked = { cItemId: 1, cAccountId: 2000 }
  // Asked before the customer has a group, and before the setting that adds Cancel, so the list is
  // really empty.
  expect(await handleRequest('getCustPriceLevels', asked)).toEqual([])
  await addRows('cCustomerGroupAccountXref', [{ cCustomerGroupId: 1, cAccountId: 2000 }])
  expect(await handleRequest('getCustPriceLevels', asked)).toEqual([{ name: 'shops B', price: 2 }, { name: 'Shops - A', price: 1 }])
  await set({ ShowOtherMinPrice: 'true' })
  expect(await handleRequest('getItemPriceLevels', asked)).toEqual(
    [{ name: 'Case', price: 8, tier: 1 }, { name: 'Low', price: 9, tier: 3 }, { name: 'Cancel', price: CANCEL }])
  // Screens that show products ask for them by the product alone.
  await openDocument({ cAccountId: 2000 })
  const { getPriceLevels } = await load('PriceLevels')
  await getPriceLevels(1)
  // The same call now shows the prices of the customer's groups instead of the item's levels,
  // because the company is one that prices by group.
  await set({ cAccountId: config.orderAccounts.customerGroupPriceLevels[0] })
  await getPriceLevels(1)
  expect(user.offered).toEqual([['Case ($8.00)', 'Low ($9.00)', 'Cancel'], ['shops B ($2.00)', 'Shops - A ($1.00)', 'Cancel']])
  // The customer is in group 1, so less than a case asks for level 1, whose price has ended: 0. A
  // full case asks for level 2, which costs 8.
  expect(await handleRequest('getAssignedPriceLevel', { ...asked, isFullCase: false })).toBe(0)
  expect(await handleRequest('getAssignedPriceLevel', { ...asked, isFullCase: true })).toBe(8)
})

it('looks up single prices, 0 for none', async () => {
  // Product 2 has an empty agreed price. The parent's price for it is therefore 0, while the list
  // of customer prices falls back to the list price of 10.
  await addRows('cCustomerTemplate', [{ cAccountId: 1900, cItemId: 1, CurrentPrice: 6, active: 1 }, { cAccountId: 1900, cItemId: 2, CurrentPrice: '', active: 1 }])
  await database.setData(`UPDATE cItem SET minPrice = 5 WHERE cItemId = 1`)
  // Gives the existing account the number that the rows above refer to, so that `refNumber` leads
  // to them.
  await database.setData(`UPDATE cAccount SET refNumber = 'K1', cAccountId = 1900 WHERE cAccountId = 2000`)
  expect(await handleRequest('getParentCurrentTemplatePrice', { cItemId: 1, parentId: 1900 })).toBe(6)
  expect(await handleRequest('getParentCurrentTemplatePrice', { cItemId: 2, parentId: 1900 })).toBe(0)
  expect(await handleRequest('getItemMinPriceById', { cItemId: 1 })).toBe(5)
  expect(await handleRequest('getCustomerPrices', { refNumber: 'K1' })).toEqual([{ Id: 1, code: 6 }, { Id: 2, code: 10 }])
  // The list price is 10, so the amounts off run from 5% = 0.50 to 50% = 5.
  expect((await handleRequest('get5_50Discounts', { cItemId: 1 })).map(({ price }) => price)).toEqual([0.5, 1, 1.5, 2, 2.5, 3, 3.5, 4, 4.5, 5])
  expect(await handleRequest('getMinPriceLevels', { cItemId: 77 })).toEqual([])
})

it('offers the discounts that a customer may get today', async () => {
  // Running and active, so each special below differs only in the one thing it is there to test.
  const offer = { cItemId: 1, startDate: '2020-01-01', endDate: '2999-01-01', active: 1, amount: 2 }
  await addRows('cItemSpecial', [
    { ...offer, cItemSpecialId: 1, cCalculationTypeId: 6, name: 'Named' }, { ...offer, cItemSpecialId: 2, cCalculationTypeId: 2, name: 'Percent' },
    { ...offer, cItemSpecialId: 3, cCalculationTypeId: 6, name: 'Excluded' }, { ...offer, cItemSpecialId: 4, cCalculationTypeId: 6, name: 'Over', endDate: '2020-01-02' },
    { ...offer, cItemSpecialId: 5, cCalculationTypeId: 1, name: 'Price' },
  ])
  await addRows('cItemSpecialExclude', [{ cItemSpecialId: 3, cAccountId: 2000, active: 1 }])
  const names = async (cAccountId: number) => (await handleRequest('getItemSpecialDiscount', { cItemId: 1, cAccountId })).map(({ name }) => name)
  // Excluded is barred for this account, Over has ended, and Price is of a kind that the discount
  // picker doesn't offer.
  expect(await names(2000)).toEqual(['Named', 'Percent'])
  // The exclusion holds for account 2000 alone, so it falls away here. The percentage is not
  // offered without a customer.
  expect(await names(0)).toEqual(['Named', 'Excluded'])
  expect(await handleRequest('getItemSpecialPrice', { cItemId: 1, cAccountId: 2000, quantity: 1 })).toBe(2)
})
