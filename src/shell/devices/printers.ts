import { SaveSetting } from '../../database/settings'
import { askNative } from '../../device/nativeRequests'
import { hasContainer } from '../../framework/nativeMessages'
import { Lang } from '../../lang/lang'
import { inform, listgeneralOptions, Loading, LoadingDone, warn } from '../../ui'
import { restartRequired } from '../restart'

interface Printer {
  macAddress: string
  friendlyName: string
}

/** The busy overlay knows it, and says what goes on in the user's words. */
const SEARCHING = 'Zebra 1'

let found: Printer[] = []
let searched = (): void => {}

/** Only a container finds them. Resolves when the user has chosen one, or there is none. */
export function searchPrinters(): Promise<void> {
  found = []
  if (!hasContainer()) return totalPrintersBT()
  Loading(SEARCHING)
  askNative('ZebraDev', 'ZebraDiscovery')
  return new Promise((resolve) => { searched = resolve })
}

/** The container reports the Bluetooth printers one by one, */
export const addPrinterBT = (macAddress: string, friendlyName: string): void =>
  void found.push({ macAddress, friendlyName })

/** and then that there are no more. The user's choice is where documents are printed from then on. */
export const totalPrintersBT = (): Promise<void> => offerPrinters().finally(() => searched())

async function offerPrinters(): Promise<void> {
  const printers = found
  found = []
  LoadingDone()
  if (!printers.length) return inform(Lang.trans('No printers found'))
  const options = printers.map(({ macAddress, friendlyName }, Id) => ({ Id, name: friendlyName, code: macAddress }))
  const choice = await listgeneralOptions({ options })
  if (!Array.isArray(choice)) return
  // Spelt like this in every stored database.
  await SaveSetting('PinterIpAddress', choice[0].code)
  await restartRequired()
}

/** The container says why nothing comes out of the printer. */
export const printFailed = (reason = ''): Promise<void> =>
  warn(reason || Lang.trans('no_printing'))
