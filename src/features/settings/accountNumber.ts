import { createSignal } from 'solid-js'
import { GetSetting } from '../../database/settings'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { accountIdChange } from '../../sync/login/accountChange'
import { tell, warn } from '../../ui'

/** The company that this device works for. `refresh` shows what else may have changed with it. */
export function createAccountNumber(refresh = (): void => {}) {
  const [number, enter] = createSignal('')
  function showStored(): void {
    enter(GetSetting('cAccountId'))
    refresh()
  }

  /** The same number once more only fetches what the central service knows of the company. */
  async function saveAccountNumber(): Promise<void> {
    const wanted = number().trim()
    if (!/^\d+$/.test(wanted) || !Number(wanted)) return warn(Lang.trans('wel_msg5'))
    const isChanged = await accountIdChange(wanted)
    showStored()
    if (isChanged) await tell(Lang.trans('Done'), Lang.trans('account_updated'))
  }

  function activate(): void {
    showStored()
    main().showSecondButton(Lang.trans('Save'), saveAccountNumber)
  }

  return { number, enter, saveAccountNumber, activate }
}

export type AccountNumber = ReturnType<typeof createAccountNumber>
