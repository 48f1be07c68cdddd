import { NEVER } from '../database/lastSync'
import { SaveSetting } from '../database/settings'
import { isBOJ } from '../framework/environment'
import { load } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { checkLoginCredentials } from '../shell/loginGate'
import { QueueSync, StartSync } from './syncQueue'

/**
 * Fetches the histories of visits anew, while their log is on show: of one account or several, joined by commas, or of
 * all (0). False without a login, and when something is missing.
 */
export async function getCustomerHistory(accounts: string | number): Promise<boolean> {
  if (Number(accounts) === 0) {
    await Promise.all(['lastActivityHistorySync', 'lastActivityScanHistorySync'].map((key) => SaveSetting(key, NEVER)))
  }
  if (!(await checkLoginCredentials())) return false
  const writeLine = (await load('RunLog')).begin()
  QueueSync('ActivityHistory', accounts)
  QueueSync('ActivityScanHistory', accounts)
  if (isBOJ) QueueSync('ActivityAccountByIds', accounts)
  const succeeded = await StartSync(writeLine)
  writeLine({ text: Lang.trans(succeeded ? 'sync_Done' : 'Error'), kind: succeeded ? 'header' : 'error' })
  return succeeded
}
