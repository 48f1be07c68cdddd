/*
 * Stores small hand-made sets through storeSet in an in-memory database and reads the columns
 * back, to pin down how the short field names and odd values of the office are translated. Besides
 * the columns, the tests cover what storing a set does to other tables, such as the stock of
 * products and ad hoc results. Each test begins with a newly created database, so ids can be used
 * again.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createDatabase } from '../database/createDatabase'
import { columnsOf } from '../database/schema'
import { database } from '../framework/dataAccess'
import { setEdition } from '../framework/environment'
import { addRows, useMemoryDatabase } from '../framework/memoryDatabase'
import type { Row } from './protocol'
import { storedSets } from './resultSets'
import { storeSet } from './storeSets'

/**
 * Called with a table alone, it stores a set without rows, which still sets off the work tied to
 * that table.
 */
const store = (table: string, ...Result: Row[]) => storeSet({ table, serverTime: '2026-12-22', Result }, 'none')
const rows = async (query: string) => (await database.getData(query)).rows

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
})
// The edition outlives a test, so the one that changes it must not affect those after it.
afterEach(() => setEdition(1))

it.each(Object.entries(storedSets))('%s names columns that its table has, the key first', (_, { table, columns }) => {
  expect(columnsOf(table)).toEqual(expect.arrayContaining(Object.keys(columns)))
  // The first column named has to be the first of the table, so the order in which storedSets
  // lists columns matters.
  expect(Object.keys(columns)[0]).toBe(columnsOf(table)[0])
})

describe('the history of visits', () => {
  it('tells a newest visit without a result from an older one', async () => {
    await store('cActivityResultDetailHistory', { Id: 1, aId: 501, r1Id: 9, rv1: '', rv2: '', vd1: '-1', vd2: '-1', vd3: '-1.0', mv3: -1 })
    // An empty rv1 becomes -1, while an empty rv2 becomes null. The display text '-1' is blanked
    // for the first and third visit, but stays for the second, and a misc value of -1 turns into
    // null.
    expect(await rows(`SELECT resultValueH1, resultValueH2, resultValueDisplayH1, resultValueDisplayH2, resultValueDisplayH3, miscValueH3
      FROM cActivityResultDetailHistory`)).toEqual([[-1, null, '', '-1', '', null]])
  })
  it('takes the place of ad hoc results that the office has, never of one that waits', async () => {
    await addRows('cActivityResult', [
      { cActivityResultId: 1, cActivityTypeId: 7, cImpActivityResultId: 812 }, { cActivityResultId: 2, cActivityTypeId: 7 },
      { cActivityResultId: 3, cActivityTypeId: 2, cImpActivityResultId: 813 },
    ])
    await addRows('cActivityResultDetail', [{ cActivityResultId: 1 }, { cActivityResultId: 2 }])
    // Result 1 goes, with its detail, because it is of type 7 and has an office id. Result 2 has
    // no such id yet and would be lost; result 3 is of another type.
    await store('cActivityResultDetailHistory')
    expect((await rows('SELECT cActivityResultId FROM cActivityResult ORDER BY 1')).flat()).toEqual([2, 3])
    expect(await rows('SELECT cActivityResultId FROM cActivityResultDetail')).toEqual([[2]])
  })
})

it('a scan without its newest result is left out, and the others come in', async () => {
  const scan = { aId: 501, iId: 7, rv: 2, rId: 5, dt2: '' }
  // Only the missing rv refuses a row; the empty dt2 is stored as null.
  expect(await store('cActivityResultScanHistory', { ...scan, Id: 1 }, { ...scan, Id: 2, rv: undefined })).toMatchObject({ stored: 1, refused: 1 })
  expect(await rows('SELECT resultValueH1, activityDateH2 FROM cActivityResultScanHistory')).toEqual([[2, null]])
})

it('the stock of a product is that of the newest movement in the own warehouse', async () => {
  await addRows('cItem', [{ cItemId: 7 }, { cItemId: 8, inStock: 5 }])
  const movement = { tId: 1, iId: 7, wId: 1, qty: 1 }
  // Movement 1 decides, with 12: movement 2 has the higher Id but an earlier date, and movement 3
  // is newer but in warehouse 2. Product 8 has no movement here, so its stock falls from 5 to 0.
  await store('InventoryItem', { ...movement, Id: 1, d: '2014-03-05', rqty: 12 }, { ...movement, Id: 2, d: '2014-03-01', rqty: 40 }, { ...movement, Id: 3, wId: 2, d: '2014-03-09', rqty: 99 })
  expect(await rows('SELECT cItemId, inStock FROM cItem ORDER BY 1')).toEqual([[7, 12], [8, 0]])
})

it('auditors see the history of an activity without having it assigned', async () => {
  setEdition(3)
  // An active row asked for by id is stored as -1, which keeps it apart from an assigned one with
  // 1; an inactive row stays 0.
  await store('cActivityAccountByIds', { Id: 1, a: 1 }, { Id: 2, a: 0 })
  await store('cActivityAccount', { Id: 3, a: 1 })
  expect((await rows('SELECT active FROM cActivityAccount ORDER BY cActivityAccountId')).flat()).toEqual([-1, 0, 1])
})

it('a new message counts as received, and an answer kind without a type takes numbers', async () => {
  // Status '1' is stored as 2, other values such as 3 stay, and an empty start date becomes null.
  await store('cMessage', { Id: 1, sId: '1', std: '' }, { Id: 2, sId: 3 })
  await store('cActivityLegend', { Id: 1, tId: '' })
  expect(await rows('SELECT cMessageStatusId, startDate FROM cMessage')).toEqual([[2, null], [3, null]])
  expect(await rows('SELECT cActivityLegendTypeId FROM cActivityLegend')).toEqual([[3]])
})
