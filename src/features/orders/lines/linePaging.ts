import { createSignal } from 'solid-js'
import type { Line } from '../../documents/types'
import { lines } from '../document/lines'

export const pagesOf = (count: number, size: number): number => (count > size ? Math.floor(count / size) + 1 : 1)

/** The first page is a line shorter than the others. */
export function linesOfPage<T>(all: readonly T[], page: number, size: number): readonly T[] {
  if (pagesOf(all.length, size) === 1) return all
  const start = (page - 1) * size
  return all.slice(Math.max(start - 1, 0), start + size - 1)
}

/** A stock count can have thousands of lines; lists show them a page at a time. */
export function createPaging(size: () => number, records = (): readonly Line[] => lines.records) {
  const [chosen, setPage] = createSignal(1)
  const totalPages = (): number => pagesOf(records().length, size())
  /** Deleted lines may have taken the last page with them. */
  const page = (): number => Math.min(chosen(), totalPages())
  return {
    page,
    totalPages,
    rows: (): readonly Line[] => linesOfPage(records(), page(), size()),
    restart: (): void => void setPage(1),
    turnPage(step: 1 | -1): void {
      const next = page() + step
      if (next >= 1 && next <= totalPages()) setPage(next)
    },
    /** Turns to the page of a line. */
    showLine(cItemXrefId: number): void {
      const place = records().findIndex((line) => line.cItemXrefId === cItemXrefId) + 1
      if (place) setPage(totalPages() === 1 ? 1 : Math.floor(place / size()) + 1)
    },
  }
}

export type Paging = ReturnType<typeof createPaging>
