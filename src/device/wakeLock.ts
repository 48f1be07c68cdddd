/**
 * Keeps the screen on, where the browser lets us, until the answer is called. A page that was left has lost
 * the lock, and takes it again.
 */
export async function stayAwake(): Promise<() => void> {
  const page = globalThis.document
  let lock: Promise<WakeLockSentinel | undefined> | undefined
  const take = (): void => {
    if (page?.visibilityState === 'visible') lock = navigator.wakeLock?.request('screen').catch(() => undefined)
  }
  page?.addEventListener('visibilitychange', take)
  take()
  await lock
  return () => {
    page?.removeEventListener('visibilitychange', take)
    // Also one that is still on its way, or the screen would stay on for good.
    void lock?.then((held) => held?.release())
  }
}
