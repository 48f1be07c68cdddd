import { contactType, signatureOf } from '../../database/accountCodes'
import { approvedFirst, awaitsApproval, movedBefore, sentBefore } from '../../database/approval'
import { documentType, paymentSource, unitType } from '../../database/documentCodes'
import { writeDate } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { NEW_ACCOUNT, temporaryId, type CustomerEntry } from '../../database/newAccounts'
import { columnsOf, tables, type TableName } from '../../database/schema'
import { forgetCard, readCard } from '../../device/cardText'
import { isZOR } from '../../framework/environment'
import { raw, sql, type Sql } from '../../framework/sql'
import { fill } from '../../framework/values'
import { Lang, withColon } from '../../lang/lang'
import { getPendingOrderTypeName } from '../../lang/typeNames'
import { syncRun } from '../syncRun'
import { columns, leftOut, uploadKind, waiting, type Answer, type Sent, type Values } from './uploadKind'

/** What the office calls the columns of a new customer. */
const customerFields: Record<keyof CustomerEntry | 'terms' | 'syncFlag', string> = {
  name: 'NewCoName', contact: 'NewContact', address: 'NewAddress', address2: 'NewAddress2', city: 'NewCity',
  state: 'NewState', zipCode: 'NewZip', phone: 'NewPhone', fax: 'NewFax', email: 'NewEmail', terms: 'NewTerms',
  country: 'NewCountry', miscText: 'NewMiscText', syncFlag: 'NewSyncFlag',
}

/** A new customer, whichever of its documents goes first, or one that was edited since its download. */
const customer = `json((SELECT json_object(
    ${Object.entries(customerFields).map(([column, field]) => `'${field}', ${column}`).join(', ')})
  FROM cAccount
  WHERE (OrderReq.cAccountId = ${NEW_ACCOUNT}
  AND cAccount.cAccountId = CAST('${NEW_ACCOUNT}' || OrderReq.misc2Id AS INTEGER))
    OR (cAccount.cAccountId = OrderReq.cAccountId AND cAccount.syncFlag = 1)))`

async function documentOf({ customer, ...document }: Values): Promise<Values> {
  // A customer's card is kept encrypted; only the office gets to read it.
  if (document.refNumber) document.refNumber = await readCard(String(document.refNumber))
  if (isZOR && document.OrderTypeId === documentType.invoice) document.OrderTypeId = documentType.order
  const known = customer as unknown as Values | null
  // Whoever was entered while the company allowed it goes up, also once it doesn't any more.
  if (document.cAccountId !== NEW_ACCOUNT && !known) return document
  return { ...document, ...Object.fromEntries(Object.values(customerFields).map((field) => [field, known?.[field]])) }
}

const customersRecords = (Object.keys(tables) as TableName[])
  .filter((table) => table !== 'cAccount' && (columnsOf(table) as string[]).includes('cAccountId'))

/** All that was recorded for a new customer moves to the account that the office opened. */
function openAccount({ row: { misc2Id } }: Sent, { aId = null, cId = null }: Answer): Sql[] {
  if (!(Number(cId) > 0 && Number(misc2Id) > 0)) return []
  const temporary = temporaryId(Number(misc2Id))
  return [
    sql`UPDATE OrderReq SET cAccountId = ${aId}, cContactId = ${cId}
      WHERE cAccountId = ${NEW_ACCOUNT} AND misc2Id = ${misc2Id}`,
    ...customersRecords.map((table) =>
      sql`UPDATE ${raw(table)} SET cAccountId = ${aId} WHERE cAccountId = ${temporary}`),
    // A download may have brought the customer already, and with more than the device knows.
    sql`DELETE FROM cAccount WHERE cAccountId = ${temporary}
      AND EXISTS (SELECT 1 FROM cAccount WHERE cContactId = ${cId})`,
    // The reference number was that of its first document: the office's comes with the next download.
    sql`UPDATE cAccount SET cContactTypeId = ${contactType.customer}, syncFlag = 0, cAccountId = ${aId},
      cContactId = ${cId}, refNumber = '' WHERE cAccountId = ${temporary}`,
  ]
}

/**
 * Each document of a new customer brings the customer, as long as the office hasn't answered one. So none follows
 * another that may have arrived: the office would open a second account.
 */
const customerIsOnTheWay = `OrderReq.cAccountId = ${NEW_ACCOUNT} AND EXISTS (
  SELECT 1 FROM OrderReq AS other
  WHERE other.cAccountId = ${NEW_ACCOUNT} AND other.misc2Id = OrderReq.misc2Id AND other.mayHaveArrived = 1
    AND other.OrderReqId <> OrderReq.OrderReqId
    AND (other.OrderReqId < OrderReq.OrderReqId OR coalesce(OrderReq.mayHaveArrived, 0) = 0))`

const signature = `pkTypeId = ${signatureOf.document} AND pkId = OrderReqId`

const unsent = `${waiting} OR OrderId IS NULL`

/** An invoice is known by its own number. Where cards are taken, the reference is the card's. */
const knownAs = (): string =>
  `iif(OrderTypeId = ${documentType.invoice} AND ${!iZOR.isMorv()} AND refNumber <> '', refNumber, OrderReqId)`

/** The answer that this run has waited for in vain: the office may have the document. */
const isUnheard = (row: string): string =>
  `'OrderReq ' || ${row}.OrderReqId IN (${[...syncRun.unheard].map((key) => `'${key}'`).join()})`

const order = uploadKind({
  title: 'ordReqNo', announced: true, done: 'Sent', table: 'OrderReq', key: 'OrderReqId', keepsId: true,
  // Asked each time: the company's settings say which types are approved.
  get pending() { return `(${unsent}) AND NOT ${awaitsApproval()}` },
  waits: customerIsOnTheWay,
  isHeld: {
    /**
     * A count waits for all before it. What would pass it meanwhile would be undone by it, and waits as well, but only
     * for a lost answer: who has been refused may be so for days.
     */
    get which() {
      return `EXISTS (SELECT 1 FROM OrderReq AS older WHERE ${movedBefore('OrderReq', 'older')}
        OR (${isUnheard('older')} AND ${sentBefore('OrderReq', 'older')}))`
    },
    says: 'count_waits',
  },
  // A count restates what all before it have moved.
  order: approvedFirst,
  unfinished: unsent,
  leftOpen: {
    get which() { return `(${unsent}) AND ${awaitsApproval()}` },
    /** Behind the name of its type. */
    get name() {
      const sign = fill(Lang.trans('{} #{}'), '', '').trim()
      return `'${sign} ' || ${knownAs()} || iif(CompanyName = 'NA', '', ' ' || coalesce(CompanyName, ''))`
    },
    says: 'Not approved yet, and not sent (open it, then "Total"):',
  },
  listing: {
    TypeId: 1, type: 'OrderTypeId', typeName: (type) => getPendingOrderTypeName(Number(type)), Company: 'CompanyName',
    name2: 'void', tellName2: (isVoid) => (isVoid ? Lang.trans('is_void') : ''), date: 'OrderReqDate',
  },
  request: 'newOrder', form: { root: 'DatasetOrder' }, seconds: 60, minutes: 5,
  fields: {
    ...columns(
      'OrderReqId', 'OrderTypeId', 'cAccountId', 'cContactId', 'CompanyName', 'ContactName', 'BillTo', 'ShipTo',
      'refNumber', 'miscTxt', 'CustomerPO', 'ShipDate', 'Memo', 'cAccountMisc1', 'email', 'fax',
      'accountStartEndTimeId', 'OrderReqDate', 'paymentAmount', 'taxAmount', 'discountAmount', 'totalAmount', 'toPrint',
      'void', 'SyncFlag', 'miscId', 'misc2Id', 'modifyDateTime', 'insertDateTime',
    ),
    cImageId: `(SELECT cImageId FROM cImage WHERE ${signature})`,
    sign: `(SELECT image FROM cImage WHERE ${signature})`,
    ...columns('cDistributorId', 'cStatusId', 'cUserDeviceId'), customer, ...leftOut('OrderId', 'InvoiceId'),
  },
  lines: {
    table: 'ItemXref', key: 'OrderReqId', record: 'OrderItemXref', noneReason: 'gen_msg_3',
    fields: {
      cItemXrefId: 'ItemXrefId', ...columns('OrderReqId', 'cItemId', 'ItemStatusId', 'itemlinenumber'),
      price: 'unitPrice', ...columns('misc'),
      // Single units are parts of a case for the office.
      qty: `CASE WHEN cUnitTypeId = ${unitType.units} AND packSize > 1 THEN round(qty * 1.0 / packSize, 4)
        ELSE qty END`,
      ...columns('cWarehouseId', 'discount', 'miscAmount', 'cUnitTypeId'),
      ...leftOut('ItemXrefId', 'code', 'upcCode', 'name', 'unitPrice', 'origPrice', 'packSize', 'parentId'),
    },
  },
  shape: documentOf,
  unansweredMark: 'mayHaveArrived',
  serverId: 'oId',
  refusals: { '-2': 'gen_msg_4' },
  alsoChanges: (sent, answer) => [
    sql`UPDATE OrderReq SET OrderId = ${answer.oId}, InvoiceId = ${Number(answer.iId) || null},
      modifyDateTime = ${iZOR.now()} WHERE OrderReqId = ${sent.id}`,
    forgetCard(sent.id),
    ...openAccount(sent, answer),
    // The office has the correction: later documents would undo what it has changed since.
    ...(sent.row.customer ? [sql`UPDATE cAccount SET syncFlag = 0 WHERE cAccountId = ${sent.row.cAccountId}`] : []),
  ],
  tells: (sent, answer) => [
    ...(openAccount(sent, answer).length ? [{ text: `${Lang.label('New Account#')} ${answer.aId}` }] : []),
    { text: `${Lang.label('zor_cen_ordno')} ${answer.oId}` },
  ],
})

const ofDocuments = `cPayment.cPaymentSourceId <> ${paymentSource.invoices}`
const officeNumber = '(SELECT OrderId FROM OrderReq WHERE OrderReqId = cPaymentXref.pkId)'

const payment = uploadKind({
  title: 'PaymentNo', announced: true, done: 'Sent', table: 'cPayment', key: 'cPaymentId',
  pending: waiting,
  // What a document has been paid goes up behind it.
  get waits() {
    return `${ofDocuments} AND EXISTS (SELECT 1 FROM cPaymentXref JOIN OrderReq ON OrderReqId = pkId
      WHERE cPaymentXref.cPaymentId = cPayment.cPaymentId AND OrderId IS NULL AND ${awaitsApproval()})`
  },
  listing: { TypeId: 30, type: 'cPaymentTypeId', typeName: () => Lang.trans('Payment'), date: 'paymentDate' },
  request: 'newPayment', form: { root: 'DatasetPayment' }, minutes: 5,
  fields: {
    ...columns(
      'cPaymentId', 'cPaymentSourceId', 'cPaymentTypeId', 'cAccountId', 'paymentDate', 'amount', 'refNumber', 'note',
      'syncFlag',
    ),
    unknown: `(SELECT group_concat(pkId, ', ') FROM cPaymentXref
      WHERE cPaymentXref.cPaymentId = cPayment.cPaymentId AND ${ofDocuments} AND ${officeNumber} IS NULL)`,
  },
  lines: {
    table: 'cPaymentXref', key: 'cPaymentId', record: 'PaymentXref', noneReason: 'gen_msg_91',
    // The office can't book a payment on a document that it doesn't have.
    condition: `NOT ${ofDocuments} OR ${officeNumber} IS NOT NULL`,
    fields: {
      ...columns('cPaymentXrefId', 'cPaymentId', 'pkId', 'amount'),
      cOrderId: `CASE WHEN ${ofDocuments} THEN ${officeNumber} ELSE 0 END`,
    },
  },
  shape: ({ unknown: _, ...row }) =>
    ({ ...row, paymentDate: writeDate(row.paymentDate as string | null, 'Y-m-d') || null }),
  unansweredMark: 'mayHaveArrived',
  serverId: 'pId',
  references: [['cPaymentXref', 'cPaymentId']],
  // Also those of documents that the office doesn't have: sent again for them, the payment would be booked twice.
  alsoChanges: ({ id }) => [sql`UPDATE cPaymentXref SET syncFlag = 0 WHERE cPaymentId = ${id}`],
  tells: ({ row }, { pId }) => [
    { text: `${Lang.label('zor_cen_payno')} ${pId}` },
    ...(row.unknown ? [{
      text: `${withColon(`${Lang.label('ordReqNo')} ${row.unknown}`)} ${Lang.trans('Pending')}`, isError: true,
    }] : []),
  ],
})

export const documentKinds = { order, payment }
