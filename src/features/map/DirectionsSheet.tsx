/*
 * Asks the model for directions, as a round trip or from A to Z, and writes out the trip that the
 * model then holds. The sheet is open while a button is passed in, and stands by that button
 * except on a phone, where it fills the screen.
 */
import { For, Show, type JSX } from 'solid-js'
import { device } from '../../framework/environment'
import { formatLength, formatLengthMiles } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { Badge, Button, Sheet } from '../../ui'
import type { MapModel } from './mapModel'
import { formatDirections, formatTime, total, type Trip } from './trip'

/**
 * The totals are sums over the legs. A step of length 0 shows no distance, as Solid renders false
 * as nothing.
 */
const TripText = ({ trip }: { trip: Trip }): JSX.Element => (
  <div id="directionsPanel">
    <p>
      {Lang.label('Trip duration')} {formatTime(total(trip.legs, 'duration'))}<br />
      {Lang.label(
        'Trip length',
      )} {formatLength(total(trip.legs, 'distance'))} ({formatLengthMiles(total(trip.legs, 'distance'))})
    </p>
    <For each={formatDirections(trip)}>
      {({ number, label, steps }) => (
        <>
          <h3><Badge>{number}</Badge>{label}</h3>
          <ol><For each={steps}>{({ text, distance }) => (
            <li><span>{text}</span><span>{distance > 0 && formatLength(distance)}</span></li>
          )}</For></ol>
        </>
      )}
    </For>
  </div>
)

/** Solves the trip, and tells the way. */
export function DirectionsSheet(props: { model: MapModel; button?: HTMLElement; onClose: () => void }): JSX.Element {
  // The first call only builds the handler; the trip is solved at the press.
  const solve = (isRound: boolean) => () => props.model.directions(isRound)
  // keyed builds the text anew for each trip object, so a new solution replaces the old text as a
  // whole.
  return (
    <Sheet id="getDirections" open={!!props.button} by={device.isPhone ? undefined : props.button} full={device.isPhone}
      title={Lang.trans('get_direc')} closeLabel={Lang.trans('Done')} onClose={props.onClose}>
      <div class="directions">
        <div class="trips">
          <Button look="action" onPress={solve(true)}>{Lang.trans('Roundtrip')}</Button>
          <Button look="confirm" onPress={solve(false)}>{Lang.trans('A-Z Trip')}</Button>
        </div>
        <Show when={props.model.map.trip} keyed>{(trip) => <TripText trip={trip} />}</Show>
      </div>
    </Sheet>
  )
}
