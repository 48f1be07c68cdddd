const STORE = 'keys'
const NAME = 'records'

const finished = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

async function openStore(mode: IDBTransactionMode): Promise<IDBObjectStore> {
  const request = indexedDB.open('secrets', 1)
  request.onupgradeneeded = () => void request.result.createObjectStore(STORE)
  return (await finished(request)).transaction(STORE, mode).objectStore(STORE)
}

/**
 * The device's own key for what mustn't lie readable in the database. It is kept beside the database, not in it, and
 * the browser lets nobody read it out.
 */
export async function secretKey(): Promise<CryptoKey> {
  const known: CryptoKey | undefined = await finished((await openStore('readonly')).get(NAME))
  if (known) return known
  const key = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
  const store = await openStore('readwrite')
  // Who asked at the same time may have been first, and has used that key already.
  const first: CryptoKey | undefined = await finished(store.get(NAME))
  if (first) return first
  await finished(store.put(key, NAME))
  return key
}
