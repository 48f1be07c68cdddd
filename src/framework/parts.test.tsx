/*
 * Plays the build's event for a part that didn't load, and checks that `loadPart` repeats only
 * such failures and that links loaded ahead are fetched anew.
 */
import { expect, it, vi } from 'vitest'
import { hearMissingParts, loadPart } from './parts'

it('asks once more for a part of the app that did not come, and runs nothing else twice', async () => {
  hearMissingParts()
  const [missing, broken] = [new Error('Failed to fetch'), new Error('A fault of its own')]
  // The event records this very error object, so `loadPart` knows it again by identity; `broken`
  // was never announced and is passed on after one try.
  window.dispatchEvent(Object.assign(new Event('vite:preloadError'), { payload: missing }))
  const room = vi.fn(async () => 'here').mockRejectedValueOnce(missing)
  expect([await loadPart(room), room.mock.calls.length]).toEqual(['here', 2])
  const faulty = vi.fn(async () => 'here').mockRejectedValueOnce(broken)
  await expect(loadPart(faulty)).rejects.toBe(broken)
  expect(faulty).toHaveBeenCalledOnce()
})

it('forgets what was loaded ahead once any part is missing: it may have come in half', () => {
  const ask = vi.spyOn(window, 'fetch').mockResolvedValue(new Response())
  const ahead = Object.assign(document.createElement('link'), { rel: 'modulepreload', href: '/ahead.js' })
  document.head.append(ahead)
  // The event doesn't name the link, which is asked for all the same.
  window.dispatchEvent(Object.assign(new Event('vite:preloadError'), { payload: new Error('Unexpected end of script') }))
  expect(ask.mock.calls).toContainEqual([ahead.href])
  ahead.remove()
  ask.mockRestore()
})
