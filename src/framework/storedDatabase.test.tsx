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
  const large = Array.from({ length: 400 }, () => ['x'.repeat(100_000)])
  await expect(run({ kind: 'script', statements: [{ sql: 'INSERT INTO shop VALUES (?)', rows: large }] })).rejects.toMatchObject({ reason: 'full' })
  await cdp().send('Storage.overrideQuotaForOrigin', { origin: location.origin })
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
