import type { LastSync } from '../../database/lastSync'
import type { TableName } from '../../database/schema'
import type { Phrase } from '../../lang/lang'
import { activitySets } from './activitySets'
import { companySets } from './companySets'
import { customerSets } from './customerSets'
import { fileSets } from './fileSets'
import { productSets } from './productSets'
import { notSent, type StoredSet, type UpdatedSet } from './setForm'
import { stockSets } from './stockSets'
import { taskSets } from './taskSets'

/** The result sets that fill a table of their own, by the name under which they arrive. */
export const storedSets: Record<string, StoredSet> = {
  ...customerSets, ...productSets, ...companySets, ...activitySets, ...fileSets, ...stockSets, ...taskSets,
}

/** Whose downloads bring these columns, of which a device in use has nothing yet. */
export const areasFilling = (table: TableName, columns: string[]): LastSync[] =>
  Object.values(storedSets).flatMap((set) => {
    const isOwn = set.table === table && columns.some((name) => set.columns[name] !== notSent)
    return set.area && (isOwn || set.alsoFills === table) ? [set.area] : []
  })

/** Rows that are gone at the office, by their keys. */
const deleted = (table: TableName, log: Phrase): UpdatedSet => ({
  area: 'lastPriceSync',
  log: [log],
  update: `DELETE FROM ${table} WHERE ${table}Id = ?`,
  values: ['Id'],
})

/** The result sets that only change rows which are there. */
export const updatedSets: Record<string, UpdatedSet> = {
  cCustomerPriceDeleted: deleted('cCustomerPrice', 'gen_msg_14'),
  cCustomerGroupPriceDeleted: deleted('cCustomerGroupPrice', 'gen_msg_16'),
  cCustomerGroupAccountXrefDeleted: deleted('cCustomerGroupAccountXref', 'gen_msg_16'),
  cAccountHistory: {
    area: 'lastCustSync',
    update: "UPDATE cAccount SET lastVisit = nullif(?, ''), prevVisit = nullif(?, '') WHERE cAccountId = ?",
    values: ['h1', 'h2', 'Id'],
  },
  Inventory: {
    log: ['gen_msg_12'],
    update: "UPDATE cItem SET inStock = ?, expectedDate = nullif(?, '') WHERE cItemId = ?",
    values: ['stk', 'exp', 'Id'],
  },
}
