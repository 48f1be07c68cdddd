import { isStorageBlocked } from './browserStorage'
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

const isKeptHere = (): boolean =>
  !isStorageBlocked && !!globalThis.navigator?.serviceWorker && !import.meta.env.DEV

/** False for a page that still comes over the line. */
export const isAppHere = (): boolean => !isKeptHere() || !!navigator.serviceWorker.controller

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

const register = (): Promise<ServiceWorkerRegistration> => navigator.serviceWorker.register('sw.js')

/** True once all of the app is here. The browser gives a build up that doesn't come whole. */
async function fetchApp(): Promise<boolean> {
  const known = await register()
  const next = known.installing
  if (next) await new Promise((resolve) => next.addEventListener('statechange', resolve, { once: true }))
  return !!(known.waiting ?? known.active)
}

/** Between two tries: a line that brings nothing may look like one to the browser. */
const PAUSE = 60_000
/** Ends the pause. */
let wake = new AbortController()

async function fetchUntilWhole(): Promise<void> {
  while (!(await fetchApp().catch(() => false))) {
    wake = new AbortController()
    await pause(PAUSE, wake.signal)
  }
  // What a newer build lacks since the line was lost.
  addEventListener('online', () => void register().then((known) => known.update()).catch(() => {}))
}

let fetching: Promise<void> | undefined

/**
 * Has the service worker keep the whole app on the device. What couldn't be fetched is asked for again after a while,
 * and at once when the browser is online again or a synchronisation has found the line.
 */
export function keepAppOffline(): void {
  if (!isKeptHere()) return
  wake.abort()
  if (!fetching) addEventListener('online', keepAppOffline)
  fetching ??= fetchUntilWhole()
}
