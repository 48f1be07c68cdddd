import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { setDevice, setEdition } from '../../framework/environment'
import { loadLanguage } from '../../lang/lang'
import { forgetSettings, openCompany, set } from '../../testing/company'
import { useShell } from '../../testing/shell'
import { user } from '../../testing/user'
import '../../sync/syncMembers'
import { accountIdChange } from '../../sync/login/accountChange'
import { createAccountNumber } from './accountNumber'
import { choiceCards } from './choices'
import { settingSections } from './settingRows'

// Answers that the number was changed, unless a test says otherwise for one call. The stored
// number is left as it was, which the account test makes use of.
vi.mock('../../sync/login/accountChange', () => ({ accountIdChange: vi.fn(async () => true) }))
vi.mock('../../shell/about', () => ({ showInfo: () => {} }))

const local = new Map<string, string>()
const reload = vi.fn()

beforeEach(async () => {
  // Only `setTimeout` is faked: a restart that waits on it can be brought about at will, while
  // promises go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  local.clear()
  reload.mockClear()
  // A missing key has to give null as in the browser, since callers fall back with `??`.
  vi.stubGlobal('localStorage', { getItem: (key: string) => local.get(key) ?? null, setItem: (key: string, value: string) => local.set(key, value) })
  vi.stubGlobal('location', { reload })
  await openCompany()
})
// Device and edition are shared by the whole module, so they go back to desktop and 1; otherwise a
// test would depend on the one before it.
afterEach(async () => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  setDevice('desktop')
  setEdition(1)
  await forgetSettings()
})

/**
 * Applies the same rule as the view: a row without `isOffered` counts as offered.
 */
const offered = (): string[] =>
  settingSections().flatMap(({ rows }) => rows).filter((row) => row.isOffered?.() ?? true).map(({ label }) => label)

// Only the stretch from the wizard to the page size is compared, which spans the rows that vary
// between these devices and editions.
it.each([
  [1, 'desktop', ['set_wiz', 'date_fmt', 'Page_Size']],
  [1, 'android-phone', ['set_wiz', 'date_fmt', 'Language', 'Page_Size']],
  [2, 'ios-phone', ['set_wiz', 'auto_save', 'Scanner', 'num_psnd', 'date_fmt', 'Language', 'Page_Size']],
])('the edition %i on %s is offered what it has', (edition, name, expected) => {
  setEdition(edition)
  setDevice(name)
  const list = offered()
  // The end of `slice` is exclusive, so + 1 keeps 'Page_Size' in the result.
  expect(list.slice(list.indexOf('set_wiz'), list.indexOf('Page_Size') + 1)).toEqual(expected)
  expect([list.includes('Tablet'), list.includes('Printer')]).toEqual([name === 'android-phone', name !== 'desktop'])
})

it('the scanner that types keeps its focus; every other choice takes it away', async () => {
  setDevice('ios-phone')
  const { choose, chosen } = choiceCards().Scanner
  // Section 1 is the general one, so moving the sections in `settingSections` breaks this lookup.
  const inUse = (): string | undefined => settingSections()[1].rows.flatMap((row) => ('value' in row && row.opens === 'Scanner' ? [row.value!()] : []))[0]
  const state = (): unknown[] => [chosen(), GetSetting('EnableScannerBT2'), inUse()]
  // Starts with the focus setting on and no kind chosen: the card says 'Off' while the list
  // already says Bluetooth.
  await set({ EnableScannerBT2: 'true', EnableScannerCam: 'false' })
  expect(state()).toEqual(['Off', 'true', 'Bluetooth'])
  await choose('BT')
  expect(state()).toEqual(['BT', 'true', 'Bluetooth'])
  await choose('Cam')
  expect(state()).toEqual(['Cam', 'false', 'Camera'])
  await choose('Off')
  // Nothing was read by the user, because the warning about the camera is meant for iPads and this
  // is a phone.
  expect([state(), user.read]).toEqual([['Off', 'false', 'switched_off'], []])
})

it('language and theme outlive the database, and come with a restart', async () => {
  const { Language, Themes } = choiceCards()
  await Language.choose('Français')
  // The message is already in the new language, as it comes from the card's own table and not from
  // the phrase book.
  expect([GetSetting('lang'), local.get('lang'), user.read]).toEqual(['Français', 'Français', ['Langue changée ! Redémarrage de ZOR Rovo.']])
  await Themes.choose('Green')
  expect([GetSetting('Theme'), local.get('ZORRovoTheme')]).toEqual(['Green', 'Green'])
  // Both choices have planned their reload by now; moving the clock on by 500 ms lets the two of
  // them happen.
  vi.advanceTimersByTime(500)
  expect(reload).toHaveBeenCalledTimes(2)
})

it('what the office has set is offered beside the usual, also once the user has chosen something else', async () => {
  const { DateFormat, SettingsRowLimit } = choiceCards()
  const offeredIn = ({ choices }: Pick<typeof DateFormat, 'choices'>): string[] => choices().map(({ label }) => label)
  const usual = offeredIn(DateFormat)
  useShell()
  await set({ DateFormat: 'd.m.Y', officeDateFormat: 'd.m.Y', pagerSize: '40' })
  // Office and user have the same format here, and it is offered once. The size 40 is none of the
  // usual ones and so comes last.
  expect([offeredIn(DateFormat), offeredIn(SettingsRowLimit).at(-1)]).toEqual([[...usual, '31.12.2010'], '40'])
  // The stored format is now a usual one, so the additional option can only come from what the
  // office said.
  await DateFormat.choose('Y-m-d')
  expect(offeredIn(DateFormat)).toEqual([...usual, '31.12.2010'])
})

it('customers are searched anew after another page size, also without a restart', async () => {
  iZOR.RefreshCustList(false)
  // Declines the restart: the page is not reloaded, yet the mark for a new search must be set.
  user.says = 'no'
  await choiceCards().SettingsRowLimit.choose('25')
  expect([reload.mock.calls.length, iZOR.RefreshCustList()]).toEqual([0, true])
})

it('a declined account number is forgotten, and what is no number never asked for', async () => {
  useShell()
  await set({ cAccountId: '55' })
  const { activate, enter, number, saveAccountNumber } = createAccountNumber()
  activate()
  // The first four fail the check for digits only; '0' passes it and is refused because its number
  // is 0.
  for (const wrong of ['', 'abc', '-3', '1e3', '0']) {
    enter(wrong)
    await saveAccountNumber()
  }
  // All five attempts give the same warning, which the Set reduces to one, and none of them
  // reached `accountIdChange`.
  expect([new Set(user.read), vi.mocked(accountIdChange).mock.calls]).toEqual([new Set(['wel_msg5']), []])
  vi.mocked(accountIdChange).mockResolvedValueOnce(false)
  enter('77')
  await saveAccountNumber()
  // After the refusal the stored number is shown again, so 77 is gone from the field.
  expect(number()).toBe('55')
  // Saving the unchanged 55 still asks `accountIdChange`, which is how the data of the same
  // company is fetched once more.
  await saveAccountNumber()
  expect([vi.mocked(accountIdChange).mock.calls, user.read.at(-1)]).toEqual([[['77'], ['55']], 'account_updated'])
})

// Last, because the phrase book stays.
it('speaks the chosen language throughout', async () => {
  setDevice('ios-tablet')
  vi.stubGlobal('document', { documentElement: {} })
  vi.stubGlobal('navigator', { language: 'en-US' })
  // The language must be loaded before the cards are built, because their titles are translated at
  // that moment. The texts come in the same order for every language, so they can be compared by
  // position.
  async function wordsIn(lang: string): Promise<string[]> {
    local.set('lang', lang)
    await loadLanguage('Rovo')
    const cards = Object.values(choiceCards()).flatMap(({ title, instruction, choices, ...card }) =>
      [title, instruction, ...choices().map(({ label }) => label), ...('switches' in card ? card.switches.map(({ label }) => label) : [])])
    return [...settingSections().flatMap(({ title, rows }) => [title, ...rows.map(({ label }) => label)]), ...cards]
  }
  const english = await wordsIn('English')
  // Names that are the same in every language and so may remain equal to the English text.
  const names = ['English', 'Español', 'Français', 'Pусский', 'Bluetooth/HID', 'Koamtac', 'Linea-Pro', 'Socket']
  for (const lang of ['Español', 'Français', 'Pусский']) {
    // A text equal to the English one at the same place counts as untranslated. Texts without a
    // Latin letter, such as '25', are left out, since they need no translation.
    const same = (await wordsIn(lang)).filter((text, index) => text === english[index] && /[a-z]/i.test(text))
    expect(same.filter((text) => !names.includes(text)), lang).toEqual([])
  }
})
