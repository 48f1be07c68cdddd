import { createEffect, createSignal, Match, on, onMount, Show, Switch, type JSX } from 'solid-js'
import { formatDate, formatDay, getFrequencyDaysColor } from '../database/formats'
import { iZOR } from '../database/iZOR'
import type { Contact } from '../database/models'
import { device, isKUD, isYUT } from '../framework/environment'
import { ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { Badge, Button, List, ListRow, Page, Pager, runAction, SearchField, SelectBox, Sheet, type Card } from '../ui'
import { swipes } from '../ui/swipe'
import { accountNumber, createCustomerList, filterOptions, searchByOptions, type CustomerList } from './customerList'
import './customers.css'
import { CustomFilterSheet } from './frmCustomFilter'
import { customerFilter, searchBy } from './searchCodes'

/** Warehouse staff and drivers make no visits. */
const showsVisits = (): boolean => !isYUT && !isKUD

const place = ({ address, city, state, zipCode }: Contact): string =>
  [address, city, [state, zipCode].filter(Boolean).join(' ')].filter(Boolean).join(', ')

function Customer({ customer }: { customer: Contact }): JSX.Element {
  const days = Number(customer.frequencyDays)
  return (
    <span class="customer">
      <b>{customer.name}</b>
      <span class="number">{accountNumber(customer)}</span>
      <span class="place">{place(customer)}</span>
      <Show when={showsVisits()}>
        <span class="previous">{formatDate(customer.prevVisit)}</span>
        <span class="last">{device.isPhone ? formatDay(customer.lastVisit) : formatDate(customer.lastVisit)}</span>
        <Show when={iZOR.showCustomerFreq()}>
          <span class="due"><Show when={days}><Badge tone={getFrequencyDaysColor(days)}>{Math.abs(days)}</Badge></Show></span>
          <span class="frequency">{customer.frequency}</span>
        </Show>
      </Show>
    </span>
  )
}

/** Names the columns of a tablet; on a phone the rows speak for themselves. */
const Heading = (): JSX.Element => (
  <div class="customer heading" aria-hidden="true">
    <b>{Lang.trans('Company')}</b>
    <span class="number">{Lang.trans('AccountNo')}</span>
    <span class="place">{Lang.trans('Address')}</span>
    <Show when={showsVisits()}>
      <span class="previous">{Lang.trans('Prev_Call')}</span>
      <span class="last">{iZOR.isMorv() ? 'Last Sale' : Lang.trans('Last_Call')}</span>
      <Show when={iZOR.showCustomerFreq()}><span class="due">{Lang.trans('Freq')}</span><span class="frequency" /></Show>
    </Show>
  </div>
)

function SearchControls({ model }: { model: CustomerList }): JSX.Element {
  const { list } = model
  const cities = () => ZORRovo.CityStore!.records.map(({ city }) => ({ value: city, label: city }))
  const states = () => ZORRovo.StateStore!.records.map(({ state }) => ({ value: state, label: state }))
  return (
    <>
      <SelectBox id="ddcustfilterby" label={Lang.trans('Search')} options={searchByOptions()} value={list.filterBy}
        onChange={model.chooseSearchBy} />
      <Switch fallback={
        <SearchField id="txtCustFilterBy" label={Lang.trans('Search')} value={list.text}
          onSearch={(text, asked) => model.enter({ text }, asked)} />
      }>
        <Match when={list.filterBy === searchBy.city}>
          <SelectBox id="ddcity" label={Lang.trans('City')} options={cities()} value={model.city()}
            onChange={(city) => model.enter({ city })} />
        </Match>
        <Match when={list.filterBy === searchBy.state}>
          <SelectBox id="ddstate" label={Lang.trans('State')} options={states()} value={model.state()}
            onChange={(state) => model.enter({ state })} />
        </Match>
      </Switch>
    </>
  )
}

function FilterButton({ model }: { model: CustomerList }): JSX.Element {
  const [button, setButton] = createSignal<HTMLElement>()
  const active = () => filterOptions().find(({ filter }) => filter === model.list.filter)?.label
  const isOn = () => model.list.filter !== customerFilter.off
  const choose = (filter: number) => {
    setButton()
    return model.chooseFilter(filter)
  }
  return (
    <>
      <Button id="btnCuFilter" icon="filter" look={isOn() ? 'danger' : 'action'} badge={isOn()}
        label={isOn() ? `${Lang.trans('Filter')}: ${active()}` : active()} onPress={({ currentTarget }) => setButton(currentTarget)} />
      <Sheet id="customerFilters" title={Lang.trans('Filter')} open={!!button()} by={button()} onClose={() => setButton()}>
        <List each={filterOptions()}>
          {({ filter, label }) => (
            <ListRow pressed={filter === model.list.filter} onPress={() => choose(filter)}><span class="main">{label}</span></ListRow>
          )}
        </List>
      </Sheet>
    </>
  )
}

function CustomersView({ model }: { model: CustomerList }): JSX.Element {
  const { list } = model
  onMount(() => runAction(model.start))
  const turn = (step: 1 | -1): void => runAction(() => model.turnPage(step))
  const rows = (): Contact[] => ZORRovo.CustomersStore!.records
  const startAtTop = (element: HTMLElement): void => createEffect(on(rows, () => element.parentElement?.scrollTo({ top: 0 })))
  return (
    <Page
      top={<><SearchControls model={model} /><Show when={!iZOR.isMorv()}><FilterButton model={model} /></Show></>}
      bottom={
        <>
          <span class="found"><Show when={list.title}><Badge>{list.count}</Badge></Show></span>
          <Pager title={list.title} isFirst={list.page === 0} isLast={list.page + 1 >= list.totalPages} onTurn={turn}
            previousLabel={Lang.trans('Back')} nextLabel={Lang.trans('Next')} />
          <span class="toMap"><Button id="btnCuMap" icon="map" label={Lang.trans('Map')} onPress={model.showMap} /></span>
        </>
      }>
      <div ref={startAtTop} {...swipes(turn)}>
        <Heading />
        <List id="custList" each={rows()} empty={list.title && Lang.trans('no_rec_fnd')}>
          {(customer) => (
            <ListRow pressed={list.picked.includes(customer.cAccountId)} onPress={() => model.custListTap(customer)}>
              <Customer customer={customer} />
            </ListRow>
          )}
        </List>
      </div>
      <CustomFilterSheet filter={model.customFilter} />
    </Page>
  )
}

export function frmCustomers(): Card {
  const model = createCustomerList()
  return { id: 'Customers', view: () => <CustomersView model={model} />, onShow: model.activate }
}
