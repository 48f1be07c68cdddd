import { createStore, reconcile, unwrap, type SetStoreFunction } from 'solid-js/store'
import { ZORRovo } from '../../../framework/zorRovo'
import { lineRules } from '../../documents/lineRules'
import { isFreeGoods } from '../../documents/specials'
import { lineTotal } from '../../documents/totals'
import type { Line } from '../../documents/types'
import { lineRow } from './documentColumns'

/** All that the database keeps of a line: any change of it is stored. */
const mark = (line: Line): string => JSON.stringify(lineRow(line))

/** What a customer signs for, wherever the line stands and however its discount came about. */
const contentOf = (line: Line): string =>
  JSON.stringify({ ...lineRow(line), itemlinenumber: undefined, isDiscountPicked: undefined })

/** Lines that aren't stored count down from 0. */
const lowestId = (lines: Line[], last = 0): number =>
  lines.reduce((lowest, { cItemXrefId }) => Math.min(lowest, cItemXrefId), last)

/**
 * The lines of the open document, for every list that shows them. It knows which of them the database doesn't have yet.
 */
class LineStore {
  private readonly state: { lines: Line[] }
  private readonly setState: SetStoreFunction<{ lines: Line[] }>
  /** How each stored line was last written, by its id. */
  private readonly written = new Map<number, string>()
  private lastId = 0

  constructor() {
    ;[this.state, this.setState] = createStore<{ lines: Line[] }>({ lines: [] })
  }

  get records(): Line[] {
    return this.state.lines
  }

  get count(): number {
    return this.state.lines.length
  }

  /** The highest line number given. */
  get lastNumber(): number {
    return this.records.reduce((last, { itemlinenumber }) => Math.max(last, itemlinenumber), 0)
  }

  /**
   * Of a line that isn't stored yet. Never the same one twice: a save may still be writing a line
   * that is gone from the screen.
   */
  nextId = (): number => --this.lastId

  find = (cItemXrefId: number): Line | undefined => this.records.find((line) => line.cItemXrefId === cItemXrefId)

  load(lines: Line[]): void {
    this.setState('lines', lines)
    this.lastId = lowestId(lines)
    this.written.clear()
    for (const line of lines) if (line.cItemXrefId > 0) this.written.set(line.cItemXrefId, mark(line))
  }

  clear(): void {
    this.load([])
  }

  add(line: Line): void {
    this.setState('lines', this.count, { ...line, total: lineTotal(line, lineRules()) })
  }

  change(cItemXrefId: number, change: Partial<Line>): void {
    this.setState('lines', (line) => line.cItemXrefId === cItemXrefId, (line) => ({
      ...change,
      total: lineTotal({ ...line, ...change }, lineRules()),
    }))
  }

  /** What was ordered before. */
  forgetHistory(): void {
    this.setState('lines', () => true, { qty1: '', qty2: '', H1: '', H2: '', lastprice: '' })
  }

  remove(...ids: number[]): void {
    const gone = new Set(ids)
    this.setState('lines', (lines) => lines.filter((line) => !gone.has(line.cItemXrefId)))
  }

  /**
   * For every list that shows them, and only when the user asks for it: lines stay where they are while somebody works
   * on them. What a special gives comes and goes with its product, and stays below it.
   */
  sort(order: (a: Line, b: Line) => number): void {
    this.setState('lines', (lines) => {
      const free = lines.filter(isFreeGoods)
      const sorted = lines.filter((line) => !isFreeGoods(line)).toSorted(order)
      const all = sorted.flatMap((line) => {
        const own = free.findIndex(({ cItemId }) => cItemId === line.cItemId)
        return own < 0 ? [line] : [line, ...free.splice(own, 1)]
      })
      return [...all, ...free]
    })
  }

  /**
   * Replaces the lines and keeps what is known of the database: what specials do to prices is written with the rest.
   */
  replace(lines: Line[]): void {
    const rules = lineRules()
    this.lastId = lowestId(lines, this.lastId)
    this.setState('lines', reconcile(lines.map((line) => ({
      ...line, total: lineTotal(line, rules),
    })), { key: 'cItemXrefId' }))
  }

  /**
   * The lines as they are now. Unwrapped at once, because the store makes each line that is
   * read through it one to watch.
   */
  copy = (): Line[] => unwrap(this.records).map((line) => ({ ...line }))

  /** What the next save has to write: copies, since users may go on typing while it runs. */
  changes(): { added: Line[]; changed: Line[]; removed: number[] } {
    const lines = this.copy()
    const present = new Set(lines.map((line) => line.cItemXrefId))
    return {
      added: lines.filter((line) => line.cItemXrefId <= 0),
      changed: lines.filter((line) => line.cItemXrefId > 0 && this.written.get(line.cItemXrefId) !== mark(line)),
      removed: [...this.written.keys()].filter((id) => !present.has(id)),
    }
  }

  /** All that the lines say, however they stand. Those of a template that nobody has filled say nothing. */
  get content(): string {
    return this.records.filter(({ qty }) => qty).map(contentOf).toSorted().join('\n')
  }

  /** Whether the database has other lines. */
  get isChanged(): boolean {
    return Object.values(this.changes()).some((lines) => lines.length > 0)
  }

  /** After a save: the ids of the new lines, and no line counts as changed that hasn't been touched since. */
  stored(changed: Line[], added: Map<number, Line>, removed: number[]): void {
    for (const id of removed) this.written.delete(id)
    for (const line of changed) this.written.set(line.cItemXrefId, mark(line))
    for (const [id, line] of added) {
      this.written.set(id, mark(line))
      this.setState('lines', (shown) => shown.cItemXrefId === line.cItemXrefId, 'cItemXrefId', id)
    }
  }
}

export const lines = new LineStore()

declare module '../../../framework/zorRovo' { interface Members { ItemXrefStore: LineStore } }
ZORRovo.ItemXrefStore = lines
