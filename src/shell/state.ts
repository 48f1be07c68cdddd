import type { Product } from '../database/models'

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
  /** The user is a customer's own user and sees a reduced app. */
  isPLOV: false,
}
