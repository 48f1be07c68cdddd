/*
 * Draws the screens of truck loading: the trucks by day, the invoices of one truck, and the
 * counting of the chosen invoices with the sheet that confirms the truck. They share one loading
 * model, from which the models of the summary and of the plan sheet are made, so the truck opened
 * in one screen is the one whose invoices the next reads. The views keep no data of their own:
 * they read the models' state and pass presses and input back to them. The invoice and counting
 * cards are put on ZORRovo, while the summary is returned to the caller, so the setup has to run
 * before the loading model switches to either card.
 */
import { createMemo, For, type JSX } from 'solid-js'
import { roundMoney } from '../../framework/values'
import { formatShipTo } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import {
  Badge, Button, ColumnList, DateField, FormGroup, List, ListRow, NumberField, optionsOf, Page, SelectField, Sheet,
  TextField, type Column,
} from '../../ui'
import { CountingView } from './CountingView'
import { createLoadParameters, type LoadParameters } from './loadParameters'
import { createLoading, type Invoice, type Loading } from './loading'
import { invoiceStatus, type Truck } from './office'
import type { WorkList } from './screens'
import { createTruckSummary, loadedShare, type SummaryModel, type TruckSummary } from './truckSummary'
import './warehouse.css'

/**
 * The value 0 stands for no truck, under whatever text the caller gives it. The plan sheet depends
 * on this: saving reads 0 as leaving each invoice on its own truck.
 */
const truckOptions = (trucks: Truck[], none: string) => [{ value: 0, label: none }, ...optionsOf(trucks)]

/**
 * Pressing the row chooses the truck, while the arrow opens its invoices. The button stands beside
 * the ListRow, not inside it, so opening doesn't choose as well. The chosen row is compared by
 * identity: a copy with the same values wouldn't show as pressed.
 */
function SummaryRow({ model, row }: { model: SummaryModel; row: TruckSummary }): JSX.Element {
  return (
    <div class="truckRow">
      <ListRow pressed={model.summary.chosen === row} onPress={() => model.choose(row)}>
        <span class="main">{row.name}</span>
        <span class="sub truckFigures">
          <span>{Lang.label('G/W')} {row.totalWeight}</span><span>{Lang.label('Units')} {row.totalUnits}</span>
          <span>{Lang.label('Invoices')} {row.totalInvoices}</span>
          <span>{Lang.label('Stops')} {row.totalStops}</span><span>{Lang.label('Loaded')} {loadedShare(row)}%</span>
        </span>
      </ListRow>
      <Button icon="forward" label={`${Lang.label('Invoices')} ${row.name}`}
        onPress={() => model.openTruck({ cTruckId: row.cTruckId, name: row.name, day: row.day })} />
    </div>
  )
}

/**
 * Groups the trucks under their ship dates. The notice for an empty list waits for isLoaded, so it
 * isn't shown before an answer has come.
 */
function SummaryView({ model }: { model: SummaryModel }): JSX.Element {
  const { summary, enter } = model
  // A Set keeps the order in which values first appear, so the sections follow the order of the
  // rows without sorting. Rows of days A, A, B give two sections, A and then B.
  const days = createMemo(() => [...new Set(summary.rows.map(({ day }) => day))])
  return (
    <Page bottom={<Button look="confirm" icon="truck" onPress={model.dispatch}>{Lang.trans('DISPATCH')}</Button>}>
      <div class="truckSearch">
        <FormGroup>
          <DateField label={Lang.label('SHIP DATE')} value={summary.form.fromDate}
            onInput={(fromDate) => enter({ fromDate })} />
          <DateField label={Lang.label('TO')} value={summary.form.toDate}
            onInput={(toDate) => enter({ toDate })} />
          <SelectField label={Lang.trans('Truck')} options={truckOptions(summary.trucks, Lang.trans('All trucks'))}
            value={summary.form.truck}
            onChange={(truck) => enter({ truck: Number(truck) })} />
        </FormGroup>
        <Button look="action" onPress={model.reset}>{Lang.trans('Reset1')}</Button>
      </div>
      <For each={days()} fallback={summary.isLoaded && <div class="emptyList">{Lang.trans('no_rec_fnd')}</div>}>
        {(day) => (
          <section class="truckDay">
            <h3>{Lang.label('Ship_Date')} {day}</h3>
            <List each={summary.rows.filter((row) => row.day === day)}>
              {(row) => <SummaryRow model={model} row={row} />}
            </List>
          </section>
        )}
      </For>
    </Page>
  )
}

/**
 * Other statuses have no entry here, so their badge gets undefined as its tone.
 */
const tones: Record<number, 'yellow' | 'green'> = { [invoiceStatus.loading]: 'yellow', [invoiceStatus.loaded]: 'green' }

/**
 * A function, because the headings are looked up when it runs. As a constant they would be fixed
 * on import, when the language may not be loaded yet.
 */
const invoiceColumns = (): Column<Invoice>[] => [
  { heading: Lang.trans('InvoiceNo'), cell: ({ id }) => id, width: '4rem', phone: 2, isStrong: true },
  { heading: Lang.trans('AccountNo'), cell: ({ cAccountId }) => cAccountId, width: '4.5rem', phone: 3 },
  { heading: Lang.trans('Customer'), cell: ({ accountName }) => accountName, width: '2fr', phone: 1, isStrong: true },
  {
    heading: Lang.trans('Address'), cell: ({ shipToAddress }) => formatShipTo(shipToAddress), width: '2fr',
    phone: 2, isBelow: true,
  },
  {
    heading: Lang.trans('Units'), cell: ({ totalUnits }) => totalUnits, width: '3rem', phone: 3,
    phoneText: `${Lang.label('Units')} {}`,
  },
  {
    heading: Lang.trans('GW'), cell: ({ totalWeight }) => totalWeight, width: '4.5rem', phone: 3,
    phoneText: `${Lang.label('GW')} {}`,
  },
  {
    heading: Lang.trans('Stops'), cell: ({ totalStops }) => totalStops, width: '3rem', phone: 3,
    phoneText: `${Lang.label('Stops')} {}`,
  },
  {
    heading: Lang.trans('Status'), cell: ({ status, statusName }) => <Badge tone={tones[status]}>{statusName}</Badge>,
    width: '6.5rem', phone: 1, isAtEnd: true,
  },
  {
    heading: Lang.trans('Location'), cell: ({ location }) => location, width: '4rem', phone: 2, isAtEnd: true,
    isBelow: true,
  },
]

/**
 * Shows what the chosen invoices have in common. A blank field means that they differ or have no
 * value, and saving it blank leaves each invoice as it is. The invoice numbers are there to be
 * read: their field is disabled and its input handler does nothing.
 */
function PlanSheet({ model }: { model: LoadParameters }): JSX.Element {
  // The store may be taken out of the model, but its properties have to be read in the markup:
  // taking out form.plan's values here would freeze the fields at their first state.
  const { form, enter } = model
  return (
    <Sheet id="SetLoadTruckParameters" title={Lang.trans('Update Invoice(s) Info')} open={form.isOpen}
      closeLabel={Lang.trans('Cancel')} onClose={model.close}>
      <FormGroup>
        <TextField label={Lang.trans('Invoice #')} value={model.ids()} disabled onInput={() => {}} />
        <NumberField label={Lang.trans('Stop #')} value={form.plan.stop} onInput={(stop) => enter({ stop })} />
        <SelectField label={Lang.trans('Truck')} options={truckOptions(form.trucks, '')} value={form.plan.truck}
          onChange={(truck) => enter({ truck: Number(truck) })} />
        <DateField label={Lang.trans('Ship_Date')} value={form.plan.shipDate}
          onInput={(shipDate) => enter({ shipDate })} />
      </FormGroup>
      <footer class="sheetButtons"><Button look="confirm" onPress={model.save}>{Lang.trans('Save')}</Button></footer>
    </Sheet>
  )
}

/**
 * Units, weight, invoices and stops are figures of the whole list; the first figure alone follows
 * the selection. VIEW and LOAD open the same chosen invoices and differ in the flag they pass,
 * which is true for viewing.
 */
function InvoicesView({ model, parameters }: { model: Loading; parameters: LoadParameters }): JSX.Element {
  const { list, toggle } = model.invoices
  // Adding fractions leaves binary remainders, as 0.1 + 0.2 gives 0.30000000000000004, hence the
  // rounding of the finished total. An empty list gives 0.
  const sum = (valueOf: (invoice: Invoice) => number): number =>
    roundMoney(list.rows.reduce((total, row) => total + valueOf(row), 0))
  // The stops are counted by their different values, not added up: invoices with 1, 1 and 2 in
  // totalStops make two stops.
  return (
    <Page
      top={
        <div class="listFigures">
          <span>{Lang.label('Invoices Selected')} <b>{list.chosen.length}</b></span>
          <span>{Lang.label('Units')} <b>{sum(({ totalUnits }) => totalUnits)}</b></span>
          <span>{Lang.label('GW')} <b>{sum(({ totalWeight }) => totalWeight)}</b></span>
          <span>{Lang.label('Invoices')} <b>{list.rows.length}</b></span>
          <span>{Lang.label('Stops')} <b>{new Set(list.rows.map(({ totalStops }) => totalStops)).size}</b></span>
        </div>
      }
      bottom={
        <>
          <Button look="action" onPress={() => model.open(true)}>{Lang.trans('VIEW')}</Button>
          <Button icon="refresh" label={Lang.trans('Refresh')} onPress={model.refreshInvoices} />
          <Button icon="compose" label={Lang.trans('Update Invoice(s) Info')} onPress={parameters.open} />
          <Button look="confirm" onPress={() => model.open(false)}>{Lang.trans('LOAD')}</Button>
        </>
      }>
      <ColumnList id="truckInvoices" each={list.rows} columns={invoiceColumns}
        empty={list.isLoaded && Lang.trans('no_rec_fnd')}>
        {(cells, { id }) => <ListRow pressed={list.chosen.includes(id)} onPress={() => toggle(id)}>{cells}</ListRow>}
      </ColumnList>
      <PlanSheet model={parameters} />
    </Page>
  )
}

/**
 * Opened by the model's finish when scanners are enabled or the work was scanned; otherwise the
 * load is completed without it. It starts at 0, the blank option. A scan that matches a truck's
 * barCode, code or Id selects that truck, and one that matches none leaves the selection alone.
 */
const TruckConfirmation = ({ model }: { model: Loading }): JSX.Element => (
  <Sheet id="ScanTruck" title={Lang.trans('Scan')} open={model.confirmation.isOpen}
    onScan={model.scanTruck} onClose={model.closeConfirmation}>
    <FormGroup>
      <SelectField label={Lang.trans('Truck')} options={truckOptions(model.confirmation.trucks, '')}
        value={model.confirmation.truck}
        onChange={(truck) => model.chooseTruck(Number(truck))} />
    </FormGroup>
    <footer class="sheetButtons">
      <Button look="action" onPress={model.closeConfirmation}>{Lang.trans('Cancel')}</Button>
      <Button look="confirm" onPress={model.completeLoadTruck}>{Lang.trans('Save')}</Button>
    </footer>
  </Sheet>
)

/**
 * Builds the models once and hands them to the views, so a selection or a count outlives the
 * drawing of a card. The loading model has to come first, since the other two are made from it.
 */
export function frmLoadTruck(): WorkList {
  const model = createLoading()
  const summary = createTruckSummary(model)
  const parameters = createLoadParameters(model)
  // These texts are looked up once, at setup, so the language has to be loaded before this
  // function is called.
  const captions = {
    id: 'loadingLines', document: Lang.trans('Invoice #'), count: Lang.trans('Load'), take: Lang.trans('LOAD'),
    finish: Lang.trans('LOAD'), total: `${Lang.label('TOTAL LOAD')} `,
  }
  // The refresh reads the truck that is set when it runs. That is why openTruck stores the truck
  // before it switches to this card.
  ZORRovo.LoadTruck = {
    id: 'LoadTruck', view: () => <InvoicesView model={model} parameters={parameters} />, onShow: model.refreshInvoices,
  }
  // The loading model names this card by the same id when it creates its work, so the two have to
  // change together.
  ZORRovo.LoadTruckEdit = {
    id: 'LoadTruckEdit',
    // The weight is read inside the view, so it follows the counting. The confirmation is a child
    // of the counting screen and is drawn with it.
    view: () => (
      <CountingView work={model.work} captions={captions} onFinish={model.finish}
        before={<span>{Lang.label('GW')} {roundMoney(model.work.counting.list.weight)} {Lang.trans('LBS')}</span>}>
        <TruckConfirmation model={model} />
      </CountingView>
    ),
    scans: model.work.scans,
  }
  // The loading model returns to ZORRovo.LoadTruckSummary, which isn't set here: whoever calls
  // this has to put the returned card there.
  return {
    id: 'LoadTruckSummary', view: () => <SummaryView model={summary} />, onShow: summary.activate,
    resume: model.work.resume,
  }
}
