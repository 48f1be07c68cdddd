import type { ProductStanding } from '../../catalog/screens'
import { statusId, type ScanLine } from './scanLine'
import { wasThere, type ScanMode } from './scanRules'

const { outOfStock, inStock, void: none, cutIn, pending } = statusId
const absent: number[] = [outOfStock, none, cutIn, pending]

/** On entry the exit status says only what was counted. */
export const statusOf = ({ resultValue, resultValue2 }: ScanLine, { isEntry }: ScanMode): number =>
  isEntry && resultValue2 !== pending ? resultValue2 : resultValue

/** How a product stands out on a sheet. `isSoldOut`: the company has none that could be brought. */
export function standingOf(line: ScanLine, mode: ScanMode, isSoldOut: boolean): ProductStanding {
  const status = statusOf(line, mode)
  const isOpen = absent.includes(status)
  const isInStock = status === inStock
  const isLacking = isSoldOut || (mode.company === 'grocery' && status === outOfStock)
  const isRestock = mode.company === 'cStore' && !isInStock && wasThere(line)
  return { isOpen, isInStock, tone: isLacking ? 'orange' : isRestock ? 'purple' : isOpen ? 'red' : 'green' }
}
