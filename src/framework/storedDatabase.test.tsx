/*
 * Opens databases in the browser's own file storage, each with a real worker, and checks the rows
 * and the `reason` of failures that come back through the returned function. Names share one
 * prefix per run, but each test has its own database, so none meets the files of another. The page
 * and the origin are shared: a quota holds until it is lifted, and a replaced `Worker` stays until
 * it is put back.
 */
import { afterAll, expect, it } from 'vitest'
import { cdp } from 'vitest/browser'
import { openStoredDatabase } from './storedDatabase'

const name = `test-${Date.now()}`

afterAll(async () => {
  const folder = await navigator.storage.getDirectory()
  await folder.removeEntry(name, { recursive: true }).catch(() => {})
})

it('keeps its file for one page, and tells a second one', async () => {
  const run = await openStoredDatabase(name)
  await run({ kind: 'script', statements: [{ sql: 'CREATE TABLE shop (name TEXT)' }, { sql: 'INSERT INTO shop VALUES (?)', rows: [['Adler'], ['Bär']] }] })
  const second = openStoredDatabase(name)
  // Neither call is awaited here, so both are under way together. Replies are matched to callers
  // by order alone: the failed insert must use up its own place, or the query would get the wrong
  // answer.
  const failed = run({ kind: 'change', statement: { sql: 'INSERT INTO nowhere VALUES (1)' } })
  const found = run({ kind: 'query', statement: { sql: 'SELECT name FROM shop' } })
  await expect(failed).rejects.toMatchObject({ reason: 'statement' })
  expect((await found).rows).toEqual([['Adler'], ['Bär']])
  await expect(second).rejects.toMatchObject({ reason: 'elsewhere' })
})

it('says that the device is full, and keeps what was there', async () => {
  const run = await openStoredDatabase(`${name}-full`)
  await run({ kind: 'script', statements: [{ sql: 'CREATE TABLE shop (name TEXT)' }, { sql: "INSERT INTO shop VALUES ('Adler')" }] })
  await cdp().send('Storage.overrideQuotaForOrigin', { origin: location.origin, quotaSize: 100_000 })
  // 400 rows of 100,000 characters are 40 million, far beyond the quota of 100,000 bytes.
  const large = Array.from({ length: 400 }, () => ['x'.repeat(100_000)])
  await expect(run({ kind: 'script', statements: [{ sql: 'INSERT INTO shop VALUES (?)', rows: large }] })).rejects.toMatchObject({ reason: 'full' })
  await cdp().send('Storage.overrideQuotaForOrigin', { origin: location.origin })
  // None of the 400 rows may remain, and the same connection must still answer.
  expect((await run({ kind: 'query', statement: { sql: 'SELECT name FROM shop' } })).rows).toEqual([['Adler']])
})

// Who clears the browser's data then loses the work of the day.
it('does not take a full device for a browser that keeps no data', async () => {
  await cdp().send('Storage.overrideQuotaForOrigin', { origin: location.origin, quotaSize: 1000 })
  try {
    await expect(openStoredDatabase(`${name}-next`)).rejects.toMatchObject({ reason: 'full' })
  } finally {
    await cdp().send('Storage.overrideQuotaForOrigin', { origin: location.origin })
  }
})

/** In every worker that opens a database while it is there, `close` does to the files what browsers do. */
function useClosedFiles() {
  const browser = new BroadcastChannel('browser')
  const closeOnDemand = `
    const { prototype } = FileSystemFileHandle
    const { createSyncAccessHandle } = prototype
    const open = []
    prototype.createSyncAccessHandle = async function () {
      const file = await createSyncAccessHandle.call(this)
      open.push(file)
      return file
    }
    const browser = new BroadcastChannel('browser')
    browser.onmessage = () => { for (const file of open) file.close(); browser.postMessage('closed') }`
  const asScript = (text: string) => URL.createObjectURL(new Blob([text], { type: 'text/javascript' }))
  const RealWorker = Worker
  globalThis.Worker = new Proxy(RealWorker, {
    // Imports of a module run in order, so handles are being recorded before the worker's own
    // script asks for its first. They need the `type: 'module'` that `options` passes on.
    construct: (made, [script, options]: [URL, WorkerOptions]) =>
      new made(asScript(`import '${asScript(closeOnDemand)}'; import '${script.href}'`), options),
  })
  return {
    close: () => new Promise((resolve) => { browser.onmessage = resolve; browser.postMessage('close') }),
    stop() { globalThis.Worker = RealWorker; browser.close() },
  }
}

it('opens files again that the browser has closed, and does once and in order what it was asked meanwhile', async () => {
  const browser = useClosedFiles()
  try {
    const run = await openStoredDatabase(`${name}-closed`)
    const add = (shop: string) => run({ kind: 'script', statements: [{ sql: 'INSERT INTO shop VALUES (?)', params: [shop] }] })
    const shops = async () => (await run({ kind: 'query', statement: { sql: 'SELECT name FROM shop' } })).rows!.flat()
    await run({ kind: 'script', statements: [{ sql: 'CREATE TABLE shop (name TEXT)' }] })
    await add('Adler')
    await browser.close()
    // All three are sent before the first 'closed' reply is handled. The connection then starts
    // another worker and sends them again in order: the query between the inserts sees 'Bär' but
    // not yet 'Café', and the last one finds neither twice.
    const [, before] = await Promise.all([add('Bär'), shops(), add('Café')])
    expect([before, await shops()]).toEqual([['Adler', 'Bär'], ['Adler', 'Bär', 'Café']])
    await browser.close()
    await expect(run({ kind: 'change', statement: { sql: "DELETE FROM shop WHERE name = 'Café'" } })).resolves.toMatchObject({ rowsAffected: 1 })

    await browser.close()
    // The files must be closed first, as an open access handle locks its file. The insert is
    // repeated once in a new worker; failing there as well, it is rejected instead of starting a
    // third.
    await (await navigator.storage.getDirectory()).removeEntry(`${name}-closed`, { recursive: true })
    await expect(add('Dorn'), 'what the browser has deleted').rejects.toMatchObject({ reason: 'closed' })
  } finally {
    browser.stop()
  }
})

it('leaves its file to the next page as soon as its own is left, after the last of what was to be kept', async () => {
  const run = await openStoredDatabase(`${name}-left`)
  await run({ kind: 'script', statements: [{ sql: 'CREATE TABLE shop (name TEXT)' }] })
  // Registered before 'pagehide', and so before the listener that ends the worker: the insert is
  // posted first, the end behind it.
  addEventListener('visibilitychange', () => void run({ kind: 'change', statement: { sql: "INSERT INTO shop VALUES ('Adler')" } }), { once: true })
  dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }))
  // With the document still visible, 'pagehide' only puts off the end until this event, which must
  // bubble to reach the window.
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  const next = await openStoredDatabase(`${name}-left`)
  expect((await next({ kind: 'query', statement: { sql: 'SELECT name FROM shop' } })).rows).toEqual([['Adler']])
})
