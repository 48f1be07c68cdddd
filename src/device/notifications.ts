import { MAIN_SLOT, openSlot } from '../framework/databaseSlot'
import { appName } from '../framework/environment'

/** A warning that the device gives on its own, at its time. */
interface Planned {
  id: number
  text: string
  at: number
}

/** Survives a restart of the page, as a device's own list does. Whoever works with another database isn't warned. */
const KEPT_AS = `plannedNotifications${openSlot === MAIN_SLOT ? '' : openSlot}`
const clocks = new Map<number, ReturnType<typeof setTimeout>>()

type Handler = (id: number) => void
const handlers: Record<'inFront' | 'returned', Handler> = { inFront: () => {}, returned: () => {} }

function planned(): Planned[] {
  try {
    return JSON.parse(localStorage.getItem(KEPT_AS) ?? '[]') as Planned[]
  } catch {
    return []
  }
}
const keep = (list: Planned[]): void => localStorage.setItem(KEPT_AS, JSON.stringify(list))

/** On Android only the service worker may show one; without one there is no installed app either. */
async function showOutside({ id, text }: Planned): Promise<void> {
  if (globalThis.Notification?.permission !== 'granted') return
  const worker = await navigator.serviceWorker?.getRegistration()
  await worker?.showNotification(appName, { body: text, tag: String(id), icon: 'icon-192.png' })
  await navigator.setAppBadge?.(1)
}

/** Once the user is back, the app itself shows what it was about. */
function whenBack(then: () => void): void {
  const look = (): void => {
    if (document.hidden) return
    document.removeEventListener('visibilitychange', look)
    void navigator.clearAppBadge?.()
    then()
  }
  document.addEventListener('visibilitychange', look)
}

function arrive(notification: Planned): void {
  forget(notification.id)
  if (!document.hidden) return handlers.inFront(notification.id)
  whenBack(() => handlers.returned(notification.id))
  // The browser may refuse; the app still tells the user who comes back.
  showOutside(notification).catch(() => {})
}

function forget(id: number): void {
  clearTimeout(clocks.get(id))
  clocks.delete(id)
  keep(planned().filter((other) => other.id !== id))
}

const wait = (notification: Planned): void =>
  void clocks.set(notification.id, setTimeout(() => arrive(notification), notification.at - Date.now()))

/**
 * Plans one warning, in place of an earlier one with its id. The first asks the user's
 * leave, so it must follow a touch.
 */
export function createLocalNotification(id: number, text: string, seconds: number): void {
  if (globalThis.Notification?.permission === 'default') void Notification.requestPermission()
  forget(id)
  const notification = { id, text, at: Date.now() + seconds * 1000 }
  keep([...planned(), notification])
  wait(notification)
}

export function resetLocalNotifications(): void {
  for (const { id } of planned()) forget(id)
}

/** Goes on with what was planned before the page started; what came due in between is too old to tell. */
export function onNotification(inFront: Handler, returned: Handler): void {
  Object.assign(handlers, { inFront, returned })
  for (const notification of planned()) {
    if (notification.at < Date.now()) forget(notification.id)
    else wait(notification)
  }
}
