/// <reference lib="webworker" />
declare const __FILES__: string[]
declare const __BUILD__: string

// A plain script: it imports nothing, since what it shared with the app would be a file that it can't load.
const worker = globalThis as unknown as ServiceWorkerGlobalScope
const CACHE = `app-${__BUILD__}`

/** The others wait: the page needs the line as well. */
const AT_ONCE = 3
/** How long a line that is gone is tried again; then the page asks, once it is back. */
const PATIENCE = 60_000
const PAUSE = 2000
/** Slow lines need minutes for a large file; one that halts would keep the others from ever being of use. */
const LONGEST_FILE = 300_000

/** A name that carries the hash of its file stands for the same one in every build. */
const isHashed = (file: string): boolean => file.startsWith('assets/')

/** What an older build has, or a try that broke off, isn't fetched again. */
async function isKept(cache: Cache, file: string): Promise<boolean> {
  if (await cache.match(file)) return true
  const older = isHashed(file) ? await caches.match(file) : undefined
  if (older) await cache.put(file, older)
  return !!older
}

const PAGE = './'

/**
 * A server that is being worked on may answer everything with a page, as if all were well: kept, that would take the
 * app's place for good. The app's own page names files of this build.
 */
async function isItself(reply: Response, file: string): Promise<boolean> {
  if (!reply.ok) return false
  if (file !== PAGE) return !reply.headers.get('Content-Type')?.startsWith('text/html')
  const text = await reply.clone().text()
  return __FILES__.some((name) => isHashed(name) && text.includes(name))
}

async function keep(cache: Cache, file: string): Promise<void> {
  if (await isKept(cache, file)) return
  // What the page itself has just loaded is at hand.
  let from: RequestCache = isHashed(file) ? 'default' : 'reload'
  for (const deadline = Date.now() + PATIENCE; ;) {
    try {
      const reply = await fetch(file, { cache: from, signal: AbortSignal.timeout(LONGEST_FILE) })
      if (!(await isItself(reply, file))) throw new Error(`Something else came for ${file}`)
      return await cache.put(file, reply)
    } catch (failure) {
      if (Date.now() > deadline) throw failure
      // The browser may have kept something else in its place.
      from = 'reload'
      await new Promise((resolve) => setTimeout(resolve, PAUSE))
    }
  }
}

/**
 * Keeps the whole app, so that it opens without a network. What the web service answers is never kept. The browser lets
 * this build take over once all is here; what came before a failure stays for the next try.
 */
async function keepApp(): Promise<void> {
  const cache = await caches.open(CACHE)
  await keep(cache, PAGE)
  const left = [...__FILES__]
  const keepNext = async (): Promise<void> => {
    for (let file = left.shift(); file; file = left.shift()) await keep(cache, file)
  }
  await Promise.all(Array.from({ length: AT_ONCE }, keepNext))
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
    const kept = isAppsPage(request) ? await cache.match(PAGE) : await cache.match(request)
    return kept ?? fetch(request)
  }
  event.respondWith(answer())
})
