import { isSafeAddress } from '../framework/http'

const loading = new Map<string, Promise<void>>()

function addToPage(address: string): Promise<void> {
  const script = document.createElement('script')
  script.src = address
  return new Promise<void>((resolve, reject) => {
    script.onload = () => resolve()
    script.onerror = () => {
      script.remove()
      // With a network it can be loaded the next time.
      loading.delete(address)
      reject(new Error('A script of another service did not load'))
    }
    document.head.append(script)
  })
}

/** Loads the script of another service, such as the maps, once. */
export async function loadJSScript(address: string): Promise<void> {
  if (!isSafeAddress(address)) throw new Error('A script must come from an address that begins with https')
  if (!loading.has(address)) loading.set(address, addToPage(address))
  await loading.get(address)
}
