import { iZOR } from '../database/iZOR'
import { recording } from '../database/state'
import { Lang } from '../lang/lang'
import { displayMsg, runAction } from '../ui'
import { order, setOrder } from './document'
import { oTypeName } from './orderTitle'

/** What a document that was never stored holds, or what was changed on a stored one, goes. */
function abandon(): void {
  setOrder({ isChanged: false })
  iZOR.orderInProgress(false)
}

/**
 * Goes on once the open document may be left, and is true when that needed no question. What the user adds is asked for, what
 * changes on a stored document is stored without a word. Without a clear answer, and when saving fails, the user stays.
 */
export function leaveDocument(save: () => Promise<unknown>, next: () => void): boolean {
  const saveAndLeave = async (): Promise<void> => {
    await save()
    next()
  }
  const isStored = order.orderReq.OrderReqId > 0
  if (order.bReadOnly || (recording.isSaved && !(order.isChanged && isStored))) {
    abandon()
    next()
    return true
  }
  if (recording.isSaved) {
    runAction(saveAndLeave)
    return false
  }
  displayMsg(Lang.trans('Warning'), Lang.trans('ord_msg_11').replace('{}', oTypeName(order.orderReq)), (answer) => {
    if (answer === 'yes') return runAction(saveAndLeave)
    if (answer !== 'no') return
    abandon()
    next()
  }, true)
  return false
}
