import { config } from '../../config'
import { noteType } from '../../database/accountCodes'
import { formatMoney } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { accountIdOf } from '../../database/newAccounts'
import { bGetSetting, GetSetting, SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { isBOJ, isQEL, isYUT, isZOR } from '../../framework/environment'
import { readNumber } from '../../framework/utilities'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { mayBegin } from '../../shell/rights'
import { askText, confirm, inform, keyPad, notePopUp, popUpMenu, runAction, type MenuEntry } from '../../ui'
import { discountName, newTypeName } from '../documents/documentTitle'
import {
  documentStatus, documentType, isInvoiceLike, showsDiscount, typeName,
} from '../documents/documentTypes'
import type { DocumentHeader } from '../documents/types'
import { editAllLines } from './document/cards'
import { isFor, openType, order } from './document/document'
import { loadLines } from './saving/opening'
import { receivePO } from './saving/receiving'
import { deleteDocument, saveChanges, saveWithSpecials } from './saving/saving'
import { untilAtRest } from './document/turns'
import { applyDiscount, discountAll } from './lines/lineChanges'
import { settleInvoice } from './lines/lineSpecials'
import { lines } from './document/lines'
import type { OrderModel } from './orderModel'
import type { DocumentToOpen } from './screens'

const { companyForm, supplierForms } = config.printing
const printing = ({ name }: { name: string }): string => `${Lang.trans('Print')} ${name}`

interface Entry extends MenuEntry {
  isShown: boolean
}

/** A percentage from 0 to 100; nothing when the user would rather not say. */
async function askPercent(title: string, question: string, refusal: string): Promise<number | undefined> {
  const text = await askText(title, question, '', { isNumber: true })
  if (text === null) return undefined
  const percent = readNumber(text.replace('%', ''))
  if (percent >= 0 && percent <= 100) return percent
  await inform(refusal)
  return undefined
}

/**
 * A percentage is one of the final prices. Only the discount itself takes the signature off, under which an invoice
 * keeps its old ones: so it is given, and given again.
 */
async function discountBy(percent: number, give: (percent: number) => void): Promise<void> {
  give(percent)
  await settleInvoice()
  give(percent)
}

async function discountDocument(): Promise<void> {
  const percent = await askPercent(
    discountName(), Lang.trans('Enter %:'), Lang.trans('Please enter a valid percentage!'),
  )
  if (percent !== undefined) await discountBy(percent, applyDiscount)
}

async function discountLines(): Promise<void> {
  const percent = await askPercent(
    Lang.trans('Discount'), Lang.trans('Enter % Discount:'), Lang.trans('Please enter a valid discount!'),
  )
  if (percent === undefined) return
  await discountBy(percent, discountAll)
  await saveChanges()
}

/** What the office says about the customer; without a word on the account itself, its newest note. */
async function showCustomerNotes(): Promise<void> {
  const { cAccountId } = order.orderReq
  const ofAccount = String(order.selectedAccount?.notes ?? '')
  const [note] = ofAccount ? [] : await handleRequest('getNotesByType', { cAccountId, cNoteTypeId: noteType.office })
  notePopUp.show(Lang.trans('Notes'), ofAccount || String(note?.description ?? ''))
}

/** As in the set-up: the device keeps the choice. */
async function switchKeypad(): Promise<void> {
  if (keyPad.isEnabled()) keyPad.disable()
  else keyPad.enable()
  await SaveSetting('KeyPadEnabled', keyPad.isEnabled())
}

/** A template for a customer, the stock for a count; never over what was entered. */
async function loadUsual(): Promise<void> {
  const { OrderReqId, OrderTypeId, cAccountId, cDistributorId } = order.orderReq
  const isNew = !OrderReqId && cAccountId > 0
  if (isNew && OrderTypeId === documentType.order) return loadLines({ from: 'template', cAccountId })
  if (!isNew || OrderTypeId !== documentType.physicalCount || lines.count) return inform(Lang.trans('ord_msg_6'))
  // Each warehouse is counted against its own stock.
  await loadLines(
    cDistributorId === iZOR.getWarehouseId() ? { from: 'stock' } : { from: 'warehouse', cWarehouseId: cDistributorId },
  )
  await editAllLines()
}

/** The actions menu of the open document, as it stands at this moment. */
export function createOrderMenu(model: OrderModel) {
  /** Opens what takes a document's place. For the same customer it belongs to the same visit, while that goes on. */
  async function openAfter(left: DocumentHeader, document: DocumentToOpen): Promise<void> {
    const visit = document.cAccountId === accountIdOf(left) ? await handleRequest('getOpenVisit', left) : 0
    await model.initOrder({ ...document, visit })
  }
  const initOrder = (document: DocumentToOpen): Promise<void> => openAfter({ ...order.orderReq }, document)

  /** For a document that takes this one's place, once this one is saved or given up. */
  async function leaveFor(OrderTypeId: number, open: () => Promise<void>): Promise<void> {
    if (!(await model.isRefused({ OrderTypeId }))) await model.leave(() => runAction(open))
  }

  const openCredit = (): Promise<void> => leaveFor(documentType.credit, () => initOrder({
    OrderTypeId: documentType.credit, cAccountId: isFor('customer') ? accountIdOf(order.orderReq) : 0,
  }))

  /** For another customer, or the same one: that number is there to be taken again. A visit is to one customer. */
  function openNext(): Promise<void> {
    const { orderReq: { OrderTypeId, cAccountId, accountStartEndTimeId }, selectedAccount, newCustomer } = order
    const number = selectedAccount && !newCustomer
      ? String(iZOR.showRefNumber() ? selectedAccount.refNumber : cAccountId)
      : ''
    return leaveFor(OrderTypeId, async () => {
      const isInVisit = await handleRequest('getOpenVisit', { accountStartEndTimeId })
      if (isInVisit) return initOrder({ OrderTypeId, cAccountId: accountIdOf(order.orderReq) })
      await initOrder({ OrderTypeId })
      model.typeAccount(number)
    })
  }

  /** A customer whom the office doesn't know yet orders again. */
  const openForNewCustomer = (): Promise<void> => leaveFor(openType(), async () => {
    const { orderReq } = order
    if (orderReq.misc2Id) await initOrder({ OrderTypeId: orderReq.OrderTypeId, cAccountId: accountIdOf(orderReq) })
  })

  /** What was changed on the document stays with it; the copy starts from the lines on the screen. */
  async function copyOrder(OrderTypeId = openType()): Promise<void> {
    if (await model.isRefused({ OrderTypeId })) return
    if (!order.bReadOnly && (order.isChanged || model.entry.hasScanned())) await model.save()
    await initOrder({ OrderTypeId, cAccountId: accountIdOf(order.orderReq), lines: lines.copy() })
  }

  async function deleteOrder(): Promise<void> {
    // A save that still runs may learn that the office has it.
    await untilAtRest()
    const deleted = { ...order.orderReq }
    const { OrderId, OrderTypeId, cAccountId, paymentAmount } = deleted
    const question = [Lang.trans('ord_msg_5').replace('XXXX', typeName(OrderTypeId))]
    // Nothing tells the office of it.
    if (OrderId > 0) question.push(Lang.trans('ord_only_here'))
    // It goes with the document, while the money lies in the user's bag.
    else if (paymentAmount > 0) question.push(`${Lang.label('Payment')} ${formatMoney(paymentAmount)}`)
    if (!(await confirm('final', Lang.trans('Warning'), question.join('\n\n')))) return
    await deleteDocument()
    if (isQEL || !mayBegin(OrderTypeId)) return main().ui.onUiBack()
    await openAfter(deleted, { OrderTypeId, cAccountId })
    // The next document is there to be used, not to be asked about.
    iZOR.orderInProgress(false)
  }

  function entries(): Entry[] {
    const { OrderReqId, OrderTypeId: type, cStatusId, OrderId } = order.orderReq
    const isItems = model.screen.tab === 'items'
    const isSale = type === documentType.order || type === documentType.invoice
    const mayChange = !order.bReadOnly
    const isApproved = cStatusId === documentStatus.approved
    const usesTemplate = bGetSetting('OrderShowTemplate') && isItems
    const isCount = type === documentType.physicalCount
    const hasPrinter = GetSetting('PinterIpAddress') !== ''
    const all: Entry[] = [
      { name: Lang.trans('Save'), isShown: mayChange, press: model.save, look: 'confirm' },
      { name: Lang.trans('Preview'), isShown: hasPrinter, press: () => model.printOrder() },
      {
        name: printing(companyForm), isShown: hasPrinter && iZOR.companyPrintForm(),
        press: () => model.printOrder(companyForm.form),
      },
      ...supplierForms.map((paper): Entry => ({
        name: printing(paper), isShown: hasPrinter && iZOR.isTulk() && type === documentType.credit,
        press: () => model.printOrder(paper.form),
      })),
      {
        name: Lang.trans('Edit_All'), isShown: !(isApproved && type === documentType.invoice),
        press: editAllLines,
      },
      {
        name: Lang.trans('Receive_PO'), isShown: mayChange && !OrderReqId && type === documentType.receive,
        press: () => receivePO(() => model.showTab('items')),
      },
      {
        name: Lang.trans(isCount ? 'Load_inv' : 'Load_tpl'), isShown: mayChange && (isCount || usesTemplate),
        press: loadUsual,
      },
      { name: Lang.trans('clearQty0'), isShown: mayChange && usesTemplate, press: model.clearQty0 },
      {
        name: Lang.trans(keyPad.isEnabled() ? 'Disa_key' : 'Ena_key'), isShown: isItems,
        press: switchKeypad,
      },
      {
        name: newTypeName(type), isShown: mayBegin(type) && !((isQEL || isBOJ) && !iZOR.isTulk()) && !iZOR.isMorv(),
        press: openNext,
      },
      { name: Lang.trans('New Cust-Order'), isShown: !!order.newCustomer, press: openForNewCustomer },
      {
        name: Lang.trans('NewCredit'),
        isShown: isZOR && mayBegin(documentType.credit) && iZOR.CreditMemoEnabled() && type !== documentType.credit,
        press: openCredit,
      },
      {
        name: Lang.trans('Convert to Order'),
        isShown: type === documentType.quote && OrderReqId > 0 && iZOR.enableOrders(),
        press: () => copyOrder(documentType.order),
      },
      {
        name: Lang.trans('Transfer Purchase'), isShown: type === documentType.purchase && isApproved && OrderId > 0,
        press: () => copyOrder(documentType.transferReimburse),
      },
      {
        name: Lang.trans('Copy'), isShown: mayBegin(type) && !isQEL && !isBOJ && !isYUT && OrderReqId > 0,
        press: () => copyOrder(),
      },
      { name: Lang.trans('Apply_Spe'), isShown: mayChange && isSale, press: () => model.orShowTab(saveWithSpecials) },
      {
        name: discountName(), isShown: mayChange && isSale && bGetSetting('AllowOrderDiscount'),
        press: discountDocument,
      },
      {
        name: Lang.trans('Discount_All'), isShown: mayChange && isSale && showsDiscount(type),
        press: () => model.orShowTab(discountLines),
      },
      { name: Lang.trans('Customer Notes'), isShown: isSale && iZOR.isMorv(), press: showCustomerNotes },
      {
        name: isApproved && isInvoiceLike(type) ? Lang.trans('Void') : Lang.trans('Delete'), isShown: true,
        press: deleteOrder, look: 'danger',
      },
    ]
    return all.filter(({ isShown }) => isShown)
  }

  const showOrderMenu = (): Promise<void> => popUpMenu(entries())

  return { entries, showOrderMenu }
}
