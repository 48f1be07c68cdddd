import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { SqlValue } from './sql'

export interface Statement {
  sql: string
  params?: SqlValue[]
  /** The same statement, once for each row of values: how downloads store thousands of rows. */
  rows?: SqlValue[][]
}

export type Job =
  | { kind: 'query' | 'change'; statement: Statement }
  | { kind: 'script'; statements: Statement[] }

export interface JobResult {
  rows: SqlValue[][] | null
  fieldNames: string[] | null
  insertedID: number | null
  rowsAffected: number
}

export type FailureReason = 'statement' | 'full' | 'elsewhere' | 'refused' | 'closed'

/**
 * `full`: the device has no room; `elsewhere`: another tab holds the data; `refused`: the browser keeps no data for us;
 * `closed`: it has closed the files, or deleted them.
 */
export class DatabaseFailure extends Error {
  constructor(message: string, readonly reason: FailureReason = 'statement') {
    super(message)
  }
}

const SQLITE_IOERR = 10
const SQLITE_FULL = 13
const SQLITE_ROW = 100
const SQLITE_DONE = 101
const [INTEGER, FLOAT, TEXT, , NULL] = [1, 2, 3, 4, 5]
/** The bound text stays where it is until the statement has run, so the engine needn't copy it. */
const STATIC = 0
const BIG = 2 ** 31
const SHORT = 48
const LAST_ASCII = 127

type Exports = Record<string, (...args: (number | bigint)[]) => number> & {
  sqlite3_column_int64: (...args: number[]) => bigint
}

/** The one SQLite engine: in the browser it runs in a worker on the stored file, in tests in memory. */
export class Engine {
  private readonly c: Exports
  private readonly encoder = new TextEncoder()
  private readonly decoder = new TextDecoder()
  private scratch = 0
  private scratchSize = 0

  constructor(private readonly sqlite: Sqlite3Static, private readonly db: Database) {
    // The engine's own bind() is ten times slower than the functions it wraps.
    this.c = sqlite.wasm.exports as unknown as Exports
  }

  run(job: Job): JobResult {
    if (job.kind === 'script') return this.runScript(job.statements)
    const result = this.runStatement(job.statement, job.kind === 'query')
    return job.kind === 'query'
      ? { ...result, insertedID: null, rowsAffected: 0 }
      : { ...result, rows: null, fieldNames: null }
  }

  private runScript(statements: Statement[]): JobResult {
    this.runStatement({ sql: 'BEGIN IMMEDIATE' }, false)
    /** By the last statement. */
    let insertedID: JobResult['insertedID'] = null
    try {
      for (const statement of statements) ({ insertedID } = this.runStatement(statement, false))
      this.runStatement({ sql: 'COMMIT' }, false)
    } catch (failure) {
      // Some failures, a full store for one, have ended the transaction already. This call fails without a word then,
      // so that the caller learns of the first failure.
      this.sqlite.capi.sqlite3_exec(this.db.pointer!, 'ROLLBACK', 0, 0, 0)
      throw failure
    }
    return { rows: null, fieldNames: null, insertedID, rowsAffected: 0 }
  }

  private runStatement({ sql, params = [], rows }: Statement, wantsRows: boolean): JobResult {
    const { capi } = this.sqlite
    const prepared = this.db.prepare(sql)
    const statement = prepared.pointer as unknown as number
    const found: SqlValue[][] = []
    const changesBefore = capi.sqlite3_total_changes(this.db.pointer!)
    try {
      const columns = this.c.sqlite3_column_count(statement)
      for (const values of rows ?? [params]) {
        this.bind(statement, values)
        let code = this.c.sqlite3_step(statement)
        while (code === SQLITE_ROW) {
          if (wantsRows) found.push(this.readRow(statement, columns))
          code = this.c.sqlite3_step(statement)
        }
        if (code !== SQLITE_DONE) throw this.failure(code, !wantsRows)
        this.c.sqlite3_reset(statement)
      }
      const rowsAffected = capi.sqlite3_total_changes(this.db.pointer!) - changesBefore
      // After an UPDATE the engine still reports the id of the last insert, whoever made it.
      const inserted = rowsAffected > 0 && /^\s*(insert|replace)\b/i.test(sql)
      return {
        rows: found,
        fieldNames: found.length ? prepared.getColumnNames() : [],
        insertedID: inserted ? Number(capi.sqlite3_last_insert_rowid(this.db.pointer!)) : null,
        rowsAffected,
      }
    } finally {
      prepared.finalize()
    }
  }

  private failure(code: number, isChange: boolean): DatabaseFailure {
    // The browser's files can't say that they may not grow: the write fails, and that is all.
    const isFull = (code & 0xff) === SQLITE_FULL || (isChange && (code & 0xff) === SQLITE_IOERR)
    return new DatabaseFailure(this.sqlite.capi.sqlite3_errmsg(this.db.pointer!), isFull ? 'full' : 'statement')
  }

  private bind(statement: number, values: SqlValue[]): void {
    const expected = this.c.sqlite3_bind_parameter_count(statement)
    if (expected !== values.length) {
      throw new DatabaseFailure(`The statement takes ${expected} values, not ${values.length}`)
    }
    let room = 0
    for (const value of values) if (typeof value === 'string') room += value.length * 3
    let free = this.reserve(room)
    values.forEach((value, index) => {
      const position = index + 1
      if (typeof value === 'string') {
        const length = this.write(value, free)
        this.c.sqlite3_bind_text(statement, position, free, length, STATIC)
        free += length
      } else if (typeof value === 'number' && !Number.isNaN(value)) this.bindNumber(statement, position, value)
      else this.c.sqlite3_bind_null(statement, position)
    })
  }

  /** Writes a text into the engine's memory, and returns how many bytes it takes there. */
  private write(text: string, start: number): number {
    const memory = this.sqlite.wasm.heap8u()
    // Calling the encoder takes longer than copying what most columns hold: short texts of plain letters.
    let length = 0
    if (text.length <= SHORT) {
      for (; length < text.length; length++) {
        const letter = text.charCodeAt(length)
        if (letter > LAST_ASCII) break
        memory[start + length] = letter
      }
    }
    if (length === text.length) return length
    return this.encoder.encodeInto(text, memory.subarray(start, start + text.length * 3)).written
  }

  private bindNumber(statement: number, position: number, value: number): void {
    // A whole number bound as a decimal would reach a text column as "1000.0".
    if (!Number.isSafeInteger(value)) this.c.sqlite3_bind_double(statement, position, value)
    else if (value >= -BIG && value < BIG) this.c.sqlite3_bind_int(statement, position, value)
    else this.c.sqlite3_bind_int64(statement, position, BigInt(value))
  }

  private reserve(bytes: number): number {
    // Never null: SQLite takes an empty text at address 0 for NULL.
    if (bytes + 1 > this.scratchSize) {
      const size = Math.max(bytes + 1, 65_536)
      // First, because it throws when the memory is used up: the old room must still be ours then.
      const room = this.sqlite.wasm.alloc(size) as unknown as number
      if (this.scratch) this.sqlite.wasm.dealloc(this.scratch)
      this.scratch = room
      this.scratchSize = size
    }
    return this.scratch
  }

  private readRow(statement: number, columns: number): SqlValue[] {
    const row: SqlValue[] = []
    for (let column = 0; column < columns; column++) row.push(this.readValue(statement, column))
    return row
  }

  private readValue(statement: number, column: number): SqlValue {
    switch (this.c.sqlite3_column_type(statement, column)) {
      case INTEGER:
        return Number(this.c.sqlite3_column_int64(statement, column))
      case FLOAT:
        return this.c.sqlite3_column_double(statement, column)
      case NULL:
        return null
      case TEXT:
      default: {
        const start = this.c.sqlite3_column_text(statement, column)
        return this.decoder.decode(
          this.sqlite.wasm.heap8u().subarray(start, start + this.c.sqlite3_column_bytes(statement, column)),
        )
      }
    }
  }
}
