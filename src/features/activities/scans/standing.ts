import type { ProductStanding } from '../../catalog/screens'
import { statusId, type ScanLine } from './scanLine'
import { wasThere, type ScanMode } from './scanRules'

const { outOfStock, inStock, void: none, cutIn, pending } = statusId
const absent: number[] = [outOfStock, none, cutIn, pending]

function toneOf(line: ScanLine, { company }: ScanMode, isOpen: boolean): ProductStanding['tone'] {
  if (company === 'grocery' && line.resultValue === outOfStock) return 'orange'
  if (company === 'cStore' && line.resultValue !== inStock && wasThere(line)) return 'purple'
  return isOpen ? 'red' : 'green'
}

/** How a product stands out on a sheet. `isSoldOut`: the company has none that could be brought. */
export function standingOf(line: ScanLine, mode: ScanMode, isSoldOut: boolean): ProductStanding {
  const isOpen = absent.includes(line.resultValue)
  return {
    isOpen,
    isInStock: line.resultValue === inStock,
    tone: isSoldOut ? 'orange' : toneOf(line, mode, isOpen),
  }
}
