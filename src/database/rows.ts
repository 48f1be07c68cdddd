import { joinSql, raw, sql, type Sql, type SqlPart, type SqlValue } from '../framework/sql'
import type { ColumnOf, TableName } from './schema'

/** A row by its columns: values, or pieces of SQL that work them out. */
export type RowOf<Table extends TableName> = Partial<Record<ColumnOf<Table>, SqlPart>>

/** Of a record the columns that its table has. */
export const pick = <Row, Name extends keyof Row>(record: Row, names: readonly Name[]): Pick<Row, Name> =>
  Object.fromEntries(names.map((name) => [name, record[name]])) as Pick<Row, Name>

/** What a SELECT gives under each name. */
export const selected = (columns: Record<string, Sql>): Sql =>
  joinSql(Object.entries(columns).map(([name, value]) => sql`${value} AS ${raw(name)}`))

type Way = 'INSERT' | 'INSERT OR REPLACE'

const into = (way: Way, table: TableName, names: readonly string[], values: Sql): Sql =>
  sql`${raw(way)} INTO ${raw(table)} (${raw(names.join(', '))}) VALUES (${values})`

const add = (way: Way, table: TableName, row: object): Sql =>
  into(way, table, Object.keys(row), joinSql(Object.values(row).map((value: SqlPart) => sql`${value}`)))

/**
 * A new row names its key: `ownKey` where the office numbers the rows, or it would take the number of another record;
 * null where only this device does.
 */
export type NewRow<Table extends TableName> = RowOf<Table> & Record<`${Table}Id` & ColumnOf<Table>, SqlPart>

export const insert = <Table extends TableName>(table: Table, row: NewRow<Table>): Sql => add('INSERT', table, row)

/** Takes the place of a row with the same key; columns that aren't named are empty then. */
export const upsert = <Table extends TableName>(table: Table, row: NewRow<Table>): Sql =>
  add('INSERT OR REPLACE', table, row)

/**
 * A subquery for each of many rows needs an index on what it looks up, or takes minutes. Where there is none, sum up
 * first and join: `UPDATE … FROM`.
 */
export function update<Table extends TableName>(table: Table, row: RowOf<Table>, condition: Sql): Sql {
  const changes = Object.entries<SqlPart>(row as Record<string, SqlPart>)
  return sql`UPDATE ${raw(table)} SET ${joinSql(changes.map(([name, value]) => sql`${raw(name)} = ${value}`))}
    WHERE ${condition}`
}

/** For a script's `addRows`: of each record what it has under these names. */
export const rowsOf = <Table extends TableName, Name extends ColumnOf<Table>>(
  way: Way, table: Table, names: readonly Name[], records: readonly Record<Name, SqlValue>[],
): [statement: string, rows: SqlValue[][]] => [
  into(way, table, names, raw(names.map(() => '?').join(', '))).text,
  records.map((record) => names.map((name) => record[name])),
]
