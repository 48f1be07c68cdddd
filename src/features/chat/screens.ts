import { buildOnFirstUse } from '../../framework/zorRovo'

export interface Chat {
  /** Opens the panel over the screen on show, at the conversation with a user. */
  show(from?: string): Promise<void>
  /** After a synchronisation. */
  refreshContacts(): Promise<void>
}

declare module '../../framework/zorRovo' {
  interface Members { chat: Chat }
}
buildOnFirstUse('chat', async () => (await import('./frmChat')).frmChat())
