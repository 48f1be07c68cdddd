import { getCurrencySymbol } from '../../database/formats'
import { bGetSetting } from '../../database/settings'
import { readNumber } from '../../framework/utilities'
import { roundMoney } from '../../framework/values'

/** What a payment is and how it is spread. */

export interface Payment {
  /** 0 until it is stored. */
  cPaymentId: number
  cPaymentSourceId: number
  cPaymentTypeId: number
  cAccountId: number
  /** A day, or the moment when it was taken. */
  paymentDate: string
  /** All that was received. */
  amount: number
  refNumber: string
  note: string
}

/** An invoice or document that waits for money. */
export interface Unpaid {
  Id: number
  refNumber: string
  balance: number
}

/** The part of a payment that goes to one invoice or document. */
export interface Application {
  Id: number
  refNumber: string
  amount: number
}

/** In their order each is paid in full while the amount lasts. What is left over pays nothing. */
export function spread(amount: number, unpaid: readonly Unpaid[]): Application[] {
  let left = amount
  return unpaid.map(({ Id, refNumber, balance }) => {
    const share = Math.max(0, Math.min(roundMoney(balance), left))
    left = roundMoney(left - share)
    return { Id, refNumber, amount: roundMoney(share) }
  })
}

/** An amount as people type it: 12.50, 12,50 or $1,234.50, in whole cents. NaN for what is none. */
export const readAmount = (typed: string): number =>
  roundMoney(readNumber(typed.replace(getCurrencySymbol().trim(), '')))

/** Some companies know their invoices by a number of their own. */
export const invoiceName = ({ Id, refNumber }: Pick<Unpaid, 'Id' | 'refNumber'>): string =>
  (bGetSetting('OrderCustomReqNumber') && refNumber) || String(Id)
