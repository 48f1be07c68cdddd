export interface Silence {
  /** Called off once nothing was heard for too long. */
  signal: AbortSignal
  /** A sign of life, which starts the time anew. */
  heard: () => void
  /** What was waited for is over. */
  end: () => void
}

/**
 * Work that goes on may take as long as it likes: only silence ends it. It may last for `longest` before anything is
 * heard, and for `onceHeard` from then on.
 */
export function listenFor(longest = Infinity, onceHeard = longest): Silence {
  const tooLong = new AbortController()
  let clock: ReturnType<typeof setTimeout> | undefined
  const end = (): void => clearTimeout(clock)
  const wait = (time: number): void => {
    end()
    if (Number.isFinite(time)) clock = setTimeout(() => tooLong.abort(), time)
  }
  wait(longest)
  return { signal: tooLong.signal, heard: () => wait(onceHeard), end }
}
