/** Keeps the screen on, where the browser lets us, until the answer is called. A page that was left has lost the lock, and takes it again. */
export async function stayAwake(): Promise<() => void> {
  const page = globalThis.document
  let lock: WakeLockSentinel | undefined
  const take = async (): Promise<void> => {
    if (page?.visibilityState === 'visible') lock = await navigator.wakeLock?.request('screen').catch(() => undefined)
  }
  page?.addEventListener('visibilitychange', take)
  await take()
  return () => {
    page?.removeEventListener('visibilitychange', take)
    void lock?.release()
  }
}
