import { unwrap } from 'solid-js/store'
import { UNSAVED_DOCUMENT } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import { GetSetting, rememberSetting } from '../../database/settings'
import { recording } from '../../database/state'
import { maskedCard } from '../../device/cardText'
import { handleRequest } from '../../framework/commands'
import { lines } from '../lines/lines'
import { order, revision, setOrder, touch } from './document'
import { readStored, showStored } from './opening'
import { inTurn, untilAtRest } from './turns'
import type { Line, OpenOrder } from './types'

/** A phone closes pages without asking. What only the screen knows of the open document is kept until it is stored or given up. */

interface Kept {
  order: OpenOrder
  lines: Line[]
}

const isUnsaved = (): boolean => !order.bReadOnly && (!recording.isSaved || (order.isChanged && order.orderReq.OrderReqId > 0))

/** A card number is never written down as it was typed. */
function withoutCard(kept: OpenOrder): OpenOrder {
  if (!iZOR.isMorv()) return kept
  return { ...kept, keptCard: '', orderReq: { ...kept.orderReq, refNumber: '' } }
}

/** How far the kept copy has come. */
let keptRevision = -1

export const isKept = (): boolean => !isUnsaved() || keptRevision === revision.current

/** Cheap while nothing changes, so that it can be asked every second. */
export async function keepUnsaved(): Promise<void> {
  // A document that is being saved has no number yet: kept now, it would come back as another one.
  if (untilAtRest() || (isUnsaved() ? isKept() : !GetSetting(UNSAVED_DOCUMENT))) return
  await inTurn(async () => {
    const { current } = revision
    const kept: Kept = { order: withoutCard(unwrap(order)), lines: lines.records }
    const text = isUnsaved() ? JSON.stringify(kept) : ''
    // Nobody is told of a failure: the document is still on the screen, and the next second tries again.
    await handleRequest('saveSetting', [text, UNSAVED_DOCUMENT])
    rememberSetting(UNSAVED_DOCUMENT, text)
    keptRevision = current
  })
}

async function show({ order: kept, lines: records }: Kept): Promise<void> {
  const { OrderReqId, refNumber } = kept.orderReq
  if (!OrderReqId) {
    lines.load(records)
    setOrder(kept)
  } else {
    const stored = await readStored(OrderReqId)
    await showStored(stored)
    // The office may have taken it meanwhile.
    if (order.bReadOnly) return
    const card = iZOR.isMorv() ? { refNumber: maskedCard(stored.keptCard) } : { refNumber }
    setOrder({ ...kept, keptCard: stored.keptCard, orderReq: { ...kept.orderReq, ...card } })
    lines.replace(records)
  }
  touch()
}

/** Shows what was kept, as the user left it. */
export const reopenUnsaved = (): Promise<void> => inTurn(() => show(JSON.parse(GetSetting(UNSAVED_DOCUMENT)) as Kept))
