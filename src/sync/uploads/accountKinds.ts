import { gpsKinds, noteType } from '../../database/accountCodes'
import { writeDate } from '../../database/formats'
import { GetSetting } from '../../database/settings'
import { raw, sql } from '../../framework/sql'
import { columns, leftOut, neverSent, uploadKind, waiting } from './uploadKind'

const ended = (column: string): string => `coalesce(${column}, '<null>') <> '<null>'`

const visit = uploadKind({
  title: 'accountstart', announced: true, done: 'Sent', table: 'cAccountStartEndTime', key: 'cAccountStartEndTimeId',
  keepsId: true, pending: `${waiting} AND ${ended('endDateTime')}`,
  unfinished: waiting,
  leftOpen: {
    which: `NOT (${ended('endDateTime')})`,
    name: '(SELECT name FROM cAccount WHERE cAccount.cAccountId = cAccountStartEndTime.cAccountId)',
    says: 'Visits that are still open, and not sent:',
  },
  // The last one sent becomes the customer's last visit.
  order: 'endDateTime',
  request: 'syncAccountStartTime', form: 'record', minutes: 2,
  fields: {
    ...columns('cAccountStartEndTimeId'), TypeId: '1', ...columns('cAccountId', 'startDateTime', 'endDateTime'),
  },
  alsoChanges: ({ id, row }) => {
    const day = String(row.endDateTime).split('T')[0]
    // After a lost answer a download may have brought the visit's day already; only another visit
    // of that day moves it on.
    return [sql`UPDATE cAccount SET prevVisit = lastVisit, lastVisit = ${day} WHERE cAccountId = ${row.cAccountId}
      AND (substr(lastVisit, 1, 10) IS NOT ${day} OR EXISTS (SELECT 1 FROM cAccountStartEndTime AS other
      WHERE other.cAccountId = cAccount.cAccountId
        AND other.cAccountStartEndTimeId <> ${id} AND other.SyncFlag = 0
        AND substr(other.endDateTime, 1, 10) = ${day}))`]
  },
})

const callLog = uploadKind({
  title: 'Call_Logs', table: 'cOrderCallGroupLog', key: 'cOrderCallGroupLogId', pending: waiting,
  request: 'newCallLog', form: { root: 'DataSetCallLog' },
  fields: {
    ...columns('cOrderCallGroupLogId', 'cOrderCallGroupStatusId', 'cAccountId', 'note'), logDate: 'LogDate',
    ...leftOut('cOrderCallGroupStatus', 'LogDate'),
  },
  unansweredMark: 'mayHaveArrived',
  references: [['cGPSData', 'pkId', `pkTypeId = ${gpsKinds.callLog}`]],
})

const position = uploadKind({
  title: 'gps_data', done: 'Synchronized', table: 'cGPSData', key: 'cGPSDataId', keepsId: true,
  pending: `${waiting} AND latitude IS NOT NULL AND longitude IS NOT NULL`,
  waits: `pkTypeId = ${gpsKinds.callLog} AND pkId < 0`,
  isExpendable: true,
  request: 'syncGPSData', form: 'record', minutes: 2,
  fields: { ...columns('cGPSDataId', 'pkTypeId', 'pkId', 'longitude', 'latitude', 'insertDateTime', 'SyncFlag') },
})

const workingTime = uploadKind({
  title: 'sync_time', done: 'Synchronized', table: 'cEmployeeTime', key: 'cEmployeeTimeId', keepsId: true,
  pending: `${waiting} AND ${ended('CheckOutDate')}`,
  unfinished: waiting,
  request: 'syncEmployeeTime', form: 'record', minutes: 2,
  fields: {
    ...columns('cEmployeeTimeId', 'cEmployeeTimeTypeId', 'CheckInDate', 'CheckOutDate', 'SyncFlag', 'cAccountId'),
  },
})

const message = uploadKind({
  title: 'Message', isNumbered: true, announced: true, done: 'Synchronized', table: 'cMessage', key: 'cMessageId',
  pending: `${waiting} AND cMessageId > 0`, request: 'updateMessage', form: 'record',
  fields: {
    ...columns('cMessageId', 'cMessageStatusId', 'dateTimeRead'),
    ...leftOut('subject', 'message', 'startDate', 'endDate', 'active'),
  },
  shape: (row) => ({ ...row, dateTimeRead: writeDate(row.dateTimeRead as string | null, 'Y/m/d g:i:s a') }),
})

const DELETED = -1
/** Made and deleted here before it ever went up. */
const isOnlyHere = 'cNoteId < 0 AND mayHaveArrived IS NOT 1'

const note = uploadKind({
  title: 'Note', done: 'Synchronized', table: 'cNote', key: 'cNoteId',
  pending: `(${waiting} AND coalesce(cNoteTypeId, 0) <> ${noteType.file})
    OR (SyncFlag = ${DELETED} AND NOT (${isOnlyHere}))`,
  // A caption, that is: it has no upload of its own.
  unfinished: waiting,
  request: 'syncNote', form: 'record',
  fields: { ...columns('cNoteId', 'cNoteGroupId', 'cAccountId', 'note', 'cNoteTypeId', 'noteDate', 'SyncFlag') },
  unansweredMark: 'mayHaveArrived',
  alsoChanges: ({ id, row }, { iId }) => [
    sql`DELETE FROM cNote WHERE SyncFlag = ${DELETED} AND (cNoteId = ${id} OR (${raw(isOnlyHere)}))`,
    // After a lost answer a download may have brought it back.
    ...(row.SyncFlag === DELETED ? [sql`DELETE FROM cNote WHERE cNoteId = ${iId} AND SyncFlag < 1`] : []),
  ],
})

const ofRoute = (condition: string): string =>
  `EXISTS (SELECT 1 FROM cRoute WHERE cRoute.cRouteId = cRouteXref.cRouteId AND ${condition})`

const route = uploadKind({
  title: 'Route', done: 'Synchronized', table: 'cRoute', key: 'cRouteId',
  pending: `${waiting} AND NOT ${neverSent('cRouteId')}`, request: 'syncRoute', form: 'record',
  fields: { ...columns('cRouteId', 'name', 'sortId', 'active') },
  references: [['cRouteXref', 'cRouteId']],
  alsoChanges: () => [
    sql`DELETE FROM cRouteXref WHERE cRouteXrefId < 0 AND ${raw(ofRoute(neverSent('cRouteId')))}`,
    sql`DELETE FROM cRoute WHERE ${raw(neverSent('cRouteId'))}`,
  ],
})

const routeMember = uploadKind({
  title: 'Route', done: 'Synchronized', table: 'cRouteXref', key: 'cRouteXrefId',
  // A member without an id of the office was never confirmed, whatever its flag says. Temporary routes stay here.
  pending: `(${waiting} OR (active = 1 AND cRouteXrefId < 0 AND ${ofRoute('cRoute.SyncFlag >= 0')}))
    AND NOT ${ofRoute(`(SyncFlag = -1 OR ${neverSent('cRouteId')})`)}`,
  waits: 'cRouteId < 0',
  request: 'syncRouteXref', form: 'record',
  fields: { ...columns('cRouteXrefId', 'cRouteId', 'cAccountId', 'sortId', 'active') },
})

/** One whom the list of colleagues hasn't named yet has no user id: contact and messages stay here until then. */
const chatContact = uploadKind({
  title: 'Chat_Contacts', done: 'Synchronized', table: 'cChatContact', key: 'cChatContactId',
  pending: `${waiting} AND NOT ${neverSent('cChatContactId')} AND chatContactUserId IS NOT 0`,
  request: 'syncChatContact', form: 'record',
  fields: {
    ...columns('cChatContactId', 'chatContactUserId', 'pubchannel', 'unread', 'active'), ...leftOut('name', 'userName'),
  },
  references: [['cChatLog', 'cChatContactId']],
  // The next contact may get the id of one that went, and the messages with it.
  alsoChanges: () => [sql`DELETE FROM cChatContact WHERE ${raw(neverSent('cChatContactId'))}
    AND NOT EXISTS (SELECT 1 FROM cChatLog WHERE cChatLog.cChatContactId = cChatContact.cChatContactId)`],
})

const chatMessage = uploadKind({
  title: 'Chat_Logs', table: 'cChatLog', key: 'cChatLogId', waits: 'cChatContactId < 0',
  // With a contact that will never go up, a message doesn't either.
  pending: `${waiting} AND (coalesce(cChatContactId, 0) >= 0 OR EXISTS (SELECT 1 FROM cChatContact
    WHERE cChatContactId = cChatLog.cChatContactId AND active = 1 AND chatContactUserId IS NOT 0))`,
  order: 'chatDate, abs(cChatLogId)',
  request: 'newChatLog', form: { root: 'DataSetChatLog' },
  fields: {
    ...columns('cChatLogId', 'cChatLogStatusId', 'cChatContactId'),
    // A message of the user's own has no contact as its sender.
    sender: '(SELECT max(cChatContactId) FROM cChatContact WHERE userName = cChatLog.[from] COLLATE NOCASE)',
    fromName: '[from]',
    ...columns('message', 'chatDate'), ...leftOut('[from]'),
  },
  shape: ({ cChatLogId, cChatLogStatusId, cChatContactId, sender, ...message }) =>
    ({ cChatLogId, cChatLogStatusId, cChatContactId, cChatContactFromId: sender ?? GetSetting('userId'), ...message }),
})

export const accountKinds = {
  visit, callLog, position, workingTime, message, note, route, routeMember, chatContact, chatMessage,
}
