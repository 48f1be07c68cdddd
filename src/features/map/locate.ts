import { gpsKinds } from '../../database/accountCodes'
import { iZOR } from '../../database/iZOR'
import type { Contact } from '../../database/models'
import type { Place } from '../../device/map'
import { handleRequest } from '../../framework/commands'
import { findAddress } from './services'
import { addressOf, labelOf, positionOf, waypointAt, type Waypoint } from './waypoints'

export interface Located {
  waypoints: Waypoint[]
  /** Addresses that the service doesn't know. */
  lost: string[]
}

/** The next time the customer is there at once, on this device and, after a synchronisation, on every other. */
async function keepPosition(record: Contact, { latitude, longitude }: Place): Promise<void> {
  Object.assign(record, { latitude, longitude })
  if (latitude && longitude) {
    await handleRequest('saveGPSData', [gpsKinds.customer, record.cAccountId, latitude, longitude, iZOR.now(), 1])
  }
}

/** Where these customers are. Those without a position are looked up by their address, one at a time. */
export async function locate(records: readonly Contact[]): Promise<Located> {
  const located: Located = { waypoints: [], lost: [] }
  for (const record of records) {
    const address = addressOf(record)
    const stored = positionOf(record)
    const place = stored ?? (address ? await findAddress(address).catch(() => undefined) : undefined)
    if (!place) {
      located.lost.push(address || record.name)
      continue
    }
    if (!stored) await keepPosition(record, place)
    located.waypoints.push(waypointAt(place, 'customer', labelOf(record), record))
  }
  return located
}
