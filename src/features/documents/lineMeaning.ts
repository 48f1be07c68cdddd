import { iZOR } from '../../database/iZOR'
import { list, sql, type Sql } from '../../framework/sql'

/**
 * What the status of a line means depends on the company: 9 is an exchange, or a price that holds for some time. Nobody
 * else compares these numbers, the sample office included.
 */

/**
 * `returned` goods can be sold again, `exchanged` ones were replaced without a price. What is only `credited` leaves
 * the stock as it is, and so does another kind of sale.
 */
export type LineMeaning = 'sold' | 'soldOtherwise' | 'returned' | 'exchanged' | 'credited'

/** The status of what is simply sold. */
export const SALE = 1

const usual: Record<number, LineMeaning> = { [SALE]: 'sold', 7: 'returned', 9: 'exchanged' }
/** 9 and 10 say how long a price holds. */
const withReasons: Record<number, LineMeaning> = { [SALE]: 'sold', 7: 'returned', 9: 'sold', 10: 'sold' }
const FIRST_CREDIT = 4

/** What the status of a line says, in companies that give a reason for each price (`ShowReasonCodes`) and in others. */
export const lineMeaning = (status: number, givesReasons = iZOR.showReasonCodes()): LineMeaning =>
  (givesReasons ? withReasons : usual)[status] ?? (status < FIRST_CREDIT ? 'soldOtherwise' : 'credited')

/** Goods that come back, whatever for. */
export const isCreditLine = ({ ItemStatusId }: { ItemStatusId: number }): boolean =>
  !['sold', 'soldOtherwise'].includes(lineMeaning(ItemStatusId))

/** sql`… WHERE ${isExchanged()}`: of the table or alias `line`. */
export function isExchanged(): Sql {
  const statuses = Object.keys(withReasons).map(Number).filter((status) => lineMeaning(status) === 'exchanged')
  return sql`line.ItemStatusId IN (${list(statuses)})`
}
