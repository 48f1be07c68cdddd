import { stockInCases } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import type { Product } from '../../../database/models'
import { bGetSetting } from '../../../database/settings'
import { load } from '../../../framework/zorRovo'
import type { FoundOnShelf, SheetScan } from '../../catalog/screens'
import { wholeCases, type Quantities } from '../../products/quantities'
import { allLines, isProductScan, lineAt, record, scan, scanMode } from './openScan'
import { lineOfItem } from './scanFilters'
import { statusId, type ScanLine } from './scanLine'
import type { ScanModel } from './scanModel'
import { standingOf } from './standing'

/** What a badge says before anybody has. */
const NOTHING = '–'

type Find = (product: Product) => ScanLine | undefined

/** Where several scans look for a product, the one that the user has filtered counts it. */
const findAmong = (shown: () => readonly ScanLine[]): Find => ({ cItemId }) => {
  const found = lineOfItem(shown(), Number(cItemId)) ?? lineOfItem(allLines(), Number(cItemId))
  return found && lineAt(found.key)
}

const linesOf = (product: Product): ScanLine[] => allLines().filter(({ cItemId }) => cItemId === product.cItemId)
const sides = [['resultValue', 'resultValueDisplay'], ['resultValue2', 'resultValue2Display']] as const

/** How a product stands holds in each scan that looks for it, as with a barcode: the office would hear "void" else. */
async function sayInAll(line: ScanLine, say: () => unknown): Promise<void> {
  const before = { ...line }
  await say()
  const others = linesOf(line).filter(({ key }) => key !== line.key)
  for (const [status, code] of sides) {
    const isNew = line[status] !== before[status]
    if (!isNew && line[status] === statusId.pending) continue
    const unlike = others.filter((other) => isNew || other[status] === statusId.pending)
    record(unlike, 'alike', { [status]: line[status], [code]: line[code] })
  }
}

const isSoldOut = ({ inStock, packSize }: Product): boolean =>
  bGetSetting('ShowInventory') && stockInCases(inStock, Number(packSize)) <= 0

const countOf = (line?: ScanLine): number =>
  Number(scanMode().company === 'grocery' ? line?.miscValue2 : line?.miscValue) || 0

/** Instead of being counted, products are asked whether they have their tag. */
const asksTags = (): boolean => scanMode().hasTags && scanMode().company !== 'grocery'
const countText = (line?: ScanLine): string =>
  (asksTags() ? line?.miscValueDisplay || NOTHING : String(countOf(line)))

/** What the open scan looks for, and what it has found of it. */
const foundOnShelf = (find: Find): FoundOnShelf => ({
  products: allLines().map(({ cActivityId, cItemId }) => ({ cActivityId, cItemId })),
  standing(product) {
    const line = find(product)
    return line
      ? standingOf(line, scanMode(), isSoldOut(product))
      : { isOpen: false, isInStock: false, tone: 'red' }
  },
})

/** The same for who orders what lacks there; nothing where another visit's scan is open, or none. */
export const foundInVisit = (visit: number): FoundOnShelf | undefined =>
  visit > 0 && visit === scan.cAccountStartEndTimeId && isProductScan()
    ? foundOnShelf(findAmong(() => []))
    : undefined

/** The products of the open scan, for pictures and sheets of them. */
function sheetScan(find: Find, pressStatus: ScanModel['pressStatus']): SheetScan {
  const { products, standing } = foundOnShelf(find)
  return {
    products,
    standing,
    badge: (product) => ({ text: countText(find(product)), tone: standing(product).tone }),
    status(product) {
      const { resultValue, resultValueDisplay, resultValue2, resultValue2Display } = find(product) ?? ({} as ScanLine)
      const [Id, code] = scan.isEntry ? [resultValue2, resultValue2Display] : [resultValue, resultValueDisplay]
      return { text: code || NOTHING, tone: Id === statusId.pending ? 'red' : 'green' }
    },
    async pickStatus(product) {
      const line = find(product)
      if (line) await sayInAll(line, () => pressStatus(line))
    },
  }
}

const quantitiesOf = (find: Find, { badge }: SheetScan): Quantities => ({
  of: (product) => countOf(find(product)),
  async set(product, quantity) {
    const line = find(product)
    if (line) await sayInAll(line, () => record(asksTags() ? linesOf(product) : [line], 'tile', quantity))
    return true
  },
  limit: (product) => (iZOR.forceStockCheck() ? wholeCases(product) : undefined),
  badge,
})

/** What is tapped on a sheet stands in the scan at once. */
export async function openScanSheets({ shown, pressStatus }: Pick<ScanModel, 'shown' | 'pressStatus'>): Promise<void> {
  const find = findAmong(shown)
  const opened = sheetScan(find, pressStatus)
  await (await load('ActivityScan')).ActivityScanInit({
    scan: opened,
    quantities: scan.isReadOnly ? undefined : quantitiesOf(find, opened),
  })
}
