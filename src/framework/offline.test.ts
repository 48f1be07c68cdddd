/*
 * Plays a browser whose service worker fails to install three times and then succeeds, and counts
 * on a faked clock how often `keepAppOffline` registers it.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { keepAppOffline } from './offline'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

it('asks for the app until all of it is here: after a minute, and as soon as a synchronisation has found the line', async () => {
  vi.useFakeTimers()
  vi.stubEnv('DEV', false)
  vi.stubGlobal('addEventListener', () => {})
  /** What comes of each try. */
  const outcomes = ['no line', 'broken off', 'broken off', 'whole', 'never asked']
  const register = vi.fn(async () => {
    const outcome = outcomes.shift()
    if (outcome === 'no line') throw new TypeError('Failed to fetch')
    const registration = { active: null as object | null, installing: new EventTarget() }
    setTimeout(() => {
      if (outcome === 'whole') registration.active = {}
      registration.installing.dispatchEvent(new Event('statechange'))
    }, 1000)
    return registration
  })
  vi.stubGlobal('navigator', { serviceWorker: { register } })
  const tries: number[] = []
  const wait = async (seconds: number): Promise<void> => {
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    tries.push(register.mock.calls.length)
  }
  // Tries start at 0, 60, 62 and 123 seconds: the second follows the pause, the third is woken by
  // the next call, and the fourth comes 60 seconds after the third broke off at 63. Then the app
  // is whole, and the last call changes nothing.
  keepAppOffline()
  await wait(59)
  await wait(3)
  keepAppOffline()
  await wait(3)
  await wait(70)
  keepAppOffline()
  await wait(600)
  expect(tries).toEqual([1, 2, 3, 4, 4])
})
