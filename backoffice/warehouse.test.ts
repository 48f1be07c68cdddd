/*
 * Runs a whole office server on a database in a temporary folder and talks to it over HTTP, as a
 * device would. Status changes and fulfilments go through small helpers that reduce a reply to the
 * one value a test compares. The tests share the database and what they change stays changed, so
 * each keeps to documents of its own: 501 and 502, 503, or 20401.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Row } from './protocol'
import { startOffice } from './server'

const folder = mkdtempSync(join(tmpdir(), 'warehouse-'))
let office: Awaited<ReturnType<typeof startOffice>>
beforeAll(async () => {
  // Port 0 lets the system pick a free one, so the address is known only once the server runs;
  // service() therefore reads it at each call.
  office = await startOffice({ port: 0, company: 'sample', dataFile: join(folder, 'office.sqlite'), appFolder: folder })
})
afterAll(async () => {
  // The server stops first because its database file lies in the folder.
  await office.stop()
  rmSync(folder, { recursive: true })
})

const login = (user: string) => `db=RovoSample&id=${user}&pw=1234&cContactId=1001&cEmployeeId=1&spltid=1&v=346&appId=4`
const service = () => `${office.url}/zorws/Getdata.aspx`

async function call(user: string, spName: string, ...params: (string | number)[]): Promise<Row[]> {
  const reply = await fetch(service(), {
    method: 'POST', body: `table=General&spName=${spName}&params=${params.join('|')}&${login(user)}`,
  })
  const text = await reply.text()
  // An empty body counts as no rows, since JSON.parse would throw on it.
  return text ? (JSON.parse(text) as { ResultSet: { Result: Row[] } }).ResultSet.Result : []
}
const setStatus = async (user: string, kind: number, ids: string, status: number) =>
  (await call(user, 'spUpdateProcessStatus', kind, ids, status, 1))[0].name
const openOrders = async () =>
  (await call('demo', 'getWarehouseOrders', 1, 0, 0, 0, '', '', 1001)).map(({ cOrderId }) => cOrderId)

async function fulfill(user: string, order: number, counts: [line: unknown, quantity: number][]): Promise<number> {
  const lines = counts.map(([id, quantity]) => `<DatasetOrder><cOrderItemXrefId>${String(id)}</cOrderItemXrefId>
    <cOrderItemStatusId>1</cOrderItemStatusId><cOrderId>${order}</cOrderId><qtySent>${quantity}</qtySent>
  </DatasetOrder>`)
  const reply = await fetch(`${service()}?table=fufillOrder&${login(user)}&orderIds=${order}`, {
    method: 'POST', headers: { 'Content-Type': 'text/xml' }, body: `<DatasetOrder>${lines.join('')}</DatasetOrder>`,
  })
  return (JSON.parse(await reply.text()) as { ResultSet: { Result: { iId: number }[] } }).ResultSet.Result[0].iId
}

it('a lock belongs to a user: it takes what is free, names the rest, and only its holder gives it back', async () => {
  expect(await setStatus('manager', 1, '502', 3)).toBe('')
  expect(await setStatus('demo', 1, '501,502', 3)).toBe('502')
  expect(await setStatus('demo', 1, '501', 3)).toBe('')
  expect(await openOrders()).not.toContain(501)
  // 501 is given back although 502, still the manager's, is refused in the same call.
  expect(await setStatus('demo', 1, '501,502', 0)).toBe('502')
  expect(await openOrders()).toContain(501)
  expect(await openOrders()).not.toContain(502)
})

it('a fulfilled order becomes one invoice with what was picked, and is never open again', async () => {
  const lines = await call('demo', 'getWarehouseOrdersItems', '503', 1001)
  // Nothing is counted for the first line and 2 for each other one.
  const picked = lines.map(({ cOrderItemXrefId }, index): [unknown, number] => [cOrderItemXrefId, index ? 2 : 0])
  // Refused because demo doesn't hold 503 yet; the next line takes it.
  expect(await fulfill('demo', 503, picked)).toBeLessThan(0)
  await setStatus('demo', 1, '503', 3)
  expect(await fulfill('demo', 503, lines.map(({ cOrderItemXrefId }) => [cOrderItemXrefId, 1]))).toBeGreaterThan(0)
  // The invoice is still ready, so these counts replace the ones just sent.
  const invoice = await fulfill('demo', 503, picked)
  expect(await setStatus('demo', 1, '503', 0)).toBe('503')
  const toLoad = await call('demo', 'getInvoicesToTruckItems', invoice, 1001)
  // The line counted as 0 isn't on the invoice, hence slice(1).
  expect(toLoad.map(({ quantity }) => quantity)).toEqual(picked.slice(1).map(() => 2))
})

it('an invoice that has left with its truck is loaded no more', async () => {
  expect(await setStatus('demo', 2, '20401', 6)).toBe('')
  // The four calls overlap, but their order doesn't matter: three are refused and the last repeats
  // the status the invoice already has.
  const later = [4, 1, 5, 6].map((status) => setStatus('demo', 2, '20401', status))
  expect(await Promise.all(later)).toEqual(['20401', '20401', '20401', ''])
})
