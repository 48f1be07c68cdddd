import { createStore } from 'solid-js/store'
import { config } from '../../config'
import { GetSetting } from '../../database/settings'
import { logError } from '../../framework/nativeMessages'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import { reopenKept } from '../../shell/keptWork'
import { joinChat } from '../../shell/showChat'
import { confirm, inform, Loading, LoadingDone, tell, warn, wordsFor } from '../../ui'
import { lossWarning, NewDB, wipe } from '../syncSetup'
import { ChangePassword, CheckLogin, Login, stopAsking, type CheckedUser } from './login'

/** Longer than the requests of a login, which end by themselves. */
const PATIENCE = 60_000

/** False when cancelled; another person's login tells who it is. */
type LoginResult = boolean | CheckedUser

/** The login pop-up: the user's own login, or another person's name and password for one action. */
export function createLogin() {
  const [login, setLogin] = createStore({
    shown: false, checkSelfLogin: true, username: '', password: '', offersDemo: false,
    /** Whose login it wants, if not the user's own. */ who: '',
  })
  let answer: (result: LoginResult) => void = () => {}
  /** Whether there was something on the device when the pop-up was opened. */
  let hadData = false

  /** After a refusal `typedName` stands there again, unless the device knows its user by now. */
  function show(typedName = ''): void {
    setLogin({
      shown: true,
      username: GetSetting(login.checkSelfLogin ? 'username' : 'LoginCheckUserName') || typedName,
      password: '',
      offersDemo: GetSetting('cAccountId') === config.sampleAccount.cAccountId,
    })
  }

  function open(who = ''): Promise<LoginResult> {
    answer(false)
    hadData = !NewDB()
    setLogin({ checkSelfLogin: !who, who })
    show()
    return new Promise((resolve) => (answer = resolve))
  }

  function cancel(): void {
    setLogin({ shown: false, password: '' })
    answer(false)
  }

  /**
   * Another user starts with an empty database. False when the last user's data are to stay; nobody misses what a first
   * synchronisation that broke off has brought.
   */
  async function takeOver(): Promise<boolean> {
    const loss = await lossWarning()
    const question = loss + Lang.trans('switching_login')
    if ((loss || !NewDB()) && !(await confirm('final', Lang.trans('Warning'), question))) return false
    Loading(Lang.trans('Connecting'), PATIENCE)
    await wipe('0')
    return true
  }

  async function logIn(username: string, password: string): Promise<boolean> {
    if (!(await Login(username, password, takeOver))) return false
    ZORRovo.Home?.checkNavSecurity()
    void joinChat().catch(logError)
    return true
  }

  async function loginHandler(): Promise<void> {
    const { username, password, checkSelfLogin } = login
    // The pop-up would cover the sign that the app is busy.
    setLogin({ shown: false, password: '' })
    let isStopped = false
    function stop(): void {
      isStopped = true
      stopAsking()
    }
    Loading(Lang.trans('Connecting'), PATIENCE, '', false, stop)
    let result: LoginResult
    try {
      result = await (checkSelfLogin ? logIn : CheckLogin)(username, password)
    } catch (failure) {
      if (isStopped) LoadingDone()
      else await warn(wordsFor(failure))
      return show(username)
    }
    LoadingDone()
    if (!result) return show(username)
    if (!hadData || !NewDB()) {
      // After a week the start of the app leaves it to the login, whoever asks for that.
      if (checkSelfLogin) await reopenKept()
      return answer(result)
    }
    // What the last user was about to do went with their data.
    answer(false)
    await ZORRovo.Home?.open('Synchronize', Lang.trans('Synchronize'))
  }

  function demoLogin(): Promise<void> {
    const { username, password } = config.sampleAccount
    setLogin({ username, password })
    return loginHandler()
  }

  return { login, setLogin, open, loginHandler, demoLogin, cancel }
}

type PasswordFields = Record<'txtOldPassword' | 'newpassword' | 'confirmpassword', string>

/** The phrase that says what is wrong with a password change, if anything is. */
export function passwordProblem({ txtOldPassword, newpassword, confirmpassword }: PasswordFields): Phrase | undefined {
  if (newpassword.includes(' ')) return 'login_msg_2'
  if (newpassword.length < 4) return 'login_msg_5'
  if (!confirmpassword || !txtOldPassword) return 'login_msg_4'
  return newpassword === confirmpassword ? undefined : 'login_msg_3'
}

/** The sample user's password is everyone's, and some users belong to support. */
export const mayChangePassword = (username: string): boolean =>
  username !== config.sampleAccount.username && !config.fixedPasswords.some((name) => username.includes(name))

export function createPasswordChange() {
  const empty: PasswordFields = { txtOldPassword: '', newpassword: '', confirmpassword: '' }
  const [change, setChange] = createStore({ shown: false, ...empty })

  async function showchange(reset = false): Promise<void> {
    if (mayChangePassword(GetSetting('username'))) setChange({ shown: true, ...(reset ? empty : {}) })
    else await inform(Lang.trans('login_msg_1'))
  }

  async function validarPasswd(): Promise<void> {
    setChange({ shown: false })
    const problem = passwordProblem(change)
    if (problem) {
      await inform(Lang.trans(problem))
      return showchange()
    }
    Loading(Lang.trans('Connecting'), PATIENCE)
    try {
      await ChangePassword(GetSetting('username'), change.txtOldPassword, change.newpassword)
    } catch (failure) {
      await warn(wordsFor(failure))
      return showchange()
    }
    setChange(empty)
    await tell(Lang.trans('Done'), Lang.trans('login_msg_6'))
  }

  return { change, setChange, showchange, validarPasswd, cancel: () => setChange({ shown: false, ...empty }) }
}
