import { sql } from '../framework/sql'

/**
 * Prices and specials hold through whole days of UTC, their dates compared as texts. Without both dates they never do.
 */
export const isValidToday = sql`(startDate > '' AND startDate <= date('now') AND endDate >= date('now'))`
