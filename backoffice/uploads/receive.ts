import type { Database } from 'node-sqlite3-wasm'
import { insertRow } from '../insertRow'
import { BadRequest, reply, serverTime, type Keys } from '../protocol'
import type { User } from '../users'
import { readDocument, readRecord, type Fields } from './content'
import { uploadKinds, type UploadKind } from './kinds'
import { columnsOf, isOpenTo, nextId, saveRow, type Value, type Values } from './rows'
import { Refusal, textOf, type Content, type Upload } from './upload'

/** Everything that devices sent, as it came. `made` tells a repeat from a new record that got an old device id. */
export const createReceivedTable = `
  CREATE TABLE received (
    id INTEGER PRIMARY KEY,
    userId INTEGER NOT NULL,
    kind TEXT NOT NULL,
    deviceId NOT NULL,
    made TEXT NOT NULL,
    content TEXT NOT NULL,
    serverId INTEGER NOT NULL,
    answer TEXT NOT NULL,
    receivedAt TEXT NOT NULL
  );
  CREATE UNIQUE INDEX receivedOnce ON received (userId, kind, deviceId, made);
  CREATE INDEX receivedAs ON received (kind, serverId)`

interface Known {
  id: number
  serverId: number
  content: string
  answer: string
}

interface Arrival {
  db: Database
  user: User
  edition: number
  name: string
  kind: UploadKind
  record: Fields
  lines: Fields[]
  deviceId: Value
  made: string
}

const deviceIdOf = (record: Fields): Value => {
  const id = Object.values(record).at(0)
  if (!id) throw new BadRequest('A record without an id')
  return Number.isNaN(Number(id)) ? id : Number(id)
}

/** What tells a repeat besides the device's id: the time of making or, without one, all that the record holds. */
function madeOf({ born }: UploadKind, record: Fields, lines: Fields[]): string {
  const told = born.map((field) => textOf(record[field]))
  return told.some(Boolean) ? told.join('|') : JSON.stringify([record, lines])
}

/** The same record as it came before, or an earlier state of it. */
function findKnown({ db, user, name, kind, deviceId, made }: Arrival): Known | undefined {
  const find = (condition: string, values: Value[]) =>
    db.get(`SELECT id, serverId, content, answer FROM received WHERE kind = ? AND ${condition}
      ORDER BY id DESC`, [name, ...values]) as unknown as Known | undefined
  return !kind.ownIds && Number(deviceId) > 0
    ? find('serverId = ?', [deviceId])
    : find('userId = ? AND deviceId = ? AND made = ?', [user.userId, deviceId, made])
}

const isNumber = (column: string) => /Id$|By$|^(active|quantity|unread|assignedTo)$/.test(column)

/** The values of a record for the table that the downloads read. */
function valuesOf({ fields, emptyIsMinusOne }: UploadKind, table: string, record: Fields): Values {
  const columns = columnsOf(table).filter((name) => Object.hasOwn(record, name))
  return Object.fromEntries(
    columns.map((name) => {
      const value = record[name]
      if (value === null || value === '' || (emptyIsMinusOne && value === '-1')) return [name, '']
      if (isNumber(name) && !Number.isNaN(Number(value))) return [name, Number(value)]
      return [name, fields ? value : textOf(value)]
    }),
  )
}

/** A customer's own user sends what customers may, and of nobody's account but their own. */
function checkRights({ user: { cAccountId }, kind: { forCustomers }, record }: Arrival) {
  if (!cAccountId) return
  const isOpen = typeof forCustomers === 'function' ? forCustomers(record) : forCustomers
  if (!isOpen || (record.cAccountId && Number(record.cAccountId) !== cAccountId)) throw new Refusal()
}

/** Nor do they change a row that they can't see, or make one. */
function checkRow({ db, user: { cAccountId }, kind: { table } }: Arrival, serverId: number) {
  if (cAccountId && table && !isOpenTo(db, cAccountId, table, serverId)) throw new Refusal()
}

/** What a customer's own user says of no account is said of theirs. */
const withAccount = (record: Fields, { cAccountId }: User): Fields =>
  (cAccountId && 'cAccountId' in record && !(Number(record.cAccountId) > 0)
    ? { ...record, cAccountId: String(cAccountId) }
    : record)

function saveInTable(upload: Upload, kind: UploadKind) {
  const { db, record, serverId } = upload
  if (!kind.table) return
  if (kind.removes?.(record)) db.run(`DELETE FROM ${kind.table} WHERE ${columnsOf(kind.table)[0]} = ?`, [serverId])
  else saveRow(
    db, kind.table, serverId, { ...valuesOf(kind, kind.table, record), ...kind.adds?.(upload) }, kind.onlyChanges,
  )
}

/** Stores a record, or its newer contents, and says which ids it has here. */
function keep(arrival: Arrival): Values {
  const { db, user, edition, name, kind, record, lines, deviceId, made } = arrival
  checkRights(arrival)
  if (kind.needs?.(record).some((id) => !(Number(id) > 0))) throw new Refusal()
  const known = findKnown(arrival)
  const isOurs = !kind.ownIds && Number(deviceId) > 0
  const serverId = isOurs
    ? Number(deviceId)
    : (known?.serverId ?? nextId(db, name, kind.table ? [kind.table] : (kind.numberedWith ?? [])))
  const earlier = known &&
    { answered: JSON.parse(known.answer) as Values, before: JSON.parse(known.content) as Content }
  const upload: Upload = { db, user, edition, record, lines, serverId, ...earlier }
  checkRow(arrival, serverId)
  saveInTable(upload, kind)
  checkRow(arrival, serverId)
  const answer = { [kind.answer ?? 'iId']: serverId, ...kind.also?.(upload) }

  const content = JSON.stringify(kind.hasLines ? { ...record, lines } : record)
  const time = serverTime()
  if (known) {
    db.run('UPDATE received SET content = ?, answer = ?, receivedAt = ? WHERE id = ?', [
      content, JSON.stringify(answer), time, known.id,
    ])
  } else {
    insertRow(db, 'received', {
      userId: user.userId, kind: name, deviceId, made, content, serverId,
      answer: JSON.stringify(answer), receivedAt: time,
    })
  }
  return answer
}

/** One refused record leaves no trace, and the others of its request stay. */
function keepOrRefuse(arrival: Arrival, isRefused: boolean): Values {
  const { db, kind, deviceId } = arrival
  db.exec('SAVEPOINT record')
  try {
    if (isRefused) throw new Refusal()
    return { Id: deviceId, ...keep(arrival) }
  } catch (problem) {
    db.exec('ROLLBACK TO record')
    if (!(problem instanceof Refusal)) throw problem
    return { Id: deviceId, [kind.answer ?? 'iId']: problem.code }
  } finally {
    db.exec('RELEASE record')
  }
}

function recordsOf({ fields, asKeys }: UploadKind, keys: Keys, body: string): Fields[] {
  if (!fields) return readDocument(body)
  return [asKeys ? Object.fromEntries(fields.map((name) => [
    name, keys.get(name) ?? '',
  ])) : readRecord(fields, keys.get('data'))]
}

interface Sent {
  db: Database
  user: User
  /** The kind of what is sent. */
  name: string
  keys: Keys
  body: string
  /** The record that somebody wants refused; the empty text stands for every one. */
  refused?: string
}

/** Takes what a device recorded. */
export function receive({ db, user, name, keys, body, refused }: Sent): string {
  const kind = uploadKinds[name]
  const records = recordsOf(kind, keys, body)
  const edition = Number(keys.get('appId'))
  const arrivals = kind.hasLines
    ? records.slice(0, 1).map((sent) => ({ sent, lines: records.slice(1) }))
    : records.map((sent) => ({ sent, lines: [] }))
  db.exec('BEGIN IMMEDIATE')
  try {
    const rows = arrivals.map(({ sent, lines }) => {
      const record = withAccount(kind.hides?.(sent) ?? sent, user)
      const deviceId = deviceIdOf(record)
      const arrival = { db, user, edition, name, kind, record, lines, deviceId, made: madeOf(kind, record, lines) }
      return keepOrRefuse(arrival, refused === '' || refused === String(deviceId))
    })
    db.exec('COMMIT')
    return reply({ table: name, serverTime: serverTime(), Result: rows })
  } catch (problem) {
    db.exec('ROLLBACK')
    throw problem
  }
}
