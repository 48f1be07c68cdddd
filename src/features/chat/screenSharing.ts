import { createStore } from 'solid-js/store'
import { GetSetting } from '../../database/settings'
import { session } from '../../database/state'
import { SaveScreenshot } from '../../device/screenshot'
import { device } from '../../framework/environment'
import { firstOf } from '../../framework/firstOf'
import { encodePairs, get, sendForm } from '../../framework/http'
import { logError } from '../../framework/nativeMessages'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { setSupportButton } from '../../shell/supportButton'
import { connectionProblem } from '../../sync/login/login'
import { addressOf } from '../../sync/protocol'
import { confirm, tell } from '../../ui'
import { ALL } from './channelMessage'
import { untilFree } from './freeScreen'
import type { Agent } from './screens'

/**
 * The screen is drawn from the page and goes to the office. A field that holds something secret is a password field or
 * bears `data-secret`: its place stays empty. Whose request counts, and whose end, says `viewRequests.ts`.
 */

const PATIENCE = 10_000
const UPLOAD_PATIENCE = 60_000
/** After the last touch of several, once the screen has come to rest. */
const REST = 1200
const FIRST_PICTURE = 1000
const TOUCHES = ['touchend', 'mouseup']

/** How the pictures are made; kept in the browser under these names. */
const settings = { supportSessRes: 0.1, supportSessSize: 1, supportSessFreq: 5000 }
type SettingName = keyof typeof settings
const names = Object.keys(settings) as SettingName[]

const storedSettings = (): typeof settings =>
  Object.fromEntries(names.map((name) => [
    name, Number(localStorage.getItem(name)) || settings[name],
  ])) as typeof settings

/** Only there are pictures taken. */
export const canShare = (): boolean => device.platform === 'ios'

/** Who sends the pictures; the office knows the device by its token, and no password goes along. */
const supportURL = (): string => `${addressOf(session.webservice)}?${encodePairs([
  ['a', 'v'], ['table', 'uploadFile'], ['cAccountId', 0], ['username', GetSetting('username')],
  ['udId', GetSetting('cUserDeviceId')], ['token', GetSetting('token')],
])}`

const orientation = (): string => (innerHeight > innerWidth ? 'portrait' : 'landscape')

/** Shows the screen to support: a picture goes to the office after each touch, and the agent hears of it. */
export function createScreenSharing() {
  const [sharing, setSharing] = createStore({
    isShown: false,
    /** What the switch says: also while the office is being looked for. */
    isOn: false, isViewerOn: false, ...storedSettings(),
  })
  let supportAgent: Agent | undefined
  /** Ends with the sharing, and so does all that belongs to it. */
  let end = new AbortController()
  let clock: ReturnType<typeof setTimeout> | undefined
  /** `isBehind`: the screen has changed since the picture that is on its way. */
  let [sendingPic, isBehind, connectionRetry] = [false, false, true]
  /** Nobody reads a message of a chat before it is sent. */
  const isWriting = (): boolean => !!ZORRovo.chat?.isFocused()

  function takeSendScreen(): void {
    clearTimeout(clock)
    if (!sharing.isViewerOn || isWriting()) return
    clock = setTimeout(() => void sendScreen().catch(logError), sendingPic ? sharing.supportSessFreq : REST)
  }

  async function sendScreen(): Promise<void> {
    if (isWriting()) return
    const { signal } = end
    const picture = await SaveScreenshot(sharing.supportSessRes, sharing.supportSessSize)
    // Drawing takes its time: nobody may see what the user no longer shows, or what they have begun to write.
    if (!signal.aborted && !isWriting()) await uploadScrenshot(picture, signal)
  }

  async function uploadScrenshot(picture: Blob, signal: AbortSignal): Promise<void> {
    if (sendingPic) return void (isBehind = true)
    const form = new FormData()
    form.append('file', picture, 'screen.jpg')
    sendingPic = true
    const ends = firstOf(signal, AbortSignal.timeout(UPLOAD_PATIENCE))
    const isSent = await sendForm(`${supportURL()}&orientation=${orientation()}`, form, { signal: ends }).then(
      () => true,
      () => false,
    )
    sendingPic = false
    // The agent would look at the last picture but one until the next touch.
    if (isBehind) takeSendScreen()
    isBehind = false
    if (signal.aborted) return
    if (!isSent) {
      connectToSupportEnd()
      if (connectionRetry) await connectToSupport(false)
    } else if (supportAgent) await ZORRovo.chat?.publishData('refresh', ALL, { refresh: GetSetting('username') })
  }

  /** One more try is allowed after a picture that got lost, and none after that. */
  async function connectToSupport(mayRetry = true): Promise<void> {
    connectionRetry = mayRetry
    end.abort()
    end = new AbortController()
    const { signal } = end
    setSharing({ isOn: true })
    try {
      await get(supportURL(), { timeout: PATIENCE, signal })
    } catch (failure) {
      if (signal.aborted) return
      setSharing({ isOn: false })
      const problem = await connectionProblem(Lang.trans('Error Connecting to Session'), failure)
      await untilFree()
      await tell(Lang.trans('Connection Error!'), problem.message)
      return setSharing({ isShown: true })
    }
    setSharing({ isViewerOn: true })
    setSupportButton({ isShown: true })
    for (const touch of TOUCHES) addEventListener(touch, takeSendScreen, { capture: true, passive: true, signal })
  }

  function connectToSupportEnd(): void {
    end.abort()
    clearTimeout(clock)
    setSharing({ isOn: false, isViewerOn: false })
  }

  async function viewerStart(): Promise<void> {
    for (const name of names) localStorage.setItem(name, String(sharing[name]))
    await connectToSupport()
  }

  async function serve(agent: Agent): Promise<void> {
    supportAgent = agent
    setSupportButton({ isShown: true })
    if (!canShare()) return
    if (!sharing.isViewerOn) await viewerStart()
    setTimeout(takeSendScreen, FIRST_PICTURE)
  }

  function endSupportConnection(): void {
    connectToSupportEnd()
    supportAgent = undefined
    setSupportButton({ isShown: false })
    setSharing({ isShown: false })
  }

  async function leave(): Promise<void> {
    const hadAgent = supportAgent
    endSupportConnection()
    // Without a network nobody hears it: the agent gets no more pictures all the same.
    if (hadAgent) await ZORRovo.chat?.publishData('action', ALL, { Id: '2' }).catch(logError)
  }

  async function disconnect(): Promise<void> {
    if (await confirm('harmless', Lang.trans('Confirm'), Lang.trans('Disconnect from ZOR Support?'))) await leave()
  }

  return {
    sharing, serve, disconnect, leave, endSupportConnection,
    show: (): void => setSharing({ isShown: true }),
    hide: (): void => setSharing({ isShown: false }),
    choose: (name: SettingName, value: string): void => setSharing(name, Number(value)),
    toggle: (isOn: boolean): unknown => (isOn ? viewerStart() : connectToSupportEnd()),
    servedAgent: (): Agent | undefined => supportAgent,
    isViewerOn: (): boolean => sharing.isViewerOn,
  }
}

export type ScreenSharingModel = ReturnType<typeof createScreenSharing>
