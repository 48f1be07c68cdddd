import { activityType } from '../../../database/activityCodes'
import { stockInCases } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import type { Product } from '../../../database/models'
import { bGetSetting } from '../../../database/settings'
import { load } from '../../../framework/zorRovo'
import type { FoundOnShelf, SheetScan } from '../../catalog/screens'
import { wholeCases, type Quantities } from '../../products/quantities'
import type { LineEntry } from './lineEntry'
import { allLines, lineAt, record, scan, scanMode, scanType } from './openScan'
import { lineOfItem } from './scanFilters'
import { statusId, type ScanLine } from './scanLine'
import { standingOf } from './standing'

/** What a badge says before anybody has. */
const NOTHING = '–'

function lineOf({ cItemId }: Product): ScanLine | undefined {
  const found = lineOfItem(allLines(), Number(cItemId))
  return found && lineAt(found.key)
}

const isSoldOut = ({ inStock, packSize }: Product): boolean =>
  bGetSetting('ShowInventory') && stockInCases(inStock, Number(packSize)) <= 0

function countOf(product: Product): number {
  const line = lineOf(product)
  return Number(scanMode().company === 'grocery' ? line?.miscValue2 : line?.miscValue) || 0
}

function countText(product: Product): string {
  const { hasTags, company } = scanMode()
  return hasTags && company !== 'grocery' ? lineOf(product)?.miscValueDisplay || NOTHING : String(countOf(product))
}

/** What the open scan looks for, and what it has found of it. */
const foundOnShelf = (): FoundOnShelf => ({
  products: allLines().map(({ cActivityId, cItemId }) => ({ cActivityId, cItemId })),
  standing(product) {
    const line = lineOf(product)
    return line
      ? standingOf(line, scanMode(), isSoldOut(product))
      : { isOpen: false, isInStock: false, tone: 'red' }
  },
})

/** The same for who orders what lacks there; nothing where another visit's scan is open, or none. */
export const foundInVisit = (visit: number): FoundOnShelf | undefined =>
  visit > 0 && visit === scan.cAccountStartEndTimeId && scanType() === activityType.productScan
    ? foundOnShelf()
    : undefined

/** The products of the open scan, for pictures and sheets of them. */
function sheetScan({ pressStatus }: LineEntry): SheetScan {
  const { products, standing } = foundOnShelf()
  return {
    products,
    standing,
    badge: (product) => ({ text: countText(product), tone: standing(product).tone }),
    status(product) {
      const { resultValue, resultValueDisplay, resultValue2, resultValue2Display } = lineOf(product) ?? ({} as ScanLine)
      const [Id, code] = scan.isEntry ? [resultValue2, resultValue2Display] : [resultValue, resultValueDisplay]
      return { text: code || NOTHING, tone: Id === statusId.pending ? 'red' : 'green' }
    },
    async pickStatus(product) {
      const line = lineOf(product)
      if (line) await pressStatus(line)
    },
  }
}

const quantitiesOf = ({ badge }: SheetScan): Quantities => ({
  of: countOf,
  async set(product, quantity) {
    const line = lineOf(product)
    if (line) record([line], 'tile', quantity)
    return true
  },
  limit: (product) => (iZOR.forceStockCheck() ? wholeCases(product) : undefined),
  badge,
})

/** What is tapped on a sheet stands in the scan at once. */
export async function openScanSheets(entry: LineEntry): Promise<void> {
  const opened = sheetScan(entry)
  await (await load('ActivityScan')).ActivityScanInit({
    scan: opened,
    quantities: scan.isReadOnly ? undefined : quantitiesOf(opened),
  })
}
