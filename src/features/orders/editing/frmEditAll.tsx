/*
 * Shows the lines of the open document as one list, where price, unit and quantity are changed in
 * place and a line can be deleted. One model from `createEditAll` supplies the page of rows, the
 * sorting, the racks and the pickers; changes to price and deletions go straight to the line
 * functions, and the rows redraw from the records. Which columns appear depends on the document
 * type, the device and whether prices are shown. The heading and the rows decide this separately,
 * so a condition changed in one has to be changed in the other, or the columns no longer match.
 */
import { createMemo, Match, Show, Switch, type JSX } from 'solid-js'
import { formatDate, formatPrice, formatUPC } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { device } from '../../../framework/environment'
import { roundPrice } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { Badge, BtnDeleteToggle, Button, List, Page, PressArea, startsAtTop } from '../../../ui'
import { documentType } from '../../documents/documentTypes'
import { isFreeGoods } from '../../documents/specials'
import type { Line } from '../../documents/types'
import { hasPrices, isFor, typeIs } from '../document/document'
import { totalsOf } from '../document/sums'
import { LinePager } from '../lines/LinePager'
import { PriceCell } from '../lines/PriceCell'
import { Quantity } from '../lines/Quantity'
import { TotalBar } from '../lines/TotalBar'
import { deleteLine, setPrice } from '../lines/lineChanges'
import { isLocked, mayChangeUnit, priceEntry, unitName } from '../lines/lineEditing'
import { lines } from '../document/lines'
import { TierSheet } from '../prices/TierSheet'
import type { EditAllScreen } from '../screens'
import { createEditAll, type EditAll } from './editAll'
import '../lines/lineHeading.css'
import './editAll.css'

/**
 * These are functions and not constants because this module stays loaded while one document after
 * another is opened.
 */
const isCount = (): boolean => typeIs(documentType.physicalCount)
const isSuggested = (): boolean => typeIs(documentType.suggestedOrder)
/** Whoever counts or buys goods looks at what is there. */
const showsStock = (): boolean => isCount() || isFor('vendor')

/**
 * `priceEntry` decides between a field to type in and a button that opens the picker; with any
 * other answer the price is plain text. The typed price is passed on with the line's number, not
 * with the record.
 */
function Price(props: { line: Line; model: EditAll }): JSX.Element {
  const label = (): string => `${Lang.label('Price')} ${props.line.name}`
  return (
    <Switch fallback={formatPrice(props.line.price)}>
      <Match when={priceEntry(props.line) === 'typed'}>
        <PriceCell label={label()} value={props.line.price}
          onEnter={(price) => setPrice(props.line.cItemXrefId, price)} />
      </Match>
      <Match when={priceEntry(props.line) === 'picked'}>
        <Button onPress={() => props.model.pickers.pickPrice(props.line)}>{formatPrice(props.line.price)}</Button>
      </Match>
    </Switch>
  )
}

/** The one figure beside a line for which there is always room. A phone has no headings, so it stands with its name. */
function LastQuantity(props: { line: Line }): JSX.Element {
  // A count shows `H1` and other documents `qty1`. Only null and undefined become empty: a 0 turns
  // into the text "0", which is not falsy, so a phone still shows it with its caption.
  const quantity = (): string => String((isCount() ? props.line.H1 : props.line.qty1) ?? '')
  return (
    <span class="history">
      <Show when={device.isPhone && quantity()}>
        <small>{Lang.trans(showsStock() ? 'In_Stock' : 'Qty_H1')} </small>
      </Show>
      {quantity()}
    </span>
  )
}

/** Only templates and racks know what the customer bought before; elsewhere the names have the room. */
const hasHistory = (): boolean => isCount() || lines.records.some(({ H1, qty1, qty2 }) => H1 || qty1 || qty2)

/** A tablet shows what the customer bought before, a phone only the last quantity. */
const History = (props: { line: Line }): JSX.Element => (
  <Show when={!device.isPhone && !showsStock()} fallback={<LastQuantity line={props.line} />}>
    <Show when={isSuggested()}><span class="dept">{props.line.deptCode}</span></Show>
    <span class="history date">{formatDate(String(props.line.H1 ?? ''))}</span>
    <span class="history short">{props.line.qty2}</span>
    <span class="history short">{props.line.qty1}</span>
  </Show>
)

/** "10188 · U/P $1.50 · Last Price $18.00". */
function factsOf({ code, price, packSize, lastprice, upcCode }: Line): string {
  // A price of 18.00 for a pack of 12 gives "U/P $1.50". For a pack of one the figure would repeat
  // the price, so it is left out.
  const unitPrice = iZOR.showReasonCodes() && packSize > 1 && `U/P ${formatPrice(roundPrice(price / packSize))}`
  // A last price that is null, undefined or 0 fails the comparison and gives `false`, which drops
  // out below. Without this setting the UPC takes the same place.
  const known = iZOR.showLastPrice()
    ? Number(lastprice) > 0 && `${Lang.trans('Last Price')} ${formatPrice(lastprice)}`
    : formatUPC(upcCode)
  // Filtering before joining keeps a missing fact from leaving a separator behind. A phone gets
  // neither the last price nor the UPC.
  return [code, unitPrice, !device.isPhone && known].filter(Boolean).join(' · ')
}

/**
 * One line with its controls. The name opens the line unless it is free goods, and a locked line
 * gets an empty `mark` in place of the delete button, which keeps its column. `deleteLine`
 * receives a copy, so the values it was called with stay the same when the record changes or goes.
 */
function EditRow(props: { line: Line; model: EditAll }): JSX.Element {
  const { model } = props
  // Looked up by product and not by line, so two lines of the same product show the same
  // comparison. Without an entry the separator disappears too.
  const compared = (): string | undefined => model.list.comparePrices[props.line.cItemId]
  return (
    <div class="editLine">
      <PressArea class="lineName" disabled={isFreeGoods(props.line)} onPress={() => model.openLine(props.line)}>
        <b>{props.line.name}</b>
        <small>
          {factsOf(props.line)}
          <Show when={compared()}> · <span class="compared">{compared()}</span></Show>
          <Show when={props.line.inSpecial === 1}> <Badge tone="yellow">{Lang.trans('Special')}</Badge></Show>
        </small>
      </PressArea>
      <Show when={hasPrices()}><span class="price"><Price line={props.line} model={model} /></span></Show>
      <span class="unit">
        <Show when={mayChangeUnit(props.line)} fallback={unitName(props.line)}>
          <Button look="action" label={`${Lang.label('Units')} ${props.line.name}`}
            onPress={() => model.showUMOptions(props.line)}>{unitName(props.line)}</Button>
        </Show>
      </span>
      <History line={props.line} />
      <Quantity line={props.line} />
      <Show when={!isLocked(props.line)} fallback={<span class="mark" />}>
        <BtnDeleteToggle of={props.line} name={props.line.name} onPress={() => deleteLine({ ...props.line })} />
      </Show>
    </div>
  )
}

/**
 * The cells carry the same classes in the same order as those in `EditRow` and `History`; that is
 * what puts a caption over its column. Screen readers skip this row, and the controls below name
 * their product themselves, as in "Price: Product 8".
 */
const Heading = (): JSX.Element => (
  <div class="editLine heading" aria-hidden="true">
    <span class="lineName">{Lang.trans('Product')}</span>
    <Show when={hasPrices()}><span class="price">{Lang.trans('Price')}</span></Show>
    <span class="unit">{Lang.trans('UM')}</span>
    <Show when={!showsStock()} fallback={<span class="history">{Lang.trans('In_Stock')}</span>}>
      <Show when={isSuggested()}><span class="dept">{Lang.trans('Dept')}</span></Show>
      <span class="history date">{Lang.trans('Date_H1')}</span>
      <span class="history short">{Lang.trans('Qty_H2')}</span>
      <span class="history short">{Lang.trans('Qty_H1')}</span>
    </Show>
    <span class="quantity">{Lang.trans(isCount() ? 'NewQty' : 'Quantity')}</span>
    <span class="mark" />
  </div>
)

/**
 * The rack button appears only when there are racks, and reads "Template" until one of them is
 * chosen. The `withoutHistory` class sits on the element around both heading and rows, so the
 * history columns give way in both together.
 */
function EditAllView({ model }: { model: EditAll }): JSX.Element {
  const { list } = model
  // The memo adds up again only when something `totalsOf` has read changes, not whenever the bar
  // is drawn.
  const totals = createMemo(() => totalsOf())
  const sortText = (): string => (list.sortLabel ? `${Lang.label('Sort')} ${list.sortLabel}` : Lang.trans('Sort'))
  return (
    <Page bottom={
      <>
        <Show when={list.racks.length}>
          <Button id="btnOrdItemListTemplate" look={list.rack ? 'confirm' : 'action'} onPress={model.chooseRack}>
            {list.racks.find(({ Id }) => Id === list.rack)?.name ?? Lang.trans('Template')}
          </Button>
        </Show>
        <Button id="btnOrdItemListSort" look="action" onPress={model.showSortOptions}>{sortText()}</Button>
        <Button id="btnOrdItemListSortDir" look="action" onPress={model.turnDirection}>
          {Lang.trans(list.isDescending ? 'DESC' : 'ASC')}
        </Button>
        <span class="grow" />
        <LinePager paging={model.paging} />
        <TotalBar totals={totals()} />
      </>
    }>
      <div ref={startsAtTop(model.paging.page)} classList={{ withoutHistory: !hasHistory() }}>
        <Show when={!device.isPhone}><Heading /></Show>
        <List id="itemXrefEdit" isGradual each={model.paging.rows()} empty={Lang.trans('ord_msg_9')}>
          {(line) => <EditRow line={line} model={model} />}
        </List>
      </div>
      <TierSheet pickers={model.pickers} />
    </Page>
  )
}

/**
 * The model is made here and not in the view, so `onShow` and `editAllItems` act on the same state
 * that the view draws, even before it is rendered.
 */
export function frmOrderItemListEdit(): EditAllScreen {
  const model = createEditAll()
  return {
    id: 'OrderEditList', view: () => <EditAllView model={model} />, onShow: model.activate,
    scans: () => 'refused',
    editAllItems: model.editAllItems,
  }
}
