import { NEVER } from '../database/generalData'
import { SaveSetting } from '../database/settings'
import { isBOJ } from '../framework/environment'
import { checkLoginCredentials } from '../shell/loginGate'
import { QueueSync, StartSync } from './syncQueue'
import type { LogLine } from './syncRun'

/**
 * Fetches the histories of visits anew: of one account or several, joined by commas, or of
 * all (0). False without a login.
 */
export async function getCustomerHistory(
  accounts: string | number,
  writeLine?: (line: LogLine) => void,
): Promise<boolean> {
  if (Number(accounts) === 0) {
    await Promise.all(['lastActivityHistorySync', 'lastActivityScanHistorySync'].map((key) => SaveSetting(key, NEVER)))
  }
  if (!(await checkLoginCredentials())) return false
  QueueSync('ActivityHistory', accounts)
  QueueSync('ActivityScanHistory', accounts)
  if (isBOJ) QueueSync('ActivityAccountByIds', accounts)
  return StartSync(writeLine)
}
