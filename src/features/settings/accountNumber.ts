import { createSignal } from 'solid-js'
import { GetSetting } from '../../database/settings'
import { ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { accountIdChange } from '../../sync/login/accountChange'
import { tell } from '../../ui'

/** The company that this device works for. */
export function createAccountNumber() {
  const [number, enter] = createSignal('')
  const showStored = (): void => void enter(GetSetting('cAccountId'))

  /** The same number once more only fetches what the central service knows of the company. */
  async function saveAccountNumber(): Promise<void> {
    const wanted = number().trim()
    if (!/^\d+$/.test(wanted) || !Number(wanted)) return tell(Lang.trans('Warning'), Lang.trans('wel_msg5'))
    const isChanged = await accountIdChange(wanted)
    showStored()
    if (isChanged) await tell(Lang.trans('Done'), 'Account Updated.')
  }

  function activate(): void {
    showStored()
    ZORRovo.Main!.showSecondButton(Lang.trans('Save'), saveAccountNumber)
  }

  return { number, enter, saveAccountNumber, activate }
}

export type AccountNumber = ReturnType<typeof createAccountNumber>
