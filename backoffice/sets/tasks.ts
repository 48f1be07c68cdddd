/*
 * Describes, as plain data, which table and columns stand behind each named set of records; no
 * query runs here. The keys of `columns` are short field names and the values are the columns they
 * stand for. A short name has a meaning only within its set: `n` is the note text in cNote, a
 * number in cContract5 and a name in cTask. `Id` maps throughout to the table's name followed by
 * Id. Where rows belong to somebody, an entry also names the account or owner column, or gives an
 * SQL condition if the listed columns lead to an account only through a task.
 */
import type { ResultSet } from '../resultSets'

/**
 * Keeps the rows whose task belongs to one account; the single placeholder takes that account's
 * id. If account 12 has tasks 5 and 8, a cTaskNote row with cTaskId 5 stays and one with cTaskId 9
 * drops out. cTask11 lists no cTaskId, so it puts this text inside a second subquery on
 * cTaskDetail, where cTaskId means that table's column, and still needs just one value. Another
 * placeholder here would change the number of values for all four sets that use it. A null account
 * matches nothing, and inactive tasks count too, since `active` isn't tested.
 */
const OF_TASKS = 'cTaskId IN (SELECT cTaskId FROM cTask WHERE cAccountId = ?)'

/** Notes, messages, contracts, tasks and audits. */
export const taskSets: Record<string, ResultSet> = {
  cNote: {
    table: 'cNote', account: 'cAccountId',
    columns: {
      Id: 'cNoteId', gId: 'cNoteGroupId', aId: 'cAccountId', n: 'note', tId: 'cNoteTypeId', nd: 'noteDate',
    },
  },
  cMessage: {
    table: 'cMessage',
    columns: {
      Id: 'cMessageId', sId: 'cMessageStatusId', su: 'subject', m: 'message', std: 'startDate', end: 'endDate',
      a: 'active',
    },
  },
  cChatContact: {
    table: 'cChatContact', owner: 'madeBy',
    columns: {
      Id: 'cChatContactId', n: 'name', a: 'active', cId: 'chatContactUserId', un: 'userName', p: 'pubchannel',
      ur: 'unread', by: 'madeBy',
    },
  },
  cChatLog: {
    table: 'cChatLog', owner: 'madeBy',
    columns: { Id: 'cChatLogId', cId: 'cChatContactId', fr: 'from', msg: 'message', cd: 'chatDate', by: 'madeBy' },
  },
  cContract: {
    table: 'cContract',
    columns: { Id: 'cContractId', n: 'name', a: 'active', aId: 'cActivityId', d: 'description', p: 'parentId' },
  },
  cContract1: { table: 'cContractFieldType', columns: { Id: 'cContractFieldTypeId', n: 'name', a: 'active' } },
  cContract2: {
    table: 'cContractField',
    columns: {
      Id: 'cContractFieldId', n: 'name', a: 'active', tId: 'cContractFieldTypeId', s1: 'source1', s2: 'source2',
      f: 'formatfn', r: 'required',
    },
  },
  cContract3: {
    table: 'cContractData',
    columns: {
      Id: 'cContractDataId', cId: 'cContractId', cfId: 'cContractFieldId', m1: 'misc1Id', m2: 'misc2Id',
      p: 'pageNumber', posx: 'posx', posy: 'posy', w: 'width', h: 'height', f: 'fontSize', a: 'active',
    },
  },
  cContract4: {
    table: 'cContractFileXref', account: 'cAccountId',
    columns: {
      Id: 'cContractFileXrefId', cId: 'cContractId', aId: 'cAccountId', nId: 'cContractNumberId', fId: 'cFileId',
      a: 'active',
    },
  },
  cContract5: {
    table: 'cContractNumber', owner: 'userId',
    columns: { Id: 'cContractNumberId', cId: 'cContractId', n: 'number', a: 'active', uId: 'userId' },
  },
  cTask: {
    table: 'cTask', account: 'cAccountId',
    columns: {
      Id: 'cTaskId', pId: 'cTaskPriorityId', sId: 'cTaskStatusId', tId: 'cTaskTypeId', cId: 'cTaskCategoryId',
      tNo: 'cTaskNo', n: 'name', cby: 'createdBy', ato: 'assignedTo', mId: 'managerId', clby: 'closedBy',
      td: 'taskDateTime', dd: 'dueDateTime', cd: 'closedDateTime', nt: 'note', a: 'active', mdt: 'modifyDateTime',
      idt: 'insertDateTime', aId: 'cAccountId', an: 'accountName', cbn: 'createdByName', atn: 'assignedToName',
      mn: 'managerName', clbn: 'closedByName', lv: 'lastVisit',
    },
  },
  cTask1: {
    table: 'cTaskDetail', forCustomers: OF_TASKS,
    columns: {
      Id: 'cTaskDetailId', tId: 'cTaskId', refId: 'refId', qId: 'cTaskQuestionId', aId: 'cTaskAnswerId', n: 'name',
      nt: 'note', qn: 'questionName', qc: 'questionCode', ans: 'answerName', ac: 'answerCode', aby: 'answerBy',
      adt: 'answerDateTime', a: 'active', mdt: 'modifyDateTime', idt: 'insertDateTime',
    },
  },
  cTask2: {
    table: 'cTaskNote', forCustomers: OF_TASKS,
    columns: {
      Id: 'cTaskNoteId', tId: 'cTaskId', d: 'noteDate', n: 'note', cby: 'createdBy', cbn: 'createdByName', a: 'active',
    },
  },
  cTask3: {
    table: 'cTaskQuestion',
    columns: {
      Id: 'cTaskQuestionId', rId: 'refId', c: 'code', n: 'name', a: 'active', udbid: 'cUserDBId', mdt: 'modifyDateTime',
      idt: 'insertDateTime',
    },
  },
  cTask4: {
    table: 'cTaskAnswer',
    columns: {
      Id: 'cTaskAnswerId', tId: 'cTaskQuestionId', rId: 'refId', c: 'code', n: 'name', a: 'active', udbid: 'cUserDBId',
      mdt: 'modifyDateTime', idt: 'insertDateTime',
    },
  },
  cTask5: { table: 'cTaskStatus', columns: { Id: 'cTaskStatusId', n: 'name', a: 'active' } },
  cTask6: { table: 'cTaskPriority', columns: { Id: 'cTaskPriorityId', n: 'name', a: 'active' } },
  cTask7: { table: 'cTaskType', columns: { Id: 'cTaskTypeId', n: 'name', a: 'active' } },
  cTask8: { table: 'cTaskCategory', columns: { Id: 'cTaskCategoryId', n: 'name', a: 'active' } },
  cTask10: {
    table: 'cTaskFileXref', forCustomers: OF_TASKS,
    columns: { Id: 'cTaskFileXrefId', fId: 'cTaskFileId', tId: 'cTaskId', a: 'active' },
  },
  cTask11: {
    table: 'cTaskDetailFileXref',
    forCustomers: `cTaskDetailId IN (SELECT cTaskDetailId FROM cTaskDetail WHERE ${OF_TASKS})`,
    columns: { Id: 'cTaskDetailFileXrefId', fId: 'cTaskFileId', dId: 'cTaskDetailId', a: 'active' },
  },
  cAudit: { table: 'cAudit', columns: { Id: 'cAuditId', n: 'name', a: 'active' } },
  cAudit1: {
    table: 'cAuditQuestion',
    columns: { Id: 'cAuditQuestionId', n: 'name', a: 'active', aId: 'cAuditId', c: 'code', d: 'isDefault' },
  },
  cAudit2: {
    table: 'cAuditAnswer',
    columns: { Id: 'cAuditAnswerId', n: 'name', a: 'active', qId: 'cAuditQuestionId', c: 'code' },
  },
  cAudit3: {
    table: 'cActivityDetailAuditXref',
    columns: {
      Id: 'cActivityDetailAuditXrefId', adId: 'cActivityDetailId', aId: 'cAuditId', r: 'auditResultValue',
      o: 'cOperatorId', a: 'active',
    },
  },
  cOperator: { table: 'cOperator', columns: { Id: 'cOperatorId', n: 'name', a: 'active', c: 'code' } },
}
