/*
 * Lets the recovery user replace the device's database by a file fetched from an address. The path
 * runs from login and address through download, unpacking, a warning about what would be lost and
 * storing, to the restart. Whatever the user can mend is thrown as a Refusal, which the loop in
 * recoverDatabase shows before it asks for the address again; any other failure ends the recovery
 * and reaches the caller.
 */
import { config } from '../../config'
import { iZOR } from '../../database/iZOR'
import { fetchFile } from '../../device/transfer'
import { unzip } from '../../device/zip'
import { DatabaseFailure } from '../../framework/engine'
import { appShortName } from '../../framework/environment'
import { HttpFailure, isSafeAddress } from '../../framework/http'
import { logError } from '../../framework/nativeMessages'
import { recoverStoredDatabase } from '../../framework/storedDatabase'
import { formatMegabytes } from '../../framework/values'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { checkOtherUser } from '../../shell/loginGate'
import { doRefresh } from '../../shell/restart'
import { endWork } from '../../shell/unsavedWork'
import { lossWarning } from '../../sync/syncSetup'
import { confirm, inform, Loading, LoadingDone, Refusal, tell, wordsFor } from '../../ui'

/** A download ends when nothing has arrived for so long. */
const PATIENCE = 300_000

async function download(address: string): Promise<Blob> {
  if (!isSafeAddress(address)) throw new Refusal(Lang.trans('recover_address'))
  const showProgress = (progress = ''): void =>
    Loading(`${Lang.trans('downloading_file')}${progress}`, 2 * PATIENCE, '', true)
  showProgress()
  try {
    // Without a known total it shows the amount received instead of a share: 512 of 2048 bytes
    // gives 25 %.
    const onProgress = (bytes: number, total: number): void =>
      showProgress(total ? ` ${Math.floor((bytes / total) * 100)} %` : ` ${formatMegabytes(bytes)}`)
    return await fetchFile(address, { timeout: PATIENCE, redirect: 'error', onProgress })
  } catch (failure) {
    // With the device offline the failure's own words are shown. Any other HTTP failure is told as
    // a missing file, since a mistyped name is what the user can mend.
    if (!(failure instanceof HttpFailure)) throw failure
    throw new Refusal(globalThis.navigator?.onLine === false ? wordsFor(failure) : Lang.trans('File Not found!'))
  } finally {
    LoadingDone()
  }
}

/** A full device can be helped; any other failure means that this is not the right file. */
async function whileReading<T>(work: () => Promise<T>): Promise<T> {
  Loading(Lang.trans('Writing'), PATIENCE, '', true)
  try {
    return await work()
  } catch (failure) {
    // These pass unchanged, so they leave the loop in recoverDatabase instead of asking for
    // another address.
    if (failure instanceof DOMException || (failure instanceof DatabaseFailure && failure.reason !== 'statement')) {
      throw failure
    }
    // The refusal doesn't carry the cause, so it is logged before it gets lost.
    logError(failure)
    throw new Refusal(Lang.trans('recover_broken'))
  } finally {
    LoadingDone()
  }
}

/** A damaged database, which is a reason to recover it, can't always be counted. */
const loss = (): Promise<string> => lossWarning().catch(() => `${Lang.trans('gen_msg_82')}\n\n`)

async function replaceDatabase(archive: Blob): Promise<void> {
  // Unpacked before the question, so a broken archive is refused without troubling the user with a
  // warning. Declining returns normally, which ends the recovery rather than asking for another
  // address.
  const file = await whileReading(() => unzip(archive))
  if (!(await confirm('final', Lang.trans('Warning'), (await loss()) + Lang.trans('recover_ask')))) return
  // Asked only after the confirmation, because a synchronisation may have begun while the question
  // was open.
  if (iZOR.isSyncing()) throw new Refusal(Lang.trans('sync_running'))
  await endWork(() => whileReading(() => recoverStoredDatabase(file)))
  await tell(Lang.trans('Done'), Lang.trans('recover_done'))
  doRefresh()
}

/**
 * Replaces the device's database by one that the office has prepared. A mistyped file name
 * can be mended and tried again.
 */
export async function recoverDatabase(): Promise<void> {
  const user = await checkOtherUser(Lang.trans('recover_user'))
  if (!user) return
  // Only the typed name is put in lower case, so the configured one must be in lower case already.
  if (user.userName.toLowerCase() !== config.recoveryUser) return inform(Lang.trans('recover_user'))
  const { askNote } = await load('Notes')
  let address = `${config.centralService}downloadfile.aspx?type=dbfile&filename=${appShortName}_`
  for (;;) {
    const typed = (await askNote({ title: Lang.trans('enter_file_name'), text: address, keep: () => {} }))?.trim()
    if (!typed) return
    // Kept outside the try, so that the next round offers what was typed and not the standard
    // address.
    address = typed
    try {
      // The await is needed here: a promise returned without it would reject outside this try, and
      // no refusal would be caught.
      return await replaceDatabase(await download(address))
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure
      await tell(failure.title, failure.message)
    }
  }
}
