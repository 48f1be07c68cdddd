import { batch } from 'solid-js'
import { createStore, produce, unwrap } from 'solid-js/store'
import { activityStatus, activityType } from '../../../database/activityCodes'
import { isBOJ } from '../../../framework/environment'
import { Lang } from '../../../lang/lang'
import { stamped, withStatus, type ActivityResult } from '../openActivity'
import { recordedFields, statusId, type RecordedFields, type ScanLine } from './scanLine'
import { modeOf, recordsEntry } from './scanMode'
import { changeOf, type ScanEntries } from './scanRules'

/**
 * What is scanned are lines, hundreds or thousands of them, in one store. Page, filter, the products of a rack and
 * their counters are views of it. Each line has a key of its own, since the copies of a rack's products share every
 * number.
 */

/** What is scanned, as the list of a visit opens it. */
export interface ScanOpening {
  name: string
  /** A result for each activity: all product scans of a visit are one list. */
  results: ActivityResult[]
  cAccountStartEndTimeId: number
  /** The chain that the customer belongs to. */
  chain: number
  isReadOnly: boolean
}

interface OpenScan extends ScanOpening {
  isEntry: boolean
  lines: ScanLine[]
  isChanged: boolean
  /** Why the last barcode has marked nothing: in a loud shop nobody hears the sound for it. */
  unknown: string
}

export const [scan, setScan] = createStore<OpenScan>({
  name: '',
  results: [],
  cAccountStartEndTimeId: 0,
  chain: 0,
  isReadOnly: true,
  isEntry: false,
  lines: [],
  isChanged: false,
  unknown: '',
})

/** Counts the user's changes: it tells whether somebody has gone on since. */
export const revision = { current: 0 }
/** The places of the lines, and those that differ from what is stored. */
let places = new Map<string, number>()
let changed = new Set<string>()

/** All lines for whoever looks through them: following thousands for changes would take its time. */
export const allLines = (): readonly ScanLine[] => unwrap(scan.lines)
/** One of them, as screens follow it. */
export const lineAt = (key: string): ScanLine | undefined => scan.lines[places.get(key) ?? -1]

export const scanType = (): number => scan.results[0]?.cActivityTypeId ?? 0
export const isProductScan = (): boolean => scanType() === activityType.productScan
export const scanMode = () => modeOf(scanType(), scan.isEntry)

export function showScan(opening: ScanOpening & { isEntry: boolean }, lines: ScanLine[]): void {
  places = new Map(lines.map(({ key }, index) => [key, index]))
  changed = new Set()
  revision.current++
  setScan({ ...opening, lines, isChanged: false, unknown: '' })
}

/** Puts changes into the lines; a line that isn't there any more is left out. */
function change(changes: [key: string, fields: Partial<RecordedFields>][]): void {
  setScan(
    'lines',
    produce((lines) => {
      for (const [key, fields] of changes) {
        const place = places.get(key)
        if (place === undefined) continue
        Object.assign(lines[place], fields)
        changed.add(key)
      }
    }),
  )
}

/**
 * Records the same of each of the lines, and answers those that it has changed. What the office has takes nothing
 * more.
 */
export function record<Kind extends keyof ScanEntries>(
  lines: readonly ScanLine[],
  kind: Kind,
  entry: ScanEntries[Kind],
): ScanLine[] {
  if (scan.isReadOnly) return []
  const mode = scanMode()
  const changes = lines.flatMap((line) => {
    const fields = changeOf(unwrap(line), kind, entry, mode)
    return Object.keys(fields).length ? [{ line, fields }] : []
  })
  if (!changes.length) return []
  batch(() => {
    change(changes.map(({ line, fields }) => [line.key, fields]))
    revision.current++
    // Whoever records something has read it.
    setScan({ isChanged: true, unknown: '' })
  })
  return changes.map(({ line }) => line)
}

/** What a closed page would lose: not the lines, which the database has, but what was recorded of them. */
export interface KeptScan {
  opening: ScanOpening & { isEntry: boolean }
  recorded: [key: string, fields: RecordedFields][]
}

const recordedOf = (line: ScanLine): RecordedFields =>
  Object.fromEntries(recordedFields.map((field) => [field, line[field]])) as RecordedFields

export function keptScan(): KeptScan {
  const { lines, isChanged: _isChanged, unknown: _unknown, ...opening } = unwrap(scan)
  return { opening, recorded: [...changed].map((key) => [key, recordedOf(lines[places.get(key)!])]) }
}

export function showKept({ opening, recorded }: KeptScan, lines: ScanLine[]): void {
  showScan(opening, lines)
  change(recorded)
  setScan({ isChanged: true })
}

/** Of products that haven't sold for long nobody has to say more. */
const LONG = 25

const isDone = ({ resultValue, resultValueDisplay, miscValueH3 }: ScanLine, type: number): boolean =>
  resultValue !== statusId.pending ||
  resultValueDisplay === 'NA' ||
  (type === activityType.customScan && Number(miscValueH3) > LONG)

function statusOfLines(lines: readonly ScanLine[], type: number): number {
  const done = lines.filter((line) => isDone(line, type)).length
  if (isBOJ || (done && done === lines.length)) return activityStatus.complete
  return done ? activityStatus.incomplete : activityStatus.pending
}

/**
 * What was found on entry is also what is left, until somebody says more: a scan that was never looked at again on exit
 * would count as not begun, and stay here. Only the stored lines say so, so that the entry can still be put right.
 */
function settled(lines: readonly ScanLine[], type: number): ScanLine[] {
  if (!recordsEntry(type) || type === activityType.rackAuthorization) return [...lines]
  const mode = modeOf(type, false)
  return lines.map((line) => ({ ...line, ...changeOf(line, 'exit', { isDone: true }, mode) }))
}

/** Each result with its lines, as the next save writes them. Where nothing was to be looked for, there is none. */
export function resultsToSave(now: string): { activity: ActivityResult; lines: ScanLine[] }[] {
  const { results, lines, cAccountStartEndTimeId } = unwrap(scan)
  return results.flatMap((activity) => {
    const type = activity.cActivityTypeId
    const own = settled(lines.filter(({ cActivityId }) => cActivityId === activity.cActivityId), type)
    if (!own.length) return []
    const result = withStatus(activity, statusOfLines(own, type))
    return [{ activity: stamped({ ...result, cAccountStartEndTimeId }, now), lines: own }]
  })
}

/** A product of a rack scan that is there was counted, before and after; but nobody counts where tags are recorded. */
export const lacksQuantity = (status: number, quantity: unknown): boolean =>
  scanType() === activityType.rackScan && !scanMode().hasTags && status === statusId.inStock && !(Number(quantity) > 0)

export function missingQuantity(lines: readonly ScanLine[], isAll: boolean): string {
  if (lines.some(({ resultValue2, miscValue2 }) => lacksQuantity(resultValue2, miscValue2))) {
    return Lang.trans('Entry quantity required for items marked IS!')
  }
  return isAll && lines.some(({ resultValue, miscValue }) => lacksQuantity(resultValue, miscValue))
    ? Lang.trans('Exit quantity required for items marked IS!')
    : ''
}
