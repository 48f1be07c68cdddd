/*
 * Draws the route manager's cards and wires them to two models, one for the routes and the form's
 * record, one for the customers of the route that is open. A tap or press goes to the model, which
 * calls back through `openForm`, `openListing` or `goBack`, and these lead from card to card. The
 * list reads the routes again whenever its card is shown, so a return to it brings the current
 * customer counts. The callbacks name cards that are declared after them, so they may run only
 * once all the cards exist.
 */
import { Show, type JSX } from 'solid-js'
import { device } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import {
  Badge, BtnDeleteToggle, Button, FormGroup, Icon, List, ListRow, Page, SelectField, TextField, type Card,
} from '../../ui'
import { editButton } from './editButton'
import { frmRouteListing } from './frmRouteListing'
import { createRouteListing } from './routeListing'
import { createRouteManager, routeType, type RouteManagerModel } from './routeManager'
import './routes.css'
import type { RouteManager } from './screens'

const RouteList = ({ model }: { model: RouteManagerModel }): JSX.Element => (
  <Page bottom={model.manager.editMode &&
    <Button look="confirm" onPress={model.newRoute}>{Lang.trans('New_Route')}</Button>}>
    <div class="routeHeading" aria-hidden="true">
      <span>{Lang.trans('Name')}</span>
      <span>{Lang.trans('Customers')}</span>
    </div>
    <List id="routeList" each={model.routeStore.records} empty={Lang.trans('no_rec_fndRT')}>
      {(route) => (
        <ListRow onPress={() => model.onRouteTap(route)}>
          <span class="main">
            <span class="grow">{route.name}</span>
            <Badge>{route.miscId2}</Badge>
            <Icon name="forward" size={20} />
          </span>
        </ListRow>
      )}
    </List>
  </Page>
)

/**
 * What is typed goes into the model at once, and `saveRoute` reads it from there. The type is
 * locked only for a positive id: a new route (0) or one with a key made on the device, say -2, can
 * still change between temporary and permanent.
 */
function RouteForm({ model }: { model: RouteManagerModel }): JSX.Element {
  // `manager` is a reactive store, so its fields are read inside the JSX; taking them apart here
  // would freeze the form at its first values.
  const { manager } = model
  const types = [
    { value: routeType.temporary, label: Lang.trans('Temporary') },
    { value: routeType.permanent, label: Lang.trans('Permanent') },
  ]
  return (
    <Page>
      <div class="stack">
        <FormGroup title={Lang.trans('Route')} note={Lang.trans('gen_msg_66')}>
          <TextField id="txtRouteName" label={Lang.trans('Name')} value={manager.selectedRec.name} maxLength={60}
            onEnter={model.saveRoute} onInput={(name) => model.enter({ name })} />
          <SelectField id="ddRouteType" label={Lang.trans(device.isPhone ? 'Route_T' : 'Route_Type')} options={types}
            value={manager.selectedRec.type} disabled={manager.selectedRec.Id > 0}
            onChange={(type) => model.enter({ type: Number(type) })} />
        </FormGroup>
        <Show when={!manager.isNewRoute}>
          <div class="deleteRoute"><BtnDeleteToggle of={manager.selectedRec.Id} onPress={model.deleteRoute} /></div>
        </Show>
      </div>
    </Page>
  )
}

/** Builds the route manager's three cards: the routes, the form of one and the customers on one. */
export function frmRouteMgr(): RouteManager {
  const listing = createRouteListing()

  const showList = (): void => main().switchCards(card, Lang.trans('mainRouteMgr'))
  const showListing = (): void => main().switchCards(listingCard, listing.listing.route.name)
  const model = createRouteManager({
    goBack: main().ui.onUiBack,
    openForm: () => {
      main().showBackButton(Lang.trans('Cancel'), showList)
      main().switchCards(form, Lang.trans('Edit_Route'))
    },
    // `listing.open` has to come first: `showListing` takes its title from the route set there,
    // and the customers of the route before are cleared by it.
    openListing: (route, editing) => {
      listing.open(route, editing)
      main().showBackButton(Lang.trans('Routes'), showList)
      showListing()
    },
  })
  const listingCard = frmRouteListing(listing, showListing)

  const form: Card = {
    id: 'RouteEdit',
    view: () => <RouteForm model={model} />,
    // Only a new route puts the cursor into the name; an existing one opens without it.
    onShow: () => {
      main().showSecondButton(Lang.trans('Save'), model.saveRoute)
      if (model.manager.isNewRoute) document.getElementById('txtRouteName')?.focus()
    },
  }
  // The card is passed as a function because `card` is declared below, and reading it on this line
  // would throw.
  const edit = editButton(() => card, () => ({
    text: Lang.trans('Edit'), isOn: model.manager.editMode, press: model.toggleEditMode,
  }))
  const card: RouteManager = {
    id: 'RouteMgr',
    view: () => {
      edit.follow()
      return <RouteList model={model} />
    },
    onShow: () => {
      edit.show()
      return model.activate()
    },
    createNewRoute: model.createNewRoute,
  }
  return card
}
