/*
 * Builds the SQLite file that an employee's device would hold and returns it zipped. recoveryFile
 * finds the employee, gathers the settings and lets makeDatabase create the tables in an attached
 * file. copyRows then moves the rows inside SQLite, from main to device, and the settings end up
 * in cConfig.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Database } from 'node-sqlite3-wasm'
import { columnsOf, creation, tables, type TableName } from '../src/database/schema'
import { zip } from '../src/device/zip'
import { currentbuild } from '../src/framework/environment'
import { companies } from './companies'
import { BadRequest, type Keys } from './protocol'
import { aboutCompany, type Office } from './requests'
import { quoted, resultSets, type ResultSet } from './resultSets'
import { settingsOf } from './settings'
import type { Person, User } from './users'

/** The settings of a device whose user is set up. Without dates the next synchronisation brings everything anew. */
function settings(office: Database, user: User, serviceAddress: string): Record<string, unknown> {
  // The fixed entries below come after the spread ones, so they win when a name occurs in both.
  const { n, db, add, sl, url } = aboutCompany(user.company, serviceAddress)
  return {
    ...Object.fromEntries(settingsOf(office, user).map((setting) => [setting.n, setting.p])),
    cAccountId: user.company.cAccountId, Company: n, dbName: db, Address: add, Slogan: sl, WebService: url,
    username: user.username, userId: user.userId, cContactId: user.cContactId, cEmployeeId: user.cEmployeeId,
    validLogin: 'true', version: currentbuild, syncFlag: '1',
  }
}

/** Devices know one contact of each customer, and every representative. */
const ONE_CONTACT = `cContactTypeId = 3
  OR cContactId IN (SELECT min(cContactId) FROM main.cAccount GROUP BY cAccountId)`

/**
 * The office's tables are named like the device's. Only their keys are called "id" now and then, and
 * nothing waits for its upload.
 */
function copyRows(db: Database, { table, columns, owner }: ResultSet, { userId }: User) {
  // The first column must be the key on both sides, since it is paired by position; the rest are
  // matched by name, without regard to case or square brackets. A device column without a
  // counterpart is left out of the insert and gets its default.
  const theirs = Object.values(columns)
  const [key, ...others] = columnsOf(table as TableName)
  const pairs = [[key, theirs[0]], ...others.flatMap((name) => {
    // No office column means the constant 0 further down, which marks the row as already uploaded.
    if (name.toLowerCase() === 'syncflag') return [[name, undefined]]
    const same =
      theirs.find((column, at) => at > 0 && column.toLowerCase() === name.replace(/[[\]]/g, '').toLowerCase())
    return same ? [[name, same]] : []
  })]
  const values = pairs.map(([, column]) => (column ? quoted(column) : '0'))
  db.exec(`INSERT OR IGNORE INTO device.${table} (${pairs.map(([name]) => name).join(', ')})
    SELECT ${values.join(', ')} FROM main.${table}
    WHERE ${owner ? `${owner} = ${userId}` : table === 'cAccount' ? ONE_CONTACT : 'true'}`)
}

function makeDatabase(db: Database, file: string, user: User, rows: [string, unknown][]) {
  // SQLite can neither attach nor detach inside a transaction, so both stand outside it. Nothing
  // here awaits, so no other request can meet the name "device" while it is taken.
  db.run('ATTACH ? AS device', [file])
  try {
    db.exec('BEGIN')
    // Only the first occurrence of the name is replaced, the one that says where the table is
    // created.
    for (const table of Object.keys(tables) as TableName[]) db.exec(creation(table).replace(table, `device.${table}`))
    // Sets that share a table fall together, and the last one counts, so a table is copied once.
    const sets = new Map(Object.values(resultSets).map((set) => [set.table, set]))
    for (const [table, set] of sets) if (table in tables) copyRows(db, set, user)
    for (const [name, value] of rows) {
      db.run('INSERT INTO device.cConfig (name, parameter) VALUES (?, ?)', [name, String(value)])
    }
    db.exec('COMMIT')
  } finally {
    // Still true only when something failed before the commit. Without the rollback, the detach
    // would fail too and leave the file attached.
    if (db.inTransaction) db.exec('ROLLBACK')
    db.exec('DETACH device')
  }
}

/**
 * The database that an employee's device would hold, packed, for a device that has lost its own: "ZORRovo_demo.zip".
 */
export async function recoveryFile({ db, serviceAddress }: Office, keys: Keys) {
  // "ZORRovo_demo.zip" and "ZORRovo_demo" both give "demo". A name without an underscore gives no
  // user and ends in the 404 below.
  const name = /_(\w+)(\.zip)?$/.exec(keys.get('filename') ?? '')?.[1] ?? ''
  const person = keys.get('type') === 'dbfile' &&
    (db.get('SELECT * FROM officeUser WHERE username = ? AND cAccountId = 0', [name]) as Person | null)
  if (!person) throw new BadRequest('No such file', 404)
  const user = { ...person, company: companies.sample }
  // A folder for each request keeps simultaneous downloads from writing to the same file. It can
  // go at the end because the content has been read into memory by then.
  const folder = mkdtempSync(join(tmpdir(), 'device-'))
  const file = join(folder, 'device.sqlite')
  try {
    makeDatabase(db, file, user, Object.entries(settings(db, user, serviceAddress)))
    const packed = await zip('device.sqlite', new Blob([readFileSync(file)]))
    return { type: 'application/zip', content: Buffer.from(await packed.arrayBuffer()) }
  } finally {
    rmSync(folder, { recursive: true })
  }
}
