import type { Contact } from '../../../database/models'
import type { NewCustomer } from '../../documents/types'

/** What is entered of a customer, and in which order. */
export const emptyEntry: Required<NewCustomer> = {
  name: '', contact: '', address: '', address2: '', city: '', state: '', zipCode: '', country: '', phone: '', fax: '',
  email: '', terms: '', miscText: '',
}
const fields = Object.keys(emptyEntry) as (keyof NewCustomer)[]

/** A customer's entry, read back from its account. */
export const entryOf = (account: Contact): NewCustomer =>
  Object.fromEntries(fields.map((field) => [field, String(account[field] ?? '')])) as unknown as NewCustomer
