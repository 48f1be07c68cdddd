import { activityStatus } from '../../../database/activityCodes'
import { statusId, type ScanLine } from '../scans/scanLine'

/** A product of the open rack, with its line on each of the racks. */
export interface RackProduct {
  key: string
  lines: ScanLine[]
}

const countOf = ({ lines }: RackProduct, isCounted: (line: ScanLine) => boolean): number =>
  lines.filter(isCounted).length

export const lacking = (product: RackProduct): number =>
  countOf(product, ({ resultValue }) => resultValue === statusId.outOfStock)
export const untagged = (product: RackProduct): number => countOf(product, ({ miscValue }) => miscValue === 0)
export const lackedOnEntry = (product: RackProduct): number =>
  countOf(product, ({ resultValue2 }) => resultValue2 === statusId.outOfStock)

export function statusOfProduct(product: RackProduct): number {
  const open = countOf(product, ({ resultValue }) => resultValue === statusId.pending)
  if (!open) return activityStatus.complete
  return open === product.lines.length ? activityStatus.pending : activityStatus.incomplete
}

export function productsOf(lines: readonly ScanLine[]): RackProduct[] {
  const found = new Map<number, RackProduct>()
  for (const line of lines) {
    const product = found.get(line.cActivityDetailId)
    if (product) product.lines.push(line)
    else found.set(line.cActivityDetailId, { key: line.key, lines: [line] })
  }
  return [...found.values()]
}

/** The first rack of which nobody has said anything, or else one on which the product lacked. */
export const unitToScan = ({ lines }: RackProduct): ScanLine | undefined =>
  [statusId.pending, statusId.outOfStock].flatMap((id) => lines.find(({ resultValue }) => resultValue === id) ?? [])[0]
