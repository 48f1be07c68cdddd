import { unwrap } from 'solid-js/store'
import { UNSAVED_DOCUMENT } from '../../../database/documentCodes'
import { iZOR } from '../../../database/iZOR'
import { GetSetting, rememberSetting } from '../../../database/settings'
import { slots } from '../../../database/state'
import { maskedCard } from '../../../device/cardText'
import { handleRequest } from '../../../framework/commands'
import { lines } from '../lines/lines'
import { isUnsaved, order, revision, setOrder, touch } from './document'
import { readStored, showStored } from './opening'
import { inTurn, untilAtRest } from './turns'
import type { Line, OpenOrder } from '../../documents/types'

/** A phone closes pages without asking. What only the screen knows of the open document is kept until it is stored or given up. */

interface Kept {
  order: OpenOrder
  lines: Line[]
  /** What was drawn on the pad; false for nothing. */
  signature: string | false
}

/** A card number is never written down as it was typed. */
function withoutCard(kept: OpenOrder): OpenOrder {
  if (!iZOR.isMorv()) return kept
  return { ...kept, keptCard: '', orderReq: { ...kept.orderReq, refNumber: '' } }
}

function onScreen(): Kept {
  const pad = slots.signaturePanel
  return { order: withoutCard(unwrap(order)), lines: lines.records, signature: !!pad?.hasChanged() && pad.getSignatureAsImage() }
}

/** The copy that this page has written or shown again, and how far it has come. */
let copy = { text: '', revision: -1 }

export const isKept = (): boolean => !isUnsaved() || copy.revision === revision.current

/** What an earlier page left stays until it has been shown again. */
const isCopyLeft = (): boolean => copy.text !== '' && GetSetting(UNSAVED_DOCUMENT) === copy.text

/** Cheap while nothing changes, so that it can be asked every second. */
export async function keepUnsaved(): Promise<void> {
  // A document that is being saved has no number yet: kept now, it would come back as another one.
  if (untilAtRest() || (isUnsaved() ? isKept() : !isCopyLeft())) return
  await inTurn(async () => {
    const { current } = revision
    const text = isUnsaved() ? JSON.stringify(onScreen()) : ''
    // Nobody is told of a failure: the document is still on the screen, and the next second tries again.
    await handleRequest('saveSetting', [text, UNSAVED_DOCUMENT])
    rememberSetting(UNSAVED_DOCUMENT, text)
    copy = { text, revision: current }
  })
}

async function show({ order: kept, lines: records, signature }: Kept): Promise<void> {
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
  if (signature) slots.restoreSignature(signature)
  touch()
}

/** Shows what was kept, as the user left it. */
export function reopenUnsaved(): Promise<void> {
  return inTurn(async () => {
    const text = GetSetting(UNSAVED_DOCUMENT)
    await show(JSON.parse(text) as Kept)
    copy = { text, revision: revision.current }
  })
}
