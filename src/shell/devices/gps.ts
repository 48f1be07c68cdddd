import { takeFix } from '../../device/position'
import { handleRequest } from '../../framework/commands'
import { appName } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { tell } from '../../ui'
import { doRefresh } from '../restart'

/** "1" after a first refusal: a second one in a row is taken as the user's will. */
const DENIED = 'gpsDeny'

const phrase = (key: string): string => Lang.trans(key).replace('{}', appName)

/** Some devices ask again for the position once the app has started anew. */
async function answerRefusal(isFirst: boolean, reset: boolean): Promise<void> {
  if (!isFirst) return tell(Lang.trans('Warning'), `${phrase('gen_msg_101')}\n\n${phrase('gen_msg_102')}`)
  if (!reset) return
  await tell(Lang.trans('Warning'), `${phrase('gen_msg_99')}\n\n${phrase('gen_msg_100')}`)
  doRefresh()
}

/** Where the user is now; undefined when the device can't or the user won't tell. With `reset` a first refusal is questioned. */
export async function getGeo(reset = true): Promise<GeolocationCoordinates | undefined> {
  const fix = await takeFix()
  const isRefused = 'isRefused' in fix && fix.isRefused
  const isFirst = localStorage.getItem(DENIED) !== '1'
  localStorage.setItem(DENIED, isRefused && isFirst ? '1' : '0')
  // Whoever asked goes on without waiting for the user to read.
  if (isRefused) void answerRefusal(isFirst, reset)
  return 'position' in fix ? fix.position : undefined
}

/** What a stored position belongs to. */
export const gpsKinds = { document: 1, visitStart: 2, visitEnd: 3, clockIn: 4, clockOut: 5, customer: 6, callLog: 7 } as const

/** Stores where the user is with a record; without a position the record does without. */
export async function saveGPSData(pkTypeId: number, pkId: number): Promise<void> {
  const cGPSDataId = pkId && (await handleRequest('openGPSData', [pkTypeId, pkId]))
  if (cGPSDataId) await handleRequest('closeGPSData', [cGPSDataId, await getGeo(false)])
}
