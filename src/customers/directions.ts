import type { Contact } from '../database/models'
import { device } from '../framework/environment'

/** The maps application of each platform takes over from its own web address. */
const mapsApps = {
  ios: 'https://maps.apple.com/?daddr=',
  android: 'https://www.google.com/maps/dir/?api=1&destination=',
  desktop: 'https://www.google.com/maps/dir/?api=1&destination=',
}

/** The stored position is where drivers stop; without one the address has to do. */
export function directionsAddress({ latitude, longitude, address, city, state, zipCode }: Contact): string {
  const isLocated = Boolean(Number(latitude) || Number(longitude))
  const destination = isLocated ? `${latitude},${longitude}` : [address, city, state, zipCode].filter(Boolean).join(', ')
  return mapsApps[device.platform] + encodeURIComponent(destination)
}

export const openDirections = (customer: Contact): void => void window.open(directionsAddress(customer), '_blank', 'noopener')
