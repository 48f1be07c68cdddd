/*
 * Fills the warehouse tables with sample orders and invoices. fillWarehouse makes up the documents
 * and hands them one by one to addDocument, which finds the truck and the stop and writes the head
 * before the lines. Stops are counted from the rows already stored, so the order of the calls
 * decides them.
 */
import type { Database } from 'node-sqlite3-wasm'
import { insertRow } from '../insertRow'
import { trucks } from './reference'
import { day, dice, type Account, type Value } from './rows'

/** Where picked orders wait for their truck. */
export const stagingLocations = ['A', 'B', 'C', 'D'].map((letter, index) => ({
  cWarehouseLocationId: index + 1, cWarehouseLocationTypeId: 2, name: `Staging ${letter}`, code: `ST-${letter}`,
  displayName: `ST-${letter} Staging ${letter}`,
}))

export const documentKind = { order: 1, invoice: 2 } as const
/**
 * Orders run from 501 to 514, with 515 for the long one. The invoices belong to orders 401 to 409,
 * which gives them the ids 20401 to 20409.
 */
const [FIRST_ORDER, FIRST_FULFILLED] = [501, 401]
const [ORDERS, INVOICES] = [14, 9]
/** Large companies have customers who fill a whole truck. */
const LONG_ORDER = 500

const truckOf = (cAccountId: number): number => trucks[cAccountId % trucks.length].cTruckId
/** An order's invoice is known by its number. */
export const invoiceOf = (order: number): number => 20_000 + order

interface WarehouseDocument {
  kind: number
  id: number
  cAccountId: number
  documentDate: string
  shipDate: string
  lines: { cItemId: Value; quantity: number; qtySent: number }[]
}

export function addDocument(db: Database, { lines, ...document }: WarehouseDocument): void {
  const { kind, id, cAccountId, shipDate } = document
  const cTruckId = truckOf(cAccountId)
  // With two documents of this kind, day and truck stored, the new one becomes stop 3. Counting
  // after the insert would include the document itself.
  const before = db.get(`SELECT count(*) AS count FROM warehouseDocument
    WHERE kind = ? AND shipDate = ? AND cTruckId = ?`, [kind, shipDate, cTruckId])
  insertRow(db, 'warehouseDocument', {
    ...document, cTruckId, stop: 1 + Number(before?.count), status: 1, holder: 0, cWarehouseLocationId: 0,
  })
  for (const line of lines) insertRow(db, 'warehouseLine', { kind, documentId: id, ...line })
}

/** Orders to pick, and invoices to load today and tomorrow. */
export function fillWarehouse(db: Database, products: Account[], customers: Account[]): void {
  const { choose, pick } = dice(83)
  // Each line draws from a stretch of 41 products of its own, 0 to 40, then 41 to 81, so a product
  // doesn't come twice unless a short list makes the remainder wrap round.
  const linesOf = () => Array.from({ length: choose(3, 6) }, (_, index) => ({
    cItemId: products[(choose(0, 40) + index * 41) % products.length].cItemId, quantity: choose(1, 8), qtySent: 0,
  }))
  for (let index = 0; index < ORDERS; index++) {
    const cAccountId = Number(pick(customers).cAccountId)
    addDocument(db, {
      kind: documentKind.order, id: FIRST_ORDER + index, cAccountId, documentDate: day(2), shipDate: day(-(index % 3)),
      lines: linesOf(),
    })
  }
  if (products.length > LONG_ORDER * 2) {
    // Spreads the lines over the whole list: 1234 products give a step of 2, and the last line
    // takes index 998.
    const step = Math.floor(products.length / LONG_ORDER)
    const lines = Array.from({ length: LONG_ORDER }, (_, index) => ({
      cItemId: products[index * step].cItemId, quantity: 5, qtySent: 0,
    }))
    addDocument(db, {
      kind: documentKind.order, id: FIRST_ORDER + ORDERS, cAccountId: Number(customers[0].cAccountId),
      documentDate: day(2), shipDate: day(0), lines,
    })
  }
  for (let index = 0; index < INVOICES; index++) {
    const cAccountId = Number(pick(customers).cAccountId)
    addDocument(db, {
      kind: documentKind.invoice, id: invoiceOf(FIRST_FULFILLED + index), cAccountId, documentDate: day(1),
      shipDate: day(-(index % 2)), lines: linesOf(),
    })
  }
}
