/*
 * Fetches the office's rows of contacts with the user's own name and password and turns them into
 * contacts of the chat, dropping rows without a code and starting each contact with nothing
 * unread.
 */
import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { session } from '../../database/state'
import { encodePairs, get } from '../../framework/http'
import { Lang } from '../../lang/lang'
import { connectionProblem } from '../../sync/login/login'
import { addressOf, readDocument, type Row } from '../../sync/protocol'
import type { ChatContact } from './chatData'

const LIST = 'spGetChatContacts'
const PATIENCE = 20_000

/**
 * With the account 12, "77" becomes "12-77", while "12-77" has its hyphen already and stays as it
 * is.
 */
const withAccount = (channel: string): string =>
  (channel.includes('-') ? channel : `${GetSetting('cAccountId')}-${channel}`)

async function askOffice(): Promise<Row[]> {
  const keys = encodePairs([
    ['spName', LIST], ['params', GetSetting('userId')], ['table', LIST], ['db', GetSetting('dbName')],
    ['id', iZOR.getUserName()], ['pw', session.password],
  ])
  try {
    // An answer without a Result counts as no contacts; whatever readDocument throws ends in the
    // catch below, just like a request that failed or took too long.
    return readDocument((await get(`${addressOf(session.webservice)}?${keys}`, { timeout: PATIENCE })).text).Result ??
      []
  } catch (failure) {
    throw await connectionProblem(Lang.trans('Contacts'), failure)
  }
}

/**
 * Everyone in the company to whom the user can write, as the office knows them. Nobody can write to
 * somebody without a user name.
 */
export const askColleagues = async (): Promise<ChatContact[]> =>
  (await askOffice()).filter(({ code }) => code).map(({ Id, name, code, miscId }) => ({
    chatContactUserId: Number(Id), name: String(name || code), userName: String(code),
    pubchannel: withAccount(String(miscId ?? '')), unread: 0,
  }))
