import { iZOR } from '../../../database/iZOR'
import { recording } from '../../../database/state'
import { fill } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { askYesNo } from '../../../ui'
import { oTypeName } from '../../documents/documentTitle'
import { hasLostSignature, isUnsaved, order, setOrder } from '../document/document'
import { noteSigned } from '../document/signature'
import { untilAtRest } from '../document/turns'
import { openDocument } from './opening'

/** What a document that was never stored holds, or what was changed on a stored one, goes. */
function abandon(): void {
  setOrder({ isChanged: false })
  noteSigned()
  iZOR.orderInProgress(false)
}

/** Whoever then stays after all, without a login say, finds a stored document as it is stored. */
async function giveUpChanges(): Promise<void> {
  const { orderReq: { OrderReqId }, signed } = order
  const isLost = hasLostSignature()
  abandon()
  if (!OrderReqId) return
  await openDocument({ OrderReqId })
  // What was stored on the way may have taken the signature away.
  if (isLost && !order.orderReq.sign) setOrder({ signed })
}

interface Leaving {
  save: () => Promise<unknown>
  /** Asks about a signature that the stored document has lost. */
  checkSignature: () => Promise<unknown>
}

/** Whoever presses again while a save runs wants to leave once. */
let lastAttempt = 0

/**
 * Goes on once the open document may be left. What the user adds is asked for, what changes on a stored document is
 * stored without a word. Without a clear answer, and when saving fails, the user stays.
 */
export async function leaveDocument({ save, checkSignature }: Leaving, next: () => void): Promise<void> {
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
    await giveUpChanges()
    await checkSignature()
  }
  if (attempt === lastAttempt) next()
}
