/*
 * Reads tasks, their lines, notes and choices from the database, and stores notes. Each BCF
 * function runs one statement, and the VCF function that shares its command turns the result into
 * records or into a badge on the menu. registerCommands offers them under the names that
 * handleRequest takes. The list and its count share their joins and conditions, so that both speak
 * of the same tasks.
 */
import { contactType } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import type { General } from '../../database/models'
import { ownKey } from '../../database/ownKey'
import { insert } from '../../database/rows'
import { GetSetting } from '../../database/settings'
import { slots } from '../../database/state'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { joinSql, raw, sql, type Sql, type SqlValue } from '../../framework/sql'
import { contains } from '../../framework/textSearch'
import { anyStatus, makeLine, makeTask, taskStatus, type Task, type TaskLine, type TaskNote } from './task'

export const PAGE = 30

/** Whose tasks are listed. */
export const audit = { all: 0, assigned: 1, created: 2 } as const

/**
 * With nothing set it asks for the first page of active tasks, whatever their customer, people or
 * status.
 */
export interface TaskSearch {
  cAccountId?: number
  audit?: number
  /** "name" and "note" search there; every other one searches nothing. */
  searchField?: string
  criteria?: string
  status?: number
  page?: number
}

export interface FoundTask extends Task {
  statusName: string
}

/**
 * Every status but these two counts as open, so a status 4 would be listed too.
 */
const openOnly = sql`cTaskStatusId NOT IN (${taskStatus.complete}, ${taskStatus.closed})`

function conditionsOf({
  cAccountId,
  audit: whose,
  searchField = '',
  criteria = '',
  status = anyStatus.all,
}: TaskSearch): Sql {
  const me = GetSetting('cContactId')
  const text = criteria.trim()
  // This condition is there for every search, so the WHERE that the callers write is never left
  // empty.
  const conditions = [raw('task.active = 1')]
  if (cAccountId) conditions.push(sql`cAccountId = ${cAccountId}`)
  if (whose === audit.assigned) conditions.push(sql`assignedTo = ${me}`)
  if (whose === audit.created) conditions.push(sql`createdBy = ${me}`)
  // The field becomes part of a column's name as raw text, so only the two names listed here may
  // get that far. Criteria of mere spaces are empty after the trim and add no condition.
  if (text && ['name', 'note'].includes(searchField)) conditions.push(contains(raw(`task.${searchField}`), text))
  // -1 adds openOnly and fails the next test. 2 adds only "cTaskStatusId = 2". -2 passes neither,
  // and so does 0: tasks of all statuses stay.
  if (status === anyStatus.open) conditions.push(openOnly)
  if (status > 0) conditions.push(sql`task.cTaskStatusId = ${status}`)
  return joinSql(conditions, ' AND ')
}

/**
 * These are inner joins: a task whose status, priority or category has no row is missing from the
 * list, and from the count as well.
 */
const fromTasks =
  raw(`FROM cTask task JOIN cTaskStatus status USING (cTaskStatusId) JOIN cTaskPriority USING (cTaskPriorityId)
  JOIN cTaskCategory USING (cTaskCategoryId)`)

/**
 * Pages count from 0: page 2 skips 60 rows and gives the 61st to the 90th.
 */
async function searchTaskBCF(search: TaskSearch): Promise<QueryResult> {
  return database.getData(sql`SELECT task.*, status.name AS statusName ${fromTasks} WHERE ${conditionsOf(search)}
    ORDER BY cTaskId DESC LIMIT ${PAGE} OFFSET ${(search.page ?? 0) * PAGE}`)
}

async function countTasksBCF(search: TaskSearch): Promise<QueryResult> {
  return database.getData(sql`SELECT count(*) ${fromTasks} WHERE ${conditionsOf(search)}`)
}

interface FoundTasks {
  tasks: FoundTask[]
  count: number
}
/**
 * The pair comes in the order in which searchTask names its queries. statusName is no field of
 * Task, so it is added beside what makeTask fills.
 */
const searchTaskVCF = ([found, counted]: [QueryResult, QueryResult]): FoundTasks => ({
  tasks: found
    .records<Record<keyof Task | 'statusName', SqlValue>>()
    .map((row) => ({ ...makeTask(row), statusName: String(row.statusName) })),
  count: Number(counted.rows[0][0]),
})

/**
 * Doesn't ask whether the task is active: one that the list leaves out is still found by its
 * number.
 */
async function getTaskByIdBCF(cTaskId: number): Promise<QueryResult> {
  return database.getData(sql`SELECT * FROM cTask WHERE cTaskId = ${cTaskId}`)
}
const getTaskByIdVCF = ([found]: [QueryResult]): Task | undefined =>
  found.records<Record<keyof Task, SqlValue>>().map(makeTask).at(0)

/**
 * makeLine spreads the row over its defaults, so a NULL would replace the '' or 0 there; coalesce
 * prevents that for the columns it wraps. hasPhotos is a number of links, not a flag: three files
 * give 3.
 */
async function getTaskDetailBCF(cTaskId: number): Promise<QueryResult> {
  return database.getData(sql`SELECT cTaskDetailId, refId, cTaskQuestionId, coalesce(cTaskAnswerId,
    0) AS cTaskAnswerId, name,
      coalesce(note, '') AS note, questionName, coalesce(questionCode, '') AS questionCode, coalesce(answerName,
      '') AS answerName,
      coalesce(answerCode, '') AS answerCode, coalesce(answerBy, 0) AS answerBy, coalesce(answerDateTime,
      '') AS answerDateTime,
      (SELECT count(*) FROM cTaskDetailFileXref link WHERE link.cTaskDetailId = line.cTaskDetailId) AS hasPhotos
    FROM cTaskDetail line WHERE cTaskId = ${cTaskId} AND active = 1 ORDER BY cTaskDetailId`)
}
const getTaskDetailVCF = ([found]: [QueryResult]): TaskLine[] => found.records<Partial<TaskLine>>().map(makeLine)

/**
 * Newest first. Keys made here count down from -1, so of two notes with the same time -2 is the
 * later one, and abs puts it before -1.
 */
async function getTaskNotesBCF(cTaskId: number): Promise<QueryResult> {
  return database.getData(sql`SELECT cTaskNoteId, noteDate, note, createdByName FROM cTaskNote
    WHERE cTaskId = ${cTaskId}
    ORDER BY noteDate DESC, abs(cTaskNoteId) DESC`)
}

/** What happens to a task, signed by the user. */
export const noteInsertion = (cTaskId: number, note: string): Sql => insert('cTaskNote', {
  cTaskNoteId: ownKey('cTaskNote'), cTaskId, noteDate: iZOR.now(), note, createdBy: GetSetting('cContactId'),
  createdByName: GetSetting('username'), active: 1, SyncFlag: 1,
})

async function saveTaskNoteBCF({ cTaskId, note }: { cTaskId: number; note: string }): Promise<QueryResult> {
  return database.setData(noteInsertion(cTaskId, note))
}

interface ForTask {
  /** What this one has is named as well, although the office may have given it up. */
  cTaskId?: number
}
/**
 * Makes the query for either table; the key's column is the table's name with "Id" added. Without
 * a task the inner SELECT finds no row and gives NULL, which equals nothing, so only the active
 * names are left.
 */
const namesOf = (table: 'cTaskStatus' | 'cTaskPriority') => async ({ cTaskId = 0 }: ForTask): Promise<QueryResult> => {
  const [names, id] = [raw(table), raw(`${table}Id`)]
  return database.getData(sql`SELECT ${id} AS Id, name FROM ${names}
    WHERE active = 1 OR ${id} = (SELECT ${id} FROM cTask WHERE cTaskId = ${cTaskId}) ORDER BY Id`)
}
const getTaskStatusBCF: (task: ForTask) => Promise<QueryResult> = namesOf('cTaskStatus')
const getTaskPriorityBCF: (task: ForTask) => Promise<QueryResult> = namesOf('cTaskPriority')
const namesVCF = ([found]: [QueryResult]): General[] => found.records()

/** How a question can be answered. */
async function getTaskQuestionAnswersBCF(cTaskQuestionId: number): Promise<QueryResult> {
  return database.getData(sql`SELECT cTaskAnswerId AS Id, name, code FROM cTaskAnswer
    WHERE cTaskQuestionId = ${cTaskQuestionId} AND active = 1 ORDER BY name`)
}

interface Person {
  Id: number
  name: string
}
/** Who looks after a customer. */
async function getAccountRepBCF(cAccountId: number): Promise<QueryResult> {
  // Representatives are rows of cAccount too, hence the join of the table with itself. Where none
  // fits there is no row, the command answers undefined, and draftTask gives the task to the user.
  return database.getData(sql`SELECT rep.cContactId AS Id, rep.contact AS name FROM cAccount account
    JOIN cAccount rep ON rep.cContactId = account.accountRepId AND rep.cContactTypeId = ${contactType.salesRep}
    WHERE account.cAccountId = ${cAccountId}`)
}

async function getNewTasksBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT count(*) FROM cTask
    WHERE active = 1 AND cTaskStatusId = ${taskStatus.new} AND assignedTo = ${GetSetting('cContactId')}`)
}
/** The menu says how many wait for their user. */
const getNewTasksVCF = ([found]: [QueryResult]): void => slots.setIconBadge('Tasks', Number(found.rows[0][0]))

/**
 * The order of the queries in a command is the order of the results that its second function takes
 * apart.
 */
const taskCommands = registerCommands({
  searchTask: command([searchTaskBCF, countTasksBCF], searchTaskVCF),
  getTaskById: command([getTaskByIdBCF], getTaskByIdVCF),
  getTaskDetail: command([getTaskDetailBCF], getTaskDetailVCF),
  getTaskNotes: command([getTaskNotesBCF], ([found]: [QueryResult]): TaskNote[] => found.records()),
  saveTaskNote: command([saveTaskNoteBCF], doneVCF),
  getTaskStatus: command([getTaskStatusBCF], namesVCF),
  getTaskPriority: command([getTaskPriorityBCF], namesVCF),
  getTaskQuestionAnswers: command([getTaskQuestionAnswersBCF], namesVCF),
  getAccountRep: command([getAccountRepBCF], ([found]: [QueryResult]): Person | undefined =>
    found.records<Person>().at(0),
  ),
  getNewTasks: command([getNewTasksBCF], getNewTasksVCF),
})
/**
 * Adds these commands to the shared interface, so that their names and types are known wherever it
 * is used.
 */
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof taskCommands> {}
}
