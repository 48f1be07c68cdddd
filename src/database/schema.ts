import { isYUT, isZOR } from '../framework/environment'
import { accountTables } from './tables/accountTables'
import { activityTables } from './tables/activityTables'
import { documentTables } from './tables/documentTables'
import { itemTables } from './tables/itemTables'
import { taskTables } from './tables/taskTables'

/**
 * Every local table, described once: its creation, the wipe and the check of an older file's layout follow from this.
 */
export const tables = { ...accountTables, ...itemTables, ...documentTables, ...activityTables, ...taskTables }
export type TableName = keyof typeof tables
/** A record of these keys that lacks a column doesn't compile, so whoever adds one learns of all that handle it. */
export type ColumnOf<Table extends TableName> = keyof (typeof tables)[Table] & string

const onlyInEdition: Partial<Record<TableName, () => boolean>> = {
  cOrderItemXref: () => isYUT,
  cItemSalesHistory: () => isYUT,
  cItemPriceLevel: () => isZOR,
  cItemPriceLevelXref: () => isZOR,
}

/** The settings are wiped on request only; the others hold nothing that a new company would meet. */
const keptByWipe = new Set<TableName>([
  'cConfig', 'cActivityResultBak', 'cActivityResultDetailBak', 'cTaskDetailTmp', 'cTaskFileType', 'tmpNew',
])

/**
 * For look-ups that a screen waits for. The two long ones hold what the usual lists ask of customers and products, in
 * the order of these lists: the tables themselves take many times longer to read, above all after a start. Another
 * column in their conditions belongs here, too. The one of customers who were given up is nearly empty: each page of a
 * download asks for them. The one of the stock ledger holds moments, since texts of two time zones have another order.
 */
const indexes: Partial<Record<TableName, string[]>> = {
  cAccount: [
    'cAccountId', 'cAccountId WHERE active = 0', 'name, refNumber, active, cContactTypeId, isPrimary, parentId',
  ],
  cItem: ['sortId, name, active, isPriceLevel, parentId, cItemId, cItemGroupId'],
  cAccountContact: ['cAccountId'],
  cCustomerGroupAccountXref: ['cAccountId'],
  cCustomFieldValue: ['pkId'],
  cCustomFieldOptionValueXref: ['pkId'],
  cTaxRateAccountXref: ['cAccountId'],
  cRouteXref: ['cRouteId'],
  cNote: ['cAccountId'],
  cInvoice: ['cAccountId'],
  ItemXref: ['OrderReqId'],
  cCustomerGroupPrice: ['cItemId, cCustomerGroupId'],
  cCustomerPrice: ['cItemId, cAccountId'],
  cItemPriceLevelXref: ['cItemId'],
  cItemVendor: ['cItemId'],
  cItemChainCode: ['cItemId'],
  cCustomerTemplate: ['cAccountId'],
  cInventoryItem: ['cItemId, cWarehouseId, datetime(cInventoryItemDate)'],
  cTask: ['cAccountId'],
  cTaskDetail: ['cTaskId'],
  cTaskNote: ['cTaskId'],
  cTaskFileXref: ['cTaskId'],
  cTaskDetailFileXref: ['cTaskDetailId'],
  cActivityDetail: ['cActivityId'],
  cActivityResultDetail: ['cActivityResultId'],
  cActivityResultDetailHistory: ['cAccountId, cActivityId, cActivityDetailId', 'cActivityResultIdH1'],
  cActivityResultScanHistory: ['cAccountId, cItemId'],
}

export const tablesOfEdition = (): TableName[] =>
  (Object.keys(tables) as TableName[]).filter((table) => onlyInEdition[table]?.() ?? true)

export const wipedTables = (): TableName[] => tablesOfEdition().filter((table) => !keptByWipe.has(table))

export interface Column {
  name: string
  /** The declared type with its constraints; two columns of cImage have none. */
  type: string
}

/** A table's columns in order; reserved words stand in square brackets, as every statement writes them. */
export const columnDefinitions = (table: TableName): Column[] =>
  Object.entries(tables[table]).map(([name, type]) => ({ name, type }))

/** Of one table by their own names, of any as texts. */
type NamesOf<Table extends TableName> = (TableName extends Table ? string : ColumnOf<Table>)[]
export const columnsOf = <Table extends TableName>(table: Table): NamesOf<Table> =>
  Object.keys(tables[table]) as NamesOf<Table>

export const creation = (table: TableName): string => {
  const columns = columnDefinitions(table).map(({ name, type }) => `${name} ${type}`)
  return `CREATE TABLE IF NOT EXISTS ${table} (${columns.join(', ')})`
}

/** Only for the edition's own tables: one index on a missing table would undo a whole wipe. */
export const indexCreations = () =>
  tablesOfEdition().flatMap((table) =>
    (indexes[table] ?? []).map((index) => {
      const [list, condition] = index.split(' WHERE ')
      const name = `${table}_${index.replace(/\W+/g, '_')}`
      const creation = `CREATE INDEX IF NOT EXISTS ${name} ON ${table} (${list})`
      return {
        table, name, columns: index.split(/, | WHERE /).map((part) => /(?:datetime\()?(\w+)/.exec(part)![1]),
        statement: condition ? `${creation} WHERE ${condition}` : creation,
      }
    }),
  )

/** A number for what this build's edition expects to find: its tables, their columns and indexes. */
export function layoutNumber(): number {
  const layout = [...tablesOfEdition().map(creation), ...indexCreations().map(({ statement }) => statement)].join()
  let number = 0
  for (let at = 0; at < layout.length; at++) number = (Math.imul(number, 31) + layout.charCodeAt(at)) | 0
  // A new file has 0.
  return number || 1
}
