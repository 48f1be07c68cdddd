import { raw, sql, type Sql } from '../framework/sql'

/**
 * The user's own day. The database's is that of UTC, where an evening in Los Angeles is tomorrow already, and a morning
 * in Auckland still yesterday.
 */
export const today = raw("date('now', 'localtime')")
const tomorrow = raw("date('now', 'localtime', '+1 day')")
/** `days` is a number or SQL for one. */
export const daysAgo = (days: number | Sql): Sql => sql`date('now', 'localtime', -(${days}) || ' days')`

/** Holds through both days, whatever time of day the office writes behind them. Without both it never does. */
export const holdsToday = (first: string, last: string): Sql =>
  sql`(${raw(first)} > '' AND ${raw(first)} < ${tomorrow} AND ${raw(last)} >= ${today})`

/** For prices, specials, messages: whatever has these two columns. */
export const isValidToday = holdsToday('startDate', 'endDate')

/** Whether an item is on special. Asked each time: a mark on the item would still be yesterday's. */
export const isOnSpecial = (item = 'i.cItemId'): Sql => sql`(${raw(item)} IN (
  SELECT cItemId FROM cItemSpecial WHERE active = 1 AND ${isValidToday}) IS TRUE)`
