import { lastSyncKeys, NEVER } from '../database/lastSync'
import { firstOf } from '../framework/firstOf'

export interface LogLine {
  text: string
  /** Progress makes way for the next line, so that a log stays short however much there is to fetch. */
  kind: 'header' | 'line' | 'progress' | 'error'
  /** The office wasn't reached: a better connection helps. */
  isUnreached?: true
}

/** Where a log takes its next line. */
export const placeOfNext = (log: LogLine[]): number => (log.at(-1)?.kind === 'progress' ? log.length - 1 : log.length)

/** The setting that says that a refresh is due: it outlives a restart in the middle. */
export const REFRESHING = 'isDBRefresh'

/** With these settings the next run asks for everything. */
export const neverSynchronised: Record<string, string> = Object.fromEntries(lastSyncKeys.map((key) => [key, NEVER]))

/** With these it also replaces what is there. */
export const refreshDue: Record<string, string> = { ...neverSynchronised, [REFRESHING]: 'true' }

/** The state of the synchronisation that is going on. */
export const syncRun = {
  writeLine: undefined as ((line: LogLine) => void) | undefined,
  /** Called off when the user stops the run. */
  end: new AbortController(),
  /** For what may break off: its own signal, or the end of the run. */
  endedBy: (signal?: AbortSignal): AbortSignal => firstOf(syncRun.end.signal, signal),
  /** A sign of life from the job that is going on: only silence ends it. */
  heard: (): void => {},
  /** So many requests in a row were met with silence. */
  unanswered: 0,
  /** The last request broke off: the line may be gone. */
  hasBrokenOff: false,
  /** Records that were sent and not answered, by table and id: the office may have them. */
  unheard: new Set<string>(),
  /** Why the run went no further. */
  whyEnded: '',
  /** Some step of the run failed. */
  importError: false,
  /** Everything is fetched anew; what the office no longer knows goes. */
  isDBRefresh: false,
  /** The run has asked for areas as a whole, and not only sent records or fetched a customer's history. */
  fetchedAreas: false,
  /** The areas that it has brought whole. */
  complete: new Set<string>(),
  /** Files that are here already are fetched once more. */
  fetchesFilesAgain: false,
  updatedItems: false,
  changedCustomers: false,
  /** Movements of the stock that an ordinary run brought, until the user is told. */
  newMovements: [] as number[],

  header: (text: string): void => syncRun.writeLine?.({ text, kind: 'header' }),
  log: (text: string): void => syncRun.writeLine?.({ text, kind: 'line' }),
  progress: (text: string): void => syncRun.writeLine?.({ text, kind: 'progress' }),
  fail(text: string, isUnreached?: true): void {
    syncRun.importError = true
    syncRun.writeLine?.({ text, kind: 'error', isUnreached })
  },
}
