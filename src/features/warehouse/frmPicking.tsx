/*
 * Draws order picking: the list of warehouse orders with its search sheet, the counting of the
 * chosen orders, and the sheet on which they get their staging locations. One picking model stands
 * behind these views and carries the search, the selection, the counting work and the staging.
 * Chosen orders are opened for viewing or for picking, and finishing the count calls the model's
 * fulfill. The counting card is put on ZORRovo during setup, and the list is returned to the
 * caller.
 */
import { Show, type JSX } from 'solid-js'
import { formatListDay } from '../../database/formats'
import { formatShipTo } from '../../framework/values'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import {
  BtnDeleteToggle, Button, ColumnList, DateField, FormGroup, List, ListRow, NumberField, optionsOf, Page, SelectBox,
  SelectField, Sheet, type Column,
} from '../../ui'
import { CountingView } from './CountingView'
import { createPicking, type Picking, type WarehouseOrder } from './picking'
import type { WorkList } from './screens'
import type { Staging } from './staging'
import './warehouse.css'

/**
 * A function for the sake of the language: the headings are looked up when it runs, not on import.
 * Items and quantity share one column, so 3 items with 40 pieces read "3 / 40".
 */
const orderColumns = (): Column<WarehouseOrder>[] => [
  { heading: Lang.trans('OrderNo'), cell: ({ id }) => id, width: '4rem', phone: 2, isStrong: true },
  { heading: Lang.trans('Account #'), cell: ({ cAccountId }) => cAccountId, width: '4.5rem', phone: 2 },
  { heading: Lang.trans('Customer'), cell: ({ accountName }) => accountName, width: '2fr', phone: 1, isStrong: true },
  {
    heading: Lang.trans('Address'), cell: ({ shipToAddress }) => formatShipTo(shipToAddress), width: '2fr',
    phone: 3, isBelow: true,
  },
  { heading: Lang.trans('Truck Route'), cell: ({ truckName }) => truckName, width: '1fr', phone: 2 },
  {
    heading: Lang.trans('Order Date'), cell: ({ cOrderDate }) => formatListDay(cOrderDate), width: '5.75rem',
    phone: 2, isAtEnd: true,
  },
  {
    heading: Lang.trans('Ship_Date'), cell: ({ shipDate }) => formatListDay(shipDate), width: '5.75rem', phone: 3,
    phoneText: '→ {}', isAtEnd: true, isBelow: true,
  },
  {
    heading: Lang.trans('Items/Qty'), cell: ({ numberOfItems, totalQuantity }) => `${numberOfItems} / ${totalQuantity}`,
    width: '4.5rem', phone: 1, isAtEnd: true, isStrong: true,
  },
]

/**
 * Enter in the order or account number starts the same search as the button; the truck and the
 * dates have no such shortcut. The blank option with the value 0 stands for no truck.
 */
function SearchForm({ model }: { model: Picking }): JSX.Element {
  const { search, enter, startSearch } = model
  return (
    <>
      <FormGroup>
        <NumberField label={Lang.trans('Order #')} value={search.form.order} onInput={(order) => enter({ order })}
          onEnter={startSearch} />
        <SelectField label={Lang.trans('Truck')} options={[{ value: 0, label: '' }, ...optionsOf(search.trucks)]}
          value={search.form.truck} onChange={(truck) => enter({ truck: Number(truck) })} />
        <NumberField label={Lang.trans('Account #')} value={search.form.account}
          onInput={(account) => enter({ account })}
          onEnter={startSearch} />
        <DateField label={Lang.trans('From Date')} value={search.form.fromDate}
          onInput={(fromDate) => enter({ fromDate })} />
        <DateField label={Lang.trans('To Date')} value={search.form.toDate} onInput={(toDate) => enter({ toDate })} />
      </FormGroup>
      <footer class="sheetButtons">
        <Button look="action" onPress={model.reset}>{Lang.trans('Reset1')}</Button>
        <Button look="confirm" onPress={startSearch}>{Lang.trans('Search')}</Button>
      </footer>
    </>
  )
}

/**
 * The search sheet belongs to the list's page, and its visibility follows search.isFormOpen.
 * Closing it goes through cancelForm, so the model decides what becomes of the input. VIEW and
 * PICK open the same chosen orders; the flag is true for viewing.
 */
function PickingView({ model }: { model: Picking }): JSX.Element {
  // The selection holds ids, not rows: an order is still recognised as chosen when a new search
  // replaces the row objects.
  const { orders: { list, toggle }, search } = model
  return (
    <Page
      top={
        <div class="listFigures">
          <span>{Lang.label('ORDERS SELECTED')} <b>{list.chosen.length}</b></span>
          <span>{Lang.label('TOTAL ORDERS')} <b>{list.rows.length}</b></span>
        </div>
      }
      bottom={
        <>
          <Button look="action" onPress={() => model.open(true)}>{Lang.trans('VIEW')}</Button>
          <Button icon="refresh" label={Lang.trans('Refresh')} onPress={model.startSearch} />
          <Button look="confirm" onPress={() => model.open(false)}>{Lang.trans('PICK')}</Button>
        </>
      }>
      <ColumnList id="warehouseOrders" each={list.rows} columns={orderColumns}
        empty={list.isLoaded && Lang.trans('no_rec_fnd')}>
        {(cells, { id }) => <ListRow pressed={list.chosen.includes(id)} onPress={() => toggle(id)}>{cells}</ListRow>}
      </ColumnList>
      <Sheet id="PickingSearch" title={Lang.trans('Search')} open={search.isFormOpen} full
        closeLabel={Lang.trans('Cancel')} onClose={model.cancelForm}>
        <SearchForm model={model} />
      </Sheet>
    </Page>
  )
}

/** It stays until every order has its place, or the user gives up what the office doesn't take. */
function OrdersDistribution({ model }: { model: Staging }): JSX.Element {
  const { staging } = model
  // A function, so that the options are built from the locations present when the markup reads
  // them. While there are none, the placeholder with the value 0 is the single option, and an
  // order without a place can show it.
  const locations = () => [{ value: 0, label: Lang.trans('Staging Location') }, ...(staging.locations ?? []).map(
    ({ cWarehouseLocationId, name }) => ({ value: cWarehouseLocationId, label: name }),
  )]
  // The empty onClose ignores the sheet's own way of closing, since visibility depends on
  // staging.isOpen alone. The ways out are Save and, once hasFailed is set, Exit.
  return (
    <Sheet id="OrdersDistribution" title={Lang.trans('Orders Distribution')} open={staging.isOpen} onClose={() => {}}>
      <List each={model.orders()}>
        {({ id, cAccountId, accountName, cWarehouseLocationId, locationName }) => (
          <div class="stagedOrder">
            <span><b>[{id}]</b> [{cAccountId}] {accountName}</span>
            <SelectBox label={`${Lang.label('Staging Location')} ${id}`} options={locations()}
              value={cWarehouseLocationId} stored={locationName}
              onChange={(location) => model.choose(id, Number(location))} />
          </div>
        )}
      </List>
      <footer class="sheetButtons">
        <Show when={staging.hasFailed}>
          <BtnDeleteToggle of={staging} text={Lang.trans('Exit')} onPress={model.giveUp} />
        </Show>
        <Button look="confirm" onPress={model.save}>{Lang.trans('Save')}</Button>
      </footer>
    </Sheet>
  )
}

/**
 * Creates one model for the list, the counting and the staging, so what was chosen or counted
 * doesn't depend on which card is drawn.
 */
export function frmPicking(): WorkList {
  const model = createPicking()
  // Looked up once, so the language has to be loaded before this runs.
  const captions = {
    id: 'pickingLines', document: Lang.trans('Order #'), count: Lang.trans('Pick'), take: Lang.trans('PICK'),
    finish: Lang.trans('FULFILL'), total: `${Lang.label('TOTAL PICK')} `,
  }
  // The scans are asked for through a function, so the answer turns to 'refused' as soon as the
  // work reports isFulfilled, without the card being set up again.
  ZORRovo.PickingListEdit = {
    id: 'PickingListEdit',
    // The distribution sheet exists while work is running and is removed when it ends. Its state
    // lives in the model's staging, not in the sheet, so removing it discards no choices by
    // itself.
    view: () => (
      <CountingView work={model.work} captions={captions} onFinish={model.fulfill}>
        <Show when={model.work.work.isRunning}><OrdersDistribution model={model.staging} /></Show>
      </CountingView>
    ),
    // What the office has taken is counted no more.
    scans: () => (model.work.more().isFulfilled ? 'refused' : model.work.scans()),
  }
  // Showing the list calls startSearchAgain, whereas Refresh and the search form call startSearch.
  return {
    id: 'PickingList', view: () => <PickingView model={model} />, onShow: model.startSearchAgain,
    resume: model.work.resume,
  }
}
