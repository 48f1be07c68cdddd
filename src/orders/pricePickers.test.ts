/*
 * Pins down, in worked prices, what a typed price turns into and how a name takes on a chosen
 * option.
 */
import { expect, it } from 'vitest'
import { allowedPrice, nameWith } from './pricePickers'

const line = { origPrice: 10, lastprice: 9, inSpecial: 0 }

// In row two, 7 lies under the tier of 9.5, so the smallest of 9.5, 9 and 10 wins.
it.each<[string, number, number, Partial<typeof line>, number]>([
  ['a price above the reference tier stands', 9.5, 9, {}, 9.5],
  ['below it, the smallest of tier, last and agreed price comes instead', 7, 9.5, {}, 9],
  ['a customer who never bought has no last price', 7, 9.5, { lastprice: 0 }, 9.5],
  ['an agreed price below the tier may be given again', 8, 9, { origPrice: 8 }, 8],
  ['on sale every price stands', 7, 9, { inSpecial: 1 }, 7],
])('%s', (_, typed, tier, more, expected) => expect(allowedPrice(typed, tier, { ...line, ...more })).toBe(expected))

it.each([
  [0, 'Ale 6 x 1 (Rack)'],
  [4, 'Ale 6 x 1 '],
])('name option %i replaces what stands in brackets', (Id, expected) => expect(nameWith('Ale 6 x 1 (Free)', { Id, name: 'Rack' })).toBe(expected))
