import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { Publish } from './channelMessage'

export interface Chat {
  /** Opens the panel over the screen on show, at the conversation with a user. */
  show(from?: string): Promise<void>
  /** After a login and a synchronisation: others may write by now. */
  refreshContacts(): Promise<void>
  /** Tells everyone in the company, or one of them, something that is no message of a chat. */
  publishData: Publish
  /** The user is writing a message. */
  isFocused(): boolean
}

/** Somebody of support who sees the screen. */
export interface Agent {
  userName: string
  channel: string
}

export interface ScreenSharing {
  /** Its settings, and the switch, over the screen on show. */
  show(): void
  /** The user has allowed an agent to see the screen: pictures of it go out at once. */
  serve(agent: Agent): Promise<void>
  servedAgent(): Agent | undefined
  isViewerOn(): boolean
  /** The user shows the screen no longer, and whoever sees it hears so. */
  leave(): Promise<void>
  /** The agent has ended it. */
  endSupportConnection(): void
}

const screens = buildOnFirstUse({
  chat: async (): Promise<Chat> => (await import('./frmChat')).frmChat(),
  SendScreenConfig: async (): Promise<ScreenSharing> => (await import('./frmSupportTools')).frmSupportTools(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
