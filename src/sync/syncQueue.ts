import { NEVER } from '../database/generalData'
import { iZOR } from '../database/iZOR'
import { bGetSetting, GetSetting, SaveSetting } from '../database/settings'
import { session } from '../database/state'
import { DBScript } from '../framework/dataAccess'
import { isYUT } from '../framework/environment'
import { HttpFailure } from '../framework/http'
import { logError } from '../framework/nativeMessages'
import { Lang } from '../lang/lang'
import { Refusal, wordsFor } from '../ui'
import { downloads, runDownload } from './downloads'
import { GetUserConfig } from './login'
import { ReplyProblem } from './protocol'
import { syncRun, type LogLine } from './syncRun'

type Job = [key: string, param?: unknown]

let gSyncStack: Job[] = []
let isRunning = false

/** Jobs that are no download, by their key. */
const otherJobs: Record<string, (param: unknown) => Promise<void>> = { GetUserConfig }

/** Rooms add the jobs that they know how to do, such as the uploads. */
export const addJob = (key: string, run: (param: unknown) => Promise<void>): void => {
  otherJobs[key] = run
}

export function QueueSync(key: string, param?: unknown, first = false): void {
  if (first) gSyncStack.unshift([key, param])
  else gSyncStack.push([key, param])
}

export const clearQueueSync = (): void => {
  gSyncStack = []
}

/** Why a job failed, as its red line says it. */
function reasonOf(failure: unknown): string {
  if (failure instanceof HttpFailure && failure.timedOut) return Lang.trans('Timed_out')
  if (failure instanceof HttpFailure) return `${Lang.trans('Error')} (${failure.status})`
  if (failure instanceof ReplyProblem) return failure.message
  logError(failure)
  return wordsFor(failure)
}

/** Each job ends by itself: its requests have a time-out that calls them off, and a failure is a red line. */
async function runJob([key, param]: Job): Promise<void> {
  try {
    if (Object.hasOwn(downloads, key) && param === undefined) await runDownload(key)
    else if (Object.hasOwn(otherJobs, key)) await otherJobs[key](param)
    else throw new ReplyProblem(`Nobody knows the job ${key}`)
  } catch (failure) {
    syncRun.fail(`${Lang.trans('Status')}: ${reasonOf(failure)}`)
  }
}

const ADDRESS_FIELDS = ['name', 'contact', 'address', 'address2', 'city', 'state', 'zipCode', 'country', 'phone', 'email']
const billingBlock = ADDRESS_FIELDS.join(" || '|' || ")

/** One client prints its customers' billing address, which is the parent account's where there is one. */
const billingTexts = [
  `UPDATE cAccount SET miscText = (SELECT ${billingBlock} FROM cAccount parent WHERE parent.cAccountId = cAccount.parentId) WHERE parentId > 0`,
  `UPDATE cAccount SET miscText = ${billingBlock} WHERE parentId = 0 OR miscText IS NULL`,
  `UPDATE cAccount SET email = (SELECT parent.email FROM cAccount parent WHERE parent.cAccountId = cAccount.parentId)
    WHERE (parentId > 0 AND email = '') OR email IS NULL`,
]

const balances = `UPDATE cAccount SET balance = (
  SELECT sum(totalAmount - paymentAmount) FROM cInvoice
  WHERE cInvoice.cAccountId = cAccount.cAccountId AND void = 0 AND cInvoiceTypeId = 1 AND totalAmount > paymentAmount)`

const manufacturers = `UPDATE cItem SET inSpecial = 0, manufacturer = (
  SELECT name FROM cAccount WHERE cAccountId = cItem.manufacturerId LIMIT 1)`

const specials = `UPDATE cItem SET inSpecial = 1 WHERE cItemId IN (
  SELECT cItemId FROM cItemSpecial WHERE active = 1 AND date(startDate) <= date('now', 'localtime') AND date(endDate) >= date('now', 'localtime'))`

/** Columns that follow from what was downloaded. */
async function deriveColumns(): Promise<void> {
  const script = new DBScript().addStatement('SELECT 1')
  if (syncRun.updatedItems) {
    script.addStatement(manufacturers)
    if (!isYUT) script.addStatement(specials)
  }
  if (syncRun.changedCustomers) {
    if (iZOR.isMorv()) billingTexts.forEach((statement) => script.addStatement(statement))
    else if (bGetSetting('SyncOpenInvoices')) script.addStatement(balances)
  }
  await script.executeSetDataScript()
}

/** A database counts as synchronised once its customers are there, whatever else may have failed. */
async function SyncCompleted(): Promise<void> {
  try {
    await deriveColumns()
    if (syncRun.importError && GetSetting('lastCustSync') === NEVER) return
    session.syncFlag = 1
    await SaveSetting('syncFlag', 1)
  } catch (failure) {
    syncRun.fail(reasonOf(failure))
  }
}

/** Keeps the screen on while the run lasts, where the device lets us. */
const stayAwake = (): Promise<WakeLockSentinel | undefined> => navigator.wakeLock?.request('screen').catch(() => undefined) ?? Promise.resolve(undefined)

/** Works off the queue, one job at a time. True when every step succeeded. */
export async function StartSync(writeLine?: (line: LogLine) => void): Promise<boolean> {
  if (isRunning) throw new Refusal(Lang.trans('sync_running'))
  isRunning = true
  Object.assign(syncRun, { writeLine, importError: false, updatedItems: false, changedCustomers: false })
  const lock = await stayAwake()
  try {
    for (let job = gSyncStack.shift(); job; job = gSyncStack.shift()) await runJob(job)
    await SyncCompleted()
    return !syncRun.importError
  } finally {
    isRunning = false
    syncRun.isDBRefresh = false
    syncRun.writeLine = undefined
    void lock?.release()
  }
}

export const isSyncing = (): boolean => isRunning

export const LogSync = (text: string, isError = false): void => (isError ? syncRun.fail(text) : syncRun.log(text))
