import { columnsOf } from '../../database/schema'
import { session } from '../../database/state'
import { XMLWriter } from '../../database/xmlWriter'
import { readFile } from '../../device/files'
import { uploadFile } from '../../device/transfer'
import { database, DBScript } from '../../framework/dataAccess'
import { encodePairs, HttpFailure, post, type Fields } from '../../framework/http'
import { joinSql, list, raw, sql, type Sql } from '../../framework/sql'
import { fill } from '../../framework/values'
import { Lang, withColon } from '../../lang/lang'
import { awaitLine } from '../acrossDrops'
import { emailCommFile, type Recap } from '../emailFiles'
import { addressOf, postRecord, readDocument, ReplyProblem } from '../protocol'
import { syncRun } from '../syncRun'
import { orderOf, type Answer, type Sent, type UploadKind, type Values, type XmlForm } from './uploadKind'

function objectOf(fields: UploadKind['fields']): Sql {
  const pairs = Object.entries(fields).flatMap(([name, value]) =>
    value === null ? [] : [sql`${raw(`'${name}'`)}, ${typeof value === 'string' ? raw(value) : value()}`])
  return sql`json_object(${joinSql(pairs)})`
}

/** The record with its lines as one text, read at one moment. */
function textOf({ table, key, fields, lines }: UploadKind): Sql {
  if (!lines) return sql`json_object('row', ${objectOf(fields)}, 'lines', json_array())`
  const { table: lineTable, key: lineKey, condition = 'true' } = lines
  const ofRecord = raw(`${lineTable} WHERE ${lineTable}.${lineKey} = ${table}.${key} AND (${condition})
    ORDER BY abs(${lineTable}.rowid)`)
  return sql`json_object('row', ${objectOf(fields)}, 'lines', json((
    SELECT json_group_array(json(line)) FROM (SELECT ${objectOf(lines.fields)} AS line FROM ${ofRecord}))))`
}

async function read(kind: UploadKind, which: Sql): Promise<Sent[]> {
  const { table, key, pending, waits = 'false', isHeld, unansweredMark = 'false' } = kind
  const { rows } = await database.getData(sql`SELECT ${raw(key)}, ${textOf(kind)}, ${raw(unansweredMark)}
    FROM ${raw(table)}
    WHERE ${which} AND (${raw(pending)}) AND NOT coalesce(${raw(waits)}, false)
    AND NOT ${raw(isHeld?.which ?? 'false')} ORDER BY ${raw(orderOf(kind))}`)
  return rows.map(([id, text, mark]) =>
    ({
      id: Number(id), text: String(text), mayHaveArrived: mark === 1,
      ...(JSON.parse(String(text)) as Pick<Sent, 'row' | 'lines'>),
    }))
}

async function tellHeld({ title, table, key, pending, isHeld }: UploadKind, which: Sql): Promise<void> {
  if (!isHeld) return
  const { rows } = await database.getData(sql`SELECT ${raw(key)} FROM ${raw(table)}
    WHERE ${which} AND (${raw(pending)}) AND ${raw(isHeld.which)}`)
  for (const [id] of rows) syncRun.fail(`${withColon(`${Lang.label(title)} ${id}`)} ${Lang.trans(isHeld.says)}`)
}

function toXml({ root, record = root }: XmlForm, lineRecord: string | undefined, records: Sent[]): string {
  const writer = new XMLWriter()
  const write = (name: string, row: Values) => {
    writer.BeginNode(name)
    for (const [field, value] of Object.entries(row)) writer.Node(field, value)
    writer.EndNode()
  }
  writer.BeginNode(root)
  for (const sent of records) {
    write(record, sent.row)
    if (lineRecord) for (const line of sent.lines) write(lineRecord, line)
  }
  writer.Close()
  return writer.ToString()
}

/** A bar inside a value is encoded, so that only those between the values part them. */
const toRecord = ({ row }: Sent): string =>
  Object.values(row).map((value) => encodeURIComponent(value ?? 'null')).join('|')

export function answersOf(text: string): Answer[] {
  const { Result } = readDocument(text)
  if (!Array.isArray(Result)) throw new ReplyProblem(Lang.trans('The reply holds no result'))
  return Result as Answer[]
}

/** What the office refuses to mail it would refuse again: the record counts as answered either way. */
async function mail({ id, row }: Sent, signal?: AbortSignal): Promise<Answer[]> {
  const { Id: isSent, msg } = await emailCommFile(row as unknown as Recap, signal)
  return [{ Id: id, iId: id, isSent, msg }]
}

/** Posts the records in the form that their kind asks for. */
async function ask(
  { request, form, seconds = 20, ...kind }: UploadKind,
  records: Sent[],
  signal?: AbortSignal,
): Promise<Answer[]> {
  if (form === 'mail') return mail(records[0], signal)
  const options = { timeout: seconds * 1000, signal }
  const address = addressOf(session.webservice)
  const shaped = await Promise.all(records.map(async (sent) => ({
    ...sent, row: (await kind.shape?.(sent.row)) ?? sent.row,
  })))
  if (form !== 'record' && 'root' in form) {
    const query = encodePairs([['table', request]]) + session.loginData
    return answersOf(
      (await post(`${address}?${query}`, toXml(form, kind.lines?.record, shaped), 'text/xml', options)).text,
    )
  }
  const [record] = shaped
  const head: Fields = form === 'record'
    ? [['table', request]]
    : [['imp', 1], ['table', form.table], ['spName', form.procedure], ['impId', record.id]]
  return answersOf(await postRecord(`${encodePairs(head)}${session.loginData}&data=${toRecord(record)}`, options))
}

/**
 * A record takes the office's id, and what refers to it follows. After a lost answer a download may have brought a copy
 * under that id: it goes, unless somebody has worked on it since; then the copy is the newer one. A record that was
 * removed and made again may get its old id back: the removed one goes, whether the office has heard of its end or not.
 */
export function renumber(
  { table, key, references = [] }: Pick<UploadKind, 'table' | 'key' | 'references'>,
  id: number,
  serverId: number,
  flag = sql`0`,
): Sql[] {
  const [from, column] = [raw(table), raw(key)]
  const isReplaced = raw(columnsOf(table).includes('active') ? '(SyncFlag < 1 OR active = 0)' : 'SyncFlag < 1')
  return [
    sql`DELETE FROM ${from} WHERE ${column} = ${serverId} AND ${isReplaced}
      AND EXISTS (SELECT 1 FROM ${from} WHERE ${column} = ${id})`,
    sql`DELETE FROM ${from} WHERE ${column} = ${id} AND EXISTS (SELECT 1 FROM ${from} WHERE ${column} = ${serverId})`,
    sql`UPDATE ${from} SET ${column} = ${serverId}, SyncFlag = ${flag} WHERE ${column} = ${id}`,
    ...references.map(([other, reference, condition = 'true']) =>
      sql`UPDATE ${raw(other)} SET ${raw(reference)} = ${serverId}
        WHERE ${raw(reference)} = ${id} AND ${raw(condition)}`),
  ]
}

/** Only a record that was made here, under a negative id, gets a new one. */
const getsNewId = ({ keepsId }: UploadKind, id: number): boolean => id < 0 && !keepsId

function confirm(kind: UploadKind, id: number, serverId: number): Sql[] {
  if (getsNewId(kind, id)) return renumber(kind, id, serverId)
  return [sql`UPDATE ${raw(kind.table)} SET SyncFlag = 0 WHERE ${raw(kind.key)} = ${id}`]
}

const isAsSent = (kind: UploadKind, { id, text }: Sent): Sql =>
  sql`coalesce((SELECT ${textOf(kind)} FROM ${raw(kind.table)} WHERE ${raw(kind.key)} = ${id}) = ${text}, false)`

const serverIdOf = ({ serverId = 'iId' }: UploadKind, answer?: Answer): number => Number(answer?.[serverId] ?? 0)

/** The whole answer in one transaction. False when a record isn't the one that was sent any more. */
async function apply(kind: UploadKind, confirmed: [Sent, Answer][]): Promise<boolean> {
  const script = new DBScript()
  for (const [sent] of confirmed) script.onlyIf(isAsSent(kind, sent))
  for (const [sent, answer] of confirmed) {
    script.addStatements(kind.alsoChanges?.(sent, answer) ?? [])
    script.addStatements(confirm(kind, sent.id, serverIdOf(kind, answer)))
  }
  try {
    await script.executeSetDataScript()
    return true
  } catch (failure) {
    const checks = await Promise.all(confirmed.map(([sent]) => database.getData(sql`SELECT ${isAsSent(kind, sent)}`)))
    if (checks.every(({ rows }) => rows[0][0])) throw failure
    return false
  }
}

const status = (text: string): string => `${Lang.label('Status')} ${text}`

function refusalOf({ refusals = {} }: UploadKind, code: number): string {
  const reason = refusals[code] ?? refusals.other
  const error = `${Lang.label('Error')} ${reason ? Lang.trans(reason) : code}`
  return status(reason ? error : `${Lang.trans('office_refused')} ${error}`)
}

function nameOf({ title, isNumbered }: UploadKind, { id }: Sent): string {
  const name = Lang.trans(title)
  return `${withColon(isNumbered ? fill(Lang.trans('{}#'), name) : name)} ${id}`
}

function announce(kind: UploadKind, sent: Sent): void {
  const { row } = sent
  syncRun.header(nameOf(kind, sent))
  if (Number(row.cAccountId) > 0) syncRun.log(`${Lang.label('AccountNo')} ${row.cAccountId}`)
  if (row.CompanyName) syncRun.log(`${Lang.label('Customer')} ${row.CompanyName}`)
}

async function markUnanswered(
  { table, key, unansweredMark }: UploadKind,
  records: Sent[],
  isUnanswered: boolean,
): Promise<void> {
  if (!unansweredMark) return
  const ids = list(records.map(({ id }) => id))
  await database.setData(sql`UPDATE ${raw(table)} SET ${raw(unansweredMark)} = ${isUnanswered}
    WHERE ${raw(key)} IN (${ids})`)
}

/**
 * Whoever deletes a record from now on leaves its end for the next run. One that was deleted right before stays here:
 * the office would get what nobody knows any more.
 */
async function markLeaving(kind: UploadKind, records: Sent[]): Promise<Sent[]> {
  const { table, key, unansweredMark } = kind
  // Without a network nothing leaves the device.
  if (!unansweredMark || globalThis.navigator?.onLine === false) return records
  await markUnanswered(kind, records, true)
  const { rows } = await database.getData(sql`SELECT ${raw(key)} FROM ${raw(table)}
    WHERE ${raw(key)} IN (${list(records.map(({ id }) => id))})`)
  const left = new Set(rows.flat())
  return records.filter(({ id }) => left.has(id))
}

/**
 * Sends the bytes of its file and the record itself, and gives the office's answer. What the office has may be renamed
 * on a device that never fetched the file.
 */
async function send(kind: UploadKind, records: Sent[], signal?: AbortSignal): Promise<Answer[]> {
  if (kind.file) {
    const [{ id, row }] = records
    const file = { ...kind.file(row), cAccountId: Number(row.cAccountId ?? 0) }
    if (getsNewId(kind, id) || (await readFile(file.path))) {
      await uploadFile(file, { signal: syncRun.endedBy(signal), onProgress: syncRun.heard })
    }
  }
  return ask(kind, records, signal)
}

/** Servers between the device and the office say so when they have waited in vain. */
const BETWEEN: number[] = [502, 503, 504]

/**
 * What has come, if anything, isn't the office's: it may have the records. Its own failure is an answer, and may be the
 * same for days.
 */
const isUnheard = (failure: unknown): boolean => failure instanceof ReplyProblem ||
  (failure instanceof HttpFailure && (!failure.status || BETWEEN.includes(failure.status)))

const keyOf = ({ table }: UploadKind, { id }: Sent): string => `${table} ${id}`

const idsOf = (kind: UploadKind, confirmed: [Sent, Answer][]): Map<number, number> =>
  new Map(confirmed.map(([sent, answer]) => [sent.id, serverIdOf(kind, answer)]))

/**
 * The newer version goes up with the next run, and so does the end of a record that was deleted meanwhile: under the
 * office's id, by which it knows them.
 */
async function keepNewer(kind: UploadKind, [{ id }, answer]: [Sent, Answer]): Promise<void> {
  if (getsNewId(kind, id)) {
    const statements = renumber(kind, id, serverIdOf(kind, answer), raw('SyncFlag'))
    await new DBScript().addStatements(statements).executeSetDataScript()
  }
  syncRun.log(status(Lang.trans('sync_changed')))
}

/** Takes over the ids of what the office has stored. */
async function accept(kind: UploadKind, confirmed: [Sent, Answer][]): Promise<Map<number, number>> {
  if (!(await apply(kind, confirmed))) {
    if (confirmed.length === 1) await keepNewer(kind, confirmed[0])
    else for (const one of confirmed) await accept(kind, [one])
    return idsOf(kind, confirmed)
  }
  for (const [sent, answer] of confirmed) {
    if (kind.done) {
      syncRun.log(kind.announced ? status(Lang.trans(kind.done)) : `${nameOf(kind, sent)} - ${Lang.trans(kind.done)}`)
    }
    for (const { text, isError } of kind.tells?.(sent, answer) ?? []) (isError ? syncRun.fail : syncRun.log)(text)
  }
  return idsOf(kind, confirmed)
}

const begin = (kind: UploadKind, sent: Sent): void =>
  (kind.announced ? announce(kind, sent) : syncRun.progress(nameOf(kind, sent)))

/**
 * The way of every record to the office. What the office doesn't confirm stays as it is and goes up again; it is known
 * there by its id and its time of making. The result tells the office's ids by those of this device.
 */
export async function upload(kind: UploadKind, which: Sql, signal?: AbortSignal): Promise<Map<number, number>> {
  await awaitLine()
  const waitingHere = await read(kind, which)
  // Whoever sends a document once more, while it is on its way, mustn't send it twice.
  if (waitingHere.some((sent) => syncRun.unheard.has(keyOf(kind, sent)))) return new Map()
  if (!waitingHere.length) {
    if (kind.sendsNone) await ask(kind, [], signal)
    await tellHeld(kind, which)
    return new Map()
  }
  if (kind.lines && !waitingHere[0].lines.length) {
    begin(kind, waitingHere[0])
    syncRun.fail(status(Lang.trans(kind.lines.noneReason)))
    return new Map()
  }
  const records = await markLeaving(kind, waitingHere)
  if (!records.length) return new Map()
  begin(kind, records[0])
  const answers = await send(kind, records, signal).catch((failure: unknown) => {
    if (!kind.announced) announce(kind, records[0])
    if (isUnheard(failure)) for (const sent of records) syncRun.unheard.add(keyOf(kind, sent))
    throw failure
  })
  const confirmed: [Sent, Answer][] = []
  for (const sent of records) {
    const answer = answers.find(({ Id }) => Number(Id) === sent.id)
    if (answer && serverIdOf(kind, answer) > 0) confirmed.push([sent, answer])
    else {
      if (!kind.announced) announce(kind, sent)
      // A refused change leaves the office with what it got before.
      if (answer && !sent.mayHaveArrived) await markUnanswered(kind, [sent], false)
      syncRun.fail(answer ? refusalOf(kind, serverIdOf(kind, answer)) : status(Lang.trans('sync_unconfirmed')))
    }
  }
  return confirmed.length ? accept(kind, confirmed) : new Map()
}

export const withId = ({ table, key }: UploadKind, id: number): Sql => sql`${raw(`${table}.${key}`)} = ${id}`
