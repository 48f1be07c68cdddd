/*
 * Checks the sales history command from the database to the finished text: rows in memory come
 * back as a table, and an item without rows gives an empty string.
 */
import { expect, it } from 'vitest'
import { database } from '../../framework/dataAccess'
import { handleRequest } from '../../framework/commands'
import { addRows } from '../../testing/memoryDatabase'
import { useDevice } from '../../testing/office'
import './productLookupData'

it('the sales history shows the last six months', async () => {
  await useDevice()
  // Only the warehouse edition keeps this table.
  await database.setData('CREATE TABLE cItemSalesHistory (cItemId, [year], [month], qtyOrdered, qtySold)')
  // Eight months go in, so the limit of six leaves 08 down to 03 under the heading.
  await addRows('cItemSalesHistory', Array.from({ length: 8 }, (_, index) =>
    ({ cItemId: 1, '[year]': 2026, '[month]': index + 1, qtyOrdered: 20, qtySold: 18 })))
  const lines = (await handleRequest('getItemSalesHistoryById', { cItemId: 1 })).split('\n')
  expect(lines.slice(0, 2)).toEqual(['DATE        ORDERED        INVOICED', '08/2026      20                 18       '])
  expect(lines[6]).toMatch(/^03\/2026/)
  expect(await handleRequest('getItemSalesHistoryById', { cItemId: 2 })).toBe('')
})
