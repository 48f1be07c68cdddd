import { GetSetting } from '../../database/settings'
import { storedPath } from '../../device/storedFiles'
import { isBOJ, isMerchandising } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { refusedFile } from './fileKinds'
import { fieldOrMinusOne, waiting, type Field, type UploadKind } from './uploadKind'

/** Tasks have users and a database of their own at the office. */
const userId: Field = ['userId', () => GetSetting(isBOJ ? 'userId' : 'userIdTask')]
const cUserDBId: Field = ['cUserDBId', () => GetSetting('cUserDBIdTask')]

const unsentLines =
  'EXISTS (SELECT 1 FROM cTaskDetail WHERE cTaskDetail.cTaskId = cTask.cTaskId AND cTaskDetail.SyncFlag = 1)'

const question: UploadKind = {
  title: 'TaskQueNo', table: 'cTaskQuestion', key: 'cTaskQuestionId', pending: waiting, isKept: isMerchandising,
  request: 'newTaskQuestion', form: { root: 'DataSet', record: 'DataSetQuestion' },
  fields: [
    'cTaskQuestionId', 'refId', 'code', 'name', 'active', 'cUserDBId', 'modifyDateTime', 'insertDateTime', userId,
  ],
  references: [['cTaskAnswer', 'cTaskQuestionId', 'SyncFlag = 1'], ['cTaskDetail', 'cTaskQuestionId', 'SyncFlag = 1']],
}

const answer: UploadKind = {
  title: 'TaskAnsNo', table: 'cTaskAnswer', key: 'cTaskAnswerId', pending: waiting,
  waits: 'NOT coalesce(cTaskQuestionId, 0) > 0', isKept: isMerchandising, request: 'newTaskAnswer',
  form: { root: 'DataSet', record: 'DataSetAnswer' },
  fields: [
    'cTaskAnswerId', 'cTaskQuestionId', 'refId', 'code', 'name', 'active', 'cUserDBId', 'modifyDateTime',
    'insertDateTime', userId,
  ],
}

const task: UploadKind = {
  title: 'TaskNo', announced: true, done: 'Sent', table: 'cTask', key: 'cTaskId',
  pending: `${waiting} OR ${unsentLines}`, isKept: isMerchandising,
  listing: {
    TypeId: 40, type: 'cTaskTypeId', typeName: () => Lang.trans('Task'), cAccountId: 'accountName', Company: 'name',
    date: 'taskDateTime',
  },
  request: 'newTask', form: { root: 'DatasetTask' }, minutes: 2,
  fields: [
    'cTaskId', 'cTaskPriorityId', 'cTaskStatusId', 'cTaskTypeId', 'cTaskCategoryId',
    // The office numbers new tasks itself.
    [
      'cTaskNo',
      "CASE WHEN cTaskId < 0 AND instr(cTaskNo, '-') THEN substr(cTaskNo, 1, instr(cTaskNo, '-') - 1) ELSE cTaskNo END",
    ],
    'name', 'createdBy', 'assignedTo', 'managerId', fieldOrMinusOne('closedBy'), 'taskDateTime', 'dueDateTime',
    fieldOrMinusOne('closedDateTime'), fieldOrMinusOne('note'), 'active', 'modifyDateTime', 'insertDateTime',
    'createdByName', 'assignedToName', fieldOrMinusOne('managerName'), fieldOrMinusOne('closedByName'),
    fieldOrMinusOne('cAccountId'), fieldOrMinusOne('accountName'), fieldOrMinusOne('lastVisit'), userId, cUserDBId,
  ],
  references: [['cTaskDetail', 'cTaskId'], ['cTaskNote', 'cTaskId'], ['cTaskFileXref', 'cTaskId']],
  tells: (_, { iId }) => [{ text: `${Lang.trans('TaskNo')}: ${iId}` }],
}

/** The questions of a task: they go up with it, in a request of their own. */
export const taskLine: UploadKind = {
  title: 'TaskNo', table: 'cTaskDetail', key: 'cTaskDetailId', pending: 'SyncFlag = 1', waits: 'cTaskId < 0',
  request: 'newTaskDetail', form: { root: 'DataSetTaskDetail' },
  fields: [
    'cTaskDetailId', 'cTaskId', ['refId', 'CASE WHEN cTaskDetailId < 0 THEN -cTaskDetailId ELSE refId END'],
    'cTaskQuestionId', fieldOrMinusOne('cTaskAnswerId'), 'name', fieldOrMinusOne('note'), 'questionName',
    fieldOrMinusOne('questionCode'), fieldOrMinusOne('answerName'), fieldOrMinusOne('answerCode'),
    fieldOrMinusOne('answerBy'), fieldOrMinusOne('answerDateTime'), 'active', 'modifyDateTime', 'insertDateTime',
    userId, cUserDBId,
  ],
  references: [['cTaskDetailFileXref', 'cTaskDetailId']],
}

const note: UploadKind = {
  title: 'Task_Note', done: 'Synchronized', table: 'cTaskNote', key: 'cTaskNoteId', pending: waiting,
  waits: 'cTaskId < 0', isKept: isMerchandising, request: 'newTaskNote', form: { root: 'DatasetNote' }, minutes: 2,
  fields: ['cTaskNoteId', 'cTaskId', 'noteDate', 'note', 'createdBy', 'active', userId, cUserDBId],
}

const file: UploadKind = {
  title: 'syncTaskFile', isNumbered: true, announced: true, done: 'Sent', table: 'cTaskFile', key: 'cTaskFileId',
  pending: 'SyncFlag = 1', isKept: isMerchandising, request: 'newTaskFile',
  form: { root: 'Dataset', record: 'DatasetFile' }, seconds: 30, minutes: 2,
  fields: [
    'cTaskFileId', 'cTaskFileTypeId', 'cAccountId', 'title', 'nameFile', 'refNumber', 'active', 'modifyDateTime',
    'insertDateTime', userId, cUserDBId,
  ],
  file: ({ nameFile }) => ({ path: storedPath('task', String(nameFile)), isTask: true }),
  refusals: refusedFile,
  references: [
    ['cTaskFileXref', 'cTaskFileId'], ['cTaskDetailFileXref', 'cTaskFileId'], ['cTaskDetailTmp', 'cTaskFileId'],
  ],
}

const fileOfTask: UploadKind = {
  title: 'syncTaskFile', done: 'Sent', table: 'cTaskFileXref', key: 'cTaskFileXrefId', pending: 'SyncFlag = 1',
  isKept: isMerchandising, waits: 'cTaskFileId < 0 OR cTaskId < 0',
  request: 'cTaskFileXref', form: { table: 'cTaskFileXref', procedure: 'spImpTaskFileXref' },
  fields: ['cTaskFileXrefId', 'cTaskFileId', 'cTaskId', 'active', userId, cUserDBId],
  refusals: refusedFile,
}

const fileOfLine: UploadKind = {
  title: 'syncTaskFile', done: 'Sent', table: 'cTaskDetailFileXref', key: 'cTaskDetailFileXrefId', pending: waiting,
  isKept: isMerchandising, waits: 'cTaskFileId < 0 OR cTaskDetailId < 0',
  request: 'cTaskDetailFileXref', form: { table: 'cTaskDetailFileXref', procedure: 'spImpTaskDetailFileXref' },
  fields: ['cTaskDetailFileXrefId', 'cTaskFileId', 'cTaskDetailId', 'active', userId, cUserDBId],
  refusals: refusedFile,
}

/** A product that was taken out of a customer's template. */
const template: UploadKind = {
  title: 'cust_temp', done: 'Synchronized', table: 'cCustomerTemplate', key: 'cCustomerTemplateId',
  pending: 'syncFlag = 1', request: 'deleteCustomerTemplate',
  form: { table: 'deleteCustomerTemplate', procedure: 'spImpDelCustomerTemplate' },
  fields: ['cCustomerTemplateId', ['userId', () => GetSetting('userId')]],
}

export const taskKinds = { question, answer, task, note, file, fileOfTask, fileOfLine, template }
