import { GetSetting } from '../database/settings'
import { load } from '../framework/zorRovo'

/** Only companies with keys of their own have a channel. */
const hasChannel = (): boolean => GetSetting('PNpubKey') !== ''

/** From then on messages arrive, whatever is on the screen. */
export async function joinChat(): Promise<void> {
  if (hasChannel()) await load('chat')
}

export async function showChat(from?: string): Promise<void> {
  if (hasChannel()) await (await load('chat')).show(from)
}
