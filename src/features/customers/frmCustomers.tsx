/*
 * Draws the customer list: search field and filter on top, the rows in columns, and below them the
 * pager with a way to the map or back. What was typed, chosen and turned to goes to the model from
 * `createCustomerList`, which does the searching; the found customers are read from
 * `CustomersStore`. A tap on a row also goes to the model, which decides what it leads to.
 */
import { Match, onMount, Show, Switch, type JSX } from 'solid-js'
import { CustomFilterSheet } from '../customFields/CustomFilterSheet'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { mayOpen } from '../../shell/rights'
import {
  Badge, Button, ColumnList, ListRow, Page, Pager, runAction, SearchField, SelectBox, startsAtTop, type Card,
} from '../../ui'
import { FilterButton } from '../../ui/filterButton'
import { swipes } from '../../ui/swipe'
import { filterOptions, searchByOptions } from './customerFilters'
import { customerColumns } from './customerColumns'
import { createCustomerList, type CustomerList } from './customerList'
import './customers.css'
import { searchBy } from './searchCodes'
import { customers, pickedAccounts } from './state'

/**
 * Cities and states are picked from lists; any other search uses the text field. A choice from a
 * list is entered at once, while the text field also passes on whether the search was expressly
 * asked for.
 */
function SearchControls({ model }: { model: CustomerList }): JSX.Element {
  const { list } = model
  // A function, so the store is read only when the city list is on show; by then it has to exist.
  // The same goes for the states.
  const cities = () => ZORRovo.CityStore!.records.map(({ city }) => ({ value: city, label: city }))
  const states = () => ZORRovo.StateStore!.records.map(({ state }) => ({ value: state, label: state }))
  return (
    <>
      <SelectBox id="ddcustfilterby" label={Lang.trans('Search')} options={searchByOptions()} value={list.filterBy}
        onChange={model.chooseSearchBy} />
      <Switch fallback={
        <SearchField id="txtCustFilterBy" label={Lang.trans('Search')} value={list.text} held={list.held}
          onSearch={(text, asked) => model.enter({ text }, asked)} onClear={model.listAll} />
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

/**
 * An empty `list.title` means there is no result to speak of yet: neither the count nor the
 * message about no records is shown until it is set.
 */
function CustomersView({ model }: { model: CustomerList }): JSX.Element {
  const { list } = model
  onMount(() => runAction(model.start))
  // Shared by pager and swipes, so both turn pages in the same way.
  const turn = (step: 1 | -1): void => runAction(() => model.turnPage(step))
  // Read on each rendering rather than kept, so the rows follow the store when a search replaces
  // its records.
  const rows = (): Contact[] => ZORRovo.CustomersStore!.records
  return (
    <Page
      top={
        <>
          <SearchControls model={model} />
          <Show when={!iZOR.isMorv()}>
            <FilterButton id="btnCuFilter" options={filterOptions()} value={list.filter}
              onChoose={model.chooseFilter} />
          </Show>
        </>
      }
      bottom={
        <>
          <span class="beforePager"><Show when={list.title}><Badge>{list.count}</Badge></Show></span>
          <Pager title={list.title} isFirst={list.page === 0} isLast={list.page + 1 >= list.totalPages} onTurn={turn} />
          <span class="afterPager">
            {/* Whoever picks several customers needs the way back, and would lose them by a look at the map. */}
            <Show when={customers.selectedCustomersFn}
              fallback={mayOpen('Map')
                && <Button id="btnCuMap" icon="map" label={Lang.trans('Map')} onPress={model.showMap} />}>
              <Button id="btnCuPicked" look="confirm" onPress={main().ui.onUiBack}>{Lang.trans('Done')}</Button>
            </Show>
          </span>
        </>
      }>
      <div ref={startsAtTop(() => [list.page, list.searches])} {...swipes(turn)}>
        <ColumnList id="custList" isGradual each={rows()} columns={customerColumns}
          empty={list.title && Lang.trans('no_rec_fnd')}>
          {(cells, customer) => (
            <ListRow pressed={pickedAccounts().includes(customer.cAccountId)}
              onPress={() => model.custListTap(customer)}>
              {cells}
            </ListRow>
          )}
        </ColumnList>
      </div>
      <CustomFilterSheet filter={model.customFilter} />
    </Page>
  )
}

/**
 * The model is made once per card and outside `view`, so search, filter and page survive when the
 * view is drawn again.
 */
export function frmCustomers(): Card {
  const model = createCustomerList()
  const view = (): JSX.Element => <CustomersView model={model} />
  return { id: 'Customers', view, onShow: model.activate, readAhead: model.readAhead }
}
