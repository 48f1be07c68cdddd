/*
 * Shows the customers of one route page by page, and lets the user change who is on it and in
 * which order. The flag `listing.editActRoute` in the model's store decides what the view offers:
 * outside edit mode filter, pager and map, within it the bar for adding, marks, deletion and drag
 * handles. All changes go through the model. `frmRouteListing` makes the card around the view,
 * sets title and toolbar whenever it is shown, and gives the screens opened from here a way back
 * through `show`.
 */
import { Show, type JSX } from 'solid-js'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import {
  Badge, BtnDeleteToggle, Button, ColumnList, DragHandle, ListRow, NumberField, Page, Pager, runAction, startsAtTop,
  TextField, type RecordCard,
} from '../../ui'
import { FilterButton } from '../../ui/filterButton'
import { swipes } from '../../ui/swipe'
import { CustomFilterSheet } from '../customFields/CustomFilterSheet'
import { customerColumns } from '../customers/customerColumns'
import { customers } from '../customers/state'
import { editButton } from './editButton'
import { routeFilters, type RouteListingModel } from './routeListing'

/**
 * The ways to other screens. The card hands them to the view, because they need its `show` to lead
 * back.
 */
interface Ways {
  openCustomer: (customer: Contact) => unknown
  pickCustomers: () => unknown
}

/** In edit mode: who comes onto the route, by number or from the customer list. */
function AddBar({ model, pickCustomers }: { model: RouteListingModel } & Pick<Ways, 'pickCustomers'>): JSX.Element {
  // Chosen once each time the bar is built, since Solid runs a component's body only once. The bar
  // is built anew whenever edit mode starts.
  const NumberInput = iZOR.showRefNumber() ? TextField : NumberField
  return (
    <>
      <div class="box addToRoute">
        <NumberInput id="txtRouteAccount" label={Lang.trans('AccountNo')} value={model.listing.accountNumber}
          onInput={model.enterNumber} onEnter={model.addByNumber} />
      </div>
      <Button id="btnRoutePick" look="action" icon="search" label={Lang.trans('Customers')} onPress={pickCustomers} />
    </>
  )
}

function RouteListingView({ model, openCustomer, pickCustomers }: { model: RouteListingModel } & Ways): JSX.Element {
  // Only the stores are taken out here. Their fields must be read where they are used: a field
  // taken out in this body would keep its first value on screen.
  const { listing, custRouteStore } = model
  // Serves the pager and the swipes alike. Pages count from 0, so of three pages number 2 is the
  // last (2 + 1 >= 3), and with no pages at all the first is also the last.
  const turn = (step: 1 | -1): void => runAction(() => model.turnPage(step))
  const editing = (): boolean => listing.editActRoute
  // The mode is asked for at the moment of the tap, so the same row marks a customer in edit mode
  // and opens it otherwise.
  const tap = (customer: Contact): unknown => (editing() ? model.mark(customer) : openCustomer(customer))
  return (
    <Page
      top={editing() && <AddBar model={model} pickCustomers={pickCustomers} />}
      bottom={
        <>
          <span class="beforePager">
            <Show when={editing()} fallback={
              <>
                <FilterButton id="btnRouteFilter" options={routeFilters()} value={listing.filter}
                  onChoose={model.chooseFilter} />
                <Show when={listing.title}><Badge>{listing.count}</Badge></Show>
              </>
            }>
              <Show when={listing.selectedActs.length}>
                <BtnDeleteToggle id="btnRouteDelete" of={listing.selectedActs} onPress={model.removeMarked} />
              </Show>
            </Show>
          </span>
          <Show when={!editing()} fallback={<Badge>{custRouteStore.count}</Badge>}>
            <Pager title={listing.title} isFirst={listing.page === 0} isLast={listing.page + 1 >= listing.totalPages}
              onTurn={turn} />
          </Show>
          <span class="afterPager">
            <Show when={!editing()}>
              <Button id="btnRouteMap" icon="map" label={Lang.trans('Map')} onPress={model.showMap} />
            </Show>
          </span>
        </>
      }>
      <div ref={startsAtTop(() => [listing.route, listing.page, listing.filter])} {...swipes(turn)}>
        <ColumnList id="routeCustomers" each={custRouteStore.records} columns={customerColumns}
          empty={listing.title && Lang.trans('no_rec_fnd')}>
          {(cells, customer) => (
            <>
              <ListRow pressed={listing.selectedActs.includes(customer.cAccountId)} onPress={() => tap(customer)}>
                {cells}
              </ListRow>
              <Show when={editing()}><DragHandle onMove={(to) => model.drop(customer, to)} /></Show>
            </>
          )}
        </ColumnList>
      </div>
      <CustomFilterSheet filter={model.customFilter} />
    </Page>
  )
}

/** `show` brings the user back to this card from the screens that it opens. */
export function frmRouteListing(model: RouteListingModel, show: () => void): RecordCard {
  const openCustomer = (customer: Contact): Promise<void> => openScreen('CustomerDetail', (detail) => {
    main().showBackButton(Lang.trans('mainRouteMgr'), show)
    // Filled before the cards are switched, and given the records on show besides the one that was
    // tapped.
    detail.initCustDetail(customer, model.custRouteStore.records)
    main().switchCards(detail)
  })

  async function addPicked(): Promise<void> {
    // Read before `show`, so that nothing on the way back can change what is added. Pressing Done
    // without a choice can pass an empty array on to `model.add`.
    const picked = customers.selectedAccount
    show()
    if (Array.isArray(picked)) await model.add(picked)
  }

  const pickCustomers = (): Promise<void> => openScreen('Customers', (list) => {
    main().showBackButton(Lang.trans('Done'), addPicked)
    main().switchCards(list, Lang.trans('Customers'))
    // An empty array starts a new choice of several customers, so none from an earlier visit is
    // added; `addPicked` accepts nothing but an array. The callback does nothing, because the
    // choice is collected on the way back.
    customers.selectedAccount = []
    customers.selectedCustomersFn = () => {}
  })

  // Whoever is done goes back to the routes.
  const edit = editButton(() => card, () => (model.listing.editActRoute
    ? { text: Lang.trans('Done'), isOn: true, press: main().ui.onUiBack }
    : { text: Lang.trans('Edit'), isOn: false, press: model.startEditing }))
  // `edit` above refers to this constant before it is set. That works because it does so through a
  // function, which is called only when the card is drawn or shown.
  const card: RecordCard = {
    id: 'RouteListing',
    view: () => {
      // Has to be called while the view is being built, so that its effect ends together with the
      // view.
      edit.follow()
      return <RouteListingView model={model} openCustomer={openCustomer} pickCustomers={pickCustomers} />
    },
    of: () => model.listing.route.Id,
    record: { lend: model.lend },
    onShow: () => {
      // Another screen's way back may name the route that was open before this one.
      main().ui.navigationBar.setTitle(model.listing.route.name)
      // The effect in the view answers only to changes of the mode. After another screen has used
      // the toolbar, the button must be put back here.
      edit.show()
      // Comes last, so title and button are right before the model has finished its work.
      return model.activate()
    },
  }
  return card
}
