import { afterAll, expect, it } from 'vitest'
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
