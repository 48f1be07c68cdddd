import type { ProductStanding } from '../../catalog/screens'
import { statusId, type ScanLine } from './scanLine'
import { known, wasThere, type ScanMode } from './scanRules'

const { outOfStock, inStock, void: none, cutIn, pending } = statusId
const absent: number[] = [outOfStock, none, cutIn, pending]

/** How a product stands out on a sheet. `isSoldOut`: the company has none that could be brought. */
export function standingOf(line: ScanLine, mode: ScanMode, isSoldOut: boolean): ProductStanding {
  const { Id: status } = known(line)
  const isOpen = absent.includes(status)
  const isInStock = status === inStock
  const isLacking = isSoldOut || (mode.company === 'grocery' && status === outOfStock)
  const isRestock = mode.company === 'cStore' && !isInStock && wasThere(line)
  return { isOpen, isInStock, tone: isLacking ? 'orange' : isRestock ? 'purple' : isOpen ? 'red' : 'green' }
}
