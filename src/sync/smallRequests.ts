import { config } from '../config'
import { GetSetting, SaveSetting } from '../database/settings'
import { session } from '../database/state'
import { getBase64Image } from '../device/pictures'
import { device } from '../framework/environment'
import { encodePairs, get, postForm } from '../framework/http'
import { logError } from '../framework/nativeMessages'
import { Lang } from '../lang/lang'
import { addressOf, askOffice, procedure, readDocument, ReplyProblem, type Row } from './protocol'
import { saveSettings } from './saveSettings'

const PATIENCE = 10_000
const CALL_PATIENCE = 60_000

/** The last probe found a network. */
export const connection = { isconnected: false }

/** True when a page answers with status 200. */
export async function checkUrl(url: string, timeout = PATIENCE): Promise<boolean> {
  try {
    return (await fetch(url, {
      signal: AbortSignal.timeout(timeout), cache: 'no-store', referrerPolicy: 'no-referrer',
    })).status === 200
  } catch {
    return false
  }
}

export async function checkConnection(): Promise<boolean> {
  const mayBeOnline = globalThis.navigator?.onLine !== false
  const isOnline = mayBeOnline && (device.platform === 'desktop' || (await checkUrl(config.probeAddress)))
  return (connection.isconnected = isOnline)
}

/** The answer of one of the office's stored procedures, as it came. */
const callProcedure = async (spName: string, params: (string | number)[], patience: number): Promise<string> =>
  askOffice('General', { after: procedure(spName, params), timeout: patience })

function rowsIn(answer: string): Row[] {
  const { Result } = readDocument(answer)
  if (!Array.isArray(Result)) throw new ReplyProblem(Lang.trans('The reply holds no rows'))
  return Result
}

/** Runs one that answers with rows. */
export async function runDBScript(
  spName: string,
  params: (string | number)[],
  patience = CALL_PATIENCE,
): Promise<Row[]> {
  return rowsIn(await callProcedure(spName, params, patience))
}

/** Reads one of the lists that the office gives out by address only. */
export async function readList(
  table: string,
  spName: string,
  params: (string | number)[],
  timeout = CALL_PATIENCE,
): Promise<Row[]> {
  const query = encodePairs([...procedure(spName, params), ['table', table]])
  return rowsIn((await get(`${addressOf(session.webservice)}?${query}${session.loginData}`, { timeout })).text)
}

/** Runs one that writes: no rows or an empty answer mean that it has. */
export async function runDBChange(
  spName: string,
  params: (string | number)[],
  patience = CALL_PATIENCE,
): Promise<Row[]> {
  const answer = await callProcedure(spName, params, patience)
  return answer.trim() ? (readDocument(answer).Result ?? []) : []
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
  const id = globalThis.localStorage?.getItem('deviceId') ?? crypto.randomUUID()
  globalThis.localStorage?.setItem('deviceId', id)
  return id
}

const agent = (): string => globalThis.navigator?.userAgent ?? ''

function platformName(): string {
  if (device.platform === 'ios') return device.isPhone ? 'iPhone' : 'iPad'
  if (device.platform === 'android') return 'Android'
  return ['Mac', 'Windows', 'Linux'].find((name) => agent().includes(name)) ?? 'Desktop'
}

/** Told with each login, as it was at the first one. */
export const getdeviceInfo = (): DeviceInfo =>
  (deviceInfo ??= [
    deviceId(), platformName(), agent().match(/(?:OS|Android|Version\/) ?([\d._]+)/)?.[1] ?? '', platformName(),
    GetSetting('deviceToken'),
  ])

/** The company's logos for printed documents. Only a company with a first one can have a second. */
export async function checkLogo(): Promise<void> {
  // Those that are here may be another company's.
  await saveSettings({ printerLogo: '', printerLogo2: '' })
  for (const name of ['printerLogo', 'printerLogo2']) {
    const address =
      `${config.logoSite}ZOR/site/images/logos/${encodeURIComponent(GetSetting('cAccountId'))}/${name}.jpg`
    if (!(await checkUrl(address))) return
    await SaveSetting(name, await getBase64Image(address))
  }
}
