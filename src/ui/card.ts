import type { JSX } from 'solid-js'
import type { Scans } from './scans'

/** What a card says of the record that it shows. */
export interface CardRecord {
  /**
   * The account that it belongs to, 0 for none: the catalog, documents and plans that are opened over it are for that
   * one. Without it, they are for that of the card beneath.
   */
  whose?: () => number
  /**
   * The way back takes the record along: what this gives shows it again, read anew where it may have changed. It is
   * called when the card was opened for another record meanwhile, before the card itself is shown.
   */
  lend: () => () => unknown
}

/** A screen. It is built once and kept; the shell shows and hides it. */
export interface Card {
  /** Also the id of its element. */
  id: string
  view: () => JSX.Element
  /**
   * The record that it shows, such as a customer. The view is built anew with each: nothing that was opened, typed,
   * marked or armed for one is there for the next.
   */
  of?: () => unknown
  /** Resets the screen's state before its first `await`: an opener sets its callback right after the switch. */
  onShow?: () => unknown
  onHide?: () => void
  record?: CardRecord
  /**
   * Who takes what is scanned, wherever the cursor is; "refused" where lines are counted or edited without it. On other
   * screens, and when refused, a code is text in a text field, and never does anything else.
   */
  scans?: () => Scans
  /** Asks for what the screen will show first, while nobody waits: a database is slow only at its first look. */
  readAhead?: () => Promise<unknown>
}

/** A card that different places open for a record. */
export interface RecordCard extends Card {
  of: () => unknown
  record: CardRecord
}
