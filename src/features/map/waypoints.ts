import { contactType } from '../../database/accountCodes'
import { getFrequencyDaysColor } from '../../database/formats'
import type { Contact } from '../../database/models'
import type { Frame, Place } from '../../device/map'
import { isBOJ } from '../../framework/environment'
import { roundNumber } from '../../framework/utilities'
import { EARTH_RADIUS_MILES } from '../../framework/values'
import { Lang } from '../../lang/lang'

/** A place on the map. It keeps what it stands for: ids of customers and of positions are numbers that may be equal. */
export interface Waypoint {
  id: number
  kind: 'customer' | 'employee' | 'here' | 'address'
  label: string
  place: Place
  record?: Contact
}

/** Such rows tell where an employee was. */
export const isEmployee = (row: Contact): boolean => Number(row.cContactTypeId) === contactType.salesRep

/** South and west count as well; 0 is what an unknown coordinate is stored as. */
export function positionOf({ latitude, longitude }: Pick<Contact, 'latitude' | 'longitude'>): Place | undefined {
  const place = { latitude: Number(latitude), longitude: Number(longitude) }
  return place.latitude && place.longitude && Math.abs(place.latitude) <= 90 ? place : undefined
}

export const addressOf = ({ address, city, state }: Contact): string =>
  [address, [city, state].filter(Boolean).join(' ')].filter(Boolean).join(', ')

export const labelOf = (row: Contact): string =>
  (isEmployee(row) ? String(row.contact ?? '') : `[${(isBOJ ? row.customerId : row.cAccountId) ?? ''}] ${row.name}`)

export const distanceText = ({ distance }: Contact): string =>
  (Number(distance) >= 0 ? `${roundNumber(Number(distance))} mi` : '')

let lastId = 0
export const waypointAt = (place: Place, kind: Waypoint['kind'], label: string, record?: Contact): Waypoint =>
  ({ id: ++lastId, kind, label, place, record })

export const waypointHere = (place: Place): Waypoint => waypointAt(place, 'here', Lang.trans('curr_loc'))

/** A marker is coloured by when the next visit is due; black tells nothing. */
export function colourOf(row?: Contact): string {
  const days = row?.frequencyDays
  if (days === null) return 'green'
  return Number(days) ? getFrequencyDaysColor(Number(days)) : 'black'
}

const DEGREES_IN_RADIAN = 57.2958
const SHARE_OF_VIEW = 0.75

/** How far around its centre the map shows customers, in miles. */
export function getMapRadius({ centre, northEast }: Frame): number {
  const [lat, lon, cornerLat, cornerLon] = [centre.latitude, centre.longitude, northEast.latitude, northEast.longitude]
    .map((degrees) => degrees / DEGREES_IN_RADIAN)
  const cosine = Math.sin(lat) * Math.sin(cornerLat) + Math.cos(lat) * Math.cos(cornerLat) * Math.cos(cornerLon - lon)
  return SHARE_OF_VIEW * EARTH_RADIUS_MILES * Math.acos(Math.min(1, cosine))
}
