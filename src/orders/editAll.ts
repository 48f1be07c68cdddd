/*
 * Runs the list in which all lines of the open document are changed one after the other.
 * `editAllItems` opens it and hands `leave` to the back button, which returns to the order and
 * saves. The lines stay in the shared `lines`, so sorting, unit changes and deletions act on the
 * document itself. Only the page, the sort choice and the compared prices are kept here, and the
 * rows on show are worked out from them and from `lines`.
 */
import { createStore, reconcile } from 'solid-js/store'
import { formatMoney } from '../database/formats'
import { iZOR } from '../database/iZOR'
import { GetSetting } from '../database/settings'
import { handleRequest } from '../framework/commands'
import { load, ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { askText, createRequests, popUpOptionsShow } from '../ui'
import { order } from './document'
import { documentStatus, documentType } from './documentTypes'
import { changeUnit, deleteLine, mayChangeUnit, unitChoices } from './lineEditing'
import { lines } from './lines'
import { orderTitle } from './orderTitle'
import { createPricePickers } from './pricePickers'
import { saveChanges } from './saving'
import type { Line } from './types'

/**
 * Up to `size` lines make one page. Beyond that the first page holds `size - 1`, so a full
 * multiple needs one more page: 100 lines by 50 are 49, 50 and 1. `size` must be above zero.
 */
export const pagesOf = (count: number, size: number): number => (count > size ? Math.floor(count / size) + 1 : 1)

/** The first page is a line shorter than the others. */
export function linesOfPage<T>(all: readonly T[], page: number, size: number): readonly T[] {
  // A single page is given whole. Sliced like the others, a list of exactly 50 would lose its last
  // line.
  if (pagesOf(all.length, size) === 1) return all
  const start = (page - 1) * size
  // Page 2 of 120 by 50 starts at 50 and takes indexes 49 to 98. The `Math.max` is for page 1,
  // where a start of -1 would count from the end of the list.
  return all.slice(Math.max(start - 1, 0), start + size - 1)
}

type SortField = 'code' | 'name' | 'qty' | 'qty1' | 'H1' | 'itemlinenumber'

/**
 * The Ids are positions from 0 on, so Code has the Id 0, and "nothing chosen yet" has to be
 * undefined rather than 0.
 */
export const sortChoices = (): { Id: number; field: SortField; name: string }[] => ([
  ['code', Lang.trans('Code')], ['name', Lang.trans('Name')], ['qty', Lang.trans('Qty')], ['qty1', Lang.trans('Qty_H1')],
  ['H1', Lang.trans('Date_H1')], ['itemlinenumber', 'Line Number'],
] as const).map(([field, name], Id) => ({ Id, field, name, sortfld: String(Id) }))

/** Codes sort as people read them: 9 before 10. */
export const byField = (field: SortField, isDescending = false) => (a: Line, b: Line): number => {
  // Missing values compare as empty text. The local `order` hides the imported document head
  // inside this function.
  const order = String(a[field] ?? '').localeCompare(String(b[field] ?? ''), undefined, { numeric: true })
  return isDescending ? -order : order
}

/** All lines of the open document in one list, to change them one after the other. */
export function createEditAll() {
  const [list, setList] = createStore({
    page: 1, sortField: undefined as SortField | undefined, sortLabel: '', isDescending: false,
    /** Another customer's prices, by item. */
    comparePrices: {} as Record<number, string>,
  })
  const { ask, save } = createRequests()
  // Looked up at each use, not once when the model is created.
  const main = () => ZORRovo.Main!

  // A missing, zero or non-numeric setting falls back to 50, which also keeps `pagesOf` from
  // dividing by zero.
  const pageSize = (): number => Number(GetSetting('pagerSize')) || 50
  const totalPages = (): number => pagesOf(lines.count, pageSize())
  /** Deleted lines may have taken the last page with them. */
  const page = (): number => Math.min(list.page, totalPages())
  const rows = (): readonly Line[] => linesOfPage(lines.records, page(), pageSize())

  // Counts from the page on show, not from `list.page`, which may lie beyond the end after
  // deletions: with 5 remembered and 3 pages left, a step back leads to 2. Steps past either end
  // do nothing.
  function turnPage(step: 1 | -1): void {
    const next = page() + step
    if (next >= 1 && next <= totalPages()) setList({ page: next })
  }

  // Sorts the document's own lines, not a copy for this list. It goes back to page 1 because the
  // page on show now holds other lines. Without a chosen field only the page changes.
  function sort(): void {
    if (list.sortField) lines.sort(byField(list.sortField, list.isDescending))
    setList({ page: 1 })
  }

  async function showSortOptions(): Promise<void> {
    const choices = sortChoices()
    const chosen = await popUpOptionsShow(choices, choices.find(({ field }) => field === list.sortField)?.Id)
    if (!chosen) return
    // Must come before `sort`, which reads the field from the store.
    setList({ sortField: chosen.field, sortLabel: chosen.name })
    sort()
  }

  // With no field chosen yet the direction is only remembered, and applies once a field is picked.
  function turnDirection(): void {
    setList({ isDescending: !list.isDescending })
    sort()
  }

  async function showUMOptions(line: Line): Promise<void> {
    if (!mayChangeUnit(line)) return
    const chosen = await popUpOptionsShow(unitChoices(), line.cUnitTypeId)
    if (chosen) changeUnit(line, chosen.Id)
  }

  async function comparePrices(): Promise<void> {
    const refNumber = await askText(Lang.trans('AccountNo'), 'Please enter a customer number:')
    // Null means the question was given up. An empty answer is still sent.
    if (refNumber === null) return
    const prices = await ask(() => handleRequest('getCustomerPrices', { refNumber: refNumber.trim() }))
    // `reconcile` replaces the whole table. A plain object would be merged into the old one, and
    // items without a price for this customer would keep the previous customer's. The price
    // arrives in the field `code`.
    setList('comparePrices', reconcile(Object.fromEntries(prices.map(({ Id, code }) => [Id, formatMoney(code)]))))
  }

  function activate(): void {
    setList({ page: 1 })
    if (iZOR.showReasonCodes()) main().showThirdButton('Compare Price', comparePrices)
  }

  function title(): string {
    const { selectedAccount, orderReq } = order
    return iZOR.showOrderCustomerTitle() && selectedAccount ? `[${selectedAccount.refNumber}] ${selectedAccount.name}` : orderTitle(orderReq)
  }

  // Also handed to the line editor as its way back, so the title is worked out anew on return.
  const show = (): void => main().switchCards(ZORRovo.OrderEditList, title())

  /** What was changed on a stored document is stored on the way out. */
  async function leave(): Promise<void> {
    main().switchCards(ZORRovo.Order, orderTitle(order.orderReq))
    await save(saveChanges)
  }

  function editAllItems(): void {
    const { OrderTypeId, cStatusId } = order.orderReq
    // An approved invoice does not open for changes, and the user gets no message.
    if (OrderTypeId === documentType.invoice && cStatusId === documentStatus.approved) return
    // Prices compared on an earlier visit are emptied. `{}` without `reconcile` would merge
    // nothing in and leave them all.
    setList('comparePrices', reconcile({}))
    main().showBackButton(Lang.trans('Done'), leave)
    show()
  }

  async function openLine({ cItemXrefId }: Line): Promise<void> {
    const editor = await load('OrderItemXref')
    // The editor loads asynchronously. If the user has gone to another card meanwhile, it must not
    // open on top of that.
    if (main().ui.currentCard !== ZORRovo.OrderEditList) return
    editor.openItemXref(cItemXrefId, show)
  }

  return {
    list, rows, page, totalPages, turnPage, showSortOptions, turnDirection, showUMOptions, activate, editAllItems, openLine, deleteLine,
    pickers: createPricePickers(),
  }
}

export type EditAll = ReturnType<typeof createEditAll>
