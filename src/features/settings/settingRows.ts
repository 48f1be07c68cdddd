/*
 * Describes the settings list as data: sections with a title and rows, each row being either a
 * switch or a way to something else. The view draws the rows and asks them for their values;
 * nothing is displayed from here directly. Labels are translated when `settingSections` is called,
 * whereas values, switch states and the question whether a row is offered are functions, to be
 * asked again after a change. Which rows appear depends on the device, the edition and the login.
 */
import { formatDate } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { bGetSetting, GetSetting } from '../../database/settings'
import { isAndroidLocal, isAppLocal } from '../../device/features'
import { setKeySound } from '../../device/sounds'
import { device, isBOJ, isQEL, isYUT } from '../../framework/environment'
import { fill } from '../../framework/values'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { showInfo } from '../../shell/about'
import { restartRequired } from '../../shell/restart'
import { chosenTheme } from '../../shell/theme'
import { keyPad } from '../../ui'
import { chosenLanguage, type ChoiceCardId } from './choices'
import { switchOf, type Switch } from './switches'

/**
 * The two added ids have cards that are no plain choice, so they don't come from `choiceCards`.
 */
export type SettingsCardId = ChoiceCardId | 'CustAccountNumber' | 'PrinterSettings'

/** A row that leads on: to a card, or to something that opens over the list. */
export interface Way {
  label: string
  isOffered?: () => boolean
  /** Shown at the right. */
  value?: () => string
  /**
   * A text is the id of a card to switch to; a function is run, and the list is reread once it has
   * finished.
   */
  opens: SettingsCardId | (() => unknown)
}

/**
 * Told apart by the key `opens`, so a switch must not have one.
 */
export type SettingRow = Way | Switch

const isIOS = (): boolean => device.platform === 'ios'
/**
 * Returns a function instead of the text, so the setting is read at each display and not once when
 * the list is built.
 */
const setting = (key: string) => (): string => GetSetting(key)
/**
 * Empty or unreadable text gives NaN, which `|| 0` turns into '0'; '40' stays '40'.
 */
const numberOf = (key: string) => (): string => String(Number.parseInt(GetSetting(key), 10) || 0)

/**
 * The camera is asked for first, as it has a name of its own here. Whatever else `EnableScanner`
 * reports is shown as Bluetooth, whichever kind was chosen; the focus setting alone is enough for
 * that, even with the choice at 'Off'.
 */
function scannerInUse(): string {
  if (bGetSetting('EnableScannerCam')) return Lang.trans('Camera')
  return iZOR.EnableScanner() ? 'Bluetooth' : Lang.trans('switched_off')
}

/**
 * The wizard receives `resolve` as its callback, so this ends only when the wizard calls it.
 * Without the wait the list would be reread before anything was entered.
 */
async function runWizard(): Promise<void> {
  const wizard = await load('Welcome')
  await new Promise<void>((resolve) => wizard.showWelcome(resolve))
}

/**
 * Kept in `localStorage` and not among the settings, hence no `switchOf`. Only text is stored
 * there, so the comparison is with 'true'; a missing entry is null and counts as off.
 */
const tabletSwitch: Pick<Switch, 'isOn' | 'turn'> = {
  isOn: () => localStorage.getItem('isTablet') === 'true',
  async turn(on) {
    localStorage.setItem('isTablet', String(on))
    await restartRequired()
  },
}

/** The whole list, in its order. */
export const settingSections = (): { title: string; rows: SettingRow[] }[] => [
  {
    title: Lang.trans('acct_settins'),
    rows: [
      { label: Lang.trans('CustomerNo'), value: setting('cAccountId'), opens: 'CustAccountNumber' },
      { label: Lang.trans('Logout'), isOffered: () => iZOR.LoggedIn(), opens: () => iZOR.LoggedIn(false) },
      { label: Lang.trans('About'), opens: showInfo },
      { label: Lang.trans('set_wiz'), opens: runWizard },
    ],
  },
  {
    title: Lang.trans('gen_set'),
    rows: [
      {
        label: Lang.trans('auto_save'), isOffered: () => isQEL || isBOJ,
        ...switchOf('AutoSaveActivities'), isOn: iZOR.AutoSaveActivities,
      },
      { label: Lang.trans('Scanner'), isOffered: isIOS, value: scannerInUse, opens: 'Scanner' },
      { label: Lang.trans('num_psnd'), isOffered: isIOS, ...switchOf('ClickSoundEnable', setKeySound) },
      { label: Lang.trans('date_fmt'), value: () => formatDate(new Date()), opens: 'DateFormat' },
      { label: Lang.trans('Language'), isOffered: isAppLocal, value: chosenLanguage, opens: 'Language' },
      { label: Lang.trans('Page_Size'), value: numberOf('pagerSize'), opens: 'SettingsRowLimit' },
      { label: Lang.trans('Page_SizeScan'), value: numberOf('pagerSizeScan'), opens: 'SettingsRowLimitScan' },
      {
        label: Lang.trans('Printer'), isOffered: isAppLocal, opens: 'PrinterSettings',
        // The address decides whether there is a printer: without one the row says switched off,
        // even if a name is still stored.
        value: () => (GetSetting('PinterIpAddress') ? GetSetting('PinterName') : Lang.trans('switched_off')),
      },
      { label: Lang.trans('theme_color'), value: () => Lang.trans(chosenTheme()), opens: 'Themes' },
      { label: Lang.trans('Tablet'), isOffered: isAndroidLocal, ...tabletSwitch },
    ],
  },
  {
    title: Lang.trans('order_set'),
    rows: [
      { label: Lang.trans('set_msg_6'), ...switchOf('CheckInventory', restartRequired) },
      { label: Lang.trans('ord_msg_17'), isOffered: () => !isYUT, ...switchOf('ShowInventory', restartRequired) },
      { label: Lang.trans('cust_temp'), ...switchOf('OrderShowTemplate') },
      {
        label: Lang.trans('itm_code_key'), isOffered: isIOS,
        ...switchOf('KeyPadEnabled', (on) => keyPad[on ? 'enable' : 'disable']()),
      },
      { label: Lang.trans('default_qty'), value: setting('DefaultOrderQty'), opens: 'OrderDefaultQty' },
      {
        label: Lang.trans('order_retention'), opens: 'SettingsOrderDel',
        // A stored '12' is filled into the phrase as 12, and an empty setting as 0.
        value: () => fill(Lang.trans('x_weeks'), numberOf('orderRetention')()),
      },
    ],
  },
]
