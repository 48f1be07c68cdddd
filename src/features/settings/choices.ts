import { GetSetting, SaveSetting } from '../../database/settings'
import { appName, device, isBOJ, isQEL } from '../../framework/environment'
import { fill } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { doRefresh, restartRequired } from '../../shell/restart'
import { chooseTheme, chosenTheme, type Theme } from '../../shell/theme'
import type { OwnChoice } from '../../sync/login/login'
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

const same = (values: (string | number)[]): Option[] =>
  values.map((value) => ({ value: String(value), label: String(value) }))

/** `follows` is what the new value needs to take effect. */
const inSetting = (key: OwnChoice, follows?: () => unknown) => ({
  chosen: () => GetSetting(key),
  async choose(value: string): Promise<void> {
    await SaveSetting(key, value)
    await follows?.()
  },
})

const PAGE_SIZES = [25, 50, 75, 100, 125, 150, 200, 250]
const LONGEST_PAGE = 300

/** The new one says that it was chosen. */
const changed: Record<string, string> = {
  English: 'Language Changed! Re-starting ',
  Español: '¡Idioma cambiado! Reiniciando ',
  Français: 'Langue changée ! Redémarrage de ',
  Pусский: 'Язык изменился! Перезагрузка ',
}

/** The page reads the language before any database is open: all of them have the same. */
export const chosenLanguage = (): string => localStorage.getItem('lang') ?? ''

async function changeLanguage(lang: string): Promise<void> {
  await SaveSetting('lang', lang)
  localStorage.setItem('lang', lang)
  await tell(Lang.trans('Info'), `${changed[lang]}${appName}.`)
  doRefresh()
}

async function changeTheme(theme: string): Promise<void> {
  await SaveSetting('Theme', theme)
  chooseTheme(theme)
  doRefresh()
}

const themes: Theme[] = [
  'Default', isQEL || isBOJ ? 'Dark Blue' : 'Blue', 'Brown', 'Gray', 'Green', 'Light Blue', 'Purple', 'Red',
]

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
      { value: 'Y-m-d', label: Lang.trans('date_ymd') },
      { value: 'm-d-Y', label: Lang.trans('date_mdy') },
      { value: 'd-m-Y', label: Lang.trans('date_dmy') },
    ],
    ...inSetting('DateFormat', restartRequired),
  },
  SettingsOrderDel: {
    title: Lang.trans('order_retention'),
    instruction: Lang.trans('order_retention_about'),
    choices: [
      2, 4, 8, 12, 24, 36, 40, 52,
    ].map((weeks) => ({ value: String(weeks), label: fill(Lang.trans('x_weeks'), weeks) })),
    ...inSetting('orderRetention'),
  },
  OrderDefaultQty: {
    title: Lang.trans('default_qty'),
    instruction: Lang.trans('default_qty_about'),
    choices: [{ value: '', label: Lang.trans('None') }, ...same([1, 2, 3, 4, 5, 6])],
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
    title: Lang.trans('Themes'),
    instruction: Lang.trans('choose_theme'),
    choices: themes.map((theme) => ({ value: theme, label: Lang.trans(theme) })),
    chosen: chosenTheme,
    choose: changeTheme,
  },
}) satisfies Record<string, Omit<ChoiceCard, 'id'>>

export type ChoiceCardId = keyof ReturnType<typeof choiceCards>
