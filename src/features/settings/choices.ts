/*
 * Builds the cards on which the user picks one value out of a group, such as page size, date
 * format, scanner, language or theme. Several of them come from `inSetting`, which ties a card to
 * one stored setting; scanner, language and theme bring functions of their own. Choosing stores
 * the value first and then runs what it needs to take effect, often a restart. Titles and
 * instructions are translated when `choiceCards` is called, while options and the chosen value are
 * functions, so each reading sees what is stored at that moment.
 */
import { writeDate } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { appName, device, isBOJ, isQEL } from '../../framework/environment'
import { fill } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import { doRefresh, restartRequired } from '../../shell/restart'
import { chooseTheme, chosenTheme, type Theme } from '../../shell/theme'
import { saidByOffice, type OwnChoice } from '../../sync/login/login'
import { tell, type Option } from '../../ui'
import { chooseScanner, chosenScanner, scannerChoices, scannerSwitches } from './scannerChoice'
import type { Switch } from './switches'

/** A card with one group of choices. What is chosen is stored at once. */
export interface ChoiceCard {
  id: string
  title: string
  instruction: string
  choices: () => Option[]
  chosen: () => string
  choose: (value: string) => unknown
  /** What else belongs to it. */
  switches?: Switch[]
}

/**
 * For values that are their own names. It returns a function because a card's `choices` is called
 * anew at each reading.
 */
const same = (values: (string | number)[]) => (): Option[] =>
  values.map((value) => ({ value: String(value), label: String(value) }))

interface SettingChoices {
  usual: readonly (string | number)[]
  /** What a value is called, if not by itself. */
  label?: (value: string) => string
  /** What the new value needs to take effect. */
  follows?: () => unknown
}

/** The office may set a value that is none of the usual ones: it is offered, too. */
const inSetting = (key: OwnChoice, { usual, label = String, follows }: SettingChoices) => ({
  choices: (): Option[] => {
    // Either may be empty, and an empty one must not become an option of its own; only a list that
    // has '' among its usual values offers it.
    const others = [saidByOffice(key), GetSetting(key)].filter(Boolean)
    // The usual values become text first, because a Set would keep 50 and '50' apart. With '40'
    // stored, 40 follows after the usual sizes; with '50' stored nothing is added, as the first
    // occurrence stays.
    return [...new Set([...usual.map(String), ...others])].map((value) => ({ value, label: label(value) }))
  },
  chosen: () => GetSetting(key),
  // The value must be stored before `follows` runs, since that may reload the page. If storing
  // fails, `follows` is not run.
  async choose(value: string): Promise<void> {
    await SaveSetting(key, value)
    await follows?.()
  },
})

const PAGE_SIZES = [25, 50, 75, 100, 125, 150, 200, 250]
/**
 * Left out for the page size on phones, but offered on every device for the page size when
 * scanning.
 */
const LONGEST_PAGE = 300

/** The pages of the last search have another size: the rest of its customers would be on none of them. */
function resizePages(): Promise<void> {
  // Set before the restart is proposed: the user may decline it, and the customers must be
  // searched anew even then.
  iZOR.RefreshCustList(true)
  return restartRequired()
}

const dateFormats: Record<string, Phrase> = { 'Y-m-d': 'date_ymd', 'm-d-Y': 'date_mdy', 'd-m-Y': 'date_dmy' }
/**
 * A format without a phrase shows itself by an example: 'd.m.Y' becomes 31.12.2010. Months count
 * from 0, so 11 is December, and a day of 31 cannot be taken for a month. `Object.hasOwn` keeps
 * inherited names such as 'constructor' from passing as a known format.
 */
const nameOfFormat = (format: string): string =>
  Object.hasOwn(dateFormats, format) ? Lang.trans(dateFormats[format]) : writeDate(new Date(2010, 11, 31), format)

/** The new one says that it was chosen. */
const changed: Record<string, string> = {
  English: 'Language Changed! Re-starting ',
  Español: '¡Idioma cambiado! Reiniciando ',
  Français: 'Langue changée ! Redémarrage de ',
  Pусский: 'Язык изменился! Перезагрузка ',
}

/** The page reads the language before any database is open: all of them have the same. */
export const chosenLanguage = (): string => localStorage.getItem('lang') ?? ''

/**
 * Stored twice, in the settings and in `localStorage`, where `chosenLanguage` reads it. The
 * restart waits until the message is closed. `lang` has to match a key of `changed` to the letter,
 * or the message would begin with 'undefined'.
 */
async function changeLanguage(lang: string): Promise<void> {
  await SaveSetting('lang', lang)
  localStorage.setItem('lang', lang)
  await tell(Lang.trans('Info'), `${changed[lang]}${appName}.`)
  doRefresh()
}

/**
 * Unlike the page sizes, this restarts without asking, once the setting is stored and the theme is
 * handed on.
 */
async function changeTheme(theme: string): Promise<void> {
  await SaveSetting('Theme', theme)
  chooseTheme(theme)
  doRefresh()
}

/**
 * Worked out once, when the module loads. The names are the stored values and also the keys of
 * their translations.
 */
const themes: Theme[] = [
  'Default', isQEL || isBOJ ? 'Dark Blue' : 'Blue', 'Brown', 'Gray', 'Green', 'Light Blue', 'Purple', 'Red',
]

/**
 * The keys serve as card ids. `satisfies` checks the cards without widening these keys to plain
 * strings, which `ChoiceCardId` depends on.
 */
export const choiceCards = () => ({
  SettingsRowLimit: {
    title: Lang.trans('Page_Size'),
    instruction: Lang.trans('set_msg_3'),
    ...inSetting('pagerSize', {
      usual: device.isPhone ? PAGE_SIZES : [...PAGE_SIZES, LONGEST_PAGE], follows: resizePages,
    }),
  },
  SettingsRowLimitScan: {
    title: Lang.trans('Page_SizeScan'),
    instruction: Lang.trans('set_msg_3'),
    ...inSetting('pagerSizeScan', { usual: [...PAGE_SIZES, LONGEST_PAGE], follows: restartRequired }),
  },
  DateFormat: {
    title: Lang.trans('date_fmt'),
    instruction: Lang.trans('set_msg_5'),
    ...inSetting('DateFormat', { usual: Object.keys(dateFormats), label: nameOfFormat, follows: restartRequired }),
  },
  SettingsOrderDel: {
    title: Lang.trans('order_retention'),
    instruction: Lang.trans('order_retention_about'),
    ...inSetting('orderRetention', {
      usual: [2, 4, 8, 12, 24, 36, 40, 52], label: (weeks) => fill(Lang.trans('x_weeks'), weeks),
    }),
  },
  OrderDefaultQty: {
    title: Lang.trans('default_qty'),
    instruction: Lang.trans('default_qty_about'),
    ...inSetting('DefaultOrderQty', {
      usual: ['', 1, 2, 3, 4, 5, 6], label: (quantity) => quantity || Lang.trans('None'),
    }),
  },
  Scanner: {
    title: Lang.trans('Scanner'),
    instruction: Lang.trans('scan_msg_1'),
    choices: scannerChoices,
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
    choices: () => themes.map((theme) => ({ value: theme, label: Lang.trans(theme) })),
    chosen: chosenTheme,
    choose: changeTheme,
  },
}) satisfies Record<string, Omit<ChoiceCard, 'id'>>

/**
 * Follows the object above, so a new card there may at once be named in the `opens` of a row.
 */
export type ChoiceCardId = keyof ReturnType<typeof choiceCards>
