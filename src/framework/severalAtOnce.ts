import { firstOf } from './firstOf'

/**
 * Works through a list with so many items under way: the next one begins as soon as any is done. A failure calls the
 * others off.
 */
export async function severalAtOnce<T>(
  items: T[],
  { count, calledOff }: { count: number; calledOff: AbortSignal },
  work: (item: T, calledOff: AbortSignal) => Promise<void>,
): Promise<void> {
  const whenOneFails = new AbortController()
  const end = firstOf(calledOff, whenOneFails.signal)
  const waiting = items.values()
  async function oneByOne(): Promise<void> {
    for (const item of waiting) {
      if (end.aborted) return
      await work(item, end)
    }
  }
  try {
    await Promise.all(Array.from({ length: count }, oneByOne))
  } finally {
    whenOneFails.abort()
  }
}
