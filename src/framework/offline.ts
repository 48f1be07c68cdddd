import { pause } from './pause'

const QUIET = 500
const PATIENCE = 4000

/**
 * False when the old worker doesn't make way; its build opens as well as before. A request that reaches the
 * old worker while it ends keeps it alive, so this waits for the last one: the tab's icon, which browsers
 * fetch once the page has loaded.
 */
async function takeOver(next: ServiceWorker): Promise<boolean> {
  if (document.readyState !== 'complete') {
    await new Promise((resolve) => addEventListener('load', resolve, { once: true }))
  }
  await pause(QUIET)
  const takenOver = new Promise<boolean>((resolve) => {
    navigator.serviceWorker.addEventListener('controllerchange', () => resolve(true), { once: true })
  })
  next.postMessage('take over')
  return Promise.race([takenOver, pause(PATIENCE).then(() => false)])
}

const isKeptHere = (): boolean => 'serviceWorker' in navigator && !import.meta.env.DEV

/**
 * A build that was fetched since the last start takes over now, while nothing is open yet; the page then loads once
 * more. True when it does.
 */
export async function openNewBuild(): Promise<boolean> {
  const known = isKeptHere() ? await navigator.serviceWorker.getRegistration() : undefined
  if (!known?.waiting || !known.active || !(await takeOver(known.waiting))) return false
  location.reload()
  return true
}

/**
 * Registers the service worker that keeps the app on the device. Whatever it couldn't fetch is asked for again when the
 * browser is online again, and with the next start.
 */
export function keepAppOffline(): void {
  if (!isKeptHere()) return
  // Without a network the registration fails, and the worker that is there goes on.
  const register = () => navigator.serviceWorker.register('sw.js')
  register().catch(() => {})
  addEventListener('online', () => void register().then((known) => known.update()).catch(() => {}))
}
