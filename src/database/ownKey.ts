import { raw, sql, type Sql } from '../framework/sql'
import type { TableName } from './schema'

/**
 * The key of a row that the office doesn't know yet: negative, one below the smallest. Found by the statement that
 * stores the row, so that two quick saves can't take the same.
 */
export const ownKey = (table: TableName): Sql =>
  sql`(SELECT min(coalesce(min(${raw(table)}Id), 0), 0) - 1 FROM ${raw(table)})`
