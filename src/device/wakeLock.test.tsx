/*
 * Plays through a lock that is granted only after the caller has finished, with the browser's
 * request replaced by two prepared answers.
 */
import { expect, it, vi } from 'vitest'
import { stayAwake } from './wakeLock'

it('lets the screen go off again, even when the lock comes after the work is done', async () => {
  const release = vi.fn()
  const lock = { release } as unknown as WakeLockSentinel
  let grant!: (late: WakeLockSentinel) => void
  const request = vi.spyOn(navigator.wakeLock, 'request')
    .mockResolvedValueOnce(lock)
    .mockReturnValueOnce(new Promise((resolve) => { grant = resolve }))
  const letSleep = await stayAwake()
  document.dispatchEvent(new Event('visibilitychange'))
  letSleep()
  // The second request has taken the first one's place and is still pending, so there is nothing
  // to release yet.
  expect(release).not.toHaveBeenCalled()
  grant(lock)
  await vi.waitFor(() => expect(release).toHaveBeenCalledOnce())
  document.dispatchEvent(new Event('visibilitychange'))
  expect(request).toHaveBeenCalledTimes(2)
})
