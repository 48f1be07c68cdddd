import { withBarcode } from '../../../database/barcodes'
import { GetSetting } from '../../../database/settings'
import { plain } from '../../../framework/textSearch'
import type { Category } from './scanData'
import { statusId, type ScanLine } from './scanLine'
import { known } from './scanRules'

/** What narrows a scan; 0 and empty texts are no filter. */
export interface ScanFilter {
  cActivityId: number
  cActivityLegendId: number
  cItemChainCodeGroupId: number
  /** The path of a group; it holds the groups below, too. */
  categoryPath: string
  name: string
  code: string
  H1: string
}

export const noFilter: ScanFilter = {
  cActivityId: 0,
  cActivityLegendId: 0,
  cItemChainCodeGroupId: 0,
  categoryPath: '',
  name: '',
  code: '',
  H1: '',
}

const numbers = ['cActivityId', 'cActivityLegendId', 'cItemChainCodeGroupId'] as const
const begins = (text: string, start: string): boolean => plain(text).startsWith(plain(start))

export const isTextSet = ({ name, code, H1 }: ScanFilter): boolean => (name || code || H1) !== ''

const isShown = (line: ScanLine, filter: ScanFilter): boolean =>
  numbers.every((field) => !filter[field] || line[field] === filter[field]) &&
  line.categoryPath.startsWith(filter.categoryPath) &&
  begins(line.details, filter.name) &&
  begins(line.code, filter.code) &&
  begins(line.resultValueDisplayH1, filter.H1)

export const filtered = (lines: readonly ScanLine[], filter: ScanFilter): ScanLine[] =>
  lines.filter((line) => isShown(line, filter))

/**
 * What a scanned barcode is about, among the products of a category. Where several have the same, each scan goes on to
 * the next of which nobody has said anything.
 */
export function scannedLine(
  lines: readonly ScanLine[],
  code: string,
  { categoryPath, isEntry }: { categoryPath: string; isEntry: boolean },
): ScanLine | undefined {
  const alike = withBarcode(lines, code, ({ upcCode }) => upcCode)
  const found = alike.filter((line) => line.categoryPath.includes(categoryPath))
  return found.find((line) => line[isEntry ? 'resultValue2' : 'resultValue'] === statusId.pending) ?? found[0]
}

/** Two scans may look for a product: what was counted in one of them must not count in the other as well. */
export function lineOfItem(lines: readonly ScanLine[], cItemId: number): ScanLine | undefined {
  const found = lines.filter((line) => line.cItemId === cItemId)
  return found.find(({ miscValue }) => Number(miscValue) > 0) ?? found[0]
}

export const scanPageSize = (): number => Number(GetSetting('pagerSizeScan')) || 50
export const pagesOf = (count: number, size: number): number => Math.max(1, Math.ceil(count / size))

export const pageOf = <T>(all: readonly T[], page: number, size: number): T[] =>
  all.slice((page - 1) * size, page * size)

export interface FilterOption {
  Id: number
  name: string
  /** Of a category. */
  path?: string
}

/** What the lines have of something, each once and by name. */
function namedIn(lines: readonly ScanLine[], id: keyof ScanLine, name: keyof ScanLine): FilterOption[] {
  const found = new Map(lines.map((line) => [Number(line[id]), String(line[name])]))
  return [...found]
    .flatMap(([Id, text]) => (Id && text ? [{ Id, name: text }] : []))
    .toSorted((a, b) => a.name.localeCompare(b.name))
}

export const ratingsIn = (lines: readonly ScanLine[]): FilterOption[] =>
  namedIn(lines, 'cActivityLegendId', 'ratingName')
export const chainGroupsIn = (lines: readonly ScanLine[]): FilterOption[] =>
  namedIn(lines, 'cItemChainCodeGroupId', 'chainGroupName')

/** The groups of the products, with those above them. */
export function categoriesIn(lines: readonly ScanLine[], all: readonly Category[]): (FilterOption & Category)[] {
  const paths = [...new Set(lines.map(({ categoryPath }) => categoryPath))]
  return all.filter(({ path }) => paths.some((of) => of.startsWith(path)))
}

export interface Count {
  name: string
  products: number
  last: number
  current: number
}

export interface Counts {
  rows: Count[]
  total: Count
}

interface ToCount<Kind> {
  lines: readonly ScanLine[]
  kinds: readonly Kind[]
  isOf: (line: ScanLine, kind: Kind) => boolean
  /** The statuses of products that are there. */
  counts: readonly number[]
}

/** How many products of each kind are there, now and at the last visit. */
export function countsOf<Kind extends { name: string }>(wanted: ToCount<Kind>): Counts {
  const { lines, kinds, isOf, counts } = wanted
  const count = (name: string, own: readonly ScanLine[]): Count => ({
    name,
    products: own.length,
    last: own.filter(({ resultValueH1 }) => counts.includes(resultValueH1)).length,
    current: own.filter((line) => counts.includes(known(line).Id)).length,
  })
  return {
    rows: kinds.map((kind) => count(kind.name, lines.filter((line) => isOf(line, kind)))),
    // A product counts in its group and in those above it, but is one product.
    total: count('', lines.filter((line) => kinds.some((kind) => isOf(line, kind)))),
  }
}
