import { createMemo, createSignal, For, type JSX } from 'solid-js'
import { scanner } from '../../device/scanner'
import { roundMoney } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import {
  Badge, Button, ColumnList, DateField, FormGroup, List, ListRow, NumberField, optionsOf, Page, SelectField, Sheet,
  TextField, type Column,
} from '../../ui'
import { CountingView } from './CountingView'
import { createLoading, invoiceStatus, type Invoice, type Loading } from './loading'
import { createLoadParameters, type LoadParameters } from './loadParameters'
import { formatShipTo, type Truck } from './office'
import type { WorkList } from './screens'
import { createTruckSummary, loadedShare, type SummaryModel, type TruckSummary } from './truckSummary'
import './warehouse.css'

const truckOptions = (trucks: Truck[], none: string) => [{ value: 0, label: none }, ...optionsOf(trucks)]

function SummaryRow({ model, row }: { model: SummaryModel; row: TruckSummary }): JSX.Element {
  return (
    <div class="truckRow">
      <ListRow pressed={model.summary.chosen === row} onPress={() => model.choose(row)}>
        <span class="main">{row.name}</span>
        <span class="sub truckFigures">
          <span>G/W: {row.totalWeight}</span><span>Units: {row.totalUnits}</span>
          <span>Invoices: {row.totalInvoices}</span>
          <span>Stops: {row.totalStops}</span><span>Loaded: {loadedShare(row)}%</span>
        </span>
      </ListRow>
      <Button icon="forward" label={`Invoices: ${row.name}`}
        onPress={() => model.openTruck({ cTruckId: row.cTruckId, name: row.name, day: row.day })} />
    </div>
  )
}

function SummaryView({ model }: { model: SummaryModel }): JSX.Element {
  const { summary, enter } = model
  const days = createMemo(() => [...new Set(summary.rows.map(({ day }) => day))])
  return (
    <Page bottom={<Button look="confirm" icon="truck" onPress={model.dispatch}>DISPATCH</Button>}>
      <div class="truckSearch">
        <FormGroup>
          <DateField label="SHIP DATE:" value={summary.form.fromDate} onInput={(fromDate) => enter({ fromDate })} />
          <DateField label="TO:" value={summary.form.toDate} onInput={(toDate) => enter({ toDate })} />
          <SelectField label="Truck" options={truckOptions(summary.trucks, 'All trucks')} value={summary.form.truck}
            onChange={(truck) => enter({ truck: Number(truck) })} />
        </FormGroup>
        <Button look="action" onPress={model.reset}>{Lang.trans('Reset1')}</Button>
      </div>
      <For each={days()} fallback={<div class="emptyList">{Lang.trans('no_rec_fnd')}</div>}>
        {(day) => (
          <section class="truckDay">
            <h3>Ship Date: {day}</h3>
            <List each={summary.rows.filter((row) => row.day === day)}>
              {(row) => <SummaryRow model={model} row={row} />}
            </List>
          </section>
        )}
      </For>
    </Page>
  )
}

const tones: Record<number, 'yellow' | 'green'> = { [invoiceStatus.loading]: 'yellow', [invoiceStatus.loaded]: 'green' }

const invoiceColumns = (): Column<Invoice>[] => [
  { heading: 'Invoice#', cell: ({ id }) => id, width: '4rem', phone: 2, phoneText: '[{}]', isStrong: true },
  { heading: 'Account#', cell: ({ cAccountId }) => cAccountId, width: '4.5rem', phone: 2, phoneText: '[{}]' },
  { heading: Lang.trans('Customer'), cell: ({ accountName }) => accountName, width: '2fr', phone: 1, isStrong: true },
  {
    heading: Lang.trans('Address'), cell: ({ shipToAddress }) => formatShipTo(shipToAddress), width: '2fr',
    isExtra: true,
  },
  {
    heading: Lang.trans('Units'), cell: ({ totalUnits }) => totalUnits, width: '3rem', phone: 3, phoneText: 'Units: {}',
  },
  { heading: 'GW', cell: ({ totalWeight }) => totalWeight, width: '4rem', phone: 3, phoneText: 'GW: {}' },
  { heading: 'Stops', cell: ({ totalStops }) => totalStops, width: '3rem', phone: 3, phoneText: 'Stops: {}' },
  {
    heading: Lang.trans('Status'), cell: ({ status, statusName }) => <Badge tone={tones[status]}>{statusName}</Badge>,
    width: '6.5rem', phone: 2, isAtEnd: true,
  },
  { heading: Lang.trans('Location'), cell: ({ location }) => location, width: '4rem', phone: 3, isAtEnd: true },
]

function PlanSheet({ model }: { model: LoadParameters }): JSX.Element {
  const { form, enter } = model
  return (
    <Sheet id="SetLoadTruckParameters" title="Update Invoice(s) Info" open={form.isOpen}
      closeLabel={Lang.trans('Cancel')} onClose={model.close}>
      <FormGroup>
        <TextField label="Invoice #" value={form.ids} disabled onInput={() => {}} />
        <NumberField label="Stop #" value={form.plan.stop} onInput={(stop) => enter({ stop })} />
        <SelectField label="Truck" options={truckOptions(form.trucks, '')} value={form.plan.truck}
          onChange={(truck) => enter({ truck: Number(truck) })} />
        <DateField label={Lang.trans('Ship_Date')} value={form.plan.shipDate}
          onInput={(shipDate) => enter({ shipDate })} />
      </FormGroup>
      <footer class="sheetButtons"><Button look="confirm" onPress={model.save}>{Lang.trans('Save')}</Button></footer>
    </Sheet>
  )
}

function InvoicesView({ model, parameters }: { model: Loading; parameters: LoadParameters }): JSX.Element {
  const { list, toggle } = model.invoices
  const sum = (valueOf: (invoice: Invoice) => number): number =>
    roundMoney(list.rows.reduce((total, row) => total + valueOf(row), 0))
  return (
    <Page
      top={
        <div class="listFigures">
          <span>Invoices Selected: <b>{list.chosen.length}</b></span>
          <span>Units: <b>{sum(({ totalUnits }) => totalUnits)}</b></span>
          <span>GW: <b>{sum(({ totalWeight }) => totalWeight)}</b></span>
          <span>Invoices: <b>{list.rows.length}</b></span>
          <span>Stops: <b>{new Set(list.rows.map(({ totalStops }) => totalStops)).size}</b></span>
        </div>
      }
      bottom={
        <>
          <Button look="action" onPress={() => model.open(true)}>VIEW</Button>
          <Button icon="refresh" label="Refresh" onPress={model.refreshInvoices} />
          <Button icon="compose" label="Update Invoice(s) Info" onPress={parameters.open} />
          <Button look="confirm" onPress={() => model.open(false)}>LOAD</Button>
        </>
      }>
      <ColumnList id="truckInvoices" each={list.rows} columns={invoiceColumns} empty={Lang.trans('no_rec_fnd')}>
        {(cells, { id }) => <ListRow pressed={list.chosen.includes(id)} onPress={() => toggle(id)}>{cells}</ListRow>}
      </ColumnList>
      <PlanSheet model={parameters} />
    </Page>
  )
}

const TruckConfirmation = ({ model }: { model: Loading }): JSX.Element => (
  <Sheet id="ScanTruck" title="Scan" open={model.confirmation.isOpen} onClose={model.closeConfirmation}>
    <FormGroup>
      <SelectField label="Truck" options={truckOptions(model.confirmation.trucks, '')} value={model.confirmation.truck}
        onChange={(truck) => model.chooseTruck(Number(truck))} />
    </FormGroup>
    <footer class="sheetButtons">
      <Button look="action" onPress={model.closeConfirmation}>{Lang.trans('Cancel')}</Button>
      <Button look="confirm" onPress={model.completeLoadTruck}>{Lang.trans('Save')}</Button>
    </footer>
  </Sheet>
)

export function frmLoadTruck(): WorkList {
  const model = createLoading()
  const summary = createTruckSummary(model)
  const parameters = createLoadParameters(model)
  const [showing, setShowing] = createSignal(0)
  const captions = {
    id: 'loadingLines', document: 'Invoice #', count: 'Load', take: 'LOAD', finish: 'LOAD', total: 'TOTAL LOAD: ',
  }
  ZORRovo.LoadTruck = {
    id: 'LoadTruck', view: () => <InvoicesView model={model} parameters={parameters} />, onShow: model.refreshInvoices,
  }
  ZORRovo.LoadTruckEdit = {
    id: 'LoadTruckEdit',
    view: () => (
      <CountingView work={model.work} captions={captions} showing={showing()} onFinish={model.finish}
        before={<span>GW: {roundMoney(model.work.counting.list.weight)} LBS</span>}>
        <TruckConfirmation model={model} />
      </CountingView>
    ),
    onShow: () => void setShowing((count) => count + 1),
    onHide: () => scanner?.hide(),
  }
  return {
    id: 'LoadTruckSummary', view: () => <SummaryView model={summary} />, onShow: summary.activate,
    resume: model.work.resume,
  }
}
