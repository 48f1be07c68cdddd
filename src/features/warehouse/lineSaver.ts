import { reportProblem } from '../../framework/problems'
import { createTurns } from '../../framework/turns'
import type { CountLine } from './counting'

/** Where counts are kept besides the copy of the work, line by line. */
export interface LineStore {
  save: (lines: CountLine[]) => Promise<unknown>
  read: (ids: number[]) => Promise<CountLine[]>
  drop: (ids: number[]) => Promise<unknown>
}

/** A page that is killed takes along what was counted since then, and nobody counts again what stands in the box. */
const SAVED_AFTER = 250

/** Stores what is counted, soon after it was. */
export function createLineSaver(store?: LineStore) {
  const { inTurn } = createTurns()
  let unsaved = new Map<number, CountLine>()
  let clock: ReturnType<typeof setTimeout> | undefined

  function takeUnsaved(): CountLine[] {
    clearTimeout(clock)
    clock = undefined
    const lines = [...unsaved.values()]
    unsaved = new Map()
    return lines
  }

  /**
   * Stores what was counted since the last time. In turn: whoever fulfils right then waits for
   * the save before, and sends again what it couldn't store.
   */
  const saveLines = (): Promise<void> => inTurn(async () => {
    const lines = takeUnsaved()
    if (!lines.length) return
    try {
      await store!.save(lines)
    } catch (failure) {
      unsaved = new Map([...lines.map((line) => [line.lineId, line] as const), ...unsaved])
      throw failure
    }
  })
  const storeRest = (): void => void saveLines().catch(reportProblem)

  return {
    saveLines, storeRest,
    counted(line: CountLine): void {
      if (!store) return
      unsaved.set(line.lineId, { ...line })
      // Counted from the first change on: scanners may leave no pause for many minutes.
      clock ??= setTimeout(storeRest, SAVED_AFTER)
    },
    /** The work is over, and its counts with it. */
    forgetUnsaved: (): void => void takeUnsaved(),
  }
}
