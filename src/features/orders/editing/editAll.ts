/*
 * Runs the card on which all lines of the open document are changed, sorted, paged and narrowed to
 * one rack. The lines themselves belong to the document: sorting reorders them there, while the
 * store made here holds only how they are shown. Opening the card first checks whether the
 * remembered sorting still holds, then sets up the way back, which returns to the order and saves.
 * Activation looks up the racks afresh and, if the setting asks for it, offers another customer's
 * prices for comparison.
 */
import { createStore, reconcile } from 'solid-js/store'
import { formatPrice } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { pagerSize } from '../../../database/settings'
import { handleRequest } from '../../../framework/commands'
import { isMerchandising } from '../../../framework/environment'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { main } from '../../../shell/main'
import { askText, createRequests, inform, popUpOptionsShow } from '../../../ui'
import { orderTitle } from '../../documents/documentTitle'
import { documentStatus, documentType } from '../../documents/documentTypes'
import { isFreeGoods } from '../../documents/specials'
import type { Line } from '../../documents/types'
import { showOrder } from '../document/cards'
import { order, typeIs } from '../document/document'
import { saveChanges } from '../saving/saving'
import { changeUnit } from '../lines/lineChanges'
import { mayChangeUnit, unitChoices } from '../lines/lineEditing'
import { createPaging } from '../lines/linePaging'
import { lines } from '../document/lines'
import { createPricePickers } from '../prices/pricePickers'

/**
 * These are names of line fields, since byField reads the values straight from the line by them.
 */
type SortField = 'code' | 'name' | 'qty' | 'qty1' | 'H1' | 'deptCode' | 'itemlinenumber'

interface SortChoice {
  Id: number
  field: SortField
  name: string
}

/**
 * Built anew at each call, because the labels follow the language and the fifth field follows the
 * type of the open document.
 */
const sortFields = (): [SortField, name: string][] => [
  ['code', Lang.trans('Code')], ['name', Lang.trans('Name')], ['qty', Lang.trans('Qty')],
  ['qty1', Lang.trans('Qty_H1')],
  typeIs(documentType.suggestedOrder) ? ['deptCode', Lang.trans('Dept')] : ['H1', Lang.trans('Date_H1')],
  ['itemlinenumber', Lang.trans('Line Number')],
]
/**
 * The Id is merely the place in the list and marks the current choice in the popup. The field is
 * what gets remembered.
 */
const sortChoices = (): SortChoice[] => sortFields().map(([field, name], Id) => ({ Id, field, name }))

/** Codes sort as people read them: 9 before 10. */
const compare = (a: unknown, b: unknown): number =>
  typeof a === 'number' && typeof b === 'number'
    ? a - b
    : String(a ?? '').localeCompare(String(b ?? ''), undefined, { numeric: true })

/** Unsaved lines count down from 0, stored ones up. */
const entryOf = ({ cItemXrefId }: Line): number => Math.abs(cItemXrefId)

/** Loaded lines, a count's for one, may all have the same number: those stand as they came. */
const byField = (field: SortField, isDescending = false) => (a: Line, b: Line): number => {
  // Equal line numbers fall back on the entry: ids -1, -2 and -3 with the same number stand as 1,
  // 2, 3, and descending as 3, 2, 1. Ties in another field give 0.
  const difference = compare(a[field], b[field]) || (field === 'itemlinenumber' ? entryOf(a) - entryOf(b) : 0)
  return isDescending ? -difference : difference
}

/** All lines of the open document in one list, to change them one after the other. */
export function createEditAll() {
  const [list, setList] = createStore({
    sortField: undefined as SortField | undefined, sortLabel: '', isDescending: false,
    /** Another customer's prices, by item. */
    comparePrices: {} as Record<number, string>,
    /** The racks that the lines were taken from, and the one that is shown; 0 for all. */
    racks: [] as { Id: number; name: string }[],
    rack: 0,
  })
  const { ask, save } = createRequests()
  // An empty misc counts as 0 here, so rack 0 must not be looked up this way: the paging skips the
  // filter for it.
  const isOnRack = ({ misc }: Line, rack: number): boolean => Number(misc) === rack
  const paging = createPaging(pagerSize, () =>
    list.rack ? lines.records.filter((line) => isOnRack(line, list.rack)) : lines.records)

  // Sorts once, when asked. A quantity that changes afterwards moves no line, so nobody loses the
  // line being worked on. The paging starts over because its page now holds other lines.
  function sortBy({ field, name }: Pick<SortChoice, 'field' | 'name'>, isDescending: boolean): void {
    setList({ sortField: field, sortLabel: name, isDescending })
    lines.sort(byField(field, isDescending))
    paging.restart()
  }

  /** The buttons say how the lines stand, and another document's lines stand otherwise. */
  function forgetOldOrder(): void {
    // Compares neighbours by the remembered field and direction; equal ones pass. Given goods are
    // left out, as they stand behind their own line: 5, 20, 2 given, 20 still counts as sorted by
    // quantity. Fewer than two lines prove no order, so the label goes then too. The lines
    // themselves aren't moved.
    const { sortField, isDescending } = list
    const inOrder = sortField && byField(sortField, isDescending)
    const records = lines.records.filter((line) => !isFreeGoods(line))
    if (inOrder && records.length > 1 && records.every((line, index) =>
      !index || inOrder(records[index - 1], line) <= 0)) return
    setList({ sortField: undefined, sortLabel: '', isDescending: false })
  }

  async function showSortOptions(): Promise<void> {
    const choices = sortChoices()
    const chosen = await popUpOptionsShow(choices, choices.find(({ field }) => field === list.sortField)?.Id)
    // The whole choice is tested, not its Id, which is 0 for the first field. Without a choice the
    // lines stay as they are.
    if (chosen) sortBy(chosen, list.isDescending)
  }

  /** Unsorted lines stand as they were entered. */
  const turnDirection = (): void =>
    sortBy(sortChoices().find(({ field }) => field === (list.sortField ?? 'itemlinenumber'))!, !list.isDescending)

  async function showUMOptions(line: Line): Promise<void> {
    if (!mayChangeUnit(line)) return
    const chosen = await popUpOptionsShow(unitChoices(), line.cUnitTypeId)
    if (chosen) changeUnit(line, chosen.Id)
  }

  async function comparePrices(): Promise<void> {
    const refNumber = await askText(Lang.trans('AccountNo'), Lang.trans('Please enter a customer number:'))
    // Null means that the user cancelled: prices shown before stay.
    if (refNumber === null) return
    const prices = await ask(() => handleRequest('getCustomerPrices', { refNumber: refNumber.trim() }))
    // A plain object would be merged into the store and leave the former customer's prices
    // standing for items that this one lacks; reconcile removes them. The price arrives in the
    // field named code.
    setList('comparePrices', reconcile(Object.fromEntries(prices.map(({ Id, code }) => [Id, formatPrice(code)]))))
    // Prices may have come for other items only, so the lines decide whether anything was found.
    if (!lines.records.some(({ cItemId }) => list.comparePrices[cItemId])) await inform(Lang.trans('no_rec_fnd'))
  }

  /** Lines that come from a store's racks name theirs, and are numbered by their places on it. */
  async function findRacks(): Promise<void> {
    // Reset before the checks below, so that a rack chosen earlier can't hide lines when no racks
    // are looked up.
    setList({ racks: [], rack: 0 })
    const { cAccountId } = order.orderReq
    if (!isMerchandising() || cAccountId <= 0) return
    const racks = await handleRequest('getActivityRackXrefByaId', cAccountId)
    // A rack is offered only if at least one line stands on it, so picking it doesn't show an
    // empty list.
    setList({ racks: racks.filter(({ Id }) => lines.records.some((line) => isOnRack(line, Id))) })
  }

  async function chooseRack(): Promise<void> {
    const all = { Id: 0, name: Lang.trans('All'), look: 'danger' } as const
    const choice = await popUpOptionsShow([all, ...list.racks], list.rack)
    if (!choice) return
    setList({ rack: choice.Id })
    // On a rack the line number is the place, so places 13 and 11 show as 11, 13. All lines are
    // sorted, also those that the rack leaves out, and the direction stays.
    sortBy({ field: 'itemlinenumber', name: Lang.trans('Line Number') }, list.isDescending)
  }

  async function activate(): Promise<void> {
    // This has to come before the racks are awaited, or the button would appear only after the
    // answer.
    if (iZOR.showReasonCodes()) main().showThirdButton(Lang.trans('Compare Price'), comparePrices)
    await findRacks()
  }

  function title(): string {
    const { selectedAccount, orderReq } = order
    return iZOR.showOrderCustomerTitle() && selectedAccount
      ? `[${selectedAccount.refNumber}] ${selectedAccount.name}`
      : orderTitle(orderReq)
  }

  // Also handed to the line editor as its way back, so the title is worked out again on each
  // return.
  const show = (): void => main().switchCards(ZORRovo.OrderEditList, title())

  /** What was changed on a stored document is stored on the way out. */
  async function leave(): Promise<void> {
    // The order is shown first, so the user doesn't wait on this card for the saving to finish.
    showOrder()
    await saveChanges((work) => save(work, undefined, { message: Lang.trans('Updating') }))
  }

  function editAllItems(): void {
    const { OrderTypeId, cStatusId } = order.orderReq
    if (OrderTypeId === documentType.invoice && cStatusId === documentStatus.approved) return
    // The second of two quick taps would need a second way back.
    if (main().ui.currentCard === ZORRovo.OrderEditList) return
    // As above, a plain empty object would merge nothing and leave the old prices in place.
    setList('comparePrices', reconcile({}))
    forgetOldOrder()
    paging.restart()
    main().showBackButton(Lang.trans('Done'), leave)
    show()
  }

  async function openLine(line: Line): Promise<void> {
    const editor = await load('OrderItemXref')
    // The user may have left the card while the editor was loading; it must not open over another
    // one then.
    if (main().ui.currentCard !== ZORRovo.OrderEditList) return
    editor.openItemXref(line, show)
  }

  return {
    list, paging, showSortOptions, turnDirection, chooseRack, showUMOptions, activate, editAllItems, openLine,
    pickers: createPricePickers(),
  }
}

export type EditAll = ReturnType<typeof createEditAll>
