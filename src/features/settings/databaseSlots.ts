import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { chooseSlot, openSlot, slotNames } from '../../framework/databaseSlot'
import { appShortName, isZOR } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { doRefresh } from '../../shell/restart'
import { confirm, Refusal, type Option } from '../../ui'

/** What a slot shows of itself, by its setting. No slot can read another's settings, so each notes them when it is left. */
const shown = { Company: 'dbName', validLogin: 'validLogin' }
type Shown = keyof typeof shown

const noted = (key: Shown, slot: number): string => `${isZOR ? '' : appShortName}${shown[key]}${slot}`

function noteOpenSlot(): void {
  for (const key of ['Company', 'validLogin'] as const) localStorage.setItem(noted(key, openSlot), GetSetting(key))
}

function companyIn(slot: number): string {
  const read = (key: Shown): string => (slot === openSlot ? GetSetting(key) : localStorage.getItem(noted(key, slot)) ?? '')
  if (!read('Company')) return 'Not Set'
  return read('validLogin') === 'true' ? read('Company') : 'Login Needed'
}

export const slotChoices = (): Option[] =>
  slotNames.map((name, index) => ({ value: String(index + 1), label: `${name}: ${companyIn(index + 1)}` }))

export const chosenSlot = (): string => String(openSlot)

export async function changeSlot(slot: string): Promise<void> {
  if (!(await confirm(Lang.trans('Info'), `Change to ${slotNames[Number(slot) - 1].toLowerCase()}?`))) return
  // What has arrived of it would have to come again, and what waits to go up would wait for the user's return.
  if (iZOR.isSyncing()) throw new Refusal(Lang.trans('sync_running'))
  noteOpenSlot()
  chooseSlot(Number(slot))
  doRefresh()
}
