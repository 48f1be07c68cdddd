/*
 * A temporary copy of the built app is served by an office, and a small server in front of it
 * spoils the first two answers for one new file. The first test loads the old build through that
 * server, edits the copy into a new build and asks the service worker to update; the new build has
 * to wait its turn and then start offline. The second test goes straight to the office and reads
 * the manifest of two editions. Both share the company and the copy that are set up once.
 */
import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { createServer, request, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany } from './device'

let app: string
let company: Awaited<ReturnType<typeof openCompany>>
const NEW_FILE = 'assets/next-00000000.js'
/**
 * Stands before the office. The first time it has a page for the new file, which browsers may keep for a year; the second
 * time the file halts on its way.
 */
let front: Server
beforeAll(async () => {
  app = await mkdtemp(join(tmpdir(), 'app-'))
  await cp('dist/app', app, { recursive: true })
  company = await openCompany(app)
  let times = 0
  front = createServer((asked, answer) => {
    if (asked.url === `/${NEW_FILE}`) {
      times++
      const page = { 'Content-Type': 'text/html', 'Cache-Control': 'max-age=31536000' }
      if (times === 1) return void answer.writeHead(200, page).end('Back soon')
      // Nothing ends this answer, so its request hangs until the asking side gives up. From the
      // third request on, the file comes from the office like the rest.
      if (times === 2) return void answer.writeHead(200, { 'Content-Type': 'text/javascript' }).write(' ')
    }
    const { method, headers } = asked
    asked.pipe(request(company.office.url + asked.url, { method, headers }, (reply) =>
      reply.pipe(answer.writeHead(reply.statusCode!, reply.headers))))
  })
  await new Promise<void>((started) => front.listen(0, started))
})
afterAll(async () => {
  // The halted answer would otherwise keep its connection open, and close waits for open
  // connections.
  front.closeAllConnections()
  front.close()
  await company.close()
  await rm(app, { recursive: true })
})

async function change(file: string, from: RegExp, to: string): Promise<void> {
  const text = await readFile(join(app, file), 'utf8')
  // Without this check, a pattern that no longer fits the build would change nothing, and the test
  // would go on with the old file.
  expect(text).toMatch(from)
  await writeFile(join(app, file), text.replace(from, to))
}

it('a new build is fetched while the old one goes on, and opens with the next start, without a network', async () => {
  const { page, context } = await company.newDevice()
  const isNew = async (): Promise<boolean> => (await page.locator('body[data-build=next]').count()) > 0
  const start = (): Promise<void> => page.getByRole('button', { name: 'Next' }).waitFor()
  // Through the front, not the office, or the spoiled answers would not be met. Browsers allow
  // service workers on localhost without HTTPS.
  await page.goto(`http://localhost:${(front.address() as AddressInfo).port}`)
  await start()
  // The old build must have an active worker before the files change; otherwise the first worker
  // might already be the new one.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))

  await change('index.html', /<body/, '<body data-build="next"')
  await change('sw.js', /"[\da-f]{12}"/, '"next"')
  // The lookahead keeps the first entry: ["assets/a.js" becomes
  // ["assets/next-00000000.js","assets/a.js".
  await change('sw.js', /\[(?="assets)/g, `["${NEW_FILE}",`)
  // Nobody waits five minutes here.
  await change('sw.js', /\b3e5\b/, '1000')
  await writeFile(join(app, NEW_FILE), '')
  // What a synchronisation does when it hears of a newer build.
  await page.evaluate(async () => void (await (await navigator.serviceWorker.ready).update()))
  // A waiting worker is installed but has not taken over, so the new build is complete while the
  // page still runs the old one.
  await expect.poll(() => page.evaluate(async () => !!(await navigator.serviceWorker.ready).waiting)).toBe(true)
  expect(await isNew()).toBe(false)

  await context.setOffline(true)
  await page.reload()
  await expect.poll(isNew).toBe(true)
  await start()
})

it.each([
  ['', 'Rovo', /\/$/],
  ['?edition=2', 'QEL Rovo', /\/\?edition=2$/],
])('put on the home screen, the app of "%s" is %s and opens as it', async (edition, name, start) => {
  const { page, context } = await company.newDevice()
  await page.goto(`${company.office.url}/${edition}`)
  await page.getByRole('button', { name: 'Next' }).waitFor()
  // The browser itself reads the manifest here, so its own complaints arrive in errors, and
  // startUrl is already resolved to a full address.
  const { data, errors, manifest } = await (await context.newCDPSession(page)).send('Page.getAppManifest')
  expect([errors, JSON.parse(data!).name, manifest?.startUrl]).toEqual([[], name, expect.stringMatching(start)])
})
