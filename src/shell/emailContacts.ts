import { handleRequest } from '../framework/commands'
import { Lang } from '../lang/lang'
import { createRequests, listgeneralOptions } from '../ui'

const { ask } = createRequests()

/** Offers the customers' e-mail addresses; nothing when none was chosen. */
export async function showEmailContacts(): Promise<string | undefined> {
  const contacts = await ask(() => handleRequest('searchContactseMails'))
  // The name ends with the address already.
  const chosen = await listgeneralOptions({
    title: Lang.trans('Contacts'), options: contacts.map(({ Id, name }) => ({ Id, name })),
  })
  return Array.isArray(chosen) ? contacts.find(({ Id }) => Id === chosen[0].Id)?.code : undefined
}
