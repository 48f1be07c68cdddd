/*
 * Writes tasks, their lines and their notes to the device's database, deletes them again, and
 * offers this to the app as commands. A save first settles the keys of a new task and of new
 * lines, then gathers all SQL statements in order and hands them to one script. Rows that the
 * office has yet to hear of get SyncFlag 1. Deletions run as scripts too, in an order that removes
 * dependent rows while the rows they are found by still exist.
 */
import { iZOR } from '../../database/iZOR'
import { ownKey } from '../../database/ownKey'
import { insert, pick, update, type RowOf } from '../../database/rows'
import { GetSetting } from '../../database/settings'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { sql, type Sql } from '../../framework/sql'
import { forgetKept } from '../../shell/keptWork'
import { questionCopies } from './questionCopies'
import type { Task, TaskLine } from './task'
import { noteInsertion } from './taskData'

/**
 * The lines may be new, changed or untouched: one without cTaskDetailId is inserted, one with
 * isChanged is updated, and the rest are left alone.
 */
interface SavedTask {
  task: Task
  lines: TaskLine[]
  /** What is written down of the change. */
  notes: string[]
}

/**
 * Only reads the key. The row that takes it is written later by the script, so further keys have
 * to be counted on from this one.
 */
const nextKey = async (table: 'cTask' | 'cTaskDetail'): Promise<number> =>
  Number((await database.getData(sql`SELECT ${ownKey(table)}`)).rows[0][0])

/** A synchronisation may have given an open task the office's number. The time of its making stays. */
async function getTaskNumberBCF({ cTaskId, createdBy, insertDateTime }: Task): Promise<QueryResult> {
  // Once a synchronisation has replaced the task's own key, the first condition finds nothing and
  // the maker with the time finds the row. The comparison in ORDER BY is 1 for the row with the
  // same key and 0 for others, so DESC puts it first, and getTaskNumber takes the first. Wrapping
  // both sides in datetime() lets two spellings of one moment match.
  return database.getData(sql`SELECT cTaskId, cTaskNo FROM cTask WHERE cTaskId = ${cTaskId}
    OR (createdBy = ${createdBy} AND datetime(insertDateTime) = datetime(${insertDateTime}))
    ORDER BY cTaskId = ${cTaskId} DESC`)
}
type TaskNumber = Pick<Task, 'cTaskId' | 'cTaskNo'>

/**
 * An empty value in these fields is stored as NULL. In any other field 0 and '' are stored as they
 * are.
 */
const canLack = [
  'dueDateTime',
  'closedDateTime',
  'modifyDateTime',
  'lastVisit',
  'closedBy',
  'closedByName',
  'cAccountId',
]
/** Only the office writes the fields of projects. */
const notWritten = ['cTaskId', 'miscText1', 'estimatedWorkTime', 'actualWorkTime']

/**
 * Inserts or updates depending on the key inside the task, which is empty for a new one, while the
 * parameter already holds the key to use in both cases.
 */
function taskStatement(cTaskId: number, task: Task): Sql {
  // SyncFlag comes after the spread, so it overrides whatever flag the task carries. The key is
  // left out because it goes in separately, as the condition of the update or beside the row of
  // the insert.
  const written = Object.entries({ ...task, SyncFlag: 1 }).filter(([name]) => !notWritten.includes(name))
  const row: RowOf<'cTask'> = Object.fromEntries(
    written.map(([name, value]) => [name, canLack.includes(name) ? value || null : value]),
  )
  return task.cTaskId ? update('cTask', row, sql`cTaskId = ${cTaskId}`) : insert('cTask', { cTaskId, ...row })
}

/**
 * A new line has the photos that were taken in the visit, and those that were added since. The answer keeps them as
 * well, for another question about it, and for whoever deletes the task and makes a new one.
 */
function newLine(line: TaskLine, id: number, cTaskId: number, cUserDBId: string): Sql[] {
  // The caller chooses the id, because the line, its links to photos and its mark in
  // cTaskDetailTmp all have to name the same one.
  const {
    refId,
    cTaskAnswerId,
    name,
    note,
    questionName,
    questionCode,
    answerName,
    answerCode,
    answerBy,
    answerDateTime,
  } = line
  // An aggregate without GROUP BY gives exactly one row, so the line is stored even when no
  // question matches, with 0 as its question. In the second statement row_number() keeps the keys
  // of the links apart: if ownKey gave -10, two photos would get -11 and -12. The third ties the
  // finding from the visit to the new line.
  return [
    sql`INSERT INTO cTaskDetail (cTaskDetailId, cTaskId, refId, cTaskQuestionId, cTaskAnswerId, name, note,
      questionName, questionCode,
        answerName, answerCode, answerBy, answerDateTime, active, insertDateTime, SyncFlag)
      SELECT ${id}, ${cTaskId}, ${refId}, coalesce(max(cTaskQuestionId), 0), ${cTaskAnswerId || null}, ${name},
      ${note}, ${questionName}, ${questionCode},
        ${answerName}, ${answerCode}, ${answerBy || null}, ${answerDateTime || null}, 1, ${iZOR.now()}, 1
      FROM cTaskQuestion WHERE refId = ${refId} AND cUserDBId = ${cUserDBId}`,
    sql`INSERT INTO cTaskDetailFileXref (cTaskDetailFileXrefId, cTaskFileId, cTaskDetailId, active, insertDateTime,
      SyncFlag)
      SELECT ${ownKey('cTaskDetailFileXref')} - row_number() OVER (), cTaskFileId, ${id}, 1, ${iZOR.now()}, 1
      FROM cTaskDetailTmp WHERE cTaskFileId IS NOT NULL AND cAccountStartEndTimeId = ${line.cAccountStartEndTimeId}
        AND cActivityDetailId = ${line.cActivityDetailId} AND resultValue = ${line.resultValue}`,
    insert('cTaskDetailTmp', {
      ...pick(line, ['cAccountStartEndTimeId', 'cActivityDetailId', 'resultValue']), cTaskDetailId: id,
    }),
  ]
}

/**
 * Writes the answer and the note, and leaves the question's name and code as they were when the
 * line was made.
 */
const changedLine = (line: TaskLine): Sql => sql`
  UPDATE cTaskDetail SET cTaskAnswerId = ${line.cTaskAnswerId || null}, answerName = ${line.answerName},
  answerCode = ${line.answerCode},
    answerBy = ${line.answerBy || null}, answerDateTime = ${line.answerDateTime || null}, note = ${line.note},
    SyncFlag = 1
  WHERE cTaskDetailId = ${line.cTaskDetailId}`

/** Stores a task with all that belongs to it, or nothing of it. The answer is its number. */
async function saveTaskBCF({ task, lines, notes }: SavedTask): Promise<number> {
  const cTaskId = task.cTaskId || (await nextKey('cTask'))
  const cUserDBId = GetSetting('cUserDBIdTask')
  const added = lines.filter(({ cTaskDetailId }) => !cTaskDetailId)
  // One key is read and the others are counted down from it: with -7, three new lines get -7, -8
  // and -9. Nothing is inserted before the script runs, so the lines can't be told apart by asking
  // again. Without new lines the 0 goes unused.
  const firstLine = added.length ? await nextKey('cTaskDetail') : 0
  const statements = [
    taskStatement(cTaskId, task),
    ...questionCopies(
      added.map(({ refId }) => refId),
      cUserDBId,
    ),
    ...added.flatMap((line, index) => newLine(line, firstLine - index, cTaskId, cUserDBId)),
    ...lines.filter(({ cTaskDetailId, isChanged }) => cTaskDetailId && isChanged).map(changedLine),
    ...notes.map((note) => noteInsertion(cTaskId, note)),
    forgetKept('EditTask'),
  ]
  // The row of a new task comes from the script's own first statement, so the condition below can
  // hold for it only after that statement has run.
  const script = new DBScript()
  script.addStatements(statements)
  // Otherwise the change of a task that is gone would count as stored.
  script.onlyIf(sql`EXISTS (SELECT 1 FROM cTask WHERE cTaskId = ${cTaskId})`)
  await script.executeSetDataScript()
  return cTaskId
}

/**
 * Stands inside another statement as a subquery, so it sees the lines that exist at the moment
 * that statement runs.
 */
const linesOf = (cTaskId: number): Sql => sql`SELECT cTaskDetailId FROM cTaskDetail WHERE cTaskId = ${cTaskId}`

async function deleteTaskBCF(cTaskId: number): Promise<void> {
  // The links to photos are found through the task's lines and must go before them; afterwards the
  // subquery would be empty and the links would remain. The rows of cTaskFile are not touched
  // here.
  const script = new DBScript()
    .addStatement(sql`DELETE FROM cTaskNote WHERE cTaskId = ${cTaskId}`)
    .addStatement(sql`DELETE FROM cTaskDetailFileXref WHERE cTaskDetailId IN (${linesOf(cTaskId)})`)
    .addStatement(sql`DELETE FROM cTaskFileXref WHERE cTaskId = ${cTaskId}`)
    .addStatement(sql`DELETE FROM cTaskDetail WHERE cTaskId = ${cTaskId}`)
    .addStatement(sql`DELETE FROM cTask WHERE cTaskId = ${cTaskId}`)
    .addStatement(forgetKept('EditTask'))
  await script.executeSetDataScript()
}

/** Its photos go along, but for those that another line shows too, or the finding that it was about. */
async function deleteTaskDetailBCF(cTaskDetailId: number): Promise<void> {
  // The photos go first, since they are found through the links that the next statement removes.
  // If a line shows photos 1, 2 and 3, another line shows 2 as well and cTaskDetailTmp has 3, then
  // only 1 is deleted.
  const script = new DBScript()
    .addStatement(
      sql`DELETE FROM cTaskFile WHERE cTaskFileId IN (
        SELECT cTaskFileId FROM cTaskDetailFileXref WHERE cTaskDetailId = ${cTaskDetailId}
        EXCEPT SELECT cTaskFileId FROM cTaskDetailFileXref WHERE cTaskDetailId <> ${cTaskDetailId}
        EXCEPT SELECT cTaskFileId FROM cTaskDetailTmp)`,
    )
    .addStatement(sql`DELETE FROM cTaskDetailFileXref WHERE cTaskDetailId = ${cTaskDetailId}`)
    .addStatement(sql`DELETE FROM cTaskDetail WHERE cTaskDetailId = ${cTaskDetailId}`)
  await script.executeSetDataScript()
}

/**
 * Each command names the functions to run and then a callback that receives their results as a
 * tuple. When no task matches, getTaskNumber answers undefined.
 */
const savingCommands = registerCommands({
  getTaskNumber: command([getTaskNumberBCF], ([found]: [QueryResult]): TaskNumber | undefined =>
    found.records<TaskNumber>().at(0),
  ),
  saveTask: command([saveTaskBCF], ([cTaskId]: [number]): number => cTaskId),
  deleteTask: command([deleteTaskBCF], doneVCF),
  deleteTaskDetail: command([deleteTaskDetailBCF], doneVCF),
})
/**
 * Merges these commands into the shared interface, so that callers get their argument and result
 * types from the registration itself.
 */
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof savingCommands> {}
}
