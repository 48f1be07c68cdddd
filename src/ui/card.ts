import type { JSX } from 'solid-js'
import type { Scans } from './scans'

/** A screen. It is built once and kept; the shell shows and hides it. */
export interface Card {
  /** Also the id of its element. */
  id: string
  view: () => JSX.Element
  /** Resets the screen's state before its first `await`: an opener sets its callback right after the switch. */
  onShow?: () => unknown
  onHide?: () => void
  /**
   * Who takes what is scanned, wherever the cursor is; "refused" where lines are counted or edited without it. On other
   * screens, and when refused, a code is text in a text field, and never does anything else.
   */
  scans?: () => Scans
  /** Asks for what the screen will show first, while nobody waits: a database is slow only at its first look. */
  readAhead?: () => Promise<unknown>
}
