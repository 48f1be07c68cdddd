import { createSignal, type Accessor } from 'solid-js'

/** A list of records that screens show; whoever reads `records` in a view follows its changes. */
export class RecordStore<T> {
  private readonly read: Accessor<T[]>
  private readonly setRecords: (records: T[]) => void

  /** A sorted store sorts again each time it is loaded. */
  constructor(private readonly order?: (a: T, b: T) => number) {
    const [records, setRecords] = createSignal<T[]>([])
    this.read = records
    this.setRecords = (value) => void setRecords(() => value)
  }

  get records(): T[] {
    return this.read()
  }

  get count(): number {
    return this.records.length
  }

  load(records: T[]): void {
    this.setRecords(this.order ? records.toSorted(this.order) : records)
  }

  clear(): void {
    this.load([])
  }
}

/** Values are compared as they are held, texts as texts. */
export const by =
  <T>(field: keyof T, descending = false) =>
  (a: T, b: T): number => {
    const order = a[field] === b[field] ? 0 : a[field] < b[field] ? -1 : 1
    return descending ? -order : order
  }
