import { unwrap } from 'solid-js/store'
import { iZOR } from '../../../database/iZOR'
import { maskedCard } from '../../../device/cardText'
import { keepWork } from '../../../shell/keptWork'
import type { Line, OpenOrder } from '../../documents/types'
import { lines } from '../document/lines'
import { isUnsaved, order, revision, setOrder, touch } from '../document/document'
import { inTurn, onceFollowed, untilAtRest } from '../document/turns'
import { followDay } from './firstDates'
import { readStored, showStored } from './opening'

interface Copy {
  order: OpenOrder
  lines: Line[]
}

/** A card number is never written down as it was typed. */
function withoutCard(kept: OpenOrder): OpenOrder {
  if (!iZOR.isMorv()) return kept
  return { ...kept, keptCard: '', orderReq: { ...kept.orderReq, refNumber: '' } }
}

async function show({ order: kept, lines: records }: Copy): Promise<void> {
  const { OrderReqId, refNumber } = kept.orderReq
  if (!OrderReqId) {
    lines.load(records)
    setOrder(kept)
    await followDay()
  } else {
    const stored = await readStored(OrderReqId)
    await showStored(stored)
    // The office may have taken it meanwhile.
    if (order.bReadOnly) return
    const { keptCard, orderReq: { paymentAmount } } = stored
    const card = iZOR.isMorv() ? maskedCard(keptCard) : refNumber
    // A payment may have been taken or given back since.
    setOrder({ ...kept, keptCard, orderReq: { ...kept.orderReq, refNumber: card, paymentAmount } })
    lines.replace(records)
  }
  touch()
}

/** The open document lives on the screen until it is stored. */
export const { isKept, keep: keepUnsaved, reopen: reopenUnsaved } = keepWork<Copy>({
  owner: 'Order',
  isUnsaved,
  onScreen: () => ({ order: withoutCard(unwrap(order)), lines: lines.copy() }),
  show,
  // What stores the document takes the copy along.
  revision: () => `${revision.current} ${order.isChanged}`,
  turns: {
    // A page that goes right after the copy would come back with the new customer at the last one's prices.
    inTurn: (task) => inTurn(() => onceFollowed(task)),
    untilAtRest,
  },
})
