import type { Database } from 'node-sqlite3-wasm'
import type { Row } from './protocol'

/**
 * The company's orders to its vendors whose goods are still to arrive: one a vendor, for some of what the vendor sells.
 */

const DAY = 86_400_000
const day = (days: number) => new Date(Date.now() + days * DAY).toISOString().slice(0, 10)

const FIRST_ORDER = 8000
const LINES = 8

/** What approved documents say has come, by the ordered line that they name. */
const arrived = `
  SELECT line.value ->> 'misc' AS orderedLine, sum(line.value ->> 'qty') AS quantity
  FROM received, json_each(content, '$.lines') line
  WHERE kind = 'newOrder' AND content ->> 'OrderTypeId' = '16' AND content ->> 'cStatusId' = '2'
    AND content ->> 'void' IS NOT '1' GROUP BY 1`

const orderedItems = `
  SELECT cItemVendorId AS cPOItemXrefId, vendor.cAccountId, vendor.cAccountId + ${FIRST_ORDER} AS cPOId, item.cItemId,
  item.code AS itemCode,
    item.name AS itemName, account.name AS accountName,
    max(2 + vendor.cItemId % 9 - coalesce(arrived.quantity, 0), 0) AS quantityReceived, vendor.price AS unitPrice,
    row_number() OVER (PARTITION BY vendor.cAccountId ORDER BY cItemVendorId) AS line
  FROM cItemVendor vendor JOIN cItem item ON item.cItemId = vendor.cItemId AND item.active = 1
  JOIN cAccount account ON account.cAccountId = vendor.cAccountId
  LEFT JOIN (${arrived}) arrived ON CAST(arrived.orderedLine AS INTEGER) = cItemVendorId`

/** Placed between two days, both included. */
export function pendingOrders(db: Database, start: string, end: string): Row[] {
  const orders = db.all(`SELECT cPOId AS cPoId, 1 AS cPoStatusId, cAccountId, accountName,
    round(sum(quantityReceived * unitPrice), 2) AS totalAmount
    FROM (${orderedItems}) WHERE line <= ${LINES} GROUP BY cPOId ORDER BY cPOId`) as Row[]
  return orders
    .map((order, index): Row => ({ ...order, PODate: day(-2 - index), expectedDate: day(index % 5) }))
    .filter(({ PODate, totalAmount }) =>
      Number(totalAmount) > 0 && String(PODate) >= start && String(PODate) <= end)
}

export const itemsToReceive = (db: Database, order: number): Row[] =>
  db.all(`SELECT * FROM (${orderedItems})
    WHERE line <= ${LINES} AND quantityReceived > 0 AND cPOId = ?`, [order]) as Row[]
