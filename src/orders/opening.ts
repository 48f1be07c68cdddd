import { iZOR } from '../database/iZOR'
import type { Contact } from '../database/models'
import { NEW_ACCOUNT, temporaryId } from '../database/newAccounts'
import { bGetSetting, GetSetting } from '../database/settings'
import { slots } from '../database/state'
import { maskedCard } from '../device/cardText'
import { handleRequest } from '../framework/commands'
import { setISO8601 } from '../framework/utilities'
import { addDays, localDay } from '../framework/values'
import { Lang } from '../lang/lang'
import { Refusal } from '../ui/failures'
import { emptyOrder, headerOf, isFixed, order, setAccount, setOrder, showAccount, touch } from './document'
import { documentType, documentTypes, isInventoryType } from './documentTypes'
import { lines } from './lines'
import type { LineSource } from './lineSources'
import { inTurn } from './turns'
import type { Line, NewCustomer } from './types'

export interface Opening {
  /** 0 or none: a new document. */
  OrderReqId?: number
  OrderTypeId?: number
  cAccountId?: number
  /** A copy starts with these. */
  lines?: Line[]
}

/** The company itself, for documents that move its own goods. */
const HOUSE = { cAccountId: 1001, cContactId: 1, CompanyName: 'NA', ContactName: 'NA', BillTo: 'NA', ShipTo: 'NA' }

const inDays = (days: number): string => localDay(addDays(days))

/** Goods of invoices and credits change hands at once. */
const isHandedOver = (type: number): boolean =>
  type === documentType.invoice || type === documentType.credit || (type === documentType.suggestedOrder && iZOR.isTulk())

function firstDates(type: number): { OrderReqDate: string; ShipDate: string } {
  const usual = setISO8601(GetSetting('DefaultOrderDate'))
  const day = Number.isNaN(usual.getTime()) ? undefined : localDay(usual)
  const shipsToday = iZOR.isMorv() || iZOR.shipDateToday()
  if (shipsToday) return { OrderReqDate: day ?? inDays(0), ShipDate: iZOR.now() }
  return { OrderReqDate: day ?? inDays(0), ShipDate: isHandedOver(type) ? inDays(0) : (day ?? inDays(1)) }
}

function firstWarehouse(type: number): number {
  if (!isInventoryType(type) && type !== documentType.transfer) return 0
  return type === documentType.transferFree ? iZOR.getWarehouse2Id() : iZOR.getWarehouseId()
}

/** The account, also one that was closed since the document was written. */
const accountOf = async (key: number): Promise<Contact | undefined> =>
  (await handleRequest('getCustomerDetails', { key })) ?? handleRequest('getCustomerDetails', { key, active: 0 })

async function startNew(type: number, cAccountId: number, copied: Line[]): Promise<void> {
  const refNumber = isHandedOver(type) ? await handleRequest('getNewInvoiceNumber') : ''
  const house = documentTypes[type].party === 'house' ? HOUSE : {}
  setOrder('orderReq', { ...firstDates(type), cDistributorId: firstWarehouse(type), refNumber, ...house })
  if (copied.length) {
    lines.load(copied.map((line, index) => ({ ...line, OrderReqId: 0, cItemXrefId: -(index + 1) })))
    touch()
  }
  const account = cAccountId > HOUSE.cAccountId ? await accountOf(cAccountId) : undefined
  if (account) await setAccount(account)
}

/** A new customer's entry, read back from the account that it was kept as. */
const entryOf = (account: Contact): NewCustomer => {
  const fields = ['name', 'contact', 'address', 'address2', 'city', 'state', 'zipCode', 'country', 'phone', 'fax', 'email', 'terms', 'miscText'] as const
  return Object.fromEntries(fields.map((field) => [field, String(account[field] ?? '')])) as unknown as NewCustomer
}

async function showStored(OrderReqId: number): Promise<void> {
  const row = await handleRequest('getOrder', { OrderReqId })
  const keptCard = String(row.refNumber ?? '')
  const orderReq = headerOf({ ...row, refNumber: maskedCard(keptCard) })
  const isNewCustomer = orderReq.cAccountId === NEW_ACCOUNT
  const [account, stored, cPaymentId] = await Promise.all([
    accountOf(isNewCustomer ? temporaryId(orderReq.misc2Id) : orderReq.cAccountId),
    handleRequest('getOrderItemXref', { from: 'document', OrderReqId }),
    bGetSetting('AcceptPayments') ? handleRequest('getDocumentPayment', { OrderReqId }) : 0,
  ])
  lines.load(stored)
  setOrder({
    orderReq, keptCard, cPaymentId, bReadOnly: isFixed(orderReq), newCustomer: isNewCustomer && account ? entryOf(account) : null,
    // The second of the three digits that the office reads.
    sendsMail: String(orderReq.SyncFlag)[1] === '1',
  })
  slots.showSignature(orderReq.sign, orderReq.cImageId)
  if (account) await showAccount(account)
}

/** Opens a document: a stored one by its id, or a new one of a type. A save that still runs ends first. */
export function openDocument(opening: Opening): Promise<void> {
  return inTurn(async () => {
    const type = opening.OrderTypeId || documentType.order
    setOrder(emptyOrder(type))
    lines.clear()
    // Takes the last customer's signature off the pad.
    slots.showSignature('', 0)
    iZOR.orderInProgress(false)
    if (opening.OrderReqId) await showStored(opening.OrderReqId)
    else await startNew(type, opening.cAccountId ?? 0, opening.lines ?? [])
  })
}

/** What the user has entered on a line of a product joins the loaded line of that product. */
function joined(loaded: Line[], entered: Line[]): Line[] {
  const rest = [...entered]
  const all = loaded.map((line) => {
    const same = rest.findIndex(({ cItemId }) => cItemId === line.cItemId)
    if (same < 0) return line
    const [{ qty, price, origPrice, cUnitTypeId, ItemStatusId, misc, total }] = rest.splice(same, 1)
    return { ...line, qty, price, origPrice, cUnitTypeId, ItemStatusId, misc, total }
  })
  return [...all, ...rest.map((line) => ({ ...line, cItemXrefId: lines.nextId() }))]
}

/** Fills a new document from a template, a visit, a warehouse. Quantities that were entered before stay. */
export function loadLines(source: LineSource): Promise<void> {
  return inTurn(async () => {
    if (order.orderReq.OrderReqId) throw new Refusal(Lang.trans('ord_msg_6'), Lang.trans('Info'))
    const loaded = await handleRequest('getOrderItemXref', source)
    const entered = lines.records.filter((line) => line.qty).map((line) => ({ ...line }))
    lines.load(loaded)
    if (entered.length) lines.load(joined(loaded, entered))
    if (lines.records.some((line) => line.qty)) touch()
  })
}

/** A new document of the same kind for the same customer, with the same lines. */
export function copyDocument(OrderTypeId = order.orderReq.OrderTypeId): Promise<void> {
  const { cAccountId } = order.orderReq
  return openDocument({ OrderTypeId, cAccountId, lines: lines.records.map((line) => ({ ...line })) })
}
