/*
 * Shows the model's markers, line and info box on a map, and reports presses and moves back to the
 * model. Effects carry each change of the model's state to the map view, never the other way
 * round. A pressed pin is passed to model.press, and the box opens once map.pressed is set, with
 * text and buttons that suit the kind of waypoint.
 */
import { createEffect, on, onCleanup, onMount, Show, type JSX } from 'solid-js'
import { config } from '../../config'
import { formatDateTime } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import { openMap, type Pin } from '../../device/map'
import { isMerchandising } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { Button, runAction } from '../../ui'
import { addressLine } from '../customers/customerFields'
import type { MapModel } from './mapModel'
import { colourOf, distanceText, labelOf, type Waypoint } from './waypoints'

/** Where no orders are taken there is nothing to begin. */
export const mayCompose = (): boolean => isMerchandising() || iZOR.enableOrders()
export const composeLabel = (): string => Lang.trans(isMerchandising() ? 'Call' : 'New_Ord')

/**
 * The number is the position among all markers, starting at 1, so an unnumbered 'here' in first
 * place makes the next pin 2. Employees show name and last visit in a bubble, except while
 * visiting, when they are numbered too.
 */
function pinOf(waypoint: Waypoint, index: number, { map }: MapModel): Omit<Pin, 'name' | 'onPress'> {
  const { kind, place, record } = waypoint
  if (kind === 'here') return { place, text: '', look: 'here' }
  if (kind === 'employee' && !map.visiting) {
    return { place, text: `${record!.contact}@${formatDateTime(record!.lastVisit)}`, look: 'bubble' }
  }
  const isEnd = [map.start?.id, map.end?.id].includes(waypoint.id)
  return {
    place, text: String(index + 1), look: `${colourOf(kind === 'customer' ? record : undefined)} ${isEnd ? 'end' : ''}`,
  }
}

/**
 * The plain returns are decided once per call, which works because the info box builds this anew
 * for each pressed waypoint.
 */
function InfoText({ waypoint: { kind, label, record } }: { waypoint: Waypoint }): JSX.Element {
  if (!record) return <b>{label}</b>
  if (kind === 'employee' && !record.name) return <b>{Lang.trans('No customer info not available')}</b>
  return (
    <>
      <b>{kind === 'employee' ? `[${record.cAccountId}] ${record.name}` : labelOf(record)}</b>
      <p>{addressLine(record)}</p>
      <Show when={kind === 'customer' && distanceText(record)}>
        {(distance) => <p>{Lang.label('Distance')} <b>{distance()}</b></p>}
      </Show>
    </>
  )
}

/** What one can do with a marker. After a solved trip its markers stand for the trip. */
function InfoLinks({ model, waypoint, compose }: {
  model: MapModel
  waypoint: Waypoint
  compose: (customer: Contact) => unknown
}): JSX.Element {
  // Employees and addresses get no buttons. Composing takes the record unchecked, so a customer
  // waypoint must carry one.
  const isCustomer = waypoint.kind === 'customer'
  const isPlain = waypoint.kind === 'employee' || waypoint.kind === 'address'
  return (
    <Show when={!isPlain}>
      <Show when={!model.map.visiting}>
        <Button onPress={() => model.setEnd('start', waypoint)}>{Lang.trans('Set as starting location')}</Button>
        <Button onPress={() => model.setEnd('end', waypoint)}>{Lang.trans('Set as ending location')}</Button>
        <Show when={isCustomer}>
          <Button onPress={() => model.removeMarker(waypoint)}>{Lang.trans('Remove location')}</Button>
          <Button onPress={() => model.lookupLatLng(waypoint)}>{Lang.trans('Lookup Address/Reset Pin')}</Button>
        </Show>
      </Show>
      <Show when={isCustomer && mayCompose()}>
        <Button icon="compose" look="action" onPress={() => compose(waypoint.record!)}>{composeLabel()}</Button>
      </Show>
    </Show>
  )
}

/** The map itself: it shows what the model holds. */
export function MapCanvas({ model, compose }: {
  model: MapModel
  compose: (customer: Contact) => unknown
}): JSX.Element {
  const { map } = model
  let element!: HTMLDivElement
  // Built once as a real element and handed to the map at each opening; its content follows
  // map.pressed.
  const info = (
    <div class="mapInfo">
      <Show when={map.pressed} keyed>
        {(waypoint) => (
          <><InfoText waypoint={waypoint} /><InfoLinks model={model} waypoint={waypoint} compose={compose} /></>
        )}
      </Show>
    </div>
  ) as HTMLElement
  // The map needs the div, which ref has filled in only by the time of mounting.
  onMount(() => {
    const view = openMap(element, {
      ...config.map,
      labels: { zoomIn: Lang.trans('Zoom in'), zoomOut: Lang.trans('Zoom out'), close: Lang.trans('Done') },
      onMove: model.moved,
      // Closing the box on the map has to reach the model, or map.pressed would still name a
      // waypoint whose box is gone.
      onCloseInfo: () => model.press(),
    })
    onCleanup(view.close)
    // This also reads the start, the end and the visiting state, so a change to one of them
    // redraws the pins.
    createEffect(() => view.showPins(model.markers().map((waypoint, index) => ({
      ...pinOf(waypoint, index, model), name: waypoint.label, onPress: () => runAction(() => model.press(waypoint)),
    }))))
    createEffect(() => view.showLine(map.line))
    // on follows map.wanted alone, so nothing that fit reads can move the map again. It also runs
    // once at the start.
    createEffect(on(() => map.wanted, view.fit))
    createEffect(() => { if (map.pressed) view.openInfo(map.pressed.place, info); else view.closeInfo() })
  })
  return <div ref={element} id="mapCanvas" />
}
