import { createStore } from 'solid-js/store'
import { config } from '../../config'
import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { device, isZOR } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { keyPad, warn, wordsFor } from '../../ui'
import { NewDB } from '../syncSetup'
import { accountIdChange } from './accountChange'

const pages = ['welcome', 'account', 'template', 'inventory', 'keypad', 'final'] as const
export type Page = (typeof pages)[number]

const toggles = ['OrderShowTemplate', 'CheckInventory', 'KeyPadEnabled'] as const
export type Toggle = (typeof toggles)[number]

/** So long the demo's login stands there before the wizard can be left. */
const READING_TIME = 2000

/** The first-run set-up: from nothing to the first synchronisation. */
export function createWelcome(startFirstSync: () => Promise<void>) {
  const [wizard, setWizard] = createStore({
    shown: false,
    page: 'welcome' as Page,
    newAccountId: '',
    isDemo: false,
    mayFinish: true,
    on: { OrderShowTemplate: false, CheckInventory: false, KeyPadEnabled: false } as Record<Toggle, boolean>,
  })

  function saveCheckBoxSetting(key: Toggle, ticked: boolean): void {
    void SaveSetting(key, String(ticked))
    if (key === 'KeyPadEnabled') keyPad[ticked ? 'enable' : 'disable']()
    setWizard('on', key, ticked)
  }

  /** On a device that is already at work, what its user has chosen stays. */
  function suggest(key: Toggle, ticked: boolean): void {
    if (NewDB()) saveCheckBoxSetting(key, ticked)
  }

  /** What a page suggests when its turn comes; false leaves it out. */
  const prepare: Partial<Record<Page, () => boolean>> = {
    template() {
      const hasTemplates = iZOR.showOrderCustomerTitle()
      if (hasTemplates) suggest('OrderShowTemplate', true)
      return !hasTemplates
    },
    inventory() {
      if (iZOR.checkAllItemsDups()) {
        suggest('CheckInventory', true)
        if (NewDB()) void SaveSetting('ShowInventory', 'true')
      }
      if (!isZOR) suggest('CheckInventory', false)
      return isZOR
    },
    keypad() {
      if (device.platform !== 'android') suggest('KeyPadEnabled', true)
      return device.platform !== 'android'
    },
    final() {
      const isDemo = GetSetting('cAccountId') === config.sampleAccount.cAccountId
      setWizard({ isDemo, mayFinish: !isDemo })
      if (isDemo) setTimeout(() => setWizard({ mayFinish: true }), READING_TIME)
      return true
    },
  }

  function turnPage(): void {
    const rest = pages.slice(pages.indexOf(wizard.page) + 1)
    setWizard({ page: rest.find((page) => prepare[page]?.() ?? true) })
  }

  /** Goes on once the company is known; otherwise the account page stays. */
  async function setAccount(accountId: string): Promise<boolean> {
    try {
      const isSet = await accountIdChange(accountId)
      // The next step doesn't propose a declined number again.
      if (!isSet) setWizard({ newAccountId: GetSetting('cAccountId') })
      return isSet
    } catch (failure) {
      await warn(wordsFor(failure))
      return false
    }
  }

  async function leaveAccountPage(): Promise<void> {
    const accountId = wizard.newAccountId.trim() || GetSetting('cAccountId')
    if (!(Number(accountId) > 0)) return warn(Lang.trans('wel_msg5'))
    if (accountId === GetSetting('cAccountId') || (await setAccount(accountId))) turnPage()
  }

  /** Of whoever shows what the wizard may change. */
  let whenClosed = (): void => {}
  function close(): void {
    setWizard({ shown: false })
    whenClosed()
  }

  async function finish(): Promise<void> {
    localStorage.setItem('newinstall', 'no')
    close()
    if (NewDB()) await startFirstSync()
  }

  async function nextStep(): Promise<void> {
    if (wizard.page === 'account') await leaveAccountPage()
    else if (wizard.page === 'final') await finish()
    else turnPage()
  }

  async function useDemo(): Promise<void> {
    const { cAccountId, username } = config.sampleAccount
    const isNew = cAccountId !== GetSetting('cAccountId')
    if (isNew && !(await setAccount(cAccountId))) return
    // The name also tells whose data are here.
    if (isNew || !GetSetting('username')) await SaveSetting('username', username)
    turnPage()
  }

  function show(closed = (): void => {}): void {
    whenClosed = closed
    const on = Object.fromEntries(toggles.map((key) => [key, GetSetting(key) === 'true'])) as Record<Toggle, boolean>
    setWizard({ shown: true, page: 'welcome', newAccountId: GetSetting('cAccountId'), mayFinish: true, on })
  }

  return { wizard, setWizard, show, nextStep, useDemo, saveCheckBoxSetting, close }
}
