/*
 * Makes short requests beside the synchronisation and describes the device for the login. A failed
 * request ends here, as false or as a log entry, so callers need no handling of their own. The
 * device's description is put together at the first call and then kept in memory.
 */
import { config } from '../config'
import { GetSetting } from '../database/settings'
import { session } from '../database/state'
import { device } from '../framework/environment'
import { postForm } from '../framework/http'
import { logError } from '../framework/nativeMessages'
import { addressOf } from './protocol'

const PATIENCE = 10_000

/** True when a page answers with status 200. */
export async function checkUrl(url: string, timeout = PATIENCE): Promise<boolean> {
  try {
    // Without no-store a cached page could pass for a live connection. A timeout rejects the fetch
    // and so ends as false, like a network error.
    return (await fetch(url, {
      signal: AbortSignal.timeout(timeout), cache: 'no-store', referrerPolicy: 'no-referrer',
    })).status === 200
  } catch {
    return false
  }
}

export async function checkConnection(): Promise<boolean> {
  // Only a plain false rules a connection out; where there is no navigator, the check goes on. A
  // desktop then counts as connected without a probe.
  const mayBeOnline = globalThis.navigator?.onLine !== false
  return mayBeOnline && (device.platform === 'desktop' || checkUrl(config.probeAddress))
}

/** Tells other users something on their devices. */
export async function sendNotification(
  from: string,
  to: string,
  message: string,
  action: string,
  badge: number,
): Promise<void> {
  try {
    await postForm(addressOf(session.webservice), [
      ['table', 'sendNotification'], ['from', from], ['to', to], ['msg', message], ['action', action], ['badge', badge],
      ['custom', 'id'], ['customVal', 1], ['customerId', GetSetting('cAccountId')], ['token', GetSetting('token')],
    ], { timeout: 30_000 })
  } catch (failure) {
    logError(failure)
  }
}

type DeviceInfo = [id: string, name: string, version: string, platform: string, token: string]
let deviceInfo: DeviceInfo | undefined

/** An id of our own: the web tells none. */
function deviceId(): string {
  // Without localStorage each call would make another id; the kept deviceInfo holds it steady
  // until the program restarts.
  const id = globalThis.localStorage?.getItem('deviceId') ?? crypto.randomUUID()
  globalThis.localStorage?.setItem('deviceId', id)
  return id
}

const agent = (): string => globalThis.navigator?.userAgent ?? ''

function platformName(): string {
  if (device.platform === 'ios') return device.isPhone ? 'iPhone' : 'iPad'
  if (device.platform === 'android') return 'Android'
  // The first name found in the agent text wins: 'X11; Linux x86_64' gives Linux, and a text with
  // none of the three gives Desktop.
  return ['Mac', 'Windows', 'Linux'].find((name) => agent().includes(name)) ?? 'Desktop'
}

/** Told with each login, as it was at the first one. */
export const getdeviceInfo = (): DeviceInfo =>
  (deviceInfo ??= [
    deviceId(), platformName(), agent().match(/(?:OS|Android|Version\/) ?([\d._]+)/)?.[1] ?? '', platformName(),
    GetSetting('deviceToken'),
  ])
