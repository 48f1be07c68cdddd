import { GetSetting, SaveSetting } from '../../database/settings'
import { appName, device, isBOJ, isQEL } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { doRefresh, restartRequired } from '../../shell/restart'
import { chooseTheme, chosenTheme } from '../../shell/theme'
import { tell, type Option } from '../../ui'
import { chooseScanner, chosenScanner, scannerChoices, scannerSwitches } from './scannerChoice'
import type { Switch } from './switches'

/** A card with one group of choices. What is chosen is stored at once. */
export interface ChoiceCard {
  id: string
  title: string
  instruction: string
  choices: Option[]
  chosen: () => string
  choose: (value: string) => unknown
  /** What else belongs to it. */
  switches?: Switch[]
}

const same = (values: (string | number)[]): Option[] => values.map((value) => ({ value: String(value), label: String(value) }))

/** `follows` is what the new value needs to take effect. */
const inSetting = (key: string, follows?: () => unknown) => ({
  chosen: () => GetSetting(key),
  async choose(value: string): Promise<void> {
    await SaveSetting(key, value)
    await follows?.()
  },
})

const PAGE_SIZES = [25, 50, 75, 100, 125, 150, 200, 250]
const LONGEST_PAGE = 300

const changed: Record<string, string> = {
  Español: 'Idioma Cambiado! Reiniciando ',
  Français: 'Langue changé! redémarrage ',
  Pусский: 'Язык изменился! Перезагрузка ',
}

/** The page reads the language before any database is open: all of them have the same. */
export const chosenLanguage = (): string => localStorage.getItem('lang') ?? ''

async function changeLanguage(lang: string): Promise<void> {
  await SaveSetting('lang', lang)
  localStorage.setItem('lang', lang)
  await tell('Info', `${changed[lang] ?? 'Language Changed! Re-starting '}${appName}.`)
  doRefresh()
}

async function changeTheme(theme: string): Promise<void> {
  await SaveSetting('Theme', theme)
  chooseTheme(theme)
  doRefresh()
}

export const choiceCards = () => ({
  SettingsRowLimit: {
    title: Lang.trans('Page_Size'),
    instruction: Lang.trans('set_msg_3'),
    choices: same(device.isPhone ? PAGE_SIZES : [...PAGE_SIZES, LONGEST_PAGE]),
    ...inSetting('pagerSize', restartRequired),
  },
  SettingsRowLimitScan: {
    title: Lang.trans('Page_SizeScan'),
    instruction: Lang.trans('set_msg_3'),
    choices: same([...PAGE_SIZES, LONGEST_PAGE]),
    ...inSetting('pagerSizeScan', restartRequired),
  },
  DateFormat: {
    title: Lang.trans('date_fmt'),
    instruction: Lang.trans('set_msg_5'),
    choices: [
      { value: 'Y-m-d', label: 'Year-Month-Day: 2010-12-31' },
      { value: 'm-d-Y', label: 'Month-Day-Year: 12-31-2010' },
      { value: 'd-m-Y', label: 'Day-Month-Year: 31-12-2010' },
    ],
    ...inSetting('DateFormat', restartRequired),
  },
  SettingsOrderDel: {
    title: 'Order Retention',
    instruction: 'Please enter the number of weeks you would like to keep orders.  ' +
      `Orders that are more then weeks specified will be deleted from ${appName}.`,
    choices: [2, 4, 8, 12, 24, 36, 40, 52].map((weeks) => ({ value: String(weeks), label: `${weeks} Weeks` })),
    ...inSetting('orderRetention'),
  },
  OrderDefaultQty: {
    title: 'Default Quantity',
    instruction: 'Select default product quantity to display when adding a new product to an order.',
    choices: [{ value: '', label: 'None' }, ...same([1, 2, 3, 4, 5, 6])],
    ...inSetting('DefaultOrderQty'),
  },
  Scanner: {
    title: Lang.trans('Scanner'),
    instruction: Lang.trans('scan_msg_1'),
    choices: scannerChoices(),
    chosen: chosenScanner,
    choose: chooseScanner,
    switches: scannerSwitches(),
  },
  Language: {
    title: Lang.trans('Language'),
    instruction: Lang.trans('set_msg_2'),
    choices: same(['English', 'Español', 'Français', 'Pусский']),
    chosen: chosenLanguage,
    choose: changeLanguage,
  },
  Themes: {
    title: 'Themes',
    instruction: 'Choose a Theme',
    choices: same(['Default', isQEL || isBOJ ? 'Dark Blue' : 'Blue', 'Brown', 'Gray', 'Green', 'Light Blue', 'Purple', 'Red']),
    chosen: chosenTheme,
    choose: changeTheme,
  },
}) satisfies Record<string, Omit<ChoiceCard, 'id'>>

export type ChoiceCardId = keyof ReturnType<typeof choiceCards>
