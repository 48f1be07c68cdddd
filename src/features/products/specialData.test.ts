/*
 * Checks the wording and the choice of specials by sending requests through `handleRequest` to a
 * database in memory. That database is set up anew before each test, with two items to which the
 * specials are then added. `getItemSpecialById` is tested for the text of one item,
 * `getItemsOnSale` for the grouping and order of the whole list.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { clearSettings } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { setEdition } from '../../framework/environment'
import type { SqlValue } from '../../framework/sql'
import { localDay } from '../../framework/values'
import { book } from '../../lang/en-US'
import { Lang } from '../../lang/lang'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import './specialData'

// A key that the book lacks comes back as itself, so the expected texts below can be plain
// English.
beforeAll(() => void vi.spyOn(Lang, 'trans').mockImplementation((key) => (book('Rovo') as Record<string, string>)[key] ?? key))
afterAll(() => void vi.restoreAllMocks())

beforeEach(async () => {
  setEdition(1)
  await useMemoryDatabase()
  await createDatabase()
  clearSettings()
  await addRows('cItem', [1, 2].map((cItemId) => ({ cItemId, name: `Item ${cItemId}`, code: `C${cItemId}`, listPrice: 10, active: 1 })))
})

const today = localDay()
/**
 * `more` is spread last, so a test names just the columns that matter to it.
 */
const special = (cItemSpecialId: number, more: Record<string, SqlValue> = {}): Record<string, SqlValue> => ({
  cItemSpecialId, cItemId: 1, cCalculationTypeId: 1, name: 'Spring', amount: 12, miscAmount: 9.5, startDate: '2000-01-01', endDate: '2999-12-31',
  active: 1, ...more,
})

describe('specials', () => {
  // The same 9.5 reads differently by type: as it is for 3, as money for 4, cut to 9% for 5.
  it.each([
    [1, 'Price Discount $12.00'],
    [2, '12% Off'],
    [3, 'Buy 12 Get 9.5 Free'],
    [4, 'Buy 12 Get @ $9.50'],
    [5, 'Buy 12 Get 9% Discount'],
    [6, 'Spring: $12.00'],
  ])('of type %i read "%s"', async (cCalculationTypeId, text) => {
    // The note's `\r\n` must come out as a single `\n`, or the text would not match.
    await addRows('cItemSpecial', [special(1, { cCalculationTypeId, refNumber: 'May', note: 'One\r\nTwo' })])
    expect(await handleRequest('getItemSpecialById', { cItemId: 1 })).toBe(`${text}\nExpires 2999-12-31\nShip Date: May\nOne\nTwo\n`)
  })

  it('hold on their days, and not for whoever is excluded', async () => {
    // Special 1 starts and ends today, so both days count as valid. The expired, future and
    // inactive ones must add nothing to its text.
    await addRows('cItemSpecial', [
      special(1, { startDate: today, endDate: today, name: 'A', cCalculationTypeId: 6 }),
      special(2, { endDate: '2001-01-01' }), special(3, { startDate: '2999-01-01' }), special(4, { startDate: '' }), special(5, { active: 0 }),
    ])
    await addRows('cItemSpecialExclude', [{ cItemSpecialExcludeId: 1, cItemSpecialId: 1, cAccountId: 2000, active: 1 }])
    const textFor = (cAccountId?: number) => handleRequest('getItemSpecialById', { cItemId: 1, cAccountId })
    expect(await textFor()).toBe(`A: $12.00\nExpires ${today}\n`)
    expect([await textFor(2001) === await textFor(0), await textFor(2000)]).toEqual([true, ''])
  })

  it('are listed with their items, each run of a name once', async () => {
    await addRows('cItemSpecial', [
      special(1), special(2, { cItemId: 2 }), special(3, { name: 'Autumn', endDate: '2999-12-30' }), special(4, { endDate: '2999-12-29' }),
    ])
    const sale = await handleRequest('getItemsOnSale')
    // Sorted by end date: special 4 (29th), Autumn (30th), then 1 and 2 (31st). Autumn parts the
    // Spring ones, so Spring appears twice.
    expect(sale.map(({ items }) => items.map(({ code }) => code))).toEqual([['C1'], ['C1'], ['C1', 'C2']])
    expect(sale[0].special).toBe('Price Discount $12.00\nExpires 2999-12-29\n')
  })

  it('of one name stand with their own amounts', async () => {
    // Name and dates are equal here, so the amount alone parts the groups: 2 holds C2, while 5
    // joins specials 1 and 3.
    await addRows('cItemSpecial', [special(1, { amount: 5 }), special(2, { amount: 2, cItemId: 2 }), special(3, { amount: 5, cItemId: 2 })])
    const sale = await handleRequest('getItemsOnSale')
    expect(sale.map(({ special: text, items }) => [text.split('\n')[0], items.map(({ code }) => code)])).toEqual([
      ['Price Discount $2.00', ['C2']], ['Price Discount $5.00', ['C1', 'C2']],
    ])
  })
})
