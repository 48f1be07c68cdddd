import { formatMoney } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { accountIdOf } from '../../../database/newAccounts'
import { recording } from '../../../database/state'
import { handleRequest } from '../../../framework/commands'
import { isYUT } from '../../../framework/environment'
import { fill } from '../../../framework/values'
import { load } from '../../../framework/zorRovo'
import { Lang, withQuestionMark } from '../../../lang/lang'
import { checkLoginCredentials } from '../../../shell/loginGate'
import { queueRecords } from '../../../sync/queueRecords'
import { takeLoginRefusal } from '../../../sync/syncQueue'
import { confirm, inform, openSignature, Refusal, warn, warning, type createRequests } from '../../../ui'
import { oTypeName } from '../../documents/documentTitle'
import {
  documentStatus, documentType, isInventoryType, isInvoiceLike, needsApproval,
} from '../../documents/documentTypes'
import { restOf } from '../../payments/tellPaid'
import { settleInvoice } from '../lines/lineSpecials'
import {
  customerName, hasLostSignature, hasPrices, openType, order, setOrder, touch, typeIs,
} from '../document/document'
import { forgetSignature, noteSigned } from '../document/signature'
import { totalsOf } from '../document/sums'
import { untilFollowed } from '../document/turns'
import { verifyDocument } from './checks'
import { askManager } from './countApproval'
import { openDocument } from './opening'
import { approveDocument, DocumentRefusal, saveChanges, saveDocument } from './saving'
import { tellShortages } from './shortageData'

interface Screen {
  saving: ReturnType<typeof createRequests>['save']
  orShowTab: <T>(work: () => Promise<T>) => Promise<T>
  save: () => Promise<void>
}

/** An upload may take as long as the sync queue gives it. */
const SENDING = 90_000

const isApproved = (): boolean => order.orderReq.cStatusId === documentStatus.approved
export const mustBeApproved = (): boolean => needsApproval(openType()) && !isApproved()

/** Whoever hands the device over knows that it is the right customer's, who reads what it comes to. */
const signedFor = (): string[] =>
  [customerName(), hasPrices() ? formatMoney(totalsOf().totalAmount) : '']

/** The customer signs what the document says now. What was signed can be looked at as long as the document is there. */
export async function sign(): Promise<void> {
  const { sign: signature } = order.orderReq
  if (order.bReadOnly) return void openSignature({ signature, isReadOnly: true, of: signedFor() })
  await untilFollowed()
  await settleInvoice()
  // Not awaited: whoever asks for a signature goes on while the customer signs.
  void openSignature({ signature, of: signedFor() }).then((drawn) => {
    if (drawn === undefined) return
    setOrder('orderReq', { sign: drawn })
    noteSigned()
    touch(false)
  })
}

/**
 * Nobody sees a signature go that a later change has taken away, and the customer may still be there. What can't be
 * stored without one is refused anyway.
 */
export async function checkSignature(): Promise<void> {
  if (!hasLostSignature() || verifyDocument()?.needsSignature) return
  if (!(await confirm('final', Lang.trans('Warning'), Lang.trans('ord_unsigned')))) {
    // Whoever says so finds the pad open, and needs no message about it.
    throw new DocumentRefusal({ message: '', tab: 'total', needsSignature: true })
  }
  forgetSignature()
}

async function approvalQuestion(shortages: string): Promise<string> {
  const { OrderTypeId, cDistributorId, paymentAmount } = order.orderReq
  if (isInvoiceLike(OrderTypeId)) {
    // Goods may have been left out since they were paid.
    const rest = restOf(paymentAmount, totalsOf().totalAmount)
    const question = Lang.trans('No changes allowed after Saving invoice! Continue Invoice Approval?')
    return [shortages, rest, question].filter(Boolean).join('\n\n')
  }
  const [warehouse] = await handleRequest('getWarehouse', { warehouses: [cDistributorId] })
  return withQuestionMark(`${Lang.trans('gen_msg_48')} ${warehouse?.name ?? cDistributorId}`)
}

/** Whoever learns that the office hasn't got a document wants to know that it isn't lost. */
function notSent(problems: string[]): Refusal {
  const reasons = problems.length ? problems : [Lang.trans('gen_msg_36')]
  return warning([...reasons, Lang.trans('sync_waits')].join('\n'))
}

/** The buttons under the total: save or approve, and send at once. */
export function createSending({ saving, orShowTab, save }: Screen) {
  /** Checked first, so that nobody is asked about a document that can't be approved. */
  async function approveOrder(): Promise<void> {
    if (!mustBeApproved()) return
    // Nobody approves a total that isn't the final one, nor signs for goods that aren't there.
    await settleInvoice()
    const shortages = await tellShortages()
    await orShowTab(async () => {
      if (shortages && iZOR.forceStockCheck()) throw new DocumentRefusal({ message: shortages, tab: 'items' })
      const problem = verifyDocument(true)
      if (problem && !problem.isOnlyTold) throw new DocumentRefusal(problem)
      // There is no mending it afterwards.
      if (problem) await warn(problem.message)
    })
    await orShowTab(checkSignature)
    const approval = typeIs(documentType.physicalCount) ? await askManager() : {}
    if (!approval || !(await confirm('final', Lang.trans('Info'), await approvalQuestion(shortages)))) return
    await orShowTab(() => saving(() => approveDocument(approval)))
  }

  /** Payments belong to a stored document that is worth something. */
  async function takePayment(): Promise<void> {
    if (!order.orderReq.OrderReqId) {
      if (!isInvoiceLike(openType())) {
        return inform(fill(Lang.trans('Please save {} before adding payment!'), oTypeName(order.orderReq)))
      }
      // Whoever were told to save it would approve it, and what is approved takes no payment any more.
      await orShowTab(() => saving(saveDocument))
    }
    const { OrderReqId } = order.orderReq
    if (!(totalsOf().totalAmount > 0)) return
    // The customer pays for what is written down.
    await orShowTab(() => saveChanges(saving))
    const screen = await load('PaymentEdit')
    const { totalAmount } = totalsOf()
    const paid = await screen.initPayment({ OrderReqId, cAccountId: accountIdOf(order.orderReq), totalAmount })
    if (paid && order.orderReq.OrderReqId === OrderReqId) setOrder('orderReq', { paymentAmount: paid.amount })
  }

  const btnSave = (): Promise<void> => (isInvoiceLike(openType()) ? approveOrder() : save())

  async function sendOrderReq(): Promise<void> {
    const { OrderReqId, OrderTypeId } = order.orderReq
    await queueRecords([{ key: 'Order', Id: OrderReqId }])
    if (iZOR.keepInventory()) iZOR.QueueSync('GetUserConfig')
    const problems = new Set<string>()
    const send = async (): Promise<void> => {
      await iZOR.StartSync(({ text, kind, isUnreached }) => {
        if (kind === 'error') problems.add(isUnreached ? Lang.trans('gen_msg_36') : text)
      })
      // Also when the user didn't wait for it: what the office has accepted can't be changed any more.
      if (order.orderReq.OrderReqId === OrderReqId && !order.isChanged) await openDocument({ OrderReqId, OrderTypeId })
    }
    await saving(send, undefined, { message: Lang.trans('Send'), timeout: SENDING, mayGoOn: true })
    // The office's number says that it has the document, whatever else was on the way.
    if (order.orderReq.OrderId > 0) return
    if (takeLoginRefusal() && (await (await load('Login')).showLogin())) return sendOrderReq()
    throw notSent([...problems])
  }

  async function sendOrder(): Promise<void> {
    if (mustBeApproved()) return approveOrder()
    const isStored = recording.isSaved && !order.isChanged && order.orderReq.OrderReqId > 0
    if (!order.bReadOnly && (!isStored || hasLostSignature())) await save()
    if (globalThis.navigator?.onLine === false) throw notSent([])
    if (await checkLoginCredentials()) await sendOrderReq()
  }

  /** Stock documents are approved by the button that then sends them. Those who do nothing else know it by one name. */
  const sendText = (): string =>
    (mustBeApproved() && isInventoryType(openType()) && !isYUT ? Lang.trans('Approve') : Lang.trans('Send'))

  return { btnSave, sendOrder, sendText, sign, takePayment }
}
