/*
 * Adds one line to a document under four company settings and checks which of its amounts are
 * picked, typed or only shown. Every case then asks the same of a copy with a price lock, where
 * nothing may be changed whatever the settings say.
 */
import { afterEach, beforeAll, expect, it } from 'vitest'
import { openDocument } from '../saving/opening'
import { discountEntry } from '../prices/pricePickers'
import { forgetSettings, openCompany, product, set } from '../../../testing/company'
import { addLine } from './itemEntry'
import { priceEntry, typesOtherAmounts } from './lineEditing'

beforeAll(openCompany)
afterEach(forgetSettings)

it.each<[string, Record<string, string>, price: string, discount: string, unitPrice: boolean]>([
  ['typed amounts', {}, 'typed', 'typed', true],
  ['prices picked down to the lowest', { ShowMinPriceLevels: 'true' }, 'picked', 'typed', true],
  ["the product's own levels", { ShowPriceLevels: 'true' }, 'picked', 'shown', false],
  ["the product's own discounts", { ShowDiscountLevels: 'true' }, 'typed', 'picked', true],
])('changes amounts as the company has it: %s', async (_, settings, ...expected) => {
  // Typing is allowed in all four cases, so the level settings alone make the difference between
  // them.
  await set({ OrderUpdatePrices: 'true', ...settings })
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  const line = await addLine(product(1), { quantity: 1 })
  expect([priceEntry(line), discountEntry(line), typesOtherAmounts(line)]).toEqual(expected)
  const locked = { ...line, priceLock: 1 }
  expect([priceEntry(locked), discountEntry(locked), typesOtherAmounts(locked)]).toEqual(['shown', 'shown', false])
})
