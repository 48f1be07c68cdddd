/*
 * Asks two configured web services for coordinates of an address and for driving times and
 * directions. Every request goes through one helper, which reports a failed connection or an error
 * status as an HttpFailure. The directions requests add a layer that turns an answer other than Ok
 * into a Refusal with a readable reason. Coordinates change order at this border: the directions
 * service takes and returns longitude first, while the callers get named fields.
 */
import { config } from '../../config'
import type { Place } from '../../device/map'
import { encodePairs, HttpFailure, isSafeAddress } from '../../framework/http'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { Refusal } from '../../ui/failures'

const PATIENCE = 15_000
/** Longer than any way: between islands there is no road. */
const NO_WAY = 1e9

/**
 * The type parameter is only a cast: the shape of the reply isn't checked here.
 */
async function get<T>(address: string): Promise<T> {
  if (!isSafeAddress(address)) throw new Error('The map service has no safe address: it must begin with https')
  // Running out of time before the reply begins also ends up as "No connection". The signal goes
  // on to limit the reading of the body.
  const reply = await fetch(address, {
    signal: AbortSignal.timeout(PATIENCE), credentials: 'omit', referrerPolicy: 'no-referrer',
  })
    .catch(() => { throw new HttpFailure('No connection') })
  // The status goes along because directionsService uses it to tell an answered request from a
  // lost connection.
  if (!reply.ok) throw new HttpFailure(`The map service answered ${reply.status}`, reply.status)
  return (await reply.json()) as T
}

/** Where an address is; nothing when the service doesn't know it. */
export async function findAddress(address: string): Promise<Place | undefined> {
  const query = encodePairs([['q', address], ['format', 'json'], ['limit', 1]])
  // An unknown address gives an empty list, so `found` is undefined and so is the result.
  const [found] = await get<{ lat: string; lon: string }[]>(`${config.map.geocoding}?${query}`)
  const place = found && { latitude: Number(found.lat), longitude: Number(found.lon) }
  return place && Number.isFinite(place.latitude) && Number.isFinite(place.longitude) ? place : undefined
}

interface Answer {
  code: string
  message?: string
}

/**
 * Latitude 1, longitude 2 becomes "2,1".
 */
const points = (places: Place[]): string =>
  places.map(({ latitude, longitude }) => `${longitude},${latitude}`).join(';')

/** Directions that can't be had are told with the service's own reason. */
async function directionsService<T extends Answer>(path: string): Promise<T> {
  // An error status becomes an answer whose code isn't Ok, so the check below refuses it like any
  // other. Failures without a status are passed on unchanged.
  const answer = await get<T>(config.map.directions + path).catch((failure: unknown) => {
    if (failure instanceof HttpFailure && failure.status) return { code: failure.message } as T
    throw failure
  })
  if (answer.code !== 'Ok') throw new Refusal(fill(Lang.trans('Request failed: {}'), answer.message ?? answer.code))
  return answer
}

/** The seconds that a car takes from each place to each other one. */
export async function travelTimes(places: Place[]): Promise<number[][]> {
  const { durations } = await directionsService<Answer & { durations: (number | null)[][] }>(
    `table/v1/driving/${points(places)}?annotations=duration`)
  // A null would count as 0 in sums and make an impossible way look like the shortest. The large
  // finite number keeps the sums comparable.
  return durations.map((row) => row.map((seconds) => seconds ?? NO_WAY))
}

interface ServiceStep {
  distance: number
  name: string
  maneuver: { type: string; modifier?: string; instruction?: string }
}

export interface Leg {
  /** In seconds and metres. */
  duration: number
  distance: number
  steps: { text: string; distance: number }[]
}

/**
 * Type "turn", modifier "left" and name "Main St" read "Turn left: Main St"; an instruction from
 * the service takes precedence.
 */
function wordsOf({ name, maneuver: { type, modifier, instruction } }: ServiceStep): string {
  if (instruction) return instruction
  const action = [type, modifier].filter(Boolean).join(' ')
  return action.charAt(0).toUpperCase() + action.slice(1) + (name ? `: ${name}` : '')
}

/** The way through all places in this order, and the line that it draws on the map. */
export async function directionsThrough(places: Place[]): Promise<{ legs: Leg[]; line: Place[] }> {
  const { routes: [route] } = await directionsService<Answer & {
    routes: { legs: (Omit<Leg, 'steps'> & { steps: ServiceStep[] })[]; geometry: { coordinates: [number, number][] } }[]
  }>(`route/v1/driving/${points(places)}?overview=full&geometries=geojson&steps=true`)
  return {
    legs: route.legs.map(({ duration, distance, steps }) =>
      ({ duration, distance, steps: steps.map((step) => ({ text: wordsOf(step), distance: step.distance })) })),
    line: route.geometry.coordinates.map(([longitude, latitude]) => ({ latitude, longitude })),
  }
}
