import { iZOR } from '../../../database/iZOR'
import { recording } from '../../../database/state'
import { fill } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { displayMsg, runAction } from '../../../ui'
import { oTypeName } from '../../documents/documentTitle'
import { isUnsaved, order, setOrder } from './document'
import { openDocument } from './opening'
import { untilAtRest } from './turns'

/** What a document that was never stored holds, or what was changed on a stored one, goes. */
function abandon(): void {
  setOrder({ isChanged: false })
  iZOR.orderInProgress(false)
}

/** Whoever presses again while a save runs wants to leave once. */
let lastAttempt = 0

/**
 * Goes on once the open document may be left. What the user adds is asked for, what changes on a stored document is
 * stored without a word. Without a clear answer, and when saving fails, the user stays.
 */
export function leaveDocument(save: () => Promise<unknown>, next: () => void): void {
  const attempt = ++lastAttempt
  const leave = (): void => { if (attempt === lastAttempt) next() }
  const busy = untilAtRest()
  if (busy) {
    // Only the end of a save or a scan tells what there is to ask.
    return runAction(async () => {
      await busy
      if (attempt === lastAttempt) leaveDocument(save, next)
    })
  }
  const saveAndLeave = async (): Promise<void> => {
    try {
      await save()
    } catch (failure) {
      // From now on leaving asks: a document that can't be saved must not hold its user.
      iZOR.orderInProgress(true)
      throw failure
    }
    leave()
  }
  /** Whoever then stays after all, without a login say, finds a stored document as it is stored. */
  const giveUpAndLeave = async (): Promise<void> => {
    const { OrderReqId } = order.orderReq
    abandon()
    if (OrderReqId) await openDocument({ OrderReqId })
    leave()
  }
  if (!isUnsaved()) {
    abandon()
    return next()
  }
  if (recording.isSaved) return runAction(saveAndLeave)
  displayMsg(Lang.trans('Warning'), fill(Lang.trans('ord_msg_11'), oTypeName(order.orderReq)), (answer) => {
    if (answer === 'yes') return runAction(saveAndLeave)
    if (answer === 'no') runAction(giveUpAndLeave)
  }, true)
}
