import { vi } from 'vitest'

/** Turns the clock until the work is over. What it waits for beside the time has to come at once. */
export async function turningTheClock<T>(work: () => Promise<T>): Promise<T> {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  let isOver = false
  try {
    const outcome = work().finally(() => (isOver = true))
    outcome.catch(() => {})
    while (!isOver) await vi.advanceTimersByTimeAsync(1000)
    return await outcome
  } finally {
    vi.useRealTimers()
  }
}
