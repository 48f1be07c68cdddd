import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'

export interface MailRequest {
  to?: string
  subject?: string
  body?: string
  title?: string
  /** A request to be called back, and a copy of the database, go to support under a subject of their own. */
  mode?: 'free' | 'callBack' | 'database'
}

export interface MailScreen {
  /** Opens the form over the screen on show, after a login where the last one has ended. */
  createEmail(request?: MailRequest): Promise<void>
  /** Shows what was being written when the last page went away. */
  resume(): Promise<void>
}

export interface SupportTools {
  show(): void
}

const screens = buildOnFirstUse({
  eMail: async (): Promise<MailScreen> => (await import('./frmMail')).frmMail(),
  Support: async (): Promise<SupportTools> => (await import('./frmSupport')).frmSupport(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
