import { GetSetting } from '../../database/settings'
import { iZOR } from '../../database/iZOR'
import { session } from '../../database/state'
import { encodePairs, get } from '../../framework/http'
import { addressOf, readDocument } from '../../sync/protocol'
import type { ChatContact } from './chatData'

const LIST = 'spGetChatContacts'
const PATIENCE = 20_000

const withAccount = (channel: string): string => (channel.includes('-') ? channel : `${GetSetting('cAccountId')}-${channel}`)

/** Everyone in the company to whom the user can write, as the office knows them. */
export async function askColleagues(): Promise<ChatContact[]> {
  const keys = encodePairs([
    ['spName', LIST], ['params', GetSetting('userId')], ['table', LIST], ['db', GetSetting('dbName')],
    ['id', iZOR.getUserName()], ['pw', session.password],
  ])
  const { text } = await get(`${addressOf(session.webservice)}?${keys}`, { timeout: PATIENCE })
  // Nobody can write to somebody without a user name.
  return (readDocument(text).Result ?? []).filter(({ code }) => code).map(({ Id, name, code, miscId }) => ({
    chatContactUserId: Number(Id), name: String(name || code), userName: String(code), pubchannel: withAccount(String(miscId ?? '')), unread: 0,
  }))
}
