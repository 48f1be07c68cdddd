/*
 * Measures, inside a browser page, what the app's own database work costs beside the same values
 * in a bare engine that runs in a worker. One function, put on the window, downloads the
 * customers, stores them through the app, and then times a payment, a printout, a rack count and a
 * stock report on that database. Afterwards it sends the same customers to the worker as plain
 * SQL. The order matters: the app's database must exist before anything is timed on it, and the
 * worker must have opened its own before rows or the customer query reach it.
 */
import { createDatabase } from '../../src/database/createDatabase'
import { creation } from '../../src/database/schema'
import { paymentSource } from '../../src/database/documentCodes'
import '../../src/features/payments/paymentData'
import { handleRequest } from '../../src/framework/commands'
import { database, DBScript } from '../../src/framework/dataAccess'
import { openStoredDatabase } from '../../src/framework/storedDatabase'
import { readResultSets, type ResultSet } from '../../src/sync/protocol'
import { storedSets } from '../../src/sync/downloads/resultSets'
import { storeSet } from '../../src/sync/downloads/storeSets'
import type { BareRequest } from './bareEngine.worker'
import { printOrder } from './printing'
import { countRacks } from './racks'
import { reportStock } from './stock'

const bare = new Worker(new URL('./bareEngine.worker.ts', import.meta.url), { type: 'module' })
/**
 * Each request replaces the one message handler of the shared worker, so a second request may
 * start only after the first has been answered. Otherwise the first answer would settle the second
 * promise.
 */
const runBare = (request: BareRequest): Promise<number> =>
  new Promise((resolve) => {
    bare.onmessage = ({ data }: MessageEvent<number>) => resolve(data)
    bare.postMessage(request)
  })

async function timed(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

async function download(login: string): Promise<ResultSet[]> {
  const pages: ResultSet[] = []
  // Starts with 1 remaining so that the first page is requested in any case; after that the reply
  // decides. Replies of 7000, 2000 and 0 remaining records make three requests.
  for (let page = 1, remaining = 1; remaining > 0; page++) {
    // The login goes into the body as it is, so it must already be form-encoded name=value pairs.
    const body = `table=cAccount&SyncFlag=-1&lastSync=1/1/2010&${login}&currentPage=${page}&pageSize=5000`
    const headers = { 'Content-Type': 'application/x-www-form-urlencoded' }
    const reply = await fetch('/zorws/Getdata.aspx', { method: 'POST', body, headers })
    const [set] = readResultSets(await reply.text()).sets
    pages.push(set)
    remaining = Number(set.RemainingRecords)
  }
  return pages
}

/** A customer who pays a hundred invoices at once. */
async function pay(): Promise<number> {
  const invoices = Array.from({ length: 100 }, (_, index) => index + 1)
  const insert = 'INSERT INTO cInvoice (cInvoiceId, totalAmount, paymentAmount) VALUES (?, 50, 0)'
  // The invoices must be stored before the payment refers to them: 100 invoices of 50 make up its
  // amount of 5000.
  await new DBScript().addRows(insert, invoices.map((id) => [id])).executeSetDataScript()
  const payment = {
    cPaymentId: 0, cPaymentSourceId: paymentSource.invoices, cPaymentTypeId: 1, cAccountId: 1,
    paymentDate: '2026-03-01T09:00:00+01:00', amount: 5000, refNumber: '', note: '',
  }
  const applications = invoices.map((Id) => ({ Id, refNumber: '', amount: 50 }))
  const savePayment = () => handleRequest('savePayment', { payment, applications })
  const times: number[] = []
  for (let count = 0; count < 5; count++) times.push(await timed(savePayment))
  // Index 2 is the middle of exactly five times, so it has to change along with the loop's count.
  return times.toSorted((a, b) => a - b)[2]
}

/**
 * A pattern with a wildcard in front can't be looked up in an ordinary index, so the engine has to
 * compare the texts row by row.
 */
const QUERY = `SELECT * FROM cAccount WHERE active = 1 AND cContactTypeId = 1 AND isPrimary = 1
  AND (name LIKE '%bakery%' OR refNumber LIKE '%bakery%') ORDER BY name LIMIT 50`

/** What any report of 20,000 products costs at least: counting 300,000 entries, and no table behind them. */
const COUNT = `WITH RECURSIVE entry (id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM entry WHERE id < 300000)
  SELECT id % 20000 AS product, count(*), sum(id) FROM entry GROUP BY product`

async function countBare(): Promise<number> {
  const times: number[] = []
  // Other work on the machine can only lengthen a run, so the shortest of five counts. Each of the
  // 20,000 groups gets 15 of the 300,000 entries.
  for (let count = 0; count < 5; count++) times.push(await runBare({ query: COUNT }))
  return Math.min(...times)
}

/**
 * All times in milliseconds: the app's own way from a reply to the stored rows, and the engine alone with the same
 * values.
 */
async function measure(login: string) {
  // Everything is downloaded before the first clock starts, which keeps the network out of the
  // storing times.
  const pages = await download(login)
  const rows = pages.reduce((sum, { Result }) => sum + Result.length, 0)

  database.reopen(() => openStoredDatabase('bench-app'))
  await createDatabase()
  const stored = await timed(async () => { for (const page of pages) await storeSet(page, 'none') })
  const paid = await pay()
  const printed = await timed(printOrder)
  const counted = await countRacks()
  const reported = Math.min(...(await reportStock()))

  const { columns } = storedSets.cAccount
  const names = Object.keys(columns)
  const create = `${creation('cAccount')}; CREATE INDEX byAccount ON cAccount (cAccountId)`
  const bareOpened = await runBare({ open: 'bench-bare', create })
  // Names, placeholders and the values below all follow the key order of the same columns object,
  // and so each value meets its own column.
  const sql = `INSERT OR REPLACE INTO cAccount (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`
  let bareStored = 0
  for (const { Result } of pages) {
    // A column's source is either the name of a field in the downloaded row or a function that
    // works the value out from the whole row. This happens before the request is sent to the
    // worker.
    const values = Result.map((row) => Object.values(columns).map((source) =>
      (typeof source === 'string' ? row[source] : source(row)) as string | null))
    bareStored += await runBare({ store: { sql, rows: values } })
  }
  // The time of this first run is dropped, so the figure kept is that of a repeated query.
  await runBare({ query: QUERY })
  const bareQuery = await runBare({ query: QUERY })
  const bareCounted = await countBare()
  return { rows, stored, paid, printed, counted, reported, bareStored, bareOpened, bareQuery, bareCounted }
}

declare global {
  interface Window { measure: typeof measure }
}
// A module's functions aren't global; this makes the measurement callable from outside, with the
// login as its argument.
window.measure = measure
