/*
 * Describes, for messages, chat, contracts, tasks and audits, how a downloaded row becomes a row
 * of a local table. Each set names its table, the sync area it belongs to, its log text and its
 * columns; a column takes a field of the row by its short name, or a value worked out by a
 * function or helper. Short names hold within one set: `tId` is the task in `cTask2` but the
 * question in `cTask4`, and `n` is a name, a note or a number. The set's key differs from the
 * table too, as `cTask1` fills `cTaskDetail`. The chat contacts also need a clean-up in SQL, which
 * joins contacts made here with the office's.
 */
import type { Row } from '../protocol'
import { always, emptyIsNull, named, notSent, setsOf } from './setForm'

/**
 * The sync flag of a row just taken from the office: 0, so it doesn't count as a change made here
 * that is still to be sent. Tables spell the column `SyncFlag` or `syncFlag`, which SQLite treats
 * alike. `cMessage` works out its own flag instead, because a new message has something to report
 * back.
 */
const inStep = always(0)
/**
 * The names are matched to the strings by position, so both lists must be changed together; a swap
 * would file the task sets under the contracts' area without a type error. `as const` keeps the
 * literal types, where a plain array would widen them to `string`.
 */
const [tasks, contracts, audits] = ['lastTaskSync', 'lastContractSync', 'lastAuditSync'] as const

/** When a row was made and changed, and by which database. */
const catalogue = {
  refId: 'rId', code: 'c', name: 'n', active: 'a', cUserDBId: 'udbid', modifyDateTime: 'mdt', insertDateTime: 'idt',
  SyncFlag: inStep,
}

/** These rows come without the times at which they were made and changed. */
const unstamped = { modifyDateTime: notSent, insertDateTime: notSent }

/**
 * Decides two columns of `cMessage` together: a row with `sId` 1 is stored with status 2 and flag
 * 1, so that the changed status goes back, while a row with `sId` 3 keeps 3 and gets flag 0.
 * `Number` lets the text '1' count as well; a row without the field gives NaN and isn't new.
 */
export const isNewMessage = ({ sId }: Row): boolean => Number(sId) === 1
/**
 * Anything but 1 counts as removed, and that includes a row in which `a` is absent or null:
 * `Number` makes these NaN and 0. The text '1' still counts as active.
 */
export const isRemovedContact = ({ a }: Row): boolean => Number(a) !== 1

/** Contacts that were made here, with the office's key of the same colleague: another device was first. */
const madeTwice = `(SELECT own.cChatContactId AS ownId, own.active AS isActive, own.unread AS waiting,
    (SELECT cChatContactId FROM cChatContact office
      WHERE office.cChatContactId > 0 AND office.userName = own.userName COLLATE NOCASE
      ORDER BY active DESC, cChatContactId DESC LIMIT 1) AS id
  FROM cChatContact own WHERE own.cChatContactId < 0)`

/**
 * A colleague who writes first becomes a contact on each of the user's devices. What is made here joins the office's,
 * and is active again if it had been removed there.
 */
const joinContacts = [
  `UPDATE cChatContact SET unread = waiting, active = max(active, isActive),
    syncFlag = max(coalesce(syncFlag, 0), isActive > active) FROM ${madeTwice} WHERE cChatContactId = id`,
  `UPDATE cChatLog SET cChatContactId = id FROM ${madeTwice} WHERE cChatContactId = ownId AND id > 0`,
  `DELETE FROM cChatContact WHERE cChatContactId IN (SELECT ownId FROM ${madeTwice} WHERE id > 0)`,
]

/** Messages, chat, contracts, tasks and audits. */
export const taskSets = setsOf({
  cMessage: {
    table: 'cMessage', area: 'lastMessageSync', log: ['gen_msg_33'],
    columns: {
      // A message that arrives for the first time counts as received, and the office learns so.
      cMessageId: 'Id', cMessageStatusId: (row) => (isNewMessage(row) ? 2 : row.sId), subject: 'su', message: 'm',
      startDate: emptyIsNull('std'), endDate: emptyIsNull('end'), active: 'a',
      dateTimeRead: notSent, SyncFlag: (row) => Number(isNewMessage(row)),
    },
  },
  cChatContact: {
    table: 'cChatContact', area: 'lastChatSync', log: ['gen_msg_131'],
    columns: {
      ...named('cChatContactId'), chatContactUserId: 'cId', userName: 'un', pubchannel: 'p', unread: 'ur',
      syncFlag: inStep,
    },
    // Needs the office's contacts in the table already, and keeps its order. Say -3 'Anna' was
    // made here, active with 2 unread, and the office has 41 'anna', inactive. First 41 gets
    // unread 2, active 1 and flag 1, as SQLite compares with the old `active`. Then the chat lines
    // of -3 move to 41, and last -3 is deleted. Each statement looks the pairs up afresh, so
    // deleting sooner would lose the link from -3 to 41 and strand its lines. A contact unknown to
    // the office finds no partner and stays.
    after: (script) => script.addStatements(joinContacts),
  },
  cChatLog: {
    table: 'cChatLog', area: 'lastChatSync', log: ['gen_msg_132'],
    columns: {
      cChatLogId: 'Id', cChatLogStatusId: notSent, cChatContactId: 'cId', '[from]': 'fr', message: 'msg',
      chatDate: 'cd', syncFlag: inStep,
    },
  },

  cContract: {
    table: 'cContract', area: contracts, log: ['gen_msg_141'],
    columns: { ...named('cContractId'), cActivityId: 'aId', description: 'd', parentId: 'p' },
  },
  cContract1: {
    table: 'cContractFieldType', area: contracts, log: ['gen_msg_141', 1], columns: named('cContractFieldTypeId'),
  },
  cContract2: {
    table: 'cContractField', area: contracts, log: ['gen_msg_141', 2],
    columns: {
      ...named('cContractFieldId'), cContractFieldTypeId: 'tId', source1: 's1', source2: 's2', formatfn: 'f',
      required: 'r',
    },
  },
  cContract3: {
    table: 'cContractData', area: contracts, log: ['gen_msg_141', 3],
    columns: {
      cContractDataId: 'Id', cContractId: 'cId', cContractFieldId: 'cfId', misc1Id: 'm1', misc2Id: 'm2',
      pageNumber: 'p', posx: 'posx', posy: 'posy', width: 'w', height: 'h', fontSize: 'f', active: 'a',
    },
  },
  cContract4: {
    table: 'cContractFileXref', area: contracts, log: ['gen_msg_141', 4],
    columns: {
      cContractFileXrefId: 'Id', cContractId: 'cId', cAccountId: 'aId', cContractNumberId: 'nId', cFileId: 'fId',
      active: 'a', syncFlag: inStep,
    },
  },
  cContract5: {
    table: 'cContractNumber', area: contracts, log: ['gen_msg_141', 5],
    columns: { cContractNumberId: 'Id', cContractId: 'cId', number: 'n', active: 'a', SyncFlag: inStep },
  },

  cTask: {
    table: 'cTask', area: tasks, log: ['gen_msg_142', 1],
    columns: {
      cTaskId: 'Id', cTaskPriorityId: 'pId', cTaskStatusId: 'sId', cTaskTypeId: 'tId', cTaskCategoryId: 'cId',
      cTaskNo: 'tNo', name: 'n', createdBy: 'cby', assignedTo: 'ato', managerId: 'mId', closedBy: 'clby',
      taskDateTime: 'td', dueDateTime: 'dd', closedDateTime: 'cd', note: 'nt', active: 'a', modifyDateTime: 'mdt',
      insertDateTime: 'idt', cAccountId: 'aId', accountName: 'an', createdByName: 'cbn', assignedToName: 'atn',
      managerName: 'mn', closedByName: 'clbn', lastVisit: 'lv', SyncFlag: inStep, miscText1: notSent,
      estimatedWorkTime: notSent, actualWorkTime: notSent,
    },
  },
  cTask1: {
    table: 'cTaskDetail', area: tasks, log: ['gen_msg_142', 2],
    columns: {
      cTaskDetailId: 'Id', cTaskId: 'tId', refId: 'refId', cTaskQuestionId: 'qId', cTaskAnswerId: 'aId', name: 'n',
      note: 'nt', questionName: 'qn', questionCode: 'qc', answerName: 'ans', answerCode: 'ac', answerBy: 'aby',
      answerDateTime: 'adt', active: 'a', modifyDateTime: 'mdt', insertDateTime: 'idt', SyncFlag: inStep,
    },
  },
  cTask2: {
    table: 'cTaskNote', area: tasks, log: ['gen_msg_142', 3],
    columns: {
      cTaskNoteId: 'Id', cTaskId: 'tId', noteDate: 'd', note: 'n', createdBy: 'cby', createdByName: 'cbn', active: 'a',
      ...unstamped, SyncFlag: inStep,
    },
  },
  cTask3: {
    table: 'cTaskQuestion', area: tasks, log: ['gen_msg_142', 4], columns: { cTaskQuestionId: 'Id', ...catalogue },
  },
  cTask4: {
    table: 'cTaskAnswer', area: tasks, log: ['gen_msg_142', 5],
    columns: { cTaskAnswerId: 'Id', cTaskQuestionId: 'tId', ...catalogue },
  },
  cTask5: { table: 'cTaskStatus', area: tasks, log: ['gen_msg_142', 6], columns: named('cTaskStatusId') },
  cTask6: { table: 'cTaskPriority', area: tasks, log: ['gen_msg_142', 7], columns: named('cTaskPriorityId') },
  cTask7: { table: 'cTaskType', area: tasks, log: ['gen_msg_142', 8], columns: named('cTaskTypeId') },
  cTask8: { table: 'cTaskCategory', area: tasks, log: ['gen_msg_142', 9], columns: named('cTaskCategoryId') },
  cTask10: {
    table: 'cTaskFileXref', area: tasks, log: ['gen_msg_142', 11],
    columns: {
      cTaskFileXrefId: 'Id', cTaskFileId: 'fId', cTaskId: 'tId', active: 'a', ...unstamped, SyncFlag: inStep,
    },
  },
  cTask11: {
    table: 'cTaskDetailFileXref', area: tasks, log: ['gen_msg_142', 12],
    columns: {
      cTaskDetailFileXrefId: 'Id', cTaskFileId: 'fId', cTaskDetailId: 'dId', active: 'a', ...unstamped,
      SyncFlag: inStep,
    },
  },

  cAudit: { table: 'cAudit', area: audits, log: ['gen_msg_144', 1], columns: named('cAuditId') },
  cAudit1: {
    table: 'cAuditQuestion', area: audits, log: ['gen_msg_144', 2],
    columns: { ...named('cAuditQuestionId'), cAuditId: 'aId', code: 'c', isDefault: 'd' },
  },
  cAudit2: {
    table: 'cAuditAnswer', area: audits, log: ['gen_msg_144', 3],
    columns: { ...named('cAuditAnswerId'), cAuditQuestionId: 'qId', code: 'c' },
  },
  cAudit3: {
    table: 'cActivityDetailAuditXref', area: audits, log: ['gen_msg_144', 5],
    columns: {
      cActivityDetailAuditXrefId: 'Id', cActivityDetailId: 'adId', cAuditId: 'aId', auditResultValue: 'r',
      cOperatorId: 'o', active: 'a',
    },
  },
})
