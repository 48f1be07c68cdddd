import { Lang } from '../../lang/lang'
import { displayMsg, runAction } from '../../ui'

interface Work {
  isUnsaved: () => boolean
  /** False while its user still has something to do on the screen. */
  save: () => Promise<unknown>
  giveUp: () => unknown
  /** Nobody is asked. */
  savesAlone: () => boolean
}

/** Goes on once what was recorded is stored or given up. */
export function leaving({ isUnsaved, save, giveUp, savesAlone }: Work): (next: () => void) => void {
  /** What can't be stored must not hold its user: from then on leaving asks. */
  let hasFailed = false
  return (next) => {
    if (!isUnsaved()) return next()
    const saveAndLeave = async (): Promise<void> => {
      hasFailed = true
      if ((await save()) === false) return
      hasFailed = false
      next()
    }
    if (savesAlone() && !hasFailed) return runAction(saveAndLeave)
    displayMsg(
      Lang.trans('Warning'),
      Lang.trans('gen_msg_58'),
      (answer) => {
        if (answer === 'yes') return runAction(saveAndLeave)
        if (answer !== 'no') return
        hasFailed = false
        giveUp()
        next()
      },
      true,
    )
  }
}
