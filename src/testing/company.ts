/*
 * Sets up a small company in a memory database and offers helpers for tests that work on it:
 * settings that can be taken back, products, queries and repeatable random choices. `openCompany`
 * has to run before rows are read, as it creates the tables. Settings go through `set`, so that
 * `forgetSettings` knows which ones to clear.
 */
import '../commands'
import { createDatabase } from '../database/createDatabase'
import type { Product } from '../database/models'
import { SaveSetting } from '../database/settings'
import { database } from '../framework/dataAccess'
import { addRows, useMemoryDatabase } from './memoryDatabase'
import type { SqlValue } from '../framework/sql'

/** A small company for tests: customer 2000 of chain 1900, two products, 100 cases of each in warehouse 1. */

const settings = new Set<string>()
export async function set(values: Record<string, string>): Promise<void> {
  for (const [key, value] of Object.entries(values)) {
    settings.add(key)
    await SaveSetting(key, value)
  }
}

export async function forgetSettings(): Promise<void> {
  // Sets each key to an empty text; the setting isn't removed.
  for (const key of settings) await SaveSetting(key, '')
  settings.clear()
}

/**
 * `more` is spread last and so wins over the defaults.
 */
export const product = (cItemId: number, more: Partial<Product> = {}): Product => ({
  cItemId, code: `P${cItemId}`, name: `Product ${cItemId}`, price: 10, packSize: 12, upcCode: '', miscAmount: 0,
  parentId: 0, ...more,
})

export const rows = async (query: string, values: SqlValue[] = []): Promise<SqlValue[][]> =>
  (await database.getData(query, values)).rows

export async function openCompany(): Promise<void> {
  await useMemoryDatabase()
  await createDatabase()
  await addRows('cAccount', [
    {
      cAccountId: 2000, cContactId: 2000, cContactTypeId: 1, name: 'Berg Bakery', contact: 'Anna', address: 'Hof 3',
      city: 'Chur', state: 'GR', zipCode: '7000', parentId: 1900, active: 1,
    },
    { cAccountId: 2001, cContactId: 2001, cContactTypeId: 1, name: 'Other', active: 1 },
  ])
  await addRows('cItemGroup', [{ cItemGroupId: 1, name: 'All', active: 1 }])
  await addRows('cItem', [1, 2].map((cItemId) => ({
    cItemId, cItemGroupId: 1, name: `Product ${cItemId}`, listPrice: 10, packSize: 12, inStock: 100, inventory: 1,
    active: 1,
  })))
  // One opening movement for each product, whose running quantity of 100 agrees with `inStock`
  // above.
  await addRows('cInventoryItem', [1, 2].map((cItemId) => ({
    cInventoryItemId: cItemId, cItemId, cWarehouseId: 1, cInventoryItemDate: '2020-01-01T00:00:00+00:00',
    quantity: 100, runningQty: 100,
  })))
}

/** `DAYS=1000` looks for rarer faults than the days that have found something, from day `FROM` on. */
export function anyDays(): number[] | undefined {
  const { DAYS, FROM = 1 } = process.env
  // DAYS=3 with FROM=5 gives 5, 6 and 7. Without DAYS the result is undefined, and the caller can
  // keep its own days.
  return DAYS ? Array.from({ length: Number(DAYS) }, (_, day) => Number(FROM) + day) : undefined
}

/** The same luck for the same seed, so that a failure comes again. */
export function luckOf(seed: number) {
  let state = seed * 7919
  const next = (): number => {
    // `| 0` keeps the state within 32 bits, so the sequence depends on the seed alone.
    state = (state + 0x6d2b79f5) | 0
    const mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    return (((mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed) >>> 0) / 2 ** 32
  }
  // `next` stays below 1, so the index stays within the list: 0.6 with four choices gives index 2.
  // An empty list gives undefined.
  return { next, one: <T>(choices: readonly T[]): T => choices[Math.floor(next() * choices.length)] }
}
