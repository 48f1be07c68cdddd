import { stockInCases } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import type { Product } from '../../../database/models'
import { bGetSetting } from '../../../database/settings'
import { isZOR } from '../../../framework/environment'
import { getNumber } from '../../../framework/utilities'
import { AddFloatingPoints, roundMoney, roundPrice } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { documentType } from '../../documents/documentTypes'
import { SALE } from '../../documents/lineMeaning'
import { isFreeGoods } from '../../documents/specials'
import { unitType, type Line, type LineChange } from '../../documents/types'
import { openType, order, typeIs } from '../document/document'
import { touchGoods } from '../document/signature'
import { lines } from '../document/lines'
import { changeLine, keepsMinimum, setQuantity, statusAt, withAgreedPrice } from './lineChanges'
import { isInFreeWarehouse, piecesOf } from './lineEditing'
import { followSpecials } from './lineSpecials'
import { atUsualPrice, customerPrice, foreseenPrice } from './ownPrice'

/** `credit`: goods come back; `free`: free goods from the second warehouse. */
export type EntryMode = 'sale' | 'credit' | 'free'

export interface Entry {
  quantity: number
  /** Typed by the user; else the product's own. */
  price?: number
  inUnits?: boolean
  mode?: EntryMode
}

export type EntryProblem =
  | { kind: 'readOnly' | 'noAccount' | 'invalidQuantity' | 'creditsOff' }
  | { kind: 'belowMinimum'; minimum: number }
  | { kind: 'duplicate' }
  /** The user may add it all the same, unless `isRefused`. */
  | { kind: 'stock'; available: string; isRefused: boolean }

const isCreditDocument = (): boolean => typeIs(documentType.credit)

/** Goods that come back have a negative quantity, but on a credit, which is about nothing else. */
export function signedQuantity({ quantity, mode }: Entry): number {
  if (isCreditDocument()) return Math.abs(quantity)
  return mode === 'credit' ? -Math.abs(quantity) : quantity
}

/** Goods that come back say why; some reasons are worth no money. */
export const statusOf = (entry: Entry): number =>
  signedQuantity(entry) < 0 || isCreditDocument() ? iZOR.defaultCreditType() : SALE

/** Where broken cases come back, a negative quantity is one of single units. */
export function unitsOf({ packSize }: Product, { inUnits, quantity }: Entry): number {
  const isReturnInUnits = quantity < 0 && !isCreditDocument() && iZOR.creditDefaultUnits() && Number(packSize) > 1
  return (inUnits || isReturnInUnits) && !iZOR.showInCases() ? unitType.units : unitType.cases
}

const warehouseOf = ({ mode }: Entry): number =>
  mode === 'free' || typeIs(documentType.transferFree) ? iZOR.getWarehouse2Id() : iZOR.getWarehouseId()

/** Lists hold a product's amounts as money texts. */
const amountOf = (amount: unknown): number => roundPrice(Number(getNumber(amount)) || 0)

/** A locked price is forced on everybody. */
const askedPrice = (product: Product, { price }: Entry): number =>
  amountOf((product.priceLock === 1 ? undefined : price) ?? product.price)

/**
 * Whether the stock of a product falls short. A units line must leave something, since broken cases are counted by eye.
 */
export function isShort(inStock: unknown, packSize: number, quantity: number, isUnits: boolean): boolean {
  if (!isUnits) return Math.trunc(stockInCases(inStock, packSize)) < quantity
  return roundMoney(stockInCases(inStock, packSize) - quantity / (packSize || 1), 4) <= 0
}

/** The list of what a customer may return names it there. */
const invoiceOf = ({ note }: Product): string => String(note ?? '')

/** What was bought on two invoices is returned on two lines, each at the price of its invoice. */
export const isOfSameInvoice = ({ misc }: Pick<Line, 'misc'>, product: Product): boolean =>
  !typeIs(documentType.rma) || misc === invoiceOf(product)

const isAtSamePrice = ({ price }: Line, product: Product, entry: Entry): boolean =>
  entry.price === undefined || askedPrice(product, entry) === price

const isSameKind = (line: Line, product: Product, entry: Entry): boolean =>
  line.cUnitTypeId === unitsOf(product, entry) &&
  isInFreeWarehouse(line) === isInFreeWarehouse({ cWarehouseId: warehouseOf(entry) }) &&
  isOfSameInvoice(line, product) && isAtSamePrice(line, product, entry)

/** What a count's list proposes, nobody has counted yet. */
const enteredOn = ({ qty, isProposed }: Line): number => (isProposed ? 0 : qty)

/** The line that a template keeps ready for a product that is sold, or a count's list for one that is counted. */
export const waitingLine = ({ cItemId }: Product): Line | undefined =>
  lines.records.find((line) => line.cItemId === cItemId && !enteredOn(line) && !isFreeGoods(line))

/** What comes back stands on lines of its own, beside what is sold. */
function linesOf({ cItemId }: Product, entry: Entry): Line[] {
  const isOpposite = ({ qty }: Line): boolean => qty * signedQuantity(entry) < 0 && !iZOR.checkAllItemsDups()
  return lines.records.filter((line) => line.cItemId === cItemId && line.qty && !isFreeGoods(line) && !isOpposite(line))
}

/**
 * The line that takes a product's quantity without a question: one that waits for it, or the one of the scans before.
 */
export function lineToJoin(product: Product, entry: Entry): Line | undefined {
  const waiting = entry.mode !== 'free' && signedQuantity(entry) >= 0 ? waitingLine(product) : undefined
  const joinsScans = typeIs(documentType.physicalCount) || bGetSetting('UPCAutoAddOne')
  return waiting ?? (joinsScans ? linesOf(product, entry).find((line) => isSameKind(line, product, entry)) : undefined)
}

/** Who has accepted a shortage isn't asked again with each scan; where stock must suffice, all of them count. */
function stockProblem(product: Product, entry: Entry, before: number): EntryProblem[] {
  const type = openType()
  const isChecked = bGetSetting('CheckInventory') && (type === documentType.order || type === documentType.invoice)
  const isRefused = iZOR.forceStockCheck() && (type === documentType.invoice || isZOR)
  const quantity = signedQuantity(entry)
  if (!isChecked || quantity < 0 || (before && !isRefused)) return []
  const isUnits = unitsOf(product, entry) === unitType.units
  if (!isShort(product.inStock, Number(product.packSize), before + quantity, isUnits)) return []
  return [{ kind: 'stock', available: String(product.inStock ?? 0), isRefused }]
}

/** What stands against adding a product, in the order in which the user is asked. */
export function entryProblems(product: Product, entry: Entry): EntryProblem[] {
  if (order.bReadOnly) return [{ kind: 'readOnly' }]
  if (!order.orderReq.cAccountId) return [{ kind: 'noAccount' }]
  if (!Number.isFinite(entry.quantity)) return [{ kind: 'invalidQuantity' }]
  if (entry.quantity < 0 && !iZOR.CreditsEnabled()) return [{ kind: 'creditsOff' }]
  const minimum = amountOf(product.minPrice)
  if (keepsMinimum() && entry.mode !== 'free' && askedPrice(product, entry) < minimum) {
    return [{ kind: 'belowMinimum', minimum }]
  }
  const joined = lineToJoin(product, entry)
  const isDuplicate = !joined && linesOf(product, entry).length > 0
  return [...(isDuplicate ? [{ kind: 'duplicate' as const }] : []), ...stockProblem(product, entry, joined?.qty ?? 0)]
}

function nameOf(product: Product, entry: Entry): string {
  const minimum = amountOf(product.minPrice)
  const isAboveMinimum = keepsMinimum() && minimum > 0 && minimum !== askedPrice(product, entry)
  const free = entry.mode === 'free' ? ` (${Lang.trans('rack_free')})` : ''
  return `${product.name ?? ''}${isAboveMinimum ? ' (*)' : ''}${free}`
}

/** A typed price that is none of the app's own was agreed. */
async function priceOf(product: Product, entry: Entry, qty: number): Promise<Pick<Line, 'price' | 'basePrice'>> {
  const base = amountOf(product.price)
  const asked = askedPrice(product, entry)
  const own = await customerPrice(product, base, qty)
  const price = asked === base ? own : await customerPrice(product, asked, qty)
  return { price, basePrice: price === own ? base : undefined }
}

/** Adds a product at this customer's price. It is stored with the document. */
export async function addLine(product: Product, entry: Entry): Promise<Line> {
  const qty = signedQuantity(entry)
  const { price, basePrice } = entry.mode === 'free' ? { price: 0 } : await priceOf(product, entry, qty)
  const line = {
    cItemXrefId: lines.nextId(), OrderReqId: order.orderReq.OrderReqId, itemlinenumber: lines.lastNumber + 1,
    cItemId: product.cItemId ?? 0, ItemStatusId: statusOf(entry),
    name: nameOf(product, entry), code: String(product.code ?? ''), upcCode: String(product.upcCode ?? ''),
    misc: typeIs(documentType.rma) ? invoiceOf(product) : '', ...piecesOf(qty),
    qty, price, origPrice: price, basePrice, discount: 0,
    miscAmount: amountOf(product.miscAmount), packSize: Number(product.packSize) || 0,
    cUnitTypeId: unitsOf(product, entry), cWarehouseId: warehouseOf(entry), parentId: Number(product.parentId) || 0,
    msrp: product.msrp, weight: product.unitWeight, inSpecial: product.inSpecial,
    priceLock: Number(product.priceLock) || 0, grossWeight: Number(product.grossWeight) || 0, total: 0,
  }
  lines.add(line)
  touchGoods()
  await followSpecials()
  return line
}

/** Besides the quantity: a line that waited for it also takes the unit, the deposit and a typed price. */
function takenOver(line: Line, product: Product, entry: Entry): LineChange {
  const pieces = Number(line.misc)
  // What was only weighed before has no number of pieces that could grow.
  if (enteredOn(line)) {
    return pieces > 0 ? piecesOf(AddFloatingPoints(pieces, Math.abs(signedQuantity(entry))), line) : {}
  }
  const typed = entry.price === undefined ? {} : { price: askedPrice(product, entry) }
  return {
    cUnitTypeId: unitsOf(product, entry), miscAmount: amountOf(product.miscAmount), ...typed,
    // Below its picked discount the line has none any more.
    ...piecesOf(signedQuantity(entry), { ...line, ...withAgreedPrice(line, typed) }),
  }
}

const joinedQuantity = (line: Line, entry: Entry): number =>
  AddFloatingPoints(enteredOn(line), signedQuantity(entry))

/** A repeated scan raises its line. */
export async function joinLine(line: Line, product: Product, entry: Entry): Promise<number> {
  const { cItemXrefId } = line
  const sum = joinedQuantity(line, entry)
  changeLine(cItemXrefId, takenOver(line, product, entry))
  await setQuantity(cItemXrefId, sum)
  return sum
}

/** The line as it will be. */
export function joinedLine(line: Line, product: Product, entry: Entry): Line {
  const qty = joinedQuantity(line, entry)
  return { ...line, ...withAgreedPrice(line, takenOver(line, product, entry)), qty, ItemStatusId: statusAt(line, qty) }
}

/** What the line of an entry will cost. */
export async function priceOfEntry(listed: Product, entry: Entry): Promise<number> {
  if (entry.mode === 'free') return 0
  const product = await atUsualPrice(listed)
  const line = lineToJoin(product, entry)
  if (!line) return (await priceOf(product, entry, signedQuantity(entry))).price
  return foreseenPrice(joinedLine(line, product, entry))
}
