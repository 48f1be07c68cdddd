/*
 * Shows the inventory control of one day in three tabs, for items, deals and summary, with a sheet
 * that asks for the day. All state lives in the model: the views read `report`, write the tab, the
 * day and the open sheet straight into it, and leave generating, filtering and turning pages to
 * the model's functions. The card's show and hide hooks activate and leave that same model.
 */
import { For, Match, Show, Switch, type JSX } from 'solid-js'
import { formatDate, formatMoney, getCurrencySymbol } from '../../database/formats'
import { device } from '../../framework/environment'
import { localDay } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import {
  Button, ColumnList, DateField, FormGroup, Page, Pager, Segmented, Sheet, startsAtTop, type Card, type Column,
} from '../../ui'
import type { ControlledItem, Deal } from '../stock/inventoryControlData'
import { createInventoryControl, type ControlTab, type InventoryControlModel } from './inventoryControl'
import './reports.css'

/**
 * Built at each call so that the labels are translated when the view is drawn. The values are what
 * the view compares `report.tab` with.
 */
const tabs = (): { value: ControlTab; label: string }[] => [
  { value: 'control', label: Lang.trans('Control') },
  { value: 'deals', label: Lang.trans('Deals') },
  { value: 'summary', label: Lang.trans('Summary') },
]

/** A figure whose name stands beside it on a phone, which has no headings. */
const figure = <Item,>(phrase: Phrase, cell: Column<Item>['cell'], width: string, phone: 2 | 3 = 2): Column<Item> =>
  ({ heading: Lang.trans(phrase), cell, width, phone, phoneText: `${Lang.trans(phrase)} {}`, isAtEnd: true })

/**
 * A row without `cItemId` shows its name alone, as there is no code to put in brackets. The
 * currency symbol goes only into the column heading of the pick-up amount; the phone text that
 * `figure` made stays without it, since the spread comes first and only `heading` is replaced.
 */
const itemColumns = (): Column<ControlledItem>[] => [
  {
    heading: Lang.trans('Product'), cell: ({ cItemId, code, name }) => (cItemId ? `[${code}] ${name}` : name),
    width: '2fr', phone: 1, isStrong: true,
  },
  figure('Start', ({ startQty }) => startQty, '3.25rem'),
  figure('Purchased', ({ purchasedQty }) => purchasedQty, '4.5rem'),
  figure('Sales', ({ salesQty }) => salesQty, '3.25rem'),
  figure('Exchange', ({ exchangeQty }) => exchangeQty, '4.25rem'),
  figure('Adjust', ({ movedQty }) => movedQty, '3.25rem', 3),
  figure('Ending', ({ endingQty }) => endingQty, '3.25rem', 3),
  {
    ...figure<ControlledItem>('Pick-Up', ({ purchaseAmount }) => purchaseAmount, '5rem', 3),
    heading: `${Lang.trans('Pick-Up')} ${getCurrencySymbol()}`,
  },
  {
    heading: Lang.trans('Cash Value'), cell: ({ totalAmount }) => totalAmount,
    width: '7rem', phone: 1, isAtEnd: true, isStrong: true,
  },
]
/**
 * Only the two figures in the middle carry a phone text; the name and the total are given without
 * one.
 */
const dealColumns = (): Column<Deal>[] => [
  { heading: Lang.trans('Deal Name'), cell: ({ name }) => name, width: '2fr', phone: 1, isStrong: true },
  figure('# of Boxes', ({ totalQty }) => totalQty, '6rem'),
  figure('Deal Amount', ({ price }) => price, '7rem'),
  {
    heading: Lang.trans('Total Amount'), cell: ({ totalAmount }) => totalAmount,
    width: '7rem', phone: 1, isAtEnd: true, isStrong: true,
  },
]

/**
 * Handed to the lists as their child function, so it takes the cells themselves and not a props
 * object. Its rows cannot be pressed.
 */
const Row = (cells: JSX.Element): JSX.Element => <div class="reportRow">{cells}</div>

/** A phone has no room for more than the filter's name. */
function filterText(filter: Phrase | undefined): string {
  if (!filter) return Lang.trans('FilterOff')
  return device.isPhone ? Lang.trans(filter) : `${Lang.label('Filter')} ${Lang.trans(filter)}`
}

/**
 * Pages count from 1. On page 1 of 1 both ends are reached, and the comparisons by <= and >= still
 * hold if the number of pages drops below the page on show. The button keeps its danger look while
 * a filter hides items.
 */
const ControlBar = ({ model }: { model: InventoryControlModel }): JSX.Element => (
  <>
    <Button look={model.report.filter ? 'danger' : 'action'} onPress={model.chooseFilter}>
      {filterText(model.report.filter)}
    </Button>
    <Pager title={`${model.report.page} ${Lang.trans('of')} ${model.pages()}`} isFirst={model.report.page <= 1}
      isLast={model.report.page >= model.pages()} onTurn={model.turn} />
  </>
)

/**
 * The two totals are formatted here, whereas the price and the total amount in the list are shown
 * just as the model gives them.
 */
const Deals = ({ model: { report } }: { model: InventoryControlModel }): JSX.Element => (
  <>
    <ColumnList each={report.deals} columns={dealColumns} empty={Lang.trans('no_rec_fnd')}>{Row}</ColumnList>
    <p class="reportTotals">
      <span>{Lang.label('Total Credit Reimbursement')} {formatMoney(report.totalExchange)}</span>
      <span>{Lang.label('Total Deals Reimbursement')} {formatMoney(report.totalDeals)}</span>
    </p>
  </>
)

const Summary = ({ model: { report } }: { model: InventoryControlModel }): JSX.Element => (
  <div class="stack">
    <FormGroup>
      <For each={report.summary}>
        {({ label, amount: sum, isStrong }) => (
          <div class="summaryLine" classList={{ strong: isStrong }}><span>{label}</span><span>{sum}</span></div>
        )}
      </For>
    </FormGroup>
  </div>
)

/**
 * An emptied date is ignored, so `report.day` keeps the last valid one. Cancel only closes the
 * sheet: a day picked before stays in the field. The day named above the report is `shownDay`, a
 * separate value, so picking here does not change that line.
 */
const AskDay = ({ model: { report, setReport, generate } }: { model: InventoryControlModel }): JSX.Element => (
  <Sheet id="InventoryControlSearch" title={Lang.trans('Search')} open={report.isAsking}
    closeLabel={Lang.trans('Cancel')} onClose={() => setReport({ isAsking: false })}>
    <FormGroup>
      <DateField id="dpRptEndDate" label={Lang.trans('Inventory Date')} value={report.day}
        onInput={(day) => day && setReport({ day })} />
    </FormGroup>
    <footer class="sheetButtons">
      <Button look="action" onPress={() => setReport({ day: localDay() })}>{Lang.trans('Reset1')}</Button>
      <Button look="confirm" onPress={generate}>{Lang.trans('Generate')}</Button>
    </footer>
  </Sheet>
)

function InventoryControlView({ model }: { model: InventoryControlModel }): JSX.Element {
  const { report, setReport } = model
  // The bar with filter and pages belongs to the item list alone, so the other tabs get no bottom.
  // The day is named only when it is not today. The list given to `startsAtTop` holds whatever
  // brings other content; `items` is in it for a report generated anew while tab, page and filter
  // stay the same.
  return (
    <Page bottom={report.tab === 'control' && <ControlBar model={model} />}>
      <Segmented label={Lang.trans('Inventory Control')} options={tabs()} value={report.tab}
        onChange={(tab) => setReport({ tab: tab as ControlTab })} />
      <Show when={report.shownDay !== localDay()}>
        <p class="reportDay">{Lang.label('Inventory Date')} {formatDate(report.shownDay)}</p>
      </Show>
      <div ref={startsAtTop(() => [report.tab, report.page, report.filter, report.items])} class="report">
        <Switch>
          <Match when={report.tab === 'control'}>
            <ColumnList id="controlledItems" each={model.shown()} columns={itemColumns}
              empty={Lang.trans('no_rec_fnd')}>
              {Row}
            </ColumnList>
          </Match>
          <Match when={report.tab === 'deals'}><Deals model={model} /></Match>
          <Match when={report.tab === 'summary'}><Summary model={model} /></Match>
        </Switch>
      </div>
      <AskDay model={model} />
    </Page>
  )
}

/**
 * The model is made once with the card and not in `view`, so drawing the view does not create new
 * state.
 */
export function frmInventoryControl(): Card {
  const model = createInventoryControl()
  const view = (): JSX.Element => <InventoryControlView model={model} />
  // Both hooks are passed as bare functions, so `activate` and `leave` must not rely on `this`
  // being the model.
  return { id: 'InventoryControl', view, onShow: model.activate, onHide: model.leave }
}
