/*
 * Describes, as data, how tasks with their questions, answers, notes and files go up to the
 * office, and products taken out of a customer's template. Each description passes through
 * uploadKind, whose types ask for every column of the table to be sent or named in leftOut.
 * Records made here bear negative ids: `waits` holds a row back while an id it needs is still
 * negative, and `references` names the rows that take over the new id once the office has given
 * one. The lines of a task have a description of their own, outside the exported set.
 */
import { GetSetting } from '../../database/settings'
import { storedPath } from '../../device/storedFiles'
import { isBOJ, isMerchandising } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { refusedFile } from './fileKinds'
import { columns, columnsOrMinusOne, leftOut, uploadKind, waiting } from './uploadKind'

/** Tasks have users and a database of their own at the office. */
const userId = (): string => GetSetting(isBOJ ? 'userId' : 'userIdTask')
const cUserDBId = (): string => GetSetting('cUserDBIdTask')

/**
 * Makes a task pending again when its own row is confirmed but one of its lines still has SyncFlag
 * 1. The columns bear their table's name because both tables have a cTaskId and a SyncFlag.
 */
const unsentLines =
  'EXISTS (SELECT 1 FROM cTaskDetail WHERE cTaskDetail.cTaskId = cTask.cTaskId AND cTaskDetail.SyncFlag = 1)'

/**
 * The conditions in `references` limit the change of id to answers and lines that still wait
 * themselves.
 */
const question = uploadKind({
  title: 'TaskQueNo', table: 'cTaskQuestion', key: 'cTaskQuestionId', pending: waiting, isKept: isMerchandising,
  request: 'newTaskQuestion', form: { root: 'DataSet', record: 'DataSetQuestion' },
  fields: {
    ...columns('cTaskQuestionId', 'refId', 'code', 'name', 'active', 'cUserDBId', 'modifyDateTime', 'insertDateTime'),
    userId,
  },
  references: [['cTaskAnswer', 'cTaskQuestionId', 'SyncFlag = 1'], ['cTaskDetail', 'cTaskQuestionId', 'SyncFlag = 1']],
})

/**
 * An answer waits until its question has an id above zero. A missing question id counts as 0 and
 * makes it wait as well.
 */
const answer = uploadKind({
  title: 'TaskAnsNo', table: 'cTaskAnswer', key: 'cTaskAnswerId', pending: waiting,
  waits: 'NOT coalesce(cTaskQuestionId, 0) > 0', isKept: isMerchandising, request: 'newTaskAnswer',
  form: { root: 'DataSet', record: 'DataSetAnswer' },
  fields: {
    ...columns(
      'cTaskAnswerId', 'cTaskQuestionId', 'refId', 'code', 'name', 'active', 'cUserDBId', 'modifyDateTime',
      'insertDateTime',
    ),
    userId,
  },
})

/**
 * While its id is negative, a task sends its number only up to the first hyphen: 'New-2' goes up
 * as 'New'. A number without a hyphen stays whole, since instr gives 0 for it, and so does the
 * number of a task that has an id of the office.
 */
const task = uploadKind({
  title: 'TaskNo', announced: true, done: 'Sent', table: 'cTask', key: 'cTaskId',
  pending: `${waiting} OR ${unsentLines}`, isKept: isMerchandising,
  listing: {
    TypeId: 40, type: 'cTaskTypeId', typeName: () => Lang.trans('Task'), cAccountId: 'accountName', Company: 'name',
    date: 'taskDateTime',
  },
  request: 'newTask', form: { root: 'DatasetTask' }, minutes: 2,
  fields: {
    ...columns('cTaskId', 'cTaskPriorityId', 'cTaskStatusId', 'cTaskTypeId', 'cTaskCategoryId'),
    // The office numbers new tasks itself.
    cTaskNo: `CASE WHEN cTaskId < 0 AND instr(cTaskNo, '-')
      THEN substr(cTaskNo, 1, instr(cTaskNo, '-') - 1) ELSE cTaskNo END`,
    ...columns('name', 'createdBy', 'assignedTo', 'managerId'), ...columnsOrMinusOne('closedBy'),
    ...columns('taskDateTime', 'dueDateTime'), ...columnsOrMinusOne('closedDateTime', 'note'),
    ...columns('active', 'modifyDateTime', 'insertDateTime', 'createdByName', 'assignedToName'),
    ...columnsOrMinusOne('managerName', 'closedByName', 'cAccountId', 'accountName', 'lastVisit'), userId, cUserDBId,
    ...leftOut('miscText1', 'estimatedWorkTime', 'actualWorkTime'),
  },
  references: [['cTaskDetail', 'cTaskId'], ['cTaskNote', 'cTaskId'], ['cTaskFileXref', 'cTaskId']],
  // The log names the task by the id in the office's answer, not by the one it had here.
  tells: (_, { iId }) => [{ text: `${Lang.label('TaskNo')} ${iId}` }],
})

/** The questions of a task: they go up with it, in a request of their own. */
export const taskLine = uploadKind({
  title: 'TaskNo', table: 'cTaskDetail', key: 'cTaskDetailId', pending: 'SyncFlag = 1',
  waits: 'cTaskId < 0 OR cTaskQuestionId < 0', request: 'newTaskDetail', form: { root: 'DataSetTaskDetail' },
  sendsNone: true,
  fields: {
    ...columns('cTaskDetailId', 'cTaskId'), refId: 'CASE WHEN cTaskDetailId < 0 THEN -cTaskDetailId ELSE refId END',
    ...columns('cTaskQuestionId'), ...columnsOrMinusOne('cTaskAnswerId'), ...columns('name'),
    ...columnsOrMinusOne('note'), ...columns('questionName'),
    ...columnsOrMinusOne('questionCode', 'answerName', 'answerCode', 'answerBy', 'answerDateTime'),
    ...columns('active', 'modifyDateTime', 'insertDateTime'), userId, cUserDBId,
  },
  references: [['cTaskDetailFileXref', 'cTaskDetailId'], ['cTaskDetailTmp', 'cTaskDetailId']],
})

/**
 * A note of task -2 stays here until that task has been answered; once the task is 1002, the note
 * goes up under that number.
 */
const note = uploadKind({
  title: 'Task_Note', done: 'Synchronized', table: 'cTaskNote', key: 'cTaskNoteId', pending: waiting,
  waits: 'cTaskId < 0', isKept: isMerchandising, request: 'newTaskNote', form: { root: 'DatasetNote' }, minutes: 2,
  fields: {
    ...columns('cTaskNoteId', 'cTaskId', 'noteDate', 'note', 'createdBy', 'active'), userId, cUserDBId,
    ...leftOut('modifyDateTime', 'insertDateTime', 'createdByName'),
  },
})

const file = uploadKind({
  title: 'syncTaskFile', isNumbered: true, announced: true, done: 'Sent', table: 'cTaskFile', key: 'cTaskFileId',
  pending: 'SyncFlag = 1', isKept: isMerchandising, request: 'newTaskFile',
  form: { root: 'Dataset', record: 'DatasetFile' }, seconds: 30, minutes: 2,
  fields: {
    ...columns(
      'cTaskFileId', 'cTaskFileTypeId', 'cAccountId', 'title', 'nameFile', 'refNumber', 'active', 'modifyDateTime',
      'insertDateTime',
    ),
    userId, cUserDBId,
  },
  // The row holds just the name of the file, so its path is worked out on the device that sends
  // it.
  file: ({ nameFile }) => ({ path: storedPath('task', String(nameFile)), isTask: true }),
  refusals: refusedFile,
  references: [
    ['cTaskFileXref', 'cTaskFileId'], ['cTaskDetailFileXref', 'cTaskFileId'], ['cTaskDetailTmp', 'cTaskFileId'],
  ],
})

/**
 * A link needs both of its ends at the office, so it waits while either id is negative. The values
 * go up joined by bars in the order of `fields`, without those left out: link -1 between file 1005
 * and task 1002 becomes -1|1005|1002|1|17|2 for user 17 of database 2. Moving a field here changes
 * the request.
 */
const fileOfTask = uploadKind({
  title: 'syncTaskFile', done: 'Sent', table: 'cTaskFileXref', key: 'cTaskFileXrefId', pending: 'SyncFlag = 1',
  isKept: isMerchandising, waits: 'cTaskFileId < 0 OR cTaskId < 0',
  request: 'cTaskFileXref', form: { table: 'cTaskFileXref', procedure: 'spImpTaskFileXref' },
  fields: {
    ...columns('cTaskFileXrefId', 'cTaskFileId', 'cTaskId', 'active'), userId, cUserDBId,
    ...leftOut('modifyDateTime', 'insertDateTime'),
  },
  refusals: refusedFile,
})

/**
 * `waiting` counts a SyncFlag of null as unsent, so such a link goes up too, unlike one between a
 * file and a task, which needs a 1.
 */
const fileOfLine = uploadKind({
  title: 'syncTaskFile', done: 'Sent', table: 'cTaskDetailFileXref', key: 'cTaskDetailFileXrefId', pending: waiting,
  isKept: isMerchandising, waits: 'cTaskFileId < 0 OR cTaskDetailId < 0',
  request: 'cTaskDetailFileXref', form: { table: 'cTaskDetailFileXref', procedure: 'spImpTaskDetailFileXref' },
  fields: {
    ...columns('cTaskDetailFileXrefId', 'cTaskFileId', 'cTaskDetailId', 'active'), userId, cUserDBId,
    ...leftOut('modifyDateTime', 'insertDateTime'),
  },
  refusals: refusedFile,
})

/** A product that was taken out of a customer's template. */
const template = uploadKind({
  title: 'cust_temp', done: 'Synchronized', table: 'cCustomerTemplate', key: 'cCustomerTemplateId',
  pending: 'syncFlag = 1', request: 'deleteCustomerTemplate',
  form: { table: 'deleteCustomerTemplate', procedure: 'spImpDelCustomerTemplate' },
  fields: {
    ...columns('cCustomerTemplateId'), userId: () => GetSetting('userId'),
    ...leftOut(
      'cAccountId', 'cItemId', 'QtyH1', 'QtyH2', 'HistDate1', 'HistDate2', 'LastPrice', 'CurrentPrice', 'cUnitTypeId',
      'unitType', 'active',
    ),
  },
})

/**
 * The tests expect each kind in this object to be among `kinds`, or it would have no job. taskLine
 * stays out because a task takes its lines along.
 */
export const taskKinds = { question, answer, task, note, file, fileOfTask, fileOfLine, template }
