/*
 * Checks, on the test company's database, that free goods stay on an order while a paid line of
 * their product remains, and go with the last one.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { addRows } from '../../framework/memoryDatabase'
import { openDocument } from '../document/opening'
import { saveWithSpecials } from '../document/saving'
import { forgetSettings, openCompany, product, rows } from '../testCompany'
import { addLine } from './itemEntry'
import { deleteLine } from './lineEditing'
import { lines } from './lines'

beforeEach(openCompany)
afterEach(forgetSettings)

it('takes free goods off an order with the last line that earned them', async () => {
  await addRows('cItemSpecial', [{ cItemSpecialId: 1, cItemId: 1, cCalculationTypeId: 3, amount: 5, miscAmount: 1, active: 1,
    startDate: '2020-01-01', endDate: '2999-01-01' }])
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  // addLine is called directly, so product 1 gets two separate lines of 5.
  for (const [id, quantity] of [[1, 5], [1, 5], [2, 3]]) await addLine(product(id), { quantity })
  await saveWithSpecials()
  // Product id and misc run together: '1FREE' is a free line of product 1.
  const shown = (): unknown => lines.records.map(({ cItemId, misc }) => `${cItemId}${misc}`)
  expect(shown()).toEqual(['1', '1FREE', '1', '1FREE', '2'])
  await deleteLine(lines.records[0])
  expect(shown()).toEqual(['1FREE', '1', '1FREE', '2'])
  // Index 1 is now the second paid line; both free ones must go with it.
  await deleteLine(lines.records[1])
  expect(shown()).toEqual(['2'])
  await saveWithSpecials()
  expect(await rows('SELECT cItemId FROM ItemXref')).toEqual([[2]])
})
