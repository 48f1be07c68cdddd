import { SaveSetting } from '../../database/settings'
import { Lang } from '../../lang/lang'
import { listgeneralOptions, LoadingDone, tell } from '../../ui'
import { restartRequired } from '../restart'

interface Printer {
  macAddress: string
  friendlyName: string
}

let found: Printer[] = []

/** The container reports the Bluetooth printers one by one, */
export const addPrinterBT = (macAddress: string, friendlyName: string): void => void found.push({ macAddress, friendlyName })

/** and then that there are no more. The user's choice is where documents are printed from then on. */
export async function totalPrintersBT(): Promise<void> {
  const printers = found
  found = []
  LoadingDone()
  if (!printers.length) return tell(Lang.trans('Info'), 'No printers found')
  const options = printers.map(({ macAddress, friendlyName }, Id) => ({ Id, name: friendlyName, code: macAddress }))
  const choice = await listgeneralOptions({ options })
  if (!Array.isArray(choice)) return
  // Spelt like this in every stored database.
  await SaveSetting('PinterIpAddress', choice[0].code)
  await restartRequired()
}
