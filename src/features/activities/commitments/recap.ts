/*
 * Picks from the open commitment the plain data that a customer's recap is made of.
 */
import { iZOR } from '../../../database/iZOR'
import { committedOf, type CommitmentLine } from './commitment'
import type { OpenCommitment } from './openCommitment'

/** What customers get to read of their commitment. */
export interface CommitmentRecap {
  /** The activity. */
  name: string
  /** How the customer is numbered. */
  account: string
  accountName: string
  address: string
  memo: string
  signature: string
  lines: CommitmentLine[]
}

/**
 * The reference number stands for the account only if the setting shows it and it is not empty;
 * otherwise the id of the account does.
 */
export function recapOf({ activity, customer, notes, signature, lines }: OpenCommitment): CommitmentRecap {
  const { refNumber, name = '', address, city, state, zipCode } = customer ?? {}
  // The customer may be unknown, and then the missing parts become empty texts.
  return {
    name: activity.name,
    account: String((iZOR.showRefNumber() && refNumber) || activity.cAccountId),
    accountName: name,
    address: `${address ?? ''}, ${city ?? ''}, ${state ?? ''} ${zipCode ?? ''}`,
    memo: notes.memo,
    signature,
    lines: committedOf(lines),
  }
}
