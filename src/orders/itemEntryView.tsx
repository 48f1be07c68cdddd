/*
 * Draws the bar where the next line of the open document is entered, with a preview of the chosen
 * product and its cost. The components keep no state of their own: they read the model's entry
 * store and hand typing, taps and Enter back to its methods, whose changes redraw them. Enter in
 * the code field leads on to the quantity, and Enter there adds the line. Document type, company
 * settings and device decide which parts appear, and a read-only document shows none.
 */
import { createEffect, on, Show, type JSX } from 'solid-js'
import { formatMoney } from '../database/formats'
import { iZOR } from '../database/iZOR'
import { bGetSetting } from '../database/settings'
import { device, isBOJ, isQEL, isYUT } from '../framework/environment'
import { Lang } from '../lang/lang'
import { Badge, Button, runAction, Segmented } from '../ui'
import { order } from './document'
import { documentType, showsPrices } from './documentTypes'
import { stockInCases } from './itemEntry'
import type { ItemEntry } from './itemEntryModel'
import { NumberCell } from './NumberCell'
import type { OrderModel } from './orderModel'

const typeIs = (...types: number[]): boolean => types.includes(order.orderReq.OrderTypeId)
const isMerchandiser = (): boolean => isQEL || isBOJ

/**
 * The order of the tests matters. After isYUT, phones and users who aren't merchandisers get the
 * button on credits alone; the last rule is left for merchandisers on tablets, where a count has
 * it, an order or invoice needs iZOR.allowUnitSale(), and a credit has none.
 */
function offersUnits(): boolean {
  if (isYUT) return true
  if (!isMerchandiser() || device.isPhone) return typeIs(documentType.credit)
  return typeIs(documentType.physicalCount) || (typeIs(documentType.order, documentType.invoice) && iZOR.allowUnitSale())
}

/** Merchandisers take back and give away goods on the same document. */
function ScanModes({ model }: { model: ItemEntry }): JSX.Element {
  // A plain sale is on offer whatever the settings. A second warehouse id of 2 adds 'free'; 1 or 0
  // leaves it out.
  const modes = () => [
    { value: 'sale', label: Lang.trans('Sale') },
    ...(iZOR.CreditsEnabled() ? [{ value: 'credit', label: Lang.trans('Credit') }] : []),
    ...(iZOR.getWarehouse2Id() > 1 ? [{ value: 'free', label: Lang.trans('Free') }] : []),
  ]
  // Choosing a mode goes through setScanMode, which empties the entry, so a half-typed code or
  // quantity is dropped.
  return (
    <Show when={isMerchandiser() && !device.isPhone && typeIs(documentType.order, documentType.invoice)}>
      <Segmented id="scanModes" label={Lang.trans('Sale')} options={modes()} value={model.entry.mode}
        onChange={(mode) => model.setScanMode(mode as 'sale' | 'credit' | 'free')} />
    </Show>
  )
}

/** What the product costs this customer and whether it is there, before it is added. */
const Chosen = ({ model }: { model: ItemEntry }): JSX.Element => (
  <Show when={model.entry.product}>
    {(product) => (
      <div class="chosenProduct" aria-live="polite">
        <b>{product().name}</b>
        <Show when={product().inSpecial === 1}><Badge tone="yellow">{Lang.trans('Sale')}</Badge></Show>
        <Show when={bGetSetting('ShowInventory')}>
          <Badge tone={stockInCases(product().inStock, Number(product().packSize)) > 0 ? 'green' : 'red'}>
            {Lang.trans('In_Stock')}: {String(product().inStock)}
          </Badge>
        </Show>
        <Show when={showsPrices(order.orderReq.OrderTypeId)}>
          <span>{formatMoney(model.entry.customerPrice)}</span>
          <strong>{formatMoney(model.total())}</strong>
        </Show>
      </div>
    )}
  </Show>
)

/** Code, quantity and, on tablets, price of the next line. */
export function ItemEntryBar({ model }: { model: OrderModel }): JSX.Element {
  // This is the entry model, so entry.entry is the store within it. Read its fields through that
  // path in the JSX: values copied out here would no longer follow the store.
  const { entry } = model
  const isRMA = (): boolean => typeIs(documentType.rma)
  const mayPrice = (): boolean => !device.isPhone && showsPrices(order.orderReq.OrderTypeId) && iZOR.UpdatePrices()
  // A product price of 3.5 is shown as "3.50" while the store's price stays empty, so the model
  // still sees that nobody typed one.
  const price = (): string => entry.entry.price || (entry.entry.product ? Number(entry.entry.product.price).toFixed(2) : '')
  const focusCode = (field: HTMLInputElement): void => createEffect(on(() => entry.entry.focus, ({ field: wanted }) => {
    if (wanted === 'code') queueMicrotask(() => field.focus())
  }, { defer: true }))
  // Enter doesn't look the code up; add does that later, when no product is chosen yet. focusQty
  // also fills in the default quantity if the field is empty.
  const toQuantity = (event: KeyboardEvent): void => {
    if (event.key !== 'Enter') return
    event.preventDefault()
    entry.focusQty()
  }
  // The quantity cell gets the count of focus calls, so that two requests in a row differ, say 3
  // and then 4; it gets 0 while the code is wanted.
  return (
    <Show when={!order.bReadOnly}>
      <div class="itemEntry">
        <div class="itemFields">
          <Button id="btnItemSearch" look="confirm" icon="search" label={Lang.trans('Products')} onPress={model.showSearchProducts} />
          <label class="box entryCode">
            <input id="txtitemCode" ref={focusCode} aria-label={Lang.trans('Code')} placeholder={Lang.trans('Code')} value={entry.entry.code}
              disabled={isRMA()} autocomplete="off" autocapitalize="off" spellcheck={false} enterkeyhint="next"
              onInput={({ currentTarget }) => entry.typeCode(currentTarget.value)} onKeyDown={toQuantity} />
          </label>
          <label class="box entryQuantity">
            <NumberCell id="txtquantity" label={Lang.trans('Quantity')} placeholder={Lang.trans('Qty')} text={entry.entry.quantity}
              onType={entry.typeQuantity} onEnter={entry.add} calls={entry.entry.focus.field === 'quantity' ? entry.entry.focus.calls : 0} />
          </label>
          <Show when={mayPrice()}>
            <label class="box entryQuantity">
              <NumberCell id="txtPrice" label={Lang.trans('Price')} placeholder={Lang.trans('Price')} text={price()}
                onType={entry.typePrice} onEnter={entry.add} />
            </label>
          </Show>
          <Show when={offersUnits()}>
            <Button id="btnUnitType" look="action" badge={entry.entry.inUnits ? 'ON' : ''} onPress={entry.toggleUnits}>{Lang.trans('Units')}</Button>
          </Show>
          <Button id="btnItemAdd" look="action" label={Lang.trans('Add')} onPress={() => runAction(entry.add)}>+</Button>
        </div>
        <ScanModes model={entry} />
        <Chosen model={entry} />
      </div>
    </Show>
  )
}
