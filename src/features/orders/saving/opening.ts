import { iZOR } from '../../../database/iZOR'
import type { Contact } from '../../../database/models'
import { accountIdOf, NEW_ACCOUNT } from '../../../database/newAccounts'
import { maskedCard } from '../../../device/cardText'
import { handleRequest } from '../../../framework/commands'
import { reportProblem } from '../../../framework/problems'
import { localDay } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { checkBeginning } from '../../../shell/rights'
import { Refusal } from '../../../ui/failures'
import {
  documentType, documentTypes, isInvoiceLike, isStockDocument,
} from '../../documents/documentTypes'
import { isFreeGoods } from '../../documents/specials'
import type { Line } from '../../documents/types'
import { setAccount, showAccount } from '../customer/account'
import { entryOf } from '../customer/entry'
import type { LineSource } from '../lines/lineData'
import { lines } from '../document/lines'
import { followCustomer, recogniseOwnPrices } from '../lines/ownPrice'
import type { DocumentToOpen } from '../screens'
import { emptyOrder, headerOf, isFixed, openType, order, revision, setOrder, touch } from '../document/document'
import { choiceLabel, sourceOf } from '../document/documentChoices'
import { noteSigned, touchGoods } from '../document/signature'
import { noteSums } from '../document/sums'
import { inTurn } from '../document/turns'
import { isStored } from './checks'
import { firstDates, isHandedOver } from './firstDates'

/** The company itself, for documents that move its own goods. */
export const HOUSE = {
  cAccountId: 1001, cContactId: 1, CompanyName: 'NA', ContactName: 'NA', BillTo: 'NA', ShipTo: 'NA',
}

/** An invoice that names no distributor says which warehouse its goods have left. */
function firstWarehouse(type: number): number {
  const namesOther = isInvoiceLike(type) && (iZOR.isMorv() || choiceLabel(type) !== '')
  if (!isStockDocument(type) || namesOther) return 0
  return sourceOf(type)
}

const isInHouse = (type: number): boolean => documentTypes[type].party === 'house'

/** The account, also one that was closed since the document was written. */
const accountOf = async (key: number): Promise<Contact | undefined> =>
  (await handleRequest('getCustomerDetails', { key })) ?? handleRequest('getCustomerDetails', { key, active: 0 })

async function startNew(
  type: number,
  { cAccountId = 0, lines: copied = [], warehouse, visit = 0 }: DocumentToOpen,
): Promise<void> {
  // Where cards are taken, the reference number is the card's.
  const refNumber = isHandedOver(type) && !iZOR.isMorv() ? await handleRequest('getNewInvoiceNumber') : ''
  const house = isInHouse(type) ? HOUSE : {}
  const dates = firstDates(type)
  setOrder({ proposed: { day: localDay(), ...dates } })
  setOrder('orderReq', {
    ...dates, cDistributorId: warehouse || firstWarehouse(type), refNumber, accountStartEndTimeId: visit,
    ...house,
  })
  if (copied.length) {
    lines.load(copied.map((line, index) => ({ ...line, OrderReqId: 0, cItemXrefId: -(index + 1) })))
    touch()
  }
  if (!cAccountId || cAccountId === NEW_ACCOUNT || isInHouse(type)) return
  // Whoever can't be sold to, or is no customer any more, is told of; the document opens without a customer.
  await handleRequest('getCustomerById', { key: cAccountId }).then(setAccount).catch(reportProblem)
}

/** All that the database has of a document. */
export async function readStored(OrderReqId: number) {
  const row = await handleRequest('getOrder', { OrderReqId })
  const keptCard = String(row.refNumber ?? '')
  const orderReq = headerOf({ ...row, refNumber: maskedCard(keptCard) })
  const isNewCustomer = orderReq.cAccountId === NEW_ACCOUNT
  const [account, stored] = await Promise.all([
    isInHouse(orderReq.OrderTypeId) ? undefined : accountOf(accountIdOf(orderReq)),
    handleRequest('getOrderItemXref', { from: 'document', OrderReqId }),
  ])
  return { orderReq, keptCard, isNewCustomer, account, stored, sendsMail: row.sendsMail === 1 }
}

type StoredDocument = Awaited<ReturnType<typeof readStored>>

export async function showStored({
  orderReq, keptCard, isNewCustomer, account, stored, sendsMail,
}: StoredDocument): Promise<void> {
  lines.load(stored)
  setOrder({
    orderReq, keptCard, sendsMail, isChanged: false, bReadOnly: isFixed(orderReq),
    newCustomer: isNewCustomer && account ? entryOf(account) : null,
  })
  noteSums(orderReq, stored)
  if (account) await showAccount(account)
  await recogniseOwnPrices()
  noteSigned()
}

/**
 * Shows a document as the database has it, in place of what was changed on it. For a task that has its turn already.
 */
export const showAgain = async (OrderReqId: number): Promise<void> => showStored(await readStored(OrderReqId))

/** The open document, for whoever comes back after another one. */
let opened: DocumentToOpen = {}

/** What it is by now: it may have been stored, or got its customer, since it was opened. */
function noteOpened(): void {
  const { OrderReqId, OrderTypeId, cAccountId, accountStartEndTimeId: visit } = order.orderReq
  Object.assign(opened, { OrderReqId, OrderTypeId, cAccountId, visit })
}

/** Its answer tells what to open again, if another document is open by then. One that was given up begins anew. */
export function lendDocument(): () => DocumentToOpen | undefined {
  const lent = opened
  return () => (lent === opened ? undefined : lent)
}

/** Opens a document: a stored one by its id, or a new one of a type. A save that still runs ends first. */
export function openDocument(opening: DocumentToOpen): Promise<void> {
  return inTurn(async () => {
    const type = opening.OrderTypeId || documentType.order
    if (!opening.OrderReqId) checkBeginning(type)
    // Read first: what can't be opened leaves the document in hand as it is.
    const stored = opening.OrderReqId ? await readStored(opening.OrderReqId) : undefined
    noteOpened()
    opened = {}
    setOrder(emptyOrder(type))
    lines.clear()
    iZOR.orderInProgress(false)
    if (stored) await showStored(stored)
    else await startNew(type, opening)
  })
}

/**
 * What the user has entered of a product takes the place of its loaded line, which says what the customer had before.
 */
function joined(loaded: Line[], entered: Line[]): Line[] {
  const rest = [...entered]
  const all = loaded.map((line) => {
    const same = rest.findIndex((one) => one.cItemId === line.cItemId && !isFreeGoods(one))
    if (same < 0) return line
    const { cItemXrefId, itemlinenumber, qty1, qty2, H1, H2, lastprice, listprice, unitTypeCode, deptCode } = line
    return {
      ...rest.splice(same, 1)[0], cItemXrefId, itemlinenumber, qty1, qty2, H1, H2, lastprice, listprice, unitTypeCode,
      deptCode,
    }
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
    if (source.from === 'visit') await followCustomer()
    // An untouched template or count says nothing yet.
    if (lines.records.some((line) => isStored(line, openType()))) touchGoods()
    else revision.current++
  })
}
