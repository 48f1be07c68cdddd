/*
 * Shows one line of the open document as a form, with its price, unit, status, free text and
 * notes. The form keeps no values of its own: fields read the record in the model's `line` signal
 * and write through `change`, `setPrice`, `changeUnit` or `enterUnitPrice`, after which the
 * changed record redraws them. Which fields appear, and whether an amount is picked, typed or only
 * read, is decided by functions that look at the line, the document type and the settings. Paging,
 * deleting and adding are handed to the model, which then sets the next line to show.
 */
import { Match, onMount, Show, Switch, type JSX } from 'solid-js'
import { formatMoney, formatPrice } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting, GetSetting } from '../../../database/settings'
import { isBOJ, isQEL } from '../../../framework/environment'
import { load } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import {
  BtnDeleteToggle, Button, DateField, Fields, FormGroup, optionsOf, Page, RecordPager, runAction, SelectField,
  TextField,
} from '../../../ui'
import { documentType } from '../../documents/documentTypes'
import { holdsPieces } from '../../documents/lineMisc'
import { lineRules } from '../../documents/lineRules'
import { weightOf } from '../../documents/totals'
import type { Line } from '../../documents/types'
import { PictureButton } from '../../products/ProductPicture'
import { hasPrices, openType, order, typeIs } from '../document/document'
import { PriceCell } from '../lines/PriceCell'
import { Quantity } from '../lines/Quantity'
import { changeUnit, setPrice } from '../lines/lineChanges'
import {
  isLocked, priceEntry, statusName, typesOtherAmounts, unitChoices, unitName, type AmountEntry,
} from '../lines/lineEditing'
import { lines } from '../document/lines'
import { TierSheet } from '../prices/TierSheet'
import { discountEntry, pickDiscount, pickName, picksName } from '../prices/pricePickers'
import type { LineEditorScreen } from '../screens'
import {
  createLineEditor, mayChooseUnitType, showsLineDiscount, showsMisc, showsStatus, showsUnitType, statusChoices,
  unitPriceOf, unitsOf, type LineEditor,
} from './lineEditor'
import './lineEditor.css'

const Row = (props: { label: string; children: JSX.Element }): JSX.Element =>
  <div class="field"><span>{props.label}</span>{props.children}</div>

/**
 * What `Amount` needs for its three forms. `entry` selects one of them, and the callbacks that
 * belong to the others are not called.
 */
interface AmountProps {
  label: string
  value: number
  /**
   * Decimal places for the typed form; the other two go through `formatPrice` and ignore it. The
   * unit price asks for 4, since 10.00 for a pack of 12 comes to 0.8333.
   */
  places?: number
  /**
   * Anything but 'picked' and 'typed' ends in the fallback, plain bold text.
   */
  entry: AmountEntry
  /**
   * Optional because the unit price is typed or shown but has no picker.
   */
  onPick?: () => unknown
  /**
   * Called with the number from the price cell; the caller decides what it means, be it a price, a
   * discount or a price per unit.
   */
  onEnter: (amount: number) => unknown
}

/** Picked, typed or only shown, as the company has it. */
const Amount = (props: AmountProps): JSX.Element => (
  <Row label={props.label}>
    <Switch fallback={<b>{formatPrice(props.value)}</b>}>
      <Match when={props.entry === 'picked'}>
        <Button onPress={() => props.onPick?.()}>{formatPrice(props.value)}</Button>
      </Match>
      <Match when={props.entry === 'typed'}>
        <PriceCell label={props.label} value={props.value} places={props.places} keepsKeypad onEnter={props.onEnter} />
      </Match>
    </Switch>
  </Row>
)

/** What the line costs; hidden with all other prices. */
function Prices(props: { line: Line; model: LineEditor }): JSX.Element {
  // The three amounts are written in different ways. A price goes to `setPrice` as it is and a
  // discount to `change`, but a unit price is first multiplied by the pack size: 0.9 with 12 in
  // the pack sets a price of 10.8. `Price` then shows the new figure too, as both read the same
  // record.
  const { pickers } = props.model
  return (
    <Show when={hasPrices()}>
      <FormGroup>
        <Amount label={Lang.trans('Price')} value={props.line.price} entry={priceEntry(props.line)}
          onPick={() => pickers.pickPrice(props.line)} onEnter={(price) => setPrice(props.line.cItemXrefId, price)} />
        <Show when={showsLineDiscount(props.line)}>
          <Amount label={Lang.trans('Discount')} value={props.line.discount} entry={discountEntry(props.line)}
            onPick={() => pickDiscount(props.line)} onEnter={(discount) => props.model.change({ discount })} />
        </Show>
        <Show when={bGetSetting('ShowUnitPrice') && !iZOR.showPriceLevels()}>
          <Amount label={Lang.trans('Unit_Price')} value={unitPriceOf(props.line)} places={4}
            onEnter={props.model.enterUnitPrice} entry={typesOtherAmounts(props.line) ? 'typed' : 'shown'} />
        </Show>
        <Show when={props.line.miscAmount}>
          <Row label={Lang.trans('Deposit')}><b>{formatPrice(props.line.miscAmount)}</b></Row>
        </Show>
        <Show when={weightOf(props.line, lineRules()) !== 1}>
          <Row label={Lang.trans('Weight')}><b>{weightOf(props.line, lineRules())}</b></Row>
        </Show>
        <Row label={Lang.trans('Total')}><b id="lineTotal">{formatMoney(props.line.total)}</b></Row>
      </FormGroup>
    </Show>
  )
}

/**
 * The order of the checks matters: a document type that holds pieces in this field says "Quantity"
 * whatever the company or the setting. An empty setting falls through to "Misc" as well, because
 * of `||`.
 */
function miscLabel(): string {
  if (holdsPieces(openType())) return Lang.trans('Quantity')
  if (isQEL || isBOJ) return typeIs(documentType.suggestedOrder) ? Lang.trans('Tags') : Lang.trans('Misc')
  return GetSetting('PDAMiscFieldName') || Lang.trans('Misc')
}

/** Free text; the day on which it expires for goods that come back. */
function Misc(props: { line: Line; model: LineEditor }): JSX.Element {
  const { change } = props.model
  // Read once when the field is built, so a later change of type would not be followed here.
  const { OrderTypeId } = order.orderReq
  // On a credit with this setting the same `misc` value is edited as a date. The date field gets
  // its first ten characters, so "2026-01-05T00:00" arrives as "2026-01-05".
  const isDate = OrderTypeId === documentType.credit && iZOR.CreditMiscShowDate()
  // The field is still displayed on this document type, but takes no input, whether it is text or
  // a date.
  const isDisabled = OrderTypeId === documentType.rma
  return (
    <Show when={showsMisc(props.line)}>
      <Show when={isDate} fallback={
        <TextField id="misc" label={miscLabel()} value={String(props.line.misc)} disabled={isDisabled}
          onInput={(misc) => change({ misc })} />
      }>
        <DateField id="misc1" label={Lang.trans('Exp Date')} value={String(props.line.misc).slice(0, 10)}
          disabled={isDisabled} onInput={(misc) => change({ misc })} />
      </Show>
    </Show>
  )
}

/**
 * The unit and the status come back from their select fields as text, hence the `Number` around
 * both. The status field stays away only when there is neither a choice nor a name for the status
 * the line has.
 */
function LineForm(props: { line: Line; model: LineEditor }): JSX.Element {
  const { editor, change } = props.model
  // A function, so the choices follow the line: a sale and a return get different lists.
  const statuses = () =>
    statusChoices(props.line).map(({ cItemStatusId, name }) => ({ value: cItemStatusId, label: name }))
  return (
    <div class="stack lineForm">
      <header>
        <PictureButton imageName={editor.imageName} name={props.line.name} />
        <h2>
          <Show when={picksName(props.line)} fallback={props.line.name}>
            <Button onPress={() => pickName(props.line)}>{props.line.name}</Button>
          </Show>
        </h2>
      </header>
      <Fields isLocked={isLocked(props.line)}>
        <FormGroup>
          <Row label={iZOR.orderShowWeightCol() ? Lang.trans('Weight') : Lang.trans('Quantity')}>
            <Quantity line={props.line} keepsKeypad />
          </Row>
          <Show when={showsUnitType(props.line)}>
            <SelectField id="cUnitTypeId" label={Lang.trans('Unit Type')}
              options={optionsOf(unitChoices())} value={props.line.cUnitTypeId} stored={unitName(props.line)}
              disabled={!mayChooseUnitType(props.line)} onChange={(unit) => changeUnit(props.line, Number(unit))} />
          </Show>
          <Row label={Lang.trans(iZOR.unitOfSaleLabel() ? 'Unit Of Sale' : 'Pack_Size')}>
            <b>{props.line.packSize}</b>
          </Row>
          <Row label={Lang.trans('Units')}><b>{unitsOf(props.line)}</b></Row>
        </FormGroup>
        <Prices line={props.line} model={props.model} />
        <FormGroup>
          <Misc line={props.line} model={props.model} />
          <Show when={showsStatus(props.line) && (statuses().length || statusName(props.line))}>
            <SelectField id="itemstatus" label={iZOR.showReasonCodes() ? Lang.trans('Code') : Lang.trans('Status')}
              options={statuses()} value={props.line.ItemStatusId} stored={statusName(props.line)}
              onChange={(status) => change({ ItemStatusId: Number(status) })} />
          </Show>
          <Show when={editor.note}><Row label={Lang.trans('Notes')}><p id="orditemnote">{editor.note}</p></Row></Show>
        </FormGroup>
      </Fields>
    </div>
  )
}

/**
 * `line()` is empty until `openItemXref` has run, and then no form is drawn. With `keyed` the form
 * is built anew when another record is shown, so nothing half typed passes from one line to the
 * next. On a read-only document deleting and adding disappear, while paging remains.
 */
function LineEditorView({ model }: { model: LineEditor }): JSX.Element {
  const { line } = model
  // Requests the item statuses once the view is mounted. Nothing waits for the answer, so the form
  // may appear first.
  onMount(() => runAction(model.start))
  return (
    <Page bottom={
      <>
        <Show when={!order.bReadOnly}>
          <Show when={line() && !isLocked(line()!)}>
            <BtnDeleteToggle id="btnDelItem" of={line()!} onPress={model.remove} />
          </Show>
          <Button id="btnAddNew" look="action" onPress={model.addNew}>{Lang.trans('Add_New')}</Button>
        </Show>
        <span class="grow" />
        <RecordPager isCounted among={lines.records} shown={line()} onShow={model.show} />
      </>
    }>
      <Show when={line()} keyed>{(shown) => <LineForm line={shown} model={model} />}</Show>
      <TierSheet pickers={model.pickers} />
    </Page>
  )
}

/**
 * One model serves the view and `openItemXref`, so a line opened from another screen is the one
 * this view draws.
 */
export function frmOrderItemEdit(): LineEditorScreen {
  // The order screen is loaded when a product is to be added, not when this screen is made.
  // `addNew` has already gone back to the order by then, and the product search opens from there.
  const model = createLineEditor(async () => (await load('Order')).showSearchProducts())
  return {
    id: 'OrderItemXref', view: () => <LineEditorView model={model} />,
    scans: () => 'refused',
    openItemXref: model.openItemXref,
  }
}
