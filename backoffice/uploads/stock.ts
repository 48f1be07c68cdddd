import { lineMeaning, type LineMeaning } from '../../src/features/documents/lineMeaning'
import { serverTime } from '../protocol'
import { settingOf } from '../settings'
import type { Fields } from './content'
import { nextId, saveRow } from './rows'
import { textOf, type Content, type Upload } from './upload'

const [ORDER, CREDIT, COUNT] = [1, 4, 13]
export const [INVOICE, PURCHASE] = [2, 10]
const APPROVED = '2'
/** The document and the movement alike. */
const TRANSFER = 9
const EXCHANGE = 11
const COUNTED = 1
const MAIN_WAREHOUSE = 1
const ORDER_EDITION = 1

interface Booking {
  source: number
  kind: number
  /** `to`: the goods, or what was counted, lie in the warehouse that the document names; else in the line's. */
  way: 'from' | 'to'
  /** The named warehouse gets what the other one gives. */
  moves?: true
}

/** What a document of each type does to the stock. */
const bookings: Record<number, Booking> = {
  [INVOICE]: { source: 2, kind: 10, way: 'from' },
  [CREDIT]: { source: 3, kind: 10, way: 'from' },
  [TRANSFER]: { source: 3, kind: TRANSFER, way: 'from', moves: true },
  [PURCHASE]: { source: 1, kind: 2, way: 'to' },
  11: { source: 3, kind: 4, way: 'from', moves: true },
  12: { source: 3, kind: 3, way: 'from', moves: true },
  [COUNT]: { source: 3, kind: COUNTED, way: 'to' },
  14: { source: 3, kind: 5, way: 'from', moves: true },
  15: { source: 3, kind: 15, way: 'from', moves: true },
  16: { source: 3, kind: 2, way: 'to' },
}

interface Movement {
  source: number
  kind: number
  warehouse: number
  quantity: number
  /** Whose device has counted it already; 0 for nobody's. */
  madeBy: number
}

/** Parts of a case arrive with four decimals, and a dozen of them are a case all the same. */
const inCases = (stock: number) =>
  (Math.abs(stock - Math.round(stock)) < 0.001 ? Math.round(stock) : Math.round(stock * 10_000) / 10_000)

/** The stock of an item in a warehouse: today's, or that before an entry of the ledger. */
const stockOf = (
  db: Upload['db'],
  item: number,
  warehouse: number,
  before = Number.MAX_SAFE_INTEGER,
): number => Number(db.get(
  `SELECT runningQty FROM cInventoryItem WHERE cItemId = ? AND cWarehouseId = ? AND cInventoryItemId < ?
    ORDER BY cInventoryItemDate DESC, cInventoryItemId DESC LIMIT 1`, [item, warehouse, before])?.runningQty ?? 0)

/** How much a count has added to the stock that it found. */
function countedDifference({ db, serverId }: Upload, { cItemId, qty }: Fields, warehouse: number): number {
  const [item, counted] = [Number(cItemId), Number(qty)]
  const entry = db.get(`SELECT cInventoryItemId, runningQty FROM cInventoryItem
    WHERE cInventoryItemAdjustTypeId = ${COUNTED} AND pkId = ?
    AND cItemId = ? AND cWarehouseId = ? AND quantity = ?
    ORDER BY cInventoryItemId DESC LIMIT 1`, [serverId, item, warehouse, counted])
  return entry ? Number(entry.runningQty) - stockOf(db, item, warehouse, Number(entry.cInventoryItemId)) : 0
}

/** When a document was approved. */
const savedAt = (content: string): string =>
  `julianday(coalesce(nullif(nullif(${content} ->> 'modifyDateTime', ''), '0'), ${content} ->> 'insertDateTime'))`

/** A count may wait for older documents, on the device: what was recorded after it has moved the stock before it. */
const movedSince = ({ db, record }: Upload, item: number, warehouse: number): number => Number(db.get(
  `SELECT total(quantity) AS moved FROM cInventoryItem JOIN received ON kind = 'newOrder' AND serverId = pkId
    WHERE cItemId = ? AND cWarehouseId = ? AND cInventoryItemAdjustTypeId <> ${COUNTED}
      AND ${savedAt('content')} > ${savedAt('?')}`,
  [item, warehouse, JSON.stringify(record), JSON.stringify(record)])?.moved)

function book(
  upload: Upload,
  line: Fields,
  { source, kind, warehouse, quantity, madeBy }: Movement,
  isCount: boolean,
): void {
  const { db, record, serverId } = upload
  const item = Number(line.cItemId)
  const before = isCount ? movedSince(upload, item, warehouse) : stockOf(db, item, warehouse)
  saveRow(db, 'cInventoryItem', nextId(db, '', ['cInventoryItem']), {
    cInventoryItemAdjustTypeId: kind, cInventoryItemSourceId: source, pkId: serverId, cItemId: item,
    cInventoryItemDate: serverTime(), cWarehouseId: warehouse, quantity, runningQty: inCases(before + quantity),
    refNumber: textOf(record.refNumber), madeBy,
  })
}

export type MeantLine = Fields & { meaning: LineMeaning }

/** The order edition has no stock of a pack: it is that of the pieces in it. */
function asKept({ db, edition }: Upload, line: MeantLine): MeantLine {
  const product = db.get('SELECT parentId, packSize FROM cItem WHERE cItemId = ?', [Number(line.cItemId)])
  if (edition !== ORDER_EDITION || !(Number(product?.parentId) > 0)) return line
  return { ...line, cItemId: String(product!.parentId), qty: String(Number(line.qty) * Number(product!.packSize)) }
}

/** Only invoices exchange goods. */
const isExchanged = ({ meaning }: MeantLine, type: number): boolean => type === INVOICE && meaning === 'exchanged'

function quantityOf(line: MeantLine, type: number): number {
  const quantity = Number(line.qty)
  if (line.meaning === 'returned' && (type === INVOICE || type === CREDIT)) return Math.abs(quantity)
  return bookings[type].way === 'from' && !isExchanged(line, type) ? -quantity : quantity
}

export const typeOf = ({ OrderTypeId, SyncFlag }: Content): number =>
  (Number(OrderTypeId) === ORDER && SyncFlag?.startsWith('2') ? INVOICE : Number(OrderTypeId))

export const isApproved = ({ cStatusId }: Content): boolean => cStatusId === APPROVED

export function meantLines({ user }: Upload, lines: Fields[]): MeantLine[] {
  const givesReasons = settingOf(user.company, 'ShowReasonCodes') === 'true'
  return lines.map((line) => ({ ...line, meaning: lineMeaning(Number(line.ItemStatusId), givesReasons) }))
}

/**
 * What a document moves: nothing while it waits for its approval, nor once it is void. Nobody approves a
 * transfer: its device counts nothing and hears from the office what has moved. What comes back on a credit to
 * the user's own van is in stock at once.
 */
function movingLines(upload: Upload, record?: Content, lines: Fields[] = []): MeantLine[] {
  if (!record || record.void === '1') return []
  const type = typeOf(record)
  const isDone = isApproved(record) || type === TRANSFER
  // The other lines of a credit settle money only.
  const moving = type === CREDIT ? ['returned'] : ['sold', 'returned', 'exchanged']
  return meantLines(upload, lines).filter(({ meaning, cWarehouseId }) =>
    moving.includes(meaning) && (isDone || (type === CREDIT && Number(cWarehouseId) > MAIN_WAREHOUSE)))
}

/** Devices count what is approved; what comes back into a van at once, only those of the order edition. */
const isCounted = ({ edition }: Upload, record: Content): boolean =>
  typeOf(record) !== TRANSFER && (isApproved(record) || edition === ORDER_EDITION)

/** Cases and pieces, packs and what is in them: what a count found of one stock is one number. */
function countedTogether(lines: MeantLine[]): MeantLine[] {
  const counts = new Map<string, MeantLine>()
  for (const line of lines) {
    const stock = `${line.cItemId} ${line.cWarehouseId}`
    counts.set(stock, { ...line, qty: String(inCases(Number(line.qty) + Number(counts.get(stock)?.qty ?? 0))) })
  }
  return [...counts.values()]
}

function move(upload: Upload, record: Content, lines: MeantLine[], isUndone: boolean): void {
  const type = typeOf(record)
  const { source, way, moves, kind: usualKind } = bookings[type]
  const madeBy = isCounted(upload, record) ? upload.user.userId : 0
  const named = Number(record.cDistributorId)
  const kept = lines.map((moving) => {
    const warehouse = (way === 'to' && named) || Number(moving.cWarehouseId) || MAIN_WAREHOUSE
    return { ...asKept(upload, moving), cWarehouseId: String(warehouse) }
  })
  for (const line of type === COUNT ? countedTogether(kept) : kept) {
    const warehouse = Number(line.cWarehouseId)
    const kind = isExchanged(line, type) ? EXCHANGE : usualKind
    const moved = isUndone && type === COUNT ? countedDifference(upload, line, warehouse) : quantityOf(line, type)
    const quantity = isUndone ? -moved : moved
    book(upload, line, { source, kind, warehouse, quantity, madeBy }, type === COUNT && !isUndone)
    if (moves && named && named !== warehouse) {
      book(upload, line, { source, kind: TRANSFER, warehouse: named, quantity: -quantity, madeBy: 0 }, false)
    }
  }
}

/**
 * An approved document moves the office's stock as it moved the device's: once, however often it arrives, and back when
 * it comes voided. A transfer can be changed until its answer has come: then its last state counts.
 */
export function bookStock(upload: Upload): void {
  const { record, before } = upload
  if (!bookings[typeOf(record)]) return
  const [lines, earlier] = [
    movingLines(upload, record, upload.lines), movingLines(upload, before, before?.lines),
  ]
  const moved = (from: Content | undefined, all: Fields[]) =>
    JSON.stringify(all.map(({ cItemId, ItemStatusId, qty, cWarehouseId }) => [
      from?.cDistributorId, cItemId, ItemStatusId, qty, cWarehouseId,
    ]))
  if (moved(record, lines) === moved(before, earlier)) return
  if (before) move(upload, before, earlier, true)
  move(upload, record, lines, false)
}
