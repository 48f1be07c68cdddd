import { createStore } from 'solid-js/store'
import { documentSearchBy, PAYMENTS, paymentSearchBy } from '../../database/documentCodes'
import { iZOR } from '../../database/iZOR'
import type { Search } from '../../database/models'
import { bGetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { isBOJ, isMerchandising, isQEL, isYUT, isZORPlus } from '../../framework/environment'
import { getNumber } from '../../framework/utilities'
import { addDays, dayAfter, localDay } from '../../framework/values'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang, type Phrase } from '../../lang/lang'
import { main } from '../../shell/main'
import { openDocumentOver } from '../../shell/openScreen'
import { askingOffice } from '../../sync/procedures'
import { createRequests, type Option } from '../../ui'
import { documentType, documentTypes } from '../documents/documentTypes'
import { getAllPOPending, getPOItemsToReceive, type PendingPOItem } from './purchaseOrders'

const EVERY_TYPE = 0

const namesInPlural: Record<number, Phrase> = { 1: 'Orders', 2: 'Invoices', 4: 'Credits', [PAYMENTS]: 'Payments' }

/**
 * The documents that this company makes on this device, and those that it holds from other times: what no type finds
 * could never be opened again.
 */
export function searchTypeOptions(held: number[] = []): Option[] {
  const keepsStock = iZOR.keepInventory()
  const countsStock = keepsStock || isYUT
  const movesStock = keepsStock && !isYUT
  const offered: { type: number; isShown: boolean }[] = [
    { type: documentType.credit, isShown: !isZORPlus && iZOR.CreditMemoEnabled() },
    { type: documentType.eOrder, isShown: iZOR.showActivityEOrder() },
    { type: documentType.invoice, isShown: iZOR.createInvoices() },
    { type: documentType.order, isShown: iZOR.enableOrders() },
    { type: documentType.quote, isShown: iZOR.createQuote() },
    { type: PAYMENTS, isShown: bGetSetting('AcceptPayments') },
    { type: documentType.rma, isShown: iZOR.createRMA() },
    { type: documentType.suggestedOrder, isShown: isMerchandising() },
    { type: documentType.physicalCount, isShown: countsStock },
    { type: documentType.purchase, isShown: countsStock },
    { type: documentType.receive, isShown: countsStock },
    { type: documentType.transfer, isShown: !isMerchandising() && iZOR.createInvoices() },
    { type: documentType.transferFree, isShown: movesStock && iZOR.isInventoryManager() },
    { type: documentType.transferReimburse, isShown: movesStock },
    { type: documentType.transferSale, isShown: movesStock },
    { type: documentType.transferSwap, isShown: movesStock },
  ]
  return offered
    .filter(({ type, isShown }) => isShown || held.includes(type))
    .map(({ type }) => ({ value: type, label: Lang.trans(namesInPlural[type] ?? documentTypes[type].name) }))
}

export function searchForOptions(type: number = documentType.order): Option[] {
  // Under reference numbers the account's own number is the one that users know as "Account#".
  const byRefNumber = iZOR.showRefNumber()
  const { account, accountRefNumber } = documentSearchBy
  const [visible, other] = byRefNumber ? [accountRefNumber, account] : [account, accountRefNumber]
  const otherLabel = byRefNumber ? Lang.trans('ZORAccountNo') : `${Lang.trans('Account')} ${Lang.trans('RefNo')}`
  const options: (Option & { isShown?: boolean })[] = [
    { value: documentSearchBy.all, label: Lang.trans('All') },
    { value: visible, label: Lang.trans('AccountNo') },
    { value: other, label: otherLabel, isShown: !bGetSetting('HidecAccountId') },
    { value: documentSearchBy.companyName, label: Lang.trans('Company') },
    { value: documentSearchBy.orderId, label: Lang.trans('zor_cen_ordno') },
    { value: documentSearchBy.invoiceId, label: Lang.trans('InvoiceNo') },
    { value: documentSearchBy.refNumber, label: Lang.trans('ReferenceNo') },
    { value: documentSearchBy.documentId, label: Lang.trans('ordReqNo') },
  ]
  const isSearched = (code: number): boolean => type !== PAYMENTS || paymentSearchBy.includes(code)
  return options.filter(({ value, isShown = true }) => isShown && isSearched(Number(value)))
}

/** What users mostly look for in their edition, where it is offered. */
function firstType(): number {
  const types = searchTypeOptions().map(({ value }) => Number(value))
  const sellsFromStock = (isQEL || isBOJ) && iZOR.keepInventory()
  const usual = isYUT ? documentType.physicalCount : sellsFromStock ? documentType.invoice : documentType.order
  return [usual, documentType.invoice].find((type) => types.includes(type)) ?? types[0] ?? 0
}

const firstDays = () => ({ startDate: localDay(), endDate: localDay(addDays(1)) })

const firstForm = () => ({
  type: firstType(),
  ...firstDays(),
  isPending: false,
  filterBy: documentSearchBy.all as number,
  text: '',
})

type Form = ReturnType<typeof firstForm>

/** Lists the documents of this device, or for whoever receives goods the office's purchase orders. */
export function createDocumentSearch() {
  const [search, setSearch] = createStore({
    form: firstForm(),
    isFormOpen: false,
    isSearched: false,
    isRemote: false,
    /** The rows on show are payments, whatever the form says by now. */
    hasPayments: false,
    /** The types of which the device holds documents. */
    held: [] as number[],
  })
  const { ask } = createRequests()
  const store = ZORRovo.SearchStore!
  let picked: ((items: PendingPOItem[]) => unknown) | undefined
  let proposed = firstDays()
  let before = firstForm()

  async function openForm(): Promise<void> {
    before = { ...search.form }
    setSearch({ isFormOpen: true })
    setSearch({ held: await handleRequest('getHeldTypes') })
  }
  /** The list answers to what was searched for, and to nothing else that was typed. */
  const cancelForm = (): void => setSearch({ isFormOpen: false, form: before })
  const enter = (values: Partial<Form>): void => setSearch('form', values)
  function proposeToday(): void {
    proposed = firstDays()
    enter(proposed)
  }
  function reset(): void {
    setSearch({ form: firstForm() })
    proposeToday()
  }
  const chooseFilterBy = (filterBy: number): void => enter({ filterBy, text: '' })
  function chooseType(type: number): void {
    enter({ type })
    if (type === PAYMENTS && !paymentSearchBy.includes(search.form.filterBy)) chooseFilterBy(documentSearchBy.all)
  }

  async function run(type = search.form.type): Promise<void> {
    const { startDate, endDate, isPending, filterBy, text } = search.form
    const found = search.isRemote
      ? await ask(() => getAllPOPending(startDate, endDate), askingOffice)
      : await ask<Search[]>(() => handleRequest(type === PAYMENTS ? 'searchPayments' : 'searchOrders', {
          OrderTypeId: type, filterBy, filterValue: text.trim(), startDate, endDate: dayAfter(endDate, 1), isPending,
        }))
    store.load(found)
    setSearch({ hasPayments: !search.isRemote && type === PAYMENTS })
  }

  async function startSearch(): Promise<void> {
    setSearch({ isFormOpen: false })
    await run()
    setSearch({ isSearched: true })
  }

  /** Rows of the office's orders must never be taken for documents of the device, nor the other way round. */
  function setMode(isRemote: boolean): void {
    if (isRemote !== search.isRemote) {
      store.clear()
      setSearch({ isSearched: false })
    }
    setSearch({ isRemote })
  }

  /** The app may run for days: whoever chose none would miss what was written today. */
  function followToday(): void {
    const { startDate, endDate } = search.form
    if (startDate === proposed.startDate && endDate === proposed.endDate) proposeToday()
  }

  /** A driver's round: all documents of the day, until they have searched for others and found some. */
  async function showRound(): Promise<void> {
    setMode(false)
    followToday()
    if (search.isSearched) {
      await run()
      if (store.count) return
      reset()
      setSearch({ isSearched: false })
    }
    await run(EVERY_TYPE)
  }

  /** Each time the card is shown. An opener that wants purchase orders says so right afterwards. */
  async function activate(): Promise<void> {
    setMode(false)
    picked = undefined
    main().showSecondButton(Lang.trans('Search'), openForm)
    followToday()
    // Documents come and go while the list is out of sight.
    if (search.isSearched) await run()
    if (!store.count) await openForm()
  }

  async function pickPurchaseOrder(next: (items: PendingPOItem[]) => unknown): Promise<void> {
    main().switchCards(ZORRovo.SearchResult, Lang.trans('Search'))
    setMode(true)
    picked = next
    await startSearch()
  }

  async function openDocument({ OrderReqId, OrderTypeId, cAccountId }: Search): Promise<void> {
    const own = main().ui.currentCard
    const title = Lang.trans('Search')
    const document = {
      OrderReqId: Number(OrderReqId), OrderTypeId: Number(OrderTypeId), cAccountId: Number(cAccountId),
    }
    await openDocumentOver(() => main().showBackButton(title, () => main().switchCards(own, title)), document)
  }

  async function openPayment({ OrderReqId }: Search): Promise<void> {
    const screen = await load('PaymentEdit')
    // Changed or taken back, it stands otherwise in the list.
    if (await screen.initPayment({ cPaymentId: Number(OrderReqId) })) await run()
  }

  async function searchListTap(row: Search): Promise<void> {
    if (!search.isRemote) return search.hasPayments ? openPayment(row) : openDocument(row)
    const items = await ask(() => getPOItemsToReceive(Number(row.OrderReqId)), askingOffice)
    const next = picked
    main().ui.onUiBack()
    await next?.(items)
  }

  const total = (): number => store.records.reduce((sum, { totalAmount }) => sum + Number(getNumber(totalAmount)), 0)

  return {
    search, rows: () => store.records, total, openForm, cancelForm, reset, enter, chooseType, chooseFilterBy,
    startSearch, showRound, activate, pickPurchaseOrder, searchListTap,
  }
}

export type DocumentSearchModel = ReturnType<typeof createDocumentSearch>
