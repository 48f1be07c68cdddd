import { gpsKinds } from '../../database/accountCodes'
import { formatDate } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { ownKey } from '../../database/ownKey'
import { upsert } from '../../database/rows'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { DBScript, database, type QueryResult } from '../../framework/dataAccess'
import { raw, sql, type Sql } from '../../framework/sql'
import { forgetKept } from '../../shell/keptWork'

/** Notes on a customer, and the log of the calls there. */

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

interface SavedNote {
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

async function saveNoteBCF(
  { cNoteId, cNoteGroupId, cAccountId, note, cNoteTypeId, noteDate, SyncFlag, opened = null }: SavedNote,
): Promise<QueryResult> {
  // The office writes its times in its own way, so the text has to tell.
  const isOpened = sql`cAccountId = ${cAccountId} AND cNoteTypeId = ${cNoteTypeId} AND note = ${opened}
    AND SyncFlag <> ${DELETED}`
  const id = idOf(cNoteId, 'cNote', isOpened)
  const mark = markOf(cNoteId, 'cNote')
  // After a lost answer a download may have brought it once more: whoever deletes one of the two keeps the other.
  const isLast = sql`${mark} AND NOT EXISTS (SELECT 1 FROM cNote WHERE cNoteId > 0 AND ${isOpened})`
  const date = !noteDate || noteDate === 'null' ? iZOR.now() : noteDate
  const stored = upsert('cNote', {
    cNoteId: id, cNoteGroupId, cAccountId, note, cNoteTypeId, noteDate: timeOf(cNoteId, 'cNote', 'noteDate', date),
    SyncFlag, mayHaveArrived: SyncFlag === DELETED ? isLast : mark,
  })
  return new DBScript().addStatements([forgetKept('Notes'), stored]).executeSetDataScript()
}

const saveNoteVCF = ([saved]: [QueryResult], { cNoteId }: SavedNote): number => saved.insertedID ?? cNoteId

/** A note or an entry of the call log, as the notes list shows it. */
export interface ListedNote {
  Id: number
  description: string | null
  /** Why the customer was visited; a note has none. */
  status: string | null
  type: ' Note ' | ' Log '
  date: string | null
  /** The note's group or the reason's id. */
  statusId: number
}

interface NotesWanted {
  cAccountId: number
  cNoteTypeId: number
}

/** The account's notes of one type and its whole call log, newest first. */
async function getNotesByTypeBCF({ cAccountId, cNoteTypeId }: NotesWanted): Promise<QueryResult> {
  return database.getData(sql`
    SELECT cNoteId AS Id, note AS description, NULL AS status, ' Note ' AS type, noteDate AS date,
    cNoteGroupId AS statusId
    FROM cNote WHERE cAccountId = ${cAccountId} AND cNoteTypeId = ${cNoteTypeId} AND SyncFlag <> ${DELETED}
    UNION
    SELECT cOrderCallGroupLogId, note, cOrderCallGroupStatus, ' Log ', LogDate, cOrderCallGroupStatusId
    FROM cOrderCallGroupLog WHERE cAccountId = ${cAccountId}
    ORDER BY date DESC`)
}

const getNotesByTypeVCF = ([found]: [QueryResult]): ListedNote[] => found.records()

interface SavedLog {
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

async function saveLogBCF(entry: SavedLog): Promise<QueryResult> {
  const {
    cOrderCallGroupLogId: id, cOrderCallGroupStatusId, cOrderCallGroupStatus, cAccountId, note, LogDate, SyncFlag,
    opened = null,
  } = entry
  if (SyncFlag === DELETED) {
    return new DBScript()
      .addStatement(sql`DELETE FROM cOrderCallGroupLog WHERE cOrderCallGroupLogId = ${id}`)
      .addStatement(sql`DELETE FROM cGPSData WHERE pkTypeId = ${gpsKinds.callLog} AND pkId = ${id}`)
      .addStatement(forgetKept('LogVisit'))
      .executeSetDataScript()
  }
  const storedId = idOf(id, 'cOrderCallGroupLog', sql`cAccountId = ${cAccountId} AND LogDate = ${opened}`)
  const stored = upsert('cOrderCallGroupLog', {
    cOrderCallGroupLogId: storedId, cOrderCallGroupStatusId, cOrderCallGroupStatus, cAccountId, note,
    LogDate: timeOf(id, 'cOrderCallGroupLog', 'LogDate', LogDate), SyncFlag,
    mayHaveArrived: markOf(id, 'cOrderCallGroupLog'),
  })
  return new DBScript().addStatements([forgetKept('LogVisit'), stored]).executeSetDataScript()
}

const saveLogVCF = ([saved]: [QueryResult], { cOrderCallGroupLogId }: SavedLog): number =>
  saved.insertedID ?? cOrderCallGroupLogId

export interface LogReason {
  Id: number
  name: string
}

/** `reasonId` is an entry's own: it keeps its name, although the office may have given it up. */
async function getLogStatusBCF({ reasonId }: { reasonId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT cOrderCallGroupStatusId AS Id, name FROM cOrderCallGroupStatus
    WHERE active = 1 OR cOrderCallGroupStatusId = ${reasonId}`)
}

const getLogStatusVCF = ([reasons]: [QueryResult]): LogReason[] => reasons.records()

interface LogWanted {
  cAccountId: number
  /** 0 asks for a new entry. */
  cOrderCallGroupLogId: number
}

/** The entry that decides whether the wanted one may be written: itself, or one of today. */
async function getLastLogVisitBCF({ cAccountId, cOrderCallGroupLogId }: LogWanted): Promise<QueryResult> {
  const wanted = cOrderCallGroupLogId
    ? sql`cOrderCallGroupLogId = ${cOrderCallGroupLogId}`
    : sql`LogDate >= ${iZOR.now().slice(0, 10)}`
  return database.getData(sql`SELECT LogDate, SyncFlag FROM cOrderCallGroupLog
    WHERE cAccountId = ${cAccountId} AND ${wanted} ORDER BY LogDate DESC LIMIT 1`)
}

/** Whether a customer's visit may be logged: one entry a day, which is closed once the office has it. */
export const visitCheck = { open: 0, editToday: 1, closed: 2 } as const
type VisitCheck = (typeof visitCheck)[keyof typeof visitCheck]

function getLastLogVisitVCF([found]: [QueryResult]): VisitCheck {
  const [entry] = found.records<{ LogDate: string; SyncFlag: number }>()
  if (!entry) return visitCheck.open
  if (entry.SyncFlag === WAITING && formatDate(entry.LogDate) === formatDate(new Date())) return visitCheck.editToday
  return entry.SyncFlag === 0 ? visitCheck.closed : visitCheck.open
}

const noteCommands = registerCommands({
  saveNote: command([saveNoteBCF], saveNoteVCF),
  getNotesByType: command([getNotesByTypeBCF], getNotesByTypeVCF),
  saveLog: command([saveLogBCF], saveLogVCF),
  getLogStatus: command([getLogStatusBCF], getLogStatusVCF),
  getLastLogVisit: command([getLastLogVisitBCF], getLastLogVisitVCF),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof noteCommands> {} }
