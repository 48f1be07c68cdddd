import { createSignal } from 'solid-js'
import { contactType } from '../../database/accountCodes'
import type { Contact } from '../../database/models'
import type { CustomFilter } from '../customFields/customFilter'

const [picker, setPicker] = createSignal<((picked: Contact) => void) | null>(null)

/** What customer screens share with the screens that pick customers through them. */
export const customers = {
  /** Whom the list shows; a screen that picks a vendor sets it before it opens the list. */
  cContactTypeId: contactType.customer as number,
  customCustFilter: [] as CustomFilter[],
  /** Set after opening the list, for picking several customers. The list shows the way back while it is set. */
  get selectedCustomersFn() { return picker() },
  set selectedCustomersFn(onPick) { setPicker(() => onPick) },
  /** The account picked last for another screen, or the ids of several. The customer in hand is `accountInHand`. */
  selectedAccount: null as Contact | number[] | null,
}
