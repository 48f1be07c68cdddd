import { handleRequest } from '../framework/commands'
import { Lang } from '../lang/lang'
import { createRequests, listgeneralOptions } from '../ui'

const { ask } = createRequests()

/** Adds one of the customers' e-mail addresses to those typed so far; nothing when none was chosen. */
export async function addEmailContact(typed: string): Promise<string | undefined> {
  const contacts = await ask(() => handleRequest('searchContactseMails'))
  // The name ends with the address already.
  const chosen = await listgeneralOptions({
    title: Lang.trans('Contacts'), options: contacts.map(({ Id, name }) => ({ Id, name })),
  })
  const address = Array.isArray(chosen) && contacts.find(({ Id }) => Id === chosen[0].Id)?.code
  // With a blank, after which a line may end.
  return address ? [typed, address].filter(Boolean).join('; ') : undefined
}
