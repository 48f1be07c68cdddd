import { raw, sql, type Sql } from '../framework/sql'
import { getRandom } from '../framework/values'
import type { TableName } from './schema'

/**
 * The lines of payments never take keys of the office, so that each begins below all before it: with the usual room
 * they would run out of keys within a few years. They need some, since whoever deletes the newest payment takes its
 * keys away.
 */
const roomOf = (table: TableName): number => (table === 'cPaymentXref' ? 1000 : 100_000)

/**
 * The key of a row that the office doesn't know yet: negative, below the smallest. Found by the statement that stores
 * the row, so that two quick saves can't take the same. The office may know a repeat by its key, so none returns once
 * its row has gone up, be it in an emptied database or on another phone: the first begins anywhere, and each leaves
 * room, since a lower one may have gone before. All have to fit into the office's 32 bits.
 */
export const ownKey = (table: TableName): Sql => {
  const lowest = raw(`min(${table}Id)`)
  return sql`(SELECT iif(${lowest} < 0, ${lowest} - ${getRandom(1, roomOf(table))}, ${-getRandom(1, 1_000_000_000)})
    FROM ${raw(table)})`
}
