/*
 * Runs the ledger's statements on a database in memory and reads back the device's entries and the
 * stock noted on the item. Each test starts from a stock of 100 in warehouse 1. News from the
 * office comes as rows with positive keys, which followOffice then works into the device's
 * entries. The order of calls decides the figures, since a posting that is no count builds on the
 * newest entry before it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createDatabase } from './createDatabase'
import { stampOf } from './iZOR'
import { SaveSetting } from './settings'
import { database, DBScript } from '../framework/dataAccess'
import { addRows, useMemoryDatabase } from '../testing/memoryDatabase'
import { sql, type Sql } from '../framework/sql'
import { addDays } from '../framework/values'
import { currentStock, followOffice, post, stockOfProducts, takeBack, type Movement } from './stockLedger'

/**
 * One script takes all statements in the order given: the insert must still read what the line
 * posted before, and the delete behind it then drops that.
 */
const run = async (statements: Sql[]): Promise<void> => {
  const script = new DBScript()
  for (const statement of statements) script.addStatement(statement)
  await script.executeSetDataScript()
}
const move = (line: number, quantity: number, more: Partial<Movement> = {}): Promise<void> =>
  run(post({ source: 2, kind: 10, line, item: 1, warehouse: 1, quantity, ...more }))

/** The device's entries, the oldest first. */
const entries = async () => (await database.getData(
  'SELECT pkId, quantity, runningQty FROM cInventoryItem WHERE cInventoryItemId < 0 ORDER BY cInventoryItemId DESC')).rows
/**
 * The figure on the item, not the ledger's: it is right only if the statements under test have
 * also brought cItem up to date.
 */
const inStock = async () => (await database.getData('SELECT inStock FROM cItem WHERE cItemId = 1')).rows[0][0]

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await SaveSetting('KeepInventory', 'true')
  await addRows('cItem', [{ cItemId: 1, inStock: 100 }])
  // The higher key has the older date, so a stock that starts from 5 instead of 100 means that
  // keys were compared before dates.
  await addRows('cInventoryItem', [
    { cInventoryItemId: 8, pkId: 50, cItemId: 1, cWarehouseId: 1, cInventoryItemDate: '2020-01-02T00:00:00+00:00', quantity: 0, runningQty: 100 },
    { cInventoryItemId: 9, pkId: 50, cItemId: 1, cWarehouseId: 1, cInventoryItemDate: '2020-01-01T00:00:00+00:00', quantity: 0, runningQty: 5 },
  ])
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.useRealTimers()
  return SaveSetting('KeepInventory', '')
})

describe('the stock ledger', () => {
  it('keeps the running stock of movements that share a time stamp', async () => {
    await move(50, -3)
    await move(51, -2)
    expect(await entries()).toEqual([[50, -3, 97], [51, -2, 95]])
    expect(await inStock()).toBe(95)
  })
  it('posts a line once, and only the difference when it changes', async () => {
    await move(50, -3)
    await move(50, -3)
    expect(await entries()).toEqual([[50, -3, 97]])
    await move(51, -2)
    // The 95 already holds the line's first -3, so only the difference moves: 95 - 4 + 3 = 94. The
    // new entry has the lowest key and comes last; the line's earlier one is dropped.
    await move(50, -4)
    expect(await entries()).toEqual([[51, -2, 95], [50, -4, 94]])
  })
  it('takes back what was posted, whatever came since, and nothing twice', async () => {
    await move(50, -3)
    await move(51, -2)
    // Adds the 3 to today's 95 and leaves an entry with quantity 0, in which the second call finds
    // nothing more to take back.
    await run(takeBack(50))
    await run(takeBack(50))
    await run(takeBack(77))
    expect(await entries()).toEqual([[51, -2, 95], [50, 0, 98]])
    expect(await inStock()).toBe(98)
  })
  it('sets the stock by a count, and gives back what the count took away', async () => {
    await move(50, 40, { isCount: true })
    expect(await inStock()).toBe(40)
    await move(51, -1)
    // The count turned 100 into 40, a difference of -60. Taken from the 39 that the sale left,
    // that gives 99.
    await run(takeBack(50, true))
    expect(await inStock()).toBe(99)
  })
  it('follows what the office tells of earlier movements, up to a count', async () => {
    await addRows('OrderReq', [{ OrderReqId: 1, OrderTypeId: 2, OrderId: 70 }, { OrderReqId: 2, OrderTypeId: 13 }])
    await addRows('ItemXref', [{ ItemXrefId: 51, OrderReqId: 1 }, { ItemXrefId: 52, OrderReqId: 2 }])
    const hear = async (cInventoryItemId: number, runningQty: number): Promise<void> => {
      await addRows('cInventoryItem', [{ cInventoryItemId, cItemId: 1, cWarehouseId: 1, cInventoryItemDate: `2020-01-${cInventoryItemId}`, runningQty }])
      await run([followOffice([cInventoryItemId])])
    }
    await move(50, -3)
    await move(51, -2)
    // The office has counted the second one.
    await hear(10, 90)
    expect(await entries()).toEqual([[50, -3, 87], [51, -2, 87]])
    await move(52, 40, { isCount: true })
    // The first two entries move to 80 - 3 = 77. The count has no OrderId yet, so its 40 stays.
    await hear(11, 80)
    expect(await entries()).toEqual([[50, -3, 77], [51, -2, 77], [52, 40, 40]])
    // It has the count by now, but not the first sale, and goods have left since, by its own clock.
    await database.setData('UPDATE OrderReq SET OrderId = 71 WHERE OrderReqId = 2')
    await hear(12, 35)
    expect((await entries()).at(-1)).toEqual([52, 40, 32])
  })
  it('keeps its order on a van that drives into an earlier time zone', async () => {
    vi.stubEnv('TZ', 'America/Chicago')
    vi.useFakeTimers({ now: new Date('2026-01-05T07:10:00-06:00'), toFake: ['Date'] })
    const hear = async (cInventoryItemId: number, cInventoryItemDate: string, runningQty: number): Promise<void> => {
      await addRows('cInventoryItem', [{ cInventoryItemId, cItemId: 1, cWarehouseId: 1, cInventoryItemDate, runningQty }])
      await run([followOffice([cInventoryItemId]), stockOfProducts])
    }
    await addRows('OrderReq', [{ OrderReqId: 1, OrderTypeId: 2 }, { OrderReqId: 2, OrderTypeId: 13 }])
    await addRows('ItemXref', [{ ItemXrefId: 51, OrderReqId: 1 }, { ItemXrefId: 52, OrderReqId: 2 }])
    // Loaded in New York, half an hour ago.
    await hear(10, '2026-01-05T07:40:00-05:00', 60)
    // By its text, 07:40 in New York would sort after 07:10 here; as a moment it is half an hour
    // earlier, so the sale ranks as the newest.
    await move(51, -10)
    expect(await inStock()).toBe(50)
    await database.setData('UPDATE OrderReq SET OrderId = 70 WHERE OrderReqId = 1')
    await hear(11, '2026-01-05T07:11:00-06:00', 50)
    expect(await inStock()).toBe(50)
    // The clock still stands at 07:10, so the count takes over the 07:11 of the office's row and,
    // being the device's own, ranks above it. It changed 50 to 40, and taking back those -10
    // returns to 50.
    await move(52, 40, { isCount: true })
    await run(takeBack(52, true))
    expect(await inStock()).toBe(50)
  })
  it('finds the newest movement without reading the others', async () => {
    const { rows } = await database.getData(sql`EXPLAIN QUERY PLAN SELECT ${currentStock(1, 1)}`)
    // SQLite names a B-tree for ORDER BY when it has to sort the rows itself. With the index in
    // the right order, LIMIT 1 can stop at the first row.
    expect(rows.join()).toContain('USING INDEX cInventoryItem')
    expect(rows.join()).not.toContain('B-TREE FOR ORDER BY')
  })
  it('has a case less after the last of its bottles', async () => {
    // A twelfth has no exact binary form. The ledger rounds a stock within 0.0001 of a whole
    // number, and toBe accepts no remainder.
    for (let bottle = 1; bottle <= 12; bottle++) await move(50 + bottle, -1 / 12)
    expect(await inStock()).toBe(99)
  })
  it('counts every movement while the clock is a day behind the office', async () => {
    const tomorrow = stampOf(addDays(1))
    await addRows('cInventoryItem', [{ cInventoryItemId: 10, cItemId: 1, cWarehouseId: 1, cInventoryItemDate: tomorrow, quantity: 20, runningQty: 120 }])
    // Takes over tomorrow's date; dated today, it would rank behind the office's row and the next
    // posting would start from 120 again. In all, 120 - 3 - 2 + 3 = 118.
    await move(50, -3)
    await move(51, -2)
    await run(takeBack(50))
    expect(await inStock()).toBe(118)
  })
  it('counts to nothing', async () => {
    // A count is news as long as its line has posted nothing, even at 0; a plain movement of 0
    // would write no entry.
    await move(50, 0, { isCount: true })
    expect(await inStock()).toBe(0)
  })
  it('starts an item that the warehouse never had, and leaves the main warehouse alone', async () => {
    // Without an entry in warehouse 2 the stock starts from 0 and goes to -3.
    await move(50, -3, { warehouse: 2 })
    expect(await entries()).toEqual([[50, -3, -3]])
    expect(await inStock()).toBe(100)
  })
})
