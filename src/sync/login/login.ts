import { FIRST_DOCUMENT } from '../../database/documentNumbers'
import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { noteSlot } from '../../database/slotNotes'
import { session } from '../../database/state'
import { keepOwnDocuments } from '../../device/documents'
import { isAppLocal } from '../../device/features'
import { handleRequest } from '../../framework/commands'
import { currentver } from '../../framework/environment'
import { HttpFailure, NoConnection, postForm, type Fields } from '../../framework/http'
import { logError } from '../../framework/nativeMessages'
import { loadPart } from '../../framework/parts'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, withColon } from '../../lang/lang'
import { Refusal } from '../../ui'
import { addressOf, askOffice, readLogin, refuseLogin, ReplyProblem } from '../protocol'
import { checkConnection, getdeviceInfo } from '../smallRequests'

const PATIENCE = 20_000
const LOGIN_LASTS = 2 * 60 * 60_000

const login = { isLogin: false, lastLogin: 0 }

/**
 * A login counts for two hours; then the password is forgotten. Whoever logs out shows support the screen no longer.
 */
export function LoggedIn(value?: boolean): boolean {
  if (value !== undefined) login.isLogin = value
  if (value === false) void ZORRovo.SendScreenConfig?.leave()
  if (!login.lastLogin) return false
  if (Date.now() - login.lastLogin > LOGIN_LASTS) {
    session.password = ''
    return false
  }
  if (!session.password) login.isLogin = false
  return login.isLogin
}

/** Why the office can't be reached, in the system's own words. A line that is lost is no case for support. */
export async function connectionProblem(title: string, failure: unknown): Promise<Refusal> {
  if (failure instanceof Refusal) return failure
  if (failure instanceof ReplyProblem) return new Refusal(`${withColon(title)} ${Lang.trans('gen_msg_35')}`)
  if (!(failure instanceof HttpFailure)) throw failure
  const isLost = (failure instanceof NoConnection || failure.timedOut) && !(await checkConnection())
  const reason = isLost ? 'gen_msg_36' : 'gen_msg_35'
  return new Refusal(`${withColon(title)} ${Lang.trans(reason)} ${Lang.label('Status')} ${failure.status}`)
}

type Answer = ReturnType<typeof readLogin>

let asked = new AbortController()
/** Whoever waits for the office's answer on a bad line may have something better to do. */
export const stopAsking = (): void => asked.abort()

async function askLogin(kind: string, userName: string, password: string, fields: Fields): Promise<Answer> {
  if (!password) throw new Refusal(Lang.trans('gen_msg_8'))
  asked = new AbortController()
  const options = { timeout: PATIENCE, signal: asked.signal }
  try {
    const keys: Fields = [['table', kind], ['id', userName], ['pw', password], ['db', GetSetting('dbName')], ...fields]
    return readLogin((await postForm(addressOf(session.webservice), keys, options)).text)
  } catch (failure) {
    throw await connectionProblem(Lang.trans('Error'), failure)
  }
}

/** The office says no in its own words. */
function accept(answer: Answer): Answer {
  if (!answer.accepted) throw new Refusal(answer.status || Lang.trans('Error'))
  return answer
}

/** The office's pairs of name and value; a later one wins. */
const toSettings = (pairs: Answer['settings']): Record<string, unknown> =>
  Object.fromEntries(pairs.map(({ n, p }) => [String(n), p]))

/** The names of the settings that logins have brought, joined by bars. */
const BROUGHT = 'settingsOfLogin'

/** How support calls a user back, as they have told it. */
const ownCalls = ['phoneeMail', 'languageeMail']

/** Rights, tax and warehouse go with their user: what the next login doesn't name, the next user hasn't got. */
export const forgottenSettings = (): Record<string, string> =>
  Object.fromEntries([...GetSetting(BROUGHT).split('|').filter(Boolean), ...ownCalls].map((name) => [name, '']))

/** What users set for themselves on the device. */
const ownChoices = [
  'AutoSaveActivities', 'ClickSoundEnable', 'DateFormat', 'pagerSize', 'pagerSizeScan', 'orderRetention',
  'ScannerNumberVoice', 'EnableScannerBT', 'EnableScannerBT2', 'EnableScannerCam', 'EnableScannerKS', 'EnableScannerLP',
  'EnableScannerSO', 'CheckInventory', 'ShowInventory', 'OrderShowTemplate', 'KeyPadEnabled', 'DefaultOrderQty',
] as const
export type OwnChoice = (typeof ownChoices)[number]

const saying = (name: string): string => `office${name}`
/** What the office has last said, whatever the user has chosen since. */
export const saidByOffice = (name: OwnChoice): string => GetSetting(saying(name))

/**
 * The office may begin with a value for them, and change it later. The same once more doesn't undo what the user chose.
 */
function withoutRepeated(
  settings: Record<string, unknown>,
  lastSaid: (name: string) => string,
): Record<string, unknown> {
  const news = { ...settings }
  for (const name of ownChoices.filter((choice) => Object.hasOwn(settings, choice))) {
    const said = saying(name)
    if (lastSaid(said) === String(settings[name])) delete news[name]
    else news[said] = settings[name]
  }
  return news
}

function userSettings(pairs: Answer['settings'], isOtherUser = false): Record<string, unknown> {
  const before = isOtherUser ? [] : Object.keys(forgottenSettings())
  const settings = withoutRepeated(toSettings(pairs), isOtherUser ? () => '' : GetSetting)
  return { ...settings, [BROUGHT]: [...new Set([...before, ...Object.keys(settings)])].join('|') }
}

/** What this needs of the stock comes with the first answer: the app starts without it. */
async function saveAnswer(settings: Record<string, unknown>): Promise<void> {
  const answer = await loadPart(() => import('./saveAnswer'))
  await answer.saveAnswer(settings)
}

/** The office's id tells who it is: names are typed in many ways. */
function isAnother(id: number, userName: string): boolean {
  const known = GetSetting('userId')
  return known ? known !== String(id) : !['', userName].includes(GetSetting('username'))
}

/**
 * Logs in and takes over the user's ids and settings. The password stays in memory. `takeOver` makes room for another
 * user, or keeps the last one's data: then the result is false, and nothing has changed.
 */
export async function Login(
  userName: string, password: string, takeOver = async (): Promise<boolean> => false,
): Promise<boolean> {
  const [deviceId, deviceName, version, platform, token] = getdeviceInfo()
  const answer = await askLogin('cUserConfig', userName, password, [
    ['duid', deviceId], ['dname', deviceName], ['dversion', version], ['dos', platform], ['deviceToken', token],
    ['version', currentver],
  ])
  accept(answer)
  const isOtherUser = isAnother(answer.id, userName.trimEnd())
  if (isOtherUser && !(await takeOver())) return false
  const own = {
    EnableActivities: 'false', username: userName.trimEnd(), userId: answer.id, cContactId: answer.cCId,
    cEmployeeId: answer.cEId, validLogin: 'true', LastLoginDateTime: iZOR.now(),
  }
  await saveAnswer(isOtherUser
    ? { ...forgottenSettings(), ...own, ...userSettings(answer.settings, true) }
    : { ...own, ...userSettings(answer.settings) })
  noteSlot()
  if (session.syncFlag === -1) {
    if (isAppLocal()) await keepOwnDocuments().catch(logError)
    await handleRequest('resetTblSeq', [
      'OrderReq', Number.parseInt(GetSetting('OrderCustomReqNumberLastId'), 10) || FIRST_DOCUMENT,
    ])
  }
  Object.assign(login, { isLogin: true, lastLogin: Date.now() })
  session.password = password
  iZOR.setLoginData()
  return true
}

export interface CheckedUser {
  userName: string
  /** Role numbers joined by commas. */
  UserRoles: string
  userId: number
  cContactId: number | string
}

/** Whom a name and password belong to; changes nothing here. */
async function askWhoItIs(userName: string, password: string): Promise<CheckedUser> {
  if (!userName) throw new Refusal(Lang.trans('gen_msg_8'))
  const { id, cCId, settings } = accept(await askLogin('cUserConfig', userName, password, [['version', currentver]]))
  const roles = settings.find(({ n }) => n === 'UserRoles')?.p
  return { userName: userName.trimEnd(), UserRoles: String(roles ?? 0), userId: id, cContactId: cCId }
}

/**
 * Another person's name and password, for one action; the user stays logged in, and the name is offered the next time.
 */
export async function CheckLogin(userName: string, password: string): Promise<CheckedUser> {
  const user = await askWhoItIs(userName, password)
  await SaveSetting('LoginCheckUserName', user.userName)
  return user
}

/** Whatever comes of it, the user logs in again before the next request. */
export async function ChangePassword(userName: string, oldPassword: string, newPassword: string): Promise<void> {
  login.isLogin = false
  accept(await askLogin('resetpwd', userName, oldPassword, [['newpw', newPassword]]))
}

/** The user's settings, anew, during a synchronisation. */
export async function GetUserConfig(): Promise<void> {
  const answer = readLogin(await askOffice('cUserConfig', { timeout: PATIENCE }))
  if (!answer.accepted) refuseLogin(answer.status)
  await saveAnswer(userSettings(answer.settings))
}
