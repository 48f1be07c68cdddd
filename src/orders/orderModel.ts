/*
 * Holds the state and the steps behind the order screen, while the document itself lives in the
 * shared order and lines stores. Opening keeps a fixed sequence: the document is loaded, then the
 * product filter, item entry and tab are set for its type, the screen is shown, and the choices
 * and usual lines follow. Picking a customer or product leaves for a list screen and returns
 * through a callback held in the shared shell. Saving runs inside a wrapper that turns a refusal
 * into a move to the tab concerned; sending and the menu get the same wrapper. Creating the model
 * also sets hooks on the product and shell state, so a second one would take them over.
 */
import { createStore } from 'solid-js/store'
import { customers } from '../customers/state'
import { contactType } from '../customers/searchCodes'
import { iZOR } from '../database/iZOR'
import type { Contact } from '../database/models'
import { NEW_ACCOUNT } from '../database/newAccounts'
import { bGetSetting, GetSetting } from '../database/settings'
import { isNewAccountsEnabled } from '../device/features'
import { handleRequest } from '../framework/commands'
import { isQEL, isYUT, isZOR } from '../framework/environment'
import { load, ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { products } from '../products/state'
import { shell } from '../shell/state'
import { createRequests, listgeneralOptions, openSignature, tell } from '../ui'
import { verifyDocument } from './checks'
import { changeHeader, order, setAccount, setNewCustomer, touch } from './document'
import { choicesFor, fromWarehouse, productLimit, type DocumentChoice } from './documentChoices'
import { documentType, documentTypes } from './documentTypes'
import { removeLine } from './itemEntry'
import { createItemEntry } from './itemEntryModel'
import { leaveDocument } from './leaving'
import { lines } from './lines'
import { loadLines, openDocument } from './opening'
import { orderTitle, oTypeName } from './orderTitle'
import { DocumentRefusal, saveDocument } from './saving'
import { createSending, mustBeApproved } from './sending'
import type { DocumentProblem, Line, NewCustomer } from './types'

/**
 * Taken from the problem type, so that a refusal's tab can be passed straight to showTab.
 */
export type OrderTab = DocumentProblem['tab']

/** The new document that an item of the home menu stands for. */
const menuDocuments: Record<string, number> = {
  NewOrder: documentType.order, NewInvoice: documentType.invoice, NewQuote: documentType.quote, NewCredit: documentType.credit,
  NewRMA: documentType.rma, NewTransfer: documentType.transfer,
}

const emptyCustomer = (): NewCustomer => ({
  name: '', contact: '', address: '', address2: '', city: '', state: '', zipCode: '', phone: '', fax: '', email: '',
  country: iZOR.isMorv() ? 'USA' : 'US',
})

/**
 * False for house documents and for types that have accountTab set. firstTab uses the same test,
 * so a new document doesn't open on a tab that it lacks.
 */
const hasAccountTab = (type: number): boolean => documentTypes[type].party !== 'house' && !documentTypes[type].accountTab

/** What the order screen does, whatever the type of the open document. */
export function createOrder() {
  const [screen, setScreen] = createStore({ tab: 'account' as OrderTab, choices: [] as DocumentChoice[], fromWarehouse: '' })
  const { ask, save: saving } = createRequests()
  const main = () => ZORRovo.Main!

  const showTab = (tab: OrderTab): void => setScreen({ tab })
  const entry = createItemEntry(() => showTab('account'))

  // A function rather than a copy, so the caller gets the customer and type of the document open
  // at that moment. The distributor is given for an eOrder alone, since cDistributorId may hold a
  // warehouse on other types, as startNew fills it in.
  products.documentInHand = () => {
    const { cAccountId, OrderTypeId, cDistributorId } = order.orderReq
    return { cAccountId, OrderTypeId, selectedDistId: OrderTypeId === documentType.eOrder ? cDistributorId : undefined }
  }

  const showOrder = (): void => {
    // Drops the pending pick, so a record chosen later in a list isn't handed to this document.
    shell.callbackfn = null
    main().switchCards(ZORRovo.Order, orderTitle(order.orderReq))
  }

  /** Opens a list on the document's behalf; its back button leads here again, and so does a pick. */
  async function pickFrom(name: 'Customers' | 'Products', title: string, picked: NonNullable<typeof shell.callbackfn>): Promise<void> {
    const list = await load(name)
    // The user may have gone elsewhere while the list was loading; it then must not push itself in
    // front.
    if (main().ui.currentCard !== ZORRovo.Order) return
    shell.callbackfn = (record) => {
      // Goes back before the record is handled, so that tabs or messages that follow belong to the
      // order screen.
      main().ui.onUiBack()
      return picked(record)
    }
    main().switchCards(list, title)
    main().showBackButton(Lang.trans('Done'), showOrder)
  }

  /** What the customer usually orders, or the vendor delivers. */
  async function loadUsualLines({ cAccountId }: Contact): Promise<void> {
    const type = order.orderReq.OrderTypeId
    // Orders take the template everywhere, invoices just where isZOR holds. Purchases have their
    // own source below, and a quote, for example, starts without lines.
    const usesTemplate = type === documentType.order || (type === documentType.invoice && isZOR)
    if (bGetSetting('OrderShowTemplate') && usesTemplate) await loadLines({ from: 'template', cAccountId })
    else if (isQEL && type === documentType.purchase) await loadLines({ from: 'vendor', cAccountId })
  }

  /** Companies that list parent accounts only ship to one of their shops. */
  async function showMultiShipTo(cAccountId: number, type: number): Promise<void> {
    // Compares type ids as numbers: types numbered above credit skip the question. A new type's
    // number therefore decides whether it is asked here.
    if (!bGetSetting('ShowParentAccountsOnly') || type > documentType.credit) return
    const shops = await handleRequest('getChildAccounts', { cAccountId })
    // With fewer than two shops there is nothing to choose, and the document stays with the
    // account.
    if (shops.length < 2) return
    const chosen = await listgeneralOptions({ title: 'Select Shipping Address', options: shops })
    // Opens a fresh document for the chosen shop instead of changing this one. initOrder doesn't
    // come back to this question, so a shop isn't asked for its own shops. Closing the list
    // without a choice keeps the parent account.
    if (Array.isArray(chosen)) await initOrder(0, type, chosen[0].Id)
  }

  async function useAccount(account: Contact): Promise<void> {
    const { OrderReqId, OrderTypeId } = order.orderReq
    await setAccount(account)
    // A stored document changes its customer and keeps its lines; loadLines would refuse it
    // anyway. The steps below are for new documents.
    if (OrderReqId) return
    await loadUsualLines(account)
    showTab('items')
    await showMultiShipTo(account.cAccountId, OrderTypeId)
  }

  function chooseCustomer(): Promise<void> {
    const isVendor = documentTypes[order.orderReq.OrderTypeId].party === 'vendor'
    // The customer list is shared with other screens, so its contact type is set before it is
    // shown and put back to customers once a pick is made.
    customers.cContactTypeId = isVendor ? contactType.vendor : contactType.customer
    return pickFrom('Customers', Lang.trans(isVendor ? 'Vendor' : 'Customers'), () => {
      customers.cContactTypeId = contactType.customer
      const account = customers.selectedAccount
      // The selection can also be empty or an array; neither names one customer, so the document
      // is left alone.
      if (account && !Array.isArray(account)) return useAccount(account)
    })
  }

  const startNewCustomer = (): void => setNewCustomer(emptyCustomer())

  /** The number that the user typed; 999 stands for a new customer. */
  async function enterAccount(text: string): Promise<void> {
    const key = text.trim()
    // Blank and 0 name no account, so no lookup is made.
    if (!key || key === '0') return
    // The reserved number is caught before the lookup. Where new accounts aren't enabled, typing
    // it does nothing.
    if (key === String(NEW_ACCOUNT)) return isNewAccountsEnabled() ? startNewCustomer() : undefined
    await useAccount(await ask(() => handleRequest('getCustomerById', { key, isSearch: true })))
  }

  async function showSearchProducts(): Promise<void> {
    const { OrderTypeId, cDistributorId } = order.orderReq
    // An eOrder's product list is given the distributor through documentInHand, so one has to be
    // chosen first, on the misc tab where its select field is.
    if (OrderTypeId === documentType.eOrder && !cDistributorId) {
      showTab('misc')
      return tell(Lang.trans('Warning'), 'Please select a distributor')
    }
    await pickFrom('Products', Lang.trans('Products'), (product) => product?.code && entry.pick(product))
  }

  // House documents start at misc because they have no customer to choose. A new order with
  // account 0 starts at 'account'; the same order opened for account 1234 starts at 'items'.
  function firstTab(): OrderTab {
    const { OrderTypeId, cAccountId } = order.orderReq
    if (documentTypes[OrderTypeId].party === 'house') return 'misc'
    return cAccountId || !hasAccountTab(OrderTypeId) ? 'items' : 'account'
  }

  async function initOrder(Id: number, oTypeId = 0, cAccountId = 0, editWareId = 0, itemdata?: Line[]): Promise<void> {
    // Returns before anything is touched, so the document that was open stays open.
    if (iZOR.clockInRequired() && !iZOR.IsClockedIn()) return tell(Lang.trans('Info'), Lang.trans('gen_msg_52'))
    // A customer's own user orders for that customer.
    const account = cAccountId || (shell.isPLOV ? Number(GetSetting('CustomerAccountId')) : 0)
    await ask(() => openDocument({ OrderReqId: Id, OrderTypeId: oTypeId, cAccountId: account, lines: itemdata }))
    // Read back from the opened document and not from oTypeId: a stored document brings its own
    // type, and a type of 0 has become an order.
    const type = order.orderReq.OrderTypeId
    products.itemInvFlt = productLimit(type)
    entry.reset()
    // The choices are emptied at once, since those of the previous type would otherwise show until
    // the new ones arrive below.
    setScreen({ tab: firstTab(), choices: [] })
    showOrder()
    setScreen({ choices: await choicesFor(type), fromWarehouse: await fromWarehouse(type) })
    const { selectedAccount } = order
    // Just for new documents that already have a customer. Stored documents and copies bring their
    // own lines, which the template must not add to.
    if (!Id && !itemdata && selectedAccount) await loadUsualLines(selectedAccount)
    if (!editWareId) return
    changeHeader({ cDistributorId: editWareId })
    // loadLines refuses a document that has an OrderReqId, so editWareId goes with an Id of 0.
    await loadLines({ from: 'warehouse', cWarehouseId: editWareId })
  }

  async function isNewOrder(menuId: string): Promise<void> {
    // A menu id that isn't in the table gives undefined, which becomes 0 in initOrder and opens an
    // order.
    const type = menuDocuments[menuId]
    if (type === documentType.credit) await tell(Lang.trans('Info'), Lang.trans('ord_msg_18'))
    await initOrder(0, type)
  }

  /** A document that can't be stored yet shows where to mend it; the toolkit says why. */
  async function orShowTab<T>(work: () => Promise<T>): Promise<T> {
    try {
      return await work()
    } catch (failure) {
      if (failure instanceof DocumentRefusal) {
        showTab(failure.problem.tab)
        // The refusal can come while another card is in front; the order screen has to be back
        // before the tab or the signature pad makes sense.
        if (main().ui.currentCard !== ZORRovo.Order) showOrder()
        if (failure.problem.needsSignature) sign()
      }
      // Thrown on after the tab is shown, so callers stop: save gives no closing notice, and
      // copyOrder doesn't replace the document.
      throw failure
    }
  }

  /** The customer signs what the document says now. */
  const sign = (): void => openSignature(() => touch(false))

  async function save(): Promise<void> {
    // Checked before saving, because the result is used for a notice afterwards. A problem that is
    // only told doesn't stop the save here, and its message takes the place of the approval
    // notice.
    const problem = verifyDocument()
    await orShowTab(() => saving(saveDocument))
    if (problem?.isOnlyTold) await tell(Lang.trans('Warning'), problem.message)
    else if (mustBeApproved() && !isYUT) await tell(Lang.trans('Warning'), Lang.trans('ord_msg_15').replace('{}', oTypeName(order.orderReq)))
  }

  const isOrderSaved = (_title: string, next: () => void): boolean => leaveDocument(save, next)
  // Other screens leave the document through the shell with the same question and the same save.
  shell.isOrderSaved = isOrderSaved

  /** Once the user has answered, the shell goes back by itself and finds nothing unsaved. */
  function mayLeave(): boolean {
    // The callback may run at once or after an answer. At once, isAsking is still false: isFree
    // becomes true, true is returned, and the caller goes on leaving. Later, false has already
    // been returned and isAsking is true, so the callback itself goes back. Without the two flags
    // the screen would go back twice or not at all.
    let isFree = false
    let isAsking = false
    leaveDocument(save, () => {
      isFree = true
      if (isAsking) main().ui.onUiBack()
    })
    isAsking = true
    return isFree
  }

  // The choices are passed as a function because they are replaced whenever a document is opened.
  const sending = createSending({ saving, orShowTab, save, choices: () => screen.choices })

  // Runs over a copy of the records, so that removing lines during the loop can't make it skip
  // one.
  const clearQty0 = (): void => { for (const { cItemXrefId, qty } of lines.records.slice()) if (!qty) removeLine(cItemXrefId) }

  return {
    screen, entry, showTab, initOrder, isNewOrder, mayLeave, isOrderSaved, chooseCustomer, enterAccount, startNewCustomer, showSearchProducts,
    save, sign, clearQty0, ...sending, orShowTab, typeText: () => oTypeName(order.orderReq),
    hasAccountTab: () => hasAccountTab(order.orderReq.OrderTypeId),
  }
}

export type OrderModel = ReturnType<typeof createOrder>
