/**
 * Registers the service worker that keeps the app on the device. A build that was fetched since the last start takes
 * over now, while nothing is open yet; the page then loads once more. True when it does.
 */
export async function keepAppOffline(): Promise<boolean> {
  if (!('serviceWorker' in navigator) || import.meta.env.DEV) return false
  const known = await navigator.serviceWorker.getRegistration()
  if (known?.waiting && known.active) {
    const takenOver = new Promise((resolve) => navigator.serviceWorker.addEventListener('controllerchange', resolve, { once: true }))
    known.waiting.postMessage('take over')
    await takenOver
    location.reload()
    return true
  }
  // Without a network the registration fails, and the worker that is there goes on.
  navigator.serviceWorker.register('sw.js').catch(() => {})
  return false
}
