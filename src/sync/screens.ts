import { buildOnFirstUse, ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import type { RunLog } from './frmRunLog'
import type { SyncScreen } from './frmSync'
import type { LoginForms } from './login/frmLogin'
import type { WelcomeForm } from './login/frmWelcome'
import { keepPendingBadge } from './pendingBadge'

/** The screens that lead a user in: set-up, login and the first synchronisation. */
declare module '../framework/zorRovo' {
  interface Members {
    Login: LoginForms
    Welcome: WelcomeForm
    Sync: SyncScreen
    RunLog: RunLog
  }
}

/** The home menu asks for the login that the synchronisation needs. */
const startFirstSync = async (): Promise<void> => ZORRovo.Home?.open('Synchronize', Lang.trans('Synchronize'))

buildOnFirstUse('Login', async () => (await import('./login/frmLogin')).frmLogin())
buildOnFirstUse('Welcome', async () => (await import('./login/frmWelcome')).frmWelcome(startFirstSync))
buildOnFirstUse('Sync', async () => (await import('./frmSync')).frmSync())
buildOnFirstUse('RunLog', async () => (await import('./frmRunLog')).frmRunLog())
keepPendingBadge()
