import { gpsKinds } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import { ownKey } from '../../database/ownKey'
import { DBScript, database, type QueryResult } from '../../framework/dataAccess'
import { raw, sql, type Sql } from '../../framework/sql'

/** 1 comes from the office and is shown with the customer, 2 was written on a device, 4 belongs to a photo or file. */
export const WAITING = 1
export const DELETED = -1

/** The office keeps no more characters. */
export const LONGEST_NOTE = 2048

type NotesTable = 'cNote' | 'cOrderCallGroupLog'

/**
 * The id to store a record under. A synchronisation may have given it the office's id while it was open here:
 * `isOpened` then tells which it is, or a second one would stand beside it.
 */
function idOf(given: number, table: NotesTable, isOpened: Sql): Sql {
  if (given >= 0) return given ? sql`${given}` : ownKey(table)
  const [rows, id] = [raw(table), raw(`${table}Id`)]
  return sql`coalesce((SELECT ${id} FROM ${rows} WHERE ${id} = ${given}), (SELECT max(${id}) FROM ${rows}
    WHERE ${id} > 0 AND ${isOpened}), ${given})`
}

/**
 * An edited record takes the time of the change. But one whose upload was never answered keeps its first:
 * the office may know it by that.
 */
const timeOf = (id: number, table: NotesTable, column: string, time: string): Sql => sql`coalesce(
  (SELECT ${raw(column)} FROM ${raw(table)} WHERE ${raw(table)}Id = ${id} AND ${raw(table)}Id < 0
  AND mayHaveArrived = 1), ${time})`
const markOf = (id: number, table: NotesTable): Sql =>
  sql`(SELECT mayHaveArrived FROM ${raw(table)} WHERE ${raw(table)}Id = ${id})`

export interface SavedNote {
  /** 0 for a new note. */
  cNoteId: number
  cNoteGroupId: number
  cAccountId: number
  note: string
  cNoteTypeId: number
  noteDate?: string | null
  SyncFlag: number
  /** What the note said when it was opened. */
  opened?: string | null
}

export async function saveNoteBCF(
  { cNoteId, cNoteGroupId, cAccountId, note, cNoteTypeId, noteDate, SyncFlag, opened = null }: SavedNote,
): Promise<QueryResult> {
  // The office writes its times in its own way, so the text has to tell.
  const id = idOf(cNoteId, 'cNote', sql`cAccountId = ${cAccountId} AND cNoteTypeId = ${cNoteTypeId} AND note = ${opened}
    AND SyncFlag <> ${DELETED}`)
  const date = !noteDate || noteDate === 'null' ? iZOR.now() : noteDate
  return database.setData(sql`INSERT OR REPLACE INTO cNote (cNoteId, cNoteGroupId, cAccountId, note, cNoteTypeId,
    noteDate, SyncFlag, mayHaveArrived)
    VALUES (${id}, ${cNoteGroupId}, ${cAccountId}, ${note}, ${cNoteTypeId},
    ${timeOf(cNoteId, 'cNote', 'noteDate', date)}, ${SyncFlag},
      ${markOf(cNoteId, 'cNote')})`)
}

interface NotesWanted {
  cAccountId: number
  cNoteTypeId: number
}

/** The account's notes of one type and its whole call log, newest first. */
export async function getNotesByTypeBCF({ cAccountId, cNoteTypeId }: NotesWanted): Promise<QueryResult> {
  return database.getData(sql`
    SELECT cNoteId AS Id, note AS description, NULL AS status, ' Note ' AS type, noteDate AS date,
    cNoteGroupId AS statusId
    FROM cNote WHERE cAccountId = ${cAccountId} AND cNoteTypeId = ${cNoteTypeId} AND SyncFlag <> ${DELETED}
    UNION
    SELECT cOrderCallGroupLogId, note, cOrderCallGroupStatus, ' Log ', LogDate, cOrderCallGroupStatusId
    FROM cOrderCallGroupLog WHERE cAccountId = ${cAccountId}
    ORDER BY date DESC`)
}

export interface SavedLog {
  /** 0 for a new entry. */
  cOrderCallGroupLogId: number
  cOrderCallGroupStatusId: number
  cOrderCallGroupStatus: string
  cAccountId: number
  note: string
  LogDate: string
  /** `WAITING` saves the entry, `DELETED` removes it. */
  SyncFlag: number
  /** The entry's time when it was opened. */
  opened?: string | null
}

export async function saveLogBCF(entry: SavedLog): Promise<QueryResult> {
  const {
    cOrderCallGroupLogId: id, cOrderCallGroupStatusId, cOrderCallGroupStatus, cAccountId, note, LogDate, SyncFlag,
    opened = null,
  } = entry
  if (SyncFlag === DELETED) {
    return new DBScript()
      .addStatement(sql`DELETE FROM cOrderCallGroupLog WHERE cOrderCallGroupLogId = ${id}`)
      .addStatement(sql`DELETE FROM cGPSData WHERE pkTypeId = ${gpsKinds.callLog} AND pkId = ${id}`)
      .executeSetDataScript()
  }
  const storedId = idOf(id, 'cOrderCallGroupLog', sql`cAccountId = ${cAccountId} AND LogDate = ${opened}`)
  return database.setData(sql`INSERT OR REPLACE INTO cOrderCallGroupLog
    (cOrderCallGroupLogId, cOrderCallGroupStatusId, cOrderCallGroupStatus, cAccountId, note, LogDate, SyncFlag,
    mayHaveArrived)
    VALUES (${storedId}, ${cOrderCallGroupStatusId}, ${cOrderCallGroupStatus}, ${cAccountId}, ${note},
      ${timeOf(id, 'cOrderCallGroupLog', 'LogDate', LogDate)}, ${SyncFlag}, ${markOf(id, 'cOrderCallGroupLog')})`)
}

/** `reasonId` is an entry's own: it keeps its name, although the office may have given it up. */
export async function getLogStatusBCF({ reasonId }: { reasonId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT cOrderCallGroupStatusId AS Id, name FROM cOrderCallGroupStatus
    WHERE active = 1 OR cOrderCallGroupStatusId = ${reasonId}`)
}

interface LogWanted {
  cAccountId: number
  /** 0 asks for a new entry. */
  cOrderCallGroupLogId: number
}

/** The entry that decides whether the wanted one may be written: itself, or one of today. */
export async function getLastLogVisitBCF({ cAccountId, cOrderCallGroupLogId }: LogWanted): Promise<QueryResult> {
  const wanted = cOrderCallGroupLogId
    ? sql`cOrderCallGroupLogId = ${cOrderCallGroupLogId}`
    : sql`LogDate >= ${iZOR.now().slice(0, 10)}`
  return database.getData(sql`SELECT LogDate, SyncFlag FROM cOrderCallGroupLog
    WHERE cAccountId = ${cAccountId} AND ${wanted} ORDER BY LogDate DESC LIMIT 1`)
}
