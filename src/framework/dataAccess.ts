import { DatabaseFailure, type Job, type JobResult, type Statement } from './engine'
import { sql, type Sql, type SqlValue } from './sql'

/** The result of one statement or script; a failed one rejects instead, with a `DatabaseFailure`. */
export class QueryResult {
  readonly errorMessage = false
  data: SqlValue[][] | null
  readonly numRowsFetched: number
  readonly insertedID: number | null
  readonly numResultFields: number | null
  readonly fieldNames: string[] | null
  readonly rowsAffected: number

  constructor({ rows, fieldNames, insertedID, rowsAffected }: JobResult) {
    this.data = rows
    this.numRowsFetched = rows?.length ?? 0
    this.insertedID = insertedID
    this.numResultFields = fieldNames?.length ?? null
    this.fieldNames = fieldNames
    this.rowsAffected = rowsAffected
  }

  /** The rows of a query. A change has none. */
  get rows(): SqlValue[][] {
    return this.data ?? []
  }

  /** The same rows as objects, by the names of their columns. */
  records<Row>(): Row[] {
    const names = this.fieldNames ?? []
    return this.rows.map((row) => Object.fromEntries(row.map((value, index) => [names[index], value])) as Row)
  }
}

/** Where jobs run: the worker in the browser, the engine itself in tests. Jobs complete in the order given. */
export type EngineLink = (job: Job) => Promise<JobResult>

const toStatement = (statement: Sql | string, params?: SqlValue[]): Statement =>
  typeof statement === 'string' ? { sql: statement, params } : { sql: statement.text, params: statement.values }

/** The single gateway to the local database. */
export class DataAccessObject {
  private link: Promise<EngineLink> | undefined
  /** Called after every change that the database has kept. */
  onChanged = (): void => {}

  /** `open` runs with the first statement at the latest; after a failure the next statement tries again. */
  constructor(private open: () => Promise<EngineLink>) {}

  /** Opens the database anew: for tests, and for a start that is tried again. */
  reopen(open = this.open): void {
    this.open = open
    this.link = undefined
  }

  getData(statement: Sql | string, params?: SqlValue[]): Promise<QueryResult> {
    return this.run({ kind: 'query', statement: toStatement(statement, params) })
  }

  setData(statement: Sql | string, params?: SqlValue[]): Promise<QueryResult> {
    return this.run({ kind: 'change', statement: toStatement(statement, params) })
  }

  /** All or nothing, in one transaction. */
  executeBatch(statements: Statement[]): Promise<QueryResult> {
    return this.run({ kind: 'script', statements })
  }

  /** Opens the database while nothing is asked yet. The first statement tells of a failure. */
  openAhead(): void {
    this.opened().catch(() => {})
  }

  private opened(): Promise<EngineLink> {
    return (this.link ??= this.open().catch((failure: unknown) => {
      this.link = undefined
      throw failure
    }))
  }

  private run(job: Job): Promise<QueryResult> {
    return this.opened().then((link) => link(job)).then((result) => {
      if (job.kind !== 'query') this.onChanged()
      return new QueryResult(result)
    })
  }
}

/** The app's one database. Whoever starts the app says where it is kept. */
export const database =
  new DataAccessObject(() => Promise.reject(new DatabaseFailure('The database is not open yet', 'refused')))

/** An ordered list of statements that take effect together or not at all. */
export class DBScript {
  private readonly statements: Statement[] = []

  constructor(private readonly access: DataAccessObject = database) {}

  addStatement(statement: Sql | string, params?: SqlValue[]): this {
    this.statements.push(toStatement(statement, params))
    return this
  }

  addStatements(statements: readonly (Sql | string)[]): this {
    for (const statement of statements) this.addStatement(statement)
    return this
  }

  /** Where this doesn't hold, the script fails here and changes nothing. */
  onlyIf(condition: Sql): this {
    // SQLite has no statement for that; a text that is no JSON is an error.
    return this.addStatement(sql`SELECT json(iif(${condition}, '1', 'refused'))`)
  }

  /** The same statement once for each row; the fast way to store a download. */
  addRows(statement: string, rows: SqlValue[][]): this {
    if (rows.length) this.statements.push({ sql: statement, rows })
    return this
  }

  executeSetDataScript(): Promise<QueryResult> {
    return this.access.executeBatch(this.statements)
  }
}
