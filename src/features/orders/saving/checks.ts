import { iZOR } from '../../../database/iZOR'
import { NEW_ACCOUNT } from '../../../database/newAccounts'
import { bGetSetting } from '../../../database/settings'
import { Lang } from '../../../lang/lang'
import { documentType, isInvoiceLike, movesGoods, needsApproval } from '../../documents/documentTypes'
import type { DocumentProblem, Line, NewCustomer } from '../../documents/types'
import { billingOf, HOME } from '../customer/billingBlock'
import { lines } from '../document/lines'
import { order } from '../document/document'
import { sourceOf } from '../document/documentChoices'

/**
 * Whether a line says anything. A quantity of 0 is no product, except in a count, where it says that nothing is left.
 * What a count only proposes says nothing.
 */
const isProduct = ({ qty, isProposed }: Line, type: number): boolean =>
  (type === documentType.physicalCount ? !isProposed : qty !== 0)

/** The lines that a save stores. What the database has already stays until the user removes it. */
export const isStored = (line: Line, type: number): boolean => line.cItemXrefId > 0 || isProduct(line, type)

/** What a company that bills by card and sells abroad must know of a new customer. */
function missingBilling(customer: NewCustomer, card: string): string[] {
  const bill = billingOf(customer.miscText)
  const isHere = customer.country === HOME
  const isBilledHere = bill.country === HOME
  const checks: [isMissing: boolean, message: string][] = [
    [!customer.terms, Lang.trans('Please select Terms!')],
    [!card && !!customer.terms?.startsWith('CC'), Lang.trans('Missing CC Number!')],
    [!customer.email, Lang.trans("Customer's email required!")],
    [!customer.phone, Lang.trans("Customer's Phone# required!")],
    [!customer.country, Lang.trans('Please select Country!')],
    [
      isHere && !customer.zipCode && !(customer.state && customer.city),
      Lang.trans("Customer's State and City are required!"),
    ],
    [!bill.phone, Lang.trans("Customer's Billing Phone# required!")],
    [isBilledHere && !bill.state, Lang.trans("Customer's Billing State required!")],
    [isBilledHere && !bill.zipCode, Lang.trans("Customer's Billing Zip Code required!")],
    [
      !(bill.name && bill.contact && bill.address && bill.city),
      Lang.trans("Customer's Billing Contact, Name, Address and City are required!"),
    ],
  ]
  return checks.filter(([isMissing]) => isMissing).map(([, message]) => message)
}

/** A new customer that lacks a name or address is pointed out, and stored all the same. */
export function newCustomerProblem(): DocumentProblem | undefined {
  const { newCustomer, orderReq } = order
  if (orderReq.cAccountId !== NEW_ACCOUNT) return undefined
  const missing = newCustomer && iZOR.isMorv() ? missingBilling(newCustomer, orderReq.refNumber) : []
  if (missing.length) return { message: missing.join('\n'), tab: 'account' }
  const isComplete = newCustomer?.name && newCustomer.contact && newCustomer.address && newCustomer.city
  return isComplete ? undefined : { message: Lang.trans('ord_msg_12'), tab: 'account', isOnlyTold: true }
}

const isCardMissing = (): boolean =>
  iZOR.isMorv() && !order.orderReq.refNumber && String(order.selectedAccount?.terms ?? '').startsWith('CC')

/** Invoices are signed when they are approved, everything else at each save. */
function isSignatureMissing(isApproval: boolean): boolean {
  const { OrderTypeId, sign } = order.orderReq
  const isRequired = bGetSetting('OrderSignatureRequired') && (isApproval || !isInvoiceLike(OrderTypeId))
  return isRequired && !sign
}

/** Moved goods go to another warehouse. To their own, they would leave the stock and arrive nowhere. */
function goesNowhere(): boolean {
  const { OrderTypeId, cDistributorId } = order.orderReq
  return movesGoods(OrderTypeId) && cDistributorId === sourceOf(OrderTypeId)
}

/**
 * Why the open document can't be saved or approved yet. Of several reasons the last one, as
 * the user goes through the tabs.
 */
export function verifyDocument(isApproval = false): DocumentProblem | undefined {
  const { OrderTypeId, cAccountId, cDistributorId } = order.orderReq
  const problems: (DocumentProblem | undefined | false)[] = [
    newCustomerProblem(),
    !cAccountId && { message: Lang.trans('ord_msg_8'), tab: 'account' },
    isCardMissing() && { message: Lang.trans('Missing CC Number!'), tab: 'account' },
    !lines.records.some((line) => isProduct(line, OrderTypeId)) && { message: Lang.trans('ord_msg_9'), tab: 'items' },
    OrderTypeId === documentType.eOrder && !cDistributorId && {
      message: Lang.trans('Please select a distributor'), tab: 'misc',
    },
    (isApproval || !needsApproval(OrderTypeId)) && goesNowhere() && {
      message: Lang.trans('other_warehouse'), tab: 'misc',
    },
    isSignatureMissing(isApproval) && {
      message: Lang.trans('Signature required!'), tab: 'total', needsSignature: true,
    },
  ]
  return problems.findLast((problem) => !!problem) || undefined
}
