import { NEVER } from '../database/generalData'
import { SaveSetting } from '../database/settings'
import { isBOJ } from '../framework/environment'
import { load } from '../framework/zorRovo'
import { LoggedIn } from './login'
import { QueueSync, StartSync } from './syncQueue'
import type { LogLine } from './syncRun'

/** Fetches the histories of visits anew: of one account or several, joined by commas, or of all (0). False without a login. */
export async function getCustomerHistory(accounts: string | number, writeLine?: (line: LogLine) => void): Promise<boolean> {
  if (Number(accounts) === 0) await Promise.all(['lastActivityHistorySync', 'lastActivityScanHistorySync'].map((key) => SaveSetting(key, NEVER)))
  if (!LoggedIn() && !(await (await load('Login')).showLogin())) return false
  QueueSync('ActivityHistory', accounts)
  QueueSync('ActivityScanHistory', accounts)
  if (isBOJ) QueueSync('ActivityAccountByIds', accounts)
  return StartSync(writeLine)
}
