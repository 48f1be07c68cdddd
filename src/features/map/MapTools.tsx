/*
 * Draws the row of controls over the map and hands what is typed or pressed to the map model,
 * which holds the state that the badges and values show. The row itself remembers two things:
 * whether the address field has the focus, and which button asked for directions. On a phone the
 * focus decides what is there: while someone types, the address book button takes the place of
 * locating, resetting and directions. Other devices have all of these at once and some more
 * controls, a few of them subject to the build.
 */
import { createSignal, Show, type JSX } from 'solid-js'
import { device, isBOJ, isZOR } from '../../framework/environment'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { Button, SearchField, SelectBox } from '../../ui'
import { DirectionsSheet } from './DirectionsSheet'
import type { MapModel } from './mapModel'

/** Visits of the last days, by which the near-me search chooses. */
const lastVisits = () => [
  { value: -1, label: ` ${Lang.trans('-- All --')}` },
  { value: 0, label: Lang.trans('Today') },
  ...[
    1, 2, 3, 4, 5, 7, 10, 12, 14, 15, 20,
  ].map((days) => ({ value: days, label: fill(Lang.trans(days === 1 ? 'Last {} Day' : 'Last {} Days'), days) })),
]

/** Long enough for a press on the button that would go away with the focus. */
const FOCUS_LASTS = 300

export function MapTools({ model, searchAddressBook }: {
  model: MapModel
  searchAddressBook: () => unknown
}): JSX.Element {
  // Taken out once, so the model has to keep this one object and change its fields.
  const { map } = model
  // Emptied when the sheet closes; otherwise a second press on the same button would set an equal
  // value, and Solid would tell nobody.
  const [directionsBy, setDirectionsBy] = createSignal<HTMLElement>()
  const [isTyping, setTyping] = createSignal(false)
  const hasRoom = !device.isPhone
  const search = (text: string, asked: boolean): unknown => {
    // Kept even when no search is asked for, because the Search button calls the model without any
    // text.
    model.enterAddress(text)
    if (!asked) return
    // Leaving the field ends the typing state, which on a phone brings the other buttons back
    // after FOCUS_LASTS.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    return model.searchAddress()
  }
  return (
    <div class="tools mapTools">
      <span class="address" classList={{ typing: isTyping() }} onFocusIn={() => setTyping(true)}
        onFocusOut={() => setTimeout(() => setTyping(false), FOCUS_LASTS)}>
        <SearchField id="txtAddressSearch" label={Lang.trans('find_place')} value={map.addressText} delay={1}
          onSearch={search} />
      </span>
      <Show when={hasRoom}>
        <Button icon="search" look="action" label={Lang.trans('Search')} onPress={model.searchAddress} />
      </Show>
      <Show when={hasRoom || !isTyping()}>
        <Button id="btnMapLocate" icon="locate" look="action" label={Lang.trans('curr_loc')}
          badge={map.showCurrentLocation && Lang.trans('ON')} onPress={model.getCurrentLocation} />
      </Show>
      <Show when={hasRoom || isTyping()}>
        <Button id="btnMapSearchAddBk" icon="addressbook" look="action" label={Lang.trans('Customers')}
          onPress={searchAddressBook} />
      </Show>
      <Show when={hasRoom}>
        <Show when={!isBOJ}>
          <Button id="btnMapEmployees" icon="employee" look="action" label={Lang.trans('Employees')}
            onPress={model.mapEmployees} />
        </Show>
        <Show when={!isZOR}><span class="visited">{Lang.trans('Visited')}</span></Show>
        <SelectBox id="ddMapLastVisitDays" label={Lang.trans('Last_Call')} options={lastVisits()}
          value={map.custlastvisit} onChange={model.chooseLastVisit} />
        <Button id="btnShowNearCustomers" icon="nearby" look="action" label={Lang.trans('Near me')}
          badge={map.isSearchCustomers && Lang.trans('ON')} onPress={() => model.setAutoSearchButton()} />
      </Show>
      {/* An address needs the room of a phone for itself. */}
      <Show when={hasRoom || !isTyping()}>
        <span class="ends">
          <Button onPress={() => model.startOver()}>{Lang.trans('Reset1')}</Button>
          <Button id="btnMapDirs" look="action" icon="route" label={Lang.trans('get_direc')}
            onPress={({ currentTarget }) => setDirectionsBy(currentTarget)} />
        </span>
      </Show>
      <DirectionsSheet model={model} button={directionsBy()} onClose={() => setDirectionsBy()} />
    </div>
  )
}
