const timers = new WeakMap<object, ReturnType<typeof setTimeout>>()

/** Runs `func` once its field has been left alone for `delay` milliseconds. */
export function search_delay(element: object, func: () => void, delay = 1000): void {
  clearTimeout(timers.get(element))
  timers.set(element, setTimeout(func, delay || 1000))
}

/** For a search that the search key has started already. */
export const cancelSearch = (element: object): void => clearTimeout(timers.get(element))
