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
  callbackfn: null as Slot,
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
