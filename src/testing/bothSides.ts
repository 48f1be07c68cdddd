/*
 * Reads the user's work from the device's database and from the office's, so that a test can
 * compare the two. For each kind of record `kept` holds a query for either side; the office's
 * queries often take fields out of the JSON it has received. `bothSides` runs them all and turns
 * the rows into sorted lines of text, so neither the order of the rows nor numbers that come as
 * texts make a difference.
 */
import { activityStatus } from '../database/activityCodes'
import { rows } from './company'
import type { useSampleOffice } from './sampleOffice'

/**
 * The names serve as columns on the device and as JSON keys at the office, so each must exist
 * under the same name on both sides.
 */
const document = ['OrderReqId', 'cAccountId', 'cStatusId', 'void', 'totalAmount', 'OrderReqDate', 'ShipDate', 'Memo']
const visit = ['cAccountStartEndTimeId', 'cAccountId', 'startDateTime', 'endDateTime']
const result = ['cActivityId', 'cAccountId', 'cAccountStartEndTimeId']

/** What the office has received of a kind, or the lines of it. */
const received = (kind: string, fields: string[]): string =>
  `SELECT ${fields.map((field) => `content ->> '${field}'`)} FROM received WHERE kind = '${kind}'`
const linesOf = (kind: string, fields: string[]): string =>
  `SELECT ${fields.map((field) => `value ->> '${field}'`)} FROM received, json_each(content, '$.lines')
    WHERE kind = '${kind}'`

/**
 * Keeps the latest movement of each item in each warehouse. `newest` decides between movements of
 * the same moment: on the device ids up to zero come before positive ones and the lowest first, so
 * -5 wins over -2 and 7; at the office the highest id wins.
 */
const stockAfter = (newest: string): string => `SELECT cItemId, cWarehouseId, runningQty FROM (
  SELECT *, row_number() OVER (PARTITION BY cItemId, cWarehouseId ORDER BY cInventoryItemDate DESC, ${newest}) AS place
  FROM cInventoryItem) WHERE place = 1`

/** Queries of the device and of the office; one where their tables are the same. */
const kept: Record<string, [here: string, there?: string]> = {
  documents: [`SELECT ${document} FROM OrderReq`, received('newOrder', document)],
  lines: ['SELECT cItemId, qty, unitPrice FROM ItemXref', linesOf('newOrder', ['cItemId', 'qty', 'price'])],
  payments: ['SELECT cAccountId, amount FROM cPayment', received('newPayment', ['cAccountId', 'amount'])],
  'open invoices': ['SELECT cInvoiceId, totalAmount, paymentAmount FROM cInvoice'],
  stock: [stockAfter('cInventoryItemId > 0, cInventoryItemId'), stockAfter('cInventoryItemId DESC')],
  funds: [
    "SELECT parameter FROM cConfig WHERE name = 'CashOnHand'",
    'SELECT balance FROM fundTransaction ORDER BY fundTransactionId DESC LIMIT 1',
  ],
  visits: [`SELECT ${visit} FROM cAccountStartEndTime`, received('syncAccountStartTime', visit)],
  results: [
    `SELECT ${result} FROM cActivityResult WHERE cActivityStatusId = ${activityStatus.complete}`,
    received('newActivityResult', result),
  ],
  answers: [
    `SELECT cActivityDetailId, resultValueDisplay FROM cActivityResultDetail JOIN cActivityResult
      USING (cActivityResultId) WHERE cActivityStatusId = ${activityStatus.complete}`,
    linesOf('newActivityResult', ['cActivityDetailId', 'resultValueDisplay']),
  ],
  notes: ['SELECT cNoteId, cAccountId, note FROM cNote'],
}

/** Some numbers arrive as texts. */
const told = (found: unknown[][]): string[] =>
  found.map((row) => row.map((value) => (Number.isNaN(Number(value)) ? value : Number(value))).join(', ')).toSorted()

/** All that one device and the office keep of its user's work, by what it is. */
export async function bothSides({ stored }: Pick<ReturnType<typeof useSampleOffice>, 'stored'>) {
  const [here, there]: Record<string, string[]>[] = [{}, {}]
  // Where only one query is given, the office is asked the same as the device.
  for (const [name, [ofDevice, ofOffice = ofDevice]] of Object.entries(kept)) {
    // Since `Number` makes 0 of null and of an empty text, these count as equal to 0 in the
    // comparison.
    here[name] = told(await rows(ofDevice))
    there[name] = told(stored(ofOffice))
  }
  return { here, there }
}
