import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, renameSync, rmSync, statSync } from 'node:fs'
import { dirname } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import sqlite, { type Database } from 'node-sqlite3-wasm'
import { fillCompany, type CompanySize } from './company/sampleCompany'
import { createDeviceTable } from './devices'
import { createFundTable } from './funds'
import { createMailTable } from './mail'
import { partOfCustomer, quoted, resultSets, type ResultSet } from './resultSets'
import { createUserTable, type User } from './users'
import { createWarehouseTables } from './warehouse'
import { NEVER, type Row } from './protocol'
import { createPhotoTable } from './uploads/photos'
import { createReceivedTable } from './uploads/receive'

const ABANDONED_AFTER = 5000
/** In KB: a large table fits, which else is read from the file again for each page of a download. */
const CACHE = 131_072

/** The engine locks by a folder beside the file, and an office that was killed leaves it behind for ever. */
async function clearAbandonedLock(file: string) {
  const lock = `${file}.lock`
  while (existsSync(lock)) {
    const age = Date.now() - (statSync(lock, { throwIfNoEntry: false })?.mtimeMs ?? 0)
    if (age > ABANDONED_AFTER) rmSync(lock, { recursive: true, force: true })
    else await pause(100)
  }
}

const createTables = [
  createUserTable,
  createDeviceTable,
  createReceivedTable,
  createPhotoTable,
  createFundTable,
  createMailTable,
  createWarehouseTables,
  'CREATE TABLE office (company TEXT NOT NULL)',
  ...[...new Map(Object.values(resultSets).map((set) => [set.table, set])).values()].flatMap(({ table, columns }) => {
    const [key, ...others] = Object.values(columns)
    return [
      `CREATE TABLE ${table} (${key} INTEGER PRIMARY KEY, ${others.map(quoted).join(', ')}, changed INTEGER NOT NULL)`,
      `CREATE INDEX ${table}Changed ON ${table} (changed)`,
    ]
  }),
].join(';\n')

/** Tells files apart whose tables differ from these. */
const layout = createHash('sha256').update(createTables).digest().readInt32BE()

/** Fills the new file under another name first, so that no half company ever stands there. */
async function createOffice(file: string, company: CompanySize) {
  const unfinished = `${file}.new`
  for (const left of [unfinished, `${unfinished}-journal`, `${unfinished}.lock`]) {
    rmSync(left, { recursive: true, force: true })
  }
  const db = new sqlite.Database(unfinished)
  try {
    db.exec(`BEGIN; ${createTables}; PRAGMA user_version = ${layout}`)
    db.run('INSERT INTO office (company) VALUES (?)', [String(company)])
    await fillCompany(db, company)
    db.exec('COMMIT')
  } finally {
    db.close()
  }
  renameSync(unfinished, file)
}

/**
 * Opens the office's file, and makes it when there is none. One with other tables, from another version, is set aside.
 */
export async function openOfficeDatabase(file: string, company: CompanySize): Promise<Database> {
  mkdirSync(dirname(file), { recursive: true })
  await clearAbandonedLock(file)
  if (!existsSync(file)) await createOffice(file, company)
  const db = new sqlite.Database(file)
  db.exec(`PRAGMA cache_size = -${CACHE}`)
  if (db.get('PRAGMA user_version')?.user_version !== layout) {
    db.close()
    renameSync(file, `${file}.old`)
    console.warn(`${file} comes from another version: kept as ${file}.old, and a new one made`)
    return openOfficeDatabase(file, company)
  }
  const stored = db.get('SELECT company FROM office')?.company
  if (stored === String(company)) return db
  db.close()
  throw new Error(
    `${file} holds the ${String(stored)} company, not the ${company} one: name another file, or delete it`,
  )
}

export interface Page {
  number: number
  size: number
}

/**
 * A device has counted its own movements already. Of those it only gets the ones that followed somebody else's, without
 * their quantity: they tell what is left, which the office alone knows.
 */
function ownMovements({ table, columns, counted }: ResultSet, since: number, userId: number) {
  if (!counted || since <= NEVER) return { condition: '', valueOf: quoted }
  const [key] = Object.values(columns)
  const { by, quantity, stock } = counted
  const isSameStock = stock.map((name) => `other.${name} = ${table}.${name}`).join(' AND ')
  return {
    condition: ` AND (${by} <> ${userId} OR EXISTS (SELECT 1 FROM ${table} AS other
      WHERE ${isSameStock} AND other.${key} < ${table}.${key} AND other.changed >= ${since}
      AND other.${by} <> ${userId}))`,
    valueOf: (column: string) => (column === quantity ? `iif(${by} = ${userId}, 0, ${quantity})` : quoted(column)),
  }
}

interface Wanted {
  since: number
  user: User
  page?: Page
  /** Only these accounts' rows; all when empty. */
  chosen: number[]
}

interface Found {
  rows: Row[]
  remaining: number
}

/** What a user's pages are taken from. */
interface Source {
  owner: string
  select: string
  count: string
  key: string
  shortKey: string
}

interface LastPage {
  query: string
  number: number
  end: unknown
  total: number
}

/** Where each owner's last page ended. Without it, every page counts its way through all the others. */
const lastPages = new WeakMap<Database, Map<string, LastPage>>()

function readPage(db: Database, { owner, select, count, key, shortKey }: Source, { number, size }: Page): Found {
  const known = lastPages.get(db) ?? new Map<string, LastPage>()
  lastPages.set(db, known)
  const query = `${select} ORDER BY ${key} LIMIT ${size}`
  const before = known.get(owner)
  const follows = before?.query === query && before.number === number - 1
  const start = (number - 1) * size
  const rows = db.all(
    follows ? `${select} AND ${key} > ${before.end} ORDER BY ${key} LIMIT ${size}` : `${query} OFFSET ${start}`,
  ) as Row[]
  const total = follows ? before.total : Number(db.get(count)?.total)
  if (rows.length) known.set(owner, { query, number, end: rows.at(-1)![shortKey], total })
  return { rows, remaining: Math.max(0, total - start - rows.length) }
}

/**
 * The rows of a set that changed since a date, in the order of their keys. A row that changes between two pages joins
 * the rest or comes with the next download, which asks from the time of the first page.
 */
export function changedRows(
  db: Database,
  set: ResultSet,
  { since, user, page, chosen }: Wanted,
): Found {
  const { table, columns, account, owner } = set
  const { condition, valueOf } = ownMovements(set, since, user.userId)
  const limits = [
    ...(account && chosen.length ? [`${account} IN (${chosen.join(', ')})`] : []),
    ...(owner ? [`${owner} IN (0, ${user.userId})`] : []),
    ...(user.cAccountId ? [partOfCustomer(set, user.cAccountId)] : []),
  ]
  const where = `FROM ${table} WHERE changed >= ${since}${limits.map((limit) => ` AND ${limit}`).join('')}${condition}`
  const [[shortKey, key]] = Object.entries(columns)
  const fields = Object.entries(columns).map(([short, column]) => `${valueOf(column)} AS ${quoted(short)}`)
  const select = `SELECT ${fields.join(', ')} ${where}`
  if (!page) return { rows: db.all(`${select} ORDER BY ${key}`) as Row[], remaining: 0 }

  const count = `SELECT count(*) AS total ${where}`
  return readPage(db, { owner: `${user.userId} ${table}`, select, count, key, shortKey }, page)
}
