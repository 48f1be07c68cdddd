/**
 * Called off with the first of these. Safari forgets what `AbortSignal.any` gives while only a request waits for it,
 * and the request would never end: so somebody listens.
 */
export function firstOf(...signals: (AbortSignal | undefined)[]): AbortSignal {
  const first = AbortSignal.any(signals.filter((signal) => signal !== undefined))
  first.addEventListener('abort', () => {})
  return first
}
