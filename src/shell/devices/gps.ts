import { takeFix } from '../../device/position'
import { handleRequest } from '../../framework/commands'
import { appName } from '../../framework/environment'
import { fill } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import { warn } from '../../ui'
import { message } from '../../ui/messageBox'

/** "1" once the user was told what it costs not to be found, until a position is given. */
const TOLD = 'gpsDeny'

const phrase = (key: Phrase): string => fill(Lang.trans(key), appName)

/** Takes no other message's place, and comes again when another one has taken its own. */
async function tellWhatItMeans(): Promise<void> {
  if (message() || localStorage.getItem(TOLD) === '1') return
  await warn(`${phrase('gen_msg_101')}\n\n${phrase('gen_msg_102')}`)
  if (!message()) localStorage.setItem(TOLD, '1')
}

/** Where the user is now; undefined when the device can't or the user won't tell, who hears once what that means. */
export async function getGeo(): Promise<GeolocationCoordinates | undefined> {
  const fix = await takeFix()
  if ('position' in fix) {
    localStorage.setItem(TOLD, '0')
    return fix.position
  }
  // Whoever asked goes on without waiting for the user to read.
  if (fix.isRefused) void tellWhatItMeans()
}

/** Stores where the user is with a record; without a position the record does without. */
export async function saveGPSData(pkTypeId: number, pkId: number): Promise<void> {
  const cGPSDataId = pkId && (await handleRequest('openGPSData', [pkTypeId, pkId]))
  if (cGPSDataId) await handleRequest('closeGPSData', [cGPSDataId, await getGeo()])
}
