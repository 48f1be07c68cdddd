import { handleRequest } from '../../framework/commands'
import { Lang } from '../../lang/lang'
import { confirm } from '../../ui'

/** What notes and the call log have in common while they are written. */

export const confirmDrop = (): Promise<boolean> => confirm('final', Lang.trans('Warning'), Lang.trans('drop_note'))

/** Written on the screen of a customer, it comes back after a reload without that screen. */
export async function titleWithName({ title, cAccountId }: { title: string; cAccountId: number }): Promise<string> {
  const customer = await handleRequest('getCustomerDetails', { key: cAccountId, active: 'any' })
  return customer?.name && !title.endsWith(customer.name) ? `${title} – ${customer.name}` : title
}
