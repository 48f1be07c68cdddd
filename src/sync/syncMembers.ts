/*
 * Puts functions from several synchronisation modules on the shared `iZOR` object when it is
 * imported, and derives the matching types from the same list, so that the two can't drift apart.
 */
import { iZOR } from '../database/iZOR'
import { getCustomerHistory } from './customerHistory'
import { GetConfig } from './login/companyConfig'
import { ChangePassword, CheckLogin, LoggedIn, Login } from './login/login'
import { runDBScript } from './procedures'
import { checkConnection, checkUrl, getdeviceInfo, sendNotification } from './smallRequests'
import { clearQueueSync, isSyncing, LogSync, QueueSync, StartSync } from './syncQueue'
import { DeleteDatabase, Init, NewDB, resetDB, wipe } from './syncSetup'
import { countUnsent } from './unsent'

/** What other rooms ask of the synchronisation through `iZOR`. */
const members = {
  Init, NewDB, wipe, DeleteDatabase, resetDB, countUnsent,
  QueueSync, clearQueueSync, StartSync, isSyncing, LogSync,
  getCustomerHistory,
  GetConfig, Login, LoggedIn, CheckLogin, ChangePassword,
  checkConnection, checkUrl, getdeviceInfo, runDBScript, sendNotification,
}

type Members = typeof members
declare module '../database/iZOR' {
  interface IZOR extends Members {}
}
// `iZOR` has these members only once this module has run, though the compiler accepts them
// everywhere.
Object.assign(iZOR, members)
