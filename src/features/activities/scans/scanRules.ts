import { activityType } from '../../../database/activityCodes'
import { Lang } from '../../../lang/lang'
import type { Option } from '../answerKinds'
import { auditAnswer } from '../lines'
import { pending, statusId, type RecordedFields, type ScanLine, type Status } from './scanLine'

/**
 * How a scan in a store counts. What an entry does to a line, from a finger, a scanner, a document or the menu, is a
 * row here, and `record` is the only way there. Until somebody looks again, what was found on entry is what is left:
 * only the stored lines say so, and the entry can still be put right.
 */

/** How a scan is worked on. */
export interface ScanMode {
  type: number
  /** The status buttons record what was found on entry, not what was left. */
  isEntry: boolean
  /** The second column says whether the product has its tag; otherwise it counts. */
  hasTags: boolean
  /** Companies that restock by rules of their own. */
  company?: 'grocery' | 'cStore'
}

interface DocumentLine {
  /** In cases. */
  qty: number
  /** As it was entered. */
  qtyDisp: string
  isUnits: boolean
}

/** All that can happen to a line, with what it needs to know. */
export interface ScanEntries {
  /** Picked on the panel. */
  status: Status
  barcode: Status
  /** The status is taken back. */
  cleared: undefined
  /** What another scan of the visit has just said of the same product. */
  alike: Partial<Pick<RecordedFields, 'resultValue' | 'resultValueDisplay' | 'resultValue2' | 'resultValue2Display'>>
  /** A custom scan's own answer. */
  answer: { Id: number; name: string }
  /** The questions of the audit that the product raises. */
  audit: readonly Option[]
  tag: 0 | 1
  quantity: number
  entryQuantity: number
  /** As it stands on a sheet of products or beside a picture. */
  tile: number
  /** Whatever nobody has recorded gets these. */
  rest: { status: Status; misc: number }
  /** The user goes on from what was found to what is left; or is done with both, whatever was said of the entry. */
  exit: { isDone: boolean }
  /** A document of the visit holds the product, or doesn't any more. */
  document: DocumentLine
  noDocument: undefined
  eOrder: undefined
  noEOrder: undefined
  /** What stands there now stood there before. */
  entry: undefined
  /** A rack more or less on which the product lacks, or has no tag. */
  lacking: 1 | -1
  untagged: 1 | -1
}

export type Change = Partial<RecordedFields>
type Rule<Entry> = (line: ScanLine, entry: Entry, mode: ScanMode) => Change

const exitStatus = ({ Id, code }: Status): Change => ({ resultValue: Id, resultValueDisplay: code })
const entryStatus = ({ Id, code }: Status): Change => ({ resultValue2: Id, resultValue2Display: code })
export const tagName = (tag: number): string => Lang.trans(tag ? 'Yes' : 'No')
const tagged = (tag: number): Change => ({ miscValue: tag, miscValueDisplay: tagName(tag) })
const counted = (quantity: number): Change => ({ miscValue: quantity, miscValueDisplay: String(quantity) })

const isAbsent = (Id: number, code: string): boolean => ['', 'NA', 'OS'].includes(code) || Id === statusId.void

/** How the product stands by now: until somebody has looked again, as it did on entry. */
export const known = ({ resultValue, resultValueDisplay, resultValue2, resultValue2Display }: ScanLine): Status =>
  resultValue === statusId.pending
    ? { Id: resultValue2, code: resultValue2Display }
    : { Id: resultValue, code: resultValueDisplay }

const isThere = ({ Id, code }: Status): boolean => !isAbsent(Id, code) && Id !== statusId.eOrder

/** An invoice bills what was counted: of a product that nobody has found that is nothing. */
export const isFound = (now: Status): boolean => isThere(now) && now.Id !== statusId.notScanned

/** The product was on the shelf at one of the last visits, or is now. */
export function wasThere(line: ScanLine): boolean {
  const now = known(line)
  const earlier = ([1, 2, 3] as const).some((n) => !isAbsent(line[`resultValueH${n}`], line[`resultValueDisplayH${n}`]))
  return earlier || (isThere(now) && now.code !== 'CI')
}

const restock = { Id: statusId.restock, code: 'RS' }
const cutIn = { Id: statusId.cutIn, code: 'CI' }

/** What was there when the user came, against what stands there now. */
function ofRack({ miscValue, miscValue2, resultValue2, resultValue2Display }: ScanLine): Change {
  const [exit, entry] = [Number(miscValue), Number(miscValue2)]
  const wasMissing = resultValue2 === statusId.void || resultValue2 === statusId.pending
  if (exit === entry)
    return resultValue2 === statusId.pending ? {} : exitStatus({ Id: resultValue2, code: resultValue2Display })
  if (exit > entry && !wasMissing) return exitStatus(restock)
  if (exit === 0) return exitStatus({ Id: statusId.void, code: 'VO' })
  return exit > 0 && wasMissing ? exitStatus(cutIn) : {}
}

/** The status that follows from the quantities. */
function restocked(line: ScanLine, { type, company, hasTags }: ScanMode): Change {
  if (type === activityType.rackScan) return ofRack(line)
  if (company === 'grocery') {
    if (!(Number(line.miscValue2) > 0)) return {}
    if (known(line).Id === statusId.outOfStock) return exitStatus({ Id: statusId.restockOfOther, code: 'SOO' })
    return known(line).Id === statusId.void ? exitStatus({ Id: statusId.restockOfInStock, code: 'SOV' }) : {}
  }
  if (hasTags || !(Number(line.miscValue) > 0)) return {}
  if (!wasThere(line)) return exitStatus(cutIn)
  if (company !== 'cStore') return exitStatus(restock)
  return known(line).Id === statusId.inStock
    ? exitStatus({ Id: statusId.restockOfInStock, code: 'RSI' })
    : exitStatus({ Id: statusId.restockOfOther, code: 'RSO' })
}

const withRestock = (line: ScanLine, change: Change, mode: ScanMode): Change => ({
  ...change,
  ...restocked({ ...line, ...change }, mode),
})

const isPending = (value: number): boolean => value === statusId.pending

/**
 * An entry that is put right takes along what was taken over from it: on exit hardly anything can be picked, and a
 * product that lacks would never be ordered. A rack takes it over at once, since nobody has to turn to the exit there.
 */
const found: Rule<Status> = ({ resultValue, resultValue2 }, status, { type, isEntry }) => {
  if (!isEntry) return exitStatus(status)
  const isTakenOver = isPending(resultValue) ? type === activityType.rackAuthorization : resultValue === resultValue2
  return { ...entryStatus(status), ...(isTakenOver && exitStatus(status)) }
}

/** The longest answer that a line has room for. */
const ROOM = 4

const rules: { [Kind in keyof ScanEntries]: Rule<ScanEntries[Kind]> } = {
  status: (line, status, mode) => {
    const change = found(line, status, mode)
    return mode.hasTags ? change : withRestock(line, change, mode)
  },
  barcode: found,
  cleared: (line, _, mode) => found(line, pending, mode),
  alike: (_, said) => said,
  audit: (_, questions) => auditAnswer(questions),
  answer: (_, { Id, name }) => exitStatus({ Id, code: name.length > ROOM ? name.slice(0, ROOM - 1) : name }),
  // What the entry column shows of a rack is its own.
  tag: (_, tag, { type, isEntry }) =>
    isEntry && type === activityType.rackScan ? { miscValue2: String(tag) } : tagged(tag),
  quantity: (line, quantity, mode) => withRestock(line, counted(quantity), mode),
  // Whoever has counted a product has found it: marked with the rest, it would be void.
  entryQuantity: ({ resultValue2 }, quantity) => ({
    miscValue2: String(quantity),
    ...(quantity > 0 && isPending(resultValue2) && entryStatus({ Id: statusId.inStock, code: 'IS' })),
  }),
  tile: (line, quantity, mode) => {
    if (mode.company === 'grocery') return withRestock(line, { miscValue2: String(quantity) }, mode)
    // A tag turns with every tap.
    if (mode.hasTags) return tagged(quantity % 2)
    return quantity > 0 ? withRestock(line, counted(quantity), mode) : { ...counted(0), ...exitStatus(pending) }
  },
  rest: (line, { status, misc }, { type, isEntry, hasTags }) => {
    const change: Change = {
      ...(!isEntry && isPending(line.resultValue) && exitStatus(status)),
      ...(isPending(line.resultValue2) && entryStatus(status)),
    }
    const marked = { ...line, ...change }
    const entry = { Id: marked.resultValue2, code: marked.resultValue2Display }
    const lacks = (count: string | number, now: Status): boolean =>
      misc >= 0 && count === '' && (hasTags || isFound(now))
    // The entry of a rack has a count of its own, which the exit takes over.
    const isRack = type === activityType.rackScan
    const before = isRack && lacks(line.miscValue2, entry) ? String(misc) : line.miscValue2
    const left = isRack && before !== '' ? Number(before) : misc
    return {
      ...change,
      ...(before !== line.miscValue2 && { miscValue2: before }),
      ...(!(isRack && isEntry) && lacks(line.miscValue, known(marked)) && (hasTags ? tagged : counted)(left)),
    }
  },
  exit: (line, { isDone }, { type, hasTags }) => {
    const isFound = !isPending(line.resultValue2)
    if (!isFound && !isDone) return {}
    const isCounted = type === activityType.rackScan && line.miscValue === '' && line.miscValue2 !== ''
    return {
      ...(isFound &&
        isPending(line.resultValue) &&
        exitStatus({ Id: line.resultValue2, code: line.resultValue2Display })),
      ...(isCounted && (hasTags ? tagged : counted)(Number(line.miscValue2))),
    }
  },
  document: (line, { qty, qtyDisp, isUnits }, mode) => {
    const quantity: Change =
      mode.company === 'grocery' && mode.hasTags
        ? { miscValue2: String(qty) }
        : { miscValue2: String(qty), miscValue: isUnits ? 1 : qty, miscValueDisplay: qtyDisp }
    return known(line).Id === statusId.inStock ? quantity : withRestock(line, quantity, mode)
  },
  // What the user has counted without a document stays.
  noDocument: (line, _, { company, hasTags }) => {
    if (!(Number(line.miscValue2) > 0)) return {}
    return { miscValue2: '0', ...exitStatus(pending), ...(!(company === 'grocery' && hasTags) && counted(0)) }
  },
  eOrder: (line) => {
    const { Id } = known(line)
    return isPending(Id) || Id === statusId.void ? exitStatus({ Id: statusId.eOrder, code: 'EO' }) : {}
  },
  noEOrder: ({ resultValue }) => (resultValue === statusId.eOrder ? exitStatus({ Id: statusId.void, code: 'VO' }) : {}),
  entry: ({ resultValue, resultValueDisplay }) => entryStatus({ Id: resultValue, code: resultValueDisplay }),
  lacking: ({ resultValue }, step) => {
    if (step < 0) return resultValue === statusId.outOfStock ? exitStatus(pending) : {}
    const isThere = isPending(resultValue) || resultValue === statusId.inStock
    return isThere ? exitStatus({ Id: statusId.outOfStock, code: 'OS' }) : {}
  },
  untagged: ({ miscValue }, step) => {
    if (step < 0) return miscValue === 0 ? { miscValue: '', miscValueDisplay: '' } : {}
    return miscValue === 0 ? {} : tagged(0)
  },
}

/** What an entry does to a line. Nothing else changes one. */
export const changeOf = <Kind extends keyof ScanEntries>(
  line: ScanLine,
  kind: Kind,
  entry: ScanEntries[Kind],
  mode: ScanMode,
): Change => rules[kind](line, entry, mode)
