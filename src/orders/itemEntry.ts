import { formatMoney } from '../database/formats'
import { iZOR } from '../database/iZOR'
import type { Product } from '../database/models'
import { bGetSetting } from '../database/settings'
import { handleRequest } from '../framework/commands'
import { isZOR } from '../framework/environment'
import { getNumber } from '../framework/utilities'
import { roundMoney } from '../framework/values'
import { Lang } from '../lang/lang'
import { Refusal } from '../ui/failures'
import { order, touch } from './document'
import { documentType } from './documentTypes'
import { isFreeGoods, lines } from './lines'
import { lineStatus, unitType, type Line, type LineChange } from './types'

export interface Entry {
  quantity: number
  /** Typed by the user; else the product's own. */
  price?: number
  inUnits?: boolean
  /** `credit`: goods come back; `free`: free goods from the second warehouse. */
  mode?: 'sale' | 'credit' | 'free'
}

export type EntryProblem =
  | { kind: 'readOnly' | 'noAccount' | 'invalidQuantity' | 'creditsOff' }
  | { kind: 'belowMinimum'; minimum: number }
  /** `merges`: the quantity joins the line without a question, by `addToLine`. */
  | { kind: 'duplicate'; line: Line; merges: boolean }
  /** The user may add it all the same, unless `isRefused`. */
  | { kind: 'stock'; available: string; isRefused: boolean }

const typeOfDocument = (): number => order.orderReq.OrderTypeId
const isCreditDocument = (): boolean => typeOfDocument() === documentType.credit

/** Goods that come back have a negative quantity, but on a credit, which is about nothing else. */
function signedQuantity({ quantity, mode }: Entry): number {
  if (isCreditDocument()) return Math.abs(quantity)
  return mode === 'credit' ? -Math.abs(quantity) : quantity
}

const unitsOf = ({ inUnits }: Entry): number => (inUnits && !iZOR.showInCases() ? unitType.units : unitType.cases)

/** Lists hold a product's amounts as money texts. */
const amountOf = (amount: unknown): number => Number(getNumber(amount)) || 0

/** A locked price is forced on everybody. In cents, as lists and price fields show it: a scan must not cost less than a tap. */
const askedPrice = (product: Product, { price }: Entry): number =>
  roundMoney(amountOf((product.priceLock === 1 ? undefined : price) ?? product.price))

/** The cases and units in a stock text such as "2[6U]", in cases. */
export function stockInCases(text: unknown, packSize: number): number {
  const [, cases, units] = /^(-?\d*)(?:\[(\d+))?/.exec(String(text ?? '')) ?? []
  return (Number(cases) || 0) + (Number(units) || 0) / (packSize || 1)
}

/** Whether the stock of a product falls short. A units line must leave something, since broken cases are counted by eye. */
export function isShort(inStock: unknown, packSize: number, quantity: number, isUnits: boolean): boolean {
  if (!isUnits) return Math.trunc(stockInCases(inStock, packSize)) < quantity
  return roundMoney(stockInCases(inStock, packSize) - quantity / (packSize || 1), 4) <= 0
}

function stockProblem(product: Product, entry: Entry): EntryProblem[] {
  const type = typeOfDocument()
  const isChecked = bGetSetting('CheckInventory') && (type === documentType.order || type === documentType.invoice)
  const quantity = signedQuantity(entry)
  const isUnits = unitsOf(entry) === unitType.units
  if (!isChecked || quantity < 0 || !isShort(product.inStock, Number(product.packSize), quantity, isUnits)) return []
  const isRefused = iZOR.forceStockCheck() && (type === documentType.invoice || isZOR)
  return [{ kind: 'stock', available: String(product.inStock ?? 0), isRefused }]
}

function duplicateProblem({ cItemId }: Product, entry: Entry): EntryProblem[] {
  const isOpposite = (line: Line): boolean => line.qty * signedQuantity(entry) < 0 && !iZOR.checkAllItemsDups()
  const line = lines.records.find((one) => one.cItemId === cItemId && !isFreeGoods(one) && !isOpposite(one))
  if (!line) return []
  const joins = typeOfDocument() === documentType.physicalCount || bGetSetting('UPCAutoAddOne')
  return [{ kind: 'duplicate', line, merges: joins && line.cUnitTypeId === unitsOf(entry) }]
}

/** What stands against adding a product, in the order in which the user is asked. */
export function entryProblems(product: Product, entry: Entry): EntryProblem[] {
  if (order.bReadOnly) return [{ kind: 'readOnly' }]
  if (!order.orderReq.cAccountId) return [{ kind: 'noAccount' }]
  if (!Number.isFinite(entry.quantity)) return [{ kind: 'invalidQuantity' }]
  if (entry.quantity < 0 && !iZOR.CreditsEnabled()) return [{ kind: 'creditsOff' }]
  const minimum = amountOf(product.minPrice)
  if (iZOR.checkMinPrice() && entry.mode !== 'free' && askedPrice(product, entry) < minimum) return [{ kind: 'belowMinimum', minimum }]
  return [...duplicateProblem(product, entry), ...stockProblem(product, entry)]
}

/** The price that this customer gets in place of the product's, where the company has one. */
export async function customerPrice({ cItemId = 0, packSize, inSpecial }: Product, price: number, quantity: number): Promise<number> {
  const { cAccountId } = order.orderReq
  if (iZOR.isCustomPriceCheck()) {
    const isFullCase = quantity >= Number(packSize)
    return (await handleRequest('getAssignedPriceLevel', { cAccountId, cItemId, isFullCase })) || price
  }
  if (iZOR.showReasonCodes()) {
    const parentId = Number(order.selectedAccount?.parentId) || 0
    return (await handleRequest('getParentCurrentTemplatePrice', { cItemId, parentId })) || price
  }
  if (inSpecial !== 1 || !bGetSetting('AutoApplySpecials')) return price
  const special = await handleRequest('getItemSpecialPrice', { cItemId, cAccountId, quantity })
  return special > 0 ? Math.min(special, price) : price
}

function nameOf(product: Product, entry: Entry): string {
  const minimum = amountOf(product.minPrice)
  const isAboveMinimum = iZOR.checkMinPrice() && minimum > 0 && minimum !== askedPrice(product, entry)
  return `${product.name ?? ''}${isAboveMinimum ? ' (*)' : ''}${entry.mode === 'free' ? ` (${Lang.trans('rack_free')})` : ''}`
}

function miscOf(product: Product, qty: number): string | number {
  if (typeOfDocument() === documentType.rma) return String(product.note ?? '')
  return iZOR.orderShowWeightCol() ? Math.abs(qty) : ''
}

/** Adds a product at this customer's price. It is stored with the document. */
export async function addLine(product: Product, entry: Entry): Promise<Line> {
  const qty = signedQuantity(entry)
  const isFree = entry.mode === 'free'
  const price = isFree ? 0 : await customerPrice(product, askedPrice(product, entry), qty)
  const isFromSecond = isFree || typeOfDocument() === documentType.transferFree
  const line = {
    cItemXrefId: lines.nextId(), OrderReqId: order.orderReq.OrderReqId, itemlinenumber: lines.lastNumber + 1, cItemId: product.cItemId ?? 0,
    ItemStatusId: qty < 0 || isCreditDocument() ? iZOR.defaultCreditType() : lineStatus.sale,
    name: nameOf(product, entry), code: String(product.code ?? ''), upcCode: String(product.upcCode ?? ''), misc: miscOf(product, qty),
    qty, price, origPrice: price, discount: 0, miscAmount: amountOf(product.miscAmount), packSize: Number(product.packSize) || 0,
    cUnitTypeId: unitsOf(entry), cWarehouseId: isFromSecond ? iZOR.getWarehouse2Id() : iZOR.getWarehouseId(),
    parentId: Number(product.parentId) || 0, msrp: product.msrp, weight: product.unitWeight, inSpecial: product.inSpecial,
    priceLock: Number(product.priceLock) || 0, grossWeight: Number(product.grossWeight) || 0, total: 0,
  }
  lines.add(line)
  touch()
  return line
}

/** Changes a line that users may change. A changed price is the agreed one, which specials start from. */
export function changeLine(cItemXrefId: number, change: LineChange): void {
  const line = lines.find(cItemXrefId)
  if (order.bReadOnly || !line || isFreeGoods(line)) return
  lines.change(cItemXrefId, change.price === undefined ? change : { ...change, origPrice: change.price })
  touch(false)
}

/** Where prices depend on full cases, the price follows the quantity. */
export async function setQuantity(cItemXrefId: number, qty: number): Promise<void> {
  changeLine(cItemXrefId, { qty })
  const line = lines.find(cItemXrefId)
  if (!line || !iZOR.isCustomPriceCheck()) return
  const isFullCase = qty >= line.packSize
  const price = await handleRequest('getAssignedPriceLevel', { cAccountId: order.orderReq.cAccountId, cItemId: line.cItemId, isFullCase })
  if (price > 0 && lines.find(cItemXrefId)?.qty === qty) changeLine(cItemXrefId, { price })
}

/** A repeated scan. */
export const addToLine = (cItemXrefId: number, quantity: number): Promise<void> =>
  setQuantity(cItemXrefId, (lines.find(cItemXrefId)?.qty ?? 0) + quantity)

/** Refuses a price below the lowest that may be given. */
export async function setPrice(cItemXrefId: number, price: number): Promise<void> {
  const line = lines.find(cItemXrefId)
  const minimum = line && iZOR.checkMinPrice() ? await handleRequest('getItemMinPriceById', { cItemId: line.cItemId }) : 0
  if (price < minimum) throw new Refusal(`${Lang.trans('gen_msg_51')} ${formatMoney(minimum)}`, Lang.trans('Warning'))
  changeLine(cItemXrefId, { price })
}

export function removeLine(cItemXrefId: number): void {
  if (order.bReadOnly) return
  lines.remove(cItemXrefId)
  touch(false)
}

/** The same percentage off every line's price. */
export function discountAll(percent: number): void {
  for (const { cItemXrefId, price } of lines.records) changeLine(cItemXrefId, { discount: roundMoney((price * percent) / 100) })
}
