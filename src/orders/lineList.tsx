/*
 * Shows the lines of the open document in pages, with columns that depend on document type, device
 * and settings. Paging supplies the rows; a new page starts at its top, and when the entry model
 * names the line that a product went to, that line is brought into view. Pressing a product's name
 * loads the line editor, except for free goods. The heading and the rows are built separately, so
 * their conditions and column order must change together.
 */
import { createEffect, on, Show, type JSX } from 'solid-js'
import { formatMoney } from '../database/formats'
import { iZOR } from '../database/iZOR'
import { device } from '../framework/environment'
import { roundMoney } from '../framework/values'
import { load, ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { Badge, List, runAction } from '../ui'
import { order } from './document'
import { documentType, showsDiscount, showsPrices } from './documentTypes'
import type { ItemEntry } from './itemEntryModel'
import { LinePager } from './LinePager'
import { createPaging } from './linePaging'
import { isFreeGoods } from './lines'
import { orderTitle } from './orderTitle'
import { Quantity } from './Quantity'
import { unitType, type Line } from './types'

/**
 * A function, not a constant, so that the columns are worked out from the type the document has
 * when they are drawn.
 */
const type = (): number => order.orderReq.OrderTypeId
const isCount = (): boolean => type() === documentType.physicalCount

/** Single units show what one of them costs. */
const perUnit = (amount: number, { cUnitTypeId, packSize }: Line): string =>
  formatMoney(cUnitTypeId === unitType.units && packSize > 1 ? roundMoney(amount / packSize, 4) : amount)

/**
 * The props aren't destructured: in Solid that would read them once, and the row would miss later
 * changes of its line.
 */
function LineRow(props: { line: Line; open: () => void }): JSX.Element {
  // LineList finds a row by its data-line, so the attribute must keep holding the line's id. A
  // quantity of 0 shows a dash for the total, and on phones the price moves under the name.
  return (
    <div class="orderLine" data-line={props.line.cItemXrefId}>
      <button type="button" class="lineName" onClick={props.open}>
        <b>{props.line.name}</b>
        <small>
          {props.line.code}
          <Show when={showsPrices(type()) && device.isPhone}> · {perUnit(props.line.price, props.line)}</Show>
          <Show when={props.line.inSpecial === 1}> <Badge tone="yellow">{Lang.trans('Sale')}</Badge></Show>
        </small>
      </button>
      <Show when={isCount()}><span class="amount">{props.line.misc}</span></Show>
      <Quantity line={props.line} />
      <Show when={showsPrices(type())} fallback={<span class="amount wide">{props.line.upcCode}</span>}>
        <Show when={!device.isPhone}>
          <span class="amount">{perUnit(props.line.price, props.line)}</span>
          <Show when={showsDiscount(type())}>
            <span class="amount">{props.line.discount ? perUnit(props.line.discount, props.line) : '–'}</span>
          </Show>
          <Show when={iZOR.showLastPrice()}><span class="amount">{String(props.line.lastprice ?? '')}</span></Show>
        </Show>
        <b class="amount">{props.line.qty ? formatMoney(props.line.total) : '–'}</b>
      </Show>
    </div>
  )
}

/**
 * Repeats the conditions of LineRow in the same order; a column added to one alone would shift the
 * amounts under the wrong headings. It is hidden from screen readers.
 */
const Heading = (): JSX.Element => (
  <div class="orderLine heading" aria-hidden="true">
    <span class="lineName">{Lang.trans('Product')}</span>
    <Show when={isCount()}><span class="amount">Prev-Qty</span></Show>
    <span class="quantity">{Lang.trans(isCount() ? 'NewQty' : device.isPhone ? 'Qty' : 'Quantity')}</span>
    <Show when={showsPrices(type())} fallback={<span class="amount wide">UPC</span>}>
      <Show when={!device.isPhone}>
        <span class="amount">{Lang.trans('Price')}</span>
        <Show when={showsDiscount(type())}><span class="amount">{Lang.trans('Discount')}</span></Show>
        <Show when={iZOR.showLastPrice()}><span class="amount">Last Price</span></Show>
      </Show>
      <span class="amount">{Lang.trans('Total')}</span>
    </Show>
  </div>
)

/**
 * Handed to the editor as a callback; the title is made when it is called, from the order as it is
 * then.
 */
const showOrder = (): void => ZORRovo.Main!.switchCards(ZORRovo.Order, orderTitle(order.orderReq))

/**
 * Loading the editor takes time in which the user may go to another card. The card is therefore
 * checked after the wait, and the editor opens only if the order is still in front.
 */
async function openLine(line: Line): Promise<void> {
  if (isFreeGoods(line)) return
  const editor = await load('OrderItemXref')
  if (ZORRovo.Main!.ui.currentCard === ZORRovo.Order) editor.openItemXref(line.cItemXrefId, showOrder)
}

/** Up to here one list scrolls well. */
const MOST_SHOWN = 300

export function LineList({ model }: { model: ItemEntry }): JSX.Element {
  // Set by the ref while rendering. Both effects below are deferred, so they don't use it on their
  // first run.
  let list!: HTMLDivElement
  const paging = createPaging(() => MOST_SHOWN)
  createEffect(on(paging.page, () => list.scrollTo({ top: 0 }), { defer: true }))
  createEffect(on(() => model.entry.shown.cItemXrefId, (id) => {
    paging.showLine(id)
    // Waits until the running updates are done: a page change made by showLine redraws the rows
    // and scrolls to the top first, which would otherwise undo this scroll. A row that isn't there
    // is passed over.
    queueMicrotask(() => list.querySelector(`[data-line="${id}"]`)?.scrollIntoView({ block: 'center' }))
  }, { defer: true }))
  return (
    <div ref={list} class="orderLines" classList={{ withDiscount: showsDiscount(type()), count: isCount() }}>
      <Heading />
      <List id="itemXref" each={paging.rows()} empty={Lang.trans('ord_msg_9')}>
        {(record) => <LineRow line={record} open={() => runAction(() => openLine(record))} />}
      </List>
      <LinePager paging={paging} />
    </div>
  )
}
