/** A finger that taps twice doesn't look in between: its second tap comes within these milliseconds. */
export const DOUBLE_TAP = 400

/** Ends early when it is called off. */
export const pause = (milliseconds: number, calledOff?: AbortSignal): Promise<void> =>
  new Promise((resolve) => {
    const end = (): void => {
      clearTimeout(clock)
      calledOff?.removeEventListener('abort', end)
      resolve()
    }
    const clock = setTimeout(end, milliseconds)
    if (calledOff?.aborted) end()
    else calledOff?.addEventListener('abort', end)
  })
