import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openCompany } from './device'

let app: string
let company: Awaited<ReturnType<typeof openCompany>>
beforeAll(async () => {
  app = await mkdtemp(join(tmpdir(), 'app-'))
  await cp('dist/app', app, { recursive: true })
  company = await openCompany(app)
})
afterAll(async () => {
  await company.close()
  await rm(app, { recursive: true })
})

async function change(file: string, from: RegExp, to: string): Promise<void> {
  const text = await readFile(join(app, file), 'utf8')
  expect(text).toMatch(from)
  await writeFile(join(app, file), text.replace(from, to))
}

it('a new build is fetched while the old one goes on, and opens with the next start, without a network', async () => {
  const { page, context } = await company.newDevice()
  const isNew = async (): Promise<boolean> => (await page.locator('body[data-build=next]').count()) > 0
  const start = (): Promise<void> => page.getByRole('button', { name: 'Next' }).waitFor()
  await page.goto(company.office.url)
  await start()
  await page.evaluate(async () => void (await navigator.serviceWorker.ready))

  await change('index.html', /<body/, '<body data-build="next"')
  await change('sw.js', /"[\da-f]{12}"/, '"next"')
  // What a synchronisation does when it hears of a newer build.
  await page.evaluate(async () => void (await (await navigator.serviceWorker.ready).update()))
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
  const { data, errors, manifest } = await (await context.newCDPSession(page)).send('Page.getAppManifest')
  expect([errors, JSON.parse(data!).name, manifest?.startUrl]).toEqual([[], name, expect.stringMatching(start)])
})
