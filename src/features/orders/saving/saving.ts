import { batch } from 'solid-js'
import { unwrap } from 'solid-js/store'
import { gpsKinds } from '../../../database/accountCodes'
import { iZOR, stamp } from '../../../database/iZOR'
import { FIRST_NUMBER, NEW_ACCOUNT, temporaryId } from '../../../database/newAccounts'
import { keepCard, maskedCard } from '../../../device/cardText'
import { handleRequest } from '../../../framework/commands'
import { reportProblem } from '../../../framework/problems'
import { getRandom } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { saveGPSData } from '../../../shell/devices/gps'
import { Refusal, warning } from '../../../ui/failures'
import { documentStatus, isNumbered, needsApproval } from '../../documents/documentTypes'
import type { DocumentHeader, DocumentProblem } from '../../documents/types'
import { settleInvoice, settleSpecials } from '../lines/lineSpecials'
import { lines } from '../document/lines'
import { emptyOrder, isFixed, openType, order, revision, setOrder } from '../document/document'
import { touchGoods } from '../document/signature'
import { noteSums, totalsOf } from '../document/sums'
import { inTurn, untilAtRest, untilFollowed } from '../document/turns'
import { isStored, verifyDocument } from './checks'
import { followDay } from './firstDates'
import type { DocumentToSave, SavedDocument } from './savingData'
import { showAgain } from './opening'

/** A document that can't be saved yet. The toolkit tells the user why; the screen shows the tab. */
export class DocumentRefusal extends Refusal {
  constructor(readonly problem: DocumentProblem) {
    super(problem.message, Lang.trans('Warning'))
  }
}

function check(isApproval = false): void {
  const problem = verifyDocument(isApproval)
  if (problem && !problem.isOnlyTold) throw new DocumentRefusal(problem)
}

/** Ties a new customer to its documents. Numbers are few, so one that is in use is drawn again. */
async function drawCustomerNumber(): Promise<number> {
  const misc2Id = getRandom(FIRST_NUMBER, 99_999)
  const isUsed = await handleRequest('isNewCustomerNumberUsed', { misc2Id, account: temporaryId(misc2Id) })
  return isUsed ? drawCustomerNumber() : misc2Id
}

/** Where cards are taken, the reference number is one. What shows its last digits only is no new card. */
const cardOf = (refNumber: string): Promise<string> | string =>
  refNumber === maskedCard(order.keptCard) ? order.keptCard : keepCard(refNumber)

/** What is only known when the document is stored. */
async function numbersOf(header: DocumentHeader): Promise<Partial<DocumentHeader>> {
  const { OrderReqId, OrderTypeId, cAccountId, misc2Id, refNumber, OrderReqDate, ShipDate } = header
  const isFirst = !OrderReqId && isNumbered(OrderTypeId)
  return {
    misc2Id: cAccountId === NEW_ACCOUNT && !misc2Id ? await drawCustomerNumber() : misc2Id,
    // Another document may have been stored since the number was proposed.
    refNumber: iZOR.isMorv()
      ? await cardOf(refNumber)
      : isFirst ? await handleRequest('getNewInvoiceNumber') : refNumber,
    OrderReqDate: stamp(OrderReqDate),
    ShipDate: stamp(ShipDate),
  }
}

/** The document as it stands at this moment, with the totals of just these lines. */
function snapshot(numbers: Partial<DocumentHeader>, cStatusId: number): DocumentToSave {
  // Of a count's long list only what somebody has counted goes to the office, and the total with it.
  const { taxAmount, totalAmount } =
    totalsOf(lines.records.filter((line) => isStored(line, openType())))
  const header = { ...unwrap(order.orderReq), ...numbers, cStatusId, taxAmount, totalAmount }
  const { added, changed, removed } = lines.changes()
  const written = new Set(changed.map((line) => line.cItemXrefId))
  return {
    header,
    unchanged: lines.copy().filter((line) => line.cItemXrefId > 0 && !written.has(line.cItemXrefId)),
    changed,
    added: added.filter((line) => isStored(line, header.OrderTypeId)),
    removed,
    customer: order.newCustomer,
    sendsMail: order.sendsMail,
  }
}

const storedFields = [
  'cStatusId', 'misc2Id', 'refNumber', 'taxAmount', 'totalAmount', 'OrderReqDate', 'ShipDate', 'Memo',
] as const

/** The document as the user saw it when the save began. */
interface Moment {
  revision: number
  orderReq: DocumentHeader
}

/** Only now that everything is stored does the screen take the document for stored. */
function showSaved(
  { header, unchanged, changed, added, removed }: DocumentToSave,
  saved: SavedDocument,
  before: Moment,
): void {
  const { OrderReqId, lineIds } = saved
  lines.stored(changed, new Map(added.map((line, index) => [lineIds[index], line])), removed)
  const unstored = lines.changes().added.filter((line) => !isStored(line, header.OrderTypeId))
  lines.remove(...unstored.map((line) => line.cItemXrefId))
  const shown = { ...header, refNumber: maskedCard(header.refNumber) }
  // What the user has typed meanwhile stays.
  const fields = storedFields.filter((field) => order.orderReq[field] === before.orderReq[field])
  setOrder('orderReq', { OrderReqId, ...Object.fromEntries(fields.map((field) => [field, shown[field]])) })
  setOrder({ keptCard: header.refNumber })
  noteSums(header, [...unchanged, ...changed, ...added])
  const isChanged = revision.current !== before.revision
  setOrder({ bReadOnly: isFixed(order.orderReq), isChanged })
  iZOR.orderInProgress(isChanged)
}

/** What the office has taken while it was open here stands as it went. */
async function refuseSent(OrderReqId: number): Promise<void> {
  if (!OrderReqId || !(Number((await handleRequest('getOrder', { OrderReqId })).OrderId) > 0)) return
  await showAgain(OrderReqId)
  iZOR.orderInProgress(false)
  throw warning(Lang.trans('ordix_msg_1'))
}

interface HowToStore {
  cStatusId?: number
  /** What an approval writes on the document. */
  approval?: Partial<DocumentHeader>
}

async function store(
  { cStatusId = order.orderReq.cStatusId, approval }: HowToStore = {},
): Promise<number> {
  if (order.bReadOnly) {
    iZOR.orderInProgress(false)
    return order.orderReq.OrderReqId
  }
  await followDay()
  // What the user sees a moment after the last change is what is stored.
  await untilFollowed()
  check(cStatusId === documentStatus.approved)
  const isFirst = !order.orderReq.OrderReqId
  // What the user changes from now on is for the next save, even if this one still catches some of it.
  const before: Moment = { revision: revision.current, orderReq: { ...unwrap(order.orderReq) } }
  const numbers = { ...await numbersOf(order.orderReq), ...approval }
  // Last, so that no line can join in between.
  await settleInvoice()
  const document = snapshot(numbers, cStatusId)
  const saved = await handleRequest('saveOrderReq', document).catch(async (failure: unknown) => {
    await refuseSent(document.header.OrderReqId)
    throw failure
  })
  // One change for all its lines: after each, the screen works out every total.
  batch(() => showSaved(document, saved, before))
  if (isFirst && iZOR.GPSEnabled()) saveGPSData(gpsKinds.document, saved.OrderReqId).catch(reportProblem)
  return saved.OrderReqId
}

let running: { saved: Promise<number>; revision: number } | undefined

/**
 * Stores the open document as a whole and gives its id. A second tap while it runs saves nothing more; whoever has
 * something to do with the stored document awaits it.
 */
export function saveDocument(): Promise<number> {
  if (running?.revision === revision.current) return running.saved
  const saved = inTurn(() => store())
  const mine = { saved, revision: revision.current }
  running = mine
  const end = (): void => { if (running === mine) running = undefined }
  saved.then(end, end)
  return saved
}

/**
 * For leaving a document: what changed on a stored one is stored without a question. `saving` tells the user of it, and
 * only then.
 */
export async function saveChanges(saving = (work: () => Promise<number>): Promise<number> => work()): Promise<void> {
  await untilAtRest()
  if (order.isChanged && order.orderReq.OrderReqId) await saving(saveDocument)
}

/**
 * Approving checks first, then stores status, document and stock in one step. The document stands as it is from then
 * on, and says who approved it where somebody had to.
 */
export function approveDocument(approval: Partial<DocumentHeader> = {}): Promise<number> {
  return inTurn(async () => {
    const { OrderTypeId, OrderReqId } = order.orderReq
    return needsApproval(OrderTypeId) ? store({ cStatusId: documentStatus.approved, approval }) : OrderReqId
  })
}

/** Gives the customer the free goods and quantity prices that the document has earned, and stores it. */
export const saveWithSpecials = (): Promise<number> => inTurn(async () => {
  const { content } = lines
  if (!order.bReadOnly) await settleSpecials()
  // Somebody wanted it so, and the customer hasn't seen it yet.
  if (lines.content !== content) touchGoods(false)
  return store()
})

/** Deletes the open document, or voids it where it must stay on record. */
export function deleteDocument(): Promise<void> {
  return inTurn(async () => {
    const { OrderReqId, OrderTypeId, cStatusId, OrderId, cAccountId, misc2Id } = order.orderReq
    // Whoever takes it for unsent would think that deleting it here is enough.
    const refuse = async (): Promise<unknown> => !(OrderId > 0) && refuseSent(OrderReqId)
    await refuse()
    if (OrderReqId) {
      await handleRequest('deleteOrderReq', { OrderReqId, OrderTypeId, cStatusId, OrderId })
        .catch(async (failure: unknown) => {
          await refuse()
          throw failure
        })
    }
    // Nothing can be added any more to a document that is gone.
    lines.clear()
    setOrder(emptyOrder(OrderTypeId))
    if (OrderReqId && cAccountId === NEW_ACCOUNT) await handleRequest('deleteNewCustomer', { misc2Id })
    iZOR.orderInProgress(false)
  })
}
