import { handleRequest } from '../../framework/commands'
import { ZORRovo } from '../../framework/zorRovo'

/** The account whose card is on the screen; at home the one that was shown last. 0 for none. */
export const accountInHand = (): number => ZORRovo.Main?.whose() ?? 0

/** The chain that an account belongs to; 0 for none. */
export async function chainOf(cAccountId: number): Promise<number> {
  const account = cAccountId && (await handleRequest('getCustomerDetails', { key: cAccountId, active: 'any' }))
  return Number(account && account.parentId) || 0
}
