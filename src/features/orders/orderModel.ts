import { createStore } from 'solid-js/store'
import { iZOR } from '../../database/iZOR'
import { accountIdOf } from '../../database/newAccounts'
import { GetSetting } from '../../database/settings'
import { isYUT } from '../../framework/environment'
import { onNewDay } from '../../framework/followToday'
import { pause } from '../../framework/pause'
import { fill } from '../../framework/values'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { shell } from '../../shell/state'
import { guardWork } from '../../shell/unsavedWork'
import { beginSearch, createRequests, inform, runAction, warn, type CardRecord } from '../../ui'
import { checkBeginning } from '../../shell/rights'
import { mustClockInFirst } from '../clock/clockInFirst'
import { oTypeName } from '../documents/documentTitle'
import { documentType, firstTab, hasAccountTab } from '../documents/documentTypes'
import type { DocumentProblem, Line } from '../documents/types'
import { products } from '../products/state'
import { createAccountModel } from './accountModel'
import { editAllLines, showOrder } from './document/cards'
import { isStored, verifyDocument } from './saving/checks'
import { hasLostSignature, isUnsaved, openType, order, revision, touch, typeIs } from './document/document'
import { choicesFor, fromWarehouse, productLimit, type DocumentChoice } from './document/documentChoices'
import { followDay } from './saving/firstDates'
import { leaveDocument } from './saving/leaving'
import { lendDocument, loadLines, openDocument } from './saving/opening'
import { printDocument } from './saving/printing'
import { DocumentRefusal, saveDocument } from './saving/saving'
import { checkSignature, createSending, mustBeApproved, sign } from './saving/sending'
import { inTurn } from './document/turns'
import { reopenUnsaved } from './saving/unsavedDocument'
import { createItemEntry } from './lines/itemEntryModel'
import { settleInvoice } from './lines/lineSpecials'
import { lines } from './document/lines'
import type { DocumentOfVisit, DocumentToOpen, WayBack } from './screens'

export type OrderTab = DocumentProblem['tab']

/** The new document that an item of the home menu stands for. */
const menuDocuments: Record<string, number> = {
  NewOrder: documentType.order, NewInvoice: documentType.invoice, NewQuote: documentType.quote,
  NewCredit: documentType.credit, NewRMA: documentType.rma, NewTransfer: documentType.transfer,
  Receive: documentType.receive, NewCount: documentType.physicalCount,
}

/** Whoever still waits then sees the items without their lines: a tab that shows another one looks broken. */
const LONGEST_FILLING = 1000

/** What the order screen does, whatever the type of the open document. */
export function createOrder() {
  const [screen, setScreen] = createStore({
    tab: 'account' as OrderTab, choices: [] as DocumentChoice[], fromWarehouse: '', accountNumber: '',
    /** Counts the documents that were opened. */
    opening: 0,
    /** While a picked customer's usual lines are loaded, unless that takes long. */
    isFilling: false,
  })
  const { ask, save: saving } = createRequests()

  function showTab(tab: OrderTab): void {
    setScreen({ tab })
    // Nobody reads a total that isn't the final one.
    if (tab === 'total') runAction(settleInvoice)
  }
  const entry = createItemEntry(showTab)
  onNewDay(() => runAction(() => inTurn(followDay)))

  products.documentInHand = () => {
    const { cAccountId, OrderTypeId, cDistributorId } = order.orderReq
    return { cAccountId, OrderTypeId, selectedDistId: OrderTypeId === documentType.eOrder ? cDistributorId : undefined }
  }

  products.quantities = () => (order.bReadOnly ? undefined : entry.quantities)

  /** Whatever list was opened on its behalf has nothing more to pick. */
  const comeBack = (): void => {
    shell.callbackfn = null
    showOrder()
  }

  /** Opens a list on the document's behalf; its back button leads here again, and so does a pick. */
  async function pickFrom(
    name: 'Customers' | 'Products',
    title: string,
    picked: NonNullable<typeof shell.callbackfn>,
  ): Promise<void> {
    const list = await load(name)
    if (main().ui.currentCard !== ZORRovo.Order) return
    shell.callbackfn = (record) => {
      main().ui.onUiBack()
      return picked(record)
    }
    main().switchCards(list, title)
    main().showBackButton(Lang.trans('Done'), comeBack)
    beginSearch(list)
  }

  /** Scans become lines from the first moment on, and whoever taps another tab meanwhile stays there. */
  async function showItems(fill: () => Promise<void>): Promise<void> {
    setScreen({ tab: 'items', isFilling: true })
    const filled = fill()
    try {
      await Promise.race([filled, pause(LONGEST_FILLING)])
    } finally {
      setScreen({ isFilling: false })
    }
    await filled
  }

  const { loadUsualLines, ...accountChoice } = createAccountModel({ ask, pickFrom, showItems })

  async function showSearchProducts(): Promise<void> {
    if (!(await entry.checkDistSelected())) return
    await entry.addScanned()
    await pickFrom('Products', Lang.trans('Products'), (product) => product?.code && entry.pick(product))
  }

  async function fillScreen(open: () => Promise<void>): Promise<void> {
    const [choices, from] = await ask(async () => {
      await open()
      return Promise.all([choicesFor(order.orderReq), fromWarehouse(openType())])
    })
    const { OrderTypeId: type, cAccountId: customer } = order.orderReq
    products.itemInvFlt = productLimit(type)
    entry.reset()
    setScreen({
      tab: firstTab(type, customer > 0), choices, fromWarehouse: from, accountNumber: '', opening: screen.opening + 1,
    })
  }

  async function showDocument(open: () => Promise<void>, leadBack?: WayBack): Promise<void> {
    await fillScreen(open)
    leadBack?.()
    comeBack()
  }

  const record: CardRecord = {
    whose: () => order.orderReq.cAccountId,
    lend() {
      const whatIsOther = lendDocument()
      return async () => {
        const other = whatIsOther()
        if (other) await fillScreen(() => openDocument(other))
      }
    },
  }

  /** Tells whoever can't begin a document, before they give up another one for it. */
  async function isRefused({ OrderReqId, OrderTypeId }: DocumentToOpen): Promise<boolean> {
    if (!OrderReqId) checkBeginning(OrderTypeId || documentType.order)
    return mustClockInFirst()
  }

  async function openOver(leadBack: WayBack | undefined, document: DocumentToOpen): Promise<void> {
    if (await mustClockInFirst()) return
    // A customer's own user orders for that customer.
    const cAccountId = document.cAccountId || (shell.isPLOV ? Number(GetSetting('CustomerAccountId')) : 0)
    await showDocument(() => openDocument({ ...document, cAccountId }), leadBack)
    if (!document.OrderReqId && !document.lines && order.selectedAccount) await loadUsualLines(order.selectedAccount)
    if (document.warehouse) await countWarehouse(document.warehouse)
  }

  const initOrder = (document: DocumentToOpen): Promise<void> => openOver(undefined, document)

  async function openInVisit(leadBack: WayBack, document: DocumentOfVisit): Promise<void> {
    const { OrderReqId, OrderTypeId, cAccountStartEndTimeId: visit, chain, scanned, items, cAccountId } = document
    await showDocument(() => openDocument({ ...document, visit }), leadBack)
    if (OrderReqId) return
    if (scanned === 'racks') {
      await loadLines({ from: 'racks', visit, cAccountId })
      return editAllLines()
    }
    // Otherwise scans ask whether a product has its tag, and nobody wants one of each that has.
    const isCounted = iZOR.showActivityScanQty()
    if (OrderTypeId === documentType.suggestedOrder && !(scanned && isCounted)) {
      return loadLines({ from: 'suggestion', visit, chain, items })
    }
    const follows = OrderTypeId === documentType.order || (scanned && OrderTypeId !== documentType.eOrder)
    if (isCounted && follows) {
      await loadLines({ from: 'visit', visit, OrderTypeId })
    }
    if (!lines.count && order.selectedAccount) await loadUsualLines(order.selectedAccount)
  }

  /** A count starts with what the ledger says, all in one list. */
  async function countWarehouse(cWarehouseId: number): Promise<void> {
    await loadLines({ from: 'warehouse', cWarehouseId })
    if (!lines.count) return showTab('items')
    await editAllLines()
  }

  /** Leads to the visit that the document was opened in, while that goes on. */
  async function wayToVisit(): Promise<WayBack | undefined> {
    const [cAccountId, cActivityGroupId] = iZOR.activityInProgress().split('|').map(Number)
    if (!order.orderReq.accountStartEndTimeId || accountIdOf(order.orderReq) !== cAccountId) return undefined
    const { title, goBack } = await (await load('Activity')).returnFromDocument({ cAccountId, cActivityGroupId })
    return () => main().showBackButton(title, goBack)
  }

  async function resume(): Promise<void> {
    let leadBack: WayBack | undefined
    const reopen = async (): Promise<void> => {
      await reopenUnsaved()
      leadBack = await wayToVisit()
    }
    await showDocument(reopen, () => leadBack?.())
    // The start of the app goes on while the user reads this.
    if (order.bReadOnly) void warn(Lang.trans('ordix_msg_1'))
  }

  const isMenuRefused = (menuId: string): Promise<boolean> => isRefused({ OrderTypeId: menuDocuments[menuId] })

  async function isNewOrder(menuId: string): Promise<void> {
    const type = menuDocuments[menuId]
    if (type === documentType.credit) await inform(Lang.trans('ord_msg_18'))
    await initOrder({ OrderTypeId: type })
  }

  /** A document that can't be stored yet shows where to mend it; the toolkit says why. */
  async function orShowTab<T>(work: () => Promise<T>): Promise<T> {
    try {
      return await work()
    } catch (failure) {
      if (failure instanceof DocumentRefusal) {
        showTab(failure.problem.tab)
        main().goBackTo(ZORRovo.Order!)
        if (main().ui.currentCard !== ZORRovo.Order) comeBack()
        if (failure.problem.needsSignature) await sign()
      }
      throw failure
    }
  }

  async function save(): Promise<void> {
    if (entry.hasScanned()) await entry.addScanned()
    const problem = verifyDocument()
    if (hasLostSignature()) await orShowTab(checkSignature)
    await orShowTab(() => saving(saveDocument))
    const name = oTypeName(order.orderReq)
    const isReminded = mustBeApproved() && (!isYUT || typeIs(documentType.invoice))
    if (problem?.isOnlyTold) {
      showTab(problem.tab)
      await warn(problem.message)
    } else if (isReminded) await warn(fill(Lang.trans('ord_msg_15'), name))
    if (iZOR.isMorv()) await inform(fill(Lang.trans('{} Saved!'), name))
  }

  function leave(next: () => void): Promise<void> {
    // Leaving waits for its turn.
    runAction(entry.addScanned)
    return leaveDocument({ save, checkSignature: () => orShowTab(checkSignature) }, next)
  }

  const opens = guardWork({ screens: ['Order'], openedBy: 'Order', leave })

  /** Whoever finds the document in hand in a list finds it with what was changed. */
  const comesBack = (
    leadBack: WayBack | undefined, { OrderReqId }: DocumentToOpen,
  ): false | (() => void) => !!OrderReqId && OrderReqId === order.orderReq.OrderReqId && isUnsaved() && (() => {
    leadBack?.()
    comeBack()
  })

  const printOrder = (form?: number): Promise<void> => printDocument(() => orShowTab(() => saving(saveDocument)), form)

  const sending = createSending({ saving, orShowTab, save })

  /** In a count, 0 may be what was found. */
  function clearQty0(): void {
    const { OrderTypeId } = order.orderReq
    const isFound = (line: Line): boolean => OrderTypeId === documentType.physicalCount && isStored(line, OrderTypeId)
    const rest = lines.records.filter((line) => line.qty || isFound(line))
    // At once: a template's list has hundreds of them.
    lines.replace(rest)
    // Of an untouched template nothing is left to be saved.
    if (rest.length) touch(false)
    else revision.current++
  }

  return {
    screen, entry, record, ...accountChoice, showTab, initOrder, openOver, openInVisit, isNewOrder, isRefused,
    resume, leave,
    /** For other rooms. */
    openers: {
      openOver: opens(openOver, { comesBack, isRefused: (_, document) => isRefused(document) }),
      openInVisit: opens(openInVisit, { comesBack }),
      isNewOrder: opens(isNewOrder),
      isMenuRefused,
    },
    showSearchProducts, typeAccount: (accountNumber: string): void => setScreen({ accountNumber }),
    save, printOrder, clearQty0, ...sending, orShowTab,
    hasAccountTab: () => hasAccountTab(openType()),
  }
}

export type OrderModel = ReturnType<typeof createOrder>
