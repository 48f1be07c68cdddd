import type { JSX } from 'solid-js'
import type { RecordStore } from '../../database/recordStore'
import { buildOnFirstUse, type ScreensOf } from '../../framework/zorRovo'
import type { ListedNote } from './noteData'

export interface Question {
  title: string
  /** What stands there so far. */
  text?: string
  /** What an earlier page has kept of a new text. */
  typed?: string
  /** Gets the text while it is written, since the page may go before it is saved; the old one where it is given up. */
  keep: (text: string) => unknown
}

export interface Notes {
  NotesStore: RecordStore<ListedNote>
  /** The notes and call log of the customer on show; the screen that shows the customer places it once. */
  NotesList: () => JSX.Element
  /** Makes an account the one whose notes are listed and written, and lists them. */
  showNotes(cAccountId: number): Promise<void>
  /** Opens the editor for a new note of that account. */
  newNote(): void
  /** Asks for a longer text; null when the user cancels. */
  askNote(question: Question): Promise<string | null>
  /** Shows the note that was being written when the last page went away. */
  resume(): Promise<void>
}

export interface LogVisit {
  /** Logs a visit to the account whose notes are shown, or opens the one that was logged at this time. */
  initLogStatus(entryId: number, note?: string, reasonId?: number, LogDate?: string | null): Promise<void>
  /** Whether the office has the account's visit of today: it can't be logged again. */
  isClosed(cAccountId: number): Promise<boolean>
  /** Shows the entry that was being written when the last page went away. */
  resume(): Promise<void>
}

const screens = buildOnFirstUse({
  Notes: async (): Promise<Notes> => (await import('./frmNotes')).frmNotes(),
  LogVisit: async (): Promise<LogVisit> => (await import('./frmLogs')).frmLogs(),
})
declare module '../../framework/zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
