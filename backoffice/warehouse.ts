/*
 * Keeps the orders to pick and the invoices to load in two SQLite tables and answers the devices'
 * procedure calls on them. An uploaded order enters through pickFromNowOn, a user takes it with
 * changeStatus, and fulfillOrders turns the counts into an invoice numbered by invoiceOf, which is
 * then planned, counted and loaded in its turn. A document's status and holder together decide who
 * may move it on, so code that writes one has to think of the other. The lists and the office page
 * share one query that adds up a document's lines.
 */
import type { Database } from 'node-sqlite3-wasm'
import { addDocument, documentKind, invoiceOf, stagingLocations } from './company/warehouse'
import { trucks } from './company/reference'
import { BadRequest, escape, reply, type Keys, type Row } from './protocol'
import type { Fields } from './uploads/content'
import { INVOICE as SOLD_AT_ONCE, typeOf } from './uploads/stock'
import type { Upload } from './uploads/upload'
import type { User } from './users'

/** What the warehouse picks and loads. A document that somebody works on belongs to its holder. */
export const createWarehouseTables = `
  CREATE TABLE warehouseDocument (
    kind INTEGER NOT NULL, id INTEGER NOT NULL, cAccountId INTEGER NOT NULL, cTruckId INTEGER NOT NULL,
    documentDate TEXT NOT NULL,
    shipDate TEXT NOT NULL, stop INTEGER NOT NULL, status INTEGER NOT NULL, holder INTEGER NOT NULL,
    cWarehouseLocationId INTEGER NOT NULL,
    PRIMARY KEY (kind, id)
  );
  CREATE TABLE warehouseLine (
    id INTEGER PRIMARY KEY, kind INTEGER NOT NULL, documentId INTEGER NOT NULL, cItemId INTEGER NOT NULL,
    quantity REAL NOT NULL, qtySent REAL NOT NULL
  );
  CREATE INDEX warehouseLineOf ON warehouseLine (kind, documentId)`

const { order: ORDER, invoice: INVOICE } = documentKind
/**
 * A device asks for 0 to give a document back; changeStatus then stores 1, which is open for an
 * order and ready for an invoice.
 */
const orderStatus = { released: 0, open: 1, fulfilled: 2, picking: 3 }
/**
 * The numbers rise with progress: trucksToLoad counts everything from loaded upwards.
 */
const invoiceStatus = { ready: 1, loading: 4, loaded: 5, dispatched: 6 }
const statusNames: Record<number, Record<number, string>> = {
  [ORDER]: { 1: 'Open', 2: 'Fulfilled', 3: 'Being picked' },
  [INVOICE]: { 1: 'Ready', 4: 'Loading', 5: 'Loaded', 6: 'Dispatched' },
}

/**
 * '501,502' becomes [501, 502]. An empty text becomes [0], not an empty list.
 */
const idsOf = (text: string): number[] => text.split(',').map(Number)
/**
 * One placeholder for each id, so two ids give '(?, ?)' and the values themselves are bound.
 */
const inIds = (ids: number[]) => `(${ids.map(() => '?').join(', ')})`

/** Days come as year-month-day with a time of four groups; any other form would be misread one day. */
function dayOf(bound: string, time: string): string {
  if (!bound) return ''
  const [, day] = /^(\d{4}-\d\d-\d\d) (.+)$/.exec(bound) ?? []
  // For a first day, '2024-05-01 00:00:00:00' gives '2024-05-01'; the same day with another time
  // is rejected.
  if (!day || !bound.endsWith(` ${time}`)) throw new BadRequest(`Unreadable day: ${bound}`)
  return day
}
/**
 * Days are compared as text, which works because they are year-month-day. Without a first day the
 * bound is '', which sorts before any date; without a last day it is the end of 9999.
 */
const period = (from: string, to: string) => [dayOf(from, '00:00:00:00'), dayOf(to, '23:59:59:59') || '9999-12-31']

/** Of a case. */
const weight = '(4 + item.cItemId % 9 * 1.25)'

/**
 * Several contacts can share an account, so the join takes only the one with the lowest
 * cContactId; otherwise the lines would be counted once per contact and the sums would grow. A
 * document without lines doesn't appear, as the joins are inner. Whoever uses this text has to end
 * it with the grouping below.
 */
const documents = `
  SELECT document.kind, document.id, document.cAccountId, account.name AS accountName, document.cTruckId,
    account.address || ', ' || account.zipCode || ' ' || account.city AS shipToAddress,
    documentDate, shipDate, stop, document.status, holder, cWarehouseLocationId, count(line.id) AS numberOfItems,
    sum(line.quantity) AS totalQuantity, round(sum(line.quantity * ${weight}), 2) AS totalWeight,
    round(sum(line.quantity * item.listPrice), 2) AS totalAmount
  FROM warehouseDocument document JOIN cAccount account ON account.cContactId = (
      SELECT min(cContactId) FROM cAccount contact WHERE contact.cAccountId = document.cAccountId)
    JOIN warehouseLine line ON line.kind = document.kind AND line.documentId = document.id
    JOIN cItem item ON item.cItemId = line.cItemId`
/**
 * Kind and id are the primary key, so each group is one document and its ungrouped columns have a
 * single value.
 */
const grouped = 'GROUP BY document.kind, document.id ORDER BY document.kind, shipDate, document.id'

const truckName = (id: unknown): string => trucks.find(({ cTruckId }) => cTruckId === Number(id))?.name ?? ''
const locationOf = (id: unknown): string =>
  stagingLocations.find(({ cWarehouseLocationId }) => cWarehouseLocationId === Number(id))?.code ?? ''

/**
 * A filter of 0 lets everything through: '? IN (0, document.id)' holds for any order when 0 is
 * bound, and only for order 503 when 503 is. The status has no such wildcard, so asking for 1
 * leaves out orders being picked.
 */
function openOrders([status, order, truck, account, from, to]: string[], db: Database): Row[] {
  const [first, last] = period(from, to)
  const rows = db.all(
    `${documents} WHERE document.kind = ${ORDER} AND document.status = ? AND ? IN (0, document.id)
      AND ? IN (0, document.cTruckId)
      AND ? IN (0, document.cAccountId) AND shipDate >= ? AND shipDate <= ? ${grouped}`,
    [Number(status), Number(order), Number(truck), Number(account), first, last],
  )
  return rows.map((row): Row => ({
    ...(row as Row), truckName: truckName(row.cTruckId), cOrderId: Number(row.id), cOrderDate: String(row.documentDate),
  }))
}

function invoicesOf([truck, from, to]: string[], db: Database): Row[] {
  const rows = db.all(`${documents} WHERE document.kind = ${INVOICE} AND ? IN (0, document.cTruckId) AND shipDate >= ?
    AND shipDate <= ? ${grouped}`,
    [Number(truck), ...period(from, to)])
  // The spread comes first so that the fields after it win: shipDate '2024-05-01' leaves as
  // '2024-05-01T00:00:00'. The order's number is the invoice's less invoiceOf(0), which holds as
  // long as invoiceOf adds a fixed amount.
  return rows.map((row): Row => ({
    ...(row as Row), truckName: truckName(row.cTruckId), cInvoiceId: Number(row.id),
    cOrderId: Number(row.id) - invoiceOf(0), cInvoiceDate: String(row.documentDate),
    shipDate: `${String(row.shipDate)}T00:00:00`, totalUnits: Number(row.totalQuantity), totalStops: Number(row.stop),
    statusName: statusNames[INVOICE][Number(row.status)], location: locationOf(row.cWarehouseLocationId),
  }))
}

/** One row for each truck and day. */
function trucksToLoad(params: string[], db: Database): Row[] {
  // Hides the imported list of trucks within this function. A Map keeps the order of insertion, so
  // the rows stay sorted by day as invoicesOf delivers them.
  const trucks = new Map<string, Row>()
  for (const { cTruckId, truckName, shipDate, totalWeight, totalUnits, totalStops, status } of invoicesOf(params, db)) {
    const key = `${String(shipDate)} ${String(cTruckId)}`
    const sum = trucks.get(key) ?? {
      cTruckId, name: truckName, shipDate, totalWeight: 0, totalUnits: 0, totalInvoices: 0, totalStops: 0,
      totalLoaded: 0,
    }
    // The weight is rounded at each step so that fractions don't pile up. Stops are numbers along
    // the route, so the highest counts, not the sum: 1, 2 and 2 make 2. An invoice adds 1 to
    // totalLoaded when it is loaded or dispatched.
    trucks.set(key, {
      ...sum, totalWeight: Math.round((Number(sum.totalWeight) + Number(totalWeight)) * 100) / 100,
      totalUnits: Number(sum.totalUnits) + Number(totalUnits), totalInvoices: Number(sum.totalInvoices) + 1,
      totalStops: Math.max(Number(sum.totalStops), Number(totalStops)),
      totalLoaded: Number(sum.totalLoaded) + Number(Number(status) >= invoiceStatus.loaded),
    })
  }
  return [...trucks.values()]
}

/** The lines of some documents, in the order of their places in the warehouse. */
function linesOf(kind: number, ids: string, db: Database): Row[] {
  // The place follows from the item's number: item 47 has 47 % 6 = 5 and 47 % 40 = 7, so it is at
  // 'F-07'. The padding to two digits makes the text order match the numbers. Its case weighs 4 +
  // 2 * 1.25 = 6.5.
  const rows = db.all(
    `SELECT line.id, documentId, line.cItemId, item.code AS itemCode, item.upcCode, item.name AS itemName,
      item.packSize, 'CS' AS unitTypeCode,
      quantity, qtySent, ${weight} AS grossWeight,
      char(65 + item.cItemId % 6) || '-' || printf('%02d', item.cItemId % 40) AS location
    FROM warehouseLine line JOIN cItem item USING (cItemId) WHERE kind = ? AND documentId IN ${inIds(idsOf(ids))}
    ORDER BY location, line.id`,
    [kind, ...idsOf(ids)],
  ) as Row[]
  // The same line goes out under different names for its id and document, depending on the kind.
  return rows.map(({ id, documentId, ...line }): Row => ({
    ...line, cStatusId: 1, SyncFlag: 0,
    ...(kind === ORDER
      ? { cOrderItemXrefId: id, cOrderItemStatusId: 1, cOrderId: documentId }
      : { cInvoiceItemXrefId: id, cItemStatusId: 1, cInvoiceId: documentId }),
  }))
}

/**
 * Whether a document may go from its status to another one, for this user. Whoever asks twice gets the same answer. A
 * device that several share gives back for the one before, whom it names.
 */
function mayBecome(kind: number, wanted: number, { status, holder }: {
  status: number
  holder: number
}, userId: number, named: number): boolean {
  const held = kind === ORDER ? orderStatus.picking : invoiceStatus.loading
  const isHeld = status === held
  // The order of these checks matters. A fulfilled order is closed even to its holder, who can
  // still send counts through fulfillOrders.
  if (kind === ORDER && status === orderStatus.fulfilled) return false
  // Comes before the next check, so that reporting a departure a second time still succeeds. It
  // also passes over whoever holds the invoice.
  if (kind === INVOICE && wanted === invoiceStatus.dispatched) return true
  // What has left with its truck isn't in the warehouse any more.
  if (status === invoiceStatus.dispatched) return false
  // The holder may do anything here. Somebody else has to name the holder and may not take the
  // document over in the same step: they give it back first, then take it.
  if (isHeld) return holder === userId || (wanted !== held && holder === named)
  // A free document may keep its status, be given back or be taken. Jumps are refused, such as an
  // open order straight to fulfilled.
  return wanted === status || wanted === orderStatus.released || wanted === held
}

/** Takes what it can, and names the rest. */
function changeStatus([kindText, ids, statusText, named]: string[], db: Database, { userId }: User): Row[] {
  const [kind, wanted] = [Number(kindText), Number(statusText)]
  // The filter also does the writing. Each id is decided on its own, so those accepted stay
  // changed when others are refused, and an id without a document is among the refused.
  const refused = idsOf(ids).filter((id) => {
    const document = db.get('SELECT status, holder FROM warehouseDocument WHERE kind = ? AND id = ?', [kind, id]) as {
      status: number
      holder: number
    } | null
    if (!document || !mayBecome(kind, wanted, document, userId, Number(named))) return true
    const isHeld = wanted === (kind === ORDER ? orderStatus.picking : invoiceStatus.loading)
    // A holder is stored only with the status that means work in progress; any other change resets
    // it to 0.
    db.run('UPDATE warehouseDocument SET status = ?, holder = ? WHERE kind = ? AND id = ?', [
      wanted || orderStatus.open, isHeld ? userId : 0, kind, id,
    ])
    return false
  })
  // An empty name means that every id was accepted.
  return [{ name: refused.join(',') }]
}

/**
 * The second parameter is skipped. The count replaces the stored one rather than adding to it, so
 * sending it again changes nothing.
 */
function countLoaded([line, , quantity]: string[], db: Database): string {
  db.run(`UPDATE warehouseLine SET qtySent = ? WHERE kind = ${INVOICE} AND id = ?`, [Number(quantity), Number(line)])
  return ''
}

/** An order's goods stand where its invoice finds them. */
function stageOrder([location, order]: string[], db: Database): string {
  db.run('UPDATE warehouseDocument SET cWarehouseLocationId = ? WHERE (kind = ? AND id = ?) OR (kind = ? AND id = ?)',
    [Number(location), ORDER, Number(order), INVOICE, invoiceOf(Number(order))])
  return ''
}

function planInvoice([invoice, shipDate, truck, stop]: string[], db: Database): string {
  // The lists compare this column as text, so a day in another form would sort wrongly.
  if (!/^\d{4}-\d\d-\d\d$/.test(shipDate)) throw new BadRequest(`Unreadable day: ${shipDate}`)
  db.run(`UPDATE warehouseDocument SET shipDate = ?, cTruckId = ?, stop = ? WHERE kind = ${INVOICE} AND id = ?`,
    [shipDate, Number(truck), Number(stop), Number(invoice)])
  return ''
}

/**
 * Parameters arrive as text and by position, so each function's destructuring fixes the order a
 * caller has to keep.
 */
export const warehouseProcedures: Record<string, (
  params: string[],
  office: { db: Database },
  user: User,
) => Row[] | string> = {
  getWarehouseStagingLocations: () => stagingLocations,
  getWarehouseOrders: (params, { db }) => openOrders(params, db),
  getWarehouseOrdersItems: ([ids], { db }) => linesOf(ORDER, ids, db),
  spUpdateProcessStatus: (params, { db }, user) => changeStatus(params, db, user),
  getLoadTruckSummary: (params, { db }) => trucksToLoad(params, db),
  getLoadTruckSummaryDetail: (params, { db }) => invoicesOf(params, db),
  getInvoicesToTruckItems: ([ids], { db }) => linesOf(INVOICE, ids, db),
  spUpdateInvoiceItemXrefQtySent: (params, { db }) => countLoaded(params, db),
  spAddWarehouseLocationOrderXref: (params, { db }) => stageOrder(params, db),
  spUpdateInvoiceLoadTruck: (params, { db }) => planInvoice(params, db),
}

/**
 * Negative, so that a device can tell it from an invoice number.
 */
const REFUSED = -3

interface Picked {
  id: number
  cAccountId: number
  documentDate: string
  shipDate: string
  status: number
  holder: number
}

/**
 * The tables have no foreign key between them, so the lines have to be deleted explicitly.
 */
function removeDocument(db: Database, kind: number, id: number): void {
  db.run('DELETE FROM warehouseDocument WHERE kind = ? AND id = ?', [kind, id])
  db.run('DELETE FROM warehouseLine WHERE kind = ? AND documentId = ?', [kind, id])
}

/**
 * What was picked becomes an invoice to load. Whoever sends it again had no answer: the newer counts
 * take the place of the older.
 */
export function fulfillOrders(db: Database, { userId }: User, keys: Keys, lines: Fields[]): string {
  // Separated by '|' here, unlike the commas in changeStatus.
  const ids = (keys.get('orderIds') ?? '').split('|').map(Number)
  const found = db.all(`SELECT id, cAccountId, documentDate, shipDate, status, holder FROM warehouseDocument
    WHERE kind = ${ORDER} AND id IN ${inIds(ids)}`, ids) as unknown as Picked[]
  // One order that fails refuses the whole batch before anything is written. An unknown or
  // repeated id fails too, since fewer rows than ids are found.
  const isTheirs = found.length === ids.length && found.every(({ status, holder }) =>
    holder === userId && [orderStatus.picking, orderStatus.fulfilled].includes(status))
  if (!isTheirs) return reply({ Result: [{ Id: ids[0], iId: REFUSED }] })
  for (const { id, cAccountId, documentDate, shipDate, status } of found) {
    if (status === orderStatus.fulfilled) {
      const invoice = db.get(`SELECT status FROM warehouseDocument WHERE kind = ${INVOICE} AND id = ?`, [invoiceOf(id)])
      // Once loading has begun, the invoice and its counts stay as they are.
      if (invoice && invoice.status !== invoiceStatus.ready) continue
      // The new invoice gets the same number, which the primary key allows only after the old one
      // is gone.
      removeDocument(db, INVOICE, invoiceOf(id))
    }
    // One upload can carry the lines of several orders.
    const own = lines.filter(({ cOrderId }) => Number(cOrderId) === id)
    for (const { cOrderItemXrefId, qtySent } of own) {
      db.run(`UPDATE warehouseLine SET qtySent = ?
        WHERE kind = ${ORDER} AND id = ? AND documentId = ?`, [Number(qtySent), Number(cOrderItemXrefId), id])
    }
    // What was picked becomes the quantity to load, and the loaded count starts at 0. Counts of 0
    // and 2 thus make an invoice with one line of 2.
    const picked = db.all(`SELECT cItemId, qtySent AS quantity, 0 AS qtySent FROM warehouseLine
      WHERE kind = ${ORDER} AND documentId = ? AND qtySent > 0`, [id])
    // The holder stays on the order; that is how the same user may send the counts again.
    db.run(`UPDATE warehouseDocument SET status = ${orderStatus.fulfilled} WHERE kind = ${ORDER} AND id = ?`, [id])
    // When nothing was picked, the order is fulfilled without an invoice, though the reply still
    // carries a number.
    if (picked.length) {
      addDocument(db, {
        kind: INVOICE, id: invoiceOf(id), cAccountId, documentDate, shipDate,
        lines: picked as { cItemId: number; quantity: number; qtySent: number }[],
      })
    }
  }
  // Only the first order's invoice is named, even for a batch.
  return reply({ Result: [{ Id: ids[0], iId: invoiceOf(ids[0]) }] })
}

const SOLD_ON_ORDER = '1'

/**
 * What representatives send is what the warehouse picks, unless the goods have left with their invoice. Once somebody
 * works on it, a change comes too late.
 */
export function pickFromNowOn({ db, record, lines, serverId }: Upload, cAccountId: number): void {
  if (record.OrderTypeId !== SOLD_ON_ORDER) return
  const known = db.get(`SELECT status FROM warehouseDocument WHERE kind = ${ORDER} AND id = ?`, [serverId])
  if (known && known.status !== orderStatus.open) return
  // Removed before the checks below, so an order that has been voided or emptied leaves the list
  // instead of keeping its old lines.
  removeDocument(db, ORDER, serverId)
  const ordered = typeOf(record) === SOLD_AT_ONCE ? [] : lines.filter(({ qty }) => Number(qty) > 0)
  // Written as a negation so that NaN is turned away as well as 0.
  if (record.void === '1' || !ordered.length || !(cAccountId > 0)) return
  // The day in UTC, which can differ from the local one around midnight. It also serves as ship
  // date when the record has none that starts with year-month-day.
  const today = new Date().toISOString().slice(0, 10)
  addDocument(db, {
    kind: ORDER, id: serverId, cAccountId, documentDate: today,
    shipDate: /^\d{4}-\d\d-\d\d/.exec(record.ShipDate ?? '')?.[0] ?? today,
    lines: ordered.map(({ cItemId, qty }) => ({ cItemId: Number(cItemId), quantity: Number(qty), qtySent: 0 })),
  })
}

/** Who holds what, where it stands, and what was counted. */
export function warehousePage(db: Database): string {
  const users =
    new Map(db.all('SELECT userId, username FROM officeUser').map(({ userId, username }) => [userId, String(username)]))
  const rows = db.all(`${documents} ${grouped}`).map(({
    kind, id, accountName, status, holder, cWarehouseLocationId, shipDate, cTruckId,
  }) => {
    const lines = db.all(`SELECT name, quantity, qtySent FROM warehouseLine JOIN cItem USING (cItemId)
      WHERE kind = ? AND documentId = ? ORDER BY id`,
      [Number(kind), Number(id)])
    const counted =
      lines.map(({ name, quantity, qtySent }) => `${String(name)}: ${String(qtySent)} / ${String(quantity)}`).join('\n')
    // The cells follow the order of the headings below. A fulfilled order still has its holder
    // stored, but nobody is working on it, so the name is left out.
    const cells = [
      kind === ORDER ? 'Order' : 'Invoice', id, accountName, statusNames[Number(kind)][Number(status)],
      kind === ORDER && status === orderStatus.fulfilled ? '' : (users.get(holder) ?? ''),
      locationOf(cWarehouseLocationId), `${String(shipDate)} ${truckName(cTruckId)}`, counted,
    ]
    return `<tr>${cells.map((cell) => `<td>${escape(String(cell))}</td>`).join('')}</tr>`
  })
  const headings = [
    'Kind', 'Number', 'Customer', 'Status', 'Held by', 'Stands at', 'Leaves', 'Counted',
  ].map((name) => `<th>${name}</th>`)
  return `<details><summary>Orders to pick and invoices to load</summary>
    <table id="warehouse"><tr>${headings.join('')}</tr>${rows.join('\n')}</table></details>`
}
