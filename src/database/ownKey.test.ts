/*
 * Checks the keys that `ownKey` works out inside the INSERT itself, against an in-memory database.
 * Rows are added one after another and some then get positive keys, which shows where the next
 * negative key starts.
 */
import { expect, it, vi } from 'vitest'
import { database } from '../framework/dataAccess'
import { sql } from '../framework/sql'
import { useMemoryDatabase } from '../testing/memoryDatabase'
import { createDatabase } from './createDatabase'
import { ownKey } from './ownKey'
import { insert } from './rows'

it('lies below all others, and never returns, whether others still wait or none does', async () => {
  await useMemoryDatabase()
  await createDatabase()
  const add = async () =>
    Number((await database.setData(insert('cNote', { cNoteId: ownKey('cNote') }))).insertedID)
  // A positive key no longer counts as the lowest, just as if the office had numbered the row.
  const goUp = (id: number) => database.setData(sql`UPDATE cNote SET cNoteId = abs(cNoteId) WHERE cNoteId = ${id}`)
  const first = await add()
  const second = await add()
  await goUp(second)
  const third = await add()
  // `third` was counted down from `first`, the lowest left. Now no negative key remains, so the
  // fourth starts from a fresh random number.
  await Promise.all([goUp(first), goUp(third)])
  expect([first < 0, second < first, third < first]).toEqual([true, true, true])
  expect(new Set([first, second, third, await add()]).size).toBe(4)
})

it('a device has keys for the lines of a million payments, which all keep theirs', async () => {
  await useMemoryDatabase()
  await createDatabase()
  vi.spyOn(Math, 'random').mockReturnValue(0.999_999)
  const add = async () =>
    Number((await database.setData(insert('cPaymentXref', { cPaymentXrefId: ownKey('cPaymentXref') }))).insertedID)
  const [first, second] = [await add(), await add()]
  // Near the top of both ranges, the first key is about -1,000,000,000 and a step about 1000: a
  // million steps end near -2,000,000,000, above -2,147,483,648.
  expect(first + 1_000_000 * (second - first)).toBeGreaterThan(-(2 ** 31))
  expect(second).toBeLessThan(first)
})
