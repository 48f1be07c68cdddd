import { paymentSource } from '../../database/documentCodes'
import { NEVER } from '../../database/lastSync'
import { NEW_ACCOUNT } from '../../database/newAccounts'
import { ownKey } from '../../database/ownKey'
import { insert } from '../../database/rows'
import { rememberSetting } from '../../database/settings'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, DBScript, type QueryResult } from '../../framework/dataAccess'
import { list, raw, sql, type Sql } from '../../framework/sql'
import { roundMoney } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { forgetKept } from '../../shell/keptWork'
import { Refusal } from '../../ui/failures'
import { orderTitle } from '../documents/documentTitle'
import type { DocumentHeader } from '../documents/types'
import type { Application, Payment, Unpaid } from './payment'

/** Payments, what they were applied to, and what that changes there: always stored and taken back together. */

interface PaymentKey {
  cPaymentId: number
}

const ofDocuments = raw(`cPaymentSourceId IN (${paymentSource.document}, ${paymentSource.openDocument})`)
const ofInvoices = raw(`cPaymentSourceId = ${paymentSource.invoices}`)
/** The office has it, or may have it: its answer was lost. Its money has been counted then. */
const isKnown = raw('(cPaymentId > 0 OR coalesce(mayHaveArrived, 0) = 1)')

const isStillHere = (id: number): Sql => sql`EXISTS (SELECT 1 FROM cPayment WHERE cPaymentId = ${id} AND syncFlag = 1)`

/** While the payment was on the screen a synchronisation took it to the office, where it has another number. */
async function tellSent(cPaymentId: number, failure?: unknown): Promise<never> {
  const { rows } = await database.getData(sql`SELECT ${isStillHere(cPaymentId)}`)
  throw failure && rows[0][0] ? failure : new Refusal(Lang.trans('pay_sent'), Lang.trans('Info'))
}

interface PaymentToSave {
  payment: Payment
  applications: readonly Application[]
}

/** The newest payment has the lowest number, also for the statements right behind its own. */
const newest = raw('(SELECT min(cPaymentId) FROM cPayment)')

/** A document's payment is its customer's, who may have got an account while the payment was on the screen. */
const payerOf = ({ cAccountId }: Payment, OrderReqId: number): Sql => sql`coalesce(
  (SELECT nullif(cAccountId, ${NEW_ACCOUNT}) FROM OrderReq WHERE OrderReqId = ${OrderReqId}), ${cAccountId})`

function added({ payment, applications }: PaymentToSave): Sql[] {
  const { cPaymentSourceId, cPaymentTypeId, cAccountId, paymentDate, amount, refNumber, note } = payment
  const shares = JSON.stringify(applications.map((application) => [application.Id, application.amount]))
  const isOfInvoices = cPaymentSourceId === paymentSource.invoices
  return [
    insert('cPayment', {
      cPaymentId: ownKey('cPayment'), cPaymentSourceId, cPaymentTypeId,
      cAccountId: isOfInvoices ? cAccountId : payerOf(payment, applications[0].Id), paymentDate, amount, refNumber,
      note, syncFlag: 1,
    }),
    sql`INSERT INTO cPaymentXref (cPaymentXrefId, cPaymentId, pkId, amount, syncFlag)
      SELECT ${ownKey('cPaymentXref')} - key, ${newest}, value ->> 0, value ->> 1, 1 FROM json_each(${shares})`,
    isOfInvoices
      ? sql`UPDATE cInvoice SET paymentAmount = round(coalesce(paymentAmount, 0) + (value ->> 1), 4)
          FROM json_each(${shares}) WHERE cInvoiceId = value ->> 0`
      : sql`UPDATE OrderReq SET paymentAmount = ${amount} FROM json_each(${shares}) WHERE OrderReqId = value ->> 0`,
  ]
}

/** Only a document's payment can be changed. */
function changed({ cPaymentId, cPaymentTypeId, paymentDate, amount, refNumber, note }: Payment): Sql[] {
  const documents = sql`SELECT pkId FROM cPaymentXref WHERE cPaymentId = ${cPaymentId}`
  return [
    sql`UPDATE cPayment SET cPaymentTypeId = ${cPaymentTypeId}, paymentDate = ${paymentDate}, amount = ${amount},
      refNumber = ${refNumber}, note = ${note} WHERE cPaymentId = ${cPaymentId}`,
    sql`UPDATE cPaymentXref SET amount = ${amount} WHERE cPaymentId = ${cPaymentId}`,
    sql`UPDATE OrderReq SET paymentAmount = ${amount} WHERE OrderReqId IN (${documents})`,
  ]
}

/** Stores a payment with all that follows from it, and gives its number. */
async function savePaymentBCF(toSave: PaymentToSave): Promise<number> {
  const { cPaymentId } = toSave.payment
  const script = new DBScript()
  if (cPaymentId) script.onlyIf(isStillHere(cPaymentId))
  script.addStatements(cPaymentId ? changed(toSave.payment) : added(toSave))
  script.addStatement(forgetKept('PaymentEdit'))
  // Asked for before the script has run: it is answered right behind it.
  const stored = Promise.all([script.executeSetDataScript(), database.getData(sql`SELECT ${newest}`)])
  if (cPaymentId) return stored.then(() => cPaymentId, (failure: unknown) => tellSent(cPaymentId, failure))
  const [, { rows }] = await stored
  return Number(rows[0][0])
}

/** What a deletion must tell of. Without an answer, nobody here knows whether the office has the money in its books. */
export interface DeletedPayment extends Pick<Payment, 'amount'> {
  isInOffice: 'no' | 'maybe' | 'yes'
  /** The document that it was taken for. */
  title: string
}

const isInOffice = raw(
  "CASE WHEN cPaymentId > 0 THEN 'yes' WHEN cPayment.mayHaveArrived = 1 THEN 'maybe' ELSE 'no' END",
)

/**
 * Takes a payment back. What it paid is owed again; of what the office has, only this device forgets it. The next run
 * fetches the open invoices anew: no download has changed these while the payment waited, and the office alone knows
 * what became of one without an answer. Documents don't come back from there.
 */
async function deletePaymentByIdBCF({ cPaymentId }: PaymentKey): Promise<QueryResult> {
  const is = (...answers: DeletedPayment['isInOffice'][]): Sql =>
    sql`cPaymentId = ${cPaymentId} AND ${isInOffice} IN (${list(answers)})`
  const applied = sql`SELECT pkId, sum(link.amount) AS share FROM cPaymentXref link JOIN cPayment USING (cPaymentId)`
  const script = new DBScript()
    .addStatement(sql`UPDATE cInvoice SET paymentAmount = round(paymentAmount - share, 4)
      FROM (${applied} WHERE ${is('no')} AND ${ofInvoices} GROUP BY pkId) WHERE cInvoiceId = pkId`)
    .addStatement(sql`UPDATE cConfig SET parameter = ${NEVER} WHERE name = 'lastInvoiceSync' COLLATE NOCASE
      AND EXISTS (SELECT 1 FROM cPayment WHERE ${is('no', 'maybe')} AND ${ofInvoices})`)
    .addStatement(sql`UPDATE OrderReq SET paymentAmount = 0
      FROM (${applied} WHERE ${is('no', 'maybe')} AND ${ofDocuments} GROUP BY pkId) WHERE OrderReqId = pkId`)
    .addStatement(sql`DELETE FROM cPaymentXref WHERE cPaymentId = ${cPaymentId}`)
    .addStatement(sql`DELETE FROM cPayment WHERE cPaymentId = ${cPaymentId}`)
    .addStatement(forgetKept('PaymentEdit'))
  const [found] = await Promise.all([
    database.getData(sql`SELECT ${isInOffice} AS isInOffice, cPayment.amount AS amount, OrderReqId, OrderTypeId,
        OrderId, OrderReq.refNumber AS refNumber
      FROM cPayment LEFT JOIN cPaymentXref link USING (cPaymentId)
        LEFT JOIN OrderReq ON ${ofDocuments} AND OrderReqId = link.pkId
      WHERE cPaymentId = ${cPaymentId} LIMIT 1`),
    script.executeSetDataScript(),
  ])
  return found
}

type FoundForDeletion = DeletedPayment & Pick<DocumentHeader, 'OrderReqId' | 'OrderTypeId' | 'OrderId' | 'refNumber'>

function deletePaymentByIdVCF([found]: [QueryResult], { cPaymentId }: PaymentKey): DeletedPayment | Promise<never> {
  const [payment] = found.records<FoundForDeletion>()
  if (!payment) return tellSent(cPaymentId)
  const { isInOffice, amount } = payment
  if (isInOffice !== 'yes' && !payment.OrderReqId) rememberSetting('lastInvoiceSync', NEVER)
  return { isInOffice, amount, title: payment.OrderReqId ? orderTitle(payment) : '' }
}

const unsentOf = (OrderReqId: number): Sql => sql`SELECT cPaymentId FROM cPayment JOIN cPaymentXref link
  USING (cPaymentId) WHERE ${ofDocuments} AND cPayment.syncFlag = 1 AND link.pkId = ${OrderReqId}`

/** The office has the document, so it must hear of the money, too, whatever becomes of the document here. */
export const awaitsPayment = (OrderReqId: number): Sql =>
  sql`(OrderId IS NOT NULL AND EXISTS (${unsentOf(OrderReqId)}))`

/** A document that is deleted takes its payments with it, but for those that the office has or must get. */
export const deletePaymentsOf = (OrderReqId: number): Sql[] => [
  sql`DELETE FROM cPayment WHERE cPaymentId IN (${unsentOf(OrderReqId)})
    AND NOT EXISTS (SELECT 1 FROM OrderReq WHERE OrderReqId = ${OrderReqId} AND OrderId IS NOT NULL)`,
  sql`DELETE FROM cPaymentXref WHERE pkId = ${OrderReqId} AND syncFlag = 1
    AND cPaymentId NOT IN (SELECT cPaymentId FROM cPayment)`,
]

/** A document that goes to another customer takes its payments along. */
export const movePayments = (OrderReqId: number, cAccountId: number): Sql =>
  sql`UPDATE cPayment SET cAccountId = ${cAccountId} WHERE ${ofDocuments} AND syncFlag = 1
    AND cPaymentId IN (SELECT cPaymentId FROM cPaymentXref WHERE pkId = ${OrderReqId})`

/** A payment with whose it is, as the database has it. */
interface StoredPayment extends Payment {
  syncFlag: number
  isKnown: 0 | 1
  /** What the document comes to that it was taken for. */
  totalAmount: number | null
  typeName: string | null
  accountName: string | null
  accountRefNumber: string | null
  address: string | null
  city: string | null
  state: string | null
  zipCode: string | null
}

/** What a payment went to, and how that stands today. */
interface StoredApplication extends Application {
  cInvoiceDate: string | null
  balance: number
}

async function getPaymentByIdBCF({ cPaymentId }: PaymentKey): Promise<QueryResult> {
  return database.getData(sql`SELECT cPaymentId, cPaymentSourceId, cPaymentTypeId, cPayment.cAccountId, paymentDate,
      amount, coalesce(cPayment.refNumber, '') AS refNumber, coalesce(note, '') AS note,
      coalesce(cPayment.syncFlag, 1) AS syncFlag, ${isKnown} AS isKnown,
      (SELECT sum(totalAmount) FROM cPaymentXref link JOIN OrderReq ON OrderReqId = link.pkId
        WHERE ${ofDocuments} AND link.cPaymentId = cPayment.cPaymentId) AS totalAmount,
      cPaymentType.name AS typeName, account.name AS accountName, account.refNumber AS accountRefNumber, address, city,
      state, zipCode
    FROM cPayment LEFT JOIN cPaymentType USING (cPaymentTypeId)
      LEFT JOIN cAccount account ON account.cAccountId = cPayment.cAccountId
    WHERE cPaymentId = ${cPaymentId} ORDER BY account.rowid LIMIT 1`)
}

/** In the order in which they were paid. */
async function getApplicationsBCF({ cPaymentId }: PaymentKey): Promise<QueryResult> {
  return database.getData(sql`SELECT pkId AS Id, coalesce(cInvoice.refNumber, '') AS refNumber, link.amount AS amount,
      cInvoiceDate, coalesce(totalAmount - coalesce(paymentAmount, 0), 0) AS balance
    FROM cPaymentXref link JOIN cPayment USING (cPaymentId) LEFT JOIN cInvoice ON ${ofInvoices} AND cInvoiceId = pkId
    WHERE cPaymentId = ${cPaymentId} ORDER BY abs(cPaymentXrefId)`)
}

export interface FoundPayment {
  payment: StoredPayment
  applications: StoredApplication[]
}

type ReadPayment = [payment: QueryResult, applications: QueryResult]

async function getPaymentByIdVCF([found, applied]: ReadPayment, { cPaymentId }: PaymentKey): Promise<FoundPayment> {
  const [payment] = found.records<StoredPayment>()
  return payment ? { payment, applications: applied.records<StoredApplication>() } : tellSent(cPaymentId)
}

/** What the chosen invoices still need, in the order in which they are paid. */
async function getUnpaidAmountBCF({ invoices }: { invoices: readonly number[] }): Promise<QueryResult> {
  return database.getData(sql`SELECT cInvoiceId AS Id, coalesce(refNumber, '') AS refNumber,
      totalAmount - coalesce(paymentAmount, 0) AS balance
    FROM cInvoice WHERE cInvoiceId IN (${list([...invoices])}) ORDER BY cInvoiceId`)
}

const getUnpaidAmountVCF = ([found]: [QueryResult]): Unpaid[] =>
  found.records<Unpaid>().map((invoice) => ({ ...invoice, balance: roundMoney(invoice.balance) }))

/** Invoices can have the same number as a document. */
async function getPaymentByPkSourceBCF({ OrderReqId }: { OrderReqId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT cPaymentId FROM cPayment JOIN cPaymentXref link USING (cPaymentId)
    WHERE ${ofDocuments} AND link.pkId = ${OrderReqId} ORDER BY cPaymentId LIMIT 1`)
}

const getPaymentByPkSourceVCF = ([found]: [QueryResult]): number => Number(found.rows[0]?.[0]) || 0

interface PaymentType {
  Id: number
  name: string
}

async function getPaymentTypeBCF(): Promise<QueryResult> {
  return database.getData(sql`SELECT cPaymentTypeId AS Id, name FROM cPaymentType WHERE active = 1 ORDER BY name`)
}

const paymentCommands = registerCommands({
  savePayment: command([savePaymentBCF], ([cPaymentId]: [number]): number => cPaymentId),
  deletePaymentById: command([deletePaymentByIdBCF], deletePaymentByIdVCF),
  getPaymentById: command([getPaymentByIdBCF, getApplicationsBCF], getPaymentByIdVCF),
  /** The payment of a document, 0 for none. */
  getPaymentByPkSource: command([getPaymentByPkSourceBCF], getPaymentByPkSourceVCF),
  getUnpaidAmount: command([getUnpaidAmountBCF], getUnpaidAmountVCF),
  getPaymentType: command([getPaymentTypeBCF], ([found]: [QueryResult]): PaymentType[] => found.records()),
})

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof paymentCommands> {} }
