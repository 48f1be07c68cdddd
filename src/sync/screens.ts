import { buildOnFirstUse, ZORRovo, type ScreensOf } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import type { RunLog } from './frmRunLog'
import type { SyncScreen } from './frmSync'
import type { LoginForms } from './login/frmLogin'
import type { WelcomeForm } from './login/frmWelcome'
import { keepPendingBadge } from './pendingBadge'

/** The home menu asks for the login that the synchronisation needs. */
const startFirstSync = async (): Promise<void> => ZORRovo.Home?.open('Synchronize', Lang.trans('Synchronize'))

/** The screens that lead a user in: set-up, login and the first synchronisation. */
const screens = buildOnFirstUse({
  Login: async (): Promise<LoginForms> => (await import('./login/frmLogin')).frmLogin(),
  Welcome: async (): Promise<WelcomeForm> => (await import('./login/frmWelcome')).frmWelcome(startFirstSync),
  Sync: async (): Promise<SyncScreen> => (await import('./frmSync')).frmSync(),
  RunLog: async (): Promise<RunLog> => (await import('./frmRunLog')).frmRunLog(),
})
declare module '../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }

keepPendingBadge()
