/*
 * Checks how a language is chosen and how its texts come out, by running `loadLanguage` against
 * stubbed browser globals. Each test calls `start` first, because the loaded phrases, the locale
 * and the blank before signs are module state that outlasts a single test.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { Lang, loadLanguage, withQuestionMark, type Phrase } from './lang'

afterEach(() => void vi.unstubAllGlobals())

/** A device with this language of its own, on which this language name is stored. */
async function start(device: string, stored?: string): Promise<Map<string, string>> {
  // Without a stored name `getItem` gives null; a stored empty string is falsy and leads to the
  // device's language as well.
  const storage = new Map(stored === undefined ? [] : [['lang', stored]])
  vi.stubGlobal('navigator', { language: device })
  vi.stubGlobal('localStorage', { getItem: (key: string) => storage.get(key) ?? null, setItem: (key: string, value: string) => storage.set(key, value) })
  vi.stubGlobal('document', { documentElement: {} })
  await loadLanguage('Rovo')
  return storage
}

it.each([
  ['fr-FR', undefined, 'Français', 'Oui'],
  ['es-MX', undefined, 'English', 'Yes'],
  ['ru-RU', '', '\u0050усский', 'Да'],
  ['fr-FR', 'Español', 'Español', 'Sí'],
  ['fr-FR', 'Deutsch', 'Deutsch', 'Yes'],
])('a device in %s with %j stored keeps %j and says %j', async (device, stored, kept, yes) => {
  // A stored name that has no book, such as Deutsch, stays stored while the English texts are
  // used.
  expect((await start(device, stored)).get('lang')).toBe(kept)
  expect(Lang.trans('Yes')).toBe(yes)
})

it('shows a key that no book holds as it is', async () => {
  await start('ru-RU')
  // Every plain object inherits `constructor`, so this key comes back unchanged only because
  // `trans` looks for own properties.
  expect((['Berg Bakery', 'constructor'] as string[] as Phrase[]).map(Lang.trans)).toEqual(['Berg Bakery', 'constructor'])
})

it('never lets a French line begin with a sign', async () => {
  await start('fr-FR')
  expect(Lang.trans('Alert')).toBe('Attention\u00A0!')
})

it.each([
  ['en-US', 'Date:', 'Wall rack?'], ['fr-FR', 'Date\u00A0:', 'Wall rack\u00A0?'],
])('a caption has its colon, and a question its mark, as %s sets them', async (device, ...texts) => {
  await start(device)
  expect([Lang.label('Date1'), withQuestionMark('Wall rack')]).toEqual(texts)
})
