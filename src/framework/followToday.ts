import { localDay } from './values'

const MINUTE = 60_000

/** At midnight, or once somebody looks at a device that has slept through it. */
export function onNewDay(begin: () => void): void {
  let day = localDay()
  const look = (): void => {
    if (day === localDay()) return
    day = localDay()
    begin()
  }
  setInterval(look, MINUTE)
  globalThis.document?.addEventListener('visibilitychange', look)
}

/**
 * The app stays open for days, and so do its forms. What was today when they were last open is today again: nobody
 * reads yesterday's figures as those of today. Any other day stays as it was chosen.
 */
export function createFollowToday() {
  let today = localDay()
  return <Days extends Record<string, string>>(days: Days): Days => {
    const before = today
    today = localDay()
    return Object.fromEntries(Object.entries(days).map(([name, day]) => [name, day === before ? today : day])) as Days
  }
}
