/*
 * Builds SELECT statements from `sql` fragments and returns their rows through `database.getData`;
 * nothing here writes. The queries for options and for their values each join the company's own
 * rows by UNION with lists made up from other tables. Both take these from `pseudoFields`, so the
 * negative id of a made-up field in one answer matches the `miscId` of its values in the other.
 * Statements joined that way line up by position, so their columns must keep the same number and
 * order.
 */
import { GetSetting, bGetSetting } from '../../database/settings'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isBOJ } from '../../framework/environment'
import { joinSql, raw, sql, type Sql } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import { REP_OFFSET, STATUS_OFFSET, contactType } from './searchCodes'

/** Small read-only lists that fill pickers: cities, states, statuses, sales reps, custom fields, ship-to accounts. */

interface PrimaryParams {
  /** 1 for the user's own customers, 0 for those of others. */
  isPrimary: number
}

/**
 * The tail of a query: callers put their SELECT before it and their ORDER BY after it. Customers
 * whose `isPrimary` is null match neither 0 nor 1.
 */
const activeCustomers = ({ isPrimary }: PrimaryParams): Sql =>
  sql`FROM cAccount WHERE active = 1 AND cContactTypeId = ${contactType.customer} AND isPrimary = ${isPrimary}`

export async function getCitiesBCF(params: PrimaryParams): Promise<QueryResult> {
  // In SQL a text joined with null is null, so a customer without a city or state ends up under
  // ''. The order needs `cAccount.city`, as plain `city` would mean the joined text of the result.
  // State goes first: "Chur, GR" comes before "Adliswil, ZH".
  return database.getData(sql`SELECT DISTINCT coalesce(city || ', ' || state, '') AS city ${activeCustomers(params)}
    ORDER BY state, cAccount.city`)
}

export async function getStatiesBCF(params: PrimaryParams): Promise<QueryResult> {
  return database.getData(sql`SELECT DISTINCT state ${activeCustomers(params)} ORDER BY state`)
}

interface TableParams {
  /** Whose fields: 1 accounts, 3 items. */
  cTableId: number
}

/** A list that the custom filters offer beside the company's own fields, under ids below theirs. */
interface PseudoField {
  /**
   * Negative, so these come before the company's own fields when sorted by `Id`.
   */
  Id: number
  /** Without a name only its values are given. */
  name: string
  /**
   * Selects the value's id, the `Id` of this field and the value's name, in that order.
   */
  values: Sql
}

function accountPseudoFields(): PseudoField[] {
  const fields: PseudoField[] = []
  if (bGetSetting('ShowStatusFilter')) {
    // The offset shifts the status ids away from those of real option values and of the sales reps
    // below. Whoever reads a chosen value has to add it again to get the status.
    fields.push({ Id: -2, name: Lang.trans('Status'), values: sql`SELECT cStatusId - ${STATUS_OFFSET}, -2, name FROM cStatus` })
  }
  if (isBOJ) {
    // Only contacts that some account names as its representative.
    const reps = sql`FROM cAccount WHERE cContactId IN (SELECT accountRepId FROM cAccount)`
    fields.push({ Id: -1, name: 'Sales Rep', values: sql`SELECT cContactId - ${REP_OFFSET}, -1, contact ${reps}` })
  }
  return fields
}

const itemPseudoFields = (): PseudoField[] =>
  ['cItemMisc1', 'cItemMisc2', 'cItemMisc3', 'cItemRating'].map((table, index) => {
    // Gives each table a range of its own: value 15 of `cItemMisc2`, at place 2, becomes 15 -
    // 2,000,000 = -1,999,985. The ranges stay apart while the ids in the tables are below a
    // million.
    const place = index + 1
    return {
      Id: -place,
      name: table === 'cItemRating' ? 'Rating' : GetSetting(table),
      values: sql`SELECT ${raw(`${table}Id`)} - ${place * 1_000_000}, ${-place}, name FROM ${raw(table)}`,
    }
  })

/**
 * Every table number other than 3 gets the lists for accounts.
 */
const pseudoFields = ({ cTableId }: TableParams): PseudoField[] => (cTableId === 3 ? itemPseudoFields() : accountPseudoFields())

export async function getCustomFieldBCF({ cTableId }: TableParams): Promise<QueryResult> {
  // The comparison with '' also drops fields whose name is null.
  return database.getData(sql`SELECT cCustomFieldId AS Id, name FROM cCustomField
    WHERE cTableId = ${cTableId} AND active = 1 AND name <> '' ORDER BY Id`)
}

export async function getCustomFieldOptionBCF(params: TableParams): Promise<QueryResult> {
  const own = sql`SELECT cCustomFieldOptionId AS Id, name FROM cCustomFieldOption WHERE cTableId = ${params.cTableId} AND active = 1`
  // A list for which no name is set is not offered as a field, though its values are still
  // returned by the query for values.
  const offered = pseudoFields(params).filter((field) => field.name)
  // The ORDER BY applies to the whole union, and its column names come from the first SELECT.
  return database.getData(sql`${joinSql([own, ...offered.map(({ Id, name }) => sql`SELECT ${Id}, ${name}`)], ' UNION ')} ORDER BY Id`)
}

export async function getCustomFieldOptionValuesBCF(params: TableParams): Promise<QueryResult> {
  // A value counts only while its option is active too.
  const own = sql`SELECT cCustomFieldOptionValueId AS Id, cCustomFieldOptionId AS miscId, value AS name
    FROM cCustomFieldOptionValue choice JOIN cCustomFieldOption field USING (cCustomFieldOptionId)
    WHERE choice.active = 1 AND field.active = 1 AND cTableId = ${params.cTableId}`
  return database.getData(sql`${joinSql([own, ...pseudoFields(params).map((field) => field.values)], ' UNION ')} ORDER BY Id`)
}

export interface AccountParams {
  cAccountId: number
}

export async function getCustomFieldByAccountBCF({ cAccountId }: AccountParams): Promise<QueryResult> {
  // `pkId` can be the number of an account or of an item. Without `cTableId = 1`, values of an
  // item with the same number would be mixed in.
  return database.getData(sql`SELECT cCustomFieldId AS Id, value AS code, name
    FROM cCustomFieldValue JOIN cCustomField USING (cCustomFieldId) WHERE cTableId = 1 AND pkId = ${cAccountId}`)
}

export async function getStatusBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cStatusId AS Id, name FROM cStatus ORDER BY name`)
}

interface SalesRepParams {
  cContactTypeId: number
  /** Usually the user, who isn't to be picked. */
  exceptContactId: number | string
}

export async function getSalesRepBCF({ cContactTypeId, exceptContactId }: SalesRepParams): Promise<QueryResult> {
  // `name` in the ORDER BY is the alias, so this sorts by `contact`.
  return database.getData(sql`SELECT cContactId AS Id, contact AS name FROM cAccount
    WHERE active = 1 AND cContactTypeId = ${cContactTypeId} AND cContactId <> ${exceptContactId} ORDER BY name`)
}

/** The account itself, its children, and the other children of its parent. */
export async function getChildAccountsBCF({ cAccountId }: AccountParams): Promise<QueryResult> {
  // A `parentId` of 0 means no parent. Without the check for > 0, every account without a parent
  // would count as a sibling of every other. DISTINCT merges the rows of an account with several
  // contacts where these columns agree.
  return database.getData(sql`SELECT DISTINCT cAccountId, name, address, address2, city, parentId FROM cAccount
    WHERE cAccountId = ${cAccountId} OR parentId = ${cAccountId}
      OR parentId IN (SELECT parentId FROM cAccount WHERE parentId > 0 AND cAccountId = ${cAccountId})
    ORDER BY name, address2, address`)
}

export async function getActivityGroupBCF(): Promise<QueryResult> {
  return database.getData('SELECT cActivityGroupId AS Id, name FROM cActivityGroup WHERE active = 1 ORDER BY cActivityGroupId')
}
