import type { LastSync } from '../../database/lastSync'
import { stampOf } from '../../database/iZOR'
import type { ColumnOf, TableName } from '../../database/schema'
import type { DBScript } from '../../framework/dataAccess'
import { setISO8601 } from '../../framework/utilities'
import type { Phrase } from '../../lang/lang'
import type { ResultSet, Row } from '../protocol'

type Value = Row[string]
export type Source = string | ((row: Row) => Value)

/** Whose old rows go: everybody's in a refresh, or those of chosen accounts. */
export type Replaced = 'none' | 'all' | number[]

/** Keys that came again in a refresh run; the other rows go with the last page. */
export const REFRESHED = 'refreshed'
export const refreshedKeys = (table: string): string => `SELECT id FROM ${REFRESHED} WHERE name = '${table}'`

/** A set that arrived, and which of its rows are stored. */
export interface Stored {
  set: ResultSet
  selected: Row[]
  replaced: Replaced
}

/** What the log shows while the rows are stored; sets of an area with many have a number. */
export type LogText = [phrase: Phrase, number?: number]

export interface StoredSet {
  table: TableName
  /** The setting with the date of the data area that the set belongs to; some sets belong to none. */
  area?: LastSync
  log: LogText
  /** Where every column comes from: the row's short name, or a rule. The table's key comes first. */
  columns: Record<string, Source>
  /** Leaves rows out before they are stored. */
  select?: (set: ResultSet, replaced: Replaced) => Row[] | Promise<Row[]>
  /**
   * Which local rows the office must not overwrite; otherwise those that wait for their upload. Or which columns of
   * these, when the others go on following the office.
   */
  keeps?: string | readonly string[]
  /** What follows from the rows, in the same transaction. */
  after?: (script: DBScript, stored: Stored) => void
  /** The table that this fills beside the set's own. */
  alsoFills?: TableName
  /**
   * In a refresh run the rows that didn't come again go, once the last page is stored: all, or those that fulfil this.
   */
  replacedOnRefresh?: true | string
  /** Fetched for chosen accounts, the rows take the place of those that fulfil this. */
  replacedByAccount?: string
}

export interface SetOf<Table extends TableName> extends StoredSet {
  table: Table
  columns: Record<ColumnOf<Table>, Source>
}

/** Has the compiler ask for every column of each set's table. */
export const setsOf = <Tables extends Record<string, TableName>>(
  sets: { [Name in keyof Tables]: SetOf<Tables[Name]> },
): Record<string, StoredSet> => sets

export interface UpdatedSet {
  area?: LastSync
  log?: LogText
  /** Changes rows that are there; the row's short names in the order of the placeholders. */
  update: string
  values: string[]
}

/** What stands for an absent key, an empty text, or anything that counts as nothing. */
export const ifAbsent = (key: string, usual: Value): Source => (row) => (row[key] === undefined ? usual : row[key])
export const ifUnset = (key: string, usual: Value): Source => (row) => row[key] || usual
export const emptyIsNull = (key: string): Source => (row) => (row[key] === '' ? null : row[key])
export const zeroOrOne = (key: string): Source => (row) => (row[key] === true || row[key] === 1 ? 1 : 0)
export const always = (value: Value): Source => () => value
/** The office doesn't send this column: only the device fills it, and a row that comes again empties it. */
export const notSent = always(null)
/** Screens look for this text where a product has no value. */
export const nullText = (key: string): Source => ifUnset(key, 'null')
/** A flag that may come as a number or a text. */
export const flag = (key: string): Source => (row) => Number(Number(row[key]) === 1)
/** Written like the device's own times: they are sorted as texts. */
export const isoDate = (key: string): Source => (row) => {
  const date = setISO8601(String(row[key] ?? ''))
  return Number.isNaN(date.getTime()) ? null : stampOf(date)
}

/** The many lists of names. */
export const named = <Key extends string>(key: Key): Record<Key | 'name' | 'active', Source> =>
  ({ [key]: 'Id', name: 'n', active: 'a' }) as Record<Key | 'name' | 'active', Source>
