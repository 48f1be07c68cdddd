import { batch } from 'solid-js'
import { createStore, unwrap } from 'solid-js/store'
import { withBarcode } from '../../database/barcodes'
import { bGetSetting } from '../../database/settings'
import { playAudio, playNumber, playScan } from '../../device/sounds'
import { roundMoney } from '../../framework/values'

/** A line of an order to pick or of an invoice to load. */
export interface CountLine {
  /** The office's number of the line, and the status that it wants back with it. */
  lineId: number
  lineStatusId: number
  documentId: number
  cItemId: number
  itemCode: string
  upcCode: string
  itemName: string
  packSize: number
  unitTypeCode: string
  quantity: number
  /** A further quantity of the office's own. */
  quantitySnt: string
  /** What was counted so far. */
  qtySent: number
  grossWeight: number
  location: string
  cStatusId: number
  /** 1 once it was counted on this device. */
  SyncFlag: number
}

/** What lines said when the work on them began; those that are missing said 0. */
export type FirstCounts = Partial<Record<number, number>>

const countsOf = (lines: CountLine[]): FirstCounts =>
  Object.fromEntries(lines.filter(({ qtySent }) => qtySent).map(({ lineId, qtySent }) => [lineId, qtySent]))

const [UNTOUCHED, COUNTED] = [1, 2]

/** What the icon at the end of a line says. */
export function stateOf({
  cStatusId, qtySent, quantity,
}: CountLine): 'untouched' | 'short' | 'over' | 'complete' | undefined {
  if (cStatusId === UNTOUCHED) return 'untouched'
  if (cStatusId !== COUNTED) return undefined
  if (qtySent === quantity) return 'complete'
  return qtySent < quantity ? 'short' : 'over'
}

const isDiffering = ({ qtySent, quantity }: CountLine): boolean => qtySent !== quantity

interface Ways {
  /** Taps sound like scans. */
  soundsOnTaps: boolean
  changed: (line: CountLine) => void
}

/** Counts lines by scans and taps: the same for whoever picks and whoever loads. */
export function createCounting({ soundsOnTaps, changed }: Ways) {
  const [list, setList] = createStore({
    lines: [] as CountLine[],
    /** What was counted since the list was opened, less what was taken back. */
    total: 0,
    weight: 0,
    /** The number of the line that the last scan or step has reached; 0 for none. */
    current: 0,
    /** How often one was reached: also the same line wants to be seen again. */
    reached: 0,
  })
  /** The line that was reached or counted last. */
  let standsAt = 0
  function reach({ lineId }: CountLine): void {
    standsAt = lineId
    setList(({ reached }) => ({ current: lineId, reached: reached + 1 }))
  }

  let first: FirstCounts = {}
  const firstCount = ({ lineId }: CountLine): number => first[lineId] ?? 0

  /** Work that goes on brings its first counts along, since the total is its own, and the line where it was left. */
  function load(lines: CountLine[], firstCounts = countsOf(lines), current = 0): void {
    first = firstCounts
    standsAt = current
    const sum = (valueOf: (line: CountLine) => number): number =>
      lines.reduce((total, line) => total + (line.qtySent - firstCount(line)) * valueOf(line), 0)
    setList(({ reached }) => ({
      lines, total: roundMoney(sum(() => 1), 4), weight: sum(({ grossWeight }) => grossWeight), current,
      reached: reached + 1,
    }))
  }

  function sound(count: number, wanted: number): void {
    if (bGetSetting('ScannerNumberVoice')) playNumber(count, wanted)
    else playScan()
  }

  const placeOf = (wanted: number): number => unwrap(list.lines).findIndex(({ lineId }) => lineId === wanted)

  function count({ lineId }: CountLine, change: 1 | -1, isScan = false): void {
    const place = placeOf(lineId)
    const { qtySent, quantity, grossWeight } = list.lines[place]
    const next = roundMoney(qtySent + change, 4)
    if (next < 0) return
    standsAt = lineId
    batch(() => {
      setList({ total: list.total + change, weight: list.weight + change * grossWeight })
      setList('lines', place, { qtySent: next, cStatusId: COUNTED, SyncFlag: 1 })
    })
    if (isScan || soundsOnTaps) sound(next, quantity)
    changed(unwrap(list.lines[place]))
  }

  /** Several documents may hold the same product: what one has in full goes to the next one, or each gets too much. */
  function scan(code: string): void {
    if (!code) return
    const alike = withBarcode(unwrap(list.lines), code, ({ upcCode }) => upcCode)
    if (!alike.length) return playScan(true)
    const line = alike.find(({ qtySent, quantity }) => qtySent < quantity) ?? alike[0]
    count(line, 1, true)
    reach(line)
  }

  function next(): void {
    const following = list.lines[placeOf(list.current) + 1]
    if (following) reach(following)
    else if (list.lines.length) void playAudio('endOfList')
  }

  /** From the current one on, so that each can be seen in turn. */
  function showDiffering(): void {
    const { lines } = list
    const line = [...lines.slice(placeOf(list.current) + 1), ...lines].find(isDiffering)
    if (line) reach(line)
  }

  return {
    list, load, count, scan, next, showDiffering,
    /** Where whoever counts goes on after a closed page. */
    standsAt: (): number => standsAt,
    /** Whose a line is matters only then. */
    isOfSeveral: (): boolean => new Set(unwrap(list.lines).map(({ documentId }) => documentId)).size > 1,
    copy: (): CountLine[] => structuredClone(unwrap(list.lines)),
    firstCount, firstCounts: (): FirstCounts => first,
    /**
     * Whether there is anything to send: whatever was counted before the page was closed counts as well, and so does
     * what was loaded once and isn't there any more.
     */
    hasGoods: (): boolean => list.lines.some(({ SyncFlag }) => SyncFlag === 1) &&
      (list.total !== 0 || list.lines.some(({ qtySent }) => qtySent > 0)),
    isComplete: (): boolean => !list.lines.some(isDiffering),
  }
}

export type Counting = ReturnType<typeof createCounting>
