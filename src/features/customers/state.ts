import { createSignal } from 'solid-js'
import { contactType } from '../../database/accountCodes'
import type { Contact } from '../../database/models'
import type { CustomFilter } from '../customFields/customFilter'

const [picker, setPicker] = createSignal<((picked: Contact) => void) | null>(null)
const [selected, setSelected] = createSignal<Contact | number[] | null>(null)

/** What customer screens share with the screens that pick customers through them. */
export const customers = {
  /** Whom the list shows; a screen that picks a vendor sets it before it opens the list. */
  cContactTypeId: contactType.customer as number,
  customCustFilter: [] as CustomFilter[],
  /** Set after opening the list, for picking several customers. The list shows the way back while it is set. */
  get selectedCustomersFn() { return picker() },
  set selectedCustomersFn(onPick) { setPicker(() => onPick) },
  /** The account picked last for another screen, or the ids of several. The customer in hand is `accountInHand`. */
  get selectedAccount() { return selected() },
  set selectedAccount(account) { setSelected(() => account) },
}

/** The accounts that are marked in the list while another screen picks several: it says with which ones that begins. */
export function pickedAccounts(): number[] {
  const picked = customers.selectedAccount
  return customers.selectedCustomersFn && Array.isArray(picked) ? picked : []
}
