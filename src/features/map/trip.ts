import type { Contact } from '../../database/models'
import type { Place } from '../../device/map'
import { roundNumber } from '../../framework/utilities'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { Loading, LoadingDone } from '../../ui'
import { solveRoute } from './routeSolver'
import { directionsThrough, travelTimes, type Leg } from './services'
import { isEmployee, type Waypoint } from './waypoints'

export interface Trip {
  isRound: boolean
  /** The stops as they are visited; a round trip then goes back to the first. */
  order: Waypoint[]
  legs: Leg[]
  line: Place[]
}

const untilPainted = (): Promise<unknown> => new Promise((resolve) => setTimeout(resolve))

/** The best trip through the waypoints, from the first chosen one to the other, or back again. */
export async function solve(waypoints: Waypoint[], start: Waypoint, end: Waypoint): Promise<Trip> {
  Loading(Lang.trans('Solving'))
  try {
    const places = waypoints.map(({ place }) => place)
    const solver = solveRoute(await travelTimes(places), waypoints.indexOf(start), waypoints.indexOf(end))
    let step = solver.next()
    for (; !step.done; step = solver.next()) {
      Loading(`${Lang.trans('Solving')} ${roundNumber(100 * step.value)}%`)
      await untilPainted()
    }
    const order = step.value.map((index) => waypoints[index])
    const isRound = start === end
    const stops = isRound ? [...order, start] : order
    return { isRound, order, ...(await directionsThrough(stops.map(({ place }) => place))) }
  } finally {
    LoadingDone()
  }
}

/**
 * The listed customers as the trip visits them, so that a route made of them keeps its
 * order; everyone else comes behind.
 */
export function inOrderOf({ order }: Pick<Trip, 'order'>, listed: Contact[]): Contact[] {
  const visits = order.map(({ kind, record }) => (kind === 'customer' ? record!.cAccountId : undefined))
  const placeOf = (row: Contact): number => {
    const place = isEmployee(row) ? -1 : visits.indexOf(row.cAccountId)
    return place < 0 ? visits.length : place
  }
  return listed.toSorted((a, b) => placeOf(a) - placeOf(b))
}

/** Days, hours and minutes as far as there are any; seconds only of a trip that takes less than an hour. */
export function formatTime(seconds: number): string {
  const whole = Math.round(seconds)
  const [days, hours, minutes] = [
    Math.floor(whole / 86_400), Math.floor((whole % 86_400) / 3600), Math.floor((whole % 3600) / 60),
  ]
  return [
    days > 0 && `${fill(Lang.trans('{} days'), days)} `,
    days + hours > 0 && `${fill(Lang.trans('{} hrs'), hours)} `,
    days + hours + minutes > 0 && `${fill(Lang.trans('{} min'), minutes)} `,
    days + hours === 0 && fill(Lang.trans('{} sec'), whole % 60),
  ].filter(Boolean).join('')
}

export const total = (legs: Leg[], of: 'duration' | 'distance'): number => legs.reduce((sum, leg) => sum + leg[of], 0)

export interface Heading {
  number: number
  label: string
  steps: Leg['steps']
}

/** Each stop with the way to the next one; the last one has none. */
export function formatDirections({ isRound, order, legs }: Trip): Heading[] {
  const headings = legs.map(({ steps }, index) => ({ number: index + 1, label: order[index].label, steps }))
  const last = isRound ? 0 : order.length - 1
  return [...headings, { number: last + 1, label: order[last].label, steps: [] }]
}
