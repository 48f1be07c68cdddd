export type Fix = { position: GeolocationCoordinates } | { isRefused: boolean }

const options: PositionOptions = { enableHighAccuracy: true, timeout: 12_000, maximumAge: 3000 }

/** Where the device is now, or whether its user refuses to say. */
export const takeFix = (): Promise<Fix> =>
  new Promise((resolve) => {
    if (!navigator.geolocation) return resolve({ isRefused: false })
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => resolve({ position: coords }),
      ({ code, PERMISSION_DENIED }) => resolve({ isRefused: code === PERMISSION_DENIED }),
      options,
    )
  })
