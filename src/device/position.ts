export type Fix = { position: GeolocationCoordinates } | { isRefused: boolean }

const options: PositionOptions = { enableHighAccuracy: true, timeout: 12_000, maximumAge: 3000 }

/** What the user has told the browser before. Some can't say it of positions. */
async function isForbidden(): Promise<boolean> {
  try {
    return (await navigator.permissions.query({ name: 'geolocation' })).state === 'denied'
  } catch {
    return false
  }
}

/** Where the device is now, or whether its user refuses to say. */
export async function takeFix(): Promise<Fix> {
  if (!globalThis.navigator?.geolocation) return { isRefused: false }
  if (await isForbidden()) return { isRefused: true }
  return new Promise((resolve) => {
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ position: coords }),
      ({ code, PERMISSION_DENIED }) => resolve({ isRefused: code === PERMISSION_DENIED }),
      options,
    )
  })
}
