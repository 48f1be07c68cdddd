import type { General } from '../../database/models'
import { bGetSetting, GetSetting } from '../../database/settings'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { isBOJ } from '../../framework/environment'
import { joinSql, raw, sql, type Sql } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import type { CustomFilter } from './customFilter'
import { fieldsOf, OPTIONS_FROM } from './fieldCodes'

/** The fields that the company defined itself: what a filter offers of them, who passes it, and what records hold. */

/** Something else that records have, which the filter offers among the company's own fields. */
interface Attribute {
  /** Below 0, where no field of the company's own has its id. */
  Id: number
  /** Without a name only its choices are given. */
  name: string
  /** Where a record holds the id of its choice. */
  column: string
  /** Id and name of each. */
  choices: Sql
  isShown: boolean
}

const accountAttributes = (): Attribute[] => [
  {
    Id: -1, name: Lang.trans('Sales Rep'), column: 'accountRepId', isShown: isBOJ,
    choices: sql`SELECT cContactId AS Id, contact AS name FROM cAccount
      WHERE cContactId IN (SELECT accountRepId FROM cAccount)`,
  },
  {
    Id: -2, name: Lang.trans('Status'), column: 'cStatusId', isShown: bGetSetting('ShowStatusFilter'),
    choices: sql`SELECT cStatusId AS Id, name FROM cStatus`,
  },
]

const itemAttributes = (): Attribute[] =>
  ['cItemMisc1', 'cItemMisc2', 'cItemMisc3', 'cItemRating'].map((table, index) => ({
    Id: -index - 1,
    name: table === 'cItemRating' ? Lang.trans('Rating') : GetSetting(table),
    column: `${table}Id`,
    choices: sql`SELECT ${raw(`${table}Id`)} AS Id, name FROM ${raw(table)}`,
    isShown: true,
  }))

const attributesOf = (cTableId: number): Attribute[] =>
  cTableId === fieldsOf.items ? itemAttributes() : accountAttributes()

/** The choices of all attributes stand in one list, so each has its own million of ids. */
const MILLION = 1_000_000

/** Whether a record passes the filter; `record` is its table's name in the query. */
export function passesFilter(cTableId: number, record: string, { table, Id, value }: CustomFilter): Sql {
  const attribute = attributesOf(cTableId).find((one) => one.Id === Number(Id))
  if (attribute) return sql`${raw(`${record}.${attribute.column}`)} = ${Number(value) - attribute.Id * MILLION}`
  const key = raw(`${record}.${cTableId === fieldsOf.items ? 'cItemId' : 'cAccountId'}`)
  const holders = table === 'cCustomField'
    ? sql`cCustomFieldValue WHERE cCustomFieldId = ${Number(Id)} AND value = ${String(value)}`
    : sql`cCustomFieldOptionValueXref WHERE active = 1 AND cCustomFieldOptionValueId = ${Number(value)}`
  return sql`${key} IN (SELECT pkId FROM ${holders})`
}

/** What a record holds in one of the fields. */
export interface FieldValue {
  name: string
  value: string
  Id: number
}

/**
 * A column with all that a record holds, for `valuesIn`: so it comes with its record. `key` is the account's or the
 * item's id in the query; `others` select what it holds besides, in the columns of `FieldValue`.
 */
export const fieldValues = (cTableId: number, key: Sql, others: Sql[] = []): Sql => sql`(
  SELECT json_group_array(json_object('name', name, 'value', value, 'Id', Id) ORDER BY name, value) FROM (
    SELECT name, value, cCustomFieldId AS Id FROM cCustomFieldValue JOIN cCustomField USING (cCustomFieldId)
    WHERE cTableId = ${cTableId} AND active = 1 AND pkId = ${key}
    UNION ${joinSql([sql`SELECT field.name, choice.value, field.cCustomFieldOptionId + ${OPTIONS_FROM}
      FROM cCustomFieldOptionValueXref link
      JOIN cCustomFieldOptionValue choice USING (cCustomFieldOptionValueId)
      JOIN cCustomFieldOption field USING (cCustomFieldOptionId)
      WHERE field.cTableId = ${cTableId} AND field.active = 1 AND choice.active = 1 AND link.active = 1
        AND link.pkId = ${key}`, ...others], ' UNION ')}))`

export const valuesIn = (column: string): FieldValue[] => JSON.parse(column) as FieldValue[]

interface TableParams {
  /** One of `fieldsOf`. */
  cTableId: number
}

async function getCustomFieldBCF({ cTableId }: TableParams): Promise<QueryResult> {
  return database.getData(sql`SELECT cCustomFieldId AS Id, name FROM cCustomField
    WHERE cTableId = ${cTableId} AND active = 1 AND name <> '' ORDER BY Id`)
}

async function getCustomFieldOptionBCF({ cTableId }: TableParams): Promise<QueryResult> {
  const own = sql`SELECT cCustomFieldOptionId AS Id, name FROM cCustomFieldOption
    WHERE cTableId = ${cTableId} AND active = 1`
  const attributes = attributesOf(cTableId).filter(({ name, isShown }) => name && isShown)
  const offered = [own, ...attributes.map(({ Id, name }) => sql`SELECT ${Id}, ${name}`)]
  return database.getData(sql`${joinSql(offered, ' UNION ')} ORDER BY Id`)
}

async function getCustomFieldOptionValuesBCF({ cTableId }: TableParams): Promise<QueryResult> {
  const own = sql`SELECT cCustomFieldOptionValueId AS Id, cCustomFieldOptionId AS miscId, value AS name
    FROM cCustomFieldOptionValue choice JOIN cCustomFieldOption field USING (cCustomFieldOptionId)
    WHERE choice.active = 1 AND field.active = 1 AND cTableId = ${cTableId}`
  const attributes = attributesOf(cTableId).filter(({ isShown }) => isShown)
  const others = attributes.map(({ Id, choices }) => sql`SELECT Id + ${Id * MILLION}, ${Id}, name FROM (${choices})`)
  return database.getData(sql`${joinSql([own, ...others], ' UNION ')} ORDER BY Id`)
}

type Choice = Pick<General, 'Id' | 'name'>

interface CustomFieldFilters {
  fields: Choice[]
  options: Choice[]
  /** `miscId` is the option field that a value belongs to. */
  values: (Choice & { miscId: number })[]
}

type Results = [fields: QueryResult, options: QueryResult, values: QueryResult]

const getCustomFieldFiltersVCF = ([fields, options, values]: Results): CustomFieldFilters => ({
  fields: fields.records(),
  options: options.records(),
  values: values.records(),
})

async function getCustomFieldByAccountBCF({ cAccountId }: { cAccountId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT cCustomFieldId AS Id, value AS code, name
    FROM cCustomFieldValue JOIN cCustomField USING (cCustomFieldId)
    WHERE cTableId = ${fieldsOf.accounts} AND pkId = ${cAccountId}`)
}

const getCustomFieldByAccountVCF = ([fields]: [QueryResult]): (Choice & { code: string })[] => fields.records()

const customFieldCommands = registerCommands({
  getCustomFieldFilters: command(
    [getCustomFieldBCF, getCustomFieldOptionBCF, getCustomFieldOptionValuesBCF],
    getCustomFieldFiltersVCF,
  ),
  getCustomFieldByAccount: command([getCustomFieldByAccountBCF], getCustomFieldByAccountVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof customFieldCommands> {} }
