import type { Contact } from '../../database/models'
import { OPTIONS_FROM } from '../customFields/fieldCodes'

type Customer = Pick<Contact, 'custom'> | null

/** What a customer's record holds in one of the company's own fields. */
export const getCustomFieldValue = (field: number, customer: Customer): string =>
  customer?.custom.find(({ Id }) => Id === field)?.value ?? ''

/** Whether the customer has this option, as a printed form's 1 or 0; `otherwise` when nothing was ever chosen. */
export function convertCustomFieldOption(
  field: number, option: string, otherwise: string, customer: Customer,
): number | string {
  const chosen = customer?.custom.find(({ Id }) => Id === field + OPTIONS_FROM)
  return chosen ? Number(chosen.value === option) : otherwise
}
