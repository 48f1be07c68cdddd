/// <reference lib="webworker" />
declare const __FILES__: string[]
declare const __BUILD__: string

const worker = globalThis as unknown as ServiceWorkerGlobalScope
const CACHE = `app-${__BUILD__}`

/** A file whose name carries its hash never changes: the one that an older build has fetched serves this build, too. */
async function takeOver(cache: Cache, file: string): Promise<boolean> {
  const kept = file.startsWith('assets/') ? await caches.match(file) : undefined
  if (kept) await cache.put(file, kept)
  return !!kept
}

/** Keeps the whole app, so that it opens without a network. What the web service answers is never kept. */
async function keepApp(): Promise<void> {
  const cache = await caches.open(CACHE)
  const missing = await Promise.all(__FILES__.map(async (file) => ((await takeOver(cache, file)) ? [] : [file])))
  await cache.addAll(['./', ...missing.flat()].map((file) => new Request(file, { cache: 'reload' })))
}

worker.addEventListener('install', (event) => event.waitUntil(keepApp()))

worker.addEventListener('activate', (event) => {
  const clean = async () => {
    for (const name of await caches.keys()) if (name.startsWith('app-') && name !== CACHE) await caches.delete(name)
    await worker.clients.claim()
  }
  event.waitUntil(clean())
})

/** A new build waits until the page that starts next asks for it: an open page keeps the files it was built with. */
worker.addEventListener('message', (event) => {
  if (event.data === 'take over') void worker.skipWaiting()
})

/** A warning that is tapped brings the app back. */
worker.addEventListener('notificationclick', (event) => {
  event.notification.close()
  const open = async () => {
    const [page] = await worker.clients.matchAll({ type: 'window' })
    return page ? page.focus() : worker.clients.openWindow('./')
  }
  event.waitUntil(open())
})

const isAppsPage = (request: Request) =>
  request.mode === 'navigate' && new URL(request.url).pathname === new URL(worker.registration.scope).pathname

const ownFiles = new Set(__FILES__.map((file) => new URL(file, worker.location.href).href))

/** What the office answers passes by: some of its answers take minutes. */
worker.addEventListener('fetch', (event) => {
  const { request } = event
  if (request.method !== 'GET' || !(isAppsPage(request) || ownFiles.has(request.url))) return
  const answer = async () => {
    const cache = await caches.open(CACHE)
    const kept = isAppsPage(request) ? await cache.match('./') : await cache.match(request)
    return kept ?? fetch(request)
  }
  event.respondWith(answer())
})
