/*
 * Draws the sales screen: a form for the period, the buttons, and below them the finished report.
 * frmSales makes one model and hands it to the view, which reads its state and calls its methods
 * for printing and generating. Callers start with showSalesReport, which tells the model the kind
 * before the card appears.
 */
import { For, Show, type JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { Button, ColumnList, DateField, FormGroup, Page, type Column } from '../../ui'
import { companyOf, logoOf } from '../documents/company'
import './reports.css'
import { createSales, type CustomerSales, type SalesLine, type SalesModel, type SalesReport } from './salesReport'
import type { SalesScreen } from './screens'

/**
 * A function, so the headings are translated when the columns are asked for, not when the module
 * loads.
 */
const customerColumns = (): Column<CustomerSales>[] => [
  { heading: Lang.trans('Acct#'), cell: ({ cAccountId }) => cAccountId, width: '6rem', phone: 2 },
  { heading: Lang.trans('Company'), cell: ({ CompanyName }) => CompanyName, width: '1fr', phone: 1, isStrong: true },
  { heading: Lang.trans('Total'), cell: ({ total }) => total, width: '8rem', phone: 1, isStrong: true, isAtEnd: true },
]

const Lines = (props: { each: SalesLine[] }): JSX.Element => (
  <FormGroup>
    <For each={props.each}>
      {({ label, value, isStrong }) => (
        <div class="summaryLine" classList={{ strong: isStrong }}><span>{label}</span><span>{value}</span></div>
      )}
    </For>
  </FormGroup>
)

/**
 * The company is read once, when the head is created. Without a logo there is no image element at
 * all.
 */
function CompanyHead(): JSX.Element {
  const { name, address, phone } = companyOf()
  return (
    <header class="companyHead">
      <Show when={logoOf()}>{(logo) => <img src={logo()} alt="" />}</Show>
      <b>{name}</b>
      <For each={[...address, ...phone]}>{(line) => <small>{line}</small>}</For>
    </header>
  )
}

/**
 * Whether there are customers decides the form: without them only facts and totals remain. An
 * empty list still counts as customers, so the company head appears and the table says that
 * nothing was found.
 */
const Report = (props: { report: SalesReport }): JSX.Element => (
  <div class="report stack">
    <Show when={props.report.customers}><CompanyHead /></Show>
    <Lines each={props.report.facts} />
    <Show when={props.report.customers}>
      {(customers) => (
        <div>
          <ColumnList each={customers()} columns={customerColumns} empty={Lang.trans('no_rec_fnd')}>
            {(cells) => <div class="reportRow">{cells}</div>}
          </ColumnList>
        </div>
      )}
    </Show>
    <Lines each={props.report.totals} />
  </div>
)

/**
 * Emptying a date field is ignored, so the period keeps its former day at that end. The fields of
 * the state are read inside the JSX, where Solid can track them; unpacking them beforehand would
 * freeze their first values.
 */
function SalesView({ model }: { model: SalesModel }): JSX.Element {
  const { sales, setSales } = model
  return (
    <Page
      bottom={
        <>
          <Show when={sales.hasPrinter}>
            <Button id="btnPrintSales" onPress={model.print}>{Lang.trans('Print')}</Button>
          </Show>
          <Button id="btnGenerateSales" look="confirm" onPress={model.generate}>{Lang.trans('Generate')}</Button>
        </>
      }>
      <div class="stack">
        <FormGroup>
          <DateField id="dpSalesStart" label={Lang.trans('Start_Date')} value={sales.startDate}
            onInput={(startDate) => startDate && setSales({ startDate })} />
          <DateField id="dpSalesEnd" label={Lang.trans('End_Date')} value={sales.endDate}
            onInput={(endDate) => endDate && setSales({ endDate })} />
        </FormGroup>
      </div>
      <Show when={sales.report}>{(report) => <Report report={report()} />}</Show>
    </Page>
  )
}

export function frmSales(): SalesScreen {
  // Made outside the view, so drawing the view again works on the same model.
  const model = createSales()
  const card: SalesScreen = {
    id: 'Sales',
    view: () => <SalesView model={model} />,
    showSalesReport(kind, title) {
      model.open(kind)
      main().switchCards(card, title)
    },
  }
  return card
}
