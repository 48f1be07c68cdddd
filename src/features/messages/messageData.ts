/*
 * Reads the messages that are valid today, stores that one was read, and keeps the menu's badge at
 * the number still unread. Each command runs its database functions and hands their results to a
 * function that updates the store or the badge. The list and the count share the same conditions,
 * so they agree on which messages matter.
 */
import { makeRecord, type Message } from '../../database/models'
import { slots } from '../../database/state'
import { isValidToday } from '../../database/validToday'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { sql, type SqlValue } from '../../framework/sql'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'

export const messageStatus = { unread: 2, read: 3 } as const
export const isRead = ({ cMessageStatusId }: Pick<Message, 'cMessageStatusId'>): boolean =>
  cMessageStatusId === messageStatus.read

interface Filter {
  isUnread: boolean
}

const current = sql`active = 1 AND ${isValidToday}`
/**
 * Compares with `read`, not with `unread`: another number than 2 or 3 counts as unread too, just
 * as `isRead` treats it.
 */
const unread = sql`cMessageStatusId <> ${messageStatus.read}`

async function getMessagesBCF({ isUnread }: Filter): Promise<QueryResult> {
  return database.getData(sql`SELECT cMessageId, cMessageStatusId, subject, message, startDate, endDate, dateTimeRead,
    active, SyncFlag FROM cMessage WHERE ${current} AND ${isUnread ? unread : sql`1`}`)
}

/** Lists them, and says on the menu how many wait to be read. */
function getMessagesResultsVCF([found]: [QueryResult]): void {
  const messages = found.records<Record<string, SqlValue>>().map((row) => makeRecord('Message', row))
  for (const message of messages) message.cMessageStatus = Lang.trans(isRead(message) ? 'Read' : 'Unread')
  ZORRovo.MessageStore!.load(messages)
  // Right with either filter, since the unread messages are loaded in both cases: 3 messages with
  // 1 read give 2, and so do the 2 unread alone.
  slots.setIconBadge('Messages', messages.filter((message) => !isRead(message)).length)
}

type ReadMark = Pick<Message, 'cMessageId' | 'cMessageStatusId' | 'dateTimeRead' | 'SyncFlag'>

async function saveMessageBCF({
  cMessageId, cMessageStatusId, dateTimeRead, SyncFlag,
}: ReadMark): Promise<QueryResult> {
  return database.setData(sql`UPDATE cMessage SET cMessageStatusId = ${cMessageStatusId},
    dateTimeRead = ${dateTimeRead},
    SyncFlag = ${SyncFlag} WHERE cMessageId = ${cMessageId}`)
}

async function countUnreadBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT count(*) FROM cMessage WHERE ${current} AND ${unread}`)
}

/**
 * The count is the last result, whether a save ran before it or not. `count(*)` gives one row even
 * when nothing matches, so `rows[0][0]` exists.
 */
const showUnreadVCF = (results: QueryResult[]): void =>
  slots.setIconBadge('Messages', Number(results.at(-1)!.rows[0][0]))

/**
 * In `saveMessage` the count has to follow the update, or the badge would still include the
 * message just read.
 */
const messageCommands = registerCommands({
  getMessages: command([getMessagesBCF], getMessagesResultsVCF),
  saveMessage: command([saveMessageBCF, countUnreadBCF], showUnreadVCF),
  countMessages: command([countUnreadBCF], showUnreadVCF),
})
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof messageCommands> {}
}
