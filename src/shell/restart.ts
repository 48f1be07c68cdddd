import { iZOR } from '../database/iZOR'
import { Lang } from '../lang/lang'
import { confirm, Loading } from '../ui'

const MOMENT = 500

/** Language, theme and database changes take effect with the next start. */
export function doRefresh(timeout = MOMENT): void {
  Loading()
  setTimeout(() => location.reload(), timeout)
}

export async function restartRequired(): Promise<void> {
  if (await confirm('harmless', Lang.trans('Info'), Lang.trans('gen_msg_93'))) doRefresh()
}

let isOutdated = false

/** The data are gone of which this page still remembers something. */
export const outdatePage = (): void => { isOutdated = true }

/** Only once there are new data: before, a new page would ask for the login again. */
export const isNewPageDue = (): boolean => isOutdated && !iZOR.NewDB()
