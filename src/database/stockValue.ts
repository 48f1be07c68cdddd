import { raw, type Sql } from '../framework/sql'
import { bGetSetting } from './settings'

/** What goods of `cItem` in stock are worth. */

/** The most that an active vendor asks for a case; nothing where none sells it. */
export const vendorPrice = raw(`(SELECT max(price) FROM cItemVendor JOIN cAccount USING (cAccountId)
  WHERE cItemVendor.cItemId = cItem.cItemId AND price > 0.1 AND cItemVendor.active = 1 AND cAccount.active = 1)`)

/** How many times its price a piece costs, where goods are sold by weight. */
export const timesPrice = (): Sql =>
  raw(bGetSetting('MultiplyQtyByWeight') ? 'coalesce(nullif(cItem.unitWeight, 0), 1)' : '1')
