import { SaveSetting } from '../../database/settings'
import { askNative } from '../../device/nativeRequests'
import { fill } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { inform, runAction } from '../../ui'
import { showChat } from '../showChat'

/** What the office sends to a device, even while the app is closed. */
interface PushMessage {
  id?: number | string
  /** The sender's chat code. */
  from?: string
  aps?: { alert?: string }
}

const CHAT = 1
const CHAT_STARTS = 4000

/** No browser takes these while the app is closed: the container does, and answers with the device's token. */
export const registerDevice = (): void =>
  askNative('PushNotification', 'registerDevice', { alert: true, badge: true, sound: true })
export const deviceRegistered = (deviceToken = ''): unknown => deviceToken && SaveSetting('deviceToken', deviceToken)

export function gotPushNotification({ id, from, aps }: PushMessage): void {
  if (id === undefined) return void inform(fill(Lang.trans('General Message:{}'), aps?.alert ?? ''))
  if (Number(id) !== CHAT) return
  const open = (): void => runAction(() => showChat(from))
  if (ZORRovo.chat) open()
  else setTimeout(open, CHAT_STARTS)
}
