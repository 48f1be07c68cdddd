import { expect, test } from 'vitest'
import { storedSets } from '../src/sync/downloads/resultSets'
import type { Source } from '../src/sync/downloads/setForm'
import type { Row } from '../src/sync/protocol'
import { kinds } from '../src/sync/uploads/kinds'
import { resultSets } from './resultSets'
import { uploadKinds } from './uploads/kinds'

/** The short names that the app reads of a row, also within a rule. */
function namesRead(columns: Record<string, Source>): string[] {
  const read = new Set<string>()
  const row = new Proxy<Row>({}, { get: (_, name) => void read.add(String(name)) })
  for (const source of Object.values(columns)) {
    if (typeof source === 'string') read.add(source)
    else source(row)
  }
  return [...read]
}

test('what the app stores, the sample office can send', () => {
  const missing = Object.entries(storedSets).flatMap(([name, { columns }]) => {
    const sent = resultSets[name]?.columns
    return sent ? namesRead(columns).filter((column) => !(column in sent)).map((column) => `${name}.${column}`) : name
  })
  expect(missing).toEqual([])
})

test('what the app sends, the sample office knows', () => {
  const sent = Object.values(kinds).flatMap(({ form, request }) => {
    // Mails go through the office to a customer.
    if (form === 'mail') return []
    return typeof form === 'object' && 'table' in form ? form.table : request
  })
  expect(sent.filter((name) => !(name in uploadKinds))).toEqual([])
})
