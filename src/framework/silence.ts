export interface Silence {
  /** Called off once nothing was heard for too long. */
  signal: AbortSignal
  /** A sign of life, which starts the time anew. */
  heard: () => void
  /** What was waited for is over. */
  end: () => void
}

/** Work that goes on may take as long as it likes: only silence ends it. */
export function listenFor(longest = Infinity): Silence {
  const tooLong = new AbortController()
  let clock: ReturnType<typeof setTimeout> | undefined
  const end = (): void => clearTimeout(clock)
  const heard = (): void => {
    end()
    if (Number.isFinite(longest)) clock = setTimeout(() => tooLong.abort(), longest)
  }
  heard()
  return { signal: tooLong.signal, heard, end }
}
