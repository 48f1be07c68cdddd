/*
 * Draws the bar through which products enter a document, and turns keys, taps and key pad input
 * into calls of the entry model. The components keep no state of their own: they show the model's
 * store and its preview. A typed code goes through typeCode and enterCode, the product found is
 * shown with its price, and Enter in the quantity or price, or the + button, runs add. The focus
 * travels the other way, as a counter in the store that the fields follow. Device, edition,
 * document type and settings decide which controls appear.
 */
import { createEffect, on, Show, type JSX } from 'solid-js'
import { formatMoney, formatPrice, priceText, stockInCases } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { device, isBOJ, isQEL, isYUT } from '../../../framework/environment'
import { fill } from '../../../framework/values'
import { load, ZORRovo } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import { Badge, Button, inform, keyPad, runAction, Segmented } from '../../../ui'
import { documentType } from '../../documents/documentTypes'
import { editAllLines } from '../document/cards'
import { hasPrices, order, typeIs } from '../document/document'
import type { OrderModel } from '../orderModel'
import { NumberCell } from './NumberCell'
import type { ItemEntry } from './itemEntryModel'
import { hasFreeWarehouse } from './lineEditing'

/**
 * Two editions count, on any device but a phone. The scan modes, the catalog button and the rule
 * for units depend on it.
 */
const isMerchandisersTablet = (): boolean => (isQEL || isBOJ) && !device.isPhone

/**
 * Decides whether the Units button shows; the first check that applies wins. Counting in cases
 * rules the button out even for a credit. On a phone a credit normally has it, while on a
 * merchandiser's tablet the same credit doesn't, since there only a physical count, or an order or
 * invoice with unit sale allowed, offers it.
 */
function offersUnits(): boolean {
  if (iZOR.showInCases()) return false
  if (isYUT) return true
  if (!isMerchandisersTablet()) return typeIs(documentType.credit)
  return typeIs(documentType.physicalCount) ||
    (typeIs(documentType.order, documentType.invoice) && iZOR.allowUnitSale())
}

/** Merchandisers take back and give away goods on the same document. */
function ScanModes({ model }: { model: ItemEntry }): JSX.Element {
  // A function, so that settings and labels are read when the options are, and not once when the
  // component is set up.
  const modes = () => [
    { value: 'sale', label: Lang.trans('Sale') },
    // Unlike a typed negative quantity, only where the office says that it may be.
    ...(bGetSetting('CreditsEnabled') ? [{ value: 'credit', label: Lang.trans('Credit') }] : []),
    ...(hasFreeWarehouse() ? [{ value: 'free', label: Lang.trans('Free') }] : []),
  ]
  // Choosing a mode empties the entry and may change the warehouse that products are looked up in,
  // so a half-typed code or a waiting product is dropped. The cast names the three values that the
  // options can have.
  return (
    <Show when={isMerchandisersTablet() && typeIs(documentType.order, documentType.invoice)}>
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
        <Show when={model.preview.offers()}><small class="offers">{model.preview.offers()}</small></Show>
        <span class="chosenFacts">
          <Show when={product().inSpecial === 1}><Badge tone="yellow">{Lang.trans('Special')}</Badge></Show>
          <Show when={iZOR.showInventory()}>
            <Badge tone={stockInCases(product().inStock, Number(product().packSize)) > 0 ? 'green' : 'red'}>
              {Lang.label('In_Stock')} {String(product().inStock)}
            </Badge>
          </Show>
          <Show when={hasPrices()}>
            <span>{formatPrice(model.preview.price())}</span>
            <Show when={model.preview.deposit()}>{(deposit) => <span>+ {formatPrice(deposit())}</span>}</Show>
            <Show when={model.preview.price() < Number(product().price)}><s>{formatPrice(product().price)}</s></Show>
          </Show>
        </span>
        <Show when={hasPrices()}><strong>{formatMoney(model.preview.total())}</strong></Show>
      </div>
    )}
  </Show>
)

/** Goods are returned by the invoice they came with, which the list of products names. */
function refuseCode(field: HTMLInputElement): Promise<void> {
  // The field gives up the focus before the message shows, so that further keys don't end up in it
  // as a code.
  field.blur()
  return inform(Lang.trans('Please click on Search Icon to add a product to RMA!'))
}

/**
 * The text lives in the store, so the field empties itself when the model takes the entry. Typing
 * goes through typeCode, which also drops a product already found, because it belonged to the old
 * code.
 */
function CodeField({ model }: { model: ItemEntry }): JSX.Element {
  const { entry } = model
  // Only the counter is tracked: going from 3 to 4 calls moves the focus even if the code was
  // wanted both times. With defer the first run is skipped, so drawing the bar doesn't grab the
  // focus. The microtask puts the focusing off until the running update is through.
  const follow = (field: HTMLInputElement): void => createEffect(on(() => entry.focus.calls, () => {
    if (entry.focus.field === 'code') queueMicrotask(() => field.focus())
  }, { defer: true }))
  // Runs whenever the field gets the focus. A return by invoice takes no typed codes, so it is
  // turned away here. With the app's own key pad on, the field is handed to it, and its enter key
  // leads to enterCode just as the keyboard's does.
  const start = (field: HTMLInputElement): void => {
    if (typeIs(documentType.rma)) runAction(() => refuseCode(field))
    else if (keyPad.isEnabled()) keyPad.keyPadFocus(field, { entered: model.enterCode })
  }
  return (
    <label class="box entryCode">
      <input id="txtitemCode" ref={follow} aria-label={Lang.trans('Code')} placeholder={Lang.trans('Code')}
        value={entry.code} inputMode={keyPad.isEnabled() ? 'none' : 'text'} autocomplete="off" autocapitalize="off"
        autocorrect="off" spellcheck={false} enterkeyhint="next"
        onFocus={({ currentTarget }) => start(currentTarget)}
        onInput={({ currentTarget }) => model.typeCode(currentTarget.value)} onKeyDown={(event) => {
          if (event.key !== 'Enter') return
          // enterCode can move the focus to the quantity during this same key press, so the key is
          // used up here and has no further effect there.
          event.preventDefault()
          runAction(model.enterCode)
        }} />
    </label>
  )
}

/** From sheets of products, which show what the visit has found of each. */
async function orderFromSheets({ quantities, checkDistSelected }: ItemEntry): Promise<void> {
  // Without a distributor the model warns and shows the tab where one is chosen; the sheets are
  // then not loaded at all.
  if (!(await checkDistSelected())) return
  // While the scan details aren't there, found is undefined and the sheets open without it.
  const found = ZORRovo.ActivityScanDetail?.foundInVisit(Number(order.orderReq.accountStartEndTimeId))
  // The sheets are loaded on first need. Their quantities were created with the model's own
  // addItem, so products ordered there pass the same checks as those from the bar.
  await (await load('ActivityScan')).ActivityScanInit({ quantities, found })
}

/** What a tablet has room for beside the fields. */
const TabletButtons = ({ model }: { model: ItemEntry }): JSX.Element => (
  <Show when={!device.isPhone}>
    <Button id="btnCalc" icon="currency" label={Lang.trans('Calculator')} onPress={() => keyPad.showCalc()} />
    <Show when={isMerchandisersTablet() && typeIs(documentType.eOrder)}>
      <Button id="btnPriorityVw" icon="presentations" label={Lang.trans('Catalog')}
        onPress={() => orderFromSheets(model)} />
    </Show>
    <Show when={iZOR.showReasonCodes()}>
      <Button onPress={editAllLines}>{Lang.trans('Edit_All')}</Button>
    </Show>
  </Show>
)

/** Code, quantity and, on tablets, price of the next line. */
export function ItemEntryBar({ model }: { model: Pick<OrderModel, 'entry' | 'showSearchProducts'> }): JSX.Element {
  // Here entry is the model, and entry.entry the store with the fields.
  const { entry } = model
  const mayPrice = (): boolean => !device.isPhone && hasPrices() && iZOR.UpdatePrices()
  // A typed price goes before the preview's. Emptying the field brings the preview's price back,
  // while a typed 0 is text too and stays. Without a product there is nothing to show.
  const price = (): string => entry.entry.price || (entry.entry.product ? priceText(entry.preview.price()) : '')
  // A read-only document gets no bar. The quantity cell receives the focus counter only while the
  // quantity is wanted, and 0 otherwise, so that a call for the code isn't passed on to it. A
  // priceLock of 1 disables the price field.
  return (
    <Show when={!order.bReadOnly}>
      <div class="itemEntry">
        <div class="itemFields">
          <Button id="btnItemSearch" look="confirm" icon="search" label={Lang.trans('Products')}
            onPress={model.showSearchProducts} />
          <CodeField model={entry} />
          <label class="box entryQuantity">
            <NumberCell id="txtquantity" label={Lang.trans('Quantity')} placeholder={Lang.trans('Qty')}
              text={entry.entry.quantity} isProposed onType={entry.typeQuantity} onEnter={entry.add}
              calls={entry.entry.focus.field === 'quantity' ? entry.entry.focus.calls : 0} />
          </label>
          <Show when={mayPrice()}>
            <label class="box entryQuantity">
              <NumberCell id="txtPrice" label={Lang.trans('Price')} placeholder={Lang.trans('Price')} text={price()}
                disabled={entry.entry.product?.priceLock === 1} keepsKeypad onType={entry.typePrice}
                onEnter={entry.add} />
            </label>
          </Show>
          <Show when={offersUnits()}>
            <Button id="btnUnitType" look="action" badge={entry.entry.inUnits && Lang.trans('ON')}
              onPress={entry.toggleUnits}>
              {Lang.trans('Units')}
            </Button>
          </Show>
          <Button id="btnItemAdd" look="action" label={Lang.trans('Add')} onPress={() => runAction(entry.add)}>
            +
          </Button>
          <TabletButtons model={entry} />
        </div>
        <ScanModes model={entry} />
        <Show when={entry.entry.unknown}>
          {(code) => <p class="wrong" role="alert">{fill(Lang.trans('gen_msg_1'), code())}</p>}
        </Show>
        <Chosen model={entry} />
      </div>
    </Show>
  )
}
