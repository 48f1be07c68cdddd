/** Where the browser blocks all storage, the mere look at it throws, also while files load. */
function isBlocked(): boolean {
  try {
    globalThis.localStorage?.getItem('')
    return false
  } catch {
    return true
  }
}

/** Then the app can't start: it only gets as far as its message. */
export const isStorageBlocked = isBlocked()

/** So nobody who reads a choice has to ask first. */
if (isStorageBlocked) {
  const kept = new Map<string, string>()
  const value = {
    getItem: (key: string) => kept.get(key) ?? null, setItem: (key: string, text: string) => void kept.set(key, text),
  }
  Object.defineProperty(globalThis, 'localStorage', { value })
}
