/*
 * Decides which actions the open document offers and carries them out. The list is built anew for
 * a display from the shared order, the active tab, settings and environment flags; entries whose
 * condition fails are dropped, and the one picked in the pop-up is run. Discounts and loaded lines
 * change the open document in place. New documents and copies go through the order model or the
 * opening functions, which replace the contents of the shared order, so values that have to
 * survive are read beforehand.
 */
import { bGetSetting } from '../database/settings'
import { iZOR } from '../database/iZOR'
import { isBOJ, isQEL, isYUT, isZOR } from '../framework/environment'
import { load } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { askText, confirm, keyPad, notePopUp, popUpOptionsShow, runAction, tell } from '../ui'
import { applyDiscount, changeHeader, order, setNewCustomer } from './document'
import { documentStatus, documentType, isInvoiceLike, showsDiscount, typeName } from './documentTypes'
import { discountAll } from './itemEntry'
import { lines } from './lines'
import { copyDocument, loadLines } from './opening'
import type { OrderModel } from './orderModel'
import { discountName } from './orderTitle'
import { receivePO } from './receiving'
import { deleteDocument, saveWithSpecials } from './saving'

interface Entry {
  text: string
  isShown: boolean
  press: () => unknown
}

/** A percentage from 0 to 100; nothing when the user would rather not say. */
async function askPercent(title: string, question: string, refusal: string): Promise<number | undefined> {
  // A cancelled question gives null and ends quietly, while an answer that isn't a percentage is
  // told to the user. Callers see undefined in both cases.
  const text = await askText(title, question)
  if (text === null) return undefined
  // A blank answer is turned into NaN on purpose, because Number('') is 0 and would pass as a
  // percentage. '12.5%' loses its sign and gives 12.5; 'abc' gives NaN, which fails both
  // comparisons below and ends in the refusal.
  const percent = text.trim() ? Number(text.replace('%', '')) : NaN
  if (percent >= 0 && percent <= 100) return percent
  await tell(Lang.trans('Info'), refusal)
  return undefined
}

async function discountDocument(): Promise<void> {
  const percent = await askPercent(discountName(), 'Enter %:', 'Please enter a valid percentage!')
  // Compared with undefined because 0 is a valid answer and has to reach applyDiscount.
  if (percent !== undefined) applyDiscount(percent)
}

async function discountLines(): Promise<void> {
  const percent = await askPercent(Lang.trans('Discount'), 'Enter % Discount:', 'Please enter a valid discount!')
  if (percent !== undefined) discountAll(percent)
}

/** A template for a customer, the stock for a count; never over what was entered. */
async function loadUsual(): Promise<void> {
  const { OrderReqId, OrderTypeId, cAccountId } = order.orderReq
  if (!OrderReqId && cAccountId && OrderTypeId === documentType.order) return loadLines({ from: 'template', cAccountId })
  // A count takes the stock just while it has no lines at all. An order may already have some,
  // since loadLines keeps lines with a quantity and joins them to the template's.
  if (!OrderReqId && cAccountId && OrderTypeId === documentType.physicalCount && !lines.count) return loadLines({ from: 'stock' })
  // Reached by stored documents, by those without a customer and by other types, for which the
  // menu may show the entry too.
  await tell(Lang.trans('Info'), Lang.trans('ord_msg_6'))
}

/** The actions menu of the open document, as it stands at this moment. */
export function createOrderMenu(model: OrderModel) {
  const { initOrder, isOrderSaved } = model

  /** Another document takes this one's place, once this one is saved or given up. */
  const openAnother = (type: number, cAccountId: number): void =>
    void isOrderSaved('', () => runAction(() => initOrder(0, type, cAccountId)))

  /** A customer whom the office doesn't know yet orders again. */
  const openForNewCustomer = (): void => void isOrderSaved('', () => runAction(async () => {
    // Read before initOrder, which empties the shared order. The customer is copied for the same
    // reason: the store's own object wouldn't outlive the reset.
    const { newCustomer, orderReq: { OrderTypeId, misc2Id } } = order
    const customer = newCustomer && { ...newCustomer }
    if (!misc2Id) return
    await initOrder(0, OrderTypeId)
    setNewCustomer(customer)
    // The temporary id ties the new document to the same kept account: showStored looks the
    // customer up by misc2Id when the document is opened again.
    changeHeader({ misc2Id })
  }))

  /** What was changed on the document stays with it; the copy starts from the lines on the screen. */
  async function copyOrder(OrderTypeId?: number): Promise<void> {
    // If the save is refused, the error leaves this function here and the document on the screen
    // isn't replaced. A read-only document is copied without saving.
    if (order.isChanged && !order.bReadOnly) await model.save()
    // Without a type, copyDocument falls back to the type of the open document; Convert to Order
    // passes one, so a quote's lines and customer end up on an order.
    await copyDocument(OrderTypeId)
    // A copy doesn't pass through initOrder, so the item entry has to be reset and the tab chosen
    // here.
    model.entry.reset()
    model.showTab('items')
  }

  async function deleteOrder(): Promise<void> {
    // Type and customer are taken before the deletion, so the next document doesn't depend on what
    // deleting leaves in the store. With no selected account the next one starts from 0.
    const { OrderTypeId } = order.orderReq
    const cAccountId = order.selectedAccount?.cAccountId ?? 0
    if (!(await confirm(Lang.trans('Warning'), Lang.trans('ord_msg_5').replace('XXXX', typeName(OrderTypeId))))) return
    await deleteDocument()
    await initOrder(0, OrderTypeId, cAccountId)
    // The next document is there to be used, not to be asked about.
    iZOR.orderInProgress(false)
  }

  function entries(): Entry[] {
    const { OrderReqId, OrderTypeId: type, cAccountId, cStatusId, OrderId } = order.orderReq
    const isItems = model.screen.tab === 'items'
    const isSale = type === documentType.order || type === documentType.invoice
    const mayChange = !order.bReadOnly
    const isApproved = cStatusId === documentStatus.approved
    // The template entries need the items tab as well as the setting. A physical count shows its
    // load entry on other tabs too.
    const usesTemplate = bGetSetting('OrderShowTemplate') && isItems
    const isCount = type === documentType.physicalCount
    const newText = `${Lang.trans('New')} ${typeName(type)}`
    return [
      { text: Lang.trans('Save'), isShown: mayChange, press: model.save },
      {
        text: Lang.trans('Edit_All'), isShown: !(isApproved && type === documentType.invoice),
        press: async () => (await load('OrderEditList')).editAllItems(),
      },
      { text: Lang.trans('Receive_PO'), isShown: mayChange && !OrderReqId && type === documentType.receive, press: receivePO },
      { text: Lang.trans(isCount ? 'Load_inv' : 'Load_tpl'), isShown: mayChange && (isCount || usesTemplate), press: loadUsual },
      { text: Lang.trans('clearQty0'), isShown: mayChange && usesTemplate, press: model.clearQty0 },
      {
        text: Lang.trans(keyPad.isEnabled() ? 'Disa_key' : 'Ena_key'), isShown: isItems,
        press: () => (keyPad.isEnabled() ? keyPad.disable() : keyPad.enable()),
      },
      { text: newText, isShown: !((isQEL || isBOJ) && !iZOR.isTulk()) && !iZOR.isMorv(), press: () => openAnother(type, 0) },
      { text: 'New Cust-Order', isShown: !!order.newCustomer, press: openForNewCustomer },
      {
        text: Lang.trans('NewCredit'), isShown: isZOR && iZOR.CreditMemoEnabled() && type !== documentType.credit,
        // The credit keeps the customer, whereas the entry for a new document of the same type
        // passes 0 and starts without one.
        press: () => openAnother(documentType.credit, cAccountId),
      },
      { text: 'Convert to Order', isShown: type === documentType.quote && OrderReqId > 0, press: () => copyOrder(documentType.order) },
      {
        text: 'Transfer Purchase', isShown: type === documentType.purchase && isApproved && OrderId > 0,
        press: () => copyOrder(documentType.transferReimburse),
      },
      { text: Lang.trans('Copy'), isShown: !isQEL && !isBOJ && !isYUT && OrderReqId > 0, press: () => copyOrder() },
      { text: Lang.trans('Apply_Spe'), isShown: mayChange && isSale, press: () => model.orShowTab(saveWithSpecials) },
      { text: discountName(), isShown: mayChange && isSale && bGetSetting('AllowOrderDiscount'), press: discountDocument },
      { text: Lang.trans('Discount_All'), isShown: mayChange && isSale && showsDiscount(type), press: discountLines },
      {
        text: 'Customer Notes', isShown: isSale && iZOR.isMorv(),
        press: () => notePopUp.show(Lang.trans('Notes'), String(order.selectedAccount?.notes ?? '')),
      },
      { text: isApproved && isInvoiceLike(type) ? 'Void' : Lang.trans('Delete'), isShown: true, press: deleteOrder },
    ].filter(({ isShown }) => isShown)
  }

  async function showOrderMenu(): Promise<void> {
    // The press function travels with the option, so the picked option can be run directly without
    // a lookup by Id.
    const options = entries().map(({ text, press }, index) => ({ Id: index, name: text, press }))
    // Nothing is run when the pop-up closes without a pick. The action is awaited, so its failure
    // reaches the caller of the menu.
    await (await popUpOptionsShow(options))?.press()
  }

  return { entries, showOrderMenu }
}
