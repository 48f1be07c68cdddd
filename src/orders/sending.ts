/*
 * Takes a document from editing through approval to the sync queue. Both buttons read the shared
 * order at the moment they are pressed, so the same button does something else once the status has
 * changed. A document that still needs approval goes to approveOrder and that press ends there;
 * only a press after it reaches the queue. Sending saves open changes first, then asks for the
 * login, then syncs.
 */
import { iZOR } from '../database/iZOR'
import { recording } from '../database/state'
import { Lang } from '../lang/lang'
import { checkLoginCredentials } from '../shell/loginGate'
import { confirm, Refusal, type createRequests } from '../ui'
import { verifyDocument } from './checks'
import { order } from './document'
import type { DocumentChoice } from './documentChoices'
import { documentStatus, documentType, isInventoryType, isInvoiceLike, needsApproval } from './documentTypes'
import { openDocument } from './opening'
import { approveDocument, DocumentRefusal, settleSpecials } from './saving'

interface Screen {
  saving: ReturnType<typeof createRequests>['save']
  orShowTab: <T>(work: () => Promise<T>) => Promise<T>
  save: () => Promise<void>
  choices: () => DocumentChoice[]
}

/** An upload may take as long as the sync queue gives it. */
const SENDING = 90_000

const isApproved = (): boolean => order.orderReq.cStatusId === documentStatus.approved
/**
 * True only while approval is both needed and missing.
 */
export const mustBeApproved = (): boolean => needsApproval(order.orderReq.OrderTypeId) && !isApproved()

/** The buttons under the total: save or approve, and send at once. */
export function createSending({ saving, orShowTab, save, choices }: Screen) {
  function approvalQuestion(): string {
    const { OrderTypeId, cDistributorId } = order.orderReq
    if (isInvoiceLike(OrderTypeId)) return 'No changes allowed after Saving invoice! Continue Invoice Approval?'
    const warehouse = choices().find(({ Id }) => Id === cDistributorId)?.name ?? ''
    return `${Lang.trans('gen_msg_48')} ${warehouse}?`
  }

  /** Checked first, so that nobody is asked about a document that can't be approved. */
  async function approveOrder(): Promise<void> {
    // An approved document ends here without a question, so pressing save on it again changes
    // nothing.
    if (!mustBeApproved()) return
    await orShowTab(async () => {
      // A problem marked isOnlyTold doesn't stop the approval. The others are thrown inside
      // orShowTab, so that it gets to handle the refusal.
      const problem = verifyDocument(true)
      if (problem && !problem.isOnlyTold) throw new DocumentRefusal(problem)
    })
    // The customer sees the final total before it is fixed.
    if (order.orderReq.OrderTypeId === documentType.invoice) await settleSpecials()
    if (await confirm(Lang.trans('Info'), approvalQuestion())) await orShowTab(() => saving(approveDocument))
  }

  const btnSave = (): Promise<void> => (isInvoiceLike(order.orderReq.OrderTypeId) ? approveOrder() : save())

  async function sendOrderReq(): Promise<void> {
    // Read before the sync, so that the reopening below names the document that was queued,
    // whatever the shared order holds by then.
    const { OrderReqId, OrderTypeId } = order.orderReq
    iZOR.QueueSync('Order', OrderReqId)
    if (iZOR.keepInventory()) iZOR.QueueSync('GetUserConfig')
    const problems: string[] = []
    const isSent = await saving(() => iZOR.StartSync(({ text, kind }) => { if (kind === 'error') problems.push(text) }), undefined, {
      message: Lang.trans('Send'), timeout: SENDING,
    })
    // Reopens after a failed send too, which is why the refusal is thrown only afterwards.
    await openDocument({ OrderReqId, OrderTypeId })
    if (!isSent) throw new Refusal(problems.join('\n') || Lang.trans('gen_msg_36'), Lang.trans('Warning'))
  }

  async function sendOrder(): Promise<void> {
    const { OrderTypeId } = order.orderReq
    if (mustBeApproved()) {
      if (OrderTypeId === documentType.physicalCount && !iZOR.isInventoryManager()) {
        throw new Refusal(Lang.trans('gen_msg_49'), Lang.trans('Warning'))
      }
      return approveOrder()
    }
    // Must come before the queueing, which goes by OrderReqId: a new document has none until it is
    // saved.
    if (!order.bReadOnly && (!recording.isSaved || order.isChanged || !order.orderReq.OrderReqId)) await save()
    // Without a valid login the document stays saved but isn't queued.
    if (!(await checkLoginCredentials())) return
    await sendOrderReq()
  }

  /** Stock documents are approved by the button that then sends them. */
  const sendText = (): string => (mustBeApproved() && isInventoryType(order.orderReq.OrderTypeId) ? 'Approve' : Lang.trans('Send'))

  return { btnSave, sendOrder, sendText }
}
