import type { ColumnOf, TableName } from '../../database/schema'
import type { Sql, SqlValue } from '../../framework/sql'
import type { Phrase } from '../../lang/lang'

/**
 * What waits for its upload is what its kind calls `pending`; nothing else marks it. What can't go up yet, such as an
 * open visit or what somebody must approve first, is `unfinished`: the question before a wipe counts both. What its
 * user has to finish first is `leftOpen`, and the end of each run names it.
 *
 * A record keeps its device id, and once it was sent its time as well, until the office has answered: ours knows a
 * repeat by them. The protocol doesn't say so, and another office may book twice what comes twice: let nothing new lean
 * on it. An order that is deleted while its answer is missing goes up once more, as void, and a note as deleted.
 * Nothing goes up twice in one run.
 */

/** Not confirmed by the office yet. */
export const waiting = 'coalesce(SyncFlag, 1) = 1'

/** Made and deleted here before it ever went up: nobody misses it. */
export const neverSent = (key: string): string => `(${key} < 0 AND active = 0)`

/** What a request says of a field: an expression over the row, or a value of its own; nothing of one that is null. */
type Field = string | (() => SqlValue) | null

/** What only this device needs to know. */
type Mark = 'SyncFlag' | 'syncFlag' | 'mayHaveArrived' | 'isInFunds' | 'sendsMail' | 'isDiscountPicked'

/** The fields of a request in their order. Every column of the table is among them, or `leftOut`. */
export type Fields<Table extends TableName> = Record<Exclude<ColumnOf<Table>, Mark>, Field> & Record<string, Field>

const each = <Name extends string, Value extends Field>(names: Name[], value: (name: Name) => Value) =>
  Object.fromEntries(names.map((name) => [name, value(name)])) as Record<Name, Value>

export const columns = <Name extends string>(...names: Name[]) => each(names, (name): string => name)
/** The office doesn't need these columns, or gets them under another name. */
export const leftOut = <Name extends string>(...names: Name[]) => each(names, () => null)

export type Values = Record<string, SqlValue | undefined>

/** A record as it was read and sent. Its text tells later whether somebody changed it meanwhile. */
export interface Sent {
  id: number
  row: Values
  lines: Values[]
  text: string
  /** An earlier try was never answered. */
  mayHaveArrived: boolean
}

/** What the office says about one record: its own ids, or why it refuses. */
export type Answer = Record<string, string | number | null | undefined>

/** A document with its records; they bear the root's name unless another is given. */
export interface XmlForm {
  root: string
  record?: string
}

type Form =
  /** The values of one record, joined by bars. */
  | 'record'
  /** The same for a stored procedure of the office. */
  | { table: string; procedure: string }
  | XmlForm
  /** The office passes it on to a customer. */
  | 'mail'

/** A row that refers to a record by its id. */
export type Reference = [table: TableName, column: string, condition?: string]

/** How a waiting record appears in the list of the Sync screen: expressions over its row. */
export interface Listing {
  TypeId: number
  type: string
  typeName: (type: SqlValue) => string
  cAccountId?: string
  Company?: string
  name2?: string
  /** How the second name is told, where it isn't text. */
  tellName2?: (value: SqlValue) => string
  date: string
}

interface LinesOf<Table extends TableName> {
  table: Table
  key: string
  record: string
  fields: Fields<Table>
  condition?: string
  noneReason: Phrase
}

/** How records of one kind reach the office, and what its answer changes here. */
export interface UploadKind<Table extends TableName = TableName, Lines extends TableName = TableName> {
  /** A phrase that names the record in the log, before its id. */
  title: Phrase
  /** A number sign follows the phrase. */
  isNumbered?: true
  /** The log names each record, not only those that fail. */
  announced?: true
  /** What the log says of a record that arrived; nothing for kinds that go up in numbers. */
  done?: 'Sent' | 'Synchronized'
  table: Table
  key: string
  /** Which rows wait for the next synchronisation. */
  pending: string
  /** Which of these must wait longer, because what they belong to has no id of the office yet. */
  waits?: string
  /** Which of them others hold back that failed: the user hears why. */
  isHeld?: { which: string; says: Phrase }
  /** Which rows a wipe would lose besides the pending ones: what isn't finished yet, and can't go up. */
  unfinished?: string
  /** A wipe may take them without a word: nobody has made them by hand. */
  isExpendable?: true
  /** Which rows stay here until their user has finished them: the end of a run says so, and names them. */
  leftOpen?: { which: string; name: string; says: Phrase }
  /** In which order they go up, where their ids don't tell it. */
  order?: string
  isKept?: () => boolean
  listing?: Listing

  /** The office's name for the request. */
  request: string
  form: Form
  /** How long an answer may take, and how long the whole job. */
  seconds?: number
  minutes?: number
  fields: Fields<Table>
  /** The office waits for the document, also when it holds no record. */
  sendsNone?: true
  /** Rows that go up with the record; without any of them it can't. */
  lines?: LinesOf<Lines>
  /** What SQL can't say about the values. */
  shape?: (row: Values) => Values | Promise<Values>
  /** A file that must be there before the office can take its description. */
  file?: (row: Values) => { path: string; isTask: boolean }

  /** The column that marks a record which was sent and never answered: the office may have it. */
  unansweredMark?: string
  /** Where the answer holds the office's id. */
  serverId?: string
  /** Most records made here have a negative id and take the office's. */
  keepsId?: true
  /** These rows follow the record to its new id. */
  references?: Reference[]
  /** More changes that the answer brings. They see the record under its old id. */
  alsoChanges?: (sent: Sent, answer: Answer) => Sql[]
  /** More lines of the log after a success. */
  tells?: (sent: Sent, answer: Answer) => { text: string; isError?: boolean }[]
  /** What the office's codes mean; `other` stands for all that aren't named. */
  refusals?: Record<string, Phrase>
}

/**
 * What was made here goes before what was changed: after a lost answer a record may stand here twice, and of the two
 * only the office's copy can be the newer one.
 */
export const orderOf = ({ order, key }: UploadKind): string => order ?? `${key} > 0, abs(${key})`

/** Has the compiler ask for every column of its tables. */
export const uploadKind = <Table extends TableName, Lines extends TableName>(
  kind: UploadKind<Table, Lines>,
): UploadKind => kind

/** The office takes -1 for "none" in some fields. */
export const orMinusOne = (column: string): string =>
  `CASE WHEN coalesce(${column}, '') IN ('', 0, '0') THEN -1 ELSE ${column} END`
export const columnsOrMinusOne = <Name extends string>(...names: Name[]) => each(names, orMinusOne)
