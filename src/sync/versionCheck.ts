import { config } from '../config'
import { iZOR } from '../database/iZOR'
import { GetSetting } from '../database/settings'
import { appId, currentbuild, device, isAppStore, isBOJ, isQEL } from '../framework/environment'
import { firstOf } from '../framework/firstOf'
import { encodePairs } from '../framework/http'
import { pause } from '../framework/pause'
import { Lang } from '../lang/lang'
import { getdeviceInfo } from './smallRequests'
import { addJob } from './syncQueue'
import { syncRun } from './syncRun'

const PATIENCE = 10_000
/** Less than the job has: an app that comes slowly doesn't fail the run. */
const INSTALLING = 40_000

/** One client moves to a new version when it chooses to: a file names its version. */
function ownVersion(cAccountId: string): string | undefined {
  const { kivGrocery, kivCStore, kivAgenda, kivRetailGrid } = config.accounts
  if (![kivGrocery, kivCStore, kivAgenda, kivRetailGrid].flat().includes(cAccountId)) return undefined
  if (!isQEL) return ''
  return `${config.centralService}${kivCStore.includes(cAccountId) ? 'qelversion330c.txt' : 'qelversion330.txt'}`
}

/** Who asks: the service may hold a version back for some. */
function question(cAccountId: string): string {
  const [duid, dname, dversion, dos] = getdeviceInfo()
  return encodePairs([
    ['os', device.platform === 'android' ? 'a' : 'i'], ['appId', appId], ['v', currentbuild], ['id', cAccountId],
    ['isAppStore', Number(isAppStore)], ['duid', duid], ['dname', dname], ['dversion', dversion], ['dos', dos],
  ])
}

/** Where this company asks for the newest version; empty when it doesn't. */
export function versionAddress(): string {
  const cAccountId = GetSetting('cAccountId')
  const address = `${config.centralService}version.aspx?${question(cAccountId)}`
  if (isBOJ) return address
  if (config.accounts.withoutVersionCheck.includes(cAccountId)) return ''
  return ownVersion(cAccountId) ?? address
}

/**
 * Lets the browser fetch a newer app. True once it is whole: before that, or without one, a
 * start would open the old one.
 */
async function fetchNewApp(): Promise<boolean> {
  const registration = await globalThis.navigator?.serviceWorker?.getRegistration()
  await registration?.update().catch(() => {})
  const next = registration?.installing
  if (next) await new Promise((resolve) => next.addEventListener('statechange', resolve, { once: true }))
  return !!registration?.waiting
}

/** Asks whether there is a newer app, which the next start then opens. Without an answer the run just goes on. */
async function CheckVersion(_: unknown, signal: AbortSignal): Promise<void> {
  const address = versionAddress()
  if (!address) return
  syncRun.header(Lang.trans('chk_version'))
  let newest = 0
  try {
    const reply = await fetch(address, {
      signal: firstOf(signal, AbortSignal.timeout(PATIENCE)), cache: 'no-store',
    })
    if (!reply.ok) return
    newest = Number(await reply.text())
  } catch {
    return
  }
  if (newest > Number(currentbuild)) {
    syncRun.log(Lang.trans('new_version_msg'))
    const isHere = await Promise.race([fetchNewApp(), pause(INSTALLING)])
    if (isHere) iZOR.isNewVersion(true)
  } else syncRun.log(Lang.trans('noNew_msg'))
}

addJob('CheckVersion', CheckVersion)
