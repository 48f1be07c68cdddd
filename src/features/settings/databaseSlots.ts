import { iZOR } from '../../database/iZOR'
import { companyIn } from '../../database/slotNotes'
import { chooseSlot, openSlot, slotNames } from '../../framework/databaseSlot'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { doRefresh } from '../../shell/restart'
import { confirm, Refusal, type Option } from '../../ui'

export const slotChoices = (): Option[] =>
  slotNames.map((name, index) => ({ value: String(index + 1), label: `${Lang.label(name)} ${companyIn(index + 1)}` }))

export const chosenSlot = (): string => String(openSlot)

export async function changeSlot(slot: string): Promise<void> {
  const name = Lang.trans(slotNames[Number(slot) - 1])
  if (!(await confirm('harmless', Lang.trans('Info'), fill(Lang.trans('change_db'), name.toLowerCase())))) return
  // What has arrived of it would have to come again, and what waits to go up would wait for the user's return.
  if (iZOR.isSyncing()) throw new Refusal(Lang.trans('sync_running'))
  chooseSlot(Number(slot))
  doRefresh()
}
