import { iZOR } from '../../../database/iZOR'
import { recording } from '../../../database/state'
import { fill } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { askYesNo } from '../../../ui'
import { oTypeName } from '../../documents/documentTitle'
import { isUnsaved, order, setOrder } from '../document/document'
import { noteSigned } from '../document/signature'
import { untilAtRest } from '../document/turns'
import { openDocument } from './opening'

/** What a document that was never stored holds, or what was changed on a stored one, goes. */
function abandon(): void {
  setOrder({ isChanged: false })
  noteSigned()
  iZOR.orderInProgress(false)
}

/** Whoever presses again while a save runs wants to leave once. */
let lastAttempt = 0

/**
 * Goes on once the open document may be left. What the user adds is asked for, what changes on a stored document is
 * stored without a word. Without a clear answer, and when saving fails, the user stays.
 */
export async function leaveDocument(save: () => Promise<unknown>, next: () => void): Promise<void> {
  const attempt = ++lastAttempt
  // Only the end of a save or a scan tells what there is to ask.
  for (let busy = untilAtRest(); busy; busy = untilAtRest()) await busy
  if (attempt !== lastAttempt) return
  if (!isUnsaved()) {
    abandon()
    return next()
  }
  const question = fill(Lang.trans('ord_msg_11'), oTypeName(order.orderReq))
  const answer = recording.isSaved ? 'yes' : await askYesNo('harmless', Lang.trans('Warning'), question)
  if (!answer) return
  if (answer === 'yes') {
    try {
      await save()
    } catch (failure) {
      // From now on leaving asks: a document that can't be saved must not hold its user.
      iZOR.orderInProgress(true)
      throw failure
    }
  } else {
    const { OrderReqId } = order.orderReq
    abandon()
    // Whoever then stays after all, without a login say, finds a stored document as it is stored.
    if (OrderReqId) await openDocument({ OrderReqId })
  }
  if (attempt === lastAttempt) next()
}
