import { iZOR } from '../../../database/iZOR'
import { Lang } from '../../../lang/lang'
import { checkOtherUser } from '../../../shell/loginGate'
import { warn } from '../../../ui'
import type { DocumentHeader } from '../../documents/types'
import { order } from '../document/document'

/**
 * A count restates the stock, so an inventory manager signs for it on the counter's device. Nothing when nobody does.
 */
export async function askManager(): Promise<Partial<DocumentHeader> | undefined> {
  const manager = await checkOtherUser(Lang.trans('approve_count'))
  if (!manager) return undefined
  const { userName, UserRoles, cContactId } = manager
  if (iZOR.isInventoryManager(UserRoles)) {
    return {
      Memo: `${Lang.label('Approved_By')} ${userName}\n${order.orderReq.Memo ?? ''}`, misc2Id: Number(cContactId),
    }
  }
  await warn(Lang.trans('gen_msg_49'))
  return askManager()
}
