import { bGetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { Lang } from '../../lang/lang'
import { listgeneralOptions } from '../../ui'

/** Companies that list parent accounts only ship to one of their shops. Nothing when the user chooses none. */
export async function chooseShipTo(cAccountId: number): Promise<number | undefined> {
  const shops = bGetSetting('ShowParentAccountsOnly') ? await handleRequest('getChildAccounts', { cAccountId }) : []
  if (shops.length < 2) return cAccountId
  const chosen = await listgeneralOptions({ title: Lang.trans('Select Shipping Address'), options: shops })
  return Array.isArray(chosen) ? chosen[0].Id : undefined
}
