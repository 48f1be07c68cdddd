import type { Product } from '../database/models'
import type { Card } from '../ui/card'

type Slot = (() => unknown) | null

/** What screens share through the shell for as long as the page lives. */
export const shell = {
  /** Handlers of the toolbar's buttons; the screen that owns the card on show installs them. */
  secondButtonEvt: null as Slot,
  thirdButtonEvt: null as Slot,
  fourthButtonEvt: null as Slot,
  secondIconButtonEvt: null as Slot,
  /** Continues a pick made on behalf of another screen; set, a list hands its pick over instead of opening it. */
  callbackfn: null as ((product?: Product) => unknown) | null,
  callbackorderfn: null as Slot,
  /** Installed by the task editor: true when changes are unsaved; it then asks the user itself. */
  pendingTaskSave: null as (() => boolean) | null,
  /** Installed by the call screen: true when the open call may be left. */
  isActivitySaved: null as ((card: Card | undefined, title: string) => boolean) | null,
  /** Installed by the order screen: runs the continuation once the open document is saved or given up. */
  isOrderSaved: null as ((title: string, next: () => void) => boolean) | null,
  /** The user is a customer's own user and sees a reduced app. */
  isPLOV: false,
}

/** Goes on once the open document may be left. The order screen, where there is one, does that itself: never do it twice. */
export function leaveOrder(title: string, next: () => void): void {
  if (shell.isOrderSaved) shell.isOrderSaved(title, next)
  else next()
}
