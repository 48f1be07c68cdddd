import { For, Match, Show, Switch, type JSX } from 'solid-js'
import { CURRENCY_SIGN, formatDate, formatMoney } from '../../database/formats'
import { device } from '../../framework/environment'
import { localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import {
  Button, ColumnList, DateField, FormGroup, Page, Pager, Segmented, Sheet, startsAtTop, type Card, type Column,
} from '../../ui'
import type { ControlledItem, Deal } from '../stock/reportDataResult'
import { createInventoryControl, type ControlTab, type InventoryControlModel } from './inventoryControl'
import './reports.css'

const tabs: { value: ControlTab; label: string }[] = [
  { value: 'control', label: 'Control' },
  { value: 'deals', label: 'Deals' },
  { value: 'summary', label: 'Summary' },
]

const amount = { width: '3.25rem', isAtEnd: true }
const itemColumns = (): Column<ControlledItem>[] => [
  {
    heading: Lang.trans('Product'), cell: ({ cItemId, code, name }) => (cItemId ? `[${code}] ${name}` : name),
    width: '2fr', phone: 1, isStrong: true,
  },
  { heading: 'Start', cell: ({ startQty }) => startQty, phone: 2, phoneText: 'Start {}', ...amount },
  {
    heading: 'Purchased', cell: ({ purchasedQty }) => purchasedQty,
    phone: 2, phoneText: 'Purchased {}', ...amount, width: '4.5rem',
  },
  { heading: 'Sales', cell: ({ salesQty }) => salesQty, phone: 2, phoneText: 'Sales {}', ...amount },
  {
    heading: 'Exchange', cell: ({ exchangeQty }) => exchangeQty,
    phone: 2, phoneText: 'Exchange {}', ...amount, width: '4.25rem',
  },
  { heading: 'Adjust', cell: ({ movedQty }) => movedQty, phone: 3, phoneText: 'Adjust {}', ...amount },
  { heading: 'Ending', cell: ({ endingQty }) => endingQty, phone: 3, phoneText: 'Ending {}', ...amount },
  {
    heading: `Pick-Up ${CURRENCY_SIGN}`, cell: ({ purchaseAmount }) => purchaseAmount,
    phone: 3, phoneText: 'Pick-Up {}', ...amount, width: '4.25rem',
  },
  {
    heading: 'Cash Value', cell: ({ totalAmount }) => totalAmount,
    phone: 1, ...amount, width: '5.5rem', isStrong: true,
  },
]
const dealColumns = (): Column<Deal>[] => [
  { heading: 'Deal Name', cell: ({ name }) => name, width: '2fr', phone: 1, isStrong: true },
  { heading: '# of Boxes', cell: ({ totalQty }) => totalQty, width: '6rem', phone: 2, phoneText: '# of Boxes {}', isAtEnd: true },
  { heading: 'Deal Amount', cell: ({ price }) => price, width: '7rem', phone: 2, phoneText: 'Deal Amount {}', isAtEnd: true },
  {
    heading: 'Total Amount', cell: ({ totalAmount }) => totalAmount,
    width: '7rem', phone: 1, isAtEnd: true, isStrong: true,
  },
]

const Row = (cells: JSX.Element): JSX.Element => <div class="reportRow">{cells}</div>

/** A phone has no room for more than the filter's name. */
function filterText(filter: string): string {
  if (!filter) return Lang.trans('FilterOff')
  return device.isPhone ? filter : `${Lang.trans('Filter')}: ${filter}`
}

const ControlBar = ({ model }: { model: InventoryControlModel }): JSX.Element => (
  <>
    <Button look={model.report.filter ? 'danger' : 'action'} onPress={model.chooseFilter}>
      {filterText(model.report.filter)}
    </Button>
    <Pager title={`${model.report.page} of ${model.pages()}`} isFirst={model.report.page <= 1}
      isLast={model.report.page >= model.pages()} onTurn={model.turn} />
  </>
)

const Deals = ({ model: { report } }: { model: InventoryControlModel }): JSX.Element => (
  <>
    <ColumnList each={report.deals} columns={dealColumns} empty={Lang.trans('no_rec_fnd')}>{Row}</ColumnList>
    <p class="reportTotals">
      <span>Total Credit Reimbursement: {formatMoney(report.totalExchange)}</span>
      <span>Total Deals Reimbursement: {formatMoney(report.totalDeals)}</span>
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

const AskDay = ({ model: { report, setReport, generate } }: { model: InventoryControlModel }): JSX.Element => (
  <Sheet id="InventoryControlSearch" title={Lang.trans('Search')} open={report.isAsking}
    closeLabel={Lang.trans('Cancel')} onClose={() => setReport({ isAsking: false })}>
    <FormGroup>
      <DateField id="dpRptEndDate" label="Inventory Date" value={report.day}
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
  return (
    <Page bottom={report.tab === 'control' && <ControlBar model={model} />}>
      <Segmented label="Inventory Control" options={tabs} value={report.tab}
        onChange={(tab) => setReport({ tab: tab as ControlTab })} />
      <Show when={report.shownDay !== localDay()}>
        <p class="reportDay">Inventory Date: {formatDate(report.shownDay)}</p>
      </Show>
      <div ref={startsAtTop(() => [report.tab, report.page, report.filter, report.items])} class="report">
        <Switch>
          <Match when={report.tab === 'control'}>
            <ColumnList id="controlledItems" each={model.shown()} columns={itemColumns} empty={Lang.trans('no_rec_fnd')}>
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

export function frmInventoryControl(): Card {
  const model = createInventoryControl()
  const view = (): JSX.Element => <InventoryControlView model={model} />
  return { id: 'InventoryControl', view, onShow: model.activate, onHide: model.leave }
}
