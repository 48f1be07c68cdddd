/*
 * Sends the stock commands through handleRequest to a database in memory, so a command's SQL and
 * the function that shapes its rows are checked together. The tables are made anew before each
 * test, which adds just the rows it needs. The bare import of stockData registers the commands
 * called here.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import './stockData'

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
})
afterEach(() => SaveSetting('ShowInventory', ''))

it('lists the warehouses in use, and one for a company that names none', async () => {
  expect(await handleRequest('getWarehouse', {})).toEqual([{ Id: 1, code: '', name: 'Warehouse 1' }])
  await addRows('cWarehouse', [[1, 'South', 1], [2, 'North', 1], [3, 'Old', 0]].map(([cWarehouseId, name, active]) => ({ cWarehouseId, name, active })))
  // Warehouse 3 is inactive and stays out; the others come by name, North before South.
  expect((await handleRequest('getWarehouse', {})).map(({ Id }) => Id)).toEqual([2, 1])
  // Asking for 3 by number doesn't bring it back: the list only narrows the active ones.
  expect((await handleRequest('getWarehouse', { warehouses: [1, 3] })).map(({ Id }) => Id)).toEqual([1])
})

it('a warehouse that the office left without a name has its code, or at least its number', async () => {
  await addRows('cWarehouse', [
    { cWarehouseId: 1, Code: 'VAN1', name: null, active: 1 }, { cWarehouseId: 2, Code: '', name: '', active: 1 }, { cWarehouseId: 3, Code: 'S', name: 'South', active: 1 },
  ])
  expect((await handleRequest('getWarehouse', {})).map(({ name }) => name)).toEqual(['South', 'VAN1', 'Warehouse 2'])
})

it('tells how an item came and went', async () => {
  await SaveSetting('ShowInventory', 'true')
  await addRows('cItem', [{ cItemId: 1, packSize: 6 }])
  const entry = { cItemId: 1, cWarehouseId: 1, cInventoryItemDate: '2026-01-02T00:00:00+00:00' }
  // 23:30 at -01:00 is 00:30 UTC on 2 January, so the sale follows the midnight entry although its
  // date sorts first as text.
  await addRows('cInventoryItem', [
    // Sold in an earlier time zone.
    { ...entry, cInventoryItemDate: '2026-01-01T23:30:00-01:00', cInventoryItemId: -2, cInventoryItemSourceId: 2, cInventoryItemAdjustTypeId: 10, quantity: -2.5, runningQty: 7.5, refNumber: 'A-1' },
    { ...entry, cInventoryItemId: 4, cInventoryItemSourceId: 0, cInventoryItemAdjustTypeId: 10, quantity: 10, runningQty: 10 },
  ])
  // With 6 units to a case, 7.5 is 7 cases and 0.5 * 6 = 3 units, hence 7[3U].
  expect(await handleRequest('getItemInventoryHistory', { cItemId: 1, cWarehouseId: 1 })).toMatchObject([
    { Id: 4, name: 'Initial', misc: '10', misc2: '10' }, { Id: -2, name: 'Invoice #A-1', misc: '-2[3U]', misc2: '7[3U]' },
  ])
})
