import { config } from '../../config'
import { GetSetting, SaveSetting } from '../../database/settings'
import { keepOwnDocuments } from '../../device/documents'
import { isAppLocal } from '../../device/features'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { confirm, Loading, LoadingDone } from '../../ui'
import { lossWarning, NewDB, wipe } from '../syncSetup'
import { askCompany, saveCompany } from './companyConfig'
import { forgottenSettings } from './login'

/** "04711" is 4711. */
const plain = (number: string): string => number.replace(/^0+(?=\d)/, '')

/**
 * Makes the device work for another company, which starts with an empty database. False when the user would rather keep
 * the old one. A number that the central service doesn't know rejects, and changes nothing.
 */
export async function accountIdChange(typed: string): Promise<boolean> {
  const newAccountId = plain(typed)
  Loading(Lang.trans('Updating'))
  try {
    const company = await askCompany(newAccountId)
    if (newAccountId !== plain(GetSetting('cAccountId'))) {
      const loss = await lossWarning()
      const question = fill(Lang.trans('set_msg_1'), newAccountId)
      if ((loss || !NewDB()) && !(await confirm('final', Lang.trans('Warning'), loss + question))) return false
      Loading(Lang.trans('Updating'))
      const own: Record<string, string> = config.accounts.morv.includes(newAccountId) ? { DefaultOrderQty: '6' } : {}
      await wipe('0', { ...forgottenSettings(), validLogin: '', cAccountId: newAccountId, ...company, ...own })
      if (isAppLocal()) await keepOwnDocuments()
    }
    await SaveSetting('cAccountId', newAccountId)
    await saveCompany(company)
    return true
  } finally {
    LoadingDone()
  }
}
