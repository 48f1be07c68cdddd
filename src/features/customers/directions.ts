import type { Contact } from '../../database/models'
import { device } from '../../framework/environment'
import { addressLine } from './customerFields'

/** The maps application of each platform takes over from its own web address. */
const mapsApps = {
  ios: 'https://maps.apple.com/?daddr=',
  android: 'https://www.google.com/maps/dir/?api=1&destination=',
  desktop: 'https://www.google.com/maps/dir/?api=1&destination=',
}

/** The stored position is where drivers stop; without one the address has to do. */
export function directionsAddress(customer: Contact): string {
  const { latitude, longitude } = customer
  const isLocated = Boolean(Number(latitude) || Number(longitude))
  const destination = isLocated ? `${latitude},${longitude}` : addressLine(customer)
  return mapsApps[device.platform] + encodeURIComponent(destination)
}

export const openDirections = (customer: Contact): void =>
  void window.open(directionsAddress(customer), '_blank', 'noopener')
