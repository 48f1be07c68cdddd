import { Lang } from '../../lang/lang'
import { askYesNo } from '../../ui'

interface Work {
  isUnsaved: () => boolean
  /** False while its user still has something to do on the screen. */
  save: () => Promise<unknown>
  giveUp: () => unknown
  /** Nobody is asked. */
  savesAlone: () => boolean
}

/** Goes on once what was recorded is stored or given up. */
export function leaving({ isUnsaved, save, giveUp, savesAlone }: Work): (next: () => void) => Promise<unknown> {
  /** What can't be stored must not hold its user: from then on leaving asks. */
  let hasFailed = false
  return async (next) => {
    if (!isUnsaved()) return next()
    const isAsked = !savesAlone() || hasFailed
    const answer = isAsked ? await askYesNo('harmless', Lang.trans('Warning'), Lang.trans('gen_msg_58')) : 'yes'
    if (!answer) return
    if (answer === 'no') {
      giveUp()
    } else {
      hasFailed = true
      if ((await save()) === false) return false
    }
    hasFailed = false
    next()
  }
}
