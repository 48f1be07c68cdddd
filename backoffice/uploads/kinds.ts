import { documentType } from '../../src/database/documentCodes'
import {
  addFile, knownAnswer, knownContact, moveLastVisit, newNumber, orderAnswer, ownName, photoOf, placeCustomer,
  withoutCard,
} from './consequences'
import type { Fields } from './content'
import { addHistory } from './history'
import { payInvoices } from './invoices'
import { bookMoney } from './money'
import type { Values } from './rows'
import { bookStock, typeOf } from './stock'
import type { Upload } from './upload'
import { pickFromNowOn } from '../warehouse'

export interface UploadKind {
  /**
   * The fields of a record sent with bars, in their order; a document names its own. The first one is the device's id.
   */
  fields?: string[]
  /** The fields come as keys of the request. */
  asKeys?: boolean
  /**
   * When the record was made or, where nothing tells, what it is: some device ids begin again, so they
   * alone don't tell a repeat.
   */
  born: string[]
  /** Takes out of a record what mustn't be kept here. */
  hides?: (record: Fields) => Fields
  /** The lines of the first record follow it. */
  hasLines?: boolean
  /** The table that the downloads read; other records are kept as received. */
  table?: string
  /** Tables whose rows get their numbers from the same row of numbers. */
  numberedWith?: string[]
  /** The device keeps its own ids, so a positive one isn't the office's. */
  ownIds?: boolean
  /** Changes what is there, and adds nothing. */
  onlyChanges?: boolean
  /** Devices write -1 for an empty field. */
  emptyIsMinusOne?: boolean
  removes?: (record: Fields) => boolean
  /** Customers' own users may send it, too, or such records of it. */
  forCustomers?: true | ((record: Fields) => boolean)
  /** The ids of records that must have arrived first. */
  needs?: (record: Fields) => unknown[]
  /** What the office adds to the row. */
  adds?: (upload: Upload) => Values
  /** What else follows from the record, and what the answer says besides the ids. */
  also?: (upload: Upload) => Values | void
  /** Under which name the answer gives the office's id. */
  answer?: 'oId' | 'pId'
}

const catalogue: UploadKind = { born: ['refId', 'insertDateTime'] }

/** Everything that devices send, by the value of the field "table". */
export const uploadKinds: Record<string, UploadKind> = {
  newOrder: {
    born: ['insertDateTime'], hasLines: true, ownIds: true, answer: 'oId', hides: withoutCard,
    forCustomers: (record) => typeOf(record) === documentType.order,
    also(upload) {
      bookStock(upload)
      bookMoney(upload)
      const answer = orderAnswer(upload)
      pickFromNowOn(upload, Number(answer.aId) || Number(upload.record.cAccountId))
      return answer
    },
  },
  newPayment: { born: ['paymentDate'], hasLines: true, answer: 'pId', also: payInvoices },
  newActivityResult: { born: ['insertDateTime'], hasLines: true, ownIds: true, also: addHistory },
  newActivityRackXref: {
    born: ['cActivityId', 'cItemRetailRackLocationXrefId', 'cAccountId'], table: 'cActivityRackXref',
  },

  syncAccountStartTime: {
    fields: ['cAccountStartEndTimeId', 'TypeId', 'cAccountId', 'startDateTime', 'endDateTime'],
    born: ['startDateTime'], ownIds: true, also: moveLastVisit,
  },
  syncEmployeeTime: {
    fields: ['cEmployeeTimeId', 'cEmployeeTimeTypeId', 'CheckInDate', 'CheckOutDate', 'SyncFlag', 'cAccountId'],
    born: ['CheckInDate'], ownIds: true,
  },
  syncGPSData: {
    fields: ['cGPSDataId', 'pkTypeId', 'pkId', 'longitude', 'latitude', 'insertDateTime', 'SyncFlag'],
    born: ['insertDateTime'], ownIds: true, needs: ({ pkTypeId, pkId }) => (pkTypeId === '7' ? [pkId] : []),
    also: placeCustomer,
  },
  newCallLog: { born: ['logDate'] },

  syncNote: {
    fields: ['cNoteId', 'cNoteGroupId', 'cAccountId', 'note', 'cNoteTypeId', 'noteDate', 'SyncFlag'],
    born: ['noteDate'], table: 'cNote', removes: ({ SyncFlag }) => SyncFlag === '-1',
  },
  syncRoute: {
    fields: ['cRouteId', 'name', 'sortId', 'active'], born: ['name'], table: 'cRoute',
  },
  syncRouteXref: {
    fields: ['cRouteXrefId', 'cRouteId', 'cAccountId', 'sortId', 'active'],
    born: ['cRouteId', 'cAccountId'], table: 'cRouteXref', needs: ({ cRouteId }) => [cRouteId],
  },

  updateMessage: {
    fields: ['cMessageId', 'cMessageStatusId', 'dateTimeRead'], born: [], table: 'cMessage', onlyChanges: true,
    forCustomers: true,
  },
  syncChatContact: {
    fields: ['cChatContactId', 'chatContactUserId', 'pubchannel', 'unread', 'active'],
    born: ['chatContactUserId'], table: 'cChatContact', adds: knownContact,
  },
  newChatLog: {
    born: ['chatDate'], table: 'cChatLog', needs: ({ cChatContactId }) => [cChatContactId],
    adds: ({ record, user }) => ({ from: record.fromName ?? '', madeBy: user.userId }),
  },
  updateUserConfig: {
    fields: ['configname', 'parameter', 'configuserid', 'configupuserid'], asKeys: true, born: ['configuserid'],
    ownIds: true,
  },

  newFile: { born: ['nameFile'], numberedWith: ['cFile', 'cPicture'], also: addFile },
  syncContractNumber: {
    fields: ['cContractNumberId', 'cContractId', 'number', 'active'], born: ['cContractId', 'number'],
    table: 'cContractNumber',
    // Free ones are their user's; whoever visits the customer next needs this one.
    adds: () => ({ userId: 0 }),
  },
  syncContractFileXref: {
    fields: ['cContractFileXrefId', 'cContractId', 'cAccountId', 'cContractNumberId', 'cFileId', 'active'],
    born: ['cContractNumberId', 'cFileId'], table: 'cContractFileXref',
    needs: ({ cContractNumberId, cFileId }) => [cContractNumberId, cFileId],
  },
  deleteCustomerTemplate: {
    fields: ['cCustomerTemplateId', 'userId'], born: [], table: 'cCustomerTemplate', onlyChanges: true,
    forCustomers: true, adds: () => ({ active: 0 }),
  },

  newTaskQuestion: { ...catalogue, table: 'cTaskQuestion' },
  newTaskAnswer: { ...catalogue, table: 'cTaskAnswer', needs: ({ cTaskQuestionId }) => [cTaskQuestionId] },
  newTask: {
    born: ['insertDateTime'], table: 'cTask', emptyIsMinusOne: true, forCustomers: true, adds: newNumber,
  },
  newTaskDetail: {
    born: ['insertDateTime'], table: 'cTaskDetail', emptyIsMinusOne: true, forCustomers: true,
    needs: ({ cTaskId }) => [cTaskId], adds: knownAnswer,
  },
  newTaskNote: {
    born: ['noteDate'], table: 'cTaskNote', forCustomers: true, needs: ({ cTaskId }) => [cTaskId], adds: ownName,
  },
  newTaskFile: { born: ['insertDateTime'], table: 'cTaskFile', forCustomers: true, also: photoOf },
  cTaskFileXref: {
    fields: ['cTaskFileXrefId', 'cTaskFileId', 'cTaskId', 'active', 'userId', 'cUserDBId'],
    born: ['cTaskFileId', 'cTaskId'], table: 'cTaskFileXref', forCustomers: true,
    needs: ({ cTaskFileId, cTaskId }) => [cTaskFileId, cTaskId],
  },
  cTaskDetailFileXref: {
    fields: ['cTaskDetailFileXrefId', 'cTaskFileId', 'cTaskDetailId', 'active', 'userId', 'cUserDBId'],
    born: ['cTaskFileId', 'cTaskDetailId'], table: 'cTaskDetailFileXref', forCustomers: true,
    needs: ({ cTaskFileId, cTaskDetailId }) => [cTaskFileId, cTaskDetailId],
  },
}
