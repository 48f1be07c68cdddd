import { formatDay, writeDate } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { ownKey } from '../../database/ownKey'
import { insert, upsert } from '../../database/rows'
import { settingStatements } from '../../database/settings'
import { command, doneVCF, registerCommands, type CommandsOf } from '../../framework/commands'
import { DBScript, database, type QueryResult } from '../../framework/dataAccess'
import { sql, type Sql } from '../../framework/sql'
import { Lang } from '../../lang/lang'

/** The setting that holds the time of the last message that this device has heard. */
export const LAST_HEARD = 'lastChatMessage'

/** A colleague with whom the user chats. */
export interface ChatContact {
  /** 0 for one who has written and whom the list of colleagues hasn't named yet. */
  chatContactUserId: number
  name: string
  userName: string
  pubchannel: string
  unread: number
}

export interface ChatEntry {
  /** The oldest has the smallest. */
  Id: number
  /** Where it stands: the user's own on the left. */
  ext: 'left' | 'right'
  from: string
  msg: string
  date: string
}

/** People type the names of users in many ways. */
export const isSameUser = (one: string, other: string): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase()
export const isOwn = (userName: string): boolean => isSameUser(userName, iZOR.getUserName())

/** By the user name, since a synchronisation may change the id at any time. */
const contactOf = (userName: string): Sql => sql`(SELECT cChatContactId FROM cChatContact
  WHERE userName = ${userName} COLLATE NOCASE ORDER BY active DESC, cChatContactId DESC LIMIT 1)`

const getChatContactsBCF = async (): Promise<QueryResult> => database.getData(sql`
  SELECT chatContactUserId, coalesce(nullif(trim(name), ''), userName) AS name, userName, pubchannel,
  coalesce(unread, 0) AS unread
  FROM cChatContact WHERE active = 1 AND userName <> '' ORDER BY name COLLATE NOCASE`)
const getChatContactsVCF = ([found]: [QueryResult]): ChatContact[] => found.records<ChatContact>()

type SavedContact = ChatContact & { active: 0 | 1 }

/** One row for each colleague: whoever was removed gets the old one back, with its messages. */
async function addChatContactsBCF(contact: SavedContact): Promise<QueryResult> {
  const { chatContactUserId, name, userName, pubchannel, unread, active } = contact
  const known = sql`(SELECT cChatContactId FROM cChatContact WHERE chatContactUserId = ${chatContactUserId || null}
    OR (chatContactUserId = 0 AND userName = ${userName} COLLATE NOCASE) ORDER BY chatContactUserId DESC LIMIT 1)`
  return database.setData(upsert('cChatContact', {
    cChatContactId: sql`coalesce(${known}, ${ownKey('cChatContact')})`, chatContactUserId, name, userName, pubchannel,
    unread, active, syncFlag: 1,
  }))
}

interface SavedMessage {
  /** With whom the user talks: the sender of a received message, the addressee of an own one. */
  userName: string
  from: string
  message: string
  chatDate: string
  /** The channel's time of the message. */
  heard: string
}

/** Whoever writes is a contact from then on. Stored without its time, a message would be heard and stored again. */
async function saveChatLogBCF({ userName, from, message, chatDate, heard }: SavedMessage): Promise<void> {
  const script = new DBScript()
  script.addStatements(settingStatements({ name: LAST_HEARD, value: heard }))
  script.addStatement(sql`UPDATE cChatContact SET active = 1, syncFlag = 1
    WHERE cChatContactId = ${contactOf(userName)} AND active = 0`)
  script.addStatement(sql`
    INSERT INTO cChatContact (cChatContactId, chatContactUserId, name, userName, pubchannel, unread, active, syncFlag)
    SELECT ${ownKey('cChatContact')}, 0, ${userName}, ${userName}, '', 0, 1, 1 WHERE ${contactOf(userName)} IS NULL`)
  script.addStatement(insert('cChatLog', {
    cChatLogId: ownKey('cChatLog'), cChatLogStatusId: 1, cChatContactId: contactOf(userName), '[from]': from, message,
    chatDate, syncFlag: 1,
  }))
  await script.executeSetDataScript()
}

const MOST_MESSAGES = 25

/** A user's devices hear the same messages: two that synchronise at once have both sent them to the office. */
const readChatLogBCF = async ({ userName }: { userName: string }): Promise<QueryResult> => database.getData(sql`
  SELECT [from], message, chatDate FROM cChatLog WHERE cChatContactId = ${contactOf(userName)}
  GROUP BY [from] COLLATE NOCASE, message, datetime(chatDate), iif(cChatLogId < 0, cChatLogId, 0)
  ORDER BY datetime(chatDate) DESC, min(cChatLogId) < 0 DESC, min(abs(cChatLogId)) DESC LIMIT ${MOST_MESSAGES}`)

const setUnreadBCF = async ({ userName, unread }: { userName: string; unread: number }): Promise<QueryResult> =>
  database.setData(sql`UPDATE cChatContact SET unread = ${unread} WHERE cChatContactId = ${contactOf(userName)}`)

const markReadBCF = async ({ userName }: { userName: string }): Promise<QueryResult> =>
  setUnreadBCF({ userName, unread: 0 })

/** The day first, but in English. */
const writtenAt = (date: string): string =>
  (Lang.isEnglish() ? writeDate(date, 'M d g:i a') : `${formatDay(date)} ${writeDate(date, 'H:i')}`)

function getChatLogVCF([found]: [QueryResult, QueryResult]): ChatEntry[] {
  const newestFirst = found.records<{ from: string; message: string; chatDate: string }>()
  return newestFirst.toReversed().map(({ from, message, chatDate }, index) => ({
    Id: index + 1, ext: isSameUser(from, iZOR.getUserName()) ? 'left' : 'right', from, msg: message,
    date: writtenAt(chatDate),
  }))
}


const chatCommands = registerCommands({
  getChatContacts: command([getChatContactsBCF], getChatContactsVCF),
  addChatContacts: command([addChatContactsBCF], doneVCF),
  getChatLog: command([readChatLogBCF, markReadBCF], getChatLogVCF),
  saveChatLog: command([saveChatLogBCF], doneVCF),
  setChatContactUnread: command([setUnreadBCF], doneVCF),
})
declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof chatCommands> {}
}
