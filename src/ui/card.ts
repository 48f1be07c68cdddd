import type { JSX } from 'solid-js'

/** A screen. It is built once and kept; the shell shows and hides it. */
export interface Card {
  /** Also the id of its element. */
  id: string
  view: () => JSX.Element
  /** Resets the screen's state before its first `await`: an opener sets its callback right after the switch. */
  onShow?: () => unknown
  onHide?: () => void
  /** Asks for what the screen will show first, while nobody waits: a database is slow only at its first look. */
  readAhead?: () => Promise<unknown>
}
