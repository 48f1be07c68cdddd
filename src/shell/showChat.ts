import { GetSetting } from '../database/settings'
import { load, ZORRovo } from '../framework/zorRovo'
import { checkLoginCredentials } from './loginGate'

/** Only companies with keys of their own have a channel. */
export const hasChannel = (): boolean => GetSetting('PNpubKey') !== ''

/**
 * From then on messages arrive, whatever is on the screen. After another login, those of its
 * company and user, if it has any.
 */
export async function joinChat(): Promise<void> {
  const chat = hasChannel() ? await load('chat', 'quietly') : ZORRovo.chat
  await chat?.refreshContacts()
}

export async function showChat(from?: string): Promise<void> {
  if (hasChannel()) await (await load('chat')).show(from)
}

/** The user shows support the screen without having been asked. */
export async function showSendScreen(): Promise<void> {
  if (!(await checkLoginCredentials())) return
  await joinChat()
  ;(await load('SendScreenConfig')).show()
}
