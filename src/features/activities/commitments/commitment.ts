import { roundMoney } from '../../../framework/values'
import type { StoredLine } from '../lines'

/** A product that an activity offers on terms of its own, and how much of it the customer will take. */
export interface CommitmentLine extends StoredLine {
  details: string
  upcCode: string
  packSize: number | null
  imageName: string | null
  cItemGroupId: number
  /** Everybody who sells it. */
  vendors: number[]
  cost: number | null
  /** The price that the customer is to sell it at. */
  retail: number | null
  /** As the office has written it. */
  shipDate: string
  /** The customer was asked and has taken some of it, however few are left. */
  isCommitted: boolean
}

/** What one vendor has of one group of products. */
export interface Offer {
  /** The vendor. */
  Id: number
  cItemGroupId: number
  name: string
}

/** What else a customer's commitment says. */
export interface CommitmentNotes {
  refNumber: string
  /** Who gets the recap. */
  recipients: string
  memo: string
  /** Who delivers it; 0 for nobody in particular. */
  supplier: number
}

export const isOfferedBy = ({ vendors, cItemGroupId }: CommitmentLine, offer: Offer): boolean =>
  vendors.includes(offer.Id) && (offer.cItemGroupId <= 0 || offer.cItemGroupId === cItemGroupId)

/** In the order in which the office ships them. */
export const committedOf = (lines: CommitmentLine[]): CommitmentLine[] =>
  lines
    .filter(({ isCommitted }) => isCommitted)
    .toSorted((a, b) => Number(a.shipDate > b.shipDate) - Number(a.shipDate < b.shipDate))

/** What the customer earns of the retail price, in whole percent. */
export const marginOf = ({ cost, retail }: Pick<CommitmentLine, 'cost' | 'retail'>): number | undefined =>
  cost !== null && retail ? roundMoney(((retail - cost) / retail) * 100, 0) : undefined
