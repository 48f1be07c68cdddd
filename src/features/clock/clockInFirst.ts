import { iZOR } from '../../database/iZOR'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { inform } from '../../ui'

/** Some companies want their people clocked in before they work. True, with the clock at hand, when somebody isn't. */
export async function mustClockInFirst(): Promise<boolean> {
  if (!iZOR.clockInRequired() || iZOR.IsClockedIn()) return false
  await inform(Lang.trans('gen_msg_52'))
  await (await load('TimeSheetClockIn')).show()
  return true
}
