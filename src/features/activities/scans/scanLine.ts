import type { StoredLine } from '../lines'

/** A shelf status: its number, and the code that lines show. */
export interface Status {
  Id: number
  code: string
}

/** Statuses with a meaning of their own. The company's table may offer others. */
export const statusId = {
  pending: -1,
  outOfStock: 1,
  inStock: 2,
  void: 3,
  notScanned: 4,
  restock: 5,
  cutIn: 7,
  /** What a restock is called where stores count by rules of their own. */
  restockOfInStock: 8,
  restockOfOther: 9,
  eOrder: 10,
} as const

export const pending: Status = { Id: statusId.pending, code: '' }

/** What the user records of a product. `miscValueDisplay` is the quantity as it was entered, or the tag in words. */
export const recordedFields = [
  'resultValue', 'resultValueDisplay', 'resultValue2', 'resultValue2Display',
  'miscValue', 'miscValueDisplay', 'miscValue2', 'auditValue', 'auditValueDisplay',
] as const
export type RecordedFields = Pick<ScanLine, (typeof recordedFields)[number]>

/** A product of a scan. The exit status is `resultValue`, the entry status `resultValue2`. */
export interface ScanLine extends StoredLine {
  /** Its own: the copies of a rack's products share all other numbers. */
  key: string
  cActivityId: number
  details: string
  upcCode: string
  /** Its picture; empty for none. */
  imageName: string
  manufacturer: string
  /** The product's group, and the path that leads to it. */
  legendname: string
  categoryPath: string
  /** The rating under which the product is looked for. */
  cActivityLegendId: number
  ratingName: string
  cItemChainCodeGroupId: number
  chainGroupName: string
  parentId: number
  isNew: number
  inSpecial: number
  /** Where the product stands on a rack; 0 elsewhere. */
  shelf: number
  place: number
  /** What the last three visits found, the newest first. */
  resultValueH1: number
  resultValueH2: number
  resultValueH3: number
  resultValueDisplayH1: string
  resultValueDisplayH2: string
  resultValueDisplayH3: string
  /** What the office has worked out for a custom scan: a share in percent, and what belongs to it. */
  miscValueH3: number | ''
  miscValue2H3: string
}
