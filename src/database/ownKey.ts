import { raw, sql, type Sql } from '../framework/sql'
import { getRandom } from '../framework/values'
import type { TableName } from './schema'

/**
 * The key of a row that the office doesn't know yet: negative, one below the smallest. Found by the statement that
 * stores the row, so that two quick saves can't take the same. The first begins anywhere: the office may know a repeat
 * by its key, so none returns once its row has gone up, in an emptied database or on another phone.
 */
export const ownKey = (table: TableName): Sql =>
  sql`(SELECT iif(min(${raw(table)}Id) < 0, min(${raw(table)}Id) - 1, ${-getRandom(1, 1_000_000_000)})
    FROM ${raw(table)})`
